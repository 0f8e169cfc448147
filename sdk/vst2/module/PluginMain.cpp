#include "sdk/vst2/AudioEffect.h"

#ifdef _WIN32
#define EXPORTED __declspec(dllexport)
#else
#define EXPORTED __attribute__((visibility("default")))
#endif

extern "C" {

EXPORTED AEffect* VSTPluginMain(audioMasterCallback host) {
    // Older hosts do not know the requests that the plug-in sends.
    if (!host || host(nullptr, audioMasterVersion, 0, 0, nullptr, 0) == 0) return nullptr;
    try {
        AudioEffect* const effect = createEffectInstance(host);
        return effect ? effect->getAeffect() : nullptr;
    } catch (...) {
        return nullptr;
    }
}

#ifdef _WIN32
// Old hosts look for this name. C++ keeps it for programs, the linker does not.
EXPORTED AEffect* PluginMainAlias(audioMasterCallback host) __asm__("main");
EXPORTED AEffect* PluginMainAlias(audioMasterCallback host) { return VSTPluginMain(host); }
#endif
}

#ifdef OWN_CPP_LIBRARY

namespace __gnu_cxx {
void __freeres();
}

// The C++ library keeps memory for exceptions. A module that brings its own copy frees it last of all, as
// hosts load and unload modules many times.
__attribute__((destructor(101))) static void FreeCppLibrary() { __gnu_cxx::__freeres(); }

#endif
