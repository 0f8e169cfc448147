#include "core/system/CriticalSection.h"
#include "core/system/Event.h"

#include <pthread.h>
#include <sched.h>

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace Brisk::System {
namespace {

// Waits until `done` holds, or without limit when the time is negative.
template <class Done>
void WaitFor(std::condition_variable& wakeUp, std::unique_lock<std::mutex>& lock, int timeoutMs, Done done) {
    if (timeoutMs < 0)
        wakeUp.wait(lock, done);
    else
        wakeUp.wait_for(lock, std::chrono::milliseconds(timeoutMs), done);
}

// The first try of somebody who is ready to wait. Tests with sanitizers look for deadlocks, and for waits on
// the audio thread, among the calls that can wait. Elsewhere such a call would cost each owner a way through
// the system when it unlocks.
bool TryAtOnce(pthread_mutex_t& mutex) {
#if defined(__SANITIZE_THREAD__) || defined(__SANITIZE_ADDRESS__)
    constexpr timespec Past{};
    return pthread_mutex_timedlock(&mutex, &Past) == 0;
#else
    return pthread_mutex_trylock(&mutex) == 0;
#endif
}

} // namespace

struct CCriticalSection::Native {
    Native() {
        pthread_mutexattr_t attributes;
        pthread_mutexattr_init(&attributes);
        pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
        pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
        pthread_mutex_init(&mutex, &attributes);
        pthread_mutexattr_destroy(&attributes);
    }
    ~Native() { pthread_mutex_destroy(&mutex); }

    pthread_mutex_t mutex;
};

CCriticalSection::CCriticalSection() : native_(std::make_unique<Native>()) {}
CCriticalSection::~CCriticalSection() = default;

// The system hands a lock that lends priorities from owner to waiter, which takes it a thousand times as long
// as most owners need the lock. So a thread first looks for a moment whether the lock gets free by itself.
// Only then does it wait, and lend its priority. The moment is short by the clock: where many threads want
// the processor, each yield may take milliseconds.
void CCriticalSection::Lock() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::microseconds Moment(50);
    constexpr int YieldsPerTry = 4;
    if (TryAtOnce(native_->mutex)) return;
    const auto end = Clock::now() + Moment;
    for (int yields = 1; Clock::now() < end; ++yields) {
        sched_yield();
        if (yields % YieldsPerTry == 0 && TryLock()) return;
    }
    pthread_mutex_lock(&native_->mutex);
}
void CCriticalSection::Unlock() { pthread_mutex_unlock(&native_->mutex); }
bool CCriticalSection::TryLock() { return pthread_mutex_trylock(&native_->mutex) == 0; }

struct CEvent::Native {
    std::mutex mutex;
    std::condition_variable wakeUp;
    bool set;
    // Counts the sets, so that waiters notice one that was reset before they woke.
    uint64_t sets = 0;
};

CEvent::CEvent(bool initiallySet) : native_(std::make_unique<Native>()) { native_->set = initiallySet; }
CEvent::~CEvent() = default;

bool CEvent::Wait(int timeoutMs) {
    Native& event = *native_;
    std::unique_lock lock(event.mutex);
    const uint64_t before = event.sets;
    WaitFor(event.wakeUp, lock, timeoutMs, [&] { return event.set || event.sets != before; });
    return true;
}

// The lock is held until the waiters are signalled: the first to go on may destroy the event.
bool CEvent::Set() {
    std::lock_guard lock(native_->mutex);
    native_->set = true;
    ++native_->sets;
    native_->wakeUp.notify_all();
    return true;
}

bool CEvent::Reset() {
    std::lock_guard lock(native_->mutex);
    native_->set = false;
    return true;
}

struct CWaitableEvent::Native {
    std::mutex mutex;
    std::condition_variable wakeUp;
    bool set;
};

CWaitableEvent::CWaitableEvent(bool initiallySet) : native_(std::make_unique<Native>()) {
    native_->set = initiallySet;
}
CWaitableEvent::~CWaitableEvent() = default;

bool CWaitableEvent::Wait(int timeoutMs) {
    std::unique_lock lock(native_->mutex);
    WaitFor(native_->wakeUp, lock, timeoutMs, [&] { return native_->set; });
    native_->set = false;
    return true;
}

bool CWaitableEvent::Set() {
    std::lock_guard lock(native_->mutex);
    native_->set = true;
    native_->wakeUp.notify_one();
    return true;
}

} // namespace Brisk::System
