/*
 * Checks the step that redraws a voice where it, or the rest of the mix without it, leaves the
 * range from -1 to 1, and the quadratic solver that serves as its measure. Repair calls that step
 * directly and reads the row back, without decoding anything. Within a run, voice and rest are to
 * change as little as possible from sample to sample while both stay in range; the samples at the
 * two ends of a run are kept. Small cases have fixed results, long ones are compared with the
 * solver or with plain clipping.
 */
#include "codec/Decoder.h"
#include "codec/QuadProg.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using namespace swk::research::crypto;

const std::atomic<bool> kGoOn{false};

std::vector<float> Repair(std::vector<float> voice, std::vector<float> mix) {
    const MatrixAdapter input(mix.data(), 1, static_cast<int>(mix.size()));
    const Decoder decoder("", input, 44100, input, kGoOn);
    DecodedRow row;
    row.samples = std::move(voice);
    decoder.detectAndRemoveClipping(input, row, 0);
    return row.samples;
}

TEST(ClippingRepair, RedrawsWhatLeavesTheRange) {
    const struct {
        const char* name;
        std::vector<float> voice, mix, expected;
    } cases[] = {
        {"one sample", {0, 0.4f, 1.2f, 0.5f, 0}, {0, 0.5f, 1.5f, 0.6f, 0}, {0, 0.4f, 1, 0.5f, 0}},
        {"two samples", {0.9f, 1.1f, 1.2f, 0.8f, 0}, {0.95f, 1.6f, 1.7f, 0.9f, 0}, {0.9f, 1, 1, 0.8f, 0}},
        {"even split", {0, 1.5f, 1.5f, 0, 0}, {0, 0.5f, 0.5f, 0, 0}, {0, 0.25f, 0.25f, 0, 0}},
        {"the rest is clipped", {0, 0.2f, 0.2f, 0, 0}, {0, 1.8f, 1.8f, 0, 0}, {0, 0.9f, 0.9f, 0, 0}},
        {"full scale is in range", {0, 1, -1, 0}, {0, 0, 0, 0}, {0, 1, -1, 0}},
        {"ends are never looked at", {2, 0, 0, 2}, {0, 0, 0, 0}, {2, 0, 0, 2}},
        {"opens too late", {0, 0, 2, 0}, {0, 0, 0, 0}, {0, 0, 2, 0}},
        {"too short", {2, 2}, {0, 0}, {2, 2}},
    };
    // In "the rest is clipped" the voice fits at 0.2, but the rest, 1.8 - 0.2 = 1.6, does not, so
    // both get 0.9. A run cannot begin at the last sample but one, which is why the 2 stays in
    // "opens too late".
    for (const auto& test : cases) {
        const std::vector<float> repaired = Repair(test.voice, test.mix);
        for (std::size_t i = 0; i < repaired.size(); ++i) {
            EXPECT_NEAR(repaired[i], test.expected[i], 1e-6) << test.name << ' ' << i;
        }
    }
}

// One repair takes 218 samples; the one between two repairs is their common end.
TEST(ClippingRepair, CutsLongRuns) {
    std::vector<float> voice(400, 0.0f);
    std::fill_n(voice.begin() + 10, 300, 1.5f);
    // The run begins at 10, so the first repair covers 10 to 227 and 228 keeps its 1.5. The margin
    // above 1 leaves room for rounding.
    const std::vector<float> repaired = Repair(voice, std::vector<float>(400, 0.9f));
    for (int i = 0; i < 400; ++i) {
        EXPECT_EQ(std::abs(repaired[i]) > 1.000001f, i == 228) << i;
    }
}

// A voice that comes out 6 dB too loud for short moments, and so beyond full scale.
TEST(ClippingRepair, ComesCloserThanClipping) {
    constexpr int kFrames = 4000;
    std::vector<float> original(kFrames), mix(kFrames), voice(kFrames);
    for (int i = 0; i < kFrames; ++i) {
        original[i] = 0.8f * std::sin(0.02f * float(i));
        mix[i] = original[i] + 0.1f * std::sin(0.07f * float(i));
        // Doubled peaks lie between 1.4 and 1.6. Clipped to 1, they are still at least 0.2 away
        // from the original, which never exceeds 0.8.
        voice[i] = original[i] * (std::abs(original[i]) > 0.7f ? 2 : 1);
    }
    const std::vector<float> repaired = Repair(voice, mix);
    double clippedError = 0, repairedError = 0;
    for (int i = 0; i < kFrames; ++i) {
        clippedError += std::abs(std::clamp(voice[i], -1.0f, 1.0f) - original[i]);
        repairedError += std::abs(repaired[i] - original[i]);
    }
    EXPECT_GT(clippedError, 100);
    EXPECT_LT(repairedError, 0.25 * clippedError);
}

// Runs with many samples at their bounds are solved in another way. The solver's own answer is the measure.
TEST(ClippingRepair, RedrawsLoudLowNotesAsTheSolverDoes) {
    using namespace QuadProgPP;
    constexpr int kFrames = 2000, kInner = 218;
    std::vector<float> mix(kFrames), voice(kFrames);
    for (int i = 0; i < kFrames; ++i) {
        mix[i] = 1.9f * std::sin(0.004f * float(i)) * std::cos(0.03f * float(i));
        voice[i] = 2.5f;
    }
    const std::vector<float> repaired = Repair(voice, mix);
    // As a quadratic form this matrix sums the squared steps between neighbours. It counts twice
    // in the curvature below, once for the voice and once for the rest.
    Matrix smoothness = 2 * Matrix::Identity(kInner, kInner);
    smoothness.diagonal(1).setConstant(-1);
    smoothness.diagonal(-1).setConstant(-1);
    Matrix bounds(kInner, 2 * kInner);
    bounds << Matrix::Identity(kInner, kInner), -Matrix::Identity(kInner, kInner);
    int atBounds = 0;
    // Neighbouring repairs share an end, so starts lie 219 apart. The ends are fixed and enter the
    // slope as 2 * voice - mix, which is the voice minus the rest.
    for (int start = 0; start + kInner + 1 < kFrames - 1; start += kInner + 1) {
        const Vector target = Eigen::Map<Eigen::VectorXf>(&mix[start + 1], kInner).cast<double>();
        Vector slope = -smoothness * target, offsets(2 * kInner), solution;
        slope[0] -= 2.0 * repaired[start] - mix[start];
        slope[kInner - 1] -= 2.0 * repaired[start + kInner + 1] - mix[start + kInner + 1];
        // The solver takes each bound as a sum that must not be negative. For a mix of 1.9 the
        // offsets are -0.9 and 1, so the voice has to lie between 0.9 and 1; below that the rest
        // would exceed 1.
        offsets << (1 - target.array()).cwiseMin(1), (1 + target.array()).cwiseMin(1);
        // The solver overwrites this matrix, so each round needs a new one.
        Matrix curvature = 2 * smoothness;
        solve_quadprog(curvature, slope, Matrix(kInner, 0), Vector(0), bounds, offsets, solution);
        atBounds += static_cast<int>(((bounds.transpose() * solution + offsets).array() < 1e-9).count());
        for (int i = 0; i < kInner; ++i) {
            ASSERT_NEAR(repaired[start + 1 + i], solution[i], 1e-5) << start + 1 + i;
        }
    }
    // Makes sure that the signal does push many samples to their bounds, which is the case this
    // test is about.
    EXPECT_GT(atBounds, 300);
}

// No split keeps both parts in range; the run is still redrawn.
TEST(ClippingRepair, GoesOnWithoutASolution) {
    // Two parts of at most 1 cannot add up to 2.5; even halves would be 1.25. Sample 5 lies
    // outside the run and keeps its value.
    const std::vector<float> repaired =
        Repair({0, 2.5f, 2.5f, 2.5f, 0, 0.5f, 0}, {0, 2.5f, 2.5f, 2.5f, 0, 0.5f, 0});
    for (const float sample : repaired) {
        EXPECT_LE(std::abs(sample), 1.6f);
    }
    EXPECT_EQ(repaired[5], 0.5f);
}

TEST(QuadProg, FindsTheMinimum) {
    using namespace QuadProgPP;
    const struct {
        const char* name;
        Matrix equalities, inequalities;
        Vector equalityOffsets, inequalityOffsets, expected;
        double value;
    } cases[] = {
        {"free", Matrix(2, 0), Matrix(2, 0), Vector(0), Vector(0), Eigen::Vector2d(1, 2), -5},
        {"on a line", Eigen::Vector2d(1, 1), Matrix(2, 0), Vector::Constant(1, -1), Vector(0),
         Eigen::Vector2d(0, 1), -3},
        {"in a box", Matrix(2, 0), -Matrix::Identity(2, 2), Vector(0), Eigen::Vector2d(3, 1.5),
         Eigen::Vector2d(1, 1.5), -4.75},
        {"line and box", Eigen::Vector2d(1, 1), -Matrix::Identity(2, 2), Vector::Constant(1, -1),
         Eigen::Vector2d(3, 0.5), Eigen::Vector2d(0.5, 0.5), -2.5},
        // Leaves a constraint again on the way.
        {"corner", Matrix(2, 0), (Matrix(2, 3) << -1, -1, -1, -0.1, -1, 0).finished(), Vector(0),
         Eigen::Vector3d(0.5, 1, 5), Eigen::Vector2d(0, 1), -3},
    };
    // With this G and slope the value is (x - 1)^2 + (y - 2)^2 - 5. Each column of a constraint
    // matrix is one condition: its product with x plus the offset is 0 for equalities and at least
    // 0 for inequalities. On the line x + y - 1 = 0 the point nearest to (1, 2) is (0, 1), with 1
    // + 1 - 5 = -3.
    for (const auto& test : cases) {
        Matrix G = 2 * Matrix::Identity(2, 2);
        Vector x;
        const double value = solve_quadprog(G, Eigen::Vector2d(-2, -4), test.equalities, test.equalityOffsets,
                                            test.inequalities, test.inequalityOffsets, x);
        EXPECT_NEAR(value, test.value, 1e-9) << test.name;
        EXPECT_TRUE(x.isApprox(test.expected, 1e-9) || (x - test.expected).norm() < 1e-9)
            << test.name << ' ' << x.transpose();
    }
}

TEST(QuadProg, RefusesWhatItCannotSolve) {
    using namespace QuadProgPP;
    const Vector none(0), zero = Vector::Zero(2);
    Vector x;
    Matrix G = Matrix::Identity(2, 2);
    // The columns ask for x >= 1 and x <= -1 at once, which the solver answers with infinity. The
    // other cases throw: a repeated equality as a runtime error, a matrix that is not square or
    // not positive definite as a logic error.
    const Matrix apart = (Matrix(2, 2) << 1, -1, 0, 0).finished();
    EXPECT_EQ(solve_quadprog(G, zero, Matrix(2, 0), none, apart, Eigen::Vector2d(-1, -1), x), INFINITY);
    G = Matrix::Identity(2, 2);
    EXPECT_THROW(solve_quadprog(G, zero, Matrix::Ones(2, 2), zero, Matrix(2, 0), none, x),
                 std::runtime_error);
    G = Matrix::Identity(2, 3);
    EXPECT_THROW(solve_quadprog(G, zero, Matrix(2, 0), none, Matrix(2, 0), none, x), std::logic_error);
    G = -Matrix::Identity(2, 2);
    testing::internal::CaptureStdout();
    EXPECT_THROW(solve_quadprog(G, zero, Matrix(2, 0), none, Matrix(2, 0), none, x), std::logic_error);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "A: \n -1, -0, \n -0, -1\n");
}

} // namespace
