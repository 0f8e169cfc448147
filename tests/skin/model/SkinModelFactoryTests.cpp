/*
 * Runs the factory that turns MODEL markup into objects of a skin model and checks the outcome
 * through the model's dictionaries, the reported faults and strings of recorded calls. A build may
 * first pre-parse the markup to learn which ids are needed, then create the elements, then
 * compile, which links what was created. Fakes for script engines, collections, link commands and
 * custom actions append short notes to a shared string, so that one comparison proves both the
 * order of calls and the moment of destruction. Several tests put local objects into the fixture's
 * model and have to clear it before those locals go.
 */
#include "skin/model/CustomActionType.h"
#include "tests/skin/model/FakeScripts.h"
#include "tests/skin/model/ModelBuilder.h"
#include "tests/skin/model/ModelFuzz.h"

#include "datamodel/wrappers/ParamTimerProxy.h"

#include <gmock/gmock.h>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using testing::HasSubstr;

class SkinModelFactory : public ModelBuilder {
protected:
    // Extensions are set through a static call and outlast the test that sets them. Resetting them
    // here keeps a writable alive parameter, or a pointer to a local script engine, from reaching
    // the next test.
    ~SkinModelFactory() override { CSkinModelFactory::SetExtensions({}); }
};

// With the second argument true, only elements that something asks for are built. Nothing refers
// to a, so it is left out; e is neither persistent nor exposed but is kept because the formula of
// f reads it.
TEST_F(SkinModelFactory, BuildsWhatIsNeeded) {
    const char* const content =
        "<PARAM id='a' max='1'/><PARAM id='b' max='1' persistent='true'/>"
        "<STRING id='c' exposed='true'/><PARAM id='d' max='1'/><PARAM id='e' max='1'/>"
        "<PERSISTENT_PARAMS param_ids='d'/><EXPOSED_OBJECTS object_ids='d;b'/>"
        "<FORMULA_PARAM id='f' formula='e+1' persistent='true'/>";
    ASSERT_TRUE(Build(content, true)) << GetFaults();
    EXPECT_EQ(GetFaults(), "");
    // Works only for ids of one character: it looks up each letter of the list and returns those
    // found, in the order of the list.
    const auto has = [&](auto& objects, const char* ids) {
        std::string found;
        for (const char* id = ids; *id; ++id)
            if (objects.Find(std::string(1, *id).c_str())) found += *id;
        return found;
    };
    EXPECT_EQ(has(model.GetAllObjects(), "abcdef"), "bcdef");
    EXPECT_EQ(has(model.GetPersistentObjects(), "abcdef"), "bdf");
    EXPECT_EQ(has(model.GetExposedObjects(), "abcdef"), "bcd");
    EXPECT_TRUE(model.IsEnabled());

    // The ids of the first build would still be taken, so the model is emptied before the same
    // content is built in full.
    model.Clear();
    EXPECT_TRUE(Build(content, false));
    EXPECT_EQ(has(model.GetAllObjects(), "abcdef"), "abcdef");
}

TEST_F(SkinModelFactory, BuildsAllAfterAPreParseByTheCaller) {
    TemporaryFolder::Write(file,
                           "<MODEL><PARAM id='a'/><FORMULA_PARAM id='f' formula='dsp' persistent='true'/>"
                           "</MODEL>");
    // The pre-parse records the ids that formulas read, which lets the caller find out that dsp is
    // wanted and supply it before the real parse needs it.
    ASSERT_TRUE(factory.PreParse(file.c_str()));
    EXPECT_TRUE(model.GetExposure().IsExposed("dsp"));
    EXPECT_FALSE(model.GetExposure().IsExposed("a"));
    CCaptureParam dsp;
    // The last argument 0 leaves ownership with the caller, as dsp lives on the stack.
    ASSERT_TRUE(model.AddParam("dsp", &dsp, DefaultExposure, 0));
    EXPECT_TRUE(factory.Parse(file.c_str(), true));
    EXPECT_TRUE(Find<ICaptureParam>("a"));
    // The local dsp dies before the fixture's model does, so the formula that follows it has to be
    // gone by then.
    model.Clear();
}

TEST_F(SkinModelFactory, ReportsFaultsAndGoesOn) {
    const struct {
        const char* content;
        const char* faults;
        bool ok;
    } cases[] = {
        {"<PARAM id='a'/><PERSISTENT_OBJECTS object_ids='a;a;b'/><EXPOSED_OBJECTS object_ids='b'/>",
         "a: cannot make object persistent (already persistent or unknown object).\n"
         "b: cannot make object persistent (already persistent or unknown object).\n"
         "b: cannot expose object (already exposed or unknown object).\n",
         true},
        {"<SCRIPT/>", "SCRIPT: missing mandatory src attribute.\nFatal error: model parsing failed\n", false},
        {"<SCRIPT src='a.as'/>", "SCRIPT: current engine does not supports scripts.\n", true},
        {"<FORMULA_PARAM id='f' formula='a'/><PARAM id='p'/>",
         "a: Unknown identifier (object does not exist).\nFatal error: model parsing failed\n", false},
    };
    for (const auto& [content, faults, ok] : cases) {
        // Clearing at the start rather than the end keeps the last row's model for the check of p
        // below the loop.
        model.Clear();
        EXPECT_EQ(Build(content), ok) << content;
        EXPECT_EQ(GetFaults(), faults);
    }
    // The element p comes after the formula that failed, so finding it shows that the pass went on
    // to the end of the markup.
    EXPECT_TRUE(Find<ICaptureParam>("p"));

    // A pass that fails is reported once, and the next is not run.
    EXPECT_FALSE(Build("<FORMULA_PARAM id='f' formula='('/><PARAM id='q' persistent='true'/>", true));
    EXPECT_EQ(GetFaults(), "f: cannot create object (invalid formula)\nFatal error: model parsing failed\n");
    // Being persistent, q would have been needed, so its absence shows that no second pass took
    // place.
    EXPECT_FALSE(Find<ICaptureParam>("q"));
}

// A time given for one id wins over the one for the whole model: with 20 for the model and 30 for
// b, a gets 20 and b gets 30. Without either, the proxies get 50.
TEST_F(SkinModelFactory, SetsRefreshTimes) {
    CCaptureParam source;
    CCaptureParamTimerProxy a(source, &timers);
    CCaptureParamTimerProxy b(source, &timers);
    model.AddParam("a", &a, DefaultExposure, 0);
    model.AddParam("b", &b, DefaultExposure, 0);
    const struct {
        const char* attributes;
        int a, b;
    } cases[] = {
        {"", 50, 50},
        {"b_refresh_time='70'", 50, 70},
        {"refresh_time_ms='20' b_refresh_time='30'", 20, 30},
    };
    for (const auto& [attributes, timeA, timeB] : cases) {
        EXPECT_TRUE(Build("", false, attributes)) << GetFaults();
        EXPECT_EQ(a.GetRefreshTime(), timeA) << attributes;
        EXPECT_EQ(b.GetRefreshTime(), timeB) << attributes;
        // Only the first MODEL makes this one.
        model.RemoveObject("alive");
        // The derived names are entries of their own and are removed one by one. Clearing the
        // model instead would also drop a and b, which are added only once, before the loop.
        for (const char* const derived : {"alive.info", "alive.default"})
            model.RemoveObject(derived);
    }
    model.Clear();
}

TEST_F(SkinModelFactory, TellsWhetherTheModelIsAlive) {
    ASSERT_TRUE(Build("<FORMULA_PARAM id='f' formula='alive' persistent='true'/>", true, "id='main'"))
        << GetFaults();
    EXPECT_STREQ(model.GetId(), "main");
    EXPECT_EQ(GetParam("alive"), 1);
    EXPECT_EQ(GetParam("f"), 1);
    // By default alive is offered through the read-only interface, so a skin can follow the state
    // but not change it.
    EXPECT_FALSE(Find<ICaptureParam>("alive"));
    model.Enable(false);
    EXPECT_EQ(GetParam("f"), 0);
    EXPECT_STREQ(GetValueText(Find<IConstCaptureParam>("alive")->GetInfo().GetValueToText(), 0), "asleep");

    model.Clear();
    CSkinModelExtensions extensions;
    extensions.isAliveWritable = true;
    // The extension has to be in place before the build, because that is when alive is created.
    CSkinModelFactory::SetExtensions(extensions);
    ASSERT_TRUE(Build("", false));
    // When writable, the parameter works in both directions: setting it to 0 disables the model
    // itself.
    SetParam("alive", 0);
    EXPECT_FALSE(model.IsEnabled());
}

TEST_F(SkinModelFactory, GivesConstantsToTheElements) {
    factory.GetNamedConstants().SetValue("COUNT", "3");
    // Both uses of the constant are replaced before the attributes are read as numbers, so max and
    // default become 3 and the parameter starts at 3.
    EXPECT_TRUE(Build("<PARAM id='a' max='$COUNT$' default='$COUNT$' persistent='true'/>", true));
    EXPECT_EQ(GetParam("a"), 3);
}

TEST_F(SkinModelFactory, BuildsScriptsWhereThereIsAnEngine) {
    std::string calls;
    CFakeScriptEngineFactory engines(calls);
    CSkinModelExtensions extensions;
    extensions.scriptEngineFactory = &engines;
    CSkinModelFactory::SetExtensions(extensions);
    ASSERT_TRUE(Build("<SCRIPT src='a.as'/><PARAM id='p' max='1' on_value_changed_script='x'/>"));
    // The engine loads sources first, then gets declarations and bindings, and builds last.
    EXPECT_EQ(calls, "load a.as;declare;bind;build;");
    calls.clear();
    SetParam("p", 1);
    EXPECT_EQ(calls, "p:x;");
    model.Disconnect();
    // Changing p after the disconnect must not run its script, so no second "p:x;" may show up in
    // the final string.
    SetParam("p", 0);
    model.Clear();
    EXPECT_EQ(calls, "p:x;disconnect;destroy;");
}

class CFakeCollection : public virtual ISkinCollection {
public:
    CFakeCollection(std::string& calls, std::string name) : calls_(calls), name_(std::move(name)) {}
    int32_t GetCount() const override { return 0; }
    Core::TIArgEventProvider<int32_t>& GetCountWillChangeEvent() const override { return willChange_; }
    Core::IEventProvider& GetCountChangedEvent() const override { return changed_; }
    bool Link() override { return Note("link"); }
    void Disconnect() override { Note("disconnect"); }
    // Takes ownership and deletes at once, before noting the call. That is why "items destroyed;"
    // stands in front of "b factory;" in the expected text.
    void SetItemFactory(ISkinCollectionItemFactory* factory) override {
        delete factory;
        Note("factory");
    }
    void DisconnectLinkItem() override { Note("disconnect link"); }
    void Unlink() override { Note("unlink"); }

private:
    bool Note(const char* call) {
        calls_ += name_ + " " + call + ";";
        return true;
    }

    std::string& calls_;
    std::string name_;
    // The const getters hand out non-const events, hence mutable.
    mutable Core::TArgEventProvider<int32_t> willChange_;
    mutable Core::CEventProvider changed_;
};

class CFakeItems : public virtual ISkinCollectionItemFactory {
public:
    explicit CFakeItems(std::string& calls) : calls_(calls) {}
    ~CFakeItems() override { calls_ += "items destroyed;"; }
    int32_t GetCount() const override { return 0; }
    void BeginResize(int32_t) override {}
    void CreateItem(int32_t, const Containers::IConstNamedAttributes&) override {}
    void CreateLinkItem(int32_t, const Containers::IConstNamedAttributes&) override {}
    void DeleteItem(int32_t) override {}
    ISkinCollectionItem* GetItem(int32_t) override { return nullptr; }
    void EndResize(int32_t) override {}

private:
    std::string& calls_;
};

// Notes its text when executed and a "~" when destroyed, which shows whether commands are freed
// one by one or after the whole batch. The text is kept as a bare pointer and has to outlive the
// command; the callers pass literals.
class CNoteLink : public virtual Core::TIReturnCommand<bool> {
public:
    CNoteLink(std::string& calls, const char* call) : calls_(calls), call_(call) {}
    ~CNoteLink() override { calls_ += "~"; }
    bool Execute() override {
        calls_ += call_;
        return true;
    }

private:
    std::string& calls_;
    const char* call_;
};

TEST_F(SkinModelFactory, CompilesInOrder) {
    std::string calls;
    CFakeCollection a(calls, "a");
    CFakeCollection b(calls, "b");
    // Queues the commands in another order than they must run: the pre-link command is added last
    // but runs before the links. Starting with an empty string keeps notes of an earlier round out
    // of the comparison.
    const auto fill = [&] {
        calls.clear();
        factory.AddLinkCommand(new CNoteLink(calls, "link 1;"));
        factory.AddLinkCommand(new CNoteLink(calls, "link 2;"));
        factory.AddCountCommand(new System::CCall([&] { calls += "count;"; }));
        factory.AddPreLinkCommand(new CNoteLink(calls, "pre-link;"));
        factory.OpenCollection(&a);
        factory.OpenForEach(&b);
        factory.AttachCollectionItemFactory(new CFakeItems(calls));
        factory.AttachForEachItemFactory(new CFakeItems(calls));
        factory.AttachForEachItemFactory(new CFakeItems(calls));
    };
    // Three item factories are destroyed but just one was handed to a collection, namely b. The
    // pre-link command is freed before the collections are linked.
    const std::string attached = "items destroyed;items destroyed;b factory;items destroyed;pre-link;~"
                                 "a link;b link;";
    fill();
    EXPECT_TRUE(factory.Compile(false));
    // Compiling with false also detaches and unlinks link items and runs the count command, all
    // before the link commands. With true, as further down, these steps are skipped and the model
    // is not enabled.
    EXPECT_EQ(calls, attached + "a disconnect link;b disconnect link;a unlink;b unlink;count;"
                                "link 1;link 2;~~");
    EXPECT_TRUE(model.IsEnabled());

    model.Enable(false);
    fill();
    EXPECT_TRUE(factory.Compile(true));
    EXPECT_EQ(calls, attached + "link 1;link 2;~~");
    EXPECT_FALSE(model.IsEnabled());

    // After a parse that failed, nothing of it may be touched again.
    fill();
    factory.Reset();
    // Drops the notes made while the queued objects were discarded, so that anything recorded from
    // here on comes from the compile.
    calls.clear();
    factory.SetEnableAfterCompile(false);
    EXPECT_TRUE(factory.Compile(false));
    EXPECT_EQ(calls, "");
    EXPECT_FALSE(model.IsEnabled());
}

TEST_F(SkinModelFactory, BuildsItemsInsideAnotherModel) {
    ASSERT_TRUE(Build("<PARAM id='a' max='9' default='4'/>"));
    CSkinModel item(&timers, &invoker, nullptr);
    CSkinParser itemParser(&messages);
    // Given an outer model, the factory resolves a there and registers the new object there: a is
    // 4, so a*2 gives 8. The failing SCRIPT element does not undo what was built before it.
    CSkinModelFactory itemFactory(&messages, &itemParser, &item, &model);
    TemporaryFolder::Write(file, "<MODEL><FORMULA_PARAM id='list[0].b' formula='a*2'/>"
                                 "<PERSISTENT_OBJECTS object_ids='list[0].b'/><SCRIPT src='x'/></MODEL>");
    EXPECT_FALSE(itemFactory.Parse(file.c_str(), false));
    EXPECT_THAT(GetFaults(), HasSubstr("cannot use SCRIPT tag inside of a collection.\n"));
    EXPECT_EQ(GetParam("list[0].b"), 8);
    EXPECT_TRUE(model.GetPersistentObjects().Find("list[0].b"));
    EXPECT_FALSE(item.GetAllObjects().Find("alive"));
    // The item model is a local and dies before the outer one, so the object they share is taken
    // out while both exist.
    model.RemoveObject("list[0].b");
    item.Disconnect();
}

// Inputs of the fuzzer that are worth keeping.
TEST_F(SkinModelFactory, SurvivesWhatTheFuzzerFound) {
    // Counting makes an empty folder fail instead of passing without running anything. The folder
    // is found next to this source file, so the source tree must be present when the test runs.
    int count = 0;
    for (const auto& entry :
         std::filesystem::directory_iterator(std::filesystem::path(__FILE__).parent_path() / "corpus")) {
        SCOPED_TRACE(entry.path());
        for (const bool onlyNeeded : {true, false})
            RunModel(folder.path.string(), TemporaryFolder::Read(entry.path()), onlyNeeded);
        ++count;
    }
    EXPECT_GT(count, 0);
}

// Custom actions.

struct CActionNotes {
    // Lives outside the actions and factories, so that what their destructors record can still be
    // read.
    std::string calls;
    bool isFactoryDestroyed = false;
};

class CFakeAction : public CBaseCustomAction {
public:
    explicit CFakeAction(CActionNotes& notes) : notes_(notes) {}
    ~CFakeAction() override { notes_.calls += "destroy;"; }
    // Succeeds only if the model has "target". A miss is both noted as "look;" and logged, which
    // lets a test tell whether the message was held back.
    bool Link(IAppModelConnect& model) override {
        const bool found = model.GetObject("target") != nullptr;
        if (!found && GetMessageLog()) GetMessageLog()->AddMessage(0, "no target");
        notes_.calls += found ? "link;" : "look;";
        return found;
    }
    void Unlink() override { notes_.calls += "unlink;"; }
    void Execute() override { notes_.calls += "execute;"; }

private:
    CActionNotes& notes_;
};

class CFakeActionFactory : public CBaseCustomActionFactory {
public:
    explicit CFakeActionFactory(CActionNotes& notes) : notes_(notes) {}
    ~CFakeActionFactory() override { notes_.isFactoryDestroyed = true; }
    ICustomAction* CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        // The mere presence of the attribute counts: even an empty value makes the factory refuse.
        return attributes.GetValue("refused") ? nullptr : new CFakeAction(notes_);
    }

private:
    CActionNotes& notes_;
};

TEST_F(SkinModelFactory, KeepsOneCustomActionFactoryForAType) {
    CActionNotes first;
    CActionNotes second;
    CFakeActionFactory kept(first);
    EXPECT_TRUE(factory.RegisterCustomActionFactory("T", &kept, false));
    // The last argument true hands the factory over. It is destroyed even though the type is
    // taken, so the caller must not delete it.
    EXPECT_FALSE(factory.RegisterCustomActionFactory("T", new CFakeActionFactory(second), true));
    EXPECT_TRUE(second.isFactoryDestroyed);
    EXPECT_TRUE(factory.FindCustomActionType("T"));
    EXPECT_TRUE(factory.UnregisterCustomActionFactory("T"));
    EXPECT_FALSE(factory.UnregisterCustomActionFactory("T"));
    EXPECT_FALSE(factory.UnregisterCustomActionFactory(nullptr));
    // Registered with false, the first factory stays the caller's, and unregistering leaves it
    // alone.
    EXPECT_FALSE(first.isFactoryDestroyed);
}

TEST_F(SkinModelFactory, MakesCustomActions) {
    CActionNotes notes;
    factory.RegisterCustomActionFactory("T", new CFakeActionFactory(notes), true);
    CCustomActionType& type = *factory.FindCustomActionType("T");
    Containers::CNamedAttributes attributes;
    const auto create = [&] {
        notes.calls.clear();
        return type.CreateAction(attributes);
    };

    // The first pass finds out what the action needs, in silence.
    EXPECT_TRUE(type.PreParse(attributes));
    // A trial action is created, linked and thrown away. Its failed lookup of target is what marks
    // that id as exposed. Unlink is called even though Link returned false.
    EXPECT_EQ(notes.calls, "look;unlink;destroy;");
    EXPECT_TRUE(model.GetExposure().IsExposed("target"));
    EXPECT_EQ(GetFaults(), "");

    EXPECT_FALSE(create());
    EXPECT_EQ(GetFaults(), "Cannot create action of type T: id field is empty.\n");
    attributes.SetValue("id", "run");
    // Nothing uses the id run yet, so the action is dropped at once, and that still counts as
    // success.
    EXPECT_TRUE(create());
    EXPECT_FALSE(Find<IConstAction>("run"));
    EXPECT_EQ(notes.calls, "destroy;");

    model.GetExposure().AddExposed("run*");
    attributes.SetValue("name", "Run");
    EXPECT_TRUE(create());
    CCaptureParam target;
    model.AddParam("target", &target, ExposeObject, 0);
    // Linking waits for the compile, which is why target may be added after the action was
    // created.
    EXPECT_TRUE(factory.Compile(false));
    auto* const action = Find<IConstAction>("run");
    ASSERT_TRUE(action);
    EXPECT_STREQ(action->GetInfo().GetName(), "Run");
    action->Execute();
    // With run.enabled at 0 the second Execute is swallowed, leaving a single "execute;" in the
    // notes.
    SetParam("run.enabled", 0);
    action->Execute();
    EXPECT_EQ(notes.calls, "link;execute;");

    // A second one of that id is not linked.
    EXPECT_TRUE(create());
    EXPECT_TRUE(factory.Compile(false));
    EXPECT_EQ(notes.calls, "");
    attributes.SetValue("refused", "");
    EXPECT_FALSE(create());
    model.Clear();
    // Both actions are kept until the model is cleared and both are unlinked, including the second
    // one, which was never linked. An action's Unlink has to cope with that.
    EXPECT_EQ(notes.calls, "unlink;unlink;destroy;destroy;");
}

} // namespace
} // namespace Brisk::AppEngine
