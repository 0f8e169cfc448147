/*
 * Captures all that a plug-in instance saves and writes it as a document, even while another
 * thread changes many values at once. A CSnapshot takes the state when it is built, and Write may
 * follow later. A CStateChange object spans such a change: its constructor leaves the snapshot
 * from before the change in stateBefore_, which GetSnapshot hands out until the last such object
 * is gone. snapshotLock_ guards this exchange, and lastStateChange_ tells whether a snapshot taken
 * without the lock is still current.
 */
#include "audio/plugin/StateSnapshot.h"

#include "audio/SongContent.h"
#include "audio/plugin/PresetsManager.h"
#include "core/serialization/ContainerSerializer.h"

namespace Brisk::Audio::Plugin {

using Core::CAutoLock;
using Serialization::IWriteDataStream;

namespace {

template <class T>
using Item = DSP::TItemReference<Core::IRefCountItem<T>>;

bool WriteInput(IWriteDataStream& stream, const char* name, double value) {
    return stream.WriteDouble(name, value);
}
bool WriteInput(IWriteDataStream& stream, const char* name, const Item<const char*>& item) {
    return stream.WriteString(name, item->Get());
}
// Curves, surfaces and custom properties are stored with their class. Readers leave an input as it is that is
// stored without a value.
template <class I>
bool WriteInput(IWriteDataStream& stream, const char* name, const Item<const I&>& item) {
    return stream.WriteObject(name, Serialization::CTypeSerializer(item ? &item->Get() : nullptr));
}

// The length of the list, for readers to tell that there is one, and then the items by index.
template <class Values>
class TValuesSerializer : public virtual Serialization::ISerialize {
public:
    TValuesSerializer(const Values& values, const char* name) : values_(values), name_(name) {}

    bool Serialize(IWriteDataStream& stream) const override {
        if (values_.empty()) return true;
        Serialization::CItemNames names(name_);
        bool ok = stream.WriteInt("count", static_cast<int32_t>(values_.size()));
        int32_t index = 0;
        // The write stands before "&& ok", so one item that fails neither keeps the later ones
        // from being written nor shifts their index.
        for (const auto& value : values_)
            ok = WriteInput(stream, names.Item(index++), value) && ok;
        return ok;
    }

private:
    const Values& values_;
    const char* name_;
};

template <class Inputs, class Items>
void TakeItems(const Inputs& inputs, Items& items) {
    for (int32_t i = 0; i < inputs.GetCount(); ++i)
        items.push_back(inputs.GetAt(i).GetItem());
}

} // namespace

// change_ is declared first and so is read before the rest is captured. A change that ends during
// the capture then leaves the snapshot with an outdated number, by which it is rejected; read
// last, the number would make a mixed state look current.
CAudioPluginInternalsBase::CSnapshot::CSnapshot(const CAudioPluginInternalsBase& plugin)
    : change_(plugin.lastStateChange_), presetFile_(plugin.presets_->GetCurrentPresetFile()) {
    const std::unique_ptr<char[]> presetName(plugin.presets_->GetCurrentPresetName());
    start_.WriteInt("version", StateVersion);
    start_.WriteString("progName", presetName.get());
    isComplete_ &= WriteCCSettings("MIDIInputDefault", "MIDIInputSettings", plugin.midiInputDefault_,
                                   plugin.midiController_.GetInputCCSettings());
    isComplete_ &= WriteCCSettings("MIDIOutputDefault", "MIDIOutputSettings", plugin.midiOutputDefault_,
                                   plugin.midiController_.GetOutputCCSettings());
    if (const IInputParams* const params = plugin.GetHostInputParams()) {
        hasParams_ = true;
        for (int32_t i = 0; i < params->GetCount(); ++i)
            params_.push_back(params->GetAt(i).GetValue());
    }
    TakeItems(plugin.inputs_.strings, strings_);
    TakeItems(plugin.inputs_.curves, curves_);
    TakeItems(plugin.inputs_.surfaces, surfaces_);
    TakeItems(plugin.inputs_.customProperties, customProperties_);
    // This state is serialized into memory right here, so processingLock_ is held only for that
    // and not while Write sends the document to its stream.
    if (const auto* const state = plugin.GetInternalState()) {
        CAutoLock lock(plugin.processingLock_);
        isComplete_ &= end_.WriteObject("internalDSPState", *state);
    }
    if (plugin.model_) isComplete_ &= end_.WriteObject("model", *plugin.model_);
    if (plugin.gui_) isComplete_ &= end_.WriteObject("GUI", *plugin.gui_);
}

template <class Settings>
bool CAudioPluginInternalsBase::CSnapshot::WriteCCSettings(const char* defaultName, const char* settingsName,
                                                           const BoolValue& isDefault,
                                                           const Settings& settings) {
    // While the default is in use only the flag is stored; leaving out the settings counts as
    // success.
    const bool followsDefault = isDefault.GetValue();
    start_.WriteBool(defaultName, followsDefault);
    return followsDefault || start_.WriteObject(settingsName, Serialization::TVectorSerializer(
                                                                  settings.GetItems(), CCSettingName));
}

bool CAudioPluginInternalsBase::CSnapshot::Write(IWriteDataStream& stream, EStateUse use) const {
    // Works on a copy of the references, as the snapshot is const and may be shared. An item with
    // song content is set to null in the copy rather than removed, so the items after it keep
    // their indices.
    auto customProperties = customProperties_;
    for (auto& item : customProperties)
        if (use == EStateUse::DefaultPreset && Runtime::GetInterface<DSP::ISongContent>(item->Get()))
            item = nullptr;
    const auto write = [&](const char* name, const auto& values, const char* itemName) {
        return stream.WriteObject(name, TValuesSerializer(values, itemName));
    };
    bool ok = start_.WriteTo(stream);
    if (hasParams_) ok &= write("inputParams", params_, "p");
    ok &= write("inputStrings", strings_, "s");
    ok &= write("inputCurves", curves_, "obj");
    ok &= write("inputSurfaces", surfaces_, "obj");
    ok &= write("inputCustomProperties", customProperties, "obj");
    // end_ is written first in this condition, so an earlier failure does not cut off the
    // document. isComplete_ adds what already failed in the constructor.
    return end_.WriteTo(stream) && isComplete_ && ok;
}

// Nothing is locked while a snapshot is taken, so another thread may have begun to change the state
// meanwhile. That thread has taken one before it did.
std::shared_ptr<const CAudioPluginInternalsBase::CSnapshot> CAudioPluginInternalsBase::GetSnapshot() const {
    // Repeats until no change has ended during the capture. For example, a snapshot starts at
    // number 7 and a change that begins and ends meanwhile makes it 8: the snapshot is dropped and
    // taken again. If that change is still under way, its stateBefore_ is returned instead.
    for (;;) {
        {
            CAutoLock lock(snapshotLock_);
            if (stateBefore_) return stateBefore_;
        }
        auto snapshot = std::make_shared<const CSnapshot>(*this);
        CAutoLock lock(snapshotLock_);
        if (stateBefore_) return stateBefore_;
        if (snapshot->GetChange() == lastStateChange_) return snapshot;
    }
}

CAudioPluginInternalsBase::CStateChange::CStateChange(CAudioPluginInternalsBase& plugin) : plugin_(plugin) {
    for (;;) {
        auto snapshot = plugin.GetSnapshot();
        CAutoLock lock(plugin.snapshotLock_);
        // GetSnapshot has released the lock by now, so the number is checked again under the lock
        // that also sets stateBefore_. If another change is under way, its older snapshot stays
        // and this object only joins the count.
        if (!plugin.stateBefore_ && snapshot->GetChange() != plugin.lastStateChange_) continue;
        if (!plugin.stateBefore_) plugin.stateBefore_ = std::move(snapshot);
        ++plugin.stateChangesUnderWay_;
        return;
    }
}

CAudioPluginInternalsBase::CStateChange::~CStateChange() {
    // It goes after the lock.
    std::shared_ptr<const CSnapshot> before;
    {
        CAutoLock lock(plugin_.snapshotLock_);
        // Overlapping changes end as one. With two under way, the first to finish lowers the count
        // to 1 and returns; the last raises the number once and clears stateBefore_ under the same
        // lock, so GetSnapshot sees both or neither.
        if (--plugin_.stateChangesUnderWay_ > 0) return;
        ++plugin_.lastStateChange_;
        before.swap(plugin_.stateBefore_);
    }
    // Not earlier, for the host may save at once. Whoever did so meanwhile has what was there before.
    plugin_.NotifyStateChanged();
    plugin_.TellHost();
}

} // namespace Brisk::Audio::Plugin
