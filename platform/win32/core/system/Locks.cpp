#include "core/system/CriticalSection.h"
#include "core/system/Event.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {
namespace {

struct Event {
    Event(bool staysSet, bool initiallySet)
        : handle(CreateEventA(nullptr, staysSet, initiallySet, nullptr)) {}
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;
    ~Event() { CloseHandle(handle); }

    bool Wait(int timeoutMs) const {
        const DWORD limit = timeoutMs < 0 ? INFINITE : static_cast<DWORD>(timeoutMs);
        return WaitForSingleObject(handle, limit) != WAIT_FAILED;
    }

    const HANDLE handle;
};

} // namespace

struct CCriticalSection::Native {
    Native() { InitializeCriticalSection(&section); }
    ~Native() { DeleteCriticalSection(&section); }

    CRITICAL_SECTION section;
};

CCriticalSection::CCriticalSection() : native_(std::make_unique<Native>()) {}
CCriticalSection::~CCriticalSection() = default;

void CCriticalSection::Lock() { EnterCriticalSection(&native_->section); }
void CCriticalSection::Unlock() { LeaveCriticalSection(&native_->section); }
bool CCriticalSection::TryLock() { return TryEnterCriticalSection(&native_->section); }

struct CEvent::Native : Event {
    using Event::Event;
};

CEvent::CEvent(bool initiallySet) : native_(std::make_unique<Native>(true, initiallySet)) {}
CEvent::~CEvent() = default;

bool CEvent::Wait(int timeoutMs) { return native_->Wait(timeoutMs); }
bool CEvent::Set() { return SetEvent(native_->handle); }
bool CEvent::Reset() { return ResetEvent(native_->handle); }

struct CWaitableEvent::Native : Event {
    using Event::Event;
};

CWaitableEvent::CWaitableEvent(bool initiallySet) : native_(std::make_unique<Native>(false, initiallySet)) {}
CWaitableEvent::~CWaitableEvent() = default;

bool CWaitableEvent::Wait(int timeoutMs) { return native_->Wait(timeoutMs); }
bool CWaitableEvent::Set() { return SetEvent(native_->handle); }

} // namespace Brisk::System
