#pragma once

#include "datamodel/CaptureObjectFactory.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/LinkedValue.h"
#include "datamodel/wrappers/TimerProxy.h"

#include <cstring>

// The timer proxies of strings, curves, surfaces and custom properties. What GetValue returns is a copy of
// the source's value that stays as it is until a tick finds a change, or until the next SetValue. It is made
// when somebody asks for it, so a value that nobody reads costs nothing.
namespace Brisk::DataModel {

template <class T, class InfoI>
class TConstCaptureObjectTimerProxy
    : public TConstTimerProxy<TIConstCaptureObjectTimerProxy<TIConstCaptureObject<T, InfoI>>,
                              const TIConstCaptureObjectFactory<T, InfoI>> {
public:
    using TConstCaptureObjectTimerProxy::TConstTimerProxy::TConstTimerProxy;

    // A source without a value gives a null text or a default object, and is asked again each time.
    T GetValue() const override;

protected:
    bool Refresh(bool changed) override {
        if (changed) cache_.reset();
        return changed;
    }

    mutable TOwnedCopy<T> cache_;
};

// Writes reach the source at once and are always notified, once.
template <class T, class InfoI>
class TCaptureObjectTimerProxy
    : public TEditableProxy<
          TConstCaptureObjectTimerProxy<T, InfoI>,
          TICaptureObjectTimerProxy<TIConstCaptureObject<T, InfoI>, TICaptureObject<T, InfoI>>,
          TICaptureObjectFactory<T, InfoI>>,
      public TLinkedValue<T> {
public:
    using TCaptureObjectTimerProxy::TEditableProxy::TEditableProxy;

    void SetValue(T value) override { SetCopy(value, this->CreateNumber()); }
    void SetCopy(T value, uint64_t number) override {
        this->number_ = number;
        // The value may be the old copy.
        TOwnedCopy<T> copy = CreateOwnedCopy<T>(value);
        this->WriteSource([&] { this->editableSource_.SetValue(value); });
        // An equal text stays where it is: a link that brings it back may still be reading it.
        if (!IsSameText(copy)) this->cache_ = std::move(copy);
        this->valueChangedEvent_.Notify();
    }

protected:
    bool Refresh(bool changed) override {
        if (changed) this->number_ = this->CreateNumber();
        return TCaptureObjectTimerProxy::TEditableProxy::Refresh(changed);
    }

private:
    bool IsSameText(const TOwnedCopy<T>& copy) const {
        if constexpr (std::is_same_v<T, const char*>)
            return this->cache_ && std::strcmp(this->cache_.get(), copy.get()) == 0;
        else
            return false;
    }
};

template <class T, class InfoI>
T TConstCaptureObjectTimerProxy<T, InfoI>::GetValue() const {
    if (!cache_ && this->IsConnected()) cache_.reset(this->source_.CreateValue());
    if constexpr (std::is_reference_v<T>) {
        using Object = std::remove_const_t<std::remove_reference_t<T>>;
        static const std::unique_ptr<const Object> missing(Objects::CreateDefaultValue<Object>());
        if (!cache_) return *missing;
    }
    return GetCopiedValue<T>(cache_);
}

} // namespace Brisk::DataModel
