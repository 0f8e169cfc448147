#pragma once

#include "audio/plugin/PresetsManager.h"

namespace Brisk::Audio::Plugin {

// A preset as menus show it.
struct CPresetItem {
    std::string name;
    IPreset* preset = nullptr;
};
using CPresetTree = Containers::Folder<CPresetItem>;

// What program changes make of presets: a folder's label begins with the number of its bank, a preset's with
// those of bank and program, as far as MIDI can select it.
class CProgramNumbers {
public:
    // Without a bank there are no numbers.
    explicit CProgramNumbers(int bank = -1) : bank_(bank) {}

    std::string LabelFolder(const std::string& name) const;
    // Each call is the next program.
    std::string LabelPreset(const std::string& name);
    void GoToNextBank();

private:
    int bank_;
    int program_ = 0;
};

// Copy a folder of a preset list into the tree. The presets that come with the product are one bank; the
// user's folders are a bank each, followed by the presets outside of any folder.
void AddFactoryPresets(const IPresetsManager::IPresetsFolder& folder, IPresetsManager::IPresets& presets,
                       CProgramNumbers numbers, CPresetTree& tree);
void AddUserPresets(const IPresetsManager::IPresetsFolder& folder, IPresetsManager::IPresets& presets,
                    CProgramNumbers numbers, CPresetTree& tree);

} // namespace Brisk::Audio::Plugin
