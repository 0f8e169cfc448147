/*
 * Carries value changes and edit gestures of one parameter from the plug-in to a VST2 host. A
 * change is automated only from SetValue, during a gesture that BeginCapture announced to the
 * host; the others go through plain setParameter.
 */
#include "wrappers/vst/VSTParamsAdapter.h"

#include "sdk/vst2/AudioEffect.h"

namespace BriskExt::VSTPlugin {

void CVSTParamAdapter::SetValue(double value) { Change(value, hostNotification_ && isEdited_); }

void CVSTParamAdapter::SetValueFromDSP(double value) { Change(value, false); }

// The value is stored first, so that the host's echo finds nothing to change.
void CVSTParamAdapter::Change(double value, bool automated) {
    const bool changed = StoreValue(value);
    const float normalized = GetNormalizedValue();
    if (automated)
        plugin_.setParameterAutomated(index_, normalized);
    else
        plugin_.setParameter(index_, normalized);
    if (changed) valueChangedEvent_.Notify();
}

void CVSTParamAdapter::BeginCapture() {
    if (!StoreCaptured(true)) return;
    isEdited_ = hostNotification_.load();
    if (isEdited_) plugin_.beginEdit(index_);
    NotifyCapture(true);
}

void CVSTParamAdapter::EndCapture() {
    if (!StoreCaptured(false)) return;
    // exchange pairs endEdit with an earlier beginEdit, even if notification was switched off in
    // between.
    if (isEdited_.exchange(false)) plugin_.endEdit(index_);
    NotifyCapture(false);
}

} // namespace BriskExt::VSTPlugin
