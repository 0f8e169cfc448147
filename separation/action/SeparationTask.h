#pragma once

#include "core/system/MTEventProvider.h"
#include "separation/vocal/AudioDataPropertyValue.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <string>

namespace swk::tarn {
class SeparationOrder;
}

namespace Morra {

// What the user had separated last. It lives as long as the plug-in's instance, while skins come and go, so
// that the service's work, which is paid for, is not lost with the window. GUI thread, but for the order.
class CSeparationTask {
public:
    // With the service. Tests have less.
    struct CPatience {
        std::chrono::milliseconds pollInterval{1000};
        std::chrono::milliseconds maxSilence{30000};
    };

    struct COptions {
        bool hasReverb = false;
        bool isHighQuality = false;
        bool keepsConsonants = true;
        bool detectsVoiceActivity = false;
        // In Hz; 0 when not set.
        float minimumFrequency = 0;
        float maximumFrequency = 0;
    };

    explicit CSeparationTask(const CPatience& patience);
    CSeparationTask(const CSeparationTask&) = delete;
    CSeparationTask& operator=(const CSeparationTask&) = delete;
    // Has the service stop.
    ~CSeparationTask();

    // The content stands for the recording and all that the result depends on. The service's work for the
    // same content is gone on with; any other is cancelled. Throws when there is no memory for a copy of the
    // recording, which may be null.
    void Begin(const std::string& content, const CAudioDataPropertyValue* recording, const COptions& options);
    // The result is here. Whoever wants the same once more gets it from the service without another
    // separation.
    void Finish() { Leave(EStage::Finished); }
    // The service stops. For when no run can begin anything there any more.
    void Cancel();
    // There is nothing to go on with unless the user asks.
    void End() {
        if (IsUnderWay()) Leave(EStage::Ended);
    }
    // From Begin to End.
    bool IsUnderWay() const { return stage_ == EStage::UnderWay; }
    const std::string& GetContent() const { return content_; }
    // What it began with, while it is under way. Its runs share the samples.
    const CAudioDataPropertyValue& GetRecording() const { return recording_; }
    const COptions& GetOptions() const { return options_; }
    swk::tarn::SeparationOrder& GetOrder() { return *order_; }
    const CPatience& GetPatience() const { return patience_; }

    // The host has ended the plug-in: no run may go on or begin. Any thread, all three.
    void CutOff();
    bool IsCutOff() const { return isCutOff_; }
    Brisk::Core::IEventProvider& GetCutOffEvent() { return cutOffEvent_; }

private:
    enum class EStage { Ended, UnderWay, Finished };

    void Leave(EStage stage);

    const CPatience patience_;
    const std::unique_ptr<swk::tarn::SeparationOrder> order_;
    std::string content_;
    CAudioDataPropertyValue recording_;
    COptions options_;
    EStage stage_ = EStage::Ended;
    std::atomic<bool> isCutOff_{false};
    Brisk::System::CMTEventProvider cutOffEvent_;
};

} // namespace Morra
