/*
 * Puts the objects of one model into another and checks names, values and lifetimes on both sides.
 * WrapModelInMTProxies gives the target objects of its own for a source that may live on another
 * thread, with the source's id as prefix; what changes in the source waits in the target's invoker
 * until it is run. ExposeSubModel enters the source's very own objects instead. Most tests fill or
 * build a source, mirror it, change values on either side, drain the queue and compare.
 */
#include "core/system/MessageLoop.h"
#include "math/Constant.h"
#include "skin/model/ModelMerging.h"
#include "skin/model/SkinModelFactory.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

using testing::ElementsAre;
using namespace DataModel::Objects;

// The order is that of the dictionary, and callers compare it along with the names.
std::vector<std::string> GetIds(const ISkinModel& model) {
    std::vector<std::string> ids;
    Runtime::ForEachObject(model.GetAllObjects(),
                           [&](const char* id, const Runtime::IDynamicObject&) { ids.emplace_back(id); });
    return ids;
}

// Gives null for an unknown id and also for an object that does not offer I: a const parameter is
// found as IConstCaptureParam but not as ICaptureParam.
template <class I>
I* Find(const ISkinModel& model, const char* id) {
    return ISkinDynamicObjectsDictionary::GetTypedObject<I>(model.GetAllObjects(), id, false);
}

// Adds one object of each kind and exposes it, then a parameter that stays unexposed. The 1 at the
// end of each call leaves the object to the model, which is why nothing here deletes them.
void Fill(CSkinModel& model) {
    auto* const gain = new CCaptureParam;
    // Leaves room for the 5 and 6 that the test with threads writes.
    gain->GetInfo().SetMax(100);
    model.AddParam("gain", gain, ExposeObject, 1);
    model.AddConstParam("level", new CCaptureParam, ExposeObject, 1);
    model.AddString("text", new CCaptureString, ExposeObject, 1);
    model.AddCurve("curve", new CCaptureCurve, ExposeObject, 1);
    model.AddConstSurface("surface", new CCaptureSurface, ExposeObject, 1);
    model.AddCustomProperty("property", new CCaptureCustomProperty, ExposeObject, 1);
    model.AddAction("run", new CAction(nullptr, false), 1);
    for (const char* id : {"gain", "level", "text", "curve", "surface", "property", "run"})
        model.Expose(id);
    model.AddParam("hidden", new CCaptureParam, ExposeObject, 1);
}

TEST(ModelMerging, MirrorsWhatTheSkinRefersTo) {
    System::CManualInvoker invoker;
    CSkinModel source(nullptr, &invoker, nullptr);
    Fill(source);
    // Without an id names stay as they are. With the id "shared" a plain "gain" matches nothing,
    // "shared.gain.min" brings the limit but not the parameter, "shared.hidden" fails because the
    // source does not expose it, and "shared.run" because actions are not mirrored.
    const struct {
        const char* model;
        std::vector<const char*> exposed;
        std::vector<std::string> mirrored;
    } cases[] = {
        {"", {"gain"}, {"gain"}},
        {"shared", {"gain", "shared.gain.min", "shared.hidden", "shared.run"}, {"shared.gain.min"}},
        // A text comes with its event.
        {"shared", {"shared.text"}, {"shared.text", "shared.text.value_changed"}},
    };
    for (const auto& test : cases) {
        CSkinModel target(nullptr, &invoker, nullptr);
        source.SetId(test.model);
        for (const char* id : test.exposed)
            target.GetExposure().AddExposed(id);
        EXPECT_TRUE(WrapModelInMTProxies(target, source, &target.GetExposure()));
        EXPECT_EQ(GetIds(target), test.mirrored);
    }
}

TEST(ModelMergingThreads, MirroredObjectsWorkAcrossThreads) {
    System::CMessageLoop loop;
    ASSERT_TRUE(loop.Start());
    System::CManualInvoker here;
    CSkinModel source(nullptr, &loop, nullptr), target(nullptr, &here, nullptr);
    // The source belongs to the loop, so it is filled there and not on the test's thread.
    System::CCall fill([&] { Fill(source); });
    loop.Invoke(&fill, false);
    EXPECT_TRUE(WrapModelInMTProxies(target, source, nullptr));
    EXPECT_FALSE(WrapModelInMTProxies(target, source, nullptr)) << "the names are taken";

    // Const objects stay const on the other side, the rest can be written, and the action is left
    // out.
    EXPECT_NE(Find<IConstCaptureParam>(target, "level"), nullptr);
    EXPECT_EQ(Find<ICaptureParam>(target, "level"), nullptr);
    EXPECT_NE(Find<ICaptureCurve>(target, "curve"), nullptr);
    EXPECT_NE(Find<IConstCaptureSurface>(target, "surface"), nullptr);
    EXPECT_NE(Find<ICaptureCustomProperty>(target, "property"), nullptr);
    EXPECT_EQ(target.GetAllObjects().Find("run"), nullptr);

    ICaptureParam& gain = *Find<ICaptureParam>(target, "gain");
    // Goes to the source without a turn of the local invoker: the call below already hears 5
    // there.
    gain.SetValue(5);
    double heard = 0;
    System::CCall change([&] {
        ICaptureParam& original = *Find<ICaptureParam>(source, "gain");
        heard = original.GetValue();
        original.SetValue(6);
    });
    // The next line reads what the call did, and the call itself is a local, so this relies on
    // Invoke returning only after it has run.
    loop.Invoke(&change, false);
    EXPECT_EQ(heard, 5);
    // The 6 set on the loop's thread reaches the mirrored parameter only when the local queue
    // runs.
    here.RunAll();
    EXPECT_EQ(gain.GetValue(), 6);
    // The mirrored objects go first, then the originals, and those on their own thread.
    target.Clear();
    System::CCall clear([&] { source.Clear(); });
    loop.Invoke(&clear, false);
}

// Returns how many warnings there were.
int Build(CSkinModel& model, const std::string& text) {
    // The factory parses a path, not a string, so the text takes the way through a temporary file.
    const TemporaryFolder folder;
    const std::string file = (folder.path / "model.xml").string();
    CoreUtilities::CMemMessageLog log;
    TemporaryFolder::Write(file, text);
    CSkinParser parser(&log);
    EXPECT_TRUE(CSkinModelFactory(&log, &parser, &model).Parse(file.c_str(), false)) << text;
    return log.GetCount(1);
}

// False when that brings up ever more.
bool ComesToRest(System::CManualInvoker& invoker) {
    // Commands may post others while they run. A chain that ends is through well within 100 steps;
    // a loop between models still has something queued after them.
    for (int i = 0; i < 100 && !invoker.posted.empty(); ++i) {
        const auto [command, owned] = invoker.posted.front();
        // Taken off the queue before it runs, since running it may add to the same queue.
        invoker.posted.pop_front();
        invoker.Invoke(command, owned);
    }
    return invoker.posted.empty();
}

// What a skin writes into objects of another thread comes back later.
TEST(ModelMerging, LinksOfMirroredObjectsComeToRest) {
    // The first link would feed f back into the c it is made of: 5 gives 5+5+1 = 11, then 23, and
    // so on. It is refused with a warning. The others also write into what they read, but settle.
    const struct {
        const char* links;
        int warnings;
        double result;
    } cases[] = {
        {"<CURVE_LINK from='dsp.f' to='dsp.c'/>", 1, 0},
        {"<CURVE_MULTI_LINK from='dsp.c;dsp.d' to='dsp.c;dsp.d'/>", 0, 3},
        {"<CURVE id='e'/><CURVE_LINK from='dsp.d' to='e'/><CURVE_LINK from='e' to='dsp.d'/>", 0, 2},
        {"<PROPERTY id='q'/><PROPERTY_LINK from='dsp.p' to='q'/><PROPERTY_LINK from='q' to='dsp.p'/>", 0, 2},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.links);
        System::CManualInvoker here, there;
        CSkinModel source(nullptr, &there, nullptr), target(nullptr, &here, nullptr);
        Build(source, "<MODEL id='dsp'><CURVE id='c' exposed='true'/><CURVE id='d' exposed='true'/>"
                      "<PROPERTY id='p' exposed='true'/>"
                      "<FORMULA_CURVE id='f' formula='c(x)+c(x)+1' exposed='true'/></MODEL>");
        ASSERT_TRUE(WrapModelInMTProxies(target, source, nullptr));
        // Must follow the mirroring, because the links name objects such as dsp.c that it has just
        // put into the target.
        EXPECT_EQ(Build(target, "<MODEL>" + std::string(test.links) + "</MODEL>"), test.warnings);
        // The last c is chosen so that it and the 2 in d add up to the result: 1 + 2 = 3 for the
        // multi link, 0 + 2 = 2 for the others.
        const std::pair<const char*, double> changes[] = {{"c", 5}, {"d", 2}, {"c", test.result - 2}};
        for (const auto& [id, value] : changes) {
            Find<ICaptureCurve>(source, id)->SetValue(Math::CConstantFunction(value));
            Find<ICaptureCustomProperty>(source, "p")->SetValue(CEmptyDynamicPropertyValue());
            // Only the skin's queue is run. What its links write must reach the source without a
            // turn of the other invoker.
            EXPECT_TRUE(ComesToRest(here));
        }
        // With the link refused there is nothing to compare; the result of 0 there only makes the
        // last c a -2.
        if (test.warnings > 0) continue;
        EXPECT_EQ(Find<ICaptureCurve>(source, "d")->GetValue().Evaluate(0), test.result);
    }
}

// Two windows make results of one text, and so does its own model.
TEST(ModelMerging, ResultsOfSeveralModelsDoNotGrow) {
    System::CManualInvoker here, there;
    CSkinModel source(nullptr, &there, nullptr), first(nullptr, &here, nullptr),
        second(nullptr, &here, nullptr);
    Build(source, "<MODEL id='dsp'><STRING id='a' exposed='true'/><STRING id='b' default='b'/>"
                  "<STRING_MULTI_LINK from='a;b' to='a;b'/></MODEL>");
    for (CSkinModel* const window : {&first, &second}) {
        ASSERT_TRUE(WrapModelInMTProxies(*window, source, nullptr));
        EXPECT_EQ(Build(*window, "<MODEL><STRING id='c' default='c'/>"
                                 "<STRING_MULTI_LINK from='dsp.a;c' to='dsp.a;c'/></MODEL>"),
                  0);
    }
    ICaptureString& text = *Find<ICaptureString>(source, "a");
    for (const char* const value : {"1", "2", "3"}) {
        text.SetValue(value);
        EXPECT_TRUE(ComesToRest(here));
        // One character from each of two sources. A link that took its own result for a new input
        // would add a character with every round.
        EXPECT_EQ(std::string(text.GetValue()).size(), 2u) << text.GetValue();
        Find<ICaptureString>(first, "c")->SetValue(value);
        EXPECT_TRUE(ComesToRest(here));
        // Both a and the c of the first window were given the same value, so "1" ends as "11",
        // whatever the second window and the source's own link would add.
        EXPECT_EQ(std::string(text.GetValue()), std::string(value) + value);
        EXPECT_STREQ(Find<ICaptureString>(second, "dsp.a")->GetValue(), text.GetValue());
    }
}

// From the model of all instances to the window of a skin.
TEST(ModelMerging, SecretsAreMirroredMasked) {
    // Held by pointer so that the source can be destroyed while the target still exists.
    System::CManualInvoker invoker;
    auto source = std::make_unique<CSkinModel>(nullptr, &invoker, nullptr);
    CSkinModel target(nullptr, &invoker, nullptr);
    auto* const key = new CKeptSecret;
    key->SetValue("sesame");
    source->AddString("key", key, ExposeObject, 1);
    source->Expose("key");
    ASSERT_TRUE(WrapModelInMTProxies(target, *source, nullptr));
    // The mirrored string can only be read and shows the mask. The true text and the way to type a
    // new one go through ISecretString.
    EXPECT_EQ(Find<ICaptureString>(target, "key"), nullptr);
    const auto* const shown = Find<IConstCaptureString>(target, "key");
    ASSERT_TRUE(shown);
    EXPECT_STREQ(shown->GetValue(), CSecretString::Mask);
    auto* const secret = Runtime::GetInterface<ISecretString>(*target.GetAllObjects().Find("key"));
    ASSERT_TRUE(secret);
    EXPECT_STREQ(secret->GetSecret().GetValue(), "sesame");

    int changes = 0;
    System::CCall count([&] { ++changes; });
    shown->GetValueChangedEvent().Connect(count);
    ICaptureString& input = secret->GetInput();
    input.BeginCapture();
    // While the capture lasts, the input shows what is typed and each step goes on to the
    // original. After EndCapture the input is empty again, though the key keeps "new".
    for (const char* const typed : {"n", "ne", "new"}) {
        input.SetValue(typed);
        EXPECT_STREQ(input.GetValue(), typed);
        EXPECT_STREQ(key->GetValue(), typed);
    }
    input.EndCapture();
    EXPECT_STREQ(input.GetValue(), "");
    EXPECT_EQ(changes, 0) << "they would tell the length";
    EXPECT_STREQ(key->GetValue(), "new");
    key->SetValue("");
    // From the mask to an empty text is a change that shows, so it is heard, once, when the queue
    // runs.
    invoker.RunAll();
    EXPECT_STREQ(shown->GetValue(), "");
    EXPECT_EQ(changes, 1);
    // The counter is destroyed before the target that holds the event, so it is taken off while
    // both exist.
    shown->GetValueChangedEvent().DisconnectAll(&count);

    // A window that ends in the middle of a call leaves its objects behind, after the original.
    const Core::CCallFromOutside call;
    // The call object is the last local and is destroyed first, at a time when the source is
    // already gone. The pointers taken from the target above must not be used from here on.
    target.Clear();
    source.reset();
}

TEST(ModelMerging, SubModelsComeAndGo) {
    CSkinModel target(nullptr, nullptr, nullptr), source(nullptr, nullptr, nullptr);
    Fill(source);
    source.SetId("sub");
    target.GetExposure().AddExposed("sub.gain");
    EXPECT_TRUE(ExposeSubModel(target, source, &target.GetExposure()));
    EXPECT_THAT(GetIds(target), ElementsAre("sub.gain"));
    // The very same object under a second name, not a proxy.
    EXPECT_EQ(Find<ICaptureParam>(target, "sub.gain"), Find<ICaptureParam>(source, "gain"));
    // The name sub.gain is still taken from the first time.
    EXPECT_FALSE(ExposeSubModel(target, source, nullptr));

    // Of the source's ids one belongs to the target itself.
    source.SetId("");
    target.Clear();
    target.AddParam("gain", new CCaptureParam, ExposeObject, 1);
    EXPECT_FALSE(ExposeSubModel(target, source, nullptr));
    // Takes out what came from the source and leaves the target's own gain, though the source has
    // one of that name. The source is destroyed before the target, so no entry may still point
    // into it.
    RemoveModelObjects(target, source);
    EXPECT_THAT(GetIds(target), ElementsAre("gain"));
}

} // namespace
} // namespace Brisk::AppEngine
