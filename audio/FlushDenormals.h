#pragma once

#include <cstdint>

#if defined(__SSE2__)
#include <immintrin.h>
#endif

namespace Brisk::Audio::DSP {

// Lets this thread compute with zeros instead of denormal numbers for a scope: a tail that fades towards zero
// would otherwise cost many times the work of a loud signal.
class CFlushDenormals {
public:
    CFlushDenormals() : mode_(GetMode()) {
        if ((mode_ & Flush) != Flush) SetMode(mode_ | Flush);
    }
    CFlushDenormals(const CFlushDenormals&) = delete;
    CFlushDenormals& operator=(const CFlushDenormals&) = delete;
    ~CFlushDenormals() {
        if ((mode_ & Flush) != Flush) SetMode(mode_);
    }

private:
#if defined(__SSE2__)
    using Mode = uint32_t;
    static constexpr Mode Flush = 0x8040; // results and operands
    static Mode GetMode() { return _mm_getcsr(); }
    static void SetMode(Mode mode) { _mm_setcsr(mode); }
#elif defined(__aarch64__)
    using Mode = uint64_t;
    static constexpr Mode Flush = 1 << 24;
    static Mode GetMode() {
        Mode mode;
        asm volatile("mrs %0, fpcr" : "=r"(mode));
        return mode;
    }
    static void SetMode(Mode mode) { asm volatile("msr fpcr, %0" : : "r"(mode)); }
#else
#error "How does this processor flush denormal numbers?"
#endif

    Mode mode_;
};

} // namespace Brisk::Audio::DSP
