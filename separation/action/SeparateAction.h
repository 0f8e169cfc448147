#pragma once

#include "datamodel/CustomAction.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "separation/client/CloudResult.h"
#include "separation/vocal/AudioDataPropertyValue.h"

#include <atomic>
#include <memory>
#include <optional>
#include <string>

namespace swk::tarn {
class CloudExtractor;
}

namespace Morra {

// Stands between the skin, the vocal filter and the separation service: executed, it has the service separate
// the vocal from what the filter recorded, and hands it to the filter.
//
// It works on objects of the skin's model (see CSkin), of which "plugin_state" tells the skin where things
// stand. Everything happens on the model's thread, but for the run itself: that has a thread of its own,
// which touches no object of the skin but posts what it has to say. Unlink ends a run, which never takes as
// long as the network does.
class CSeparateAction : public Brisk::AppEngine::CBaseCustomAction {
public:
    enum EState { NothingRecorded, Recorded, Separating, Failed, Separated };

    CSeparateAction();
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

    // As they were when the run began.
    struct COptions {
        bool hasReverb = false;
        bool isHighQuality = false;
        bool keepsConsonants = true;
        bool detectsVoiceActivity = false;
        // In Hz; 0 when not set.
        float minimumFrequency = 0;
        float maximumFrequency = 0;
    };

    // What exists while a separation runs.
    struct CRun;

    // Listeners.
    void OnRecordingChanged();
    void OnSeparatedDataChanged();
    void OnCancelledChanged();
    void ResetCancelled();

    // What a run posts.
    void ReportProgress(const std::string& stage, float percent);
    void ShowPreferences();
    void OnSuccess();
    void OnFailure();
    void OnCancel();
    void ShowEnd(EState state, double progress);

    // Has the run end soon.
    void CancelRun();
    // Waits for it.
    void EndRun();

    // The beginning of a run.
    bool CanSeparate() const;
    void ShowStart();
    void ReadOptions();
    void CopyRecording();

    // The run, on its own thread.
    void RunSeparation();
    bool Separate(swk::tarn::CloudExtractor& client);
    bool CheckCredentials(swk::tarn::CloudExtractor& client);
    swk::tarn::CloudResult SeparateRecording(swk::tarn::CloudExtractor& client);
    // They post what happened. The answers are always false.
    bool ReportMessage(const std::string& text);
    bool ReportError(const swk::tarn::CloudResult& result);
    bool ReportInvalidCredentials();
    static void OnCloudProgress(const std::string& stage, float percent, void* action);

    CSkin skin_;
    // Exists while linked.
    std::optional<Brisk::DataModel::TPostedCalls<CSeparateAction>> posted_;
    Brisk::Core::TCommand<CSeparateAction> recordingListener_{this, &CSeparateAction::OnRecordingChanged};
    Brisk::Core::TCommand<CSeparateAction> separatedDataListener_{this,
                                                                  &CSeparateAction::OnSeparatedDataChanged};
    Brisk::Core::TCommand<CSeparateAction> cancelListener_{this, &CSeparateAction::OnCancelledChanged};

    // The run reads these and writes the output audio; they stay untouched until it has ended.
    COptions options_;
    CAudioDataPropertyValue inputAudio_;
    CAudioDataPropertyValue outputAudio_;
    // Of the last progress report.
    std::string lastStage_;
    int lastPercent_ = 0;
    std::atomic<bool> isCancelled_{false};
    std::unique_ptr<CRun> run_;
};

class CSeparateActionFactory : public virtual Brisk::AppEngine::ICustomActionFactory {
public:
    // The type by which skins name the action.
    static constexpr const char* ActionType = "Morra_SEPARATE_ACTION";

    // It has nothing to report.
    Brisk::Core::IMessageLog* SetMessageLog(Brisk::Core::IMessageLog*) override { return nullptr; }
    Brisk::AppEngine::ICustomAction*
    CreateAction(const Brisk::Containers::IConstNamedAttributes&) const override {
        return new CSeparateAction;
    }
};

// Gives the action to all skins of a GUI or model factory: to whatever takes factories of custom actions.
template <class Skins>
bool RegisterSeparateAction(Skins& skins) {
    return skins.RegisterCustomActionFactory(CSeparateActionFactory::ActionType, new CSeparateActionFactory,
                                             true);
}

} // namespace Morra
