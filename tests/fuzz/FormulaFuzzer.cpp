/*
 * Passes the input as formula text to CheckFormula() and, if that returns a fault, prints it and
 * aborts, which is how libFuzzer learns of a finding.
 */
#include "tests/math/formula/FormulaFuzz.h"

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    if (const char* const fault = Brisk::Math::CheckFormula(text.c_str())) {
        std::fprintf(stderr, "%s\n", fault);
        std::abort();
    }
    return 0;
}
