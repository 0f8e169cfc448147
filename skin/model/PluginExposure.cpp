/*
 * Puts the values of a plug-in into a skin model under fixed ids such as dsp.input0. For each
 * value the exposure is asked for flags, and nothing is made for one that nobody wants. The skin
 * gets proxies that run on the model's timer; constants and MIDI settings first go through a
 * wrapper that turns a getter into a parameter and can be notified from other threads. All that is
 * created is handed to the model, sources before the proxies that read them and proxies before
 * their listeners, and this order has to be kept.
 */
#include "skin/model/PluginExposure.h"

#include "audio/plugin/MIDIController.h"
#include "core/CallbackHelper.h"
#include "datamodel/EnumToText.h"
#include "datamodel/wrappers/CaptureObjectTimerProxy.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "datamodel/wrappers/ParamTimerProxy.h"

#include <string>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using namespace Audio::Plugin;
using Audio::DSP::IIOConfiguration;
using DataModel::TCaptureValueWrapper;
using DataModel::TConstCaptureValueWrapper;
using System::CMTEventProvider;

namespace {

using FlagsQuery = uint32_t (ISkinModelExposure::*)(const char*) const;

// What kinds of value differ in: the proxies and the question to the exposure.
template <class T, class InfoI>
struct TExposedKind {
    using ConstProxy = DataModel::TConstCaptureObjectTimerProxy<T, InfoI>;
    using Proxy = DataModel::TCaptureObjectTimerProxy<T, InfoI>;
};
// Parameters have proxy classes of their own. They are also the ones on which SetPolling is
// called, so code for all kinds must check for this one first.
template <>
struct TExposedKind<double, IConstParamInfo> {
    using ConstProxy = CConstCaptureParamTimerProxy;
    using Proxy = CCaptureParamTimerProxy;
};

// Null for a kind without a specialization. Add one before exposing a new kind, as GetFlags calls
// through this pointer.
template <class InfoI>
constexpr FlagsQuery GetFlagsOf = nullptr;
template <>
constexpr FlagsQuery GetFlagsOf<IConstParamInfo> = &ISkinModelExposure::GetParamFlags;
template <>
constexpr FlagsQuery GetFlagsOf<IConstStringInfo> = &ISkinModelExposure::GetStringFlags;
template <>
constexpr FlagsQuery GetFlagsOf<IConstCurveInfo> = &ISkinModelExposure::GetCurveFlags;
template <>
constexpr FlagsQuery GetFlagsOf<IConstSurfaceInfo> = &ISkinModelExposure::GetSurfaceFlags;
template <>
constexpr FlagsQuery GetFlagsOf<IConstCustomPropertyInfo> = &ISkinModelExposure::GetCustomPropertyFlags;

// The default is 0 unless given, so a range that does not contain 0 needs one of its own, as the
// last message's channel does with 1 to 16 and a default of 1.
void Describe(CParamInfo& info, const std::string& name, EParamType type, double min, double max,
              double defaultValue = 0) {
    info.SetName(name.c_str());
    info.SetMin(min);
    info.SetMax(max);
    info.SetType(type);
    info.SetDefault(defaultValue);
}

// The adapter lets the model destroy an object of whatever type. After this call nobody else may
// delete it.
template <class T>
void DestroyWith(ISkinModel& model, T* object) {
    model.AddToDestroyList(new CoreUtilities::TDestroyAdapter<T>(object));
}

// Lives for a single call of ExposePluginModel. Objects that it creates stay with the model much
// longer and must not refer back to it or to its members.
class CPluginExposer {
public:
    CPluginExposer(ISkinModel& model, const ISkinModelExposure* exposure, const CPluginListeners& listeners,
                   bool pollValues)
        : model_(model), exposure_(exposure), listeners_(listeners), pollValues_(pollValues) {}

    // A value that only the plug-in changes.
    template <class T>
    void ExposeConstant(const char* name, const Core::TIConstValue<T>* value, const char* label,
                        const char* unit, double max) {
        // A value that the plug-in does not have is null and is treated like one that nobody asked
        // for.
        const uint32_t flags = value ? GetFlags<IConstParamInfo>(name) : 0;
        if (!flags) return;
        // The host's thread notifies while proxies come and go on this one.
        using Wrapper = TConstCaptureValueWrapper<const Core::TIConstValue<T>, T, CMTEventProvider>;
        auto* const wrapper =
            new Wrapper(value, &Core::TIConstValue<T>::GetValue, &value->GetValueChangedEvent());
        // Integral values such as the channel counts become Integer parameters, others Real. The
        // range starts at 0 for all of them.
        Describe(wrapper->GetInfo(), label, std::is_integral_v<T> ? EParamType::Integer : EParamType::Real, 0,
                 max);
        wrapper->GetInfo().SetUnit(unit);
        // The wrapper is the source of the proxy made next, so the model must have it first and
        // keep it for as long as the proxy. The skin does not find the wrapper itself under the
        // name, but the proxy.
        model_.AddDisconnect(wrapper, 1);
        AddConstParamProxy(name, *wrapper, flags);
    }

    // Null or empty vectors give nothing.
    template <class T, class InfoI, template <class, class> class Source>
    void ExposeInputs(const char* prefix, Containers::IVector<Source<T, InfoI>>* sources) {
        using Proxy = typename TExposedKind<T, InfoI>::Proxy;
        // T and InfoI are deduced from the elements of the vector. They choose the proxy class
        // and, through GetFlagsOf, the question to the exposure, so callers give nothing but a
        // prefix.
        ExposeAll<DataModel::TICaptureObject<T, InfoI>, Proxy, InfoI>(
            prefix, sources, [&](Proxy& proxy, const InfoI& info) {
                Listen(proxy, listeners_.inputs);
                // A change of a two-state parameter reaches the inputs listener alone. Curves,
                // strings and the other kinds are never two-state, so both listeners hear of them.
                if (!IsTwoState(info)) Listen(proxy, listeners_.filteredInputs);
            });
    }
    template <class T, class InfoI, template <class, class> class Source>
    void ExposeOutputs(const char* prefix, const Containers::IConstVector<Source<T, InfoI>>* sources) {
        using Proxy = typename TExposedKind<T, InfoI>::ConstProxy;
        // The skin gets the read-only interface, and no listener is attached, as nothing can be
        // changed from its side.
        ExposeAll<DataModel::TIConstCaptureObject<T, InfoI>, Proxy, InfoI>(prefix, sources,
                                                                           [](Proxy&, const InfoI&) {});
    }

    void ExposeLastMessage(const IConstMIDICCMessage& message) {
        auto* const proxy = new CConstMIDICCMessageTimerProxy(message, *model_.GetTimerProvider());
        model_.AddDisconnect(proxy, 1);
        // Always there, so that the skin can set how often to look.
        model_.GetAllObjects().Add(
            "midi.last_message",
            new CNamedObject({CNamedObject::MakeInterface(static_cast<Core::IRefreshTime*>(proxy))}), 1);
        // The fields read the proxy and not the message itself, so one timer proxy serves both.
        // They therefore change when the proxy takes over a new message, and need no proxies of
        // their own.
        ExposeField("midi.last_message.channel", *proxy, &IConstMIDICCMessage::GetChannel, "Channel", 1, 16,
                    1);
        ExposeField("midi.last_message.cc", *proxy, &IConstMIDICCMessage::GetNumber, "CC", 0, 127, 0);
    }

    // `params` are those that the settings bind, by the same index.
    template <class Params>
    void ExposeSettings(const char* prefix, IMIDICCSettings& settings, const Params* params,
                        Core::ICommand* listener) {
        // Stops at the shorter of the two lists: with 8 settings and 5 parameters, midi.input0 to
        // midi.input4 are exposed. Null parameters give nothing.
        for (int32_t i = 0; params && i < settings.GetCount() && i < params->GetCount(); ++i)
            ExposeSetting(prefix + std::to_string(i), settings.GetAt(i), params->GetAt(i).GetInfo(),
                          listener);
    }

private:
    template <class InfoI>
    uint32_t GetFlags(const std::string& name) const {
        // Without an exposure nothing is asked, and every value gets the same default flags.
        return exposure_ ? (exposure_->*GetFlagsOf<InfoI>)(name.c_str()) : DefaultExposure;
    }

    // The overload for parameters is the closer match for their info. Infos of other kinds fall to
    // the general one below.
    static bool IsTwoState(const IConstParamInfo& info) { return info.GetType() == EParamType::TwoState; }
    static bool IsTwoState(const DataModel::IConstObjectInfo&) { return false; }

    // Belongs after the proxy, so that it goes first.
    template <class Proxy>
    void Listen(const Proxy& proxy, Core::ICommand* listener) {
        // A null listener is allowed and means that nobody wants to hear of the changes.
        if (listener)
            DestroyWith(model_, new CoreUtilities::CCallbackHelper(&proxy.GetValueChangedEvent(), listener));
    }

    // I is the interface that the skin gets.
    template <class I, class Proxy, class InfoI, class Sources, class OnAdded>
    void ExposeAll(const char* prefix, Sources* sources, OnAdded onAdded) {
        for (int32_t i = 0; sources && i < sources->GetCount(); ++i) {
            // With the prefix dsp.input and index 2 the value is dsp.input2 and its switch
            // dsp.input2.paused. The index is the position in the plug-in's vector, so skipped
            // values do not shift the names of later ones.
            const std::string name = prefix + std::to_string(i);
            const std::string pausedName = name + ".paused";
            const uint32_t flags = GetFlags<InfoI>(name);
            const uint32_t pausedFlags = GetFlags<IConstParamInfo>(pausedName);
            // Either name is enough to need the proxy, since the switch works on it. If just the
            // switch is wanted, the proxy is still added to the model, with flags 0.
            if (!flags && !pausedFlags) continue;

            auto& source = sources->GetAt(i);
            auto* const proxy = new Proxy(source, model_.GetTimerProvider());
            if constexpr (std::is_same_v<InfoI, IConstParamInfo>) proxy->SetPolling(pollValues_);
            model_.AddValue<I>(name.c_str(), proxy, flags, 1);
            // Called once the model has the proxy, because the callback may attach listeners,
            // which have to come after it. The const view selects the read-only info.
            onAdded(*proxy, std::as_const(source).GetInfo());
            if (!pausedFlags) continue;
            // Pauses this one proxy, not the plug-in's value. It keeps a pointer to the proxy and
            // so is added after it.
            auto* const paused = new TCaptureValueWrapper(proxy, &Proxy::IsPaused, &Proxy::SetPaused);
            Describe(paused->GetInfo(), pausedName, EParamType::Boolean, 0, 1);
            model_.AddParam(pausedName.c_str(), paused, pausedFlags, 1);
        }
    }

    void AddConstParamProxy(const char* name, const IConstCaptureParam& source, uint32_t flags) {
        auto* const proxy = new CConstCaptureParamTimerProxy(source, model_.GetTimerProvider());
        proxy->SetPolling(pollValues_);
        model_.AddConstParam(name, proxy, flags, 1);
    }

    void ExposeField(const char* name, const IConstMIDICCMessage& message,
                     int32_t (IConstMIDICCMessage::*getter)() const, const char* label, double min,
                     double max, double defaultValue) {
        const uint32_t flags = GetFlags<IConstParamInfo>(name);
        if (!flags) return;
        auto* const wrapper =
            new TConstCaptureValueWrapper(&message, getter, &message.GetValueChangedEvent());
        Describe(wrapper->GetInfo(), label, EParamType::Integer, min, max, defaultValue);
        model_.AddConstParam(name, wrapper, flags, 1);
    }

    void ExposeSetting(const std::string& name, IMIDICCSetting& setting, const IConstParamInfo& param,
                       Core::ICommand* listener) {
        // A parameter may have no name, and a std::string cannot be made from null. The labels
        // then consist of the suffix alone.
        const std::string label = param.GetName() ? param.GetName() : "";
        const auto describeNumber = [&](const char* suffix, double max, double defaultValue) {
            // The returned function is called after describeNumber has ended, so it holds copies
            // of the suffix, the limits and the label. It runs just for settings that turn out to
            // be wanted.
            return [=](CParamInfo& info) {
                Describe(info, label + suffix, EParamType::Integer, 0, max, defaultValue);
                info.SetValueToText(new CParamValueToText("%.0f", false, "{value}"), true);
            };
        };
        const auto describeValue = [&](const char* suffix) {
            return [&param, text = label + suffix](CParamInfo& info) {
                // Copies the whole info, so that the limits of a setting have the range and the
                // text format of the parameter that they apply to. The name must follow, or the
                // copy would overwrite it.
                info = param;
                info.SetName(text.c_str());
            };
        };
        const auto describeSwitch = [&](CParamInfo& info) {
            Describe(info, label + " Enabled", EParamType::Boolean, 0, 1);
            info.SetValueToText(new CEnumToText("Off;On"), true);
        };
        // Generic because the getters and setters differ in their value type, which ExposeField
        // deduces for each of them.
        const auto expose = [&](const char* suffix, auto getter, auto setter, auto describe) {
            ExposeField(name + suffix, setting, getter, setter, describe, listener);
        };
        using Setting = IMIDICCSetting;
        // For midi.input0 and a parameter called Gain, the ids run from midi.input0.channel to
        // midi.input0.enabled, with the labels Gain Channel, Gain CC, Gain min, Gain max and Gain
        // Enabled.
        expose(".channel", &Setting::GetChannel, &Setting::SetChannel, describeNumber(" Channel", 16, 0));
        expose(".cc", &Setting::GetNumber, &Setting::SetNumber, describeNumber(" CC", 127, 65));
        expose(".min", &Setting::GetMin, &Setting::SetMin, describeValue(" min"));
        expose(".max", &Setting::GetMax, &Setting::SetMax, describeValue(" max"));
        expose(".enabled", &Setting::IsMIDIEnabled, &Setting::SetMIDIEnabled, describeSwitch);
    }

    template <class V, class Describe>
    void ExposeField(const std::string& name, IMIDICCSetting& setting, V (IMIDICCSetting::*getter)() const,
                     void (IMIDICCSetting::*setter)(V), Describe describe, Core::ICommand* listener) {
        const uint32_t flags = GetFlags<IConstParamInfo>(name);
        if (!flags) return;
        // Settings notify on whatever thread changes them.
        using Wrapper = TCaptureValueWrapper<IMIDICCSetting, V, V, CMTEventProvider>;
        auto* const wrapper =
            new Wrapper(&setting, getter, setter, nullptr, nullptr, &setting.GetChangeEvent());
        // The info is filled in before the proxy is made from the wrapper, so the proxy does not
        // meet an undescribed source.
        describe(wrapper->GetInfo());
        model_.AddDisconnect(wrapper, 1);
        auto* const proxy = new CCaptureParamTimerProxy(*wrapper, model_.GetTimerProvider());
        proxy->SetPolling(pollValues_);
        model_.AddParam(name.c_str(), proxy, flags, 1);
        // Changed settings are reported to both general input listeners as well as to the listener
        // for this group, and that holds for the settings of outputs too. Null ones are passed
        // over by Listen.
        for (Core::ICommand* each : {listeners_.inputs, listeners_.filteredInputs, listener})
            Listen(*proxy, each);
    }

    ISkinModel& model_;
    // Null when nobody selects and all values are exposed with the default flags.
    const ISkinModelExposure* exposure_;
    // A reference to the caller's structure. The listeners in it are read while values are exposed
    // and not later.
    const CPluginListeners& listeners_;
    bool pollValues_;
};

void ExposeConstants(CPluginExposer& exposer, const IPluginGUIConnections& connections) {
    // For values that have no upper bound of their own.
    constexpr double MostReal = std::numeric_limits<double>::max();
    exposer.ExposeConstant("dsp.sample_rate", connections.GetSampleRate(), "Sample Rate", "Hz", MostReal);
    exposer.ExposeConstant("dsp.max_block_size", connections.GetMaxBlockSize(), "Max Block Size", "samples",
                           MostReal);

    const IIOConfiguration* const layout = connections.GetProcessInfo();
    const auto exposeCount = [&](const char* name, const Core::TIConstValue<int32_t>* count,
                                 const char* label, const auto& (IIOConfiguration::*channels)() const) {
        // With a layout, a count can reach the number of its channels or busses: two inputs give a
        // maximum of 2. Without one, the largest int32_t serves as the limit.
        const int32_t max = layout ? (layout->*channels)().GetCount() : std::numeric_limits<int32_t>::max();
        exposer.ExposeConstant(name, count, label, "", max);
    };
    exposeCount("dsp.connected_inputs_count", connections.GetConnectedInputsCount(), "Connected Audio Inputs",
                &IIOConfiguration::GetInputs);
    exposeCount("dsp.connected_outputs_count", connections.GetConnectedOutputsCount(),
                "Connected Audio Outputs", &IIOConfiguration::GetOutputs);
    exposeCount("dsp.input_busses_count", connections.GetInputBusesCount(), "Audio Input Busses",
                &IIOConfiguration::GetInputBuses);
    exposeCount("dsp.output_busses_count", connections.GetOutputBusesCount(), "Audio Output Busses",
                &IIOConfiguration::GetOutputBuses);
}

} // namespace

void ExposePluginModel(const IPluginGUIConnections& connections, ISkinModel& model,
                       const ISkinModelExposure* exposure, const CPluginListeners& listeners,
                       bool pollValues) {
    CPluginExposer exposer(model, exposure, listeners, pollValues);
    ExposeConstants(exposer, connections);
    // Skins refer to these prefixes, followed by an index, so changing one breaks the skins that
    // use it. Null vectors are allowed throughout and add nothing.
    exposer.ExposeInputs("dsp.input", connections.GetInputParams());
    exposer.ExposeOutputs("dsp.output", connections.GetOutputParams());
    exposer.ExposeOutputs("dsp.private_output", connections.GetPrivateOutputParams());
    exposer.ExposeInputs("dsp.input_curve", connections.GetInputCurves());
    exposer.ExposeOutputs("dsp.output_curve", connections.GetOutputCurves());
    exposer.ExposeInputs("dsp.input_string", connections.GetInputStrings());
    exposer.ExposeOutputs("dsp.output_string", connections.GetOutputStrings());
    exposer.ExposeInputs("dsp.input_surface", connections.GetInputSurfaces());
    exposer.ExposeOutputs("dsp.output_surface", connections.GetOutputSurfaces());
    exposer.ExposeInputs("dsp.input_property", connections.GetInputCustomProperties());
    exposer.ExposeOutputs("dsp.output_property", connections.GetOutputCustomProperties());

    IMIDIController* const midi = connections.GetMIDIController();
    // A plug-in without MIDI ends here, so whatever does not depend on the controller has to be
    // exposed above.
    if (!midi) return;
    exposer.ExposeLastMessage(midi->GetLastCCMessage());
    // Settings and parameters are paired by index, so each group must go with the parameters that
    // it controls: input settings with input parameters here, output settings with output
    // parameters below.
    exposer.ExposeSettings("midi.input", midi->GetInputCCSettings(), connections.GetInputParams(),
                           listeners.inputMIDISettings);
    exposer.ExposeSettings("midi.output", midi->GetOutputCCSettings(), connections.GetOutputParams(),
                           listeners.outputMIDISettings);
}

} // namespace Brisk::AppEngine
