#pragma once

#include <memory>
#include <utility>

namespace Brisk::Core {

// An object that can be destroyed through its interface.
class IDestroy {
public:
    virtual ~IDestroy() = default;
};

class IVoid : public virtual IDestroy {};

// Holds a pointer that it may own: mode 1 destroys the object with the holder, any other leaves it to the
// caller.
template <class I>
class TOwnership : public virtual IVoid {
public:
    TOwnership() = default;
    explicit TOwnership(I* object, int mode = 1) : object_(object), mode_(mode) {}
    TOwnership(TOwnership&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)), mode_(std::exchange(other.mode_, 1)) {}
    TOwnership(const TOwnership&) = delete;
    TOwnership& operator=(const TOwnership&) = delete;
    ~TOwnership() override { Set(nullptr, 1); }

    virtual I* Get() { return object_; }
    virtual I* Get() const { return object_; }

    // Replaces the held object; the old one is destroyed when it was owned.
    void Set(I* object, int mode) {
        I* const old = std::exchange(object_, object);
        if (std::exchange(mode_, mode) == 1 && old != object) delete old;
    }

    // Gives the object back without destroying it.
    I* Release() {
        mode_ = 1;
        return std::exchange(object_, nullptr);
    }

    bool IsOwned() const { return mode_ == 1; }
    int GetMode() const { return mode_; }

private:
    I* object_ = nullptr;
    int mode_ = 1;
};

// Can also keep a private copy, made with the object's own Clone.
template <class I>
class TOwnershipWithClone : public TOwnership<I> {
public:
    using TOwnership<I>::TOwnership;
    using TOwnership<I>::Set;

    void Set(const I& object) { TOwnership<I>::Set(object.Clone(), 1); }
};

} // namespace Brisk::Core

namespace Brisk::CoreUtilities {

// Puts any object on a list of things to destroy.
template <class T>
class TDestroyAdapter : public virtual Core::IDestroy {
public:
    explicit TDestroyAdapter(T* object) : object_(object) {}

private:
    std::unique_ptr<T> object_;
};

} // namespace Brisk::CoreUtilities
