/*
 * Ties parameters of the slot's plug-in to controls of the skin through a table in the mapping
 * property, where the place of an entry is the number of the control. Changes are made to a copy
 * of the table and written back inside one capture of the property. RebuildMappedParameters turns
 * the table into listeners that move the controls when the plug-in's parameters change. In learn
 * mode, a second set of listeners maps a parameter when it is touched. The table is shared between
 * slots, so entries of other slots must be left alone.
 */
#include "datamodel/Edit.h"
#include "gui/core/GUIUtils.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/SlotClipboard.h"

#include <algorithm>

// Parameters of the slot's plug-in on the controls of the skin.
namespace Brisk::Audio::PluginHost {

using DataModel::Edit;
using DataModel::Objects::ICaptureParam;

namespace {

// Positions are the common scale of a parameter and its control, whose values may have different
// ranges. If both are linear, 5 in a range of 0 to 10 goes with 50 in a range of 0 to 100.
double GetPosition(const ICaptureParam& param) {
    return param.GetInfo().GetPositionMapper().ValueToPosition(param.GetValue());
}

double GetValueAt(const ICaptureParam& param, double position) {
    return param.GetInfo().GetPositionMapper().PositionToValue(position);
}

// A negative index turns into a huge unsigned number, so the one comparison covers both ends. An
// empty place gives null, like an index out of range.
template <class Objects>
auto* FindAt(const Objects& objects, int32_t index) {
    const auto place = static_cast<size_t>(index);
    return place < objects.size() && objects[place] ? &*objects[place] : nullptr;
}

template <class Listeners>
void DisconnectAll(Listeners& listeners) {
    // The member is emptied first, so whatever runs during the loop sees no listeners, while the
    // local list keeps them alive until all are disconnected.
    const Listeners old = std::exchange(listeners, {});
    for (const auto& listener : old)
        listener->Disconnect();
}

} // namespace

// Puts its parameter on a control as soon as the user touches it.
class CLoadAudioPluginAction::CParamLearner : public CParameterListener {
public:
    CParamLearner(CLoadAudioPluginAction& slot, int32_t index, bool isLearnable)
        : CParameterListener(slot.GetParameters().GetAt(index), *slot.invoker_),
          slot_(slot),
          index_(index),
          isLearnable_(isLearnable) {}

    // Off while the parameter has a control. Otherwise the next touch would take the mapping away,
    // because MapParameter works as a switch.
    void SetLearnable(bool learnable) { isLearnable_ = learnable; }

    void OnBeginCapture() override { Learn(); }
    void OnValueChanged() override { Learn(); }
    void OnEndCapture() override { Learn(); }

private:
    void Learn() {
        if (!isLearnable_) return;
        // Keeps the slot alive until the edit is done, as the member is only a reference.
        const auto slot = slot_.shared_from_this();
        slot->RunEdit([&] {
            // Once mapped, the further events of the same gesture do nothing. After a failure the
            // learner stays ready, so a later event tries again.
            if (slot->MapParameter(index_))
                isLearnable_ = false;
            else
                Edit(slot->message_, "Mapping failed: no control available.");
        });
    }

    CLoadAudioPluginAction& slot_;
    const int32_t index_;
    bool isLearnable_;
};

// Shows its parameter on a control.
class CLoadAudioPluginAction::CMappedParameter : public CParameterListener {
public:
    CMappedParameter(IParam& param, System::IThreadInvoker& invoker, IParam& control)
        : CParameterListener(param, invoker), control_(control) {}

    // A mapping can be removed in the middle of a gesture. Ending the capture here keeps the
    // control from staying captured for good.
    void Disconnect() override {
        CParameterListener::Disconnect();
        OnEndCapture();
    }
    void OnBeginCapture() override {
        isCaptured_ = true;
        control_.BeginCapture();
    }
    // Not while the user drags the control.
    void OnValueChanged() override {
        // Both are true during a gesture in the plug-in and both false for a change without one;
        // the control follows in either case. They differ when the control is held by someone
        // else, and then it is left alone.
        if (control_.IsCaptured() == isCaptured_)
            control_.SetValue(GetValueAt(control_, GetPosition(param_)));
    }
    void OnEndCapture() override {
        // The flag is cleared before the call, so a second end, for example by Disconnect after
        // the gesture, does nothing.
        if (std::exchange(isCaptured_, false)) control_.EndCapture();
    }

private:
    IParam& control_;
    // By a gesture in the plug-in.
    bool isCaptured_ = false;
};

// Gives a copy, which is empty when there is no property or when it holds something other than a
// table.
CParamsMappingTable CLoadAudioPluginAction::GetMappingTable() const {
    const IValue* const value = mappingProperty_ ? &mappingProperty_->GetValue() : nullptr;
    const auto* const table =
        value
            ? static_cast<const CParamsMappingTable*>(value->GetConstInterface(CParamsMappingTable::ClassId))
            : nullptr;
    return table ? *table : CParamsMappingTable();
}

// Works as a switch: a parameter that is mapped loses its entries, another one gets the first free
// entry. A negative index clears all entries of this slot. For slot 0 and the entries slot 0
// parameter 5, free, slot 1 parameter 3, index 5 frees the first entry, while index 7 goes into
// the second. False means that no control was left.
bool CLoadAudioPluginAction::MapParameterInTable(CParamsMappingTable& table, int32_t index) {
    bool isFound = false;
    int32_t target = -1;
    for (int32_t i = 0; i < table.GetCount(); ++i) {
        CParamsMappingTable::PluginParamIndex& entry = table[i];
        if (entry.pluginPropIndex != slotIndex_) {
            if (target < 0 && entry.IsFree()) target = i;
        } else if (index < 0 || entry.paramIndex == index) {
            entry = {};
            isFound = true;
        }
    }
    if (index < 0 || isFound) return true;
    // Without a free entry the table grows by one, but not beyond the controls. With 8 controls
    // and 8 entries in use, the new place would be 8 and the mapping fails.
    if (target < 0) {
        target = table.GetCount();
        if (target >= static_cast<int32_t>(controls_.size())) return false;
        table.SetCount(target + 1);
    }
    table[target] = {slotIndex_, index};
    ShowMappedValue(target, index);
    return true;
}

// Brings the control to the position of the parameter; the parameter itself is not written. The
// index must not be negative, which MapParameterInTable ensures by returning earlier.
void CLoadAudioPluginAction::ShowMappedValue(int32_t control, int32_t index) {
    ICaptureParam* const target = FindAt(controls_, control);
    if (!target || !plugin_ || index >= GetParameters().GetCount()) return;
    const ICaptureParam& param = GetParameters().GetAt(index);
    const auto getName = [](const ICaptureParam& named) {
        const char* const name = named.GetInfo().GetName();
        return std::string(name ? name : "");
    };
    const std::string message = getName(param) + " mapped to " + getName(*target);
    Edit(target, GetValueAt(*target, GetPosition(param)));
    Edit(message_, message.c_str());
}

bool CLoadAudioPluginAction::MapParameter(int32_t index) {
    if (!IsMappingReady()) return false;
    // The table is read after the capture has begun. What runs during these calls may take the
    // property away, hence the repeated tests. A failed mapping sets no value but still ends the
    // capture.
    mappingProperty_->BeginCapture();
    CParamsMappingTable table = GetMappingTable();
    const bool isMapped = MapParameterInTable(table, index);
    if (isMapped && mappingProperty_) mappingProperty_->SetValue(table);
    if (mappingProperty_) mappingProperty_->EndCapture();
    return isMapped;
}

void CLoadAudioPluginAction::MapParameterAndReport(int32_t index) {
    // MapParameter also fails when mapping is not ready, so this is ruled out first and the
    // message is left for a lack of controls.
    if (!IsMappingReady() || MapParameter(index) || !skinWindow_) return;
    GUI::GUIUtils::ShowErrorMessage(GetSkinWindow(),
                                    "Could not map parameter: all controls are already assigned.",
                                    "Parameter Mapping Failed");
}

void CLoadAudioPluginAction::MapAllParameters() {
    if (!IsMappingReady()) return;
    mappingProperty_->BeginCapture();
    CParamsMappingTable table = GetMappingTable();
    // Clears the slot's entries first. The loop would otherwise switch off the parameters that
    // were mapped before.
    MapParameterInTable(table, -1);
    bool isMapped = true;
    for (int32_t i = 0; isMapped && plugin_ && i < GetParameters().GetCount(); ++i)
        isMapped = MapParameterInTable(table, i);
    // Written even when the controls ran out, so the parameters that found one keep it.
    if (mappingProperty_) mappingProperty_->SetValue(table);
    if (mappingProperty_) mappingProperty_->EndCapture();
    // Last, because the table may change while the user reads.
    if (!isMapped && message_)
        Edit(message_, "Not enough controls for all parameters.");
    else if (!isMapped && skinWindow_)
        GUI::GUIUtils::ShowWarningMessage(
            GetSkinWindow(), "All parameters could not be mapped: not enough controls available.",
            "Not Enough Controls for All Parameters");
}

void CLoadAudioPluginAction::PasteWithMap() {
    if (!Paste() || !IsMappingReady()) return;
    const std::list<int32_t> params = CSlotClipboard().GetParams();
    if (params.empty()) return;
    mappingProperty_->BeginCapture();
    CParamsMappingTable table = GetMappingTable();
    bool isAnyMapped = false;
    bool isMapped = true;
    for (const int32_t index : params) {
        // A negative one would remove them all.
        isMapped = index < 0 || MapParameterInTable(table, index);
        // The parameters before this one keep their controls, and the message below tells of the
        // rest.
        if (!isMapped) break;
        isAnyMapped = true;
    }
    if (isAnyMapped && mappingProperty_) mappingProperty_->SetValue(table);
    if (mappingProperty_) mappingProperty_->EndCapture();
    if (!isMapped && skinWindow_)
        GUI::GUIUtils::ShowErrorMessage(GetSkinWindow(),
                                        "Could not map all parameters: all controls are already assigned.",
                                        "Incomplete Parameter Mapping");
}

void CLoadAudioPluginAction::RebuildMappedParameters() {
    ClearMappedParameters();
    if (!plugin_ || !IsMappingReady()) return;
    const CParamsMappingTable table = GetMappingTable();
    // The table may be shorter or longer than the list of controls, so both limits count.
    for (int32_t i = 0; i < table.GetCount() && i < static_cast<int32_t>(controls_.size()); ++i) {
        ICaptureParam* const control = FindAt(controls_, i);
        const int32_t index = table[i].paramIndex;
        const bool isOurs = table[i].pluginPropIndex == slotIndex_ && !table[i].IsFree();
        if (!isOurs || !control || index >= GetParameters().GetCount()) continue;
        ICaptureParam& param = GetParameters().GetAt(index);
        const auto mapped = std::make_shared<CMappedParameter>(param, *invoker_, *control);
        // Listed before it connects, so that ClearMappedParameters can reach it from then on.
        mappedParams_.push_back(mapped);
        mapped->Connect();
        // The gesture began before the listener was there, so its beginning is made up for here.
        if (param.IsCaptured()) mapped->OnBeginCapture();
        // The list is empty outside learn mode. In it there is one learner for each parameter, in
        // the same order, which is why the parameter's index fits.
        if (!learners_.empty()) learners_[static_cast<size_t>(index)]->SetLearnable(false);
        Edit(FindAt(controlNames_, i), param.GetInfo().GetName());
        Edit(FindAt(controlSwitches_, i), 1);
    }
}

// Undoes what RebuildMappedParameters did: learners become ready again, listeners go, and unused
// controls get their default name and a switch that is off.
void CLoadAudioPluginAction::ClearMappedParameters() {
    for (const auto& learner : learners_)
        learner->SetLearnable(true);
    DisconnectAll(mappedParams_);
    if (!mappingProperty_) return;
    const CParamsMappingTable table = GetMappingTable();
    for (int32_t i = 0; i < static_cast<int32_t>(controls_.size()); ++i) {
        // An entry in use, by whichever slot, keeps its name and switch. With 8 controls and 3
        // entries of which entry 1 is free, controls 1 and 3 to 7 are reset.
        if (i < table.GetCount() && !table[i].IsFree()) continue;
        if (auto* const name = FindAt(controlNames_, i)) Edit(name, name->GetInfo().GetDefaultValue());
        Edit(FindAt(controlSwitches_, i), 0);
    }
}

void CLoadAudioPluginAction::ToggleLearnMode() {
    // The flag changes even if StartLearning then returns early, for example without a plug-in, so
    // it can be on while there are no learners.
    isLearning_ = !isLearning_;
    isLearning_ ? StartLearning() : StopLearning();
}

void CLoadAudioPluginAction::StartLearning() {
    if (!learners_.empty() || !plugin_ || !IsMappingReady()) return;
    const CParamsMappingTable table = GetMappingTable();
    std::vector<bool> isMapped(static_cast<size_t>(GetParameters().GetCount()));
    for (int32_t i = 0; i < table.GetCount(); ++i) {
        // A negative index becomes a huge number here and fails the test of the size, as does one
        // beyond the parameters of this plug-in.
        const auto index = static_cast<size_t>(table[i].paramIndex);
        if (table[i].pluginPropIndex == slotIndex_ && index < isMapped.size()) isMapped[index] = true;
    }
    for (size_t i = 0; i < isMapped.size(); ++i) {
        // Mapped parameters get a learner too, though not a ready one: their place in the list
        // must equal their index, and they may be unmapped later.
        learners_.push_back(std::make_shared<CParamLearner>(*this, static_cast<int32_t>(i), !isMapped[i]));
        learners_.back()->Connect();
    }
}

void CLoadAudioPluginAction::StopLearning() { DisconnectAll(learners_); }

} // namespace Brisk::Audio::PluginHost
