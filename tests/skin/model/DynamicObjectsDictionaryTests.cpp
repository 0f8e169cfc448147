/*
 * Tests the dictionary that keeps dynamic objects by id, and the commands that look an object up
 * there by id and hand it to a method. The fixture writes added, removed and died events into one
 * list, so a test checks their order as well as their number. The command tests use the dictionary
 * of a real model and read the outcome from the return value of Execute, the log and the values
 * that arrive.
 */
#include "core/MessageLog.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/links/CaptureParamLink.h"
#include "skin/model/ConnectCommands.h"
#include "skin/model/SkinModel.h"

#include <functional>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

using testing::ElementsAre;
using namespace DataModel::Objects;

std::vector<std::string> GetMessages(const CoreUtilities::CMemMessageLog& log) {
    std::vector<std::string> messages;
    for (const auto& entry : log.GetEntries())
        messages.emplace_back(std::to_string(entry.type) + " " + entry.message.GetString());
    return messages;
}

// Tells when it dies.
class CMortal : public Runtime::CDynamicObject {
public:
    // The callback runs in the destructor, so whatever it captures must live longer than the
    // object.
    explicit CMortal(std::function<void()> onDeath) : onDeath_(std::move(onDeath)) {}
    ~CMortal() override { onDeath_(); }

private:
    std::function<void()> onDeath_;
};

class DynamicObjectsDictionary : public testing::Test {
protected:
    CMortal* Make(const char* name) {
        return new CMortal([this, name] { events.emplace_back(std::string("died ") + name); });
    }
    void OnAdded(ISkinDynamicObjectsDictionary::Entry& entry) {
        events.emplace_back(std::string("added ") + entry.id);
    }
    void OnRemoved(ISkinDynamicObjectsDictionary::Entry& entry) {
        // Listeners are told before the entry goes: the id can still be found, and the object is
        // still alive.
        EXPECT_EQ(dictionary.Find(entry.id), entry.object);
        events.emplace_back(std::string("removed ") + entry.id);
    }
    // Empties the list, so each check sees only what happened since the last one.
    std::vector<std::string> Take() { return std::exchange(events, {}); }

    using Listener = Core::TArgCommand<DynamicObjectsDictionary, ISkinDynamicObjectsDictionary::Entry&>;

    // Declared before the dictionary and so destroyed after it: objects that die with the
    // dictionary can still write here.
    std::vector<std::string> events;
    CoreUtilities::CMemMessageLog log;
    CDynamicObjectsDictionary dictionary{&log};
    Listener added{this, &DynamicObjectsDictionary::OnAdded};
    Listener removed{this, &DynamicObjectsDictionary::OnRemoved};
};

TEST_F(DynamicObjectsDictionary, EachIdIsThereOnce) {
    dictionary.GetEntryAddedEvent().Connect(added);
    dictionary.GetEntryRemovedEvent().Connect(removed);
    CMortal* const first = Make("first");
    EXPECT_TRUE(dictionary.Add("x", first, 1));
    // A refused object that was handed over with ownership is deleted at once, which gives "died
    // second" without an "added" before it.
    EXPECT_FALSE(dictionary.Add("x", Make("second"), 1));
    EXPECT_EQ(dictionary.Find("x"), first);
    EXPECT_EQ(dictionary.Find(nullptr), nullptr);
    EXPECT_THAT(Take(), ElementsAre("added x", "died second"));
    EXPECT_THAT(GetMessages(log),
                ElementsAre("0 'x' : this object identifier already exists, use another identifier."));

    // Detach raises the removed event but leaves the object alive, and tells through this variable
    // whether the dictionary owned it.
    int owned = 0;
    EXPECT_EQ(dictionary.Detach("x", owned), first);
    EXPECT_EQ(owned, 1);
    EXPECT_EQ(dictionary.Detach("x", owned), nullptr);
    EXPECT_THAT(Take(), ElementsAre("removed x"));
    // Ownership goes back with the flag that Detach gave, so the Remove below deletes the object.
    // The second Remove finds nothing and raises no event.
    EXPECT_TRUE(dictionary.Add("x", first, owned));
    dictionary.Remove("x");
    dictionary.Remove("x");
    EXPECT_THAT(Take(), ElementsAre("added x", "removed x", "died first"));
}

TEST_F(DynamicObjectsDictionary, WalksInTheOrderOfAddingAndClearsSilently) {
    dictionary.GetEntryRemovedEvent().Connect(removed);
    // Lives on the stack, so it is added below with ownership 0; a dictionary that deleted it
    // would break the test.
    CMortal kept([] {});
    for (const char* id : {"b", "c", "a", "d"})
        dictionary.Add(id, id[0] == 'd' ? &kept : Make(id), id[0] != 'd');
    dictionary.Remove("c");
    // Drops the events of removing "c", so that the check after Clear sees only its own.
    Take();
    std::vector<std::string> ids;
    Runtime::ForEachObject(dictionary, [&](const char* id, Runtime::IDynamicObject& object) {
        EXPECT_EQ(dictionary.Find(id), &object);
        ids.emplace_back(id);
    });
    EXPECT_THAT(ids, ElementsAre("b", "a", "d"));
    // The removed listener is still connected, yet Clear reports only the deaths of the owned
    // objects, in no promised order.
    dictionary.Clear();
    EXPECT_THAT(Take(), testing::UnorderedElementsAre("died a", "died b"));
    EXPECT_EQ(dictionary.Find("d"), nullptr);
}

TEST(ConnectCommands, ConnectObjectsOfTheRightKind) {
    CoreUtilities::CMemMessageLog log;
    CSkinModel model(nullptr, nullptr, &log);
    const auto* const objects = &model.GetAllObjects();
    CCaptureParam source, target;
    CCaptureParamLink link(nullptr, nullptr);
    link.Enable(true);

    // Queued before the objects exist.
    TConnectCommand from(objects, &link, &CCaptureParamLink::SetLinkedObject, "from");
    // A command keeps the id and looks it up on each Execute, so the same command can fail now and
    // succeed later.
    TConnectCommand to(objects, &link, &CCaptureParamLink::SetTargetObject, "to");
    source.GetInfo().SetMax(1);
    target.GetInfo().SetMax(1);
    // The second flag also adds the event of the value as an object of its own,
    // "from.value_changed".
    model.AddConstParam("from", &source, ExposeObject | ExposeValueChanged, 0);
    EXPECT_TRUE(from.Execute());
    EXPECT_FALSE(to.Execute());
    // As a constant parameter the object is found but is of the wrong kind for a target, which
    // must be writable. This gives the second message.
    model.AddConstParam("to", &target, ExposeObject, 0);
    EXPECT_FALSE(to.Execute());
    // An id can be there only once, so the constant entry has to go before the writable one comes.
    model.RemoveObject("to");
    model.AddParam("to", &target, ExposeObject, 0);
    EXPECT_TRUE(to.Execute());
    source.SetValue(1);
    EXPECT_EQ(target.GetValue(), 1);

    // An event is another object than the value that it belongs to.
    EXPECT_FALSE(ISkinDynamicObjectsDictionary::GetTypedObject<Core::IEventProvider>(*objects, "from", true));
    EXPECT_EQ(ISkinDynamicObjectsDictionary::GetTypedObject<Core::IEventProvider>(*objects,
                                                                                  "from.value_changed", true),
              &source.GetValueChangedEvent());
    // With false as the last argument a failed lookup is silent, so "x" adds no fourth message
    // below.
    EXPECT_FALSE(ISkinDynamicObjectsDictionary::GetTypedObject<IConstAction>(*objects, "x", false));
    EXPECT_THAT(GetMessages(log), ElementsAre("0 to: Unknown identifier (object does not exist).",
                                              "0 to: Unknown parameter identifier (wrong object type).",
                                              "0 from: Unknown event identifier (wrong object type)."));
}

// What keeps one connection for each name.
struct SNames {
    void Bind(const char* id, const IConstCaptureString& text) {
        bound = std::string(id) + "=" + text.GetValue();
    }
    std::string bound;
};

TEST(ConnectCommands, HandOverTheId) {
    CSkinModel model(nullptr, nullptr, nullptr);
    model.AddString("s", new CCaptureString, ExposeObject, 1);
    SNames names;
    // Held by the base class, since the template arguments are deduced from the method. Bind gets
    // the object by reference, with the id in front.
    const std::unique_ptr<Core::TIReturnCommand<bool>> command(
        new TConnectByRefWithIdCommand(&model.GetAllObjects(), &names, &SNames::Bind, "s"));
    EXPECT_TRUE(command->Execute());
    EXPECT_EQ(names.bound, "s=");
}

} // namespace
} // namespace Brisk::AppEngine
