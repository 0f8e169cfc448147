#pragma once

#include "core/EventListener.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StringInfo.h"

#include <cmath>
#include <functional>
#include <limits>
#include <type_traits>

// Any property of any object as a model parameter or string. The wrapper reads and writes the property
// through members of its owner and caches nothing. It neither clamps nor compares: what a write changes is up
// to the owner. Whoever makes a wrapper describes it through the writable GetInfo.
//
//   auto* opacity = new TCaptureValueWrapper(&window, &ISkinWindow::GetOpacity, &ISkinWindow::SetOpacity);
//
// The owner outlives the wrapper, or the wrapper is disconnected first.
namespace Brisk::DataModel {

// How a property of type V appears in the model: texts as strings, numbers, enumerations and bools as
// parameters. An enumeration reads as an unsigned number.
template <class V>
struct TWrappedValue {
    using T = double;
    using InfoI = Objects::IConstParamInfo;
    using Info = Objects::CParamInfo;

    static double Read(V value) {
        if constexpr (std::is_enum_v<V>)
            return static_cast<uint32_t>(value);
        else
            return static_cast<double>(value);
    }
    // Whole numbers are cut towards zero and kept in the range of their type; a NaN becomes 0 or false.
    static V Write(double value) {
        if constexpr (std::is_same_v<V, bool>) {
            return value < 0 || value > 0;
        } else if constexpr (std::is_floating_point_v<V>) {
            return static_cast<V>(value);
        } else if constexpr (std::is_enum_v<V>) {
            return static_cast<V>(TWrappedValue<int32_t>::Write(value));
        } else {
            using Limits = std::numeric_limits<V>;
            static_assert(Limits::digits < std::numeric_limits<double>::digits);
            if (std::isnan(value)) return 0;
            if (value <= Limits::min()) return Limits::min();
            return value >= Limits::max() ? Limits::max() : static_cast<V>(value);
        }
    }
};

template <>
struct TWrappedValue<const char*> {
    using T = const char*;
    using InfoI = Objects::IConstStringInfo;
    using Info = Objects::CStringInfo;

    static const char* Read(const char* value) { return value; }
    static const char* Write(const char* value) { return value; }
};

// A read-only property. V is what the owner's getter returns. Provider is the type of the wrapper's own
// events: System::CMTEventProvider where the owner notifies on another thread than the one on which listeners
// come and go.
template <class Owner, class V, class Provider = Core::CEventProvider>
class TConstCaptureValueWrapper
    : public TConstCaptureObject<typename TWrappedValue<V>::T, typename TWrappedValue<V>::InfoI,
                                 typename TWrappedValue<V>::Info, Provider>,
      public virtual TIConstCaptureObjectWrapper<typename TWrappedValue<V>::T,
                                                 typename TWrappedValue<V>::InfoI> {
public:
    using T = typename TWrappedValue<V>::T;
    // Made from a pointer to a member.
    using Getter = std::function<V(Owner&)>;

    // The sources are events of the owner. Each may be null; a value without one changes in silence.
    TConstCaptureValueWrapper(Owner* owner, Getter getter, Core::IEventProvider* valueChangedSource = nullptr,
                              Core::IEventProvider* beginCaptureSource = nullptr,
                              Core::IEventProvider* endCaptureSource = nullptr)
        : owner_(owner),
          getter_(std::move(getter)),
          begin_(this, &TConstCaptureValueWrapper::OnSourceBeginCapture, beginCaptureSource),
          end_(this, &TConstCaptureValueWrapper::OnSourceEndCapture, endCaptureSource),
          value_(this, &TConstCaptureValueWrapper::OnSourceValueChanged, valueChangedSource) {}

    // The default of the info while there is no owner.
    T GetValue() const override {
        if (owner_) return TWrappedValue<V>::Read(getter_(*owner_));
        if constexpr (std::is_same_v<T, double>)
            return this->info_.GetDefault();
        else
            return this->info_.GetDefaultValue();
    }

    // Forgets the owner for good and notifies nothing. Listeners of the wrapper stay connected to it.
    void Disconnect() override {
        begin_.Stop();
        end_.Stop();
        value_.Stop();
        owner_ = nullptr;
        this->StoreCaptured(false);
    }

protected:
    Owner* GetOwner() const { return owner_; }
    bool HasValueSource() const { return value_.IsFollowing(); }
    bool HasCaptureSource(bool begin) const { return (begin ? begin_ : end_).IsFollowing(); }

private:
    void OnSourceValueChanged() { this->valueChangedEvent_.Notify(); }
    // What the owner repeats is repeated.
    void OnSourceBeginCapture() { OnSourceCapture(true); }
    void OnSourceEndCapture() { OnSourceCapture(false); }
    void OnSourceCapture(bool begin) {
        this->StoreCaptured(begin);
        this->NotifyCapture(begin);
    }

    Owner* owner_;
    Getter getter_;
    Core::TEventListener<TConstCaptureValueWrapper> begin_;
    Core::TEventListener<TConstCaptureValueWrapper> end_;
    Core::TEventListener<TConstCaptureValueWrapper> value_;
};

// A writable property. SetArg is what the owner's setter takes.
template <class Owner, class V, class SetArg = V, class Provider = Core::CEventProvider>
class TCaptureValueWrapper
    : public TConstCaptureValueWrapper<Owner, V, Provider>,
      public virtual TICaptureObjectWrapper<typename TWrappedValue<V>::T, typename TWrappedValue<V>::InfoI> {
    using Base = TConstCaptureValueWrapper<Owner, V, Provider>;

public:
    using T = typename Base::T;
    using Setter = std::function<void(Owner&, SetArg)>;
    using CaptureMethod = std::function<void(Owner&)>;

    // The capture methods tell the owner of the gestures on the wrapper; null when it has no use for them.
    TCaptureValueWrapper(Owner* owner, typename Base::Getter getter, Setter setter,
                         CaptureMethod beginCapture = nullptr, CaptureMethod endCapture = nullptr,
                         Core::IEventProvider* valueChangedSource = nullptr,
                         Core::IEventProvider* beginCaptureSource = nullptr,
                         Core::IEventProvider* endCaptureSource = nullptr)
        : Base(owner, std::move(getter), valueChangedSource, beginCaptureSource, endCaptureSource),
          setter_(std::move(setter)),
          beginCapture_(std::move(beginCapture)),
          endCapture_(std::move(endCapture)) {}

    // Notifies every time, but leaves it to the owner when that has an event for it.
    void SetValue(T value) override {
        if (this->GetOwner()) setter_(*this->GetOwner(), TWrappedValue<SetArg>::Write(value));
        if (!this->HasValueSource()) this->valueChangedEvent_.Notify();
    }
    void BeginCapture() override { Capture(true, beginCapture_); }
    void EndCapture() override { Capture(false, endCapture_); }

private:
    void Capture(bool begin, const CaptureMethod& method) {
        if (method && this->GetOwner()) method(*this->GetOwner());
        // An owner that is told and has an event reports the gesture itself.
        if (!method || !this->HasCaptureSource(begin)) this->SetCaptured(begin);
    }

    Setter setter_;
    CaptureMethod beginCapture_;
    CaptureMethod endCapture_;
};

// One field of a property that is a structure, such as the width of a size.
template <class Owner, class Struct, class V = int32_t>
class TConstCaptureValueSubStructWrapper : public TConstCaptureValueWrapper<Owner, V> {
public:
    TConstCaptureValueSubStructWrapper(Owner* owner, std::function<Struct(Owner&)> getter, V Struct::*field,
                                       Core::IEventProvider* valueChangedSource = nullptr,
                                       Core::IEventProvider* beginCaptureSource = nullptr,
                                       Core::IEventProvider* endCaptureSource = nullptr)
        : TConstCaptureValueWrapper<Owner, V>(
              owner, [=](Owner& from) { return getter(from).*field; }, valueChangedSource, beginCaptureSource,
              endCaptureSource) {}
};

// A write reads the whole structure from the owner and gives it back with the one field replaced.
template <class Owner, class Struct, class V = int32_t>
class TCaptureValueSubStructWrapper : public TCaptureValueWrapper<Owner, V> {
    using Base = TCaptureValueWrapper<Owner, V>;

public:
    TCaptureValueSubStructWrapper(Owner* owner, std::function<Struct(Owner&)> getter,
                                  std::function<void(Owner&, const Struct&)> setter, V Struct::*field,
                                  typename Base::CaptureMethod beginCapture = nullptr,
                                  typename Base::CaptureMethod endCapture = nullptr,
                                  Core::IEventProvider* valueChangedSource = nullptr,
                                  Core::IEventProvider* beginCaptureSource = nullptr,
                                  Core::IEventProvider* endCaptureSource = nullptr)
        : Base(
              owner, [=](Owner& from) { return getter(from).*field; },
              [=](Owner& to, V value) {
                  Struct all = getter(to);
                  all.*field = value;
                  setter(to, all);
              },
              std::move(beginCapture), std::move(endCapture), valueChangedSource, beginCaptureSource,
              endCaptureSource) {}
};

// The types follow from the members, so that only other events than plain ones need to be spelled out.
template <class Owner, class C, class V, class... Sources>
TConstCaptureValueWrapper(Owner*, V (C::*)() const, const Sources&...) -> TConstCaptureValueWrapper<Owner, V>;
template <class Owner, class C, class V, class D, class Result, class SetArg, class... Rest>
TCaptureValueWrapper(Owner*, V (C::*)() const, Result (D::*)(SetArg), const Rest&...)
    -> TCaptureValueWrapper<Owner, V, SetArg>;
template <class Owner, class C, class Struct, class V, class... Sources>
TConstCaptureValueSubStructWrapper(Owner*, Struct (C::*)() const, V Struct::*, const Sources&...)
    -> TConstCaptureValueSubStructWrapper<Owner, Struct, V>;
template <class Owner, class C, class Struct, class D, class Result, class SetArg, class V, class... Rest>
TCaptureValueSubStructWrapper(Owner*, Struct (C::*)() const, Result (D::*)(SetArg), V Struct::*,
                              const Rest&...) -> TCaptureValueSubStructWrapper<Owner, Struct, V>;

} // namespace Brisk::DataModel
