#pragma once

#include "core/Command.h"
#include "core/system/ChosenFiles.h"

#include <memory>

namespace Brisk::AppEngine {
class CGUISkinWindow;
class ISkinModel;
} // namespace Brisk::AppEngine

namespace Brisk::Audio::Plugin {

// Lets the skins of the window host other plug-ins, from the next one on. The command runs after each change
// of a hosted plug-in. The preferences are the user's settings, or null; another call lets go of them. Slots
// remember in `chosenFiles` which plug-ins the user chose.
void RegisterPluginSlots(AppEngine::CGUISkinWindow& window, Core::ICommand& changed,
                         AppEngine::ISkinModel* preferences,
                         const std::shared_ptr<System::CChosenFiles>& chosenFiles);

} // namespace Brisk::Audio::Plugin
