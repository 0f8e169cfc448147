#include "tests/separation/action/posix/module/Skin.h"

#include "tests/separation/action/Skin.h"
#include "tests/support/Song.h"

extern "C" __attribute__((visibility("default"))) CSkinFunctions GetSkinFunctions() {
    return {[]() -> void* {
                auto* const skin = new Morra::CTestSkin;
                skin->SetRecording(Song(4410).mix());
                skin->Set("separate", 1);
                return skin;
            },
            [](void* skin) { delete static_cast<Morra::CTestSkin*>(skin); }};
}
