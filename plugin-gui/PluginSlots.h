#pragma once

namespace Brisk::AppEngine {
class CGUISkinWindow;
class ISkinModel;
} // namespace Brisk::AppEngine

namespace Brisk::Audio::Plugin {

// Lets the skins of the window host other plug-ins, from the next one on. The preferences are the user's
// settings, or null; another call lets go of them.
void RegisterPluginSlots(AppEngine::CGUISkinWindow& window, AppEngine::ISkinModel* preferences);

} // namespace Brisk::Audio::Plugin
