#include "core/system/Thread.h"

#include <dlfcn.h>
#include <pthread.h>

#include <mutex>
#include <utility>

namespace Brisk::System {
namespace {

// What this thread runs for. System ids are used again once a thread has ended; this is not.
thread_local const void* currentThread = nullptr;

// pthread_t is a number on one system and a pointer on another.
CThread::Id ToId(pthread_t thread) { return (CThread::Id)thread; }

// Lets go of a module when a thread has ended. The system calls dlclose itself, after all that the thread
// runs: code of the module could not return from unloading it.
class CModuleRelease {
public:
    CModuleRelease() {
        // Through a type without arguments, as the compiler wants it for a call that drops the result.
        const auto close = reinterpret_cast<void (*)()>(&dlclose);
        isUsable_ = pthread_key_create(&key_, reinterpret_cast<void (*)(void*)>(close)) == 0;
    }
    ~CModuleRelease() {
        if (isUsable_) pthread_key_delete(key_);
    }
    CModuleRelease(const CModuleRelease&) = delete;
    CModuleRelease& operator=(const CModuleRelease&) = delete;

    bool IsUsable() const { return isUsable_; }
    // When the current thread ends. Null for a program, which nobody unloads.
    void Expect(void* module) { pthread_setspecific(key_, module); }

private:
    pthread_key_t key_{};
    bool isUsable_ = false;
};

CModuleRelease& GetModuleRelease() {
    static CModuleRelease release;
    return release;
}

void* HoldThisModule() {
    Dl_info module;
    const bool isFound = dladdr(reinterpret_cast<const void*>(&HoldThisModule), &module) != 0;
    return isFound ? dlopen(module.dli_fname, RTLD_LAZY | RTLD_NOLOAD) : nullptr;
}

struct DetachedWork {
    static void* Run(void* parameter) {
        const std::unique_ptr<DetachedWork> work(static_cast<DetachedWork*>(parameter));
        GetModuleRelease().Expect(work->module);
        work->function();
        return nullptr;
    }

    std::function<void()> function;
    void* module;
};

} // namespace

struct CThread::Native {
    static void* Run(void* parameter);
    bool Join();

    // Held while a thread is waited for; `mutex` guards the rest.
    std::mutex joining;
    std::mutex mutex;
    Function function;
    void* argument;
    pthread_t thread{};
    bool joinable = false;
    bool running = false;
};

void* CThread::Native::Run(void* parameter) {
    const std::unique_ptr<std::shared_ptr<Native>> holder(static_cast<std::shared_ptr<Native>*>(parameter));
    Native& native = **holder;
    // Also when the thread is cancelled.
    struct End {
        ~End() {
            std::lock_guard lock(native.mutex);
            native.running = false;
        }
        Native& native;
    } end{native};

    currentThread = &native;
    std::unique_lock lock(native.mutex);
    const Function function = native.function;
    lock.unlock();
    if (function) function(native.argument);
    return nullptr;
}

bool CThread::Native::Join() {
    if (currentThread == this) return false;
    std::lock_guard one(joining);
    std::unique_lock lock(mutex);
    if (!joinable) return true;
    lock.unlock();
    const bool joined = pthread_join(thread, nullptr) == 0;
    lock.lock();
    joinable = !joined;
    return joined;
}

CThread::CThread(Function function, void* argument, bool startNow) : native_(std::make_shared<Native>()) {
    native_->function = function;
    native_->argument = argument;
    if (startNow) Start();
}

CThread::~CThread() {
    std::lock_guard lock(native_->mutex);
    native_->function = nullptr;
    // Nobody is left to wait for a thread that destroys its own object.
    if (native_->joinable && currentThread == native_.get()) pthread_detach(native_->thread);
}

bool CThread::Start() {
    {
        std::lock_guard lock(native_->mutex);
        if (native_->running) return false;
    }
    // Lets go of a thread that ended without being waited for.
    if (!native_->Join()) return false;

    auto parameter = std::make_unique<std::shared_ptr<Native>>(native_);
    std::lock_guard lock(native_->mutex);
    if (pthread_create(&native_->thread, nullptr, &Native::Run, parameter.get()) != 0) return false;
    parameter.release();
    native_->joinable = native_->running = true;
    return true;
}

bool CThread::Kill() {
    std::lock_guard lock(native_->mutex);
    return native_->running && pthread_cancel(native_->thread) == 0;
}

bool CThread::IsCurrentThread() const { return currentThread == native_.get(); }

bool CThread::Wait(int timeoutMs) {
    if (timeoutMs == -1) return native_->Join();
    std::lock_guard lock(native_->mutex);
    return !native_->running;
}

CThread::Id CThread::GetHandle() const {
    std::lock_guard lock(native_->mutex);
    return native_->joinable ? ToId(native_->thread) : 0;
}

CThread::Id CThread::GetCurrentThreadId() { return ToId(pthread_self()); }

void CThread::WaitForThreadEnd(Id id) {
    if (id != 0 && id != GetCurrentThreadId()) pthread_join((pthread_t)id, nullptr);
}

bool RunDetached(std::function<void()> function) {
    if (!GetModuleRelease().IsUsable()) return false;
    std::unique_ptr<DetachedWork> work(new DetachedWork{std::move(function), HoldThisModule()});
    pthread_t thread;
    if (pthread_create(&thread, nullptr, &DetachedWork::Run, work.get()) != 0) {
        if (work->module) dlclose(work->module);
        return false;
    }
    work.release();
    pthread_detach(thread);
    return true;
}

} // namespace Brisk::System
