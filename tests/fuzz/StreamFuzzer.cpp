/*
 * Hands the bytes and their length to CheckText() as they are, without adding a terminating zero,
 * and aborts if it returns a fault.
 */
#include "tests/core/serialization/StreamFuzz.h"

#include <cstdint>
#include <cstdio>
#include <cstdlib>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    if (const char* const fault = Brisk::Sample::CheckText(reinterpret_cast<const char*>(data), size)) {
        std::fprintf(stderr, "%s\n", fault);
        std::abort();
    }
    return 0;
}
