#pragma once

#include "core/Capture.h"
#include "core/Lifetime.h"
#include "gui/core/InputTargets.h"
#include "gui/core/OpenGLWidgetBase.h"

#include <initializer_list>

namespace Brisk::GUI::OpenGL {

// Shows a 3D scene that the user turns by dragging it like a ball, moves with the Control key or both buttons
// held, and brings closer with the wheel; the right button brings back the view at the beginning. Without a
// scene of its own it shows a pyramid and a cube.
//
// The viewpoint is the place of the scene, whose z is its distance from the eye and negative, and its
// rotation in degrees about each axis. Every value has an event for its changes. GetCapture tells when the
// user moves the scene.
class COpenGLWidget : public COpenGLWidgetBase {
public:
    float GetTranslationX() const { return translation_[0].value; }
    float GetTranslationY() const { return translation_[1].value; }
    float GetTranslationZ() const { return translation_[2].value; }
    void SetTranslationX(float x) { Set(translation_[0], x); }
    void SetTranslationY(float y) { Set(translation_[1], y); }
    void SetTranslationZ(float z) { Set(translation_[2], z); }
    Core::IEventProvider& GetTranslationXEvent() const { return translation_[0].changedEvent; }
    Core::IEventProvider& GetTranslationYEvent() const { return translation_[1].changedEvent; }
    Core::IEventProvider& GetTranslationZEvent() const { return translation_[2].changedEvent; }

    float GetRotationX() const { return ToDegrees(rotation_[0].value); }
    float GetRotationY() const { return ToDegrees(rotation_[1].value); }
    float GetRotationZ() const { return ToDegrees(rotation_[2].value); }
    void SetRotationX(float degrees) { Set(rotation_[0], ToRadians(degrees)); }
    void SetRotationY(float degrees) { Set(rotation_[1], ToRadians(degrees)); }
    void SetRotationZ(float degrees) { Set(rotation_[2], ToRadians(degrees)); }
    Core::IEventProvider& GetRotationXEvent() const { return rotation_[0].changedEvent; }
    Core::IEventProvider& GetRotationYEvent() const { return rotation_[1].changedEvent; }
    Core::IEventProvider& GetRotationZEvent() const { return rotation_[2].changedEvent; }

    // What ResetView brings back.
    void SetDefaultTranslationX(float x) { translation_[0].defaultValue = x; }
    void SetDefaultTranslationY(float y) { translation_[1].defaultValue = y; }
    void SetDefaultTranslationZ(float z) { translation_[2].defaultValue = z; }
    void SetDefaultRotationX(float degrees) { rotation_[0].defaultValue = ToRadians(degrees); }
    void SetDefaultRotationY(float degrees) { rotation_[1].defaultValue = ToRadians(degrees); }
    void SetDefaultRotationZ(float degrees) { rotation_[2].defaultValue = ToRadians(degrees); }
    // Notifies all values, changed or not.
    void ResetView();

    // By how much the scene is stretched along its axes.
    float GetXRatio() const { return ratios_[0]; }
    float GetYRatio() const { return ratios_[1]; }
    float GetZRatio() const { return ratios_[2]; }
    void SetXRatio(float ratio) { SetRatio(0, ratio); }
    void SetYRatio(float ratio) { SetRatio(1, ratio); }
    void SetZRatio(float ratio) { SetRatio(2, ratio); }

    const Core::IConstCapture& GetCapture() const { return capture_; }

    // Soon.
    void Redraw() { InvalidateAll(); }
    void Reshape() override;
    void Render() override;
    // In the coordinates of the scene.
    virtual void DrawScene();

    IMouseTarget& GetMouseTarget() override { return mouseTarget_; }

private:
    // In radians for rotations.
    struct CViewValue {
        float value = 0;
        float defaultValue = 0;
        mutable Core::CEventProvider changedEvent;
    };
    struct CChange {
        CViewValue& target;
        float value;
    };

    class CMouseTarget : public GUI::CMouseTarget {
    public:
        CMouseTarget(IMouseTarget& next, COpenGLWidget& widget) : GUI::CMouseTarget(next), widget_(widget) {}

        void OnLeftButtonDown(const IMouseEvent& event) override;
        void OnLeftButtonUp(const IMouseEvent& event) override;
        void OnRightButtonDown(const IMouseEvent& event) override;
        void OnMouseDrag(const IMouseEvent& event) override;
        void OnMouseWheel(const IMouseWheelEvent& event) override;

    private:
        struct CProjection;

        void Rotate(const CProjection& projection, Core::C2DPoint from, Core::C2DPoint to);
        void Pan(const CProjection& projection, Core::C2DPoint from, Core::C2DPoint to);

        bool dragging_ = false;
        Core::C2DPoint lastPoint_;
        COpenGLWidget& widget_;
    };

    static float ToDegrees(float radians);
    static float ToRadians(float degrees);

    void Set(CViewValue& target, float value);
    // Notifies all of them, changed or not.
    void Apply(std::initializer_list<CChange> changes);
    void SetRatio(int axis, float ratio);

    CViewValue translation_[3];
    float ratios_[3] = {1, 1, 1};
    CViewValue rotation_[3];
    CMouseTarget mouseTarget_{COpenGLWidgetBase::GetMouseTarget(), *this};
    Core::CCapture capture_;
    // Listeners may end the widget.
    Core::CLifetime lifetime_;
};

} // namespace Brisk::GUI::OpenGL
