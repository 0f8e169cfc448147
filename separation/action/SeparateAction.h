#pragma once

#include "datamodel/CustomAction.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "separation/action/SeparationRun.h"

#include <memory>
#include <optional>
#include <string>

namespace Morra {

// Stands between the skin, the vocal filter and the separation service: executed, it has the service separate
// the vocal from what the filter recorded, and hands it to the filter.
//
// It works on objects of the skin's model (see CSkin), of which "plugin_state" tells the skin where things
// stand. Everything happens on the model's thread, but for the separation itself (see CSeparationRun).
// Unlink interrupts that, which never takes as long as the network does; the next skin of the same plug-in
// goes on with it, whatever was recorded or set meanwhile.
class CSeparateAction : public Brisk::AppEngine::CBaseCustomAction, private ISeparationListener {
public:
    enum EState { NothingRecorded, Recorded, Separating, Failed, Separated };

    explicit CSeparateAction(std::shared_ptr<CSeparationTask> task) : task_(std::move(task)) {}
    CSeparateAction(const CSeparateAction&) = delete;
    CSeparateAction& operator=(const CSeparateAction&) = delete;
    ~CSeparateAction() override;

    // "dsp.input1" may be missing.
    bool Link(Brisk::AppEngine::IAppModelConnect& model) override;
    void Unlink() override;
    // Does nothing while a separation runs.
    void Execute() override;

private:
    using IConstAudio = Brisk::DataModel::Objects::IConstCaptureCustomProperty;
    using IAudio = Brisk::DataModel::Objects::ICaptureCustomProperty;
    using IConstParam = Brisk::DataModel::Objects::IConstCaptureParam;
    using IParam = Brisk::DataModel::Objects::ICaptureParam;
    using IConstString = Brisk::DataModel::Objects::IConstCaptureString;
    using IString = Brisk::DataModel::Objects::ICaptureString;

    // The model's objects; null where the skin has none.
    struct CSkin {
        // The filter's, as the plug-in shows them to every skin.
        IConstAudio* recordedAudio = nullptr;
        IConstAudio* emptyRecordedAudio = nullptr;
        IAudio* separatedData = nullptr;
        IParam* mode = nullptr;
        // What the action tells.
        IParam* progress = nullptr;
        IParam* state = nullptr;
        IParam* isRecordingAvailable = nullptr;
        IParam* showsPreferences = nullptr;
        IString* message = nullptr;
        // What the user asks for. The action sets both back to 0.
        IParam* isCancelled = nullptr;
        IParam* isSeparationWanted = nullptr;
        // The user's options and account.
        IConstParam* isHighQuality = nullptr;
        IConstParam* hasReverb = nullptr;
        IConstParam* keepsConsonants = nullptr;
        // In semitones.
        IConstParam* lowPitch = nullptr;
        IConstParam* highPitch = nullptr;
        IConstParam* detectsVoiceActivity = nullptr;
        IConstString* userName = nullptr;
        IConstString* apiKey = nullptr;
    };

    // Listeners.
    void OnRecordingChanged();
    void ShowContent();
    void OnCancelledChanged();
    void ResetCancelled();

    // A run's marks on the skin.
    void ReportProgress(const std::string& stage, float percent) override;
    void ShowPreferences() override;
    void OnSuccess() override;
    void OnFailure() override;
    void OnCancel() override;
    void ShowStart();
    void ShowEnd(EState state, double progress);

    void Begin(bool isTakenUp);
    void TakeUp();
    bool CanSeparate() const;
    const CAudioDataPropertyValue* FindRecording() const {
        return CAudioDataPropertyValue::Find(skin_.recordedAudio->GetValue());
    }
    // The last take, without its samples, if it came after the vocal.
    const CAudioDataPropertyValue* FindNewTake() const;
    bool HasVocal() const;
    CSeparationRun::CAccount ReadAccount() const {
        return CSeparationRun::CAccount::Read(skin_.userName->GetValue(), skin_.apiKey->GetValue());
    }
    CSeparationRun::COptions ReadOptions() const;

    CSkin skin_;
    // These exist while linked.
    Brisk::System::IThreadInvoker* thread_ = nullptr;
    std::optional<Brisk::DataModel::TPostedCalls<CSeparateAction>> posted_;
    Brisk::Core::TCommand<CSeparateAction> recordingListener_{this, &CSeparateAction::OnRecordingChanged};
    Brisk::Core::TCommand<CSeparateAction> separatedDataListener_{this, &CSeparateAction::ShowContent};
    Brisk::Core::TCommand<CSeparateAction> cancelListener_{this, &CSeparateAction::OnCancelledChanged};

    const std::shared_ptr<CSeparationTask> task_;
    // Exists while a separation runs.
    std::unique_ptr<CSeparationRun> run_;
};

// Belongs to the plug-in's instance.
class CSeparateActionFactory : public virtual Brisk::AppEngine::ICustomActionFactory {
public:
    explicit CSeparateActionFactory(const CSeparationTask::CPatience& patience = {})
        : task_(std::make_shared<CSeparationTask>(patience)) {}

    // The type by which skins name the action.
    static constexpr const char* ActionType = "Morra_SEPARATE_ACTION";

    // It has nothing to report.
    Brisk::Core::IMessageLog* SetMessageLog(Brisk::Core::IMessageLog*) override { return nullptr; }
    Brisk::AppEngine::ICustomAction*
    CreateAction(const Brisk::Containers::IConstNamedAttributes&) const override {
        return new CSeparateAction(task_);
    }
    void CutOff() override { task_->CutOff(); }

private:
    const std::shared_ptr<CSeparationTask> task_;
};

// Gives the action to all skins of a GUI or model factory: to whatever takes factories of custom actions.
template <class Skins>
bool RegisterSeparateAction(Skins& skins) {
    return skins.RegisterCustomActionFactory(CSeparateActionFactory::ActionType, new CSeparateActionFactory,
                                             true);
}

} // namespace Morra
