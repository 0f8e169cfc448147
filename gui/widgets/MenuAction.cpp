/*
 * Offers the positions of a parameter as a popup menu, and resets a parameter on a right click or
 * the 'd' key. To name the entries, Execute() writes one value after the other into a local
 * parameter and reads its text back, so the real parameter stays untouched until an entry is
 * chosen. Work that may end the object runs as steps bound to its lifetime.
 */
#include "gui/widgets/MenuAction.h"

#include "gui/core/Menu.h"
#include "gui/widgets/ParamGesture.h"

#include <algorithm>

namespace Brisk::DataModel::GUIWidgets {

CDropDownListButtonAction::CDropDownListButtonAction(Objects::ICaptureParam& param)
    : CEnable(true), control_(param) {}

void CDropDownListButtonAction::Execute() {
    GUI::IWidget* const host = owner_ ? owner_->GetHostWidget() : nullptr;
    // Of a parameter with more positions the entries are evenly spread ones, the first and the last included.
    constexpr int MaxEntries = 1000;
    const int count = std::min<int>(control_.GetZoomedPositionsCount(), MaxEntries);
    if (!host || count < 1) return;

    // A single entry stands for position 0.
    const double last = std::max(count - 1, 1);
    GUI::CPopupMenu menu;
    local_.GetInfo().CopyFrom(control_.GetParamInfo());
    // With 5 entries, last is 4 and entry 1 stands for position 0.25. With 5000 positions there
    // are 1000 entries, and entry 1 stands for 1/999.
    for (int i = 0; i < count; ++i) {
        local_.SetValue(control_.PositionToValue(i / last));
        menu.AddItem(textViewer_.GetValue());
    }
    // The nearest entry is checked: of 5 entries, position 0.6 gives 2.4, which rounds to entry 2.
    menu.CheckItem(Round(control_.GetPosition() * (count - 1)), true);

    const Core::C2DSize size = owner_->GetSize();
    const Core::C2DPoint centre =
        owner_->GetScreenPosition() + Core::C2DVector(size.width / 2, size.height / 2);
    // Stays negative unless an entry is chosen, and then the parameter isn't set. Being local like
    // the menu, it outlasts an action that ends while the menu is open.
    int chosen = -1;
    RunSteps(
        lifetime_, [&] { control_.BeginCapture(); }, [&] { chosen = menu.TrackPopup(*host, centre); },
        [&] {
            if (chosen >= 0) control_.SetPosition(chosen / last);
        },
        [&] { control_.EndCapture(); });
}

CSkinParamDropDownUserControl::CSkinParamDropDownUserControl(GUI::IMouseTarget& nextMouse,
                                                             GUI::IKeyboardTarget& nextKeyboard,
                                                             Controls::IParamControl& control)
    : CMouseTarget(nextMouse), CKeyboardTarget(nextKeyboard), control_(control) {}

void CSkinParamDropDownUserControl::OnRightClick(const GUI::IMouseEvent& event) {
    RunSteps(
        lifetime_, [&] { CMouseTarget::OnRightClick(event); },
        [&] { ChangeInGesture(lifetime_, control_, [&] { control_.ResetToDefault(); }); });
}

// Unlike the right click, the key resets without opening a gesture here.
void CSkinParamDropDownUserControl::OnKeyDown(const GUI::IKeyEvent& event) {
    RunSteps(
        lifetime_,
        [&] {
            if (IsResetKey(event)) control_.ResetToDefault();
        },
        [&] { CKeyboardTarget::OnKeyDown(event); });
}

bool CSkinParamDropDownUserControl::WantsKey(const GUI::IKeyEvent& event) {
    return IsResetKey(event) || CKeyboardTarget::WantsKey(event);
}

bool CSkinParamDropDownUserControl::IsResetKey(const GUI::IKeyEvent& event) {
    return event.GetKeyCode() == GUI::EKeyCode::Character &&
           (event.GetCharacter() == 'd' || event.GetCharacter() == 'D');
}

} // namespace Brisk::DataModel::GUIWidgets
