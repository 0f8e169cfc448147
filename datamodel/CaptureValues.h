#pragma once

#include "core/Ownership.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomProperty.h"
#include "datamodel/LinkedValue.h"
#include "datamodel/StringInfo.h"

#include <utility>

// Strings, curves, surfaces and custom properties: one pair of templates over the holder of the value. Each
// object belongs to one thread.
namespace Brisk::DataModel::Objects {

// The value that stands in where none is given: a clone of the shared identity or average, a constant 0, an
// empty property value. The caller owns it.
template <class I>
const I* CreateDefaultValue();

template <>
const Math::IConstant* CreateDefaultValue();
template <>
const Math::IFunction* CreateDefaultValue();
template <>
const Math::IBinaryFunction* CreateDefaultValue();
template <>
const IDynamicPropertyValue* CreateDefaultValue();

// Holds an object of interface I, owned in mode 1.
template <class I>
class TObjectHolder {
public:
    explicit TObjectHolder(const I* object = nullptr, int ownershipMode = 1)
        : object_(object ? object : CreateDefaultValue<I>(), object ? ownershipMode : 1) {}

    const I& Get() const { return *object_.Get(); }
    void Set(const I& object) { object_.Set(object); }
    // Objects are not compared: each new one counts as a change.
    bool Differs(const I&) const { return true; }

private:
    Core::TOwnershipWithClone<const I> object_;
};

class CTextHolder {
public:
    explicit CTextHolder(const char* text = nullptr) : text_(text) {}

    const char* Get() const { return text_.GetString(); }
    void Set(const char* text) { text_ = Core::CCharString(text); }
    bool Differs(const char* text) const { return !(text_ == Core::CCharString(text)); }

private:
    Core::CCharString text_;
};

// Constructed as its holder is: (text), or (object, ownership mode) where null stands for the default.
template <class T, class InfoI, class Info, class Holder>
class TConstCaptureHolder : public TConstCaptureObject<T, InfoI, Info> {
public:
    template <class... Arguments>
    explicit TConstCaptureHolder(Arguments&&... arguments) : holder_(std::forward<Arguments>(arguments)...) {}

    T GetValue() const override { return holder_.Get(); }

protected:
    Holder holder_;
};

// Keeps a copy of what it is given. A string notifies a change only, the others every SetValue; links that
// copy back and forth know the value by its number.
template <class Const, class T = decltype(std::declval<const Const&>().GetValue())>
class TCaptureHolder : public TEditableCaptureObject<Const>, public TLinkedValue<T> {
public:
    // All begin with the same value.
    TCaptureHolder() { this->number_ = 0; }

    void SetValue(T value) override { SetCopy(value, this->CreateNumber()); }
    void SetCopy(T value, uint64_t number) override {
        if (!this->holder_.Differs(value)) return;
        this->number_ = number;
        StoreValue(value);
        this->valueChangedEvent_.Notify();
    }

protected:
    // Derived classes act here on each new value, before the listeners.
    virtual void StoreValue(T value) { this->holder_.Set(value); }
};

using CConstCaptureString = TConstCaptureHolder<const char*, IConstStringInfo, CStringInfo, CTextHolder>;
using CConstCaptureCurve =
    TConstCaptureHolder<const Math::IFunction&, IConstCurveInfo, CCurveInfo, TObjectHolder<Math::IFunction>>;
using CConstCaptureSurface = TConstCaptureHolder<const Math::IBinaryFunction&, IConstSurfaceInfo,
                                                 CSurfaceInfo, TObjectHolder<Math::IBinaryFunction>>;
using CConstCaptureCustomProperty =
    TConstCaptureHolder<const IDynamicPropertyValue&, IConstCustomPropertyInfo, CCustomPropertyInfo,
                        TObjectHolder<IDynamicPropertyValue>>;

using CCaptureString = TCaptureHolder<CConstCaptureString>;
using CCaptureCurve = TCaptureHolder<CConstCaptureCurve>;
using CCaptureSurface = TCaptureHolder<CConstCaptureSurface>;
using CCaptureCustomProperty = TCaptureHolder<CConstCaptureCustomProperty>;

// Shows a constant, such as the result of a formula, as a read-only parameter. Evaluates it at each GetValue
// and never notifies by itself.
class CConstantToCaptureParamAdapter : public TConstCaptureObject<double, IConstParamInfo, CParamInfo> {
public:
    explicit CConstantToCaptureParamAdapter(const Math::IConstant* constant = nullptr, int ownershipMode = 1)
        : constant_(constant, ownershipMode) {}

    double GetValue() const override { return constant_.Get().Evaluate(); }

private:
    TObjectHolder<Math::IConstant> constant_;
};

} // namespace Brisk::DataModel::Objects

namespace Brisk::DataModel {

// A captured text without an info. Notifies every SetValue.
class CCaptureText : public TCaptureEvents<TICaptureValue<const char*>> {
public:
    explicit CCaptureText(const char* text = nullptr) : text_(text) {}

    const char* GetValue() const override { return text_.GetString(); }
    void SetValue(const char* text) override {
        text_ = Core::CCharString(text);
        valueChangedEvent_.Notify();
    }
    void BeginCapture() override { SetCaptured(true); }
    void EndCapture() override { SetCaptured(false); }

private:
    Core::CCharString text_;
};

} // namespace Brisk::DataModel
