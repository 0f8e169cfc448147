#pragma once

#include <memory>
#include <utility>

namespace Brisk::Core {

// A base that embeds one object, so that it exists before the bases that follow are built on it. `Index`
// tells several held objects of one class apart.
template <class T, int Index = 0>
class TRefHolder {
public:
    T& GetHeld() { return held_; }
    const T& GetHeld() const { return held_; }

protected:
    template <class... Arguments>
    explicit TRefHolder(Arguments&&... arguments) : held_(std::forward<Arguments>(arguments)...) {}
    TRefHolder(const TRefHolder&) = delete;
    TRefHolder& operator=(const TRefHolder&) = delete;
    ~TRefHolder() = default;

private:
    T held_;
};

template <class T>
using THolder = TRefHolder<T>;

// Both stand for an object where a container keeps values: one deletes it at the end, the other leaves it
// alone.

template <class T>
class OwnedPtr {
public:
    explicit OwnedPtr(T* object) : object_(object) {}
    operator T&() const { return *object_; }
    operator T*() const { return object_.get(); }

private:
    std::unique_ptr<T> object_;
};

template <class T>
class WrappedPtr {
public:
    WrappedPtr() = default;
    WrappedPtr(T& object) : object_(&object) {}
    operator T&() const { return *object_; }
    operator T*() const { return object_; }

private:
    T* object_ = nullptr;
};

} // namespace Brisk::Core
