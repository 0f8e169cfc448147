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

#ifdef OWN_CPP_LIBRARY

namespace __gnu_cxx {
void __freeres();
}

// The C++ library keeps memory for exceptions. A module that brings its own copy frees it last of all, as
// hosts load and unload modules many times.
__attribute__((destructor(101))) static void FreeCppLibrary() { __gnu_cxx::__freeres(); }

#endif
