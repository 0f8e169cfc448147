/*
 * Counts the presets of type 0 once, while copying, since the list stays fixed; null presets leave
 * it empty.
 */
#include "audio/LegacyPresets.h"

namespace Brisk::Audio::DSP {

CLegacyPresets::CLegacyPresets(int32_t count, const CLegacyPreset* presets) {
    if (!presets || count < 1) return;
    presets_.assign(presets, presets + count);
    for (const CLegacyPreset& preset : presets_)
        if (preset.GetType() == 0) ++valuePresetCount_;
}

} // namespace Brisk::Audio::DSP
