#pragma once

#include "core/containers/NamedAttributes.h"
#include "gui/core/Events.h"

// What elements with a control of their own say about the hand that uses it.
namespace Brisk::AppEngine {

// For "orientation" and its like, which are vertical unless told otherwise.
inline bool IsHorizontal(const Containers::IConstNamedAttributes& attributes, const char* name) {
    return Containers::AttributeEquals(attributes, name, "horizontal");
}

// The key that makes a click bring back the default.
template <class Control>
void ReadResetKey(Control& control, const Containers::IConstNamedAttributes& attributes) {
    const bool isControl = Containers::AttributeEquals(attributes, "reset_modifier_key", "ctrl");
    control.SetResetModifierKey(isControl ? GUI::EModifier::Control : GUI::EModifier::Alt);
}

// How far a drag through the whole range is; the control keeps its own distance if the attribute has none.
template <class Control>
void ReadPixelRange(Control& control, const Containers::IConstNamedAttributes& attributes,
                    void (Control::*set)(int) = &Control::SetPixelRange, const char* name = "pixel_range") {
    const int range = Containers::GetIntAttribute(attributes, name, -1);
    if (range != -1) (control.*set)(range);
}

} // namespace Brisk::AppEngine
