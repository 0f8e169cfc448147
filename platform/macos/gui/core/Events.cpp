#include "platform/macos/gui/core/Events.h"

#include "platform/macos/gui/core/Geometry.h"

#include <algorithm>
#include <iterator>

namespace Brisk::GUI::Private {
namespace {

struct CKey {
    unsigned first, last;
    EKeyCode code;
};

constexpr CKey Keys[] = {
    {9, 9, EKeyCode::Tab},
    {13, 13, EKeyCode::Return},
    {27, 27, EKeyCode::Escape},
    {32, 32, EKeyCode::Space},
    {127, 127, EKeyCode::Backspace},
    {0xF700, 0xF700, EKeyCode::Up},
    {0xF701, 0xF701, EKeyCode::Down},
    {0xF702, 0xF702, EKeyCode::Left},
    {0xF703, 0xF703, EKeyCode::Right},
    {0xF728, 0xF728, EKeyCode::Backspace},
    {0xF72C, 0xF72C, EKeyCode::PageUp},
    {0xF72D, 0xF72D, EKeyCode::PageDown},
    {0xF735, 0xF735, EKeyCode::Alt},
    // User to Insert line, Previous to Mode switch.
    {0xF736, 0xF73B, EKeyCode::Other},
    {0xF73F, 0xF747, EKeyCode::Other},
};

// The only character of a text, or -1.
int GetOnlyCharacter(id text) {
    return Send<long>(text, "length") == 1 ? Send<unsigned short>(text, "characterAtIndex:", 0) : -1;
}

} // namespace

bool IsModifierDown(id event, EModifier modifier) {
    constexpr long flags[] = {OptionFlag, ShiftFlag, ControlFlag};
    const auto index = static_cast<size_t>(modifier);
    return index < std::size(flags) && (Send<long>(event, "modifierFlags") & flags[index]) != 0;
}

EKeyCode TranslateKeyCode(id event) {
    const long flags = Send<long>(event, "modifierFlags");
    const EEventType type = GetType(event);
    if (type == EEventType::FlagsChanged)
        return (flags & OptionFlag) ? EKeyCode::Alt : (flags & ShiftFlag) ? EKeyCode::Shift : EKeyCode::Other;
    if (type != EEventType::KeyDown && type != EEventType::KeyUp) return EKeyCode::Other;
    const int character = GetOnlyCharacter(Send<id>(event, "charactersIgnoringModifiers"));
    if (character < 0) return EKeyCode::Other;
    const auto* const key = std::find_if(std::begin(Keys), std::end(Keys), [=](const CKey& k) {
        return static_cast<unsigned>(character) >= k.first && static_cast<unsigned>(character) <= k.last;
    });
    if (key == std::end(Keys)) return EKeyCode::Character;
    // The system has one character for both delete keys.
    return key->code == EKeyCode::Backspace && (flags & FunctionKeyFlag) ? EKeyCode::Delete : key->code;
}

Core::C2DPoint COSXMouseEvent::GetPosition() const {
    const id view = message_.GetReceiver();
    if (!view || !message_.GetNSEvent()) return {};
    const auto point = Send<NSPoint>(message_.GetNSEvent(), "locationInWindow");
    return CSpace::Of(view).FromMouse(Send<NSPoint>(view, "convertPoint:fromView:", point, nullptr));
}

bool COSXMouseEvent::IsButtonDown(EMouseButton button) const {
    const bool states[] = {buttons_.left, buttons_.right, buttons_.middle};
    const auto index = static_cast<size_t>(button);
    return index < std::size(states) && states[index];
}

int32_t COSXKeyEvent::GetCharacter() const {
    const int character = GetOnlyCharacter(Send<id>(message_.GetNSEvent(), "characters"));
    return character < 0 ? -1 : static_cast<signed char>(character);
}

} // namespace Brisk::GUI::Private
