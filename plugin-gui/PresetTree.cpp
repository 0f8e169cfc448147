/*
 * Copies preset folders into a tree for menus and puts MIDI bank and program numbers before the
 * names. The recursion shares one CProgramNumbers by reference, so that counting runs on through
 * nested folders, while the two entry points take it by value and leave the caller's alone.
 */
#include "plugin-gui/PresetTree.h"

#include <cstdio>

namespace Brisk::Audio::Plugin {

namespace {

using Folder = IPresetsManager::IPresetsFolder;
using Presets = IPresetsManager::IPresets;

constexpr int ProgramsPerBank = 128;

void AddItems(const Folder& folder, Presets& presets, CProgramNumbers& numbers, CPresetTree& tree) {
    for (int i = 0; i < folder.GetItems().GetCount(); ++i) {
        const int32_t index = folder.GetItems().GetAt(i);
        // A folder holds indices into the preset list. One beyond its end is skipped and uses up
        // no program number.
        if (index >= presets.GetCount()) continue;
        IPreset& preset = presets.GetAt(index);
        tree.AddItem({numbers.LabelPreset(preset.GetName()), &preset});
    }
}

// Programs are numbered through all levels, folders before the presets beside them.
void AddFolder(const Folder& folder, Presets& presets, CProgramNumbers& numbers, CPresetTree& parent) {
    CPresetTree& tree = parent.AddFolder(numbers.LabelFolder(folder.GetName()).c_str());
    for (int i = 0; i < folder.GetFolders().GetCount(); ++i)
        AddFolder(folder.GetFolders().GetAt(i), presets, numbers, tree);
    AddItems(folder, presets, numbers, tree);
}

} // namespace

std::string CProgramNumbers::LabelFolder(const std::string& name) const {
    if (bank_ < 0) return name;
    char number[16];
    std::snprintf(number, sizeof number, "%.3d - ", bank_);
    return number + name;
}

std::string CProgramNumbers::LabelPreset(const std::string& name) {
    if (bank_ < 0) return name;
    // Bank 1 and the fifth preset give "001/004 - " before the name. Programs run from 0 to 127;
    // later presets of the bank keep their plain names.
    const int program = program_++;
    if (program >= ProgramsPerBank) return name;
    char numbers[32];
    std::snprintf(numbers, sizeof numbers, "%.3d/%.3d - ", bank_, program);
    return numbers + name;
}

void CProgramNumbers::GoToNextBank() {
    // A negative bank stays as it is, so numbering that is off remains off.
    if (bank_ >= 0) ++bank_;
    program_ = 0;
}

void AddFactoryPresets(const Folder& folder, Presets& presets, CProgramNumbers numbers, CPresetTree& tree) {
    AddFolder(folder, presets, numbers, tree);
}

void AddUserPresets(const Folder& folder, Presets& presets, CProgramNumbers numbers, CPresetTree& tree) {
    // Starting at bank 1, two folders become banks 1 and 2, and the loose presets bank 3.
    for (int i = 0; i < folder.GetFolders().GetCount(); ++i) {
        AddFolder(folder.GetFolders().GetAt(i), presets, numbers, tree);
        numbers.GoToNextBank();
    }
    AddItems(folder, presets, numbers, tree);
}

} // namespace Brisk::Audio::Plugin
