/*
 * Gives the input as skin text to CheckSkin(), with one folder that serves all inputs of the
 * process, and aborts with the fault that comes back, if there is one.
 */
#include "tests/skin/parser/SkinTrace.h"
#include "tests/support/TemporaryFolder.h"

#include <cstdint>
#include <cstdio>
#include <cstdlib>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    static const TemporaryFolder folder("skin-fuzz");
    const std::string text(reinterpret_cast<const char*>(data), size);
    if (const char* const fault = Brisk::AppEngine::CheckSkin(folder.path.string(), text)) {
        std::fprintf(stderr, "%s\n", fault);
        std::abort();
    }
    return 0;
}
