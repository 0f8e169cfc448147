#pragma once

#include "core/containers/InterfaceVector.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/CaptureObjectFactory.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomProperty.h"
#include "datamodel/StringInfo.h"

#include <cstring>
#include <memory>

namespace Brisk::Audio::Plugin {

// An output of the filter other than a parameter. It refers to the filter's own value, which changes only
// under the outputs lock; readers on any thread get copies made under that lock.
template <class T, class InfoI, class Info>
class TMTCaptureObjectFactory
    : public DataModel::TCaptureEvents<DataModel::TICaptureObjectFactory<T, InfoI>, System::CMTEventProvider>,
      public virtual Core::ILock {
public:
    using Copy = Core::TCopy<T>;

    // The value belongs to the filter. All outputs share the lock, which outlives them.
    TMTCaptureObjectFactory(const InfoI& info, T value, Core::ILock& lock)
        : lock_(lock), info_(info), value_(GetPointer(value)) {}

    const InfoI& GetInfo() const override { return info_; }
    // Null when there is no value.
    Copy CreateValue() const override {
        Core::CAutoLock lock(lock_);
        return CopyOf(value_);
    }
    void SetValue(T value) override {
        {
            Core::CAutoLock lock(lock_);
            owned_.reset(CopyOf(GetPointer(value)));
            value_ = owned_.get();
            changed_ = true;
        }
        this->valueChangedEvent_.Notify();
    }

    // Under the lock, on the audio thread, too: refers to the filter's value from now on.
    void Publish(T value) {
        value_ = GetPointer(value);
        owned_.reset();
        changed_ = true;
    }
    // Forgets the value before the filter goes.
    void Detach() {
        Core::CAutoLock lock(lock_);
        value_ = nullptr;
    }
    // Notifies what was published since the last time. False when another thread is in the way and `wait` is
    // not set, as the audio thread leaves it; the notification is then still to come.
    bool NotifyChange(bool wait) {
        if (!changed_.exchange(false)) return true;
        if (wait) {
            this->valueChangedEvent_.Notify();
            return true;
        }
        if (this->valueChangedEvent_.TryNotify()) return true;
        changed_ = true;
        return false;
    }

    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }

    // The lock that all outputs share.
    void Lock() override { lock_.Lock(); }
    void Unlock() override { lock_.Unlock(); }
    bool TryLock() override { return lock_.TryLock(); }

private:
    static constexpr bool IsText = std::is_same_v<T, const char*>;
    using Object = std::remove_pointer_t<Copy>;
    using Pointer = const Object*;

    static Pointer GetPointer(T value) {
        if constexpr (IsText)
            return value;
        else
            return &value;
    }
    static Copy CopyOf(Pointer value) {
        if (!value) return nullptr;
        if constexpr (IsText)
            return Core::CCharString(value).CreateCopy();
        else
            return value->Clone();
    }

    Core::ILock& lock_;
    Info info_;
    Pointer value_;
    // The value while it is a copy made by SetValue.
    std::unique_ptr<std::conditional_t<IsText, char[], Object>> owned_;
    std::atomic<bool> changed_{true};
};

// The outputs of one kind, in the filter's order.
template <class T, class InfoI, class Info>
class TConstMTCaptureObjectFactories
    : public CoreUtilities::TCollection<TMTCaptureObjectFactory<T, InfoI, Info>,
                                        DataModel::TIConstCaptureObjectFactory<T, InfoI>> {
public:
    TConstMTCaptureObjectFactories(const Containers::IConstVector<InfoI>& infos,
                                   const Containers::IConstValueVector<T>& values, Core::ILock& lock) {
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            this->Emplace(infos.GetAt(i), values.GetValue(i), lock);
    }
};

using COutputStrings = TConstMTCaptureObjectFactories<const char*, DataModel::Objects::IConstStringInfo,
                                                      DataModel::Objects::CStringInfo>;
using COutputCurves =
    TConstMTCaptureObjectFactories<const Math::IFunction&, DataModel::Objects::IConstCurveInfo,
                                   DataModel::Objects::CCurveInfo>;
using COutputSurfaces =
    TConstMTCaptureObjectFactories<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo,
                                   DataModel::Objects::CSurfaceInfo>;
using COutputCustomProperties =
    TConstMTCaptureObjectFactories<const DataModel::Objects::IDynamicPropertyValue&,
                                   DataModel::Objects::IConstCustomPropertyInfo,
                                   DataModel::Objects::CCustomPropertyInfo>;

// An output parameter of the filter.
class COutputParam : public DataModel::Objects::CMTCaptureParam {
public:
    // Audio thread. Listeners are told when another thread is not in the way, else with the next call.
    void Publish(double value) {
        if (StoreValue(value)) pending_ = true;
        if (pending_) pending_ = !valueChangedEvent_.TryNotify();
    }

private:
    bool pending_ = false;
};

} // namespace Brisk::Audio::Plugin
