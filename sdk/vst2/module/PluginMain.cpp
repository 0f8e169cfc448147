#include "sdk/vst2/AudioEffect.h"

// The module's list of exports names it, for Windows also as "main", which old hosts look for.
extern "C" AEffect* VSTPluginMain(audioMasterCallback host) {
    // Older hosts do not know the requests that the plug-in sends.
    if (!host || host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) == 0) return nullptr;
    try {
        AudioEffect* const effect = createEffectInstance(host);
        return effect ? effect->getAeffect() : nullptr;
    } catch (...) {
        return nullptr;
    }
}
