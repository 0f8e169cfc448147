#pragma once

namespace Brisk::Audio::Plugin {

// Whether presets can also be saved to the file that they are from, without a dialog.
extern const bool HasSaveItem;
// Whether users also get the factory presets as files.
extern const bool HasFactoryFiles;

} // namespace Brisk::Audio::Plugin
