/*
 * Exercises the skin model directly, without markup: objects are added under an id with flags that
 * choose which derived names are registered, then looked up, watched, removed, disconnected and
 * cleared. The last argument of the add calls tells whether the model takes ownership, so heap
 * objects are passed with 1 and locals with 0. Recorded strings show the order of events and life
 * cycle calls. Manual timers keep time out of the single-threaded tests, while the last test
 * switches proxies from a second thread as the model is refilled.
 */
#include "core/MessageLog.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "datamodel/wrappers/ParamTimerProxy.h"
#include "skin/model/SkinModel.h"
#include "tests/datamodel/EventLog.h"

#include <atomic>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <thread>

namespace Brisk::AppEngine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using namespace DataModel::Objects;

// Nine bits, one for every name a parameter can have. Kinds with fewer names ignore the rest, so a
// curve added with this value gets four entries.
constexpr uint32_t AllNames = 0x1FF;

class SkinModel : public testing::Test {
protected:
    // Gives null both for an unknown id and for an object that lacks the interface I, which the
    // tests use to prove that something is read-only.
    template <class I>
    I* Find(const char* id) {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(model.GetAllObjects(), id, false);
    }
    std::vector<std::string> GetIds() const {
        std::vector<std::string> ids;
        Runtime::ForEachObject(model.GetAllObjects(),
                               [&](const char* id, const Runtime::IDynamicObject&) { ids.emplace_back(id); });
        return ids;
    }
    // Makes an integer parameter from 0 to 10 with default 5; the tests rely on these numbers.
    // Callers release the pointer into the model, which then owns it.
    static std::unique_ptr<CCaptureParam> MakeParam() {
        auto param = std::make_unique<CCaptureParam>();
        param->GetInfo().CopyFrom(
            CParamInfo(EParamType::Integer, "Gain", "dB", "", nullptr, nullptr, 0, 10, 5));
        return param;
    }

    // Members are destroyed in reverse order, so the model goes before the timers and the message
    // log it points to.
    System::CManualTimers timers;
    CoreUtilities::CMemMessageLog messages;
    CSkinModel model{&timers, nullptr, &messages};
    DataModel::CEventLog log;
};

struct SRange {
    double value, min, max, defaultValue;
    // Exact comparison is fine here, since the values are copied and not calculated.
    bool operator==(const SRange& o) const {
        return value == o.value && min == o.min && max == o.max && defaultValue == o.defaultValue;
    }
};

SRange GetRange(const IConstCaptureParam& param) {
    const IConstParamInfo& info = param.GetInfo();
    return {param.GetValue(), info.GetMin(), info.GetMax(), info.GetDefault()};
}

TEST_F(SkinModel, RegistersTheNamesThatTheFlagsAskFor) {
    const auto add = [&](uint32_t flags) {
        // Emptying the model first frees the id g for the next set of flags. Flags of 0 still
        // count as success, though nothing is registered.
        model.Clear();
        EXPECT_TRUE(model.AddParam("g", MakeParam().release(), flags, 1));
        return GetIds();
    };
    EXPECT_THAT(add(0), IsEmpty());
    EXPECT_THAT(add(ExposeObject), ElementsAre("g"));
    EXPECT_THAT(add(ExposeMin), ElementsAre("g.min"));
    EXPECT_THAT(add(AllNames), ElementsAre("g", "g.info", "g.default", "g.min", "g.max", "g.unit", "g.name",
                                           "g.capturing", "g.value_changed"));
    model.Clear();
    model.AddCurve("c", new CCaptureCurve, AllNames, 1);
    // One info flag yields three entries for a surface, one per axis, and without the object flag
    // there is no plain "s".
    model.AddSurface("s", new CCaptureSurface, ExposeInfo, 1);
    model.AddString("t", new CCaptureString, AllNames, 1);
    model.AddCustomProperty("p", new CCaptureCustomProperty, ExposeObject, 1);
    EXPECT_THAT(GetIds(), ElementsAre("c", "c.x_info", "c.y_info", "c.value_changed", "s.x_info", "s.y_info",
                                      "s.z_info", "t", "t.value_changed", "p"));
    EXPECT_EQ(messages.GetCount(), 0);
}

// Through its interface a parameter's info can only be read; the model's own parameters let skins change it.
TEST_F(SkinModel, InfoFieldsAreObjects) {
    constexpr double Highest = std::numeric_limits<double>::max();
    CCaptureParam& own = *MakeParam().release();
    // Both objects are of the same class; the type of the reference decides how the model treats
    // them. Seen as ICaptureParam, the info stays read-only.
    ICaptureParam& foreign = *MakeParam().release();
    model.AddParam("own", &own, AllNames, 1);
    model.AddParam("foreign", &foreign, AllNames, 1);

    EXPECT_EQ(GetRange(*Find<IConstCaptureParam>("foreign.default")), (SRange{5, 0, 10, 5}));
    // A read-only min or max has a range that shrinks to its own value, while default keeps the
    // range of its parameter. The writable fields below span all finite doubles, so a skin can set
    // them to anything.
    EXPECT_EQ(GetRange(*Find<IConstCaptureParam>("foreign.min")), (SRange{0, 0, 0, 0}));
    EXPECT_EQ(GetRange(*Find<IConstCaptureParam>("foreign.max")), (SRange{10, 10, 10, 10}));
    EXPECT_EQ(GetRange(*Find<IConstCaptureParam>("own.max")), (SRange{10, -Highest, Highest, 10}));
    EXPECT_EQ(GetRange(*Find<IConstCaptureParam>("own.default")), (SRange{5, -Highest, Highest, 5}));
    EXPECT_EQ(Find<ICaptureParam>("foreign.max"), nullptr);
    EXPECT_EQ(Find<ICaptureString>("foreign.name"), nullptr);
    EXPECT_EQ(Find<IConstParamInfo>("own.info"), &std::as_const(own).GetInfo());

    const IConstCaptureString& unit = *Find<IConstCaptureString>("foreign.unit");
    EXPECT_STREQ(unit.GetValue(), "dB");
    EXPECT_STREQ(unit.GetInfo().GetName(), "Gain Unit");
    EXPECT_STREQ(unit.GetInfo().GetDefaultValue(), "dB");

    log.Watch(Find<IConstCaptureParam>("own.max")->GetValueChangedEvent(), 'M');
    log.Watch(Find<IConstCaptureParam>("own.min")->GetValueChangedEvent(), 'm');
    Find<ICaptureParam>("own.max")->SetValue(20);
    EXPECT_EQ(own.GetInfo().GetMax(), 20);
    // Setting max also reaches the watcher of min, because the fields share the change event of
    // the info.
    EXPECT_EQ(log.Take(), "mM") << "one event for all fields";
    ICaptureString& name = *Find<ICaptureString>("own.name");
    // Passes back the very pointer that the string returned, so the text has to survive being
    // assigned to itself.
    name.SetValue(name.GetValue());
    EXPECT_STREQ(own.GetInfo().GetName(), "Gain");
}

TEST_F(SkinModel, CapturingFollowsGestures) {
    CCaptureParam& param = *new CCaptureParam;
    model.AddParam("g", &param, ExposeCapturing, 1);
    const IConstCaptureParam& capturing = *Find<IConstCaptureParam>("g.capturing");
    // This parameter was given no name, so the title is formed from its id, unlike "Gain Unit"
    // above.
    EXPECT_STREQ(capturing.GetInfo().GetName(), "g Capturing");
    EXPECT_EQ(GetRange(capturing), (SRange{0, 0, 1, 0}));
    log.WatchCapture(capturing);
    param.BeginCapture();
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(capturing.GetValue(), 1);
    param.EndCapture();
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(capturing.GetValue(), 0);
}

// A property of a widget, whose event dies with the widget.
struct SWidget {
    double GetOpacity() const { return 1; }
    Core::CEventProvider changed;
};

TEST_F(SkinModel, RefusedObjectsLeaveWhatTheyFollow) {
    auto widget = std::make_unique<SWidget>();
    for (const bool first : {true, false}) {
        auto* const opacity =
            new DataModel::TConstCaptureValueWrapper(widget.get(), &SWidget::GetOpacity, &widget->changed);
        // The second round reuses the id and is refused. Ownership passes all the same, so the
        // model has to deal with that wrapper too.
        EXPECT_EQ(model.AddConstParam("w", opacity, AllNames, 1), first);
    }
    // All nine names clash in the second round, yet only one message is logged.
    EXPECT_EQ(messages.GetCount(0), 1);
    EXPECT_EQ(GetIds().size(), 9u);
    model.Disconnect();
    // The wrappers would touch it when they die.
    widget.reset();
    // Cut off from the widget, the wrapper answers 0 and no longer the 1 of GetOpacity.
    EXPECT_EQ(Find<IConstCaptureParam>("w")->GetValue(), 0);
}

TEST_F(SkinModel, ATakenDerivedNameKeepsTheRest) {
    model.AddString("g.min", new CCaptureString, ExposeObject, 1);
    EXPECT_FALSE(model.AddParam("g", MakeParam().release(), AllNames, 1));
    // The string keeps g.min and the parameter adds its other eight names, 1 + 8 = 9, although the
    // call returns false.
    EXPECT_EQ(GetIds().size(), 9u);
    EXPECT_NE(Find<IConstCaptureString>("g.min"), nullptr);
    EXPECT_EQ(messages.GetCount(0), 1);

    model.AddString("c.x_info", new CCaptureString, ExposeObject, 1);
    EXPECT_FALSE(model.AddCurve("c", new CCaptureCurve, AllNames, 1));
    EXPECT_NE(Find<ICaptureCurve>("c"), nullptr);
    // Unlike a parameter, a curve stops at the first name that is taken: c itself stays, but what
    // would follow x_info is not added.
    EXPECT_EQ(model.GetAllObjects().Find("c.y_info"), nullptr);
    EXPECT_EQ(model.GetAllObjects().Find("c.value_changed"), nullptr);
}

TEST_F(SkinModel, TimerProxiesOfferTheirRefreshTime) {
    CCaptureParam source;
    source.GetInfo().SetMax(9);
    auto* const proxy = new CCaptureParamTimerProxy(source, &timers);
    model.AddParam("dsp", proxy, ExposeObject, 1);
    EXPECT_EQ(Runtime::GetInterface<Core::IRefreshTime>(*model.GetAllObjects().Find("dsp")),
              static_cast<Core::IRefreshTime*>(proxy));
    source.SetValue(1);
    // Proxies run only while both switches are on. Enabling the model alone leaves the proxy at 0
    // although its source already holds 1.
    model.EnableProxies(false);
    model.Enable(true);
    EXPECT_EQ(proxy->GetValue(), 0);
    model.Enable(false);
    model.EnableProxies(true);
    model.Enable(true);
    EXPECT_EQ(proxy->GetValue(), 1);
    // The proxy follows a local source, so it has to go before the test ends.
    model.Clear();
}

TEST_F(SkinModel, ReportsChangesOfPersistentObjects) {
    EXPECT_FALSE(model.MakePersistent("a", true));
    for (const char* id : {"a", "b", "c"})
        model.AddParam(id, MakeParam().release(), ExposeObject, 1);
    // The second argument asks for the additional notified event. Thus a raises only p, b raises p
    // and n, and c, which is not persistent, raises neither.
    EXPECT_TRUE(model.MakePersistent("a", false));
    EXPECT_FALSE(model.MakePersistent("a", true));
    EXPECT_TRUE(model.MakePersistent("b", true));
    EXPECT_TRUE(model.Expose("b"));
    EXPECT_FALSE(model.Expose("x"));
    log.Watch(model.GetPersistentChangedEvent(), 'p');
    log.Watch(model.GetNotifiedChangedEvent(), 'n');

    ICaptureParam& b = *Find<ICaptureParam>("b");
    // Returns the events of a and c, a comma, then those of b. The value has to differ from call
    // to call, or there would be no change to report.
    const auto set = [&](double value) {
        for (const char* id : {"a", "c"})
            Find<ICaptureParam>(id)->SetValue(value);
        const std::string others = log.Take();
        b.SetValue(value);
        return others + "," + log.Take();
    };
    EXPECT_EQ(set(1), "p,pn");
    // Removal takes away the id and the events but does not destroy the object, as the reference b
    // is still used afterwards.
    model.RemoveObject("b");
    EXPECT_EQ(set(2), "p,");
    EXPECT_EQ(model.GetExposedObjects().Find("b"), nullptr);
    EXPECT_EQ(model.GetPersistentObjects().Find("b"), nullptr);
    model.RemoveObject("b");
    model.Disconnect();
    EXPECT_EQ(set(3), ",");
}

// Notes a sign and its name for every call: "-" paused, "+" resumed, "x" disconnected, "~"
// destroyed.
class CPausable : public virtual DataModel::IDisconnectAndPause {
public:
    CPausable(std::string& calls, char name) : calls_(calls), name_(name) {}
    ~CPausable() override { Tell('~'); }
    void Pause(bool pause) override { Tell(pause ? '-' : '+'); }
    void Disconnect() override { Tell('x'); }

private:
    void Tell(char what) { calls_ += {what, name_, ' '}; }
    std::string& calls_;
    char name_;
};

TEST_F(SkinModel, TakesItsObjectsThroughTheirLife) {
    std::string calls;
    const auto take = [&] { return std::exchange(calls, {}); };
    System::CCall onEnable([&] { calls += model.IsEnabled() ? "on " : "off "; });
    model.GetEnableChangedEvent().Connect(onEnable);
    CPausable foreign(calls, 'f');

    model.AddPausable(new CPausable(calls, 'a'), 1);
    model.AddDisconnect(new CPausable(calls, 'b'), 1);
    model.AddDisconnect(&foreign, 0);
    // The model starts disabled, so a pausable is paused as it is added. The others were added for
    // disconnecting only and are not paused.
    EXPECT_EQ(take(), "-a ");
    model.Enable(false);
    model.Enable(true);
    model.Enable(true);
    // Repeated calls with the same state have no effect. Objects resume before the event is
    // raised; when disabling, the event comes first and the pauses follow.
    EXPECT_EQ(take(), "+a on ");
    model.AddPausable(new CPausable(calls, 'c'), 1);
    model.RemoveDisconnect(&foreign);
    EXPECT_EQ(take(), "");
    model.Disconnect();
    // The removed foreign object gets no "xf". Objects added only for disconnecting are
    // disconnected ahead of the pausables.
    EXPECT_EQ(take(), "off -a -c xb xa xc ");
    model.Enable(true);
    model.Clear();
    // After a disconnect, enabling still raises its event but no longer resumes anything. Owned
    // objects are destroyed in the reverse order of adding.
    EXPECT_EQ(take(), "on off ~c ~b ~a ");

    // And again.
    model.AddPausable(new CPausable(calls, 'd'), 1);
    model.Clear();
    EXPECT_EQ(take(), "-d xd ~d ");
    // The handler is a local and dies before the model, whose event must not keep a pointer to it.
    model.GetEnableChangedEvent().DisconnectAll(&onEnable);
}

// One object takes another along when it is disconnected.
TEST_F(SkinModel, ObjectsMayLeaveWhileOthersAreDisconnected) {
    std::string calls;
    CPausable last(calls, 'l');
    struct SLeader : Core::IDisconnect {
        void Disconnect() override { leave(); }
        std::function<void()> leave;
    } leader;
    // Removes a later entry while the model is walking its list. The walk has to allow for that
    // and must not disconnect the entry that left.
    leader.leave = [&] { model.RemoveDisconnect(&last); };
    model.AddDisconnect(&leader, 0);
    model.AddDisconnect(&last, 0);
    model.Disconnect();
    EXPECT_EQ(calls, "");
}

TEST_F(SkinModel, EventsDieWithTheirNames) {
    CCaptureParam watched;
    EXPECT_TRUE(model.AddEvent("e", new Core::CEventProvider, 1));
    EXPECT_FALSE(model.AddEvent("e", new Core::CEventProvider, 1));
    EXPECT_TRUE(model.AddEvent("f", &watched.GetValueChangedEvent(), 0));
    EXPECT_EQ(Find<Core::IEventProvider>("f"), &watched.GetValueChangedEvent());
    model.RemoveObject("e");
    EXPECT_EQ(Find<Core::IEventProvider>("e"), nullptr);
}

TEST_F(SkinModel, HasStandInsForMissingObjects) {
    // A model without timers, invoker and log can be created, and its id is an empty text rather
    // than null.
    const CSkinModel fresh(nullptr, nullptr, nullptr);
    EXPECT_STREQ(fresh.GetId(), "");
    model.Clear();
    EXPECT_STREQ(std::as_const(model.GetFallbackParam()).GetInfo().GetComment(), "Parameter not found");
    EXPECT_STREQ(std::as_const(model.GetFallbackParam()).GetInfo().GetUnit(), "?");
    EXPECT_STREQ(std::as_const(model.GetFallbackSurface()).GetInfo().GetZInfo().GetName(), "?");
    EXPECT_STREQ(model.GetFallbackString().GetValue(), "?");
    model.GetFallbackAction().Execute();
}

// A host that loads a preset stops the proxies from its own thread, whatever the skin is doing.
TEST(SkinModelThreads, ProxiesAreSwitchedWhileASkinReloads) {
    System::CManualTimers timers;
    CCaptureParam source;
    CSkinModel model(&timers, nullptr, nullptr);
    std::atomic<bool> done{false};
    std::thread host([&] {
        // Flips the switch without pause, so that it falls into adding, enabling and clearing
        // alike. EnableProxies is the only model call made from this thread.
        for (bool enable = false; !done; enable = !enable)
            model.EnableProxies(enable);
    });
    for (int reload = 0; reload < 200; ++reload) {
        for (int i = 0; i < 20; ++i)
            model.AddParam(std::to_string(i).c_str(), new CCaptureParamTimerProxy(source, &timers),
                           ExposeObject, 1);
        model.Enable(true);
        model.Clear();
    }
    done = true;
    // The timers may be inspected only after the thread has ended. An empty list then shows that
    // none of the 200 * 20 = 4000 proxies left a timer behind.
    host.join();
    EXPECT_TRUE(timers.timers.empty());
}

} // namespace
} // namespace Brisk::AppEngine
