#pragma once

namespace Brisk::Audio::Plugin {

// Whether presets can also be saved to the file that they are from, without a dialog.
extern const bool HasSaveItem;

} // namespace Brisk::Audio::Plugin
