#include "codec/ThreadedProcessor.h"

#include "codec/WarpBands.h"

#include <algorithm>
#include <boost/math/special_functions/round.hpp>
#include <cmath>
#include <iostream>
#include <system_error>

namespace swk::research::crypto {

namespace {

constexpr double kMelScale = 1127.01048;
// Far beyond any analysis in use; keeps a damaged parameter from taking all memory or hours.
constexpr int kLongestWindow = 1 << 15;
constexpr float kMostBands = 1 << 16;

} // namespace

ThreadedProcessor::ThreadedProcessor(const MatrixAdapter& input, const std::string& path,
                                     const std::atomic<bool>& stop)
    : view_(input), path_(path), stop_(stop) {}

ThreadedProcessor::~ThreadedProcessor() { waitForProcessToFinish(); }

void ThreadedProcessor::waitForProcessToFinish() {
    if (thread_.joinable()) thread_.join();
}

bool ThreadedProcessor::startThread() {
    if (running_.exchange(true)) return false;
    waitForProcessToFinish();
    try {
        thread_ = std::thread([this] {
            try {
                process();
            } catch (const std::exception& failure) {
                std::cerr << "error: " << failure.what() << std::endl;
                setStatus(-1.0f);
            }
            running_ = false;
        });
    } catch (const std::system_error&) {
        running_ = false;
    }
    return thread_.joinable();
}

float ThreadedProcessor::getFMaxTreatment(std::int64_t sampleRate) const {
    return std::min(fMaxTreatment_, static_cast<float>(sampleRate / 2));
}

void ThreadedProcessor::setProgressCallbackFunction(ProgressCallback callback, void* user) {
    callback_ = callback;
    callbackUser_ = user;
}

int ThreadedProcessor::setStatus(float status) const {
    status_.store(status, std::memory_order_release);
    return callback_ ? callback_(status, callbackUser_) : 0;
}

bool ThreadedProcessor::isFramingSupported() const {
    return windowLengthInSample_ >= 1 && windowLengthInSample_ <= kLongestWindow && overlapRate_ >= 0.0f &&
           overlapRate_ < 1.0f;
}

int ThreadedProcessor::keptBins(std::int64_t sampleRate) const {
    const int doubledBins = 2 * (windowLengthInSample_ / 2) + 2;
    const float bins =
        getFMaxTreatment(sampleRate) * static_cast<float>(doubledBins) / static_cast<float>(sampleRate);
    return static_cast<int>(std::max(1.0f, boost::math::round(bins)));
}

int ThreadedProcessor::createWarpBands(WarpBands* bands, std::int64_t sampleRate) const {
    const int bins = keptBins(sampleRate);
    if (warpType_ == "none") {
        *bands = WarpBands(bins);
        return 0;
    }
    const bool isCountSupported =
        warpBands_ >= 2.0f && warpBands_ <= kMostBands && warpBands_ == std::floor(warpBands_);
    if (warpType_ != "mel" || !isCountSupported) return -1;

    // The service builds the same bands: each step keeps its precision, and the edges are a running sum.
    const float binsPerHertz = static_cast<float>(bins) / getFMaxTreatment(sampleRate);
    const float highest = freq2Auditory(static_cast<float>(bins) / binsPerHertz);
    float mel = freq2Auditory(1.0f / binsPerHertz);
    const float step = (highest - mel) / (warpBands_ - 1.0f);
    std::vector<int> edges;
    float edge = 0.0f;
    for (int i = 0; i < static_cast<int>(warpBands_); ++i, mel += step) {
        const float bin = boost::math::round(auditory2freq(mel) * binsPerHertz) - 1.0f;
        edge = std::clamp(bin, edge, static_cast<float>(bins - 1));
        edges.push_back(static_cast<int>(edge));
    }
    *bands = WarpBands(edges, bins);
    return 0;
}

int ThreadedProcessor::createWarpMatrix(Eigen::MatrixXf* matrix, std::int64_t sampleRate) const {
    WarpBands bands;
    if (createWarpBands(&bands, sampleRate) != 0) return -1;
    *matrix = bands.toMatrix();
    return 0;
}

float ThreadedProcessor::freq2Auditory(float hertz) const {
    const float ratio = hertz / 700.0f + 1.0f;
    return static_cast<float>(kMelScale * std::log(static_cast<double>(ratio)));
}

float ThreadedProcessor::auditory2freq(float mel) const {
    return static_cast<float>(700.0 * (std::exp(static_cast<double>(mel) / kMelScale) - 1.0));
}

void ThreadedProcessor::FIRfilt1(Eigen::VectorXf& signal, float a, float previous) const {
    for (Eigen::Index t = signal.size() - 1; t > 0; --t) {
        signal[t] += a * signal[t - 1];
    }
    if (signal.size() > 0) signal[0] += a * previous;
}

void ThreadedProcessor::IIRfilt1(Eigen::VectorXf& signal, float a) const {
    for (Eigen::Index t = 1; t < signal.size(); ++t) {
        signal[t] -= a * signal[t - 1];
    }
}

} // namespace swk::research::crypto
