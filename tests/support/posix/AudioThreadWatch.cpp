#include "tests/support/AudioThreadWatch.h"

#include <dlfcn.h>
#include <pthread.h>

#if defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
// Clang is asked here, GCC below. Defining it twice with the same value is allowed.
#define SANITIZED 1
#endif
#endif
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define SANITIZED 1
#endif

namespace {

// One set for each thread, so counting needs no lock, which would itself be counted.
thread_local AudioThreadWatch::Counts counts;

// The function that ours stands in front of.
template <class Lock>
auto FindNext(const char* name) {
    // Calling the function by its name would end up in ours again.
    return reinterpret_cast<int (*)(Lock*)>(dlsym(RTLD_NEXT, name));
}

} // namespace

// Visible even in a build that hides symbols, so that calls from libraries land here, too.
#define EXPORTED extern "C" __attribute__((visibility("default")))

// Counted before the wait and whatever the result. The try variants are not counted.
EXPORTED int pthread_mutex_lock(pthread_mutex_t* lock) noexcept {
    static const auto next = FindNext<pthread_mutex_t>("pthread_mutex_lock");
    ++counts.locks;
    return next(lock);
}
EXPORTED int pthread_mutex_timedlock(pthread_mutex_t* lock, const timespec* deadline) noexcept {
    using Next = int (*)(pthread_mutex_t*, const timespec*);
    static const auto next = reinterpret_cast<Next>(dlsym(RTLD_NEXT, "pthread_mutex_timedlock"));
    ++counts.locks;
    return next(lock, deadline);
}
EXPORTED int pthread_rwlock_rdlock(pthread_rwlock_t* lock) noexcept {
    static const auto next = FindNext<pthread_rwlock_t>("pthread_rwlock_rdlock");
    ++counts.locks;
    return next(lock);
}
EXPORTED int pthread_rwlock_wrlock(pthread_rwlock_t* lock) noexcept {
    static const auto next = FindNext<pthread_rwlock_t>("pthread_rwlock_wrlock");
    ++counts.locks;
    return next(lock);
}

#ifdef SANITIZED

// The sanitizers have an allocator of their own and report its work. GCC has no header for this.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*, size_t),
                                                         void (*onFree)(const volatile void*));

// Exists for its initialisation, which installs the hooks; earlier allocations are not counted.
[[maybe_unused]] static const int hooks = __sanitizer_install_malloc_and_free_hooks(
    [](const volatile void*, size_t) { ++counts.allocations; },
    [](const volatile void* memory) { counts.releases += memory != nullptr; });

#else

// The C library's allocator under its second names; new and delete come here, too.
extern "C" void* __libc_malloc(size_t size);
extern "C" void* __libc_calloc(size_t count, size_t size);
extern "C" void* __libc_realloc(void* memory, size_t size);
extern "C" void* __libc_memalign(size_t alignment, size_t size);
extern "C" void __libc_free(void* memory);

// No dlsym here: it may allocate and so come back.
EXPORTED void* malloc(size_t size) noexcept {
    ++counts.allocations;
    return __libc_malloc(size);
}
EXPORTED void* calloc(size_t count, size_t size) noexcept {
    ++counts.allocations;
    return __libc_calloc(count, size);
}
// One allocation, even if the block stays in place, and no release.
EXPORTED void* realloc(void* memory, size_t size) noexcept {
    ++counts.allocations;
    return __libc_realloc(memory, size);
}
EXPORTED void* aligned_alloc(size_t alignment, size_t size) noexcept {
    ++counts.allocations;
    return __libc_memalign(alignment, size);
}
EXPORTED void free(void* memory) noexcept {
    if (memory) ++counts.releases;
    __libc_free(memory);
}

#endif

AudioThreadWatch::AudioThreadWatch() : start_(counts) {}

AudioThreadWatch::Counts AudioThreadWatch::GetCounts() const {
    return {counts.allocations - start_.allocations, counts.releases - start_.releases,
            counts.locks - start_.locks};
}
