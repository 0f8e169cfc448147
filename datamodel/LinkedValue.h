#pragma once

#include "datamodel/CaptureObject.h"
#include "datamodel/ValueCopy.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

namespace Brisk::DataModel {

// What texts, curves and other objects know of their value for the links that write it.
//
// Objects are too large to be compared. Each value that somebody sets has a number instead, which its copies
// share, wherever they are: a link leaves alone what has the same number. Texts need none.
//
// A link that makes a value of this object's own one and others writes a result. What the object had before
// stays known, so that no result is made of another, and saved states hold what was given. Objects share it
// with their mirrors on other threads: when a window opens again, its links find it there.
template <class T>
class TLinkedValue : public virtual TICaptureValue<T> {
public:
    using CGiven = std::shared_ptr<const TOwnedCopy<T>>;

    // Of no other value. Any thread.
    static uint64_t CreateNumber() {
        static std::atomic<uint64_t> last{0};
        return ++last;
    }
    uint64_t GetNumber() const { return number_; }
    // Objects take over the number.
    virtual void SetCopy(T value, uint64_t /*number*/) { this->SetValue(value); }
    // What was given is that of the original; null when that is no result.
    void SetCopy(T value, uint64_t number, CGiven given) {
        SetGiven(value, number, std::move(given));
        SetCopy(value, number);
    }

    void SetResult(T value) {
        CGiven given = GetGiven();
        if (!given) given = std::make_shared<const TOwnedCopy<T>>(CreateOwnedCopy<T>(this->GetValue()));
        SetCopy(value, CreateNumber(), std::move(given));
    }
    // What was there before the value became a result. Null once somebody else has set another one: whoever
    // makes results asks at each change.
    const CGiven& GetGiven() const {
        if (given_ && !ShowsResult()) given_.reset();
        return given_;
    }
    bool IsResult() const { return GetGiven() != nullptr; }
    // The value, or what it was before it became a result.
    T GetGivenValue() const { return IsResult() ? GetCopiedValue<T>(*given_) : this->GetValue(); }

protected:
    void SetGiven(T value, uint64_t number, CGiven given) {
        given_ = std::move(given);
        if (!given_) return;
        if constexpr (IsText)
            result_ = Core::CCharString(value);
        else
            result_ = number;
    }

    uint64_t number_ = CreateNumber();

private:
    static constexpr bool IsText = std::is_same_v<T, const char*>;

    bool ShowsResult() const {
        if constexpr (IsText)
            return result_ == Core::CCharString(this->GetValue());
        else
            return result_ == number_;
    }

    mutable CGiven given_;
    std::conditional_t<IsText, Core::CCharString, uint64_t> result_{};
};

// Null for an object that is only read, or that knows no more than its value.
template <class T>
const TLinkedValue<T>* GetLinkedValue(const TIConstCaptureValue<T>& object) {
    return dynamic_cast<const TLinkedValue<T>*>(&object);
}
template <class T>
TLinkedValue<T>* GetLinkedValue(TICaptureValue<T>& object) {
    return dynamic_cast<TLinkedValue<T>*>(&object);
}

// What is only read may change in place, and so has a new number each time.
template <class T>
uint64_t GetValueNumber(const TIConstCaptureValue<T>& object) {
    const TLinkedValue<T>* const linked = GetLinkedValue(object);
    return linked ? linked->GetNumber() : TLinkedValue<T>::CreateNumber();
}
template <class T>
void SetCopy(TICaptureValue<T>& object, T value, uint64_t number,
             typename TLinkedValue<T>::CGiven given = nullptr) {
    TLinkedValue<T>* const linked = GetLinkedValue(object);
    linked ? linked->SetCopy(value, number, std::move(given)) : object.SetValue(value);
}
template <class T>
T GetGivenValue(const TIConstCaptureValue<T>& object) {
    const TLinkedValue<T>* const linked = GetLinkedValue(object);
    return linked ? linked->GetGivenValue() : object.GetValue();
}

} // namespace Brisk::DataModel
