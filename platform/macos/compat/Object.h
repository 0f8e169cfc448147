#pragma once

#include <CoreFoundation/CoreFoundation.h>

#include <atomic>

// What every object of the compatibility layer starts with. It must be the first and only base, so that a
// CFTypeRef points to it.
class CFObject {
public:
    CFObject() = default;
    virtual ~CFObject() = default;
    CFObject(const CFObject&) = delete;
    CFObject& operator=(const CFObject&) = delete;

    // 0 for a type that nobody asks for.
    virtual CFTypeID GetTypeID() const { return 0; }

    void Retain() const { ++references_; }
    void Release() const {
        if (--references_ == 0) delete this;
    }

private:
    mutable std::atomic<int> references_{1};
};

// Holds an object of any type above; copies retain it.
template <class T>
class TRetained {
public:
    TRetained() = default;
    // Retains the object.
    explicit TRetained(T* object) : object_(object) {
        if (object_) object_->Retain();
    }
    TRetained(const TRetained& other) : TRetained(other.object_) {}
    TRetained& operator=(TRetained other) {
        std::swap(object_, other.object_);
        return *this;
    }
    ~TRetained() {
        if (object_) object_->Release();
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    T* object_ = nullptr;
};
