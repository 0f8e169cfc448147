#pragma once

#include "core/Geometry.h"
#include "platform/macos/gui/core/ObjectiveC.h"

// Between the framework's coordinates and the system's, which count from the bottom left unless a view is
// flipped.
namespace Brisk::GUI::Private {

// A coordinate space of the system.
class CSpace {
public:
    // Inside a view. Null stands for a space that counts like the framework.
    static CSpace Of(id view);
    // The main screen, on which windows lie.
    static CSpace OfScreen();

    NSPoint ToNative(Core::C2DPoint point) const;
    Core::C2DPoint FromNative(NSPoint point) const;
    NSRect ToNative(const Core::C2DRectangle& rectangle) const;
    Core::C2DRectangle FromNative(const NSRect& rectangle) const;

    // The mouse lies on the upper edge of its pixel, not on the lower one.
    NSPoint ToMouse(Core::C2DPoint point) const;
    Core::C2DPoint FromMouse(NSPoint point) const;

private:
    explicit CSpace(double height) : height_(height) {}
    double Flip(double y) const;

    // Negative when the space needs no turning.
    double height_;
};

// The system's sizes may have fractions.
Core::C2DSize RoundSize(const NSRect& rectangle);

} // namespace Brisk::GUI::Private
