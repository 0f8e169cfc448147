#include "tests/SkinEngine/model/ModelFuzz.h"
#include "tests/support/TemporaryFolder.h"

#include <cstdint>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    static const TemporaryFolder folder("model-fuzz");
    Brisk::AppEngine::RunModel(folder.path.string(), std::string(reinterpret_cast<const char*>(data), size));
    return 0;
}
