/*
 * Puts the parameters, process values and MIDI settings of a running plug-in into a model, under
 * names that start with dsp. and midi., and checks both directions. What a skin sets reaches the
 * plug-in at once; what the plug-in changes shows in the model after a tick of its timer. The
 * fixture makes the host and keeps its connections, and each test calls Expose on an empty model.
 * The last one does this over and over while two other threads keep the plug-in busy.
 */
#include "skin/model/PluginExposure.h"

#include "audio/plugin/MIDIController.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/audio/plugin/TestWrapper.h"

#include <gtest/gtest.h>
#include <thread>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

// A real plug-in instance, and a model on a timer that ticks when the test says so.
class PluginExposure : public testing::Test {
protected:
    // The connections are copied from the GUI only after the host has been constructed with it.
    PluginExposure() {
        Audio::Plugin::CAudioPluginCreationInfo info;
        auto* const gui = new Audio::Plugin::CTestGUI;
        info.gui = gui;
        host.emplace(info, new Audio::DSP::CMeterFilter, settings);
        connections = gui->connections;
    }
    ~PluginExposure() override { model.Clear(); }

    // A null exposure builds everything that the connections offer; otherwise only what it names,
    // and what that needs.
    void Expose(const ISkinModelExposure* exposure = nullptr, const CPluginListeners& listeners = {},
                bool pollValues = false) {
        ExposePluginModel(connections, model, exposure, listeners, pollValues);
    }
    template <class I>
    I* Find(const std::string& id) {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(model.GetAllObjects(), id.c_str(), false);
    }
    // NaN equals no number, so a missing parameter fails the comparison instead of crashing the
    // test.
    double GetValue(const char* id) {
        const auto* const param = Find<IConstCaptureParam>(id);
        return param ? param->GetValue() : std::nan("");
    }

    Audio::Plugin::CTestSettings settings;
    std::optional<Audio::Plugin::CTestWrapper> host;
    Audio::Plugin::CGUIConnections connections;
    System::CManualTimers timers;
    CoreUtilities::CMemMessageLog log;
    // Declared last and so destroyed first, before the timers and the log that it points to.
    CSkinModel model{&timers, nullptr, &log};
};

TEST_F(PluginExposure, CarriesTheValuesOfThePlugin) {
    Expose();
    EXPECT_EQ(log.GetCount(), 0);
    // Nothing on the model's side before the tick.
    int heard = 0;
    System::CCall listener([&] { ++heard; });
    Find<IConstCaptureParam>("dsp.sample_rate")->GetValueChangedEvent().Connect(listener);
    // Changes the sample rate in the plug-in. The model's parameter tells its listeners only in
    // the tick, and once.
    host->Initialize(96000, 64);
    EXPECT_EQ(heard, 0);
    timers.Tick();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(GetValue("dsp.sample_rate"), 96000);
    EXPECT_EQ(GetValue("dsp.max_block_size"), 64);
    EXPECT_EQ(GetValue("dsp.connected_inputs_count"), connections.GetConnectedInputsCount()->GetValue());
    EXPECT_EQ(Find<IConstCaptureParam>("dsp.connected_inputs_count")->GetInfo().GetMax(),
              connections.GetProcessInfo()->GetInputs().GetCount());
    EXPECT_STREQ(Find<IConstCaptureParam>("dsp.sample_rate")->GetInfo().GetUnit(), "Hz");

    // In this direction no tick is needed. Outputs, in contrast, can only be read from the model.
    Find<ICaptureParam>("dsp.input0")->SetValue(1);
    EXPECT_EQ(host->params.GetAt(0).GetValue(), 1);
    EXPECT_EQ(Find<ICaptureParam>("dsp.output0"), nullptr);
    EXPECT_NE(Find<IConstCaptureParam>("dsp.private_output0"), nullptr);
    EXPECT_NE(Find<ICaptureCurve>("dsp.input_curve0"), nullptr);
    EXPECT_NE(Find<ICaptureSurface>("dsp.input_surface0"), nullptr);
    EXPECT_NE(Find<ICaptureCustomProperty>("dsp.input_property0"), nullptr);

    std::vector<float> left(64), right(64);
    const auto* const text = Find<IConstCaptureString>("dsp.output_string0");
    auto* const paused = Find<ICaptureParam>("dsp.output_string0.paused");
    // The text may still be null before the plug-in has published one.
    const std::string before = text->GetValue() ? text->GetValue() : "";
    // The switch knows only two values, and 0.5 becomes 1.
    paused->SetValue(0.5);
    EXPECT_EQ(paused->GetValue(), 1);
    // Renders until the plug-in has published twice, so that a new text is waiting while the
    // object is paused. The first tick must not bring it, the one after the pause must.
    while (host->publications < 2)
        host->Render(left.data(), right.data(), 64);
    timers.Tick();
    EXPECT_EQ(text->GetValue(), before);
    paused->SetValue(0);
    timers.Tick();
    EXPECT_NE(text->GetValue(), before);
}

TEST_F(PluginExposure, BuildsWhatTheSkinRefersTo) {
    CSkinModelExposure exposure;
    exposure.AddExposed("dsp.input1.paused");
    exposure.AddExposed("midi.input0.cc");
    Expose(&exposure);
    std::string ids;
    Runtime::ForEachObject(model.GetAllObjects(), [&](const char* id, const Runtime::IDynamicObject&) {
        ids += std::string(id) + ' ';
    });
    // The switch comes without its parameter, dsp.input1, but the MIDI setting brings
    // midi.last_message along.
    EXPECT_EQ(ids, "dsp.input1.paused midi.last_message midi.input0.cc ");
    EXPECT_EQ(Find<ICaptureParam>("midi.input0.cc")->GetInfo().GetDefault(), 65);

    // A format that provides nothing.
    model.Clear();
    // The model is cleared first, as its objects were built from the old connections. With empty
    // ones Expose adds none of these objects and must not fail.
    connections = {};
    Expose();
    EXPECT_EQ(model.GetAllObjects().Find("dsp.sample_rate"), nullptr);
    EXPECT_EQ(model.GetAllObjects().Find("midi.last_message"), nullptr);
}

TEST_F(PluginExposure, MIDISettings) {
    int heard[4] = {};
    System::CCall listeners[] = {System::CCall([&] { ++heard[0]; }), System::CCall([&] { ++heard[1]; }),
                                 System::CCall([&] { ++heard[2]; }), System::CCall([&] { ++heard[3]; })};
    // The last argument turns on polling, so that a setting changed directly in the plug-in is
    // noticed in a tick.
    Expose(nullptr, {&listeners[0], &listeners[1], &listeners[2], &listeners[3]}, true);
    Audio::Plugin::IMIDICCSetting& setting = connections.GetMIDIController()->GetInputCCSettings().GetAt(1);
    // The fraction is cut off, not rounded. The change makes three calls to the first three
    // listeners and none to the fourth.
    Find<ICaptureParam>("midi.input1.channel")->SetValue(5.9);
    EXPECT_EQ(setting.GetChannel(), 5);
    EXPECT_EQ(heard[0] + heard[1] + heard[2], 3);
    EXPECT_EQ(heard[3], 0);
    setting.SetMax(0.5);
    timers.Tick();
    EXPECT_EQ(GetValue("midi.input1.max"), 0.5);

    // The setting at index 1 belongs to the parameter at index 1, which lends its limit and its
    // name to the objects made for it.
    const IConstParamInfo& param = host->params.GetAt(1).GetInfo();
    const IConstParamInfo& max = Find<ICaptureParam>("midi.input1.max")->GetInfo();
    EXPECT_EQ(max.GetName(), std::string(param.GetName()) + " max");
    EXPECT_EQ(max.GetMax(), param.GetMax());
    EXPECT_NE(Find<ICaptureParam>("midi.output0.enabled"), nullptr);
    EXPECT_NE(Find<IConstCaptureParam>("midi.last_message.channel"), nullptr);
    auto* const refresh =
        Runtime::GetInterface<Core::IRefreshTime>(*model.GetAllObjects().Find("midi.last_message"));
    EXPECT_EQ(refresh->GetRefreshTime(), 50);
}

// Gives the test with threads a suite name of its own, by which a run can include or leave it out.
class PluginExposureThreads : public PluginExposure {};

// The host changes everything that skins listen to.
TEST_F(PluginExposureThreads, SkinsComeAndGoMeanwhile) {
    // Done before the threads start, as both use the host at once.
    host->Initialize();
    std::atomic<bool> done{false};
    std::thread audio([&] {
        std::vector<float> left(64), right(64);
        while (!done)
            host->Render(left.data(), right.data(), 64);
    });
    std::thread other([&] {
        auto& settings = connections.GetMIDIController()->GetInputCCSettings();
        // Switches between two settings and keeps the number within 0..127. Sample rate and
        // parameter change in every pass, so there is always something on its way to the model.
        for (int i = 0; !done; ++i) {
            settings.GetAt(i % 2).SetNumber(i % 128);
            connections.GetSampleRate()->SetValue(i);
            host->params.GetAt(1).SetValue(i % 2);
        }
    });
    // Each round builds all objects, lets them tick, writes, reads and takes them down while the
    // other threads go on. No values are compared, since they depend on timing.
    for (int i = 0; i < 30; ++i) {
        Expose();
        model.Enable(true);
        timers.Tick(3);
        Find<ICaptureParam>("midi.input0.channel")->SetValue(i % 16);
        Find<IConstCaptureString>("dsp.output_string0")->GetValue();
        model.Clear();
    }
    // Without this the threads would not end and the joins would wait forever. Both must be joined
    // before the host and the connections go away.
    done = true;
    audio.join();
    other.join();
}

} // namespace
} // namespace Brisk::AppEngine
