#pragma once

#include "core/Lifetime.h"
#include "core/system/CriticalSection.h"
#include "core/system/ThreadInvoker.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/links/LinkSwitch.h"
#include "skin/model/Dependencies.h"
#include "skin/model/ModelObject.h"
#include "skin/model/ModelState.h"
#include "skin/model/SkinModelExposure.h"

#include <map>
#include <string>
#include <vector>

namespace Brisk::AppEngine {

// The named objects behind a skin, a model document of the plug-in or an item of a collection. Others create
// them and add them here, where links, formulas, widgets and scripts find them by id. A model also takes its
// objects through their life: it starts disabled, Enable sets it going, Disconnect cuts all connections, and
// Clear destroys what it owns.
//
// Everything belongs on the model's thread, but for EnableProxies. Objects of other threads join through
// proxies.
//
// Whatever is added with `ownership` 1 is handed over, also when the result is false; with any other the
// caller keeps it, and keeps it alive until Clear. What was handed over last dies first, so an object comes
// after those that it listens to.
class ISkinModel : public virtual Serialization::ISerializable, public virtual Core::IEnable {
public:
    // Never null.
    virtual const char* GetId() const = 0;
    virtual void SetId(const char* id) = 0;

    // They stand in for objects that are missing.
    virtual DataModel::Objects::ICaptureParam& GetFallbackParam() = 0;
    virtual DataModel::Objects::ICaptureCurve& GetFallbackCurve() = 0;
    virtual DataModel::Objects::ICaptureString& GetFallbackString() = 0;
    virtual DataModel::Objects::ICaptureSurface& GetFallbackSurface() = 0;
    virtual DataModel::Objects::IAction& GetFallbackAction() = 0;

    // Both as given to the model.
    virtual System::ITimerProvider* GetTimerProvider() const = 0;
    virtual System::IThreadInvoker* GetThreadInvoker() const = 0;

    // Register an object with a value under its id and, as the EExposure flags ask, under the names that are
    // derived from it. With flags 0 the model owns the object, if that, and does nothing else with it. False
    // when a name is taken; the message log is told. The object may have any class that offers the interface:
    //
    //   AddParam        ICaptureParam           AddConstParam           IConstCaptureParam
    //
    // and likewise for the other kinds. From the class the model also sees what there is to do later: it
    // disconnects wrappers, refreshes proxies, lets a skin set the time of timer proxies and, for a
    // CCaptureParam, change the info.
    template <class Object>
    bool AddParam(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::ICaptureParam>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddConstParam(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::IConstCaptureParam>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddCurve(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::ICaptureCurve>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddConstCurve(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::IConstCaptureCurve>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddString(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::ICaptureString>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddConstString(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::IConstCaptureString>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddSurface(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::ICaptureSurface>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddConstSurface(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::IConstCaptureSurface>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddCustomProperty(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::ICaptureCustomProperty>(id, object, flags, ownership);
    }
    template <class Object>
    bool AddConstCustomProperty(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddValue<DataModel::Objects::IConstCaptureCustomProperty>(id, object, flags, ownership);
    }

    // The same for templates over the kind, whose interface is I.
    template <class I, class Object>
    bool AddValue(const char* id, Object* object, uint32_t flags, int ownership) {
        return AddObject(id, ModelObjects::MakeValue<I>(object), flags, ownership);
    }

    // Never disconnected by the model.
    bool AddAction(const char* id, DataModel::Objects::IConstAction* action, int ownership);
    bool AddAction(const char* id, DataModel::Objects::IConstActionWrapper* action, uint32_t flags,
                   int ownership);
    bool AddConstCollection(const char* id, DataModel::IConstCollection* collection, int ownership);
    bool AddCollection(const char* id, DataModel::ICollection* collection, int ownership);
    bool AddGroup(const char* id, DataModel::IObjectsGroup* group, uint32_t flags, int ownership);
    // An owned provider dies at once when its id is taken, else with its entry.
    virtual bool AddEvent(const char* id, Core::IEventProvider* event, int ownership) = 0;

    // Objects without an id. The model pauses the first while it is disabled, and disconnects both.
    virtual void AddPausable(DataModel::IDisconnectAndPause* object, int ownership) = 0;
    virtual void AddDisconnect(Core::IDisconnect* object, int ownership) = 0;
    // As AddPausable, for what runs actions, which may show dialogs.
    virtual void AddTrigger(DataModel::IDisconnectAndPause* object, int ownership) = 0;
    // An owned object stays with the model.
    virtual void RemoveDisconnect(Core::IDisconnect* object) = 0;
    // Takes over the object.
    virtual void AddToDestroyList(Core::IDestroy* object) = 0;

    // What the skin refers to.
    virtual ISkinModelExposure& GetExposure() = 0;
    virtual CDependencies& GetDependencies() = 0;
    // Any thread. Lets the proxies take over changes, or not.
    virtual void EnableProxies(bool enable) = 0;

    // Saves the object of that id with the model. With `notify` its changes also count for
    // GetNotifiedChangedEvent. False when there is none or it is saved already.
    virtual bool MakePersistent(const char* id, bool notify) = 0;
    // Offers the object of that id to other models.
    virtual bool Expose(const char* id) = 0;

    virtual ISkinDynamicObjectsDictionary& GetExposedObjects() = 0;
    virtual const ISkinDynamicObjectsDictionary& GetExposedObjects() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetPersistentObjects() = 0;
    virtual const ISkinDynamicObjectsDictionary& GetPersistentObjects() const = 0;
    virtual ISkinDynamicObjectsDictionary& GetAllObjects() = 0;
    virtual const ISkinDynamicObjectsDictionary& GetAllObjects() const = 0;
    // Forgets the id. The object behind it lives on, and so do the names derived from it.
    virtual void RemoveObject(const char* id) = 0;
    // For whoever connects to an object that others may take away again: disconnects the follower before the
    // id is removed. The result belongs to the caller; its end, or its Disconnect, ends the watch. It comes
    // before that of the follower.
    virtual Core::IDisconnect* FollowObject(const char* id, Core::IDisconnect& follower) = 0;

    // After a change of any persistent object, on the thread that changed it.
    virtual Core::IEventProvider& GetPersistentChangedEvent() const = 0;
    virtual Core::IEventProvider& GetNotifiedChangedEvent() const = 0;

    // Disables the model, cuts all connections and forgets whom to disconnect, pause or refresh. Proxies
    // still pass on what is written.
    virtual void Disconnect() = 0;
    // Disconnects, also from the sources of proxies, forgets all ids and destroys what the model owns, as
    // soon as none of it can be running. New objects may come at once.
    virtual void Clear() = 0;

protected:
    virtual bool AddObject(const char* id, const CModelObject& object, uint32_t flags, int ownership) = 0;
};

class CSkinModel : public virtual ISkinModel {
public:
    using CState = CModelState;

    // The log takes the complaints about ids, and may be null like the others. All outlive the model.
    CSkinModel(System::ITimerProvider* timerProvider, System::IThreadInvoker* threadInvoker,
               Core::IMessageLog* log);
    CSkinModel(const CSkinModel&) = delete;
    CSkinModel& operator=(const CSkinModel&) = delete;
    ~CSkinModel() override;

    void SetMessageLog(Core::IMessageLog* log) { allObjects_.SetMessageLog(log); }

    const char* GetId() const override { return id_.GetString(); }
    void SetId(const char* id) override { id_ = Core::CCharString(id); }
    DataModel::Objects::ICaptureParam& GetFallbackParam() override { return fallbackParam_; }
    DataModel::Objects::ICaptureCurve& GetFallbackCurve() override { return fallbackCurve_; }
    DataModel::Objects::ICaptureString& GetFallbackString() override { return fallbackString_; }
    DataModel::Objects::ICaptureSurface& GetFallbackSurface() override { return fallbackSurface_; }
    DataModel::Objects::IAction& GetFallbackAction() override { return fallbackAction_; }
    System::ITimerProvider* GetTimerProvider() const override { return timerProvider_; }
    System::IThreadInvoker* GetThreadInvoker() const override { return threadInvoker_; }

    bool AddEvent(const char* id, Core::IEventProvider* event, int ownership) override;
    void AddPausable(DataModel::IDisconnectAndPause* object, int ownership) override;
    void AddTrigger(DataModel::IDisconnectAndPause* object, int ownership) override;
    void AddDisconnect(Core::IDisconnect* object, int ownership) override;
    void RemoveDisconnect(Core::IDisconnect* object) override;
    void AddToDestroyList(Core::IDestroy* object) override { owned_.push_back(Core::HoldAny(object)); }

    ISkinModelExposure& GetExposure() override { return exposure_; }
    CDependencies& GetDependencies() override { return dependencies_; }
    void EnableProxies(bool enable) override;

    bool MakePersistent(const char* id, bool notify) override;
    bool Expose(const char* id) override;
    ISkinDynamicObjectsDictionary& GetExposedObjects() override { return exposedObjects_; }
    const ISkinDynamicObjectsDictionary& GetExposedObjects() const override { return exposedObjects_; }
    ISkinDynamicObjectsDictionary& GetPersistentObjects() override { return persistentObjects_; }
    const ISkinDynamicObjectsDictionary& GetPersistentObjects() const override { return persistentObjects_; }
    ISkinDynamicObjectsDictionary& GetAllObjects() override { return allObjects_; }
    const ISkinDynamicObjectsDictionary& GetAllObjects() const override { return allObjects_; }
    void RemoveObject(const char* id) override;
    Core::IDisconnect* FollowObject(const char* id, Core::IDisconnect& follower) override;
    Core::IEventProvider& GetPersistentChangedEvent() const override { return persistentChangedEvent_; }
    Core::IEventProvider& GetNotifiedChangedEvent() const override { return notifiedChangedEvent_; }

    void Disconnect() override;
    void Clear() override;
    // For the end of an owner that nobody is calling any more.
    void ClearNow();

    bool IsEnabled() const override { return enabled_; }
    void Enable(bool enable) override;
    // Disables the model in the middle of a host's call, where no dialog has a place: the host may delete the
    // plug-in in it. Triggers that this sets off wait until the model is enabled again.
    void Suspend();
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

    // The values of the persistent objects.
    void GetState(CState& state) const;
    // While the values come in, the model is disabled. Objects that its links make when it is enabled again
    // get their values then. Until that the state is in use.
    void SetState(std::shared_ptr<const CState> state, bool incremental);
    // The state as the object "state".
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Without that object a complete stream resets all persistent objects.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

protected:
    bool AddObject(const char* id, const CModelObject& object, uint32_t flags, int ownership) override;

private:
    class CFollower;
    using CFollowers = std::multimap<std::string, CFollower*>;
    struct CContent;

    // Objects of others, in the order in which they came. The calls may add and remove some, or clear all.
    template <class T>
    class TObjects {
    public:
        void Add(T* object) { objects_.push_back(object); }
        void Remove(const T* object);
        template <class Call>
        void ForEach(Call call);
        void Clear() {
            objects_.clear();
            content_.Renew();
        }

    private:
        // Outside of walks there are no gaps.
        void Close();

        std::vector<T*> objects_;
        int walks_ = 0;
        // From one Clear to the next.
        Core::CLifetime content_;
    };

    void StopWatching(Runtime::IDynamicObject& object);
    void RestoreLateObjects();
    void ReportRestlessLink();
    // Cuts the model off. What it owned dies with the result.
    CContent TakeContent();

    TObjects<DataModel::IDisconnectAndPause> pausables_;
    TObjects<DataModel::IDisconnectAndPause> triggers_;
    TObjects<Core::IDisconnect> disconnects_;
    // Changes under the lock, so that other threads may walk it under the lock.
    std::vector<DataModel::IProxyValueUpdate*> proxies_;
    System::CCriticalSection proxiesLock_;
    std::vector<Core::CAnyOwned> owned_;
    // They leave their sources last, when nobody has a gesture to end there any more.
    std::vector<Core::IDisconnect*> ownedProxies_;
    CFollowers followers_;

    DataModel::Objects::CCaptureParam fallbackParam_;
    DataModel::Objects::CCaptureCurve fallbackCurve_;
    DataModel::Objects::CCaptureSurface fallbackSurface_;
    DataModel::Objects::CCaptureString fallbackString_;
    DataModel::Objects::CAction fallbackAction_{nullptr, false};

    System::ITimerProvider* timerProvider_;
    System::IThreadInvoker* threadInvoker_;
    CDependencies dependencies_;
    // The first two refer to objects that the third owns.
    CDynamicObjectsDictionary persistentObjects_;
    CDynamicObjectsDictionary exposedObjects_;
    CDynamicObjectsDictionary allObjects_;
    Core::CCharString id_;
    mutable Core::CEventProvider notifiedChangedEvent_;
    mutable Core::CEventProvider persistentChangedEvent_;
    mutable Core::CEventProvider enableChangedEvent_;
    Core::TCommand<Core::CEventProvider> notifiedListener_{&notifiedChangedEvent_,
                                                           &Core::CEventProvider::Notify};
    Core::TCommand<Core::CEventProvider> persistentListener_{&persistentChangedEvent_,
                                                             &Core::CEventProvider::Notify};
    Core::TCommand<CSkinModel> restlessLinkReporter_{this, &CSkinModel::ReportRestlessLink};
    bool enabled_ = false;
    // Null unless links may still make objects that it has values for.
    std::shared_ptr<const CState> restored_;
    bool isRestoredIncremental_ = false;
    // Those that came since.
    CState::Ids lateObjects_;
    // From one Disconnect to the next.
    Core::CLifetime connections_;
    CSkinModelExposure exposure_;
};

} // namespace Brisk::AppEngine
