/*
 * Hands arbitrary bytes to the decoder as a mask for a short stereo recording and judges how it
 * ends. Three outcomes pass: an exception before any progress or output, a success with finite
 * samples, and status -1. After a refusal the output may have changed only if progress went beyond
 * 5.
 */
#include "tests/codec/MaskFuzz.h"

#include "codec/Decoder.h"
#include "tests/codec/TemporaryFile.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <vector>

using namespace swk::research::crypto;

namespace {

constexpr int kFrames = 64;
// The recording is a sine within -1 and 1, so a sample copied from it cannot pass for this mark.
constexpr float kUntouched = 7.0f;

struct Progress {
    int reports = 0;
    float highest = 0;
};

// Ends long decodes early.
int Report(float status, void* user) {
    auto& progress = *static_cast<Progress*>(user);
    progress.highest = std::max(progress.highest, status);
    // The first 40 reports return 0, and the next one returns 1 to ask for the end.
    return ++progress.reports > 40;
}

} // namespace

const char* CheckMask(const char* data, std::size_t size) {
    // One file serves all calls and is overwritten by each, so calls must not run at the same
    // time.
    static const TemporaryFile file;
    // The temporary stream closes with this statement, before the decoder gets the path.
    std::ofstream(file.path, std::ios::binary).write(data, static_cast<std::streamsize>(size));

    std::vector<float> recording(2 * kFrames);
    for (std::size_t i = 0; i < recording.size(); ++i) {
        recording[i] = std::sin(0.7f * float(i));
    }
    std::vector<float> voice(recording.size(), kUntouched);
    const std::atomic<bool> stop{false};
    Progress progress;
    Decoder decoder(file.path, MatrixAdapter(recording.data(), 2, kFrames), 44100,
                    MatrixAdapter(voice.data(), 2, kFrames), stop);
    decoder.setProgressCallbackFunction(&Report, &progress);
    const auto isUntouched = [&] {
        return std::all_of(voice.begin(), voice.end(), [](float v) { return v == kUntouched; });
    };
    try {
        decoder.process();
    } catch (const std::exception&) {
        // Only the reader throws, before the first progress.
        return decoder.getStatus() == 0 && isUntouched() ? nullptr : "an exception after the mask was read";
    }

    if (decoder.getStatus() == 100) {
        const bool isSound =
            std::all_of(voice.begin(), voice.end(), [](float v) { return std::isfinite(v); });
        return isSound ? nullptr : "a sample that is no number";
    }
    if (decoder.getStatus() != -1) return "neither a success nor a failure";
    return progress.highest > 5 || isUntouched() ? nullptr : "a refused mask changed the output";
}
