#include "plugin-gui/AudioPluginSkinGUI.h"

// How the editor and its stored state keep in step, and what happens to the model while a state is loaded.
namespace Brisk::Audio::Plugin {

using Serialization::CMemDataObject;

bool CAudioPluginSkinGUI::Serialize(Serialization::IWriteDataStream& stream) const {
    if (IsGUIThread()) CaptureSkinState();
    return stored_.Serialize(stream);
}

// Dialogs have no place in the middle of a host's call. So what needs another skin is left to the message
// loop, also on the GUI thread.
bool CAudioPluginSkinGUI::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool isGUIThread = IsGUIThread();
    if (isGUIThread) CaptureSkinState();
    stored_.DeSerialize(stream);
    if (isGUIThread && !stored_.IsSkinFileNew())
        ApplyReceivedState();
    else
        isolationWidget_.GetThreadInvoker().Post(&stateApplier_, false);
    return true;
}

void CAudioPluginSkinGUI::CaptureSkinState() const {
    auto state = std::make_shared<CMemDataObject>();
    skinWindow_.Serialize(*state);
    stored_.SetSkinState(std::move(state));
}

void CAudioPluginSkinGUI::ApplyReceivedState() {
    const Core::CLifetime::CWatch watch(dialogs_.GetPluginLife());
    const bool isSkinFileNew = stored_.IsSkinFileNew();
    changes_.FollowStoredState();
    if (watch.IsOver()) return;
    if (isSkinFileNew)
        loader_.Load();
    else
        loader_.GiveStateToSkin();
}

// A preset changes many values at once, of which the plug-in hears once.
void CAudioPluginSkinGUI::OnSkinValueChanged() {
    if (skinWindow_.GetSkinUI().IsCaptured()) changes_.SetModified();
    if (!isChangePosted_) isChangePosted_ = isolationWidget_.GetThreadInvoker().Post(&changeReporter_, false);
}

void CAudioPluginSkinGUI::ReportSkinChange() {
    isChangePosted_ = false;
    // First, for whoever is told may save on another thread.
    CaptureSkinState();
    stateChangedEvent_.Notify();
}

void CAudioPluginSkinGUI::OnPluginValueChanged() {
    skinWindow_.GetModelChangedCommand().Execute();
    skinWindow_.GetMarkChangedCommand().Execute();
}

void CAudioPluginSkinGUI::SuspendModel() {
    skinWindow_.HoldModel(true);
    if (IsGUIThread()) return DoSuspendModel();
    // The other thread has no time to wait for the GUI thread. What it changes until then is seen afterwards.
    AppEngine::CSkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    model.EnableProxies(false);
    if (!isolationWidget_.GetThreadInvoker().Post(&modelSuspender_, false)) model.EnableProxies(true);
}

void CAudioPluginSkinGUI::DoSuspendModel() {
    const Core::CCallFromOutside call;
    AppEngine::CSkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    model.Suspend();
    model.EnableProxies(true);
}

// What resumes may show a dialog, which has no place in the middle of a host's call.
void CAudioPluginSkinGUI::ResumeModel() {
    skinWindow_.HoldModel(false);
    isolationWidget_.GetThreadInvoker().Post(&modelResumer_, false);
}

// A skin that is still being loaded is enabled at its end.
void CAudioPluginSkinGUI::DoResumeModel() {
    AppEngine::CSkinModel& model = skinWindow_.GetSkinUI().GetSkinModel();
    if (skinWindow_.IsModelHeld() || !skinWindow_.IsLoaded() || model.IsEnabled()) return;
    model.Enable(true);
}

} // namespace Brisk::Audio::Plugin
