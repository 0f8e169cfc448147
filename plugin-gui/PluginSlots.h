#pragma once

#include "core/Command.h"

namespace Brisk::AppEngine {
class CGUISkinWindow;
class ISkinModel;
} // namespace Brisk::AppEngine

namespace Brisk::Audio::Plugin {

// Lets the skins of the window host other plug-ins, from the next one on. The command runs after each change
// of a hosted plug-in. The preferences are the user's settings, or null; another call lets go of them.
void RegisterPluginSlots(AppEngine::CGUISkinWindow& window, Core::ICommand& changed,
                         AppEngine::ISkinModel* preferences);

} // namespace Brisk::Audio::Plugin
