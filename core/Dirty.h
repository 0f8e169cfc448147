#pragma once

#include <atomic>

namespace Brisk::Core {

// A mark that something changed. Whoever takes in the change clears the mark first.
class IDirty {
public:
    virtual ~IDirty() = default;
    virtual bool IsDirty() const = 0;
    virtual void ClearDirty() = 0;
    virtual void SetDirty() = 0;
};

// Any thread. Copies take over the mark.
class CDirty : public virtual IDirty {
public:
    CDirty() = default;
    CDirty(const CDirty& other) : IDirty(), dirty_(other.IsDirty()) {}
    CDirty& operator=(const CDirty& other) {
        dirty_ = other.IsDirty();
        return *this;
    }

    bool IsDirty() const override { return dirty_; }
    void ClearDirty() override { dirty_ = false; }
    void SetDirty() override { dirty_ = true; }

private:
    std::atomic<bool> dirty_{false};
};

} // namespace Brisk::Core
