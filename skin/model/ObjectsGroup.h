#pragma once

#include "skin/model/ObjectLookup.h"

// Objects of a model that are saved, copied and watched as one. A group has no value of its own: it stands
// for those of its members, which belong to others.
namespace Brisk::DataModel {

class IConstObjectsGroup : public virtual Core::IDisconnect, public virtual Core::IValueChangedEventProvider {
public:
    static constexpr const char* TypeName = "IConstObjectsGroup";
    static constexpr const char* InterfaceId = "{0779F8E6-34E0-4DA5-9307-ECC37BE0FA8A}";

    virtual const IObjectInfo& GetInfo() const = 0;
    virtual IObjectInfo& GetInfo() = 0;
    // Under the names that they have in the group, in the order in which they came.
    virtual const AppEngine::ISkinDynamicObjectsDictionary& GetObjects() const = 0;
};

class IObjectsGroup : public virtual IConstObjectsGroup {
public:
    static constexpr const char* TypeName = "IObjectsGroup";
    static constexpr const char* InterfaceId = "{12663D68-42B5-49C5-B0FD-980E2E9CC844}";

    // False when the name is taken, and for the group itself or one that has it as a member.
    virtual bool AddObject(const char* name, Runtime::IDynamicObject* object) = 0;
    using IConstObjectsGroup::GetObjects;
    virtual AppEngine::ISkinDynamicObjectsDictionary& GetObjects() = 0;
};

} // namespace Brisk::DataModel

namespace Brisk::AppEngine {

template <>
inline constexpr const char* KindName<DataModel::IConstObjectsGroup> = "group";
template <>
inline constexpr const char* KindName<DataModel::IObjectsGroup> = "group";

} // namespace Brisk::AppEngine
