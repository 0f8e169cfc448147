#include "tests/skin/model/ModelFuzz.h"
#include "tests/support/TemporaryFolder.h"

#include <cstdint>
#include <cstdlib>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    static const TemporaryFolder folder("model-fuzz");
    // A model may open web addresses: there is nothing to open them with.
    setenv("PATH", "", 1);
    // Half of the inputs build only what somebody needs.
    Brisk::AppEngine::RunModel(folder.path.string(), std::string(reinterpret_cast<const char*>(data), size),
                               size % 2);
    return 0;
}
