#include "separation/action/SeparationTask.h"

#include "separation/client/SeparationOrder.h"

namespace Morra {

CSeparationTask::CSeparationTask(const CPatience& patience)
    : patience_(patience), order_(std::make_unique<swk::tarn::SeparationOrder>()) {}

CSeparationTask::~CSeparationTask() { Cancel(); }

void CSeparationTask::Begin(const std::string& content) {
    if (content != content_) Cancel();
    content_ = content;
    isUnderWay_ = true;
}

void CSeparationTask::Finish() {
    order_->forget();
    End();
}

void CSeparationTask::Cancel() {
    order_->cancel();
    End();
}

} // namespace Morra
