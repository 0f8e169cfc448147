#include "separation/action/SeparationTask.h"

#include "separation/client/SeparationOrder.h"

namespace Morra {

CSeparationTask::CSeparationTask(const CPatience& patience)
    : patience_(patience), order_(std::make_unique<swk::tarn::SeparationOrder>()) {}

CSeparationTask::~CSeparationTask() { Cancel(); }

void CSeparationTask::Begin(const std::string& content) {
    if (content != content_) Cancel();
    content_ = content;
    stage_ = EStage::UnderWay;
}

void CSeparationTask::Cancel() {
    if (stage_ == EStage::Finished)
        order_->forget();
    else
        order_->cancel();
    stage_ = EStage::Ended;
}

} // namespace Morra
