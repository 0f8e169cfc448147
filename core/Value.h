#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"

#include <atomic>
#include <type_traits>

namespace Brisk::Core {

class IValueChangedEventProvider {
public:
    static constexpr const char* InterfaceId = "{DC3A7CEB-F679-4717-9E05-43AA308C0208}";

    virtual ~IValueChangedEventProvider() = default;
    // Notified after the value changed.
    virtual IEventProvider& GetValueChangedEvent() const = 0;
};

// An observable value. T is the type by which it is passed: double, const char*, or a constant reference to
// an interface.
template <class T>
class TIConstValue : public virtual IValueChangedEventProvider {
public:
    virtual T GetValue() const = 0;
};

template <class T>
class TIValue : public virtual TIConstValue<T> {
public:
    virtual void SetValue(T value) = 0;
};

// A number, enumeration or text. With a CMTEventProvider a number may be set and read on several threads.
template <class T, class Provider = CEventProvider>
class TValue : public virtual TIValue<T> {
public:
    explicit TValue(T value = T()) : value_(value) {}

    IEventProvider& GetValueChangedEvent() const override { return changedEvent_; }
    T GetValue() const override { return value_; }
    // Notifies only when the value differs; NaN differs from nothing.
    void SetValue(T value) override {
        if (!Differs(value)) return;
        value_ = value;
        changedEvent_.Notify();
    }

private:
    static constexpr bool IsText = std::is_same_v<T, const char*>;

    bool Differs(T value) const {
        if constexpr (IsText)
            return value_ != value;
        else
            return value_ < value || value < value_;
    }

    std::conditional_t<IsText, CCharString, std::atomic<T>> value_;
    mutable Provider changedEvent_;
};

} // namespace Brisk::Core
