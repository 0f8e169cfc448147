/*
 * Builds small models from markup with triggers, script actions and timers, and checks which
 * scripts run and when. The fixture registers a fake script engine factory that shares one log
 * string with the tests. A test builds a model, empties the log with TakeCalls, changes a
 * parameter or ticks the timers, and compares the log with the expected text. The last test goes
 * the other way and compares the fault text of elements that cannot be built.
 */
#include "tests/skin/model/FakeScripts.h"
#include "tests/skin/model/ModelBuilder.h"

#include "skin/model/ActionTrigger.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class ActionElements : public ModelBuilder {
protected:
    ActionElements() { CSkinModelFactory::SetExtensions({&engines}); }
    // The model belongs to the base class and so outlives engines and calls. It is cleared here,
    // while both still exist, and the factory pointer is withdrawn before the factory ends.
    ~ActionElements() override {
        CSkinModelFactory::SetExtensions({});
        model.Clear();
    }
    // What scripts ran since the last call.
    std::string TakeCalls() { return std::exchange(calls, {}); }

    // Declared before engines, whose construction uses it.
    std::string calls;
    CFakeScriptEngineFactory engines{calls};
};

TEST_F(ActionElements, TriggersRunScripts) {
    // With a going 1, 2, 3, a-2 gives -1, 0, 1: any result but zero lets the script run, so it
    // runs twice. For sqrt(a-2) the first value has no real root and the second gives 0, which
    // leaves one run.
    const struct {
        const char* attributes;
        const char* calls;
    } cases[] = {
        {"", "run;run;run;"},
        {"condition_formula='a=2'", "run;"},
        {"condition_formula='a-2'", "run;run;"},
        {"condition_formula='sqrt(a-2)'", "run;"},
    };
    for (const auto& [attributes, expected] : cases) {
        model.Clear();
        ASSERT_TRUE(Build("<PARAM id='a' max='9'/><ACTION_TRIGGER event_id='a.value_changed' script='run' " +
                          std::string(attributes) + "/>"))
            << GetFaults();
        // Drops what was logged during the build, so that only the three changes count.
        TakeCalls();
        for (const double value : {1, 2, 3})
            SetParam("a", value);
        EXPECT_EQ(TakeCalls(), expected) << attributes;
        model.Disconnect();
        TakeCalls();
        // 2 differs from the last value, 3, and meets both the empty condition and a=2, so a
        // trigger that was still connected would run.
        SetParam("a", 2);
        EXPECT_EQ(TakeCalls(), "");
    }
}

TEST_F(ActionElements, ScriptsAreActions) {
    ASSERT_TRUE(Build("<PARAM id='a' max='9'/><PARAM id='b' max='9'/>"
                      "<ACTION id='act' type='script' script='run' name='Run' requires='b' exposed='true'/>"
                      "<ACTION_TRIGGER event_id='a.value_changed' action_id='act'/>",
                      true))
        << GetFaults();
    // Only the requires attribute mentions b, so finding it shows that the attribute keeps b in
    // the model.
    EXPECT_TRUE(Find<ICaptureParam>("b"));
    EXPECT_TRUE(model.GetExposedObjects().Find("act"));
    EXPECT_STREQ(Find<IConstAction>("act")->GetInfo().GetName(), "Run");
    TakeCalls();
    // An action's script is logged with the action's id in front, "act:run;", while a trigger's
    // own script is logged as "run;" alone.
    Find<IConstAction>("act")->Execute();
    EXPECT_EQ(TakeCalls(), "act:run;");
}

TEST_F(ActionElements, TriggersWaitWhileTheModelSleeps) {
    ASSERT_TRUE(Build("<PARAM id='a' max='9'/><ACTION_TRIGGER event_id='a.value_changed' script='now'/>"
                      "<ACTION_TRIGGER event_id='a.value_changed' script='later' async='true'/>"));
    TakeCalls();
    model.Enable(false);
    // Three changes during sleep add up to one run per trigger after waking. The async trigger
    // only posts its run, so "later;" needs RunAll as well.
    for (const double value : {1, 2, 3})
        SetParam("a", value);
    EXPECT_EQ(TakeCalls(), "");
    model.Enable(true);
    EXPECT_EQ(TakeCalls(), "now;");
    invoker.RunAll();
    EXPECT_EQ(TakeCalls(), "later;");

    SetParam("a", 4);
    // The async run is already posted when the model goes to sleep. RunAll must then leave it
    // undone, and it is made up for after waking.
    model.Enable(false);
    invoker.RunAll();
    EXPECT_EQ(TakeCalls(), "now;");
    model.Enable(true);
    invoker.RunAll();
    EXPECT_EQ(TakeCalls(), "later;");

    // What was posted outlives the trigger.
    SetParam("a", 5);
    model.Clear();
    TakeCalls();
    invoker.RunAll();
    EXPECT_EQ(TakeCalls(), "");
}

TEST_F(ActionElements, TimersTick) {
    ASSERT_TRUE(Build("<TIMER id='t' refresh_time_ms='100'/><TIMER id='off' enabled='false'/>"
                      "<ACTION_TRIGGER event_id='t.elapsed' script='t'/>"
                      "<ACTION_TRIGGER event_id='off.elapsed' script='off'/>"))
        << GetFaults();
    TakeCalls();
    EXPECT_EQ(timers.GetPeriod(), 100);
    timers.Tick(2);
    EXPECT_EQ(TakeCalls(), "t;t;");
    // The 100 from the markup is the start value of this parameter, not its default, which stays
    // 0.
    EXPECT_EQ(Find<ICaptureParam>("t.refresh_time_ms")->GetInfo().GetDefault(), 0);
    SetParam("t.refresh_time_ms", 50);
    EXPECT_EQ(timers.GetPeriod(), 50);
    // The two timers swap roles, so one tick must log "off;" and nothing of t.
    SetParam("t.enabled", 0);
    SetParam("off.enabled", 1);
    timers.Tick();
    EXPECT_EQ(TakeCalls(), "off;");
    model.Clear();
    EXPECT_TRUE(timers.timers.empty());
}

TEST_F(ActionElements, ReportWhatIsWrong) {
    const struct {
        const char* element;
        const char* fault;
        // False builds the case with a null factory in the extensions.
        bool hasScripts;
    } cases[] = {
        {"<FUNCTION_INVOKE_ACTION/>", "Cannot create action, id field is empty.", true},
        {"<FUNCTION_INVOKE_ACTION id='a'/>", "Cannot create action, 'function' field is empty.", true},
        {"<FUNCTION_INVOKE_ACTION id='a' function='openurl'/>", "openurl: unkown function", true},
        {"<FUNCTION_INVOKE_ACTION id='a' function='OpenUrl'/>",
         "Cannot create action, 'arg_url' field is empty.", true},
        {"<FUNCTION_INVOKE_ACTION id='a' function='OpenUrl' arg_url=\"'\"/>",
         "': Unknown identifier (object does not exist).", true},
        {"<ACTION id='a'/>", ": unkown action type", true},
        {"<ACTION id='a' type='T'/>", "T: unkown action type", true},
        {"<ACTION type='script'/>", "cannot create script action, id field is empty", true},
        {"<ACTION id='a' type='script'/>", "no script engine available, cannot use script actions.", false},
        {"<ACTION_TRIGGER/>", "Cannot create action trigger: action_id field is empty.", true},
        {"<ACTION_TRIGGER script='s'/>", "Cannot create action trigger: event_id field is empty.", true},
        {"<PARAM id='p'/><ACTION_TRIGGER script='s' event_id='p.value_changed' condition_formula='('/>",
         "Cannot create action trigger, invalid condition formula.", true},
        {"<PARAM id='p'/><ACTION_TRIGGER script='s' event_id='p'/>",
         "p: Unknown event identifier (wrong object type).", true},
        {"<TIMER/>", "Cannot create timer, id field is empty.", true},
        // Companions of the second one must not survive it.
        {"<TIMER id='t'/><TIMER id='t'/><TIMER/>",
         "'t.enabled' : this object identifier already exists, use another identifier.\n"
         "'t.refresh_time_ms' : this object identifier already exists, use another identifier.\n"
         "'t.elapsed' : this object identifier already exists, use another identifier.\n"
         "Cannot create timer, id field is empty.",
         true},
    };
    for (const auto& [element, fault, hasScripts] : cases) {
        model.Clear();
        CSkinModelFactory::SetExtensions({hasScripts ? &engines : nullptr});
        EXPECT_FALSE(Build(element)) << element;
        EXPECT_EQ(GetFaults(), fault + std::string("\nFatal error: model parsing failed\n"));
    }
}

} // namespace
} // namespace Brisk::AppEngine
