#pragma once

#include "core/Lock.h"

#include <atomic>
#include <memory>

namespace Brisk::System {

// The framework's only lock: recursive, and a waiting thread lends its priority to the owner, so that the
// audio thread is not held up by a GUI thread that was pushed aside.
class CCriticalSection : public virtual Core::ILock {
public:
    CCriticalSection();
    ~CCriticalSection() override;
    CCriticalSection(const CCriticalSection&) = delete;
    CCriticalSection& operator=(const CCriticalSection&) = delete;

    void Lock() override;
    void Unlock() override;
    bool TryLock() override;

private:
    struct Native;
    std::unique_ptr<Native> native_;
};

// A lock that carries one flag, which any thread may read.
class CLockableBool : public CCriticalSection {
public:
    std::atomic<bool> value{true};
};

} // namespace Brisk::System
