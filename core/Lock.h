#pragma once

namespace Brisk::Core {

// A recursive lock.
class ILock {
public:
    virtual ~ILock() = default;
    virtual void Lock() = 0;
    virtual void Unlock() = 0;
    // True when the lock was taken without waiting.
    virtual bool TryLock() = 0;
};

// Holds a lock for a scope.
class CAutoLock {
public:
    explicit CAutoLock(ILock* lock) : lock_(lock) { lock_->Lock(); }
    explicit CAutoLock(ILock& lock) : CAutoLock(&lock) {}
    CAutoLock(const CAutoLock&) = delete;
    CAutoLock& operator=(const CAutoLock&) = delete;
    virtual ~CAutoLock() { lock_->Unlock(); }

private:
    ILock* lock_;
};

} // namespace Brisk::Core
