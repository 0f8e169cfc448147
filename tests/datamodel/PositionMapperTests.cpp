/*
 * Tests how parameter values map to positions from 0 to 1 and back, on linear and logarithmic
 * scales and through the response curves. A value goes through the mapper and then the back
 * function to become a position; the there function and the mapper lead back to the value. Other
 * tests cover snapping by type and the lookup of curves by number and keyword.
 */
#include "datamodel/ParamPositionMapper.h"
#include "datamodel/ParamValueCurve.h"

#include <cmath>
#include <cstring>
#include <gtest/gtest.h>
#include <memory>

namespace Brisk::DataModel::Objects {
namespace {

// A value goes to its position, through the response curve and back.
TEST(PositionMapper, EveryCurveMapsTheEndsExactlyAndTheRestClosely) {
    static constexpr struct {
        double min;
        double max;
        bool logarithmic;
    } Ranges[] = {{-12, 12, false},   {0, 49, false},  {-12.3, 0.1, false},
                  {1e-3, 1e6, false}, {3, 3.1, false}, {20, 20000, true},
                  {1e-3, 0.7, true},  {0.1, 49, true}, {5, 0.5, false}};
    for (const auto& range : Ranges) {
        std::unique_ptr<IParamPositionMapper> mapper;
        if (range.logarithmic)
            mapper = std::make_unique<CLogPositionMapper>(EParamType::Real, range.min, range.max);
        else
            mapper = std::make_unique<CLinearPositionMapper>(EParamType::Real, range.min, range.max);
        // The clone replaces the original, so the checks below also prove that it took over the
        // range.
        mapper.reset(mapper->Clone());
        // Goes one step past either end of the curves, so numbers without a curve must still yield
        // two functions that undo each other.
        for (int curve = -1; curve <= ParamValueCurveCount; ++curve) {
            SCOPED_TRACE(testing::Message() << range.min << ".." << range.max << " curve " << curve);
            const Math::IFunction* there = nullptr;
            const Math::IFunction* back = nullptr;
            GetParamValueCurveFunctions(static_cast<EParamValueCurve>(curve), there, back);
            const auto toPosition = [&](double value) {
                return back->Evaluate(mapper->ValueToPosition(value));
            };
            const auto toValue = [&](double position) {
                return mapper->PositionToValue(there->Evaluate(position));
            };
            // Compared without tolerance, as a rounding error at the ends would keep a parameter
            // from reaching its limits.
            EXPECT_EQ(toPosition(range.min), 0);
            EXPECT_EQ(toPosition(range.max), 1);
            EXPECT_EQ(toValue(0), range.min);
            EXPECT_EQ(toValue(1), range.max);
            for (int i = 0; i <= 100; ++i) {
                const double value = range.min + (range.max - range.min) * i / 100;
                // The tolerance grows with the width of the range: about 1e-3 for 1e-3 to 1e6, but
                // 1e-9 for ranges narrower than 1.
                const double tolerance = 1e-9 * std::max(1.0, std::fabs(range.max - range.min));
                EXPECT_NEAR(toValue(toPosition(value)), value, tolerance);
            }
        }
    }
}

TEST(PositionMapper, SnapsByTypeAndDoesNotClamp) {
    const CLinearPositionMapper gain(EParamType::Real, -12, 12);
    EXPECT_EQ(gain.ValueToPosition(0), 0.5);
    EXPECT_EQ(gain.PositionToValue(0.25), -6);
    // Positions outside of 0 to 1 go on along the line: -12 + 1.5 * 24 is 24.
    EXPECT_EQ(gain.PositionToValue(1.5), 24);
    const CLinearPositionMapper toggle(EParamType::Boolean, 0, 1);
    // The switch lies just above the middle: 0.5 still counts as 0.
    EXPECT_EQ(toggle.ValueToPosition(0.5), 0);
    EXPECT_EQ(toggle.ValueToPosition(0.51), 1);
    EXPECT_EQ(toggle.PositionToValue(0.5), 0);
    const CLinearPositionMapper count(EParamType::Integer, 0, 10);
    // Snapping is done on the value in both directions: 3.3 becomes 3, and 2.5 becomes 3 before it
    // is divided by 10.
    EXPECT_EQ(count.PositionToValue(0.33), 3);
    EXPECT_EQ(count.ValueToPosition(2.5), 0.3);
    // An empty range can't be divided by, so the result is the plain distance 7 - 5.
    EXPECT_EQ(CLinearPositionMapper(EParamType::Real, 5, 5).ValueToPosition(7), 2);

    EXPECT_NEAR(CLogPositionMapper(EParamType::Real, 20, 20000).ValueToPosition(std::sqrt(20.0 * 20000)), 0.5,
                1e-15);
    // 0 has no logarithm, so the scale shrinks to a step: 1 at the maximum and 0 just below it.
    const CLogPositionMapper fromZero(EParamType::Real, 0, 8);
    EXPECT_EQ(fromZero.ValueToPosition(8), 1);
    EXPECT_EQ(fromZero.ValueToPosition(7.9), 0);
    // Halves round away from zero, and the result may leave the range, as 3 does with a maximum of
    // 1.
    EXPECT_EQ(SnapParamValue(EParamType::Integer, -2.5, 0, 10), -3);
    EXPECT_EQ(SnapParamValue(EParamType::Integer, 2.5, 0, 1), 3);
}

TEST(ValueCurve, Names) {
    EXPECT_STREQ(GetParamValueCurveNames(EParamValueCurve::SquareRoot)->storedName, "Square Root");
    EXPECT_STREQ(GetParamValueCurveNames(EParamValueCurve::Exp3)->displayName, "Slow 5");
    EXPECT_EQ(GetParamValueCurveNames(static_cast<EParamValueCurve>(13)), nullptr);
    EXPECT_EQ(GetParamValueCurveByKeyword("square_root"), EParamValueCurve::SquareRoot);
    // The lookup by keyword falls back to Linear, also for null, whereas the one by number returns
    // null for a missing curve.
    for (const char* unknown : {"linear", "Log", "", static_cast<const char*>(nullptr)})
        EXPECT_EQ(GetParamValueCurveByKeyword(unknown), EParamValueCurve::Linear);
}

} // namespace
} // namespace Brisk::DataModel::Objects
