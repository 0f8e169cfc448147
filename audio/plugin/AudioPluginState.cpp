/*
 * Loads stored states into a living instance and writes out snapshots of its own. Both DeSerialize
 * methods go through LoadState, which needs the filter and hands the stream to CState::Read. There
 * a reading scope announces the change and holds back the GUI and the models, the values are read
 * under the load lock, and the stored plug-ins and the GUI follow after it, unless a newer
 * complete state has overtaken this one. The readers at the top fill the inputs one kind at a
 * time. They ask the stream whether it is incremental, because what is missing from a stream of
 * changes has to stay as it is.
 */
#include "audio/SongContent.h"
#include "audio/plugin/AudioPluginDefaultSettings.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "audio/plugin/AudioPluginInternals.h"
#include "audio/plugin/PresetsManager.h"
#include "audio/plugin/StateSnapshot.h"
#include "core/serialization/ContainerSerializer.h"

#include <optional>

// The state of an instance as a document of named values. It is the same in every format of the product, in
// preset files, on the clipboard and in the undo history, where it holds only what changed. What a complete
// document lacks gets its default.
namespace Brisk::Audio::Plugin {

using Core::CAutoLock;
using DataModel::Objects::IDynamicPropertyValue;
using Serialization::CItemNames;
using Serialization::IReadDataStream;
using Serialization::IWriteDataStream;

namespace {

// Complete documents below this version have their input lists ignored, so those inputs get their
// defaults.
constexpr int32_t FirstVersionWithInputs = 3;
constexpr int32_t FirstVersionWithInternalState = 4;
// Used by the undo state alone. Other callers of LoadState pass the file as an argument.
constexpr const char* PresetFileName = "currentPresetFilePath";

// A document without a version counts as 0 and so as older than both versions above.
int32_t GetVersion(const IReadDataStream& stream) {
    int32_t version = 0;
    stream.ReadInt("version", version);
    return version;
}

// Lists hold their length and then the items by index. The items are matched to the inputs there are; the
// length only tells that there is a list.
template <class Inputs, class Read>
bool ReadInputs(const IReadDataStream& stream, Inputs& inputs, const char* name, Read read) {
    // Without inputs of this kind, a missing list is no failure.
    if (inputs.GetCount() < 1) return true;
    int32_t count = 0;
    const bool counted = stream.ReadInt("count", count);
    CItemNames names(name);
    for (int32_t i = 0; i < inputs.GetCount(); ++i)
        read(names.Item(i), inputs.GetAt(i));
    // False only for a complete document without a length. By then the items have been visited all
    // the same, and each has had its value or its default.
    return counted || stream.IsIncremental();
}

// Sets the host's parameters, "Bypass" included, from the items named with "p".
class CInputParamsDeSerializer : public virtual Serialization::IDeSerialize {
public:
    CInputParamsDeSerializer(const CAudioPluginInternalsBase& plugin, EStateUse use)
        : plugin_(plugin), use_(use) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        int32_t next = 0;
        return ReadInputs(stream, *plugin_.GetHostInputParams(), "p", [&](const char* name, auto& param) {
            // The index is counted here because the callback gets only the parameter. The
            // increment stands in the first operand so that it runs for each parameter, also when
            // the use is Song. A skipped parameter keeps its present value; it does not go to its
            // default, even when the document is complete.
            if (plugin_.IsSongParam(next++) && use_ != EStateUse::Song) return;
            double value = param.GetInfo().GetDefault();
            // With a complete document the default set above is used when the item is missing.
            // With a stream of changes the parameter is not touched at all, not even by a capture.
            if (!stream.ReadDouble(name, value) && stream.IsIncremental()) return;
            param.BeginCapture();
            param.SetValue(value);
            param.EndCapture();
        });
    }

private:
    const CAudioPluginInternalsBase& plugin_;
    const EStateUse use_;
};

class CInputStringsDeSerializer : public virtual Serialization::IDeSerialize {
public:
    explicit CInputStringsDeSerializer(CInputStrings& strings) : strings_(strings) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        return ReadInputs(stream, strings_, "s", [&](const char* name, auto& string) {
            char* text = nullptr;
            // The text goes to the string, which is why it is not freed here.
            if (stream.ReadString(name, text))
                string.AdoptValue(text);
            else if (!stream.IsIncremental())
                string.ResetToDefault();
        });
    }

private:
    CInputStrings& strings_;
};

// Curves, surfaces and custom properties: objects that are stored with their class.
template <class I, class Inputs>
class TInputObjectsDeSerializer : public virtual Serialization::IDeSerialize {
public:
    explicit TInputObjectsDeSerializer(Inputs& inputs) : inputs_(inputs) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        return ReadInputs(stream, inputs_, "obj",
                          [&](const char* name, Input& input) { ReadInput(stream, name, input); });
    }

protected:
    using Input = std::remove_reference_t<decltype(std::declval<Inputs&>().GetAt(0))>;
    using CreationListener = typename Serialization::TRuntimeDeSerializer<I>::CreationListener;

    // Gets each new value of the input before its content is read.
    virtual CreationListener* GetCreationListener(const Input&) { return nullptr; }
    // States may come from anybody, and name any class.
    virtual bool IsValueOf(const Input&, const I&) const { return true; }
    // Asked last, when the new value is complete. On false the input keeps its present value and
    // the new one is destroyed.
    virtual bool MayReplace(const Input&, const I&) const { return true; }

private:
    // Builds the new value aside and hands it over only when it is whole and accepted, so the
    // input never shows a half-read one. It comes from one of three sources: a new object of the
    // stored class, a copy of the present value with the changes applied, or the default.
    void ReadInput(const IReadDataStream& stream, const char* name, Input& input) {
        // A stream of changes may hold no more than a part of the value.
        Serialization::CTypeDeSerializerTester tester;
        // A first pass that only finds out what is stored. The same object is read again below.
        stream.ReadObject(name, tester);
        // For example, a curve with one moved point may be stored without its class. Nothing could
        // be created from that, so the changes are read into a copy of the present curve. If a
        // class is named, the reader has what it needs to create the object and no copy is made.
        const bool onlyChanges = tester.incremental && !tester.hasType && !tester.isNull;
        std::unique_ptr<I> copy(onlyChanges ? input.CreateValue() : nullptr);

        I* value = copy.get();
        CreationListener* const listener = GetCreationListener(input);
        Serialization::TRuntimeDeSerializer<I> reader(&value, listener);
        bool read = stream.ReadObject(name, reader);
        // The reader may have put another object in place of the copy. If it did not, ownership
        // passes to `value`; if it did, `copy` still owns the old one and frees it on return.
        // Without this step the copy would be deleted twice.
        if (value == copy.get()) copy.release();
        // A value of the wrong class is treated as if nothing had been read: the default follows
        // in a complete document, and the present value stays with a stream of changes.
        if (value && !IsValueOf(input, *value)) {
            delete std::exchange(value, nullptr);
            read = false;
        }
        if (!read && !stream.IsIncremental()) {
            value = input.CreateDefaultValue();
            // The default did not come through the reader, so the listener has to be called by
            // hand to prepare it like a value that was read.
            if (listener) listener->Execute(value);
        }
        std::unique_ptr<I> owned(value);
        if (owned && MayReplace(input, *owned)) input.AdoptValue(owned.release());
    }

    Inputs& inputs_;
};

using CInputCurvesDeSerializer = TInputObjectsDeSerializer<Math::IFunction, CInputCurves>;
using CInputSurfacesDeSerializer = TInputObjectsDeSerializer<Math::IBinaryFunction, CInputSurfaces>;

// Adds to the reading of objects what custom properties need: preparation of new values, a check
// of their class, and protection of the song's content.
class CInputCustomPropertiesDeSerializer
    : public TInputObjectsDeSerializer<IDynamicPropertyValue, CInputCustomProperties> {
public:
    CInputCustomPropertiesDeSerializer(CInputCustomProperties& properties, EStateUse use,
                                       CCustomPropertyValuePostCreateCallback* callback)
        : TInputObjectsDeSerializer(properties), use_(use), callback_(callback) {}

protected:
    CreationListener* GetCreationListener(const Input& input) override {
        // One callback serves all properties, so it has to be pointed at the right one before each
        // read. This works because the properties are read strictly one after the other.
        callback_->Connect(input.GetInfo());
        return callback_;
    }
    bool IsValueOf(const Input& input, const IDynamicPropertyValue& value) const override {
        return DataModel::Objects::IsValueOf(input.GetInfo(), value);
    }
    bool MayReplace(const Input& input, const IDynamicPropertyValue& value) const override {
        using DSP::ISongContent;
        // The factory decides whether the property is for song content, not the value that it has
        // now. For such a property, Song replaces in any case, Preset only with a value that has
        // content, and DefaultPreset never. So a preset with an empty song leaves the user's song
        // alone, and so does the default that is created when the item is missing.
        if (use_ == EStateUse::Song ||
            !Runtime::GetInterface<ISongContent>(input.GetInfo().GetValueFactory()))
            return true;
        const auto* const content = Runtime::GetInterface<ISongContent>(value);
        return use_ == EStateUse::Preset && content && content->HasContent();
    }

private:
    const EStateUse use_;
    CCustomPropertyValuePostCreateCallback* callback_;
};

// An object that is told, by an empty stream, when a complete one does not have it.
void ReadOrReset(const IReadDataStream& stream, const char* name, Serialization::IDeSerialize& object) {
    if (!stream.ReadObject(name, object) && !stream.IsIncremental())
        object.DeSerialize(Serialization::CMemDataObject());
}

// The same for inputs, which see to their defaults themselves when there is a list, whatever it lacks.
void ReadInputList(const IReadDataStream& stream, const char* name, Serialization::IDeSerialize& inputs) {
    // The result of ReadObject is not used here. ReadInputs returns false for a complete list
    // without a length although it has read the items, and a reset on that account would throw
    // them away.
    Serialization::CHeldReader reader(&inputs);
    stream.ReadObject(name, reader);
    if (!reader.IsHeld() && !stream.IsIncremental()) inputs.DeSerialize(Serialization::CMemDataObject());
}

} // namespace

// One load of a state, from a document or a stream of changes. `use_` decides what may happen to
// the song and whether the host has to hear of the load.
class CAudioPluginInternalsBase::CState {
public:
    CState(CAudioPluginInternalsBase& plugin, EStateUse use) : plugin_(plugin), use_(use) {}

    void Read(const IReadDataStream& stream, const char* presetFile);

private:
    class CReadingScope;
    using BoolValue = Core::TIValue<bool>;
    using GetDefaults = void (IAudioPluginDefaultSettings::*)(IMIDICCSettings&) const;

    template <class Settings>
    void ReadCCSettings(const IReadDataStream& stream, const char* defaultName, const char* settingsName,
                        BoolValue& isDefault, Settings& settings, GetDefaults getDefaults);
    void ReadValues(const IReadDataStream& stream, const char* presetFile);
    void ReadPresetName(const IReadDataStream& stream, const char* presetFile);
    void ReadInputObjects(const IReadDataStream& stream);
    void LoadStoredPlugins();
    bool ReadInternalState(const IReadDataStream& stream);

    CAudioPluginInternalsBase& plugin_;
    const EStateUse use_;
};

// Holds back whatever would see half a state, until the last of the threads that load is done.
class CAudioPluginInternalsBase::CState::CReadingScope {
public:
    // The change begins before anything is suspended or read, so whoever saves from here on gets
    // the state from before the load.
    CReadingScope(CAudioPluginInternalsBase& plugin, bool isComplete)
        : plugin_(plugin), isComplete_(isComplete), change_(std::in_place, plugin) {
        // Counted before waiting for the load lock, so that a load at work on another thread can
        // already see that it will be replaced.
        if (isComplete_) ++plugin_.loadsWaiting_;
        if (plugin_.gui_) plugin_.gui_->SuspendModel();
        if (plugin_.model_) plugin_.model_->Enable(false);
    }
    CReadingScope(const CReadingScope&) = delete;
    CReadingScope& operator=(const CReadingScope&) = delete;
    ~CReadingScope() {
        // Whoever saves because of what now starts to run gets the new state.
        change_.reset();
        if (plugin_.model_) plugin_.model_->Enable(true);
        if (plugin_.gui_) plugin_.gui_->ResumeModel();
    }

    // Under the load lock.
    void TakeTurn() {
        if (isComplete_) {
            // The number goes up before the count goes down, so there is no moment at which an
            // older load looks current. Say the number is 4. Load A takes 5. When B arrives, the
            // count is 1 and A is outdated; when B gets the lock, the number is 6 and the count 0,
            // and A is still outdated because 6 is not 5.
            ++plugin_.lastLoad_;
            --plugin_.loadsWaiting_;
        }
        // A stream of changes takes the number of the complete state that it builds on, without
        // raising it. So it does not outdate others, but a later complete state outdates it.
        turn_ = plugin_.lastLoad_;
    }
    // Whether a complete state came after this one, or is about to.
    bool IsOutdated() const { return plugin_.lastLoad_ != turn_ || plugin_.loadsWaiting_ > 0; }

private:
    CAudioPluginInternalsBase& plugin_;
    const bool isComplete_;
    std::optional<CStateChange> change_;
    uint32_t turn_ = 0;
};

bool CAudioPluginInternalsBase::Serialize(IWriteDataStream& stream) const {
    return GetSnapshot()->Write(stream);
}

bool CAudioPluginInternalsBase::DeSerialize(const IReadDataStream& stream) {
    LoadState(stream, "", EStateUse::Preset);
    return true;
}

bool CAudioPluginInternalsBase::SaveState(IWriteDataStream& stream, EStateUse use) const {
    return !options_.saveState || (filter_ && GetSnapshot()->Write(stream, use));
}

// The result says only whether there was a filter to load into. Values that are missing or cannot
// be read are not reported.
bool CAudioPluginInternalsBase::LoadState(const IReadDataStream& stream, const char* presetFile,
                                          EStateUse use) {
    if (!filter_) return false;
    CState(*this, use).Read(stream, presetFile);
    return true;
}

bool CAudioPluginInternalsBase::CUndoState::Serialize(IWriteDataStream& stream) const {
    // The preset file and the values come from the same snapshot, so they belong together even if
    // another thread loads a preset meanwhile.
    const auto snapshot = plugin_.GetSnapshot();
    const bool ok = stream.WriteString(PresetFileName, snapshot->GetPresetFile());
    // The snapshot comes first in the expression so that it is written even when the file name
    // failed.
    return snapshot->Write(stream) && ok;
}

bool CAudioPluginInternalsBase::CUndoState::DeSerialize(const IReadDataStream& stream) {
    char* text = nullptr;
    const bool read = stream.ReadString(PresetFileName, text);
    const std::unique_ptr<char[]> file(text);
    // Encloses the change that LoadState makes itself, so that the whole is not complete before
    // the flag below is set.
    const CStateChange change(plugin_);
    // A complete state without a file name stands for no file, hence "". In a stream of changes a
    // missing name means that the file did not change, and the null pointer keeps the last one.
    const bool isLoaded = plugin_.LoadState(stream, read || stream.IsIncremental() ? file.get() : "");
    // Has to come after LoadState, which clears the flag for the use Song. This state came from
    // the history and not from the host, so the host still has to hear of it.
    plugin_.isNewsForHost_ = true;
    return isLoaded;
}

// The GUI locks itself while it opens, and may load a state from a dialog that it shows meanwhile. So it is
// never entered under the load lock. What it would get from a state that another one replaces is left out.
void CAudioPluginInternalsBase::CState::Read(const IReadDataStream& stream, const char* presetFile) {
    // Lives longer than the lock below, so the GUI and the models resume only after the load lock
    // is released.
    CReadingScope scope(plugin_, !stream.IsIncremental());
    {
        CAutoLock lock(plugin_.loadLock_);
        scope.TakeTurn();
        ReadValues(stream, presetFile);
    }
    // Asked here and again before the GUI, since loading plug-ins can take long enough for another
    // complete state to arrive in between.
    if (!scope.IsOutdated()) LoadStoredPlugins();
    if (plugin_.gui_ && !scope.IsOutdated()) ReadOrReset(stream, "GUI", *plugin_.gui_);
    // The host has what it brings.
    if (use_ == EStateUse::Song) plugin_.isNewsForHost_ = false;
}

// Everything but the GUI.
void CAudioPluginInternalsBase::CState::ReadValues(const IReadDataStream& stream, const char* presetFile) {
    CMIDIController& midi = plugin_.midiController_;
    // The output controllers are then sent anew, even if their values equal those sent before the
    // load.
    plugin_.ForgetSentCCValues();
    ReadPresetName(stream, presetFile);
    ReadCCSettings(stream, "MIDIInputDefault", "MIDIInputSettings", plugin_.midiInputDefault_,
                   midi.GetInputCCSettings(), &IAudioPluginDefaultSettings::GetInputCCSettings);
    ReadCCSettings(stream, "MIDIOutputDefault", "MIDIOutputSettings", plugin_.midiOutputDefault_,
                   midi.GetOutputCCSettings(), &IAudioPluginDefaultSettings::GetOutputCCSettings);
    // Null until the wrapper has attached its parameters. The parameters in the document are then
    // passed over.
    if (plugin_.GetHostInputParams()) {
        CInputParamsDeSerializer reader(plugin_, use_);
        ReadOrReset(stream, "inputParams", reader);
    }
    ReadInputObjects(stream);
    // This lasts only for presets. For the use Song, Read clears the flag again at its end.
    if (ReadInternalState(stream)) plugin_.isNewsForHost_ = true;
    if (plugin_.model_) ReadOrReset(stream, "model", *plugin_.model_);
}

template <class Settings>
void CAudioPluginInternalsBase::CState::ReadCCSettings(const IReadDataStream& stream, const char* defaultName,
                                                       const char* settingsName, BoolValue& isDefault,
                                                       Settings& settings, GetDefaults getDefaults) {
    bool followsDefault = isDefault.GetValue();
    stream.ReadBool(defaultName, followsDefault);
    isDefault.SetValue(followsDefault);
    // While the settings follow the user's, those stored in the document are not even looked at.
    if (followsDefault) {
        (plugin_.settings_.GetDefaultSettings().*getDefaults)(settings);
    } else {
        Serialization::TVectorDeSerializer reader(settings.GetItems(), CCSettingName);
        stream.ReadObject(settingsName, reader);
    }
}

void CAudioPluginInternalsBase::CState::ReadPresetName(const IReadDataStream& stream,
                                                       const char* presetFile) {
    char* text = nullptr;
    const bool read = stream.ReadString("progName", text);
    const std::unique_ptr<char[]> name(text);
    // In a stream of changes a missing name arrives as null, while a complete document without one
    // gets "Default".
    plugin_.presets_->SetCurrentPreset(read || stream.IsIncremental() ? name.get() : "Default", presetFile);
}

void CAudioPluginInternalsBase::CState::ReadInputObjects(const IReadDataStream& document) {
    const Serialization::CMemDataObject nothing;
    // A complete document of version 2 is read as if it were empty: no list is found, so each list
    // resets its inputs. Changes are exempt from the check, as they need not repeat the version.
    const bool hasInputs = document.IsIncremental() || GetVersion(document) >= FirstVersionWithInputs;
    const IReadDataStream& stream = hasInputs ? document : nothing;

    CInputs& inputs = plugin_.inputs_;
    const auto globalObjects = plugin_.model_ ? plugin_.model_->CreateGlobalObjects() : nullptr;
    // Holds a plain pointer to the global objects, so those are declared first and outlive it. The
    // pointer is null without a model.
    CCustomPropertyValuePostCreateCallback callback(globalObjects.get(), plugin_.GetAudioInitConfig());
    CInputStringsDeSerializer strings(inputs.strings);
    CInputCurvesDeSerializer curves(inputs.curves);
    CInputSurfacesDeSerializer surfaces(inputs.surfaces);
    CInputCustomPropertiesDeSerializer customProperties(inputs.customProperties, use_, &callback);
    ReadInputList(stream, "inputStrings", strings);
    ReadInputList(stream, "inputCurves", curves);
    ReadInputList(stream, "inputSurfaces", surfaces);
    ReadInputList(stream, "inputCustomProperties", customProperties);
}

// The filter processes with them, whether a skin shows them or not. They take long and may run messages, so
// this is not done under the load lock.
void CAudioPluginInternalsBase::CState::LoadStoredPlugins() {
    System::CChosenFiles chosenFiles(GetChosenFilesPath(plugin_.settings_.GetDataPath()));
    // Works on a clone, because the value itself may not be changed. A new value is returned only
    // if loading succeeded and made a difference; otherwise the clone is freed and null is
    // returned.
    const auto load = [&](const IDynamicPropertyValue& value) -> IDynamicPropertyValue* {
        if (!Runtime::GetInterface<IStoredPlugin>(value)) return nullptr;
        std::unique_ptr<IDynamicPropertyValue> clone(value.Clone());
        const bool isLoaded = Runtime::GetInterface<IStoredPlugin>(*clone)->LoadStoredPlugin(&chosenFiles);
        return isLoaded && !clone->IsEqual(value) ? clone.release() : nullptr;
    };
    CInputs::ForEachOf(plugin_.inputs_.customProperties, [&](auto& property) { property.Transform(load); });
}

// True only when a state was really read. A filter without one, or a complete document of version
// 3 or less, leaves everything as it is.
bool CAudioPluginInternalsBase::CState::ReadInternalState(const IReadDataStream& stream) {
    auto* const state = plugin_.GetInternalState();
    if (!state || (!stream.IsIncremental() && GetVersion(stream) < FirstVersionWithInternalState))
        return false;
    // Keeps the filter from processing while its state is replaced. The load lock is already held
    // here, which fits the order of the locks. A render call that needs this lock waits until the
    // read is over.
    CAutoLock lock(plugin_.processingLock_);
    return stream.ReadObject("internalDSPState", *state);
}

} // namespace Brisk::Audio::Plugin
