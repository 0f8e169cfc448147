/*
 * Keeps named objects in dictionaries and, beside them, lists of plain pointers to what must later
 * be paused, refreshed or disconnected. The Add methods describe an object as a CModelObject and
 * meet in AddObject, which registers names, takes ownership and files the object in those lists
 * for Enable and Disconnect to walk. SetState applies a state and keeps it in restored_, from
 * which Enable serves objects that come later. Teardown runs through TakeContent: connections are
 * cut first, then the dictionaries are emptied, and the owned objects die last.
 */
#include "skin/model/SkinModel.h"

#include "skin/model/DerivedObjects.h"

#include <algorithm>
#include <utility>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

namespace {

// Gives a bare event provider the form of a dictionary entry. The dictionary owns this wrapper,
// while holder_ decides by `ownership` whether the provider dies with it.
class CNamedEvent : public CNamedObject {
public:
    CNamedEvent(Core::IEventProvider* event, int ownership)
        : CNamedObject({MakeInterface(event)}), holder_(event, ownership) {}

private:
    Core::TOwnership<Core::IEventProvider> holder_;
};

// What tells of a change of the object's value or, for a collection, of its count.
Core::IEventProvider* GetChangeSource(Runtime::IDynamicObject& object) {
    // An object that offers both interfaces is followed by its value alone.
    if (auto* const value = Runtime::GetInterface<Core::IValueChangedEventProvider>(object))
        return &value->GetValueChangedEvent();
    auto* const collection = Runtime::GetInterface<DataModel::ICollection>(object);
    return collection ? &collection->GetCountChangedEvent() : nullptr;
}

} // namespace

// An entry of followers_ that takes itself out. Multimap iterators survive the erasure of other
// entries, so position_ stays good until this one goes.
class CSkinModel::CFollower : public virtual Core::IDisconnect {
public:
    CFollower(CFollowers& followers, const char* id, Core::IDisconnect& object)
        : followers_(&followers), position_(followers.emplace(id, this)), object_(object) {}
    ~CFollower() override { CFollower::Disconnect(); }

    void Disconnect() override {
        // The pointer is cleared along with the erasure, so that a second Disconnect, such as that
        // of the destructor, does nothing.
        if (followers_) std::exchange(followers_, nullptr)->erase(position_);
    }
    void OnObjectLeaves() {
        // The entry must go first: RemoveObject searches until no entry is left, and object_ may
        // destroy this follower while it disconnects. Nothing here is touched after that call.
        Disconnect();
        object_.Disconnect();
    }

private:
    CFollowers* followers_;
    CFollowers::iterator position_;
    Core::IDisconnect& object_;
};

// The entries go before the objects that they refer to, and of these the newest first.
struct CSkinModel::CContent {
    // Leaves the model's list empty, so objects handed over while the old ones die gather there
    // and are found by the loop in ClearNow.
    CContent(CDynamicObjectsDictionary& allEntries, std::vector<Core::CAnyOwned>& allObjects)
        : objects(std::exchange(allObjects, {})), entries(allEntries.TakeAll()) {}
    CContent(CContent&&) = default;
    CContent& operator=(CContent&&) = delete;
    ~CContent() {
        entries.reset();
        // A vector does not promise in which order it destroys its elements, hence the loop. Of A,
        // B and C, added in this order, C dies first and A last.
        for (; !objects.empty(); objects.pop_back())
            objects.back().reset();
    }

    std::vector<Core::CAnyOwned> objects;
    Core::CAnyOwned entries;
};

bool ISkinModel::AddAction(const char* id, IConstAction* action, int ownership) {
    return AddObject(id, ModelObjects::MakePlain<IConstAction>(action), DefaultExposure, ownership);
}

bool ISkinModel::AddAction(const char* id, IConstActionWrapper* action, uint32_t flags, int ownership) {
    CModelObject object = ModelObjects::MakePlain<IConstAction>(action);
    // Set by hand, so that AddObject files the wrapper in disconnects_ when any flag is given.
    object.disconnect = action;
    return AddObject(id, object, flags, ownership);
}

bool ISkinModel::AddConstCollection(const char* id, DataModel::IConstCollection* collection, int ownership) {
    CModelObject object = ModelObjects::MakePlain<DataModel::IConstCollection>(collection);
    object.disconnect = collection;
    return AddObject(id, object, DefaultExposure, ownership);
}

bool ISkinModel::AddCollection(const char* id, DataModel::ICollection* collection, int ownership) {
    CModelObject object =
        ModelObjects::MakePlain<DataModel::IConstCollection, DataModel::ICollection>(collection);
    object.disconnect = collection;
    return AddObject(id, object, DefaultExposure, ownership);
}

bool ISkinModel::AddGroup(const char* id, DataModel::IObjectsGroup* group, uint32_t flags, int ownership) {
    using namespace DataModel;
    CModelObject object =
        ModelObjects::MakePlain<IConstObjectsGroup, IObjectsGroup, Core::IValueChangedEventProvider>(group);
    object.value = group;
    object.disconnect = group;
    return AddObject(id, object, flags, ownership);
}

template <class T>
void CSkinModel::TObjects<T>::Remove(const T* object) {
    // A gap is left instead of erasing, for the sake of a walk in progress. If ForEach is at B in
    // [A, B, C] and A is removed, C keeps index 2; moved up to 1, it would be skipped.
    std::replace(objects_.begin(), objects_.end(), const_cast<T*>(object), static_cast<T*>(nullptr));
    Close();
}

template <class T>
void CSkinModel::TObjects<T>::Close() {
    // Walks may be nested; the gaps close when the outermost has ended.
    if (walks_ == 0) objects_.erase(std::remove(objects_.begin(), objects_.end(), nullptr), objects_.end());
}

template <class T>
template <class Call>
void CSkinModel::TObjects<T>::ForEach(Call call) {
    ++walks_;
    // Clear renews content_, which ends this walk even if new objects have been added since.
    const Core::CLifetime::CWatch content(content_);
    // An index, since additions may move the vector's storage. The size is read anew each time, so
    // objects added during the walk get their turn too.
    for (size_t i = 0; !content.IsOver() && i < objects_.size(); ++i)
        if (objects_[i]) call(*objects_[i]);
    --walks_;
    Close();
}

CSkinModel::CSkinModel(System::ITimerProvider* timerProvider, System::IThreadInvoker* threadInvoker,
                       Core::IMessageLog* log)
    : timerProvider_(timerProvider), threadInvoker_(threadInvoker), allObjects_(log) {
    const auto describe = [](auto& info, const char* comment) {
        info.SetName("?");
        info.SetComment(comment);
    };
    // A reference to the parameter's own info. It is complete before curve and surface take it for
    // their axes.
    CParamInfo& axis = fallbackParam_.GetInfo();
    describe(axis, "Parameter not found");
    axis.SetUnit("?");
    describe(fallbackCurve_.GetInfo(), "Curve not found");
    fallbackCurve_.GetInfo().SetXInfo(axis);
    fallbackCurve_.GetInfo().SetYInfo(axis);
    describe(fallbackSurface_.GetInfo(), "Surface not found");
    fallbackSurface_.GetInfo().SetXInfo(axis);
    fallbackSurface_.GetInfo().SetYInfo(axis);
    fallbackSurface_.GetInfo().SetZInfo(axis);
    describe(fallbackString_.GetInfo(), "String not found");
    fallbackString_.SetValue("?");
    describe(fallbackAction_.GetInfo(), "Action not found");
}

// The owner of a model that may be running hands it to DestroyLater.
CSkinModel::~CSkinModel() { ClearNow(); }

// Ownership does not depend on success. If the id is taken, an owned object still goes to owned_
// and, with flags, to disconnects_, while one that the caller keeps enters no list.
bool CSkinModel::AddObject(const char* id, const CModelObject& object, uint32_t flags, int ownership) {
    bool added = !(flags & ExposeObject) || RegisterNamedObject(*this, id, object.interfaces);
    if (added && flags & ExposeInfo) added = RegisterInfoObjects(*this, id, object);
    const bool isOwned = ownership == 1;
    if (isOwned) owned_.emplace_back(object.object, object.destroy);
    // Done for refused objects and for flags 0 as well, since TakeContent must cut them from their
    // sources before they die.
    if (isOwned && object.original) ownedProxies_.push_back(object.original);
    // An object that was refused has listeners all the same: it must leave what it follows before that dies.
    if (object.disconnect && flags && (added || isOwned)) disconnects_.Add(object.disconnect);
    if (object.proxy && flags && added) {
        // EnableProxies may be walking the list on another thread.
        Core::CAutoLock lock(proxiesLock_);
        proxies_.push_back(object.proxy);
    }
    return added && RegisterDerivedObjects(*this, id, object, flags);
}

bool CSkinModel::AddEvent(const char* id, Core::IEventProvider* event, int ownership) {
    // The 1 hands over the wrapper; `ownership` concerns the provider inside it.
    return allObjects_.Add(id, new CNamedEvent(event, ownership), 1);
}

void CSkinModel::AddPausable(DataModel::IDisconnectAndPause* object, int ownership) {
    if (!enabled_) object->Pause(true);
    pausables_.Add(object);
    if (auto* const link = dynamic_cast<DataModel::CLinkSwitch*>(object))
        link->SetRestlessCommand(&restlessLinkReporter_);
    if (ownership == 1) owned_.push_back(Core::HoldAny(object));
}

void CSkinModel::ReportRestlessLink() {
    Core::IMessageLog* const log = allObjects_.GetMessageLog();
    if (log) log->AddMessage(1, "Links set each other off again and again. One was stopped.");
}

void CSkinModel::AddTrigger(DataModel::IDisconnectAndPause* object, int ownership) {
    // A trigger is in both lists: pausables_ resumes and disconnects it with the rest, triggers_
    // lets Suspend pause it ahead of them.
    AddPausable(object, ownership);
    triggers_.Add(object);
}

void CSkinModel::RemoveDisconnect(Core::IDisconnect* object) { disconnects_.Remove(object); }

void CSkinModel::AddDisconnect(Core::IDisconnect* object, int ownership) {
    disconnects_.Add(object);
    if (ownership == 1) owned_.push_back(Core::HoldAny(object));
}

void CSkinModel::EnableProxies(bool enable) {
    // Held for the whole walk, so that Disconnect waits with emptying the list until the last
    // proxy is switched.
    Core::CAutoLock lock(proxiesLock_);
    for (DataModel::IProxyValueUpdate* const proxy : proxies_)
        proxy->SetUpdateEnabled(enable);
}

bool CSkinModel::MakePersistent(const char* id, bool notify) {
    Runtime::IDynamicObject* const object = allObjects_.Find(id);
    // The 0 leaves the object with allObjects_. A second call for the same id ends here, before
    // the listeners would be connected twice.
    if (!object || !persistentObjects_.Add(id, object, 0)) return false;
    // A restored state may have a value for this newcomer. RestoreLateObjects delivers it.
    if (restored_) lateObjects_.insert(id);
    if (Core::IEventProvider* const changes = GetChangeSource(*object)) {
        changes->Connect(persistentListener_);
        if (notify) changes->Connect(notifiedListener_);
    }
    return true;
}

bool CSkinModel::Expose(const char* id) {
    Runtime::IDynamicObject* const object = allObjects_.Find(id);
    return object && exposedObjects_.Add(id, object, 0);
}

void CSkinModel::RemoveObject(const char* id) {
    // The multimap's key is a std::string, which cannot be made from null.
    if (!id) return;
    // Whoever is disconnected may do the same to others.
    for (auto next = followers_.find(id); next != followers_.end(); next = followers_.find(id))
        next->second->OnObjectLeaves();
    // Must precede the removals below, as the id is the way to the object whose event holds the
    // listeners.
    if (Runtime::IDynamicObject* const object = persistentObjects_.Find(id)) StopWatching(*object);
    exposedObjects_.Remove(id);
    persistentObjects_.Remove(id);
    allObjects_.Remove(id);
}

// The id needs no object yet, but must not be null. Several followers may share one id.
Core::IDisconnect* CSkinModel::FollowObject(const char* id, Core::IDisconnect& follower) {
    return new CFollower(followers_, id, follower);
}

void CSkinModel::StopWatching(Runtime::IDynamicObject& object) {
    Core::IEventProvider* const changes = GetChangeSource(object);
    if (!changes) return;
    changes->DisconnectAll(&persistentListener_);
    changes->DisconnectAll(&notifiedListener_);
}

void CSkinModel::Enable(bool enable) {
    if (enabled_ == enable) return;
    const Core::CCallFromOutside call;
    if (enable) {
        // Proxies catch up before the links resume, so that these start from current values.
        const Core::CLifetime::CWatch connections(connections_);
        // Only this thread changes the list.
        for (size_t i = 0; i < proxies_.size(); ++i)
            proxies_[i]->Update();
        pausables_.ForEach([](DataModel::IDisconnectAndPause& object) { object.Pause(false); });
        // What resumed may have ended all this. Others may have come since.
        if (connections.IsOver()) return;
    }
    // Set only after the walk: a pausable added during it is paused by AddPausable, then reached
    // and resumed by the same walk.
    enabled_ = enable;
    // Before the event, so that its listeners find the restored values in place.
    if (enable) RestoreLateObjects();
    enableChangedEvent_.Notify();
    // Unless a listener enabled the model again.
    if (!enabled_) pausables_.ForEach([](DataModel::IDisconnectAndPause& object) { object.Pause(true); });
}

// Their values may bring further ones. Each id has one turn, so that this ends.
void CSkinModel::RestoreLateObjects() {
    // If the value of a brings b and a again, the second round serves b alone. Once a round finds
    // nothing new, restored_ is dropped and later objects no longer count as late.
    CState::Ids done;
    while (enabled_ && restored_) {
        CState::Ids ids;
        for (const std::string& id : std::exchange(lateObjects_, {}))
            if (done.insert(id).second) ids.insert(id);
        if (ids.empty()) return restored_.reset();
        // A copy of the pointer, as applying values may lead to Disconnect or SetState, which let
        // go of restored_.
        const auto state = restored_;
        state->ApplyTo(ids, persistentObjects_, isRestoredIncremental_);
    }
}

void CSkinModel::Suspend() {
    // Paused before Enable(false) notifies its listeners, whose changes could otherwise set off
    // actions.
    triggers_.ForEach([](DataModel::IDisconnectAndPause& object) { object.Pause(true); });
    Enable(false);
}

void CSkinModel::Disconnect() {
    // Comes first, so that an Enable(true) still running further up the stack gives up after its
    // walk.
    connections_.Renew();
    restored_.reset();
    Enable(false);
    // From here on, changes caused by the cutting do not count as changes of persistent objects.
    Runtime::ForEachObject(persistentObjects_,
                           [this](const char*, Runtime::IDynamicObject& object) { StopWatching(object); });
    disconnects_.ForEach([](Core::IDisconnect& object) { object.Disconnect(); });
    pausables_.ForEach([](DataModel::IDisconnectAndPause& object) { object.Disconnect(); });
    disconnects_.Clear();
    pausables_.Clear();
    triggers_.Clear();
    // Taken only now, so no object is called under the lock.
    Core::CAutoLock lock(proxiesLock_);
    proxies_.clear();
}

CSkinModel::CContent CSkinModel::TakeContent() {
    Disconnect();
    for (Core::IDisconnect* const proxy : std::exchange(ownedProxies_, {}))
        proxy->Disconnect();
    // These two only refer to objects, so they are emptied before allObjects_ gives up its
    // entries.
    exposedObjects_.Clear();
    persistentObjects_.Clear();
    return {allObjects_, owned_};
}

// The result dies at the end of each round. Destructors may hand over new objects, which take
// another round.
void CSkinModel::ClearNow() {
    do
        TakeContent();
    while (!owned_.empty());
}

void CSkinModel::Clear() {
    do
        Core::DestroyLater(TakeContent());
    while (!owned_.empty());
}

void CSkinModel::GetState(CState& state) const {
    if (!restored_) return state.Read(persistentObjects_);
    // What is still to come, or has just come, has the values that wait for it.
    CState present;
    present.Read(persistentObjects_, lateObjects_);
    // Suppose a=1 and b=2 were restored, a has since become 5, and b has just come with 0. Its id
    // is in lateObjects_, so b is left out of `present`, and the result is a=5, b=2.
    state.CopyFrom(*restored_);
    state.TakeChanges(present, CState());
}

void CSkinModel::SetState(std::shared_ptr<const CState> state, bool incremental) {
    const Core::CCallFromOutside call;
    const bool wasEnabled = enabled_;
    Enable(false);
    // What the counts bring is there before the values come, and so is not late.
    state->ApplyCounts(persistentObjects_);
    // Also drops ids noted while the counts were applied, in case an earlier state was still
    // waiting.
    lateObjects_.clear();
    // Set before Apply, so that objects which the values bring are noted as late.
    restored_ = state;
    isRestoredIncremental_ = incremental;
    state->Apply(persistentObjects_, incremental);
    if (wasEnabled) Enable(true);
}

bool CSkinModel::Serialize(Serialization::IWriteDataStream& stream) const {
    CState state;
    GetState(state);
    return stream.WriteObject("state", state);
}

bool CSkinModel::DeSerialize(const Serialization::IReadDataStream& stream) {
    const auto state = std::make_shared<CState>();
    // An incremental stream may hold only some values; the present ones fill in the rest.
    if (stream.IsIncremental()) GetState(*state);
    const bool read = stream.ReadObject("state", *state);
    // Applied even if reading failed; the caller learns of that from the result.
    SetState(state, stream.IsIncremental());
    return read;
}

} // namespace Brisk::AppEngine
