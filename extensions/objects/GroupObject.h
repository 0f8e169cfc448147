#pragma once

#include "datamodel/ObjectInfo.h"
#include "skin/model/ObjectsGroup.h"

namespace Brisk::AppEngine {

// What the element GROUP makes. On the thread of the model, which owns the group. Linking this folder into a
// module lets its skins have groups, and saves them with the model.
class CObjectsGroup : public virtual DataModel::IObjectsGroup {
public:
    CObjectsGroup();
    CObjectsGroup(const CObjectsGroup&) = delete;
    CObjectsGroup& operator=(const CObjectsGroup&) = delete;
    ~CObjectsGroup() override;

    const DataModel::CObjectInfo& GetInfo() const override { return info_; }
    DataModel::CObjectInfo& GetInfo() override { return info_; }
    bool AddObject(const char* name, Runtime::IDynamicObject* object) override;
    const ISkinDynamicObjectsDictionary& GetObjects() const override { return objects_; }
    ISkinDynamicObjectsDictionary& GetObjects() override { return objects_; }

    // Once for each change of a member.
    Core::IEventProvider& GetValueChangedEvent() const override { return valueChangedEvent_; }
    // All members leave.
    void Disconnect() override;

private:
    using Entry = ISkinDynamicObjectsDictionary::Entry;

    void OnObjectAdded(Entry& entry);
    void OnObjectRemoved(Entry& entry);

    DataModel::CObjectInfo info_;
    CDynamicObjectsDictionary objects_;
    mutable Core::CEventProvider valueChangedEvent_;
    Core::TArgCommand<CObjectsGroup, Entry&> addedListener_{this, &CObjectsGroup::OnObjectAdded};
    Core::TArgCommand<CObjectsGroup, Entry&> removedListener_{this, &CObjectsGroup::OnObjectRemoved};
    Core::TCommand<Core::CEventProvider> notifyCommand_{&valueChangedEvent_, &Core::CEventProvider::Notify};
};

} // namespace Brisk::AppEngine
