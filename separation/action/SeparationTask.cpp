/*
 * Holds the last separation's recording, options and order, and decides what becomes of the
 * service's work: Begin keeps the order for equal content, and otherwise Cancel gives it up.
 */
#include "separation/action/SeparationTask.h"

#include "separation/client/SeparationOrder.h"

namespace Morra {

CSeparationTask::CSeparationTask(const CPatience& patience)
    : patience_(patience), order_(std::make_unique<swk::tarn::SeparationOrder>()) {}

CSeparationTask::~CSeparationTask() { Cancel(); }

void CSeparationTask::Begin(const std::string& content, const CAudioDataPropertyValue* recording,
                            const COptions& options) {
    if (content != content_) Cancel();
    content_ = content;
    recording_.ReleaseSamples();
    if (recording) recording_ = *recording;
    recording_.refCounted = true;
    options_ = options;
    stage_ = EStage::UnderWay;
}

void CSeparationTask::Cancel() {
    // Only unfinished work is cancelled at the service; a finished order is merely forgotten.
    if (stage_ == EStage::Finished)
        order_->forget();
    else
        order_->cancel();
    Leave(EStage::Ended);
}

void CSeparationTask::Leave(EStage stage) {
    stage_ = stage;
    recording_.ReleaseSamples();
}

void CSeparationTask::CutOff() {
    // The flag goes first, so a run that connects too late for the event finds it set.
    isCutOff_ = true;
    cutOffEvent_.Notify();
}

} // namespace Morra
