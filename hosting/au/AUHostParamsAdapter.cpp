/*
 * Makes the parameters of an Audio Unit available to the host, one adapter for each entry of the
 * unit's parameter list. Values are not cached: reading and writing go straight to the unit
 * through a shared CUnitParameter, while name, range and value texts are read once on attaching.
 * Changes come back as events on the main run loop, including those made here, and OnEvent passes
 * them to the host's listeners. After detaching, the adapters remain but no longer touch the unit.
 */
#include "hosting/au/AUHostParamsAdapter.h"

#include "hosting/au/AUProperties.h"
#include "platform/macos/CFText.h"

#include <atomic>
#include <iterator>
#include <string>
#include <vector>

namespace Brisk::Audio::AUHost {

using namespace DataModel::Objects;

namespace {

struct CUnitLabel {
    const char* text;
    EParamType type;
};

// By the system's unit.
constexpr CUnitLabel UnitLabels[] = {
    {"", EParamType::Real},        {"", EParamType::Integer},   {"", EParamType::Boolean},
    {"%", EParamType::Real},       {"s", EParamType::Real},     {"Samps", EParamType::Real},
    {"Degr.", EParamType::Real},   {"", EParamType::Real},      {"Hz", EParamType::Real},
    {"Cents", EParamType::Real},   {"S-T", EParamType::Real},   {"MIDI", EParamType::Integer},
    {"MIDI", EParamType::Integer}, {"dB", EParamType::Real},    {"Gain", EParamType::Real},
    {"Degr.", EParamType::Real},   {"%", EParamType::Real},     {"Gain", EParamType::Real},
    {"L/R", EParamType::Real},     {"Mtrs", EParamType::Real},  {"Cents", EParamType::Real},
    {"8ve", EParamType::Real},     {"BPM", EParamType::Real},   {"Beats", EParamType::Real},
    {"ms", EParamType::Real},      {"Ratio", EParamType::Real},
};

// The table ends at 25, so the custom unit, 26, and unknown ones get an empty label and a real
// type.
CUnitLabel GetUnitLabel(AudioUnitParameterUnit unit) {
    return unit < std::size(UnitLabels) ? UnitLabels[unit] : CUnitLabel{"", EParamType::Real};
}

// Listen subscribes to these. OnEvent takes whatever is not a value change for the begin or end of
// a gesture, so a further type here needs a case there.
constexpr AudioUnitEventType EventTypes[] = {kAudioUnitEvent_ParameterValueChange,
                                             kAudioUnitEvent_BeginParameterChangeGesture,
                                             kAudioUnitEvent_EndParameterChangeGesture};

} // namespace

// The parameter as far as the unit is concerned.
class CAUHostParamAdapter::CUnitParameter {
public:
    void Attach(AudioUnit unit, AudioUnitParameterID id) {
        // Stored before the unit, so that a thread which finds the new unit in the atomic finds
        // its id too.
        id_ = id;
        unit_ = unit;
    }
    bool IsAttached() const { return unit_ != nullptr; }

    Float32 GetValue() const {
        Float32 value = 0;
        // The atomic is loaded once, so that the unit tested is also the unit called, even if it
        // is detached in between. Without a unit the value is 0.
        if (const AudioUnit unit = unit_) AudioUnitGetParameter(unit, id_, kAudioUnitScope_Global, 0, &value);
        return value;
    }
    void SetValue(Float32 value) const {
        if (const AudioUnit unit = unit_)
            AudioUnitSetParameter(unit, id_, kAudioUnitScope_Global, 0, value, 0);
    }

    template <class T>
    bool GetProperty(AudioUnitPropertyID property, T& value) const {
        // Properties of a single parameter are addressed with its id in place of the element.
        return GetUnitProperty(unit_, property, value, kAudioUnitScope_Global, id_);
    }

    AudioUnitEvent MakeEvent(AudioUnitEventType type) const {
        AudioUnitEvent event{};
        event.mEventType = type;
        event.mArgument.mParameter = {unit_, id_, kAudioUnitScope_Global, 0};
        return event;
    }
    // To all listeners of the unit.
    void Announce(AudioUnitEventType type) const {
        if (!IsAttached()) return;
        const AudioUnitEvent event = MakeEvent(type);
        // No sender is named, so nobody is left out: the adapter's own listener hears the event
        // too, and OnEvent reacts to it as to a change from the unit's view.
        AUEventListenerNotify(nullptr, nullptr, &event);
    }

    bool GetText(Float32 value, std::string& text) const {
        AudioUnitParameterStringFromValue question{id_, &value, nullptr};
        if (!GetProperty(kAudioUnitProperty_ParameterStringFromValue, question)) return false;
        // The string is ours to release; the temporary owner lives until ReadText has copied it.
        return ReadText(TReleased<CFStringRef>(question.outString).get(), text);
    }
    bool GetValue(const char* text, double& value) const {
        // The question holds only a bare pointer, so this owner has to outlive the call.
        const TReleased<CFStringRef> typed(MakeText(text));
        AudioUnitParameterValueFromString question{id_, typed.get(), 0};
        if (!typed || !GetProperty(kAudioUnitProperty_ParameterValueFromString, question)) return false;
        value = question.outValue;
        return true;
    }

private:
    std::atomic<AudioUnit> unit_{nullptr};
    AudioUnitParameterID id_ = 0;
};

class CAUHostParamAdapter::CAUParamInfoAdapter : public CParamInfo {
public:
    // The base class is initialized first and copies the pointer; only then is it moved into the
    // member.
    explicit CAUParamInfoAdapter(std::shared_ptr<const CUnitParameter> parameter)
        : CParamInfo(EParamType::Real, "", "", "", new CValueToText(parameter, {}), nullptr, 0, 0, 0),
          parameter_(std::move(parameter)) {}

    // A parameter that the unit does not describe keeps its empty description.
    void Read() {
        AudioUnitParameterInfo info{};
        if (!parameter_->GetProperty(kAudioUnitProperty_ParameterInfo, info)) return;
        // What comes with this flag is ours to release.
        const bool isOurs = (info.flags & kAudioUnitParameterFlag_CFNameRelease) != 0;
        // Both owners live to the end of Read, since the strings are used further down. Fields
        // that the unit leaves alone are null from the start.
        const TReleased<CFStringRef> ownedName(isOurs ? info.cfNameString : nullptr);
        const TReleased<CFStringRef> ownedUnit(isOurs ? info.unitName : nullptr);

        std::string name;
        const bool hasLongName = (info.flags & kAudioUnitParameterFlag_HasCFNameString) != 0;
        // The short name serves when there is no long one or it cannot be read. It is a fixed
        // array that may be filled to the last byte, hence the bounded length.
        if (!hasLongName || !ReadText(info.cfNameString, name))
            name.assign(info.name, strnlen(info.name, sizeof info.name));
        std::string unit = GetUnitLabel(info.unit).text;
        if (info.unit == kAudioUnitParameterUnit_CustomUnit) ReadText(info.unitName, unit);

        const EParamType type = GetUnitLabel(info.unit).type;
        SetName(name.c_str());
        SetUnit(unit.c_str());
        SetType(type);
        SetMin(info.minValue);
        SetMax(info.maxValue);
        SetDefault(info.defaultValue);
        // Only such a range has a logarithm.
        const bool isLogarithmic = (info.flags & kAudioUnitParameterFlag_DisplayLogarithmic) != 0 &&
                                   info.minValue > 0 && info.minValue < info.maxValue;
        // Type and range must be set by now, as the mapper and the values below take the range
        // from GetMin and GetMax.
        SetPositionMapper(isLogarithmic ? new CLogPositionMapper(type, GetMin(), GetMax()) : nullptr,
                          isLogarithmic);
        CValues values{{}, type, GetMin()};
        if (info.unit == kAudioUnitParameterUnit_Indexed) values.texts = ReadValueTexts();
        SetValueToText(new CValueToText(parameter_, std::move(values)), true);
    }

private:
    struct CValues {
        // From the lowest value on.
        std::vector<std::string> texts;
        EParamType type = EParamType::Real;
        double min = 0;
    };

    // The unit knows best what its values are called.
    class CValueToText : public virtual IParamValueToText {
    public:
        // Shares the parameter instead of pointing at the adapter, so a clone may outlive both
        // adapter and unit. It then finds nothing attached and formats the plain value.
        CValueToText(std::shared_ptr<const CUnitParameter> parameter, CValues values)
            : parameter_(std::move(parameter)), values_(std::move(values)) {}

        // The text is a copy made for the caller. Names from the list or the unit go first, and
        // general formatting by type is the last resort.
        void ValueToText(char*& text, double value) const override {
            std::string found;
            if (FindText(value, found))
                text = Core::CCharString(found.c_str()).CreateCopy();
            else
                FormatParamValue(text, values_.type, value);
        }
        bool TextToValue(const char* text, double& value) const override {
            // Without a unit no text is accepted, not even a plain number.
            if (!parameter_->IsAttached() || !text) return false;
            return parameter_->GetValue(text, value) || ParseParamValue(text, value, values_.type);
        }
        IParamValueToText* Clone() const override { return new CValueToText(parameter_, values_); }

    private:
        bool FindText(double value, std::string& text) const {
            if (!parameter_->IsAttached()) return false;
            // Towards 0, as units expect.
            const double index = value - values_.min;
            if (!(index > -1 && index < static_cast<double>(values_.texts.size())))
                return parameter_->GetText(static_cast<Float32>(value), text);
            // The list counts from the lowest value: with a minimum of 1, the value 2.9 has the
            // index 1.9 and gets the second text.
            text = values_.texts[static_cast<size_t>(index)];
            return true;
        }

        std::shared_ptr<const CUnitParameter> parameter_;
        CValues values_;
    };

    std::vector<std::string> ReadValueTexts() const {
        CFArrayRef array = nullptr;
        if (!parameter_->GetProperty(kAudioUnitProperty_ParameterValueStrings, array) || !array) return {};
        // The array is ours to release, while its strings belong to it and are copied before it
        // goes.
        const TReleased<CFArrayRef> owned(array);
        std::vector<std::string> texts(static_cast<size_t>(CFArrayGetCount(array)));
        // An entry without a readable text still keeps its place, or all later ones would move to
        // wrong values.
        for (size_t i = 0; i < texts.size(); ++i)
            ReadText(static_cast<CFStringRef>(CFArrayGetValueAtIndex(array, static_cast<CFIndex>(i))),
                     texts[i]);
        return texts;
    }

    std::shared_ptr<const CUnitParameter> parameter_;
};

CAUHostParamAdapter::CAUHostParamAdapter()
    : parameter_(std::make_shared<CUnitParameter>()),
      info_(std::make_unique<CAUParamInfoAdapter>(parameter_)) {}

// Disposes of the listener, which holds this address, and takes the unit away from clones that
// still share the parameter.
CAUHostParamAdapter::~CAUHostParamAdapter() { Attach(nullptr, 0); }

const IConstParamInfo& CAUHostParamAdapter::GetInfo() const { return *info_; }

void CAUHostParamAdapter::Attach(AudioUnit unit, AudioUnitParameterID id) {
    // The old listener goes before the parameter changes, and the new one comes after, because its
    // events are built from the new unit and id. With a null unit it ends there, and the last
    // description stays readable.
    if (const AUEventListenerRef listener = std::exchange(listener_, nullptr)) AUListenerDispose(listener);
    parameter_->Attach(unit, id);
    if (!unit) return;
    Listen();
    info_->Read();
}

void CAUHostParamAdapter::Listen() {
    constexpr Float32 Period = 0.05f;
    // Being on the main run loop, OnEvent is called on the main thread. The period, in seconds, is
    // both the interval between notifications and the granularity of value changes. If this fails,
    // values can still be read and set, but no events arrive.
    if (AUEventListenerCreate(&OnEvent, this, CFRunLoopGetMain(), kCFRunLoopDefaultMode, Period, Period,
                              &listener_) != noErr)
        return;
    for (const AudioUnitEventType type : EventTypes) {
        const AudioUnitEvent event = parameter_->MakeEvent(type);
        AUEventListenerAddEventType(listener_, nullptr, &event);
    }
}

void CAUHostParamAdapter::OnEvent(void* userData, void*, const AudioUnitEvent* event, UInt64,
                                  AudioUnitParameterValue) {
    auto& param = *static_cast<CAUHostParamAdapter*>(userData);
    if (event->mEventType == kAudioUnitEvent_ParameterValueChange) {
        param.valueChangedEvent_.Notify();
        return;
    }
    const bool begin = event->mEventType == kAudioUnitEvent_BeginParameterChangeGesture;
    // Stored before the listeners are told, so that they find the new state when they ask.
    // Gestures begun by BeginCapture are notified from here as well, once their announcement comes
    // round.
    param.StoreCaptured(begin);
    param.NotifyCapture(begin);
}

double CAUHostParamAdapter::GetValue() const { return parameter_->GetValue(); }

void CAUHostParamAdapter::SetValue(double value) {
    const auto newValue = static_cast<Float32>(value);
    // Compared in the unit's own precision: 0.1 as a double differs from the Float32 that the unit
    // returns, and would be sent again each time. An equal value causes no event, so listeners
    // that write back what they hear do not go in circles.
    if (newValue == parameter_->GetValue()) return;
    parameter_->SetValue(newValue);
    // Setting a parameter does not by itself tell the listeners, such as the unit's own view.
    parameter_->Announce(kAudioUnitEvent_ParameterValueChange);
}

void CAUHostParamAdapter::BeginCapture() {
    // Only a gesture that StoreCaptured accepts is announced; the host's listeners hear of it
    // through OnEvent, not from here.
    if (StoreCaptured(true)) parameter_->Announce(kAudioUnitEvent_BeginParameterChangeGesture);
}

void CAUHostParamAdapter::EndCapture() {
    if (StoreCaptured(false)) parameter_->Announce(kAudioUnitEvent_EndParameterChangeGesture);
}

CAUHostParamsAdapter::CAUHostParamsAdapter(AudioUnit unit) {
    // The order of the unit's list becomes the index of the parameters. Each adapter is attached
    // in its final place, since its listener keeps the address.
    for (const auto id : GetUnitList<AudioUnitParameterID>(unit, kAudioUnitProperty_ParameterList))
        Emplace().Attach(unit, id);
}

// Has to come before the unit is closed, as the parameters would go on calling it. Their number
// and descriptions remain, and values read as 0.
void CAUHostParamsAdapter::Detach() {
    for (int32_t i = 0; i < GetCount(); ++i)
        GetAt(i).Attach(nullptr, 0);
}

} // namespace Brisk::Audio::AUHost
