#pragma once

#include "audio/FilterProperties.h"
#include "core/system/MTEventProvider.h"
#include "core/system/Thread.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/CaptureObjectFactory.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/CustomProperty.h"
#include "datamodel/StringInfo.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <vector>

namespace Brisk::Audio::Plugin {

// How the values of each kind are copied, shared and compared.
template <class T>
struct TInputValue;

template <class I>
struct TInputValue<const I&> {
    static I* Copy(const I& value) { return value.Clone(); }
    static Core::IRefCountItem<const I&>* Share(I* value) {
        return new Core::MTRefCountItem<const I&, Core::OwnedPtr<const I>>(value);
    }
    static bool IsSame(const I& a, const I& b) {
        if constexpr (std::is_same_v<I, DataModel::Objects::IDynamicPropertyValue>)
            return a.IsEqual(b);
        else
            return &a == &b;
    }
};

template <>
struct TInputValue<const char*> {
    static char* Copy(const char* text) { return Core::CCharString(text).CreateCopy(); }
    static Core::IRefCountItem<const char*>* Share(char* text) {
        return new Core::MTRefCountItem<const char*, Core::CCharString>(text, true);
    }
    static bool IsSame(const char* a, const char* b) { return a && std::strcmp(a, b) == 0; }
};

// What an input holds before anyone sets it. The caller owns the value.
char* CreateDefaultValue(const DataModel::Objects::IConstStringInfo& info);
Math::IFunction* CreateDefaultValue(const DataModel::Objects::IConstCurveInfo& info);
Math::IBinaryFunction* CreateDefaultValue(const DataModel::Objects::IConstSurfaceInfo& info);
DataModel::Objects::IDynamicPropertyValue*
CreateDefaultValue(const DataModel::Objects::IConstCustomPropertyInfo& info);

// An input of the filter other than a parameter. Any thread writes it. The audio thread takes no copy but the
// value itself, as a shared item that never changes. A replaced item is retired: a later write or purge frees
// it once the audio thread has let go of it, so that never happens on the audio thread.
template <class T, class InfoI, class Info>
class TMTRefCountCaptureObjectFactory
    : public DataModel::TCaptureEvents<DataModel::TICaptureObjectFactory<T, InfoI>, System::CMTEventProvider>,
      public virtual Core::ILock {
public:
    using Item = Core::IRefCountItem<T>;
    using ItemReference = DSP::TItemReference<Item>;
    using Copy = Core::TCopy<T>;

    // Starts with the default value of the info. All inputs share the lock, which outlives them and is held
    // only to exchange items.
    TMTRefCountCaptureObjectFactory(const InfoI& info, Core::ILock& lock)
        : lock_(lock), info_(info), current_(Value::Share(CreateDefaultValue())) {}
    ~TMTRefCountCaptureObjectFactory() override {
        current_->Release();
        for (Item* item : retired_)
            item->Release();
    }

    const InfoI& GetInfo() const override { return info_; }
    // Never null.
    Copy CreateValue() const override { return Value::Copy(GetItem()->Get()); }
    ItemReference GetItem() const {
        Core::CAutoLock lock(lock_);
        return current_;
    }
    Copy CreateDefaultValue() const { return Plugin::CreateDefaultValue(info_); }

    // The same value again changes and notifies nothing. Texts and custom properties are the same when they
    // are equal, functions only when they are one object.
    void SetValue(T value) override {
        if (IsCurrent(value)) return PurgeRetired();
        Replace(Value::Share(Value::Copy(value)));
    }
    // As SetValue, but takes the value over. Null changes nothing.
    void AdoptValue(Copy value) {
        if (!value) return;
        Item* const item = Value::Share(value);
        if (!IsCurrent(item->Get())) return Replace(item);
        Retire(item);
        PurgeRetired();
    }
    void ResetToDefault() { AdoptValue(CreateDefaultValue()); }

    // Replaces the value by what `change` makes of it, equal or not; null keeps it. `change` runs again when
    // another thread sets a value meanwhile.
    template <class Change>
    void Transform(Change change) {
        for (ItemReference old = GetItem();; old = GetItem()) {
            const Copy value = change(old->Get());
            if (!value || Replace(Value::Share(value), old)) return;
        }
    }

    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }

    // The lock that all inputs share.
    void Lock() override { lock_.Lock(); }
    void Unlock() override { lock_.Unlock(); }
    bool TryLock() override { return lock_.TryLock(); }

    // Audio thread, under the lock: the value when it was set since the last call, else null. The caller
    // takes a reference before it gives the lock back.
    Item* TakeChange() { return std::exchange(changed_, false) ? current_ : nullptr; }

    // Lets only this thread free values from now on; 0 lets every thread.
    void SetOwnerThread(System::CThread::Id thread) {
        Core::CAutoLock lock(retiredLock_);
        ownerThread_ = thread;
    }
    // Frees what nobody uses any more, unless that is another thread's.
    void PurgeRetired() {
        std::vector<Item*> unused;
        {
            Core::CAutoLock lock(retiredLock_);
            if (ownerThread_ != 0 && ownerThread_ != System::CThread::GetCurrentThreadId()) return;
            // New references are taken on the current item only, so a count of 1 stays 1.
            const auto firstUnused = std::partition(retired_.begin(), retired_.end(),
                                                    [](Item* item) { return item->GetRefCount() > 1; });
            unused.assign(firstUnused, retired_.end());
            retired_.erase(firstUnused, retired_.end());
        }
        for (Item* item : unused)
            item->Release();
    }

private:
    using Value = TInputValue<T>;

    // Compares outside of the lock, for that may take long.
    bool IsCurrent(T value) const { return Value::IsSame(value, GetItem()->Get()); }

    void Replace(Item* item) { Replace(item, nullptr); }
    // Takes the item over. False when another than the expected one is current.
    bool Replace(Item* item, const Item* expected) {
        Item* old = nullptr;
        {
            Core::CAutoLock lock(lock_);
            if (!expected || current_ == expected) {
                old = std::exchange(current_, item);
                changed_ = true;
            }
        }
        Retire(old ? old : item);
        PurgeRetired();
        if (old) this->valueChangedEvent_.Notify();
        return old != nullptr;
    }
    void Retire(Item* item) {
        Core::CAutoLock lock(retiredLock_);
        retired_.push_back(item);
    }

    Core::ILock& lock_;
    Info info_;
    // The factory has one reference on this and on each retired item.
    Item* current_;
    bool changed_ = true;
    System::CCriticalSection retiredLock_;
    std::vector<Item*> retired_;
    System::CThread::Id ownerThread_ = 0;
};

// The inputs of one kind, in the filter's order.
template <class T, class InfoI, class Info>
class TMTRefCountCaptureObjectFactories
    : public CoreUtilities::TCollection<TMTRefCountCaptureObjectFactory<T, InfoI, Info>,
                                        DataModel::TICaptureObjectFactory<T, InfoI>,
                                        Containers::IVector<DataModel::TICaptureObjectFactory<T, InfoI>>> {
public:
    TMTRefCountCaptureObjectFactories(const Containers::IConstVector<InfoI>& infos, Core::ILock& lock) {
        for (int32_t i = 0; i < infos.GetCount(); ++i)
            this->Emplace(infos.GetAt(i), lock);
    }
};

using CInputStrings = TMTRefCountCaptureObjectFactories<const char*, DataModel::Objects::IConstStringInfo,
                                                        DataModel::Objects::CStringInfo>;
using CInputCurves =
    TMTRefCountCaptureObjectFactories<const Math::IFunction&, DataModel::Objects::IConstCurveInfo,
                                      DataModel::Objects::CCurveInfo>;
using CInputSurfaces =
    TMTRefCountCaptureObjectFactories<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo,
                                      DataModel::Objects::CSurfaceInfo>;
using CInputCustomProperties =
    TMTRefCountCaptureObjectFactories<const DataModel::Objects::IDynamicPropertyValue&,
                                      DataModel::Objects::IConstCustomPropertyInfo,
                                      DataModel::Objects::CCustomPropertyInfo>;

} // namespace Brisk::Audio::Plugin
