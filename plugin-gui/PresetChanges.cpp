/*
 * Keeps the modified mark of a preset and the steps for undo, and tells listeners when the mark
 * changes. The stored state decides whether a change took place, so setting the same mark twice
 * notifies once. Steps go to the history manager at once or through the invoker. Undo and redo are
 * actions that exist while a history is set.
 */
#include "plugin-gui/PresetChanges.h"

#include "core/LateDestruction.h"

namespace Brisk::Audio::Plugin {

void CPresetChanges::SetHistory(Serialization::IHistoryManager* history) {
    // Both actions are disconnected before the history is replaced, as they listen to events of
    // the old one.
    for (auto* const action : {&undo_, &redo_}) {
        if (*action) (*action)->Disconnect();
        // The user may have come by it.
        Core::DestroyLater(std::move(*action));
    }
    history_ = history;
    if (!history) return;
    undo_ = std::make_unique<CAction>(this, &CPresetChanges::Undo, &invoker_, &CPresetChanges::CanUndo,
                                      &history->GetUndoAvailabilityChangedEvent());
    undo_->GetInfo().SetName("Undo");
    redo_ = std::make_unique<CAction>(this, &CPresetChanges::Redo, &invoker_, &CPresetChanges::CanRedo,
                                      &history->GetRedoAvailabilityChangedEvent());
    redo_->GetInfo().SetName("Redo");
}

void CPresetChanges::Mark(bool modified) {
    if (stored_.SetPresetModified(modified)) modifiedEvent_.Notify();
}

void CPresetChanges::FollowStoredState() {
    if (stored_.TakeModifiedChange()) modifiedEvent_.Notify();
}

void CPresetChanges::StoreStep() {
    if (history_ && !history_->IsRestoring()) history_->StoreState();
}

void CPresetChanges::RequestStep() {
    // StoreStep checks again when the command runs, since the history may be gone or restoring by
    // then.
    if (history_ && !history_->IsRestoring()) invoker_.Post(&stepStorer_, false);
}

bool CPresetChanges::MayStepState() {
    if (Core::CCallFromOutside::TakeStep()) return true;
    Core::IMessageLog* const log = model_.GetAllObjects().GetMessageLog();
    if (log) log->AddMessage(1, "Each state makes the skin ask for another one.");
    return false;
}

CSkinActions CPresetChanges::GetActions() const {
    if (!history_) return {};
    return {{"Undo", undo_.get()}, {"Redo", redo_.get()}};
}

void CPresetChanges::Undo() {
    // CanUndo comes first, so that an undo with nothing to restore does not use up a step.
    if (CanUndo() && MayStepState()) history_->Undo();
}

void CPresetChanges::Redo() {
    if (CanRedo() && MayStepState()) history_->Redo();
}

} // namespace Brisk::Audio::Plugin
