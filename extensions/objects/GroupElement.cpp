/*
 * Parsing a GROUP element makes the group at once, but its members join later. ParseGroup creates
 * a CMember for each listed id and queues a link command, and when that command runs, the member
 * looks its object up in the factory's dictionary and adds it to the group. Each member is also
 * registered for disconnection and as a follower of its object. The element and its extension
 * flags are registered by static initialization, so nothing here is called by name from outside.
 */
#include "extensions/objects/GroupObject.h"
#include "skin/model/IdList.h"
#include "skin/model/ModelElements.h"
#include "skin/model/SkinModelFactory.h"

#include <string>
#include <vector>

// GROUP gathers objects of the model under a name.
namespace Brisk::AppEngine {
namespace {

using Attributes = Containers::IConstNamedAttributes;

// One member: joins the group when all objects exist, and leaves it before the object goes.
class CMember : public virtual Core::IDisconnect {
public:
    CMember(CObjectsGroup& group, std::string id, std::string name)
        : group_(group), id_(std::move(id)), name_(std::move(name)) {}

    // A name that is already taken counts as success but leaves isMember_ false. With ids a and a
    // and no aliases, the second member joins nothing, so its Disconnect cannot remove the entry
    // of the first.
    bool Link(const CSkinModelFactory& factory) {
        Runtime::IDynamicObject* const object = factory.GetDictionary().Find(id_.c_str());
        if (!object) return factory.Fail(id_ + ": Unknown identifier (object does not exist).");
        if (group_.GetObjects().Find(name_.c_str())) return true;
        isMember_ = group_.AddObject(name_.c_str(), object);
        return isMember_ || factory.Fail(id_ + ": A group cannot be a member of itself.");
    }
    void Disconnect() override {
        // The flag is cleared as it is read, so a second call does nothing.
        if (std::exchange(isMember_, false)) group_.GetObjects().Remove(name_.c_str());
    }

private:
    // Has to exist still when Disconnect runs on a member that joined.
    CObjectsGroup& group_;
    std::string id_;
    std::string name_;
    bool isMember_ = false;
};

// Defers CMember::Link until the queued commands run. It holds references only, so factory and
// member must exist until then.
class CLinkMember : public CSkinModelFactory::LinkCommand {
public:
    CLinkMember(const CSkinModelFactory& factory, CMember& member) : factory_(factory), member_(member) {}
    bool Execute() override { return member_.Link(factory_); }

private:
    const CSkinModelFactory& factory_;
    CMember& member_;
};

bool ParseGroup(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return factory.Fail("Cannot create group, id field is empty.");
    const uint32_t flags = factory.GetExposure().GetStringFlags(id);
    // An id without flags is not exposed: the element is skipped, which is no error.
    if (flags == 0) return true;

    ISkinModel& model = factory.GetModel();
    auto* const group = new CObjectsGroup;
    CSkinModelFactory::ReadNameAndComment(group->GetInfo(), attributes, nullptr);
    if (!model.AddGroup(id, group, flags, 1)) return false;

    // Aliases go with ids by position. Ids a, b, c with aliases x, y give the members x, y and c.
    std::vector<std::string> names;
    ForEachId(attributes.GetValue("object_aliases"), [&](const char* name) { names.emplace_back(name); });
    bool ok = true;
    size_t index = 0;
    ForEachId(attributes.GetValue("object_ids"), [&](const char* objectId) {
        const bool hasName = index < names.size();
        // An empty alias makes the parse fail in the end, but the member is still made under its
        // object id and the loop goes on, so later faults are reported too.
        if (hasName && names[index].empty()) ok = factory.Fail("Cannot create group with empty alias.");
        const bool isNamed = hasName && !names[index].empty();
        auto* const member = new CMember(*group, objectId, isNamed ? names[index] : objectId);
        ++index;
        model.AddDisconnect(member, 1);
        factory.AddItemFollower(*member, objectId);
        factory.AddLinkCommand(new CLinkMember(factory, *member));
    });
    factory.ReadPersistentAndExposed(id, attributes);
    return ok;
}

bool PreParseGroup(CSkinModelFactory& factory, const Attributes& attributes) {
    // Done whether or not the group itself turns out to be exposed.
    factory.ExposeIdList(attributes.GetValue("object_ids"));
    return factory.ExposeIfPersistentOrExposed(attributes);
}

const CModelElements elements{{"GROUP", ParseGroup, PreParseGroup}};

// For all skins of the module.
[[maybe_unused]] const bool isRegistered = [] {
    // Runs once, when the module's static objects are initialized; the constant exists only to
    // bring that about.
    CModelState::EnableGroups();
    // What is loaded into a group may be more than a model at work can take in pieces.
    CSkinModelFactory::GetExtensions().isAliveWritable = true;
    return true;
}();

} // namespace
} // namespace Brisk::AppEngine
