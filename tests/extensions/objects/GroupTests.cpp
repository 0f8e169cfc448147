/*
 * Checks groups of objects: how a model text makes them, when they tell of changes, and how the
 * values of their members are saved and read back. GroupElement builds models from text and looks
 * at a group through its members and its event, and RandomModels adds generated texts. The
 * ObjectContent tests go without a text: CObjects fills a model and a group by hand, and the
 * content serializers work on that group directly. Values are read into a cleared model, a changed
 * one or a second set of objects, so that only the stream can have brought them.
 */
#include "extensions/objects/GroupObject.h"
#include "extensions/objects/ObjectContent.h"
#include "math/Constant.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/skin/model/ModelBuilder.h"

#include <gmock/gmock.h>

#include <random>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using DataModel::IObjectsGroup;
using Serialization::CTestStream;
using testing::HasSubstr;

class GroupElement : public ModelBuilder {
protected:
    // The names of the members, each followed by a blank.
    std::string GetMembers(const char* id) {
        std::string names;
        if (const IObjectsGroup* const group = Find<IObjectsGroup>(id))
            Runtime::ForEachObject(
                group->GetObjects(),
                [&](const char* name, const Runtime::IDynamicObject&) { names.append(name).append(" "); });
        return names;
    }
    int CountChanges(const char* id, const std::function<void()>& change) {
        int changes = 0;
        System::CCall count([&] { ++changes; });
        // The group has to exist, as the pointer from Find is used at once.
        Core::IEventProvider& event = Find<IObjectsGroup>(id)->GetValueChangedEvent();
        event.Connect(count);
        change();
        // The call refers to the local counter and lives on this stack frame, so it must be off
        // the event before the method returns.
        event.DisconnectAll(&count);
        return changes;
    }
};

// Each case gives the attributes of the group, its members in order, and the faults. In the third,
// a becomes x, b has an empty alias and stays b, and z and w, which have no object, bring no
// fault. In the fifth, a takes the alias b, so both members want one name and a single entry is
// left.
TEST_F(GroupElement, GathersObjects) {
    const struct {
        const char* attributes;
        const char* members;
        const char* faults;
    } cases[] = {
        {"id='g' object_ids='a;b;c'", "a b c ", ""},
        {"id='g' object_ids='c;b;a' object_aliases='first'", "first b a ", ""},
        {"id='g' object_ids='a;b' object_aliases='x;;z;w'", "x b ",
         "Cannot create group with empty alias.\n"},
        {"id='g' object_ids='a;none;c'", "a c ", "none: Unknown identifier (object does not exist).\n"},
        {"id='g' object_ids='a;b' object_aliases='b'", "b ", ""},
        {"id='g'", "", ""},
        {"id='g' object_ids='a;g'", "a ", "g: A group cannot be a member of itself.\n"},
        {"id='g' object_ids='outer'", "", "outer: A group cannot be a member of itself.\n"},
        {"object_ids='a'", "", "Cannot create group, id field is empty.\n"},
    };
    for (const auto& [attributes, members, faults] : cases) {
        model.Clear();
        // For the case that names outer, a group outer that holds g is put in front, which closes
        // a circle. The build has to succeed just when the case lists no fault.
        EXPECT_EQ(
            Build("<PARAM id='a' max='9'/><PARAM id='b'/><STRING id='c'/><GROUP " +
                  std::string(std::strstr(attributes, "outer") ? "id='outer' object_ids='g'/><GROUP " : "") +
                  attributes + "/>"),
            !*faults)
            << attributes;
        // Checked after failed builds too: a faulty member is left out and the others stay.
        EXPECT_EQ(GetMembers("g"), members) << attributes;
        EXPECT_EQ(GetFaults(), *faults ? faults + std::string("Fatal error: model parsing failed\n") : "");
    }
}

// With true as its second argument Build leaves out groups that nobody needs. The other tests do
// not pass it and find their groups without persistent.
TEST_F(GroupElement, IsMadeWhenSomebodyNeedsIt) {
    ASSERT_TRUE(Build("<PARAM id='a'/><PARAM id='b'/><GROUP id='unused' object_ids='a'/>"
                      "<GROUP id='kept' object_ids='b' persistent='true' name='Name' comment='Comment'/>"
                      "<GROUP id='watched' object_ids='b'/>"
                      "<FUNCTION_INVOKE_ACTION id='open' function='OpenUrl' arg_url=\"'x'\"/>"
                      "<ACTION_TRIGGER event_id='watched.value_changed' action_id='open'/>",
                      true))
        << GetFaults();
    EXPECT_FALSE(Find<IObjectsGroup>("unused"));
    EXPECT_FALSE(Find<IObjectsGroup>("watched"));
    // The trigger needs the event and not the members, so the event is found under its own id
    // while the group is absent.
    EXPECT_TRUE(Find<Core::IEventProvider>("watched.value_changed"));
    ASSERT_TRUE(Find<IObjectsGroup>("kept"));
    EXPECT_STREQ(Find<IObjectsGroup>("kept")->GetInfo().GetName(), "Name");
    EXPECT_STREQ(Find<IObjectsGroup>("kept")->GetInfo().GetComment(), "Comment");
}

TEST_F(GroupElement, TellsOfChangesOfItsMembers) {
    ASSERT_TRUE(Build("<PARAM id='a' max='9'/><STRING id='b'/><GROUP id='inner' object_ids='b'/>"
                      "<COLLECTION id='list' count='2'><PARAM id='$item_id$.v' max='9'/></COLLECTION>"
                      "<GROUP id='g' object_ids='a;inner;list[1].v'/>"))
        << GetFaults();
    EXPECT_EQ(CountChanges("g", [&] { SetParam("a", 1); }), 1);
    // The string is a member of inner, which is a member of g. The change passes through both
    // groups and still arrives once.
    EXPECT_EQ(CountChanges("g", [&] { Find<ICaptureString>("b")->SetValue("x"); }), 1);
    EXPECT_EQ(CountChanges("g", [&] { SetParam("list[1].v", 1); }), 1);
    // The list goes from two items to one, which takes list[1].v out of g. Losing a member is no
    // change of value, so no event comes.
    EXPECT_EQ(CountChanges("g", [&] { SetParam("list.count", 1); }), 0);
    EXPECT_EQ(GetMembers("g"), "a inner ") << "the object is gone";
    // Disconnect runs inside the counted call, so the zero covers the disconnecting itself as well
    // as the change of a after it.
    EXPECT_EQ(CountChanges("g",
                           [&] {
                               Find<IObjectsGroup>("g")->Disconnect();
                               SetParam("a", 2);
                           }),
              0);
    EXPECT_EQ(GetMembers("g"), "");
}

TEST_F(GroupElement, IsSavedWithTheModel) {
    const std::string content =
        "<PARAM id='a' max='9' default='1'/><PARAM id='b' max='9' default='2'/><STRING id='c' default='d'/>"
        "<GROUP id='inner' object_ids='b;c' object_aliases='x'/>"
        "<GROUP id='g' object_ids='a;inner' persistent='true'/>";
    const auto describe = [&] {
        return std::to_string(int(GetParam("a"))) + std::to_string(int(GetParam("b"))) +
               Find<IConstCaptureString>("c")->GetValue();
    };
    ASSERT_TRUE(Build(content)) << GetFaults();
    EXPECT_EQ(describe(), "12d");
    SetParam("a", 3);
    SetParam("b", 4);
    Find<ICaptureString>("c")->SetValue("new");
    CTestStream stream;
    ASSERT_TRUE(model.Serialize(stream));
    const std::string text = Serialization::ToText(model);
    EXPECT_THAT(text, HasSubstr("<state version=\"4\">"));
    // The count is 1 although the model has two groups: inner is not persistent, and its values
    // are saved because g holds it.
    EXPECT_THAT(text, HasSubstr("<groups gCount=\"1\"><g0 name=\"g\"><value version=\"4\">"));

    model.Clear();
    ASSERT_TRUE(Build(content)) << GetFaults();
    EXPECT_TRUE(model.DeSerialize(stream));
    EXPECT_EQ(describe(), "34new");
    EXPECT_FALSE(model.DeSerialize(CTestStream(true)));
    EXPECT_EQ(describe(), "34new") << "no changes";

    // What an older module wrote knows no groups.
    CTestStream state, older;
    CModelState values;
    model.GetState(values);
    values.Serialize(state);
    // The model now writes version 4, as the text above shows. The 3 is written after the state,
    // to make it pass for the older format.
    state.WriteInt("version", 3);
    older.WriteObject("state", Serialization::CMemDataObjectWriter(&state));
    EXPECT_TRUE(model.DeSerialize(older));
    // Members for which the state has no value go back to their defaults and do not stay at 34new.
    EXPECT_EQ(describe(), "12d");
}

// The collection in the group is not saved but for the group, and brings objects that are.
TEST_F(GroupElement, BringsBackItemsBeforeTheirValues) {
    const std::string content = "<COLLECTION id='list' count='1'><PARAM id='$item_id$.v' max='9' default='2' "
                                "persistent='true'/></COLLECTION>"
                                "<GROUP id='g' object_ids='list' persistent='true'/>";
    ASSERT_TRUE(Build(content)) << GetFaults();
    SetParam("list.count", 3);
    SetParam("list[2].v", 7);
    CTestStream stream;
    ASSERT_TRUE(model.Serialize(stream));
    model.Clear();
    // The new model has the one item list[0]. The 7 for list[2].v finds its parameter only if the
    // count of 3, which the group keeps, is applied before the value.
    ASSERT_TRUE(Build(content)) << GetFaults();
    EXPECT_TRUE(model.DeSerialize(stream));
    EXPECT_EQ(GetParam("list[2].v"), 7);
}

// Models of parameters, texts, collections of all that, and groups. Each object is saved, on its own or as
// the member of a group.
class RandomModels : public GroupElement {
protected:
    static constexpr int Count = 20;

    // Gives a number from 0 to end - 1, so end has to be above 0.
    int Take(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }

    // Writes the elements of one level and calls itself for the inside of a collection. Every
    // object is either persistent or noted in members, and a group further on in the same level
    // takes the noted ones, so none is left unsaved.
    std::string MakeContent(const std::string& prefix, int depth) {
        std::string content, members;
        const auto add = [&](const std::string& element, const std::string& attributes,
                             const std::string& inner = "") {
            // The counter runs on through all levels and models, which keeps the ids apart. SetAll
            // knows these objects by the o and the digit after it.
            const std::string id = prefix + "o" + std::to_string(counter_++);
            const bool isMember = Take(2) == 0;
            content += "<" + element + " id='" + id + "' " + attributes +
                       (isMember ? "" : " persistent='true'") + ">" + inner + "</" + element + ">";
            if (isMember) members += (members.empty() ? "" : ";") + id;
        };
        for (int i = 2 + Take(4); i > 0; --i) {
            // Kinds 2 and 3 make a collection and 4 a group. At depth 2 only 0 and 1 can come up,
            // a parameter or a text, which ends the recursion. A group empties members as it takes
            // them, so no object is listed in two groups.
            const int kind = Take(depth < 2 ? 5 : 2);
            if (kind == 0)
                add("PARAM", "max='99' default='" + std::to_string(Take(99)) + "'");
            else if (kind == 1)
                add("STRING", "default='text'");
            else if (kind < 4)
                add("COLLECTION", "count='" + std::to_string(Take(3)) + "'",
                    MakeContent("$item_id$.", depth + 1));
            else
                add("GROUP", "object_ids='" + std::exchange(members, "") + "'");
        }
        const std::string id = prefix + "o" + std::to_string(counter_++);
        return content + "<GROUP id='" + id + "' object_ids='" + members + "' persistent='true'/>";
    }

    // What is set may bring and remove objects.
    void SetAll() {
        // The ids are copied first, because SetCount adds and removes objects and must not do so
        // while they are being walked.
        std::vector<std::string> ids;
        Runtime::ForEachObject(model.GetAllObjects(),
                               [&](const char* id, const Runtime::IDynamicObject&) { ids.emplace_back(id); });
        for (const std::string& id : ids) {
            // Others are what an object tells of itself, such as its range.
            const char* const name = id.c_str() + id.rfind('.') + 1;
            // In o5[1].o3 the last part is o3, which is set; in o5.count it is count, which is
            // passed over. Without a dot rfind gives npos, and adding 1 makes that 0, so the whole
            // id is looked at.
            if (name[0] != 'o' || !std::isdigit(static_cast<unsigned char>(name[1]))) continue;
            // The object may be gone by now, if a collection before it has shrunk. Find then gives
            // null and nothing is set.
            if (auto* const param = Find<ICaptureParam>(id.c_str())) param->SetValue(Take(99));
            if (auto* const text = Find<ICaptureString>(id.c_str()))
                text->SetValue(std::to_string(Take(99)).c_str());
            if (auto* const list = Find<DataModel::ICollection>(id.c_str())) list->SetCount(Take(4));
        }
    }

private:
    // The seed is fixed, so a model that fails comes up again in the next run.
    std::minstd_rand random_{1};
    int counter_ = 0;
};

TEST_F(RandomModels, ComeBackAsTheyWere) {
    for (int i = 0; i < Count; ++i) {
        const std::string content = MakeContent("", 0);
        model.Clear();
        ASSERT_TRUE(Build(content)) << GetFaults() << content;
        SetAll();
        // Items that the first call brought were not in its copy of the ids. This one sets them
        // too.
        SetAll();
        const std::string saved = Serialization::ToText(model);
        CTestStream stream;
        ASSERT_TRUE(model.Serialize(stream));
        // The same stream is read twice: into a new model with its defaults, then into the one in
        // use after its values and counts have been changed. Both must give the text from before.
        for (const bool isNew : {true, false}) {
            if (isNew) {
                model.Clear();
                ASSERT_TRUE(Build(content)) << GetFaults();
            } else {
                SetAll();
            }
            EXPECT_TRUE(model.DeSerialize(stream));
            ASSERT_EQ(Serialization::ToText(model), saved) << isNew << content;
        }
    }
}

// One object of each kind.
struct CObjects {
    CObjects() {
        param.GetInfo().SetMax(99);
        param.GetInfo().SetDefault(7);
        text.GetInfo().SetDefaultValue("default");
        model.AddParam("param", &param, ExposeObject, 0);
        model.AddString("text", &text, ExposeObject, 0);
        model.AddCurve("curve", &curve, ExposeObject, 0);
        model.AddSurface("surface", &surface, ExposeObject, 0);
        for (const char* const id : {"param", "text", "curve", "surface"})
            EXPECT_TRUE(group.AddObject(id, model.GetAllObjects().Find(id)));
    }
    // The group and the model point to members of this struct. As model is declared first, it is
    // destroyed last, after those objects, so it has to let go of them here.
    ~CObjects() {
        group.Disconnect();
        model.Clear();
    }
    std::string Describe() const {
        return std::to_string(int(param.GetValue())) + text.GetValue() +
               std::to_string(int(curve.GetValue().Evaluate(0.5))) +
               std::to_string(int(surface.GetValue().Evaluate(0.5, 0.5)));
    }

    CSkinModel model{nullptr, nullptr, nullptr};
    CCaptureParam param;
    CCaptureString text;
    CCaptureCurve curve;
    CCaptureSurface surface;
    CObjectsGroup group;
};

TEST(ObjectContent, GoesThroughAStream) {
    CObjects from, to;
    from.param.SetValue(42);
    from.text.SetValue("stored");
    from.curve.SetValue(Math::CConstantFunction(3));
    from.surface.SetValue(Math::CConstantBinaryFunction(4));
    CTestStream stream;
    ASSERT_TRUE(CObjectsGroupContentSerializer(&from.group).Serialize(stream));
    CObjectsGroupContentDeSerializer reader(&to.group);
    EXPECT_TRUE(reader.DeSerialize(stream));
    EXPECT_EQ(to.Describe(), "42stored34");
    EXPECT_TRUE(reader.DeSerialize(CTestStream(true)));
    EXPECT_EQ(to.Describe(), "42stored34") << "no changes";
    stream.Remove("text");
    EXPECT_TRUE(reader.DeSerialize(stream));
    EXPECT_EQ(to.Describe(), "42default34");
    // A stream without values sets all members to their defaults, unlike the one made with true,
    // which leaves them alone.
    EXPECT_TRUE(reader.DeSerialize(CTestStream()));
    EXPECT_EQ(to.Describe(), "7default00");

    // A member without a value fails, and the others are read all the same.
    CNamedObject nothing(CNamedObject::Interfaces{});
    to.group.AddObject("nothing", &nothing);
    EXPECT_FALSE(CObjectsGroupContentSerializer(&to.group).Serialize(stream));
    EXPECT_FALSE(reader.DeSerialize(stream));
    EXPECT_EQ(to.Describe(), "7default00");
    // The object nothing is declared after to and destroyed before it, so the group has to drop
    // its pointer here.
    to.group.Disconnect();
}

// Items of collections have names that no document takes as they are.
TEST(ObjectContent, KeepsAnyName) {
    CObjects from, to;
    for (CObjects* const objects : {&from, &to})
        for (const char* const name : {"list[0].v", "1", "\xC3\xA4 b"})
            objects->group.AddObject(name, objects->model.GetAllObjects().Find("param"));
    // Without the plain name, the 42 can come across only under the three others.
    from.group.GetObjects().Remove("param");
    to.group.GetObjects().Remove("param");
    from.param.SetValue(42);
    Serialization::CXmlDataObject document("R", 0), read("R", 0);
    ASSERT_TRUE(document.WriteObject("content", CObjectsGroupContentSerializer(&from.group)));
    ASSERT_TRUE(read.LoadFromText(Serialization::ToText(document).c_str()));
    CObjectsGroupContentDeSerializer reader(&to.group);
    EXPECT_TRUE(read.ReadObject("content", reader));
    // The text in from was never set. It is stored as empty and comes back so, where a missing one
    // would give the default: 42, nothing, 0 and 0.
    EXPECT_EQ(to.Describe(), "4200");
}

TEST(ObjectContent, RefusesWhatIsNoNumber) {
    CObjects objects;
    objects.param.SetValue(42);
    Runtime::IDynamicObject& param = *objects.model.GetAllObjects().Find("param");
    // Some number parsers take inf and nan, and 1e999 is beyond the range of a double. None of
    // them may reach the parameter.
    for (const char* const text : {"abc", "", "inf", "nan", "1e999"}) {
        Serialization::CXmlDataObject document("R", 0);
        document.WriteString("content", text);
        EXPECT_FALSE(ReadObjectValue(document, "content", param)) << text;
        EXPECT_EQ(objects.param.GetValue(), 42) << text;
    }
}

} // namespace
} // namespace Brisk::AppEngine
