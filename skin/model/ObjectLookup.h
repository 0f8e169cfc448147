#pragma once

#include "core/LateDestruction.h"
#include "core/MessageLog.h"
#include "core/runtime/DynamicObjectsDictionary.h"
#include "datamodel/Action.h"
#include "datamodel/CaptureObject.h"
#include "datamodel/Collection.h"
#include "datamodel/ParamInfo.h"

#include <memory>
#include <type_traits>

namespace Brisk::AppEngine {

// What messages call an object of interface I. Only interfaces with such a name can be looked up.
template <class I>
inline constexpr const char* KindName = nullptr;
template <>
inline constexpr const char* KindName<DataModel::Objects::ICaptureParam> = "parameter";
template <>
inline constexpr const char* KindName<DataModel::Objects::ICaptureCurve> = "curve";
template <>
inline constexpr const char* KindName<DataModel::Objects::ICaptureSurface> = "surface";
template <>
inline constexpr const char* KindName<DataModel::Objects::ICaptureString> = "string";
template <>
inline constexpr const char* KindName<DataModel::Objects::ICaptureCustomProperty> = "custom property";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstCaptureParam> = "read only parameter";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstCaptureCurve> = "read only curve";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstCaptureSurface> = "read only surface";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstCaptureString> = "read only string";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstCaptureCustomProperty> =
    "read only custom property";
template <>
inline constexpr const char* KindName<DataModel::ICollection> = "collection";
template <>
inline constexpr const char* KindName<DataModel::IConstCollection> = "read only collection";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstAction> = "action";
template <>
inline constexpr const char* KindName<Core::IEventProvider> = "event";
template <>
inline constexpr const char* KindName<DataModel::Objects::IConstParamInfo> = "parameter info";

// The interface of an object that was looked up under `id`. Null when there is no object or it is of another
// kind, which the log, if given, is told.
void* GetKnownInterface(Runtime::IDynamicObject* object, const char* id, const char* interfaceId,
                        const char* kind, Core::IMessageLog* log);

template <class S>
S* GetTypedInterface(Runtime::IDynamicObject* object, const char* id, Core::IMessageLog* log) {
    using I = std::remove_const_t<S>;
    static_assert(KindName<I>, "messages need a name for the kind");
    return static_cast<I*>(GetKnownInterface(object, id, I::InterfaceId, KindName<I>, log));
}

// The named objects of a skin, which its elements find by id. A refused id is reported to the message log.
// On the thread of the skin.
class ISkinDynamicObjectsDictionary : public virtual Runtime::IDynamicObjectsDictionary {
public:
    struct Entry {
        const char* id;
        Runtime::IDynamicObject* object;
    };

    // The log may be null. Returns the previous one.
    virtual Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) = 0;
    virtual Core::IMessageLog* GetMessageLog() const = 0;
    virtual Core::TIArgEventProvider<Entry&>& GetEntryAddedEvent() const = 0;
    // Notified while the entry is still there. Clear does not notify it.
    virtual Core::TIArgEventProvider<Entry&>& GetEntryRemovedEvent() const = 0;

    // The object of that id as an S, or null. With `report` the dictionary's log is told why.
    template <class S>
    static S* GetTypedObject(const ISkinDynamicObjectsDictionary& dictionary, const char* id, bool report) {
        return GetTypedInterface<S>(dictionary.Find(id), id, report ? dictionary.GetMessageLog() : nullptr);
    }
};

// While it lives a dictionary complains to another log; to nobody with null.
class CDictionaryLogSwitch {
public:
    CDictionaryLogSwitch(ISkinDynamicObjectsDictionary& objects, Core::IMessageLog* log)
        : objects_(objects), previous_(objects.SetMessageLog(log)) {}
    CDictionaryLogSwitch(const CDictionaryLogSwitch&) = delete;
    CDictionaryLogSwitch& operator=(const CDictionaryLogSwitch&) = delete;
    ~CDictionaryLogSwitch() { objects_.SetMessageLog(previous_); }

private:
    ISkinDynamicObjectsDictionary& objects_;
    Core::IMessageLog* previous_;
};

// Keeps the order in which the objects came.
class CDynamicObjectsDictionary : public virtual ISkinDynamicObjectsDictionary {
public:
    explicit CDynamicObjectsDictionary(Core::IMessageLog* log = nullptr);
    CDynamicObjectsDictionary(const CDynamicObjectsDictionary&) = delete;
    CDynamicObjectsDictionary& operator=(const CDynamicObjectsDictionary&) = delete;
    ~CDynamicObjectsDictionary() override;

    void Clear() override;
    // Takes out all objects, which die with the result.
    Core::CAnyOwned TakeAll();
    bool Add(const char* id, Runtime::IDynamicObject* object, int owned) override;
    Runtime::IDynamicObject* Detach(const char* id, int& owned) override;
    void Remove(const char* id) override;
    Runtime::IDynamicObject* Find(const char* id) const override;
    Containers::IIterator<Runtime::IDynamicObject>* CreateIterator() override;
    Containers::IConstIterator<Runtime::IDynamicObject>* CreateConstIterator() const override;
    Containers::IConstValueIterator<const char*>* CreateIdIterator() const override;

    Core::IMessageLog* SetMessageLog(Core::IMessageLog* log) override;
    Core::IMessageLog* GetMessageLog() const override { return log_; }
    Core::TIArgEventProvider<Entry&>& GetEntryAddedEvent() const override { return addedEvent_; }
    Core::TIArgEventProvider<Entry&>& GetEntryRemovedEvent() const override { return removedEvent_; }

private:
    struct Table;

    std::unique_ptr<Table> table_;
    Core::IMessageLog* log_;
    mutable Core::TArgEventProvider<Entry&> addedEvent_;
    mutable Core::TArgEventProvider<Entry&> removedEvent_;
};

} // namespace Brisk::AppEngine
