#pragma once

#include "datamodel/Action.h"

#include <vector>

namespace Brisk::Audio::Plugin {

// An action of the editor, and the id by which skins call it.
struct CSkinAction {
    const char* id;
    DataModel::Objects::IConstAction* action;
};
using CSkinActions = std::vector<CSkinAction>;

} // namespace Brisk::Audio::Plugin
