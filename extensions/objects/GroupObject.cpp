/*
 * Holds named objects and passes their change events on as its own. Members are hooked up through
 * the entry events of the dictionary, not in AddObject, so one that is removed directly through
 * GetObjects() is unhooked as well.
 */
#include "extensions/objects/GroupObject.h"

#include <string>
#include <vector>

namespace Brisk::AppEngine {

using DataModel::IConstObjectsGroup;
using Runtime::IDynamicObject;

namespace {

Core::IEventProvider* GetChangedEvent(IDynamicObject* object) {
    auto* const value = object ? Runtime::GetInterface<Core::IValueChangedEventProvider>(*object) : nullptr;
    return value ? &value->GetValueChangedEvent() : nullptr;
}

// True for the group itself and for a container that holds it at any depth. If H contains G,
// adding H to G finds G inside H and is refused; the recursion relies on there being no such
// circle yet.
bool IsOrContains(const IDynamicObject& object, const IConstObjectsGroup& group) {
    const auto* const container = Runtime::GetInterface<IConstObjectsGroup>(object);
    bool isFound = container == &group;
    if (container && !isFound)
        Runtime::ForEachObject(container->GetObjects(), [&](const char*, const IDynamicObject& member) {
            isFound = isFound || IsOrContains(member, group);
        });
    return isFound;
}

} // namespace

CObjectsGroup::CObjectsGroup() {
    objects_.GetEntryAddedEvent().Connect(addedListener_);
    objects_.GetEntryRemovedEvent().Connect(removedListener_);
}

CObjectsGroup::~CObjectsGroup() { CObjectsGroup::Disconnect(); }

bool CObjectsGroup::AddObject(const char* name, IDynamicObject* object) {
    // Who saves a group goes down into its members.
    if (object && IsOrContains(*object, *this)) return false;
    return objects_.Add(name, object, 0);
}

void CObjectsGroup::Disconnect() {
    // Names are copied first, because removing entries during the walk would change the dictionary
    // under it.
    std::vector<std::string> names;
    Runtime::ForEachObject(objects_, [&](const char* name, const IDynamicObject&) { names.push_back(name); });
    // Not all at once, of which nobody would be told.
    for (const std::string& name : names)
        objects_.Remove(name.c_str());
}

void CObjectsGroup::OnObjectAdded(Entry& entry) {
    if (Core::IEventProvider* const changes = GetChangedEvent(entry.object)) changes->Connect(notifyCommand_);
}

void CObjectsGroup::OnObjectRemoved(Entry& entry) {
    Core::ICommand* listener = &notifyCommand_;
    // Asks the object for its event, so the object must still be alive when its entry is removed.
    if (Core::IEventProvider* const changes = GetChangedEvent(entry.object))
        changes->Disconnect(listener, false);
}

} // namespace Brisk::AppEngine
