#pragma once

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

    explicit CSeparationTask(const CPatience& patience);
    CSeparationTask(const CSeparationTask&) = delete;
    CSeparationTask& operator=(const CSeparationTask&) = delete;
    // Has the service stop.
    ~CSeparationTask();

    // The content stands for the recording and all that the result depends on. The service's work for the
    // same content is gone on with; any other is cancelled.
    void Begin(const std::string& content);
    // The result is here. Whoever wants the same once more gets it from the service without another
    // separation.
    void Finish() { stage_ = EStage::Finished; }
    // The service stops. For when no run can begin anything there any more.
    void Cancel();
    // There is nothing to go on with unless the user asks.
    void End() {
        if (IsUnderWay()) stage_ = EStage::Ended;
    }
    // From Begin to End.
    bool IsUnderWay() const { return stage_ == EStage::UnderWay; }
    const std::string& GetContent() const { return content_; }
    swk::tarn::SeparationOrder& GetOrder() { return *order_; }
    const CPatience& GetPatience() const { return patience_; }

private:
    enum class EStage { Ended, UnderWay, Finished };

    const CPatience patience_;
    const std::unique_ptr<swk::tarn::SeparationOrder> order_;
    std::string content_;
    EStage stage_ = EStage::Ended;
};

} // namespace Morra
