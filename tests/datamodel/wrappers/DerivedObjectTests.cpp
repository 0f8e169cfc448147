/*
 * Checks capture objects whose values come from other ones: formulas, parameters that read a curve
 * or surface at a position, and histories recorded over time. A test connects sources to such an
 * object, changes a source, then compares the value and what CEventLog heard. In the log's text b
 * stands for the begin of a gesture, v for a value and e for the end, in the order they came. Take
 * also empties the log, so a comparison covers what happened since the one before. Histories move
 * on when the test calls Tick on its manual timers.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/wrappers/FunctionValueParam.h"
#include "datamodel/wrappers/ObjectOverTime.h"
#include "datamodel/wrappers/ParametrizedCaptureObject.h"
#include "math/Constant.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Objects {
namespace {

class CWideParam : public CCaptureParam {
public:
    // The limits come before the value, since a parameter holds what it is given within its range.
    explicit CWideParam(double value = 0) {
        GetInfo().SetMin(-100);
        GetInfo().SetMax(100);
        SetValue(value);
    }
};

constexpr Math::CFormulaFactory Formulas;

TEST(FormulaParam, FollowsItsParameters) {
    CWideParam a(1), b(2), other(10);
    CFormulaParam sum(Formulas.CreateParametrizedConstant("a + b"));
    EXPECT_EQ(sum.GetValue(), 0);
    sum.ConnectParam("a", a);
    sum.ConnectParam("b", b);
    CEventLog log;
    log.WatchCapture(sum);
    EXPECT_EQ(sum.GetValue(), 3);
    a.SetValue(5);
    EXPECT_EQ(log.Take(), "v");
    EXPECT_EQ(sum.GetValue(), 7);

    // Names that do not occur in the formula connect nothing, so the change of other to 11 is not
    // heard.
    sum.ConnectParam("", other);
    sum.ConnectParam("unknown", other);
    other.SetValue(11);
    EXPECT_EQ(log.Take(), "");
    // Connecting a name again replaces its source: other gives 11 and b still 2, hence 13 below.
    // From here on the old a has no effect.
    sum.ConnectParam("a", other);
    EXPECT_EQ(log.Take(), "v");
    a.SetValue(6);
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(sum.GetValue(), 13);
    // Without sources the formula keeps its last result. Had other still counted, its 0 would have
    // made the sum 2.
    sum.Disconnect();
    other.SetValue(0);
    EXPECT_EQ(log.Take(), "");
    EXPECT_EQ(sum.GetValue(), 13);
}

TEST(FormulaParam, GesturesCountAsOne) {
    CWideParam a, b, c;
    CFormulaParam sum(Formulas.CreateParametrizedConstant("a + b"));
    c.BeginCapture();
    sum.ConnectParam("a", a);
    sum.ConnectParam("b", c);
    CEventLog log;
    log.WatchCapture(sum);
    // The gesture was under way before the connection.
    c.EndCapture();
    EXPECT_EQ(log.Take(), "");
    // The two gestures overlap. The first begins the one of the sum, the second adds no event, and
    // the end of a is not passed on because c still holds on.
    a.BeginCapture();
    c.BeginCapture();
    a.EndCapture();
    EXPECT_EQ(log.Take(), "b");
    EXPECT_FALSE(sum.IsCaptured());
    // A source that is replaced in its gesture ends it.
    sum.ConnectParam("b", b);
    // The end comes before the value. The sum is 0 with either source, but a new connection is
    // announced all the same.
    EXPECT_EQ(log.Take(), "ev");
    b.BeginCapture();
    sum.Disconnect();
    EXPECT_EQ(log.Take(), "b");
}

TEST(FormulaCurve, FollowsCurvesAndSurfaces) {
    CCaptureCurve gain;
    CCaptureSurface shape;
    CFormulaCurve curve(Formulas.CreateParametrizedFunction("gain(x) * 2 + shape(x, x)", "x"));
    curve.ConnectCurve("gain", gain);
    curve.ConnectSurface("shape", shape);
    CEventLog log;
    log.WatchCapture(curve);
    gain.SetValue(Math::FunctionsLibrary::GetSquare());
    // The gain gives 9 * 2 = 18 and the untouched surface gives 3 at (3, 3). With the product it
    // gives 9, hence 27 below.
    EXPECT_EQ(curve.GetValue().Evaluate(3), 21);
    shape.SetValue(Math::FunctionsLibrary::GetProduct());
    EXPECT_EQ(curve.GetValue().Evaluate(3), 27);
    EXPECT_EQ(log.Take(), "vv");
    const CFormulaSurface surface(Formulas.CreateParametrizedBinaryFunction("x - y", "x", "y"));
    EXPECT_EQ(surface.GetValue().Evaluate(5, 3), 2);
}

TEST(FunctionValueParam, ReadsTheFunctionAtItsParameters) {
    CCaptureCurve curve;
    CCaptureSurface surface;
    CWideParam x(3), y(5);
    CCaptureCurveValueParam onCurve(&curve, nullptr);
    CCaptureSurfaceValueParam onSurface(&surface, &x, &y);
    EXPECT_EQ(onSurface.GetValue(), 4);

    CParamInfo axis(EParamType::Real, "level", "dB", "", nullptr, nullptr, -60, 6, -6);
    CEventLog log;
    log.WatchCapture(onCurve);
    // The value read from a curve is described by the curve's y axis, so limits and default come
    // from there, also when the axis is set after the connection.
    curve.GetInfo().SetYInfo(axis);
    EXPECT_EQ(onCurve.GetInfo().GetMin(), -60);
    EXPECT_EQ(onCurve.GetValue(), -6) << "the default while something is missing";
    onCurve.SetXParam(&x);
    curve.SetValue(Math::FunctionsLibrary::GetSquare());
    // 9 is above the axis maximum of 6: what the function returns is passed on without being
    // limited.
    EXPECT_EQ(onCurve.GetValue(), 9);
    x.SetValue(4);
    EXPECT_EQ(onCurve.GetValue(), 16);
    EXPECT_EQ(log.Take(), "vv");

    x.BeginCapture();
    curve.BeginCapture();
    x.EndCapture();
    EXPECT_TRUE(onCurve.IsCaptured());
    // The curve still held the gesture after x had ended its own. Taking the curve away ends it,
    // and no value is announced for that.
    onCurve.SetCurve(nullptr);
    EXPECT_FALSE(onCurve.IsCaptured());
    EXPECT_EQ(log.Take(), "be");
    onCurve.Disconnect();
    x.SetValue(5);
    EXPECT_EQ(log.Take(), "");
}

TEST(ObjectOverTime, CurveKeepsTheHistoryOfAParameter) {
    System::CManualTimers timers;
    CWideParam param(1);
    param.GetInfo().SetDefault(-7);
    CCurveFromParamOverTime curve(param, &timers);
    EXPECT_EQ(timers.GetPeriod(), 50);
    // The duration is in milliseconds but the axis in seconds, with 0 for now and the past below
    // it: 2000 gives -2 to 0.
    curve.SetDuration(2000);
    const IConstParamInfo& time = curve.GetInfo().GetXInfo();
    EXPECT_STREQ(time.GetName(), "time");
    EXPECT_STREQ(time.GetUnit(), "s");
    EXPECT_EQ(time.GetMin(), -2);
    EXPECT_EQ(time.GetMax(), 0);
    EXPECT_EQ(curve.GetInfo().GetYInfo().GetMax(), 100);

    CEventLog log;
    log.WatchCapture(curve);
    const Math::IFunction& history = curve.GetValue();
    // Before the first tick nothing is recorded, so the parameter's default shows and not its
    // current value 1.
    EXPECT_EQ(history.Evaluate(0), -7);
    timers.Tick();
    param.SetValue(3);
    timers.Tick();
    EXPECT_EQ(history.Evaluate(0), 3);
    // A time before the oldest record also gives the default.
    EXPECT_EQ(history.Evaluate(-1e6), -7);
    curve.SetPaused(true);
    param.SetValue(4);
    timers.Tick();
    EXPECT_EQ(history.Evaluate(0), 3);
    EXPECT_EQ(log.Take(), "vv");
    curve.SetPaused(false);
    curve.Disconnect();
    timers.Tick();
    EXPECT_EQ(history.Evaluate(0), 3);
    // With no parameter connected there is no default to fall back on, and the far past reads 0,
    // while the newest record above stays 3.
    EXPECT_EQ(history.Evaluate(-1e6), 0);
    curve.SetParam(param);
    // A refresh time of 0 is raised to 1, the shortest period.
    curve.SetRefreshTime(0);
    EXPECT_EQ(timers.GetPeriod(), 1);
    EXPECT_EQ(history.Evaluate(0), -7) << "empty again";
}

TEST(ObjectOverTime, SurfaceKeepsTheHistoryOfACurve) {
    System::CManualTimers timers;
    {
        CCaptureCurve curve;
        CParamInfo axis;
        axis.SetDefault(2);
        curve.GetInfo().SetYInfo(axis);
        CCaptureSurfaceFromCurveOverTime surface(curve, &timers);
        EXPECT_EQ(timers.GetPeriod(), 100);
        EXPECT_EQ(surface.GetInfo().GetZInfo().GetDefault(), 2);
        CEventLog log;
        log.WatchCapture(surface);
        EXPECT_EQ(surface.GetValue().Evaluate(0, 5), 2);
        timers.Tick();
        curve.SetValue(Math::CConstantFunction(9));
        // The tick recorded the curve as it was then, with 5 at 5. The constant 9 would show after
        // another tick.
        EXPECT_EQ(surface.GetValue().Evaluate(0, 5), 5);
        surface.Disconnect();
        EXPECT_EQ(surface.GetValue().Evaluate(-1e6, 5), 0);
        EXPECT_EQ(log.Take(), "vv");
    }
    // The surface has gone with the block and must have taken its timer along, or a later tick
    // would call a destroyed object.
    EXPECT_TRUE(timers.timers.empty());
}

} // namespace
} // namespace Brisk::DataModel::Objects
