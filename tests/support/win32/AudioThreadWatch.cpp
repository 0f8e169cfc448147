#include "tests/support/AudioThreadWatch.h"

#include <pthread.h>
#include <windows.h>

// The linker sends every call of a function F here, to __wrap_F (--wrap); __real_F is the function itself.

namespace {

// A number for each thread. This compiler allocates memory for thread_local variables when they are first
// used, which would bring us here again.
class Counter {
public:
    // Before the constructor ran, nothing counts.
    void Increase() {
        const DWORD error = GetLastError();
        if (slot_) TlsSetValue(slot_ - 1, reinterpret_cast<void*>(Get() + 1));
        SetLastError(error);
    }
    intptr_t Get() const { return reinterpret_cast<intptr_t>(TlsGetValue(slot_ - 1)); }

private:
    DWORD slot_ = TlsAlloc() + 1;
};

Counter allocations, releases, locks;

} // namespace

#define WATCH(counter, result, name, parameters, arguments)                                                  \
    extern "C" result __real_##name parameters;                                                              \
    extern "C" result __wrap_##name parameters {                                                             \
        counter.Increase();                                                                                  \
        return __real_##name arguments;                                                                      \
    }

WATCH(allocations, void*, malloc, (size_t size), (size))
WATCH(allocations, void*, calloc, (size_t count, size_t size), (count, size))
WATCH(allocations, void*, realloc, (void* memory, size_t size), (memory, size))
WATCH(allocations, void*, _aligned_malloc, (size_t size, size_t alignment), (size, alignment))
WATCH(releases, void, free, (void* memory), (memory))
WATCH(releases, void, _aligned_free, (void* memory), (memory))
WATCH(locks, int, pthread_mutex_lock, (pthread_mutex_t * lock), (lock))
WATCH(locks, int, pthread_rwlock_rdlock, (pthread_rwlock_t * lock), (lock))
WATCH(locks, int, pthread_rwlock_wrlock, (pthread_rwlock_t * lock), (lock))

// Functions of Windows are called through a pointer.
using EnterFunction = void WINAPI(CRITICAL_SECTION* section);
extern "C" EnterFunction* __real___imp_EnterCriticalSection;
extern "C" EnterFunction* const __wrap___imp_EnterCriticalSection = [](CRITICAL_SECTION* section) {
    locks.Increase();
    __real___imp_EnterCriticalSection(section);
};

AudioThreadWatch::AudioThreadWatch() : start_{allocations.Get(), releases.Get(), locks.Get()} {}

AudioThreadWatch::Counts AudioThreadWatch::GetCounts() const {
    return {allocations.Get() - start_.allocations, releases.Get() - start_.releases,
            locks.Get() - start_.locks};
}
