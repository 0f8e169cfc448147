#pragma once

#include "datamodel/wrappers/PostedCalls.h"
#include "gui/core/Menu.h"

#include <utility>

namespace Brisk::GUI {

// An item that runs any callable. Returns its index. The callable may destroy the menu, and itself with it.
template <class Call>
int AddMenuItem(IMenu& menu, const char* text, Call call, bool enabled = true) {
    auto* const action = new DataModel::Objects::CAction(new DataModel::TCall(std::move(call)), true);
    action->GetInfo().SetName(text);
    action->Enable(enabled);
    return menu.AddCommandItem(action, 1);
}

} // namespace Brisk::GUI
