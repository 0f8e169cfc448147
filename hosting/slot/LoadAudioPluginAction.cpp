/*
 * Keeps a slot's plug-in and the objects that a skin names for it in step. Link finds the objects,
 * connects the listeners and then runs OnPropertyChanged, through which later values of the
 * property also pass: it loads a stored plug-in, lets go of the old one, takes the new one and
 * updates name, error, bypass and editor. Unlink takes this apart in a fixed order. What the
 * plug-in tells of its parameters may come on any thread; it is gathered under lock_ and reaches
 * the surroundings on the invoker's thread, with one edit for gestures that overlap.
 */
#include "hosting/slot/LoadAudioPluginAction.h"

#include "datamodel/Edit.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "skin/model/IdList.h"

#include <algorithm>

namespace Brisk::Audio::PluginHost {

using Attributes = Containers::IConstNamedAttributes;
using Core::CAutoLock;

namespace {

constexpr const char* ObjectKind = "object";

std::string ReadText(const Attributes& attributes, const char* name, const char* defaultText = "") {
    const char* const text = attributes.GetValue(name);
    return text && *text ? text : defaultText;
}

template <class Items>
Items ReadList(const Attributes& attributes, const char* name) {
    Items items;
    AppEngine::ForEachId(attributes.GetValue(name), [&](const char* text) {
        if constexpr (std::is_same_v<typename Items::value_type, std::string>)
            items.emplace_back(text);
        else
            items.emplace_back(text, ObjectKind);
    });
    return items;
}

// "dsp.input_property3" leaves "3" and gives 3. An id that is no number after that gives -1, which
// turns mapping and routing off for the slot.
int32_t GetSlotIndex(const Attributes& attributes) {
    Core::CCharString id(attributes.GetValue("plugin_property_id"));
    id.Replace("dsp.input_property", "");
    int32_t index = -1;
    return id.ToInt(&index, 10) ? index : -1;
}

} // namespace

CLoadAudioPluginActionHolder*
CLoadAudioPluginActionFactory::CreateAction(const Attributes& attributes) const {
    // Shared from the start, since the listeners call shared_from_this and posted reports hold a
    // weak pointer.
    return new CLoadAudioPluginActionHolder(
        std::make_shared<CLoadAudioPluginAction>(surroundings_, attributes));
}

CLoadAudioPluginAction::CLoadAudioPluginAction(const CSlotSurroundings& surroundings,
                                               const Attributes& attributes)
    : surroundings_(surroundings),
      property_(ReadText(attributes, "plugin_property_id"), ObjectKind),
      sampleRate_(ReadText(attributes, "sample_rate_param_id", "dsp.sample_rate"), ObjectKind),
      maxBlockSize_(ReadText(attributes, "max_block_size_param_id", "dsp.max_block_size"), ObjectKind),
      connectedInputs_("dsp.connected_inputs_count", ObjectKind),
      connectedOutputs_("dsp.connected_outputs_count", ObjectKind),
      inputBuses_("dsp.input_busses_count", ObjectKind),
      outputBuses_("dsp.output_busses_count", ObjectKind),
      alive_("alive", ObjectKind),
      skinWindow_("briskUI.widget", ObjectKind),
      name_(ReadText(attributes, "plugin_name_string_id"), ObjectKind),
      customName_(ReadText(attributes, "plugin_custom_name_string_id"), ObjectKind),
      error_(ReadText(attributes, "plugin_error_param_id"), ObjectKind),
      loaded_(ReadText(attributes, "plugin_loaded_param_id"), ObjectKind),
      bypass_(ReadText(attributes, "plugin_bypass_param_id"), ObjectKind),
      showEditor_(ReadText(attributes, "plugin_show_editor_param_id"), ObjectKind),
      editorX_(ReadText(attributes, "plugin_editor_h_position_param_id"), ObjectKind),
      editorY_(ReadText(attributes, "plugin_editor_v_position_param_id"), ObjectKind),
      undoSwitch_(ReadText(attributes, "track_plugin_undo_param_id"), ObjectKind),
      vstFolder_(ReadText(attributes, "vst_path_string_id"), ObjectKind),
      mappingProperty_(ReadText(attributes, "param_mapping_property_id"), ObjectKind),
      routingProperty_(ReadText(attributes, "midi_routing_property_id"), ObjectKind),
      message_(ReadText(attributes, "message_string_id"), ObjectKind),
      controls_(ReadList<decltype(controls_)>(attributes, "mapping_parameters_ids")),
      controlNames_(ReadList<decltype(controlNames_)>(attributes, "mapping_parameters_names_strings_ids")),
      controlSwitches_(ReadList<decltype(controlSwitches_)>(attributes, "mapping_enabled_param_ids")),
      displayPrefix_(ReadText(attributes, "display_prefix")),
      genericSkin_(ReadText(attributes, "generic_editor_skin_path")),
      inputPorts_(ReadList<std::vector<std::string>>(attributes, "midi_input_ports")),
      outputPorts_(ReadList<std::vector<std::string>>(attributes, "midi_output_ports")),
      slotIndex_(GetSlotIndex(attributes)) {}

CLoadAudioPluginAction::~CLoadAudioPluginAction() { CLoadAudioPluginAction::Unlink(); }

void CLoadAudioPluginAction::Leave() {
    // Unlink comes first, as its steps may still use the surroundings; emptied pointers are then
    // skipped where commands and captures are run.
    Unlink();
    surroundings_ = {};
}

template <class Call>
void CLoadAudioPluginAction::ForEachObject(Call call) {
    // The objects differ in type, so the call is a generic one, applied to each by a fold. An
    // object left out of these lists would be neither linked nor unlinked.
    const auto callEach = [&](auto&... objects) { (call(objects), ...); };
    callEach(property_, sampleRate_, maxBlockSize_, connectedInputs_, connectedOutputs_, inputBuses_,
             outputBuses_, alive_, skinWindow_, name_, customName_, error_, loaded_, bypass_, showEditor_,
             editorX_, editorY_, undoSwitch_, vstFolder_, mappingProperty_, routingProperty_, message_);
    const auto callAll = [&](auto&... lists) { (std::for_each(lists.begin(), lists.end(), call), ...); };
    callAll(controls_, controlNames_, controlSwitches_);
}

bool CLoadAudioPluginAction::Link(AppEngine::IAppModelConnect& model) {
    Unlink();
    invoker_ = &model.GetThreadInvoker();
    // Before Listen, which passes over objects that were not found.
    ForEachObject([&](auto& object) { object.Link(model, GetMessageLog()); });
    Listen(true);
    OnTrackUndoChanged();
    OnPropertyChanged();
    RebuildMappedParameters();
    return property_ && sampleRate_ && alive_;
}

void CLoadAudioPluginAction::Unlink() {
    // First, so that nothing below comes back through a listener.
    Listen(false);
    menu_.reset();
    if (dialog_) dialog_->Destroy();
    // It still writes to its string.
    renameDialog_.reset();
    ForEachObject([](auto& object) { object.Unlink(); });
    CloseEditorWindow();
    ReleasePlugin();
    // Ends the watch of a LoadStoredPlugin that is still running further up the stack.
    value_.Renew();
    // Last, since plug-in callbacks use it without a check until ReleasePlugin has cleared their
    // listeners.
    invoker_ = nullptr;
}

void CLoadAudioPluginAction::Listen(bool listen) {
    const auto follow = [=](Core::IEventProvider& event, CListener& listener) {
        listen ? event.Connect(listener) : event.DisconnectAll(&listener);
    };
    const auto followValue = [&](auto& object, CListener& listener) {
        if (object) follow(object->GetValueChangedEvent(), listener);
    };
    followValue(property_, propertyListener_);
    followValue(mappingProperty_, mappingListener_);
    followValue(customName_, nameListener_);
    followValue(alive_, aliveListener_);
    followValue(undoSwitch_, undoSwitchListener_);
    followValue(bypass_, bypassListener_);
    followValue(showEditor_, showEditorListener_);
    followValue(editorX_, editorPositionListener_);
    followValue(editorY_, editorPositionListener_);
    if (skinWindow_) follow(skinWindow_->GetWindowChangedEvent(), skinWindowListener_);
}

const IAudioPluginPropertyValue* CLoadAudioPluginAction::GetSlotValue() const {
    return property_ ? Runtime::GetInterface<IAudioPluginPropertyValue>(property_->GetValue()) : nullptr;
}

GUI::NativeHandle CLoadAudioPluginAction::GetSkinWindow() const {
    return skinWindow_ ? skinWindow_->GetNativeWindow() : nullptr;
}

std::string CLoadAudioPluginAction::GetCustomName() const {
    const char* const name = customName_ ? customName_->GetValue() : nullptr;
    return name ? name : "";
}

DSP::CAudioInitConfig CLoadAudioPluginAction::GetAudioInitConfig() const {
    const auto read = [](const CConstParam& param, int32_t missing) {
        return param ? DataModel::TWrappedValue<int32_t>::Write(param->GetValue()) : missing;
    };
    DSP::CAudioInitConfig config;
    if (sampleRate_) config.sampleRate = sampleRate_->GetValue();
    config.maxBlockSize = read(maxBlockSize_, config.maxBlockSize);
    config.inputsCount = read(connectedInputs_, config.inputsCount);
    config.outputsCount = read(connectedOutputs_, config.outputsCount);
    config.inputBussesCount = read(inputBuses_, config.inputBussesCount);
    config.outputBussesCount = read(outputBuses_, config.outputBussesCount);
    return config;
}

// The plug-in and its names

// A value that comes from a state does not have its plug-in yet, nor the surroundings that it needs.
void CLoadAudioPluginAction::LoadStoredPlugin() {
    const IAudioPluginPropertyValue* const stored = GetSlotValue();
    // Also ends the recursion: SetValue below runs OnPropertyChanged, which comes back here and
    // now finds the plug-in.
    if (!stored || stored->GetPlugin()) return;
    const std::unique_ptr<IValue> value(stored->Clone());
    ConnectValue(*value);
    // The plug-in may run messages, in which the slot gets another value.
    const Core::CLifetime::CWatch watch(value_);
    // A copy of the pointer, since Leave may empty the surroundings while the plug-in loads.
    const std::shared_ptr<System::CChosenFiles> chosenFiles = surroundings_.chosenFiles;
    const bool isLoaded =
        Runtime::GetInterface<IAudioPluginPropertyValue>(*value)->LoadStoredPlugin(chosenFiles.get());
    // The watch is over when the property got another value or the slot was unlinked; the loaded
    // copy is then dropped rather than put over the newer value.
    if (isLoaded && !watch.IsOver()) property_->SetValue(*value);
}

void CLoadAudioPluginAction::OnPropertyChanged() {
    value_.Renew();
    LoadStoredPlugin();
    const auto getPlugin = [this] {
        const IAudioPluginPropertyValue* const value = GetSlotValue();
        return CHandle(value ? value->GetPlugin() : nullptr);
    };
    // Asked before the old plug-in goes, since the steps below may close its editor.
    const bool isEditorWanted = IsEditorWanted();
    const CHandle plugin = getPlugin();
    // The call nested in LoadStoredPlugin may have taken this plug-in already. An empty slot goes
    // on, as its name and error still have to be shown.
    if (plugin && plugin == plugin_) return;
    if (plugin_) {
        // The window and the listeners go before the old plug-in does.
        if (!plugin)
            RemoveEditorWindow();
        else if (editorWindow_)
            editorWindow_->SetEditor(nullptr, nullptr, nullptr);
        ReleasePlugin();
    }
    plugin_ = plugin;
    if (plugin_) TakePlugin();
    // A value without a plug-in is an error, a slot without a value is just empty. OnNameChanged
    // makes the same distinction.
    if (error_) error_->SetValue(!plugin_ && GetSlotValue());
    if (bypass_) bypass_->SetValue(plugin_ && GetProcessor().IsBypassed());
    OnNameChanged();
    if (loaded_) loaded_->SetValue(IsLoaded());
    if (plugin_ && isEditorWanted && skinWindow_)
        OpenEditor();
    else if (plugin_ && editorWindow_)
        editorWindow_->Destroy();
    // The property may have changed once more in the messages that an editor runs.
    if (property_ && getPlugin() != plugin_) OnPropertyChanged();
}

void CLoadAudioPluginAction::TakePlugin() {
    Plugin::IAudioProcessor::IParameters& params = GetParameters();
    for (int32_t i = 0; i < params.GetCount(); ++i)
        pluginListeners_.emplace_back(params.GetAt(i), this, &CLoadAudioPluginAction::OnPluginValueChanged,
                                      &CLoadAudioPluginAction::OnPluginBeginCapture,
                                      &CLoadAudioPluginAction::OnPluginEndCapture);
    if (isLearning_) StartLearning();
    RebuildMappedParameters();
}

void CLoadAudioPluginAction::ReleasePlugin() {
    isLearning_ = false;
    StopLearning();
    ClearMappedParameters();
    genericEditor_.reset();
    // Cleared before the counters are reset below, so that no late callback raises them again, and
    // before the handle lets go of the parameters.
    pluginListeners_.clear();
    plugin_ = {};
    isReportPosted_ = false;
    const CAutoLock lock(lock_);
    // A gesture of the old plug-in that never ended would otherwise hold back each report of the
    // next one.
    gestureCount_ = 0;
    isChangePending_ = false;
}

void CLoadAudioPluginAction::OnNameChanged() {
    if (!name_) return;
    if (!plugin_) return name_->SetValue(GetSlotValue() ? "Plug-In Missing!" : "No Plug-in");
    const std::string customName = GetCustomName();
    name_->SetValue(customName.empty() ? plugin_->Get()->GetProductInfo().GetName() : customName.c_str());
    ShowEditorTitle();
}

void CLoadAudioPluginAction::OnBypassChanged() {
    // It may run messages in which the slot loses it.
    if (const CHandle plugin = plugin_) plugin->Get()->GetProcessor().SetBypass(bypass_->GetValue() != 0);
}

// Changes of the plug-in's parameters

void CLoadAudioPluginAction::OnTrackUndoChanged() {
    // Copied to an atomic, as OnPluginEndCapture reads it on any thread. Without a switch it keeps
    // its value, true at first.
    if (undoSwitch_) trackUndo_ = undoSwitch_->GetValue() != 0;
}

void CLoadAudioPluginAction::OnPluginBeginCapture() {
    const CAutoLock lock(lock_);
    // Gestures may overlap, as when two knobs are held: the count goes to 2, and only the second
    // end brings it back to 0.
    ++gestureCount_;
}

void CLoadAudioPluginAction::OnPluginValueChanged() {
    {
        const CAutoLock lock(lock_);
        // Only the first change passes until the flag is cleared: 100 changes before the next
        // report run the command once. The lock ends before the command runs, so a callback that
        // comes from it can take the lock.
        if (std::exchange(isChangePending_, true)) return;
    }
    if (!surroundings_.stateChangedCommand) return;
    if (invoker_->IsInvokerThread())
        surroundings_.stateChangedCommand->Execute();
    else
        invoker_->Post(surroundings_.stateChangedCommand, false);
}

void CLoadAudioPluginAction::OnPluginEndCapture() {
    {
        const CAutoLock lock(lock_);
        // An end may come whose begin was before the listeners were connected. The bound keeps the
        // count at 0 then, where -1 would make two overlapping gestures end one too early.
        gestureCount_ = std::max(0, gestureCount_ - 1);
        if (gestureCount_ > 0) return;
    }
    if (!trackUndo_) return;
    if (invoker_->IsInvokerThread()) return ReportPluginChange();
    // One report in the queue is enough for gestures that end before it runs.
    if (isReportPosted_.exchange(true)) return;
    // Weak, since the slot may be gone when the report runs; the locked pointer then keeps it
    // until the report is done.
    auto report = [weak = weak_from_this()] {
        if (const auto slot = weak.lock()) slot->ReportPluginChange();
    };
    invoker_->Post(new DataModel::TCall(std::move(report)), true);
}

void CLoadAudioPluginAction::ReportPluginChange() {
    // Cleared first, so that a gesture that ends from here on can post a report of its own.
    isReportPosted_ = false;
    if (!trackUndo_) return;
    {
        const CAutoLock lock(lock_);
        const bool isPending = std::exchange(isChangePending_, false);
        // A gesture without a changed value leaves no edit.
        if (!isPending || gestureCount_ > 0) return;
    }
    // The lock is released by now, as the command and the capture may lead back to the plug-in.
    RunEdit([this] {
        if (surroundings_.stateChangedCommand) surroundings_.stateChangedCommand->Execute();
    });
}

} // namespace Brisk::Audio::PluginHost
