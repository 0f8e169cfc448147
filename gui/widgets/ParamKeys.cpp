/*
 * Translates key events into parameter changes by looking them up in one table. The result holds
 * only an action and a signed number of steps; applying them is up to the caller.
 */
#include "gui/widgets/ParamKeys.h"

namespace Brisk::DataModel::GUIWidgets {

namespace {

// The character counts only for rows with the code Character; the others leave it 0. A large row
// has its steps multiplied by the caller's large step.
struct CRow {
    GUI::EKeyCode code;
    char character;
    CParamKey key;
    bool large = false;
};

using GUI::EKeyCode;

constexpr CRow Rows[] = {{EKeyCode::Up, 0, {CParamKey::MoveUpwards, 1}},
                         {EKeyCode::Down, 0, {CParamKey::MoveUpwards, -1}},
                         {EKeyCode::Right, 0, {CParamKey::MoveAcross, 1}},
                         {EKeyCode::Left, 0, {CParamKey::MoveAcross, -1}},
                         {EKeyCode::PageUp, 0, {CParamKey::MoveUpwards, 1}, true},
                         {EKeyCode::PageDown, 0, {CParamKey::MoveUpwards, -1}, true},
                         {EKeyCode::Character, '+', {CParamKey::MoveValue, 1}},
                         {EKeyCode::Character, '-', {CParamKey::MoveValue, -1}},
                         {EKeyCode::Character, 'd', {CParamKey::Reset}},
                         {EKeyCode::Character, 'D', {CParamKey::Reset}},
                         {EKeyCode::Character, 'e', {CParamKey::Edit}},
                         {EKeyCode::Character, 'E', {CParamKey::Edit}}};

} // namespace

// PageDown with a large step of 10 and a repeat count of 2 gives -1 * 10 * 2 = -20 steps. A large
// step of 0, as IsParamKey() passes, still yields the action. Reset and Edit have 0 steps.
CParamKey GetParamKey(const GUI::IKeyEvent& event, double largeStep) {
    const EKeyCode code = event.GetKeyCode();
    for (const CRow& row : Rows)
        if (row.code == code && (code != EKeyCode::Character || row.character == event.GetCharacter()))
            return {row.key.action, row.key.steps * (row.large ? largeStep : 1) * event.GetRepeatCount()};
    return {};
}

} // namespace Brisk::DataModel::GUIWidgets
