/*
 * Checks a delay line for several channels, mostly by sending it a signal that counts its samples.
 * Run builds the streams, calls Process or Write, and returns the outputs, so an expected number
 * names the very sample that should come out. The count goes on from call to call within a test,
 * which lets the tests follow samples across blocks and changes of delay.
 */
#include "hosting/MultiChannelDelay.h"

#include <gmock/gmock.h>

#include <numeric>

namespace Brisk::Audio::DSP {
namespace {

using testing::Each;
using testing::ElementsAre;

TEST(CircularBuffer, HasRoomForAPowerOfTwo) {
    Core::TCircularBuffer<float> buffer;
    // Counts go up to the next power of two, as 5 to 8. Zero and negative ones still give room for
    // 1.
    const std::pair<int32_t, int32_t> sizes[] = {{0, 1}, {1, 2}, {2, 2}, {3, 4}, {4, 4}, {5, 8}, {-1, 1}};
    for (const auto& [asked, size] : sizes) {
        buffer.SetCount(asked);
        EXPECT_EQ(buffer.GetCount(), size) << asked;
    }
}

class MultiChannelDelay : public testing::Test {
protected:
    using Operation = bool (CMultiChannelDelay::*)(const CProcessContext&);

    // Blocks of a signal that counts its samples from 1, on the given number of inputs and outputs; -1 for
    // none at all. Outputs start as -1.
    std::vector<std::vector<float>> Run(int32_t inputCount, int32_t outputCount, int32_t frames,
                                        bool write = false) {
        std::vector<float> input(static_cast<size_t>(frames));
        std::iota(input.begin(), input.end(), next_);
        next_ += static_cast<float>(frames);
        // A count of -1 is raised to 0 first, as it would turn into a huge size when cast.
        std::vector<std::vector<float>> outputs(static_cast<size_t>(std::max(outputCount, 0)),
                                                std::vector<float>(input.size(), -1));
        std::vector<CAudioStream> in(static_cast<size_t>(std::max(inputCount, 0)),
                                     CAudioStream(input.data(), frames));
        std::vector<CAudioStream> out;
        for (std::vector<float>& output : outputs)
            out.emplace_back(output.data(), frames);
        CAudioStreams inputStreams(inputCount, in.data()), outputStreams(outputCount, out.data());
        CProcessContext context;
        if (inputCount >= 0) context.inputs = &inputStreams;
        if (outputCount >= 0) context.outputs = &outputStreams;
        context.frames = frames;
        // Write feeds the line without touching the outputs, and result_ keeps its earlier value.
        if (write)
            delay_.Write(context);
        else
            result_ = delay_.Process(context);
        return outputs;
    }

    CMultiChannelDelay delay_{1};
    float next_ = 1;
    bool result_ = false;
};

TEST_F(MultiChannelDelay, DelaysEachChannel) {
    delay_.Prepare(3, 2);
    delay_.SetDelay(3);
    EXPECT_THAT(Run(2, 2, 5), Each(ElementsAre(0, 0, 0, 1, 2)));
    // Goes on without a gap when the plug-in ran in between.
    EXPECT_THAT(Run(2, 2, 4, true), Each(Each(-1)));
    // Samples 6 to 9 went in through Write. Now 10 and 11 go in and, three behind them, 7 and 8
    // come out.
    EXPECT_THAT(Run(2, 2, 2), Each(ElementsAre(7, 8)));
    // The same size still serves; no sample is lost.
    delay_.SetDelay(4);
    EXPECT_THAT(Run(2, 2, 2), Each(ElementsAre(8, 9)));
    delay_.SetDelay(0);
    EXPECT_THAT(Run(2, 2, 2), Each(ElementsAre(14, 15)));
    delay_.SetDelay(2);
    // Samples 16 and 17 go in, so a delay of 2 gives 14 and 15 a second time.
    EXPECT_THAT(Run(2, 2, 2), Each(ElementsAre(14, 15)));
    // A longer line starts with silence.
    delay_.SetDelay(6);
    EXPECT_THAT(Run(2, 2, 7), Each(ElementsAre(0, 0, 0, 0, 0, 0, 18)));
}

TEST_F(MultiChannelDelay, SilencesOutputsWithoutAnInput) {
    delay_.Prepare(0, 2);
    // The second channel has no input and is cleared. The third is beyond the two prepared ones
    // and keeps its -1.
    EXPECT_THAT(Run(1, 3, 2), ElementsAre(ElementsAre(1, 2), ElementsAre(0, 0), ElementsAre(-1, -1)));
}

TEST_F(MultiChannelDelay, DoesNothingWithoutOutputs) {
    delay_.Prepare(3, 2);
    delay_.SetDelay(3);
    for (const int32_t inputs : {2, -1}) {
        // Set beforehand, so that the false has to come from Process.
        result_ = true;
        Run(inputs, -1, 5);
        EXPECT_FALSE(result_) << inputs;
        Run(inputs, -1, 5, true);
    }
    // Silence shows that the line took in nothing from the calls without outputs, even when they
    // had inputs.
    EXPECT_THAT(Run(2, 2, 3), Each(Each(0)));
}

TEST_F(MultiChannelDelay, LetsOutWhatItHolds) {
    delay_.Prepare(100, 1);
    delay_.SetDelay(100);
    Run(1, 1, 100);
    EXPECT_EQ(Run(-1, 1, 64)[0][63], 64);
    EXPECT_TRUE(result_);
    const std::vector<float> last = Run(-1, 1, 64)[0];
    EXPECT_TRUE(result_);
    // The first block let out samples 1 to 64, so 65 to 100 fill places 0 to 35 here and silence
    // follows. The result turns false with the next block, which has nothing left to let out.
    EXPECT_EQ(last[35], 100);
    EXPECT_EQ(last[36], 0);
    Run(-1, 1, 64);
    EXPECT_FALSE(result_);
}

} // namespace
} // namespace Brisk::Audio::DSP
