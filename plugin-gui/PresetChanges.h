#pragma once

#include "core/serialization/HistoryManager.h"
#include "datamodel/wrappers/ActionWrapper.h"
#include "plugin-gui/SkinActions.h"
#include "plugin-gui/StoredState.h"
#include "skin/model/SkinModel.h"

#include <memory>

namespace Brisk::Audio::Plugin {

// What the user changed: whether the preset is modified, and the steps to undo.
//
// GUI thread. Other threads ask CStoredState whether the preset is modified.
class CPresetChanges {
public:
    // Its actions run as commands posted to the invoker. The log of the model hears of skins that never come
    // to rest.
    CPresetChanges(CStoredState& stored, AppEngine::CSkinModel& model, System::IThreadInvoker& invoker)
        : stored_(stored), model_(model), invoker_(invoker) {}
    CPresetChanges(const CPresetChanges&) = delete;
    CPresetChanges& operator=(const CPresetChanges&) = delete;

    // Null lets go of the last one.
    void SetHistory(Serialization::IHistoryManager* history);

    // Since the preset was loaded or saved.
    bool IsModified() const { return stored_.IsPresetModified(); }
    void SetModified() { Mark(true); }
    void ClearModified() { Mark(false); }
    // Tells of the change that a stored state brought, if it did.
    void FollowStoredState();
    Core::IEventProvider& GetModifiedEvent() const { return modifiedEvent_; }

    // A step for undo, unless one is being undone. The second does it in a turn of the message loop of its
    // own.
    void StoreStep();
    void RequestStep();
    // For what the user changed: the step holds that the preset is modified.
    void StoreChange() {
        SetModified();
        StoreStep();
    }
    // Before the plug-in gets another state. False for a skin that asks for one state after the other.
    bool MayStepState();

    // "Undo" and "Redo"; none without a history.
    CSkinActions GetActions() const;

private:
    using CAction = DataModel::Objects::TConstAsyncActionWrapper<CPresetChanges>;

    void Mark(bool modified);
    void Undo();
    void Redo();
    bool CanUndo() const { return history_ && history_->CanUndo(); }
    bool CanRedo() const { return history_ && history_->CanRedo(); }

    CStoredState& stored_;
    AppEngine::CSkinModel& model_;
    System::IThreadInvoker& invoker_;
    Serialization::IHistoryManager* history_ = nullptr;
    mutable Core::CEventProvider modifiedEvent_;
    Core::TCommand<CPresetChanges> stepStorer_{this, &CPresetChanges::StoreStep};
    // Null without a history.
    std::unique_ptr<CAction> undo_;
    std::unique_ptr<CAction> redo_;
};

} // namespace Brisk::Audio::Plugin
