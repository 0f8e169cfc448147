/*
 * Tests what stands between a parameter and a widget. CParamViewerConfig turns values into
 * positions by way of mapper, curve, reversal, zoom and number of steps, and back again.
 * CParamViewer follows a parameter through such a config, and the controls also write to their
 * object and open gestures on it. The tests compare positions in tables and events as letters in a
 * CEventLog. Gestures get the most care: a control ends one that it began, once and on the same
 * object, even if it is reconnected or destroyed.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/controls/ParamControl.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "datamodel/controls/StringViewer.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <optional>

namespace Brisk::DataModel::Controls {
namespace {

using Objects::EParamType;

class CRangedParam : public Objects::CCaptureParam {
public:
    explicit CRangedParam(double min = 0, double max = 10, EParamType type = EParamType::Real) {
        GetInfo().SetType(type);
        // The maximum goes first, so that a minimum such as 20 isn't set while the maximum is
        // still lower.
        GetInfo().SetMax(max);
        GetInfo().SetMin(min);
    }
};

TEST(ParamViewerConfig, MapsBothWays) {
    // Value and position must lead to each other on a range of 0 to 10. With zoom 2 half of the
    // range is in view, and offset 0.5 centres it on 2.5 to 7.5, so 2.5 is at 0 and 10 lies
    // outside at 1.5.
    struct {
        const char* what;
        void (*configure)(CParamViewerConfig&);
        double value;
        double position;
    } const cases[] = {
        {"plain", [](CParamViewerConfig&) {}, 2.5, 0.25},
        {"reverse", [](CParamViewerConfig& c) { c.SetReverse(true); }, 2.5, 0.75},
        {"straight line", [](CParamViewerConfig& c) { c.SetUseParamMapper(false); }, 10, 1},
        {"curve", [](CParamViewerConfig& c) { c.SetValueCurve(Objects::EParamValueCurve::Square); }, 2.5,
         0.5},
        {"functions",
         [](CParamViewerConfig& c) {
             // The first function leads from position to value, the second back. 5 lies at 0.5 in
             // the range, and its square gives the position 0.25.
             c.SetCurveFunctions(Math::FunctionsLibrary::GetSquareRoot(),
                                 Math::FunctionsLibrary::GetSquare());
         },
         5, 0.25},
        {"zoom in the middle", [](CParamViewerConfig& c) { c.SetOffset(0.5), c.SetZoom(2); }, 2.5, 0},
        {"outside of the view", [](CParamViewerConfig& c) { c.SetOffset(0.5), c.SetZoom(2); }, 10, 1.5},
        {"quarters", [](CParamViewerConfig& c) { c.SetPositionsCount(5); }, 7.5, 0.75},
    };
    const CRangedParam param;
    for (const auto& row : cases) {
        SCOPED_TRACE(row.what);
        CParamViewerConfig config(param.GetInfo());
        row.configure(config);
        EXPECT_DOUBLE_EQ(config.ValueToPosition(row.value, false), row.position);
        // With true the position is kept within the view, so 1.5 becomes 1.
        EXPECT_DOUBLE_EQ(config.ValueToPosition(row.value, true), std::min(row.position, 1.0));
        EXPECT_DOUBLE_EQ(config.PositionToValue(row.position), row.value);
    }

    CParamViewerConfig config(param.GetInfo());
    config.SetPositionsCount(5);
    // Five positions are four steps of 0.25, and 0.34 is nearest to the first.
    EXPECT_EQ(config.ValueToPosition(3.4, true), 0.25);
    config.SetReverse(true);
    // Reversal keeps the ends of the scale at 0 and 1 and only swaps what lies there, so the
    // default of 0 is now at 1.
    EXPECT_EQ(config.GetMinPosition(true), 0);
    EXPECT_EQ(config.GetMaxPosition(true), 1);
    EXPECT_EQ(config.GetDefaultPosition(true), 1);
    config.SetLogarithmic(true);
    config.SetReverse(false);
    EXPECT_EQ(config.ValueToPosition(7, true), 0) << "no ratio to a minimum of 0";
}

TEST(ParamViewerConfig, CountsPositionsByTypeAndZoom) {
    const CRangedParam real, whole(0, 4, EParamType::Integer), state(10, 11, EParamType::Boolean),
        endless(-3e9, 3e9, EParamType::Integer);
    // -1 means that positions are continuous. Whole numbers have a natural count, 5 for 0 to 4,
    // which a request can lower but not raise. 0 is stored as 1, other negative requests bring the
    // natural count back, and 6e9 values are cut to INT32_MAX.
    struct {
        const CRangedParam& param;
        int32_t natural, asked, stored;
    } const counts[] = {{real, -1, 7, 7},  {real, -1, 0, 1}, {real, -1, -5, -1},
                        {whole, 5, 10, 5}, {whole, 5, 3, 3}, {whole, 5, 0, 1},
                        {whole, 5, -1, 5}, {state, 2, 3, 2}, {endless, INT32_MAX, -1, INT32_MAX}};
    for (const auto& row : counts) {
        CParamViewerConfig config(row.param.GetInfo());
        EXPECT_EQ(config.GetPositionsCount(), row.natural);
        config.SetPositionsCount(row.asked);
        EXPECT_EQ(config.GetPositionsCount(), row.stored);
        config.ResetPositionsCount();
        EXPECT_EQ(config.GetPositionsCount(), row.natural);
    }
    CParamViewerConfig single(whole.GetInfo());
    // A single position leaves no step to divide by, so even the maximum is at 0.
    single.SetPositionsCount(0);
    EXPECT_EQ(single.ValueToPosition(4, true), 0);
    const CParamViewerConfig states(state.GetInfo());
    EXPECT_EQ(states.PositionToValue(0.3), 10);
    EXPECT_EQ(states.PositionToValue(1), 11);

    // The 10 steps are multiplied by the largest power of the factor within the zoom: zoom 5 and
    // factor 2 give 4, so 41 positions, of which 40 / 5 + 1 = 9 are visible. Factor 1 takes the
    // whole part of the zoom instead, 2 for 2.5. The maximum caps the multiplier, with 0 acting as
    // 1 and -1 as no limit.
    struct {
        double zoom;
        int32_t factor, max, zoomed;
        double visible;
    } const zooms[] = {{5, 2, -1, 41, 9},         {5, 2, 3, 31, 7}, {2.5, 1, -1, 21, 9},
                       {1000, 10, -1, 10001, 11}, {5, 2, 0, 11, 3}, {1e300, 2, -1, INT32_MAX, 1}};
    for (const auto& row : zooms) {
        CParamViewerConfig config(real.GetInfo());
        config.SetPositionsCount(11);
        config.SetZoom(row.zoom);
        // Zoom alone doesn't change the count until SetPositionsZoom allows it.
        EXPECT_EQ(config.GetZoomedPositionsCount(), 11);
        config.SetPositionsZoom(true);
        config.SetPositionsZoomFactor(row.factor);
        config.SetMaxPositionsZoom(row.max);
        EXPECT_EQ(config.GetZoomedPositionsCount(), row.zoomed) << row.zoom;
        EXPECT_DOUBLE_EQ(config.GetVisiblePositionsCount(), row.visible) << row.zoom;
    }
}

TEST(ParamViewerConfig, AnnouncesChanges) {
    CRangedParam param, whole(0, 4, EParamType::Integer);
    CParamViewerConfig config(param.GetInfo());
    CEventLog log;
    log.Watch(config.GetConfigChangedEvent(), 'c');
    log.Watch(config.GetZoomChangedEvent(), 'z');
    log.Watch(config.GetOffsetChangedEvent(), 'o');
    log.Watch(config.GetReverseChangedEvent(), 'r');
    log.Watch(config.GetInfoChangedEvent(), 'i');
    // The second round sets the same values and must add nothing to the letters of the first.
    for (int i = 0; i < 2; ++i) {
        config.SetZoom(3);
        config.SetOffset(1);
        config.SetReverse(true);
        config.SetLogarithmic(true);
        config.SetPositionsCount(3);
    }
    EXPECT_EQ(log.Take(), "zcocrccc");
    // A zoom below 1 is raised to 1, which is still a change from 3.
    config.SetZoom(0.5);
    EXPECT_EQ(config.GetZoom(), 1);
    EXPECT_EQ(log.Take(), "zc");
    param.GetInfo().SetMax(20);
    EXPECT_EQ(log.Take(), "c");
    // A new range keeps the count that was asked for, but a new info, as below, goes back to the
    // natural one.
    EXPECT_EQ(config.GetPositionsCount(), 3);
    config.SetParamInfo(whole.GetInfo());
    EXPECT_EQ(log.Take(), "ci");
    EXPECT_EQ(config.GetPositionsCount(), 5);
    // The config has left this info and must not hear it any more.
    param.GetInfo().SetMax(30);
    EXPECT_EQ(log.Take(), "");
}

TEST(ParamViewer, FollowsTheParameter) {
    CRangedParam param, other;
    param.SetValue(5);
    other.SetValue(10);
    CParamViewer viewer(param);
    CEventLog log;
    log.Watch(viewer.GetPositionChangedEvent(), 'p');
    log.Watch(viewer.GetCapture().GetBeginCaptureEvent(), 'b');
    log.Watch(viewer.GetCapture().GetEndCaptureEvent(), 'e');
    EXPECT_EQ(viewer.GetPosition(), 0.5);
    // 5 is now a quarter of the range, so the position moves although the value doesn't.
    param.GetInfo().SetMax(20);
    EXPECT_EQ(viewer.GetPosition(), 0.25);
    viewer.SetReverse(true);
    EXPECT_EQ(viewer.GetPosition(), 0.75);
    param.BeginCapture();
    param.SetValue(10);
    EXPECT_EQ(log.Take(), "ppbp");
    EXPECT_FALSE(viewer.IsCaptured()) << "somebody else's gesture";
    // The gesture is still open on the old parameter, so the viewer's listeners must get its end
    // here, since they won't hear the real one. The p is for the other value: 10 of 10, reversed,
    // is at 0.
    viewer.Connect(other);
    EXPECT_EQ(log.Take(), "ep");
    EXPECT_EQ(viewer.GetPosition(), 0);
    param.EndCapture();
    param.SetValue(0);
    EXPECT_EQ(log.Take(), "");
}

// The values come from exact fractions and 40 digits: 20 * 1000^x, x being the position in the whole range,
// on the nearest of 41 or 401 steps.
TEST(ParamControl, WritesLogarithmicZoomedFinePositions) {
    // Zoom 4 shows a quarter of the range, starting at 0.25 * (1 - 1/4) = 0.1875, so position 0
    // writes 20 * 1000^0.1875 = 73.03. On 40 coarse steps that is 7.5, rounded to 8, so x is 0.2
    // and the value 79.62. On 400 fine steps it is exactly 75. Reversal turns the whole range and
    // not just the view, so x becomes 0.8125 and the value 5476.84.
    constexpr struct {
        double position, continuous, coarse, fine, fineReverse;
    } Table[] = {{0, 73.034825451, 79.6214341107, 73.034825451, 5476.83926853},
                 {0.1, 86.8020527289, 94.6302517923, 86.8020527289, 4608.18595211},
                 {0.333, 129.801585006, 133.668783514, 129.130845807, 3097.63323782},
                 {0.5, 173.192864672, 188.812175257, 173.192864672, 2309.56396938},
                 {0.75, 266.704286433, 266.704286433, 266.704286433, 1499.78841866},
                 {1, 410.705005291, 447.744227714, 410.705005291, 973.935050332}};
    CRangedParam frequency(20, 20000);
    CParamControl control(frequency);
    control.SetLogarithmic(true);
    control.SetZoom(4);
    control.SetOffset(0.25);
    control.SetPositionsZoom(true);
    control.SetPositionsZoomFactor(2);
    const auto check = [&](double position, double expected) {
        control.SetPosition(position);
        // Compares the ratio, as the values differ widely in size.
        EXPECT_NEAR(frequency.GetValue() / expected, 1, 1e-11) << position;
    };
    for (const auto& row : Table) {
        control.SetPositionsCount(-1);
        check(row.position, row.continuous);
        EXPECT_NEAR(control.GetPosition(), row.position, 1e-12);
        // 10 steps times zoom 4 make 41 positions, and fine mode has ten times as many steps, so
        // 401.
        control.SetPositionsCount(11);
        check(row.position, row.coarse);
        control.SetFineMode(true);
        check(row.position, row.fine);
        control.SetReverse(true);
        check(row.position, row.fineReverse);
        // All rows share the control, so both modes must be off again before the next one starts.
        control.SetReverse(false);
        control.SetFineMode(false);
    }
}

TEST(ParamControl, WritesWhileEnabled) {
    CRangedParam param;
    param.GetInfo().SetDefault(7);
    CParamControl control(param);
    // Positions outside of 0 to 1 are clamped to the ends. NaN is ignored, so the 2.5 of the row
    // before it stays.
    const struct {
        double position, value;
    } cases[] = {{1.7, 10}, {0.25, 2.5}, {std::nan(""), 2.5}, {-0.2, 0}};
    for (const auto& row : cases) {
        control.SetPosition(row.position);
        EXPECT_EQ(param.GetValue(), row.value);
    }
    control.ResetToDefault();
    EXPECT_EQ(param.GetValue(), 7);

    CEventLog log;
    log.WatchCapture(param);
    log.Watch(control.GetEnableChangedEvent(), 'x');
    // A disabled control still passes its gesture on, as b and e, but neither its position nor its
    // reset is written. The only v comes from the parameter's own SetValue.
    control.Enable(false);
    control.BeginCapture();
    control.SetPosition(0);
    control.EndCapture();
    param.SetValue(3);
    control.ResetToDefault();
    EXPECT_EQ(log.Take(), "xbev");
}

TEST(ParamControl, FineModeMultipliesPositions) {
    CRangedParam real, whole(0, 4, EParamType::Integer);
    CParamControl control(real);
    control.SetPositionsCount(11);
    control.SetFineMode(true);
    // Fine mode multiplies the steps and not the positions: 10 * 10 + 1.
    EXPECT_EQ(control.GetPositionsCount(), 101);
    control.SetFineSteps(0);
    EXPECT_EQ(control.GetFineSteps(), 1);
    EXPECT_EQ(control.GetPositionsCount(), 11);
    control.SetFineSteps(4);
    EXPECT_EQ(control.GetPositionsCount(), 41);
    CEventLog log;
    log.Watch(control.GetConfigChangedEvent(), 'c');
    // Leaving fine mode must bring back the 11 positions, and without a config event.
    control.SetFineMode(false);
    EXPECT_EQ(control.GetPositionsCount(), 11);
    EXPECT_EQ(log.Take(), "");

    control.SetFineSteps(INT32_MAX);
    control.SetFineMode(true);
    EXPECT_FALSE(control.IsFineMode()) << "more positions than can be counted";
    EXPECT_EQ(control.GetPositionsCount(), 11);

    control.SetFineSteps(10);
    control.SetFineMode(true);
    control.Connect(whole);
    EXPECT_FALSE(control.IsFineMode()) << "no values in between";
    // Fine mode is refused for whole numbers, so switching it off must not bring back a count from
    // the former parameter.
    control.SetFineMode(true);
    control.SetFineMode(false);
    EXPECT_EQ(control.GetPositionsCount(), 5);
}

TEST(ParamControl, SkinsMarkItWithoutAGesture) {
    CRangedParam param;
    CParamControl control(param);
    // Only the control's own capture is marked. The parameter gets no begin, so nobody who listens
    // to it takes this for an edit.
    control.BeginMirrorCapture();
    EXPECT_TRUE(control.GetCapture().IsCaptured());
    EXPECT_FALSE(param.IsCaptured());
    // This call takes the mark away again.
    control.RepeatMirrorCapture();
    EXPECT_FALSE(control.GetCapture().IsCaptured());
}

// Hosts record automation between the two: a gesture must neither stay open nor end twice.
template <class Control>
class ControlGestures : public testing::Test {};
// A typed test gets a single type, so each control travels together with the object that it edits.
template <class Control, class Target>
struct SPair {
    using C = Control;
    using T = Target;
};
using Controls = testing::Types<SPair<CParamControl, CRangedParam>, SPair<CParamTextControl, CRangedParam>,
                                SPair<CStringControl, Objects::CCaptureString>>;
TYPED_TEST_SUITE(ControlGestures, Controls);

TYPED_TEST(ControlGestures, EndOnceOnTheirObject) {
    typename TypeParam::T first, second;
    // The optional lets the test destroy the control at a chosen moment. The objects and logs are
    // declared so that the control never outlives its target.
    std::optional<typename TypeParam::C> control(first);
    CEventLog firstLog, secondLog, controlLog;
    firstLog.WatchCapture(first);
    secondLog.WatchCapture(second);

    control->EndCapture();
    control->BeginCapture();
    control->BeginCapture();
    // Must end the open gesture on the first object and not carry it over to the second. The
    // EndCapture after it then finds nothing to end.
    control->Connect(second);
    EXPECT_FALSE(control->IsCaptured());
    control->EndCapture();
    EXPECT_EQ(firstLog.Take(), "be") << "reconnected";
    EXPECT_EQ(secondLog.Take(), "");

    control->BeginCapture();
    EXPECT_TRUE(control->IsCaptured());
    // Destroying the control with an open gesture must close it on the object, or that would stay
    // captured for good.
    control.reset();
    EXPECT_EQ(secondLog.Take(), "be") << "destroyed";
    EXPECT_FALSE(second.IsCaptured());

    // Somebody else's gesture is none of the control's business.
    first.BeginCapture();
    control.emplace(first);
    // Neither the reconnection nor the destruction may send an e, because this control began no
    // gesture.
    control->Connect(second);
    control.reset();
    EXPECT_EQ(firstLog.Take(), "b");
}

// Widgets own their control together with its listeners, which may be gone first.
TEST(ParamControl, IsSilentWhileItDies) {
    CRangedParam param;
    std::optional<CParamControl> control(param);
    std::string heard;
    System::CCall listener([&] { heard += '!'; });
    control->BeginCapture();
    control->GetEndCaptureEvent().Connect(listener);
    // Both events belong to the control, not to the parameter. The gesture on the parameter must
    // still end, which the last check proves.
    control->GetCapture().GetEndCaptureEvent().Connect(listener);
    control.reset();
    EXPECT_EQ(heard, "");
    EXPECT_FALSE(param.IsCaptured());
}

} // namespace
} // namespace Brisk::DataModel::Controls
