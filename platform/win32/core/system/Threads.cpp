#include "core/system/Thread.h"
#include "platform/win32/WindowsApi.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

namespace Brisk::System {
namespace {

// A handle that is closed when its last user lets go of it.
using Handle = std::shared_ptr<void>;

Handle Hold(HANDLE handle) { return handle ? Handle(handle, &CloseHandle) : Handle(); }
Handle OpenThread(DWORD access, CThread::Id id) {
    return Hold(::OpenThread(access, FALSE, static_cast<DWORD>(id)));
}

bool HasEnded(const Handle& thread, DWORD timeoutMs) {
    return WaitForSingleObject(thread.get(), timeoutMs) == WAIT_OBJECT_0;
}

struct DetachedWork {
    static DWORD WINAPI Run(void* parameter);

    std::function<void()> function;
    HMODULE module = nullptr;
};

// Code of the module could not return from unloading it: Windows does that and ends the thread in one.
DWORD WINAPI DetachedWork::Run(void* parameter) {
    std::unique_ptr<DetachedWork> work(static_cast<DetachedWork*>(parameter));
    work->function();
    const HMODULE module = work->module;
    work.reset();
    FreeLibraryAndExitThread(module, 0);
}

} // namespace

struct CThread::Native {
    static DWORD WINAPI Run(void* parameter);

    std::mutex mutex;
    Function function;
    void* argument;
    // Windows gives an id to no other thread while a handle is open: it belongs to this one until both are
    // forgotten.
    Handle thread;
    std::atomic<DWORD> id{0};
};

DWORD WINAPI CThread::Native::Run(void* parameter) {
    const std::unique_ptr<std::shared_ptr<Native>> holder(static_cast<std::shared_ptr<Native>*>(parameter));
    Native& native = **holder;
    std::unique_lock lock(native.mutex);
    const Function function = native.function;
    lock.unlock();
    return function && function(native.argument);
}

CThread::CThread(Function function, void* argument, bool startNow) : native_(std::make_shared<Native>()) {
    native_->function = function;
    native_->argument = argument;
    if (startNow) Start();
}

CThread::~CThread() {
    std::lock_guard lock(native_->mutex);
    native_->function = nullptr;
}

bool CThread::Start() {
    std::lock_guard lock(native_->mutex);
    if (native_->thread && !HasEnded(native_->thread, 0)) return false;
    auto parameter = std::make_unique<std::shared_ptr<Native>>(native_);
    DWORD id = 0;
    native_->thread = Hold(CreateThread(nullptr, 0, &Native::Run, parameter.get(), 0, &id));
    native_->id = id;
    if (!native_->thread) return false;
    parameter.release();
    return true;
}

// The lock keeps the thread from being ended while it holds the same one.
bool CThread::Kill() {
    std::lock_guard lock(native_->mutex);
    return native_->thread && TerminateThread(native_->thread.get(), 0);
}

bool CThread::IsCurrentThread() const { return native_->id == ::GetCurrentThreadId(); }

bool CThread::Wait(int timeoutMs) {
    std::unique_lock lock(native_->mutex);
    const Handle thread = native_->thread;
    lock.unlock();
    if (!thread) return true;
    if (IsCurrentThread() || !HasEnded(thread, timeoutMs < 0 ? INFINITE : static_cast<DWORD>(timeoutMs)))
        return false;

    lock.lock();
    // Another may have started the next one.
    if (native_->thread == thread) {
        native_->thread.reset();
        native_->id = 0;
    }
    return true;
}

CThread::Id CThread::GetHandle() const { return native_->id; }

CThread::Id CThread::GetCurrentThreadId() { return ::GetCurrentThreadId(); }

void CThread::WaitForThreadEnd(Id id) {
    if (id == GetCurrentThreadId()) return;
    if (const Handle thread = OpenThread(SYNCHRONIZE, id)) HasEnded(thread, INFINITE);
}

bool CThread::SetThreadPriority(Id id, double priority) {
    constexpr int Levels[] = {THREAD_PRIORITY_IDLE,         THREAD_PRIORITY_LOWEST,
                              THREAD_PRIORITY_BELOW_NORMAL, THREAD_PRIORITY_NORMAL,
                              THREAD_PRIORITY_ABOVE_NORMAL, THREAD_PRIORITY_HIGHEST,
                              THREAD_PRIORITY_TIME_CRITICAL};
    const Handle thread = OpenThread(THREAD_SET_INFORMATION | THREAD_SET_LIMITED_INFORMATION, id);
    // Written so that what is no number means idle.
    const double inRange = std::min(priority > 0 ? priority : 0.0, 1.0);
    return thread && ::SetThreadPriority(thread.get(), Levels[static_cast<int>(inRange * 6)]);
}

bool RunDetached(std::function<void()> function) {
    std::unique_ptr<DetachedWork> work(new DetachedWork{std::move(function)});
    if (!GetModuleHandleExA(GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                            reinterpret_cast<const char*>(&DetachedWork::Run), &work->module))
        return false;
    if (!Hold(CreateThread(nullptr, 0, &DetachedWork::Run, work.get(), 0, nullptr))) {
        FreeLibrary(work->module);
        return false;
    }
    work.release();
    return true;
}

} // namespace Brisk::System
