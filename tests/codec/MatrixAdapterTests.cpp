/*
 * Checks how MatrixAdapter shows interleaved float or 16-bit samples as a matrix of channels by
 * frames, and how it converts between the two types when reading and writing.
 */
#include "codec/MatrixAdapter.h"

#include <cmath>
#include <gtest/gtest.h>
#include <vector>

namespace {

using swk::research::crypto::MatrixAdapter;

TEST(MatrixAdapter, ConvertsToInt16WithinRange) {
    // The scale is 32767 and the fraction is dropped: 0.5 gives 16383.5 and so 16383, and 2e-5
    // gives 0.66 and so 0.
    const struct {
        float sample;
        short expected;
    } cases[] = {{0.5f, 16383}, {-0.5f, -16383}, {1.0f, 32767},   {-1.0f, -32767},
                 {2e-5f, 0},    {1.5f, 32767},   {-7.0f, -32768}, {NAN, 0}};
    for (const auto& [sample, expected] : cases) {
        float source = sample;
        // Starts as 1, so that an expected 0 has to be written.
        short target = 1;
        EXPECT_EQ(MatrixAdapter(&source, 1, 1).getBufferAsInt16()(0, 0), expected) << sample;
        MatrixAdapter(&target, 1, 1).setConstant(sample);
        EXPECT_EQ(target, expected) << sample;
    }
}

TEST(MatrixAdapter, ReadsInt16AsFloat) {
    short samples[] = {32767, -32768};
    MatrixAdapter view(samples, 1, 2);
    EXPECT_EQ(view(0, 0), 1.0f);
    EXPECT_FLOAT_EQ(view.getBuffer()(0, 1), -1.0000305f);
}

TEST(MatrixAdapter, AddressesBlocksOfInterleavedSamples) {
    std::vector<float> samples{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    MatrixAdapter view(samples.data(), 2, 5);
    // Row 1, column 2 lies at 2 * 2 + 1 = 5, and the next columns are two samples apart.
    EXPECT_EQ(view.getBufferBlock(1, 2, 1, 3), Eigen::RowVector3f(5, 7, 9));
    // A larger matrix gives its top left corner.
    view.setBufferBlock(Eigen::MatrixXf::Constant(2, 4, -1), 0, 1, 1, 2);
    EXPECT_EQ(samples, (std::vector<float>{0, 1, -1, 3, -1, 5, 6, 7, 8, 9}));
}

} // namespace
