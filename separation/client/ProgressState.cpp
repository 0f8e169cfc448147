#include "separation/client/ProgressState.h"

namespace swk::tarn {
namespace {

ProgressState& getState(void* state) { return *static_cast<ProgressState*>(state); }

int report(const ProgressState& state, const char* stage, float percent) {
    state.callback(stage, percent, state.user);
    return 0;
}

int reportTransfer(const ProgressState& state, const char* stage, double total, double done) {
    if (state.isStopRequested()) return -1;
    if (!state.callback) return 0;
    // The total of a download is not always known.
    return report(state, stage, total > 0.0 ? static_cast<float>(done / total * 100.0) : 0.0f);
}

} // namespace

int uploadCallback(void* state, double, double, double toUpload, double uploaded) {
    return reportTransfer(getState(state), "Uploading", toUpload, uploaded);
}

int downloadCallback(void* state, double toDownload, double downloaded, double, double) {
    return reportTransfer(getState(state), "Downloading", toDownload, downloaded);
}

int progressCallback(int percent, void* state) {
    ProgressState& progress = getState(state);
    if (!progress.callback) return 0;
    if (progress.takeStopRequest()) return -1;
    return report(progress, "Separating Acquired File", static_cast<float>(percent));
}

int preanalysisCallback(bool isFinished, void* state) {
    const ProgressState& progress = getState(state);
    if (!progress.callback) return 0;
    if (progress.isStopRequested()) return -1;
    return report(progress, "Preanalysis", isFinished ? 1.0f : 0.0f);
}

int encodeProgress(float percent, void* state) {
    const ProgressState& progress = getState(state);
    if (!progress.callback || progress.isStopRequested()) return 0;
    return report(progress, "Encoding", percent);
}

int decodeProgress(float percent, void* state) {
    const ProgressState& progress = getState(state);
    if (!progress.callback) return 0;
    if (progress.isStopRequested()) return -1;
    return report(progress, "Decoding", percent);
}

} // namespace swk::tarn
