#pragma once

#include "core/system/ThreadInvokerSerializer.h"
#include "separation/action/SeparateAction.h"
#include "skin/model/PluginExposure.h"
#include "skin/model/SkinModelFactory.h"
#include "tests/core/system/Fakes.h"
#include "tests/support/TemporaryFolder.h"

#include <chrono>
#include <string>
#include <thread>
#include <vector>

namespace Morra {

// A skin without a window: it separates when its "separate" becomes 1. The test's thread is that of its
// model, whose timers tick when the test says so. It is the only one of its plug-in's instance unless that is
// given.
class CTestSkin {
public:
    using IParam = Brisk::DataModel::Objects::ICaptureParam;
    using IString = Brisk::DataModel::Objects::ICaptureString;
    using IProperty = Brisk::DataModel::Objects::ICaptureCustomProperty;

    // What stands in for a filter.
    static constexpr const char* Filter = R"(
        <PROPERTY id="dsp.output_property0"/>
        <PROPERTY id="dsp.output_property1"/>
        <PROPERTY id="dsp.input_property0"/>
        <PARAM id="dsp.input1" max="1" default="1"/>)";
    static constexpr const char* Content = R"(
        <PARAM id="separate" max="1"/>
        <PARAM id="cancelled" max="1"/>
        <PARAM id="progress_value" max="100"/>
        <PARAM id="plugin_state" type="integer" max="4"/>
        <PARAM id="acquired_data_available" max="1"/>
        <PARAM id="preferences_pane.display" max="1"/>
        <PARAM id="high_quality" max="1"/>
        <PARAM id="reverb" max="1"/>
        <PARAM id="consonants" max="1"/>
        <PARAM id="low_pitch" min="-48" max="48"/>
        <PARAM id="high_pitch" min="-48" max="48" default="12"/>
        <PARAM id="avad_preanalysis" max="1"/>
        <STRING id="global.userName" default="me"/>
        <STRING id="global.APIKey" default="open-sesame"/>
        <STRING id="message"/>
        <ACTION id="run" type="Morra_SEPARATE_ACTION"/>
        <ACTION_TRIGGER event_id="separate.value_changed" condition_formula="separate" action_id="run"/>)";

    explicit CTestSkin(const std::string& content = std::string(Filter) + Content,
                       const Brisk::Audio::Plugin::CGUIConnections* plugin = nullptr,
                       CSeparateActionFactory* instance = nullptr) {
        const TemporaryFolder folder;
        const std::string file = (folder.path / "model.xml").string();
        TemporaryFolder::Write(file, "<MODEL>" + content + "</MODEL>");
        Brisk::AppEngine::CSkinParser parser(&log);
        Brisk::AppEngine::CSkinModelFactory factory(&log, &parser, &model);
        if (instance) {
            factory.RegisterCustomActionFactory(CSeparateActionFactory::ActionType, instance, false);
        } else {
            RegisterSeparateAction(factory);
        }
        if (plugin && factory.PreParse(file.c_str()))
            ExposePluginModel(*plugin, model, &factory.GetExposure(), {}, false);
        factory.Parse(file.c_str(), true);
        if (auto* const message = Find<IString>("message"))
            message->GetValueChangedEvent().Connect(messageListener_);
        posted_.Register();
    }
    ~CTestSkin() {
        // Something may still be posted that now goes to nobody.
        model.Clear();
        Tick();
        posted_.Unregister();
    }

    template <class I>
    I* Find(const char* id) {
        return Brisk::AppEngine::ISkinDynamicObjectsDictionary::GetTypedObject<I>(model.GetAllObjects(), id,
                                                                                  false);
    }
    double Get(const char* id) { return Find<IParam>(id)->GetValue(); }
    void Set(const char* id, double value) { Find<IParam>(id)->SetValue(value); }
    void SetProperty(const char* id, const CAudioDataPropertyValue& value) {
        Find<IProperty>(id)->SetValue(value);
    }
    // As the filter publishes it.
    void SetRecording(const std::vector<float>& samples, uint32_t channels = 2) {
        CAudioDataPropertyValue audio(false);
        audio.sampleRate = 44100;
        audio.channelCount = channels;
        SetProperty("dsp.output_property1", audio);
        audio.EditSamples() = samples;
        SetProperty("dsp.output_property0", audio);
    }

    void Tick() { timers.Tick(); }
    // Lets things happen until the condition holds.
    template <class Condition>
    void WaitUntil(Condition condition) {
        for (Tick(); !condition(); Tick())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // A whole run; the state that it leads to.
    int Separate() {
        messages.clear();
        Set("separate", 1);
        return WaitForEnd();
    }
    int WaitForEnd() {
        WaitUntil([this] { return Get("separate") == 0; });
        return static_cast<int>(Get("plugin_state"));
    }

    Brisk::System::CManualTimers timers;
    Brisk::CoreUtilities::CMemMessageLog log;
    // What the user could read, each text once.
    std::vector<std::string> messages;

private:
    Brisk::System::CManualInvoker thread_;
    Brisk::System::CThreadInvokerSerializer posted_{&thread_, &timers, 10};
    Brisk::System::CCall messageListener_{[this] {
        const std::string message = Find<IString>("message")->GetValue();
        if (!message.empty() && (messages.empty() || message != messages.back())) messages.push_back(message);
    }};

public:
    Brisk::AppEngine::CSkinModel model{&timers, &posted_, &log};
};

} // namespace Morra
