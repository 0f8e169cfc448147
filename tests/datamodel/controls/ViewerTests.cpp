/*
 * Checks that viewers of texts, curves, surfaces and strings follow the object they are connected
 * to and let go of it when they move to another, and that the controls among them also write to
 * it. The tests change a value, range or unit on the object and read the outcome through the
 * viewer. An event log gathers one letter per event, where v is a changed value and b and e are
 * the start and end of a capture. Take returns the letters and empties the log, so an expectation
 * covers just the steps since the last Take.
 */
#include "datamodel/CaptureParam.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/EnumToText.h"
#include "datamodel/controls/GraphViewer.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "datamodel/controls/StringViewer.h"
#include "math/FunctionsLibrary.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Controls {
namespace {

using Objects::CParamInfo;
using Objects::EParamType;

// Runs from -60 to 5 with 0 as its default, so the tests can go past both ends and tell a clamped
// value from the default.
class CLevel : public Objects::CCaptureParam {
public:
    CLevel() { GetInfo() = CParamInfo(EParamType::Real, "level", "dB", "", nullptr, nullptr, -60, 5, 0); }
};

TEST(ParamTextViewer, FollowsValueInfoAndFormat) {
    CLevel level, other;
    level.SetValue(-6);
    CParamTextViewer viewer(level);
    CEventLog log;
    log.WatchCapture(viewer);
    EXPECT_STREQ(viewer.GetValue(), "-6.00 dB");
    level.SetValue(-7);
    EXPECT_STREQ(viewer.GetValue(), "-7.00 dB");
    // The unit is gone but the space before it stays, because the template still holds it.
    level.GetInfo().SetUnit("");
    EXPECT_STREQ(viewer.GetValue(), "-7.00 ");
    viewer.GetDataToText().SetTextTemplate("{value}");
    EXPECT_STREQ(viewer.GetValue(), "-7.0");
    // One event each for the value, the unit and the template: a viewer reports a new text,
    // whatever caused it.
    EXPECT_EQ(log.Take(), "vvv");

    level.BeginCapture();
    // The capture is still open on the old parameter, so the viewer has to close it itself: e
    // comes from the move, and v from the new text. The unit set on the old parameter afterwards
    // adds nothing.
    viewer.Connect(other);
    EXPECT_STREQ(viewer.GetValue(), "0.0");
    level.GetInfo().SetUnit("x");
    EXPECT_EQ(log.Take(), "bev");
}

// As a widget that moves to another parameter in answer to a change.
TEST(ParamTextViewer, MovesWhileItNotifies) {
    CLevel level, other;
    level.SetValue(-6);
    other.SetValue(-7);
    CParamTextViewer viewer(level);
    // The handler reconnects the viewer while the viewer is still notifying, and the move changes
    // the text again. The viewer must survive this nested call and end up on the second parameter,
    // with -7.0.
    System::CCall move([&] { viewer.Connect(other); });
    viewer.GetValueChangedEvent().Connect(move);
    viewer.GetDataToText().SetTextTemplate("{value}");
    EXPECT_STREQ(viewer.GetValue(), "-7.0");
    viewer.GetValueChangedEvent().DisconnectAll(&move);
}

TEST(ParamTextControl, ReadsTypedText) {
    CLevel level;
    CParamTextControl control(level);
    const struct {
        const char* typed;
        double value;
        const char* shown;
    } cases[] = {{"-12.5", -12.5, "-12.50 dB"}, {"7.25", 5, "5.00 dB"},  {"abc", 5, "5.00 dB"},
                 {"nan", 5, "5.00 dB"},         {nullptr, 5, "5.00 dB"}, {"-1e9", -60, "-60.00 dB"}};
    for (const auto& row : cases) {
        control.SetValue(row.typed);
        EXPECT_EQ(level.GetValue(), row.value);
        EXPECT_STREQ(control.GetValue(), row.shown);
    }
    // The pointer leads into the control's own text, "-60.00 dB", past the minus sign. Read as 60
    // it is clamped to 5, which works only if the text is read before it is replaced. It also
    // shows that a unit after the number is accepted.
    control.SetValue(control.GetValue() + 1);
    EXPECT_EQ(level.GetValue(), 5);

    CEventLog log;
    log.WatchCapture(control);
    control.SetValue("abc");
    EXPECT_EQ(log.Take(), "vv") << "the typed text, then the parameter's own";
}

TEST(ParamTextControl, ReadsTheTextsOfStates) {
    Objects::CCaptureParam power;
    // The two texts stand for the values 0 and 1. The unit is empty, so the shown text ends in the
    // space that would precede it.
    power.GetInfo() = CParamInfo(EParamType::Boolean, "power", "", "", new Objects::CEnumToText("Off;On"),
                                 nullptr, 0, 1, 0);
    CParamTextControl control(power);
    control.SetValue("On");
    EXPECT_EQ(power.GetValue(), 1);
    EXPECT_STREQ(control.GetValue(), "On ");
}

// An axis that starts at 0, so that a position times the maximum is the value on it.
CParamInfo Axis(double max) { return {EParamType::Real, "", "", "", nullptr, nullptr, 0, max, 0}; }

TEST(CurveViewer, FindsPositionsAndAsksForRedraws) {
    Objects::CCaptureCurve curve, other;
    curve.GetInfo().SetXInfo(Axis(10));
    curve.GetInfo().SetYInfo(Axis(100));
    curve.SetValue(Math::FunctionsLibrary::GetSquare());
    CCurveViewer viewer(curve);
    // Position 0.5 is x = 5 on the axis up to 10. The square is 25, which is 0.25 of the axis up
    // to 100.
    EXPECT_DOUBLE_EQ(viewer.GetCurvePosition(0.5, true), 0.25);
    curve.GetInfo().SetYInfo(Axis(50));
    // With the y axis up to 50, the value 100 lies at position 2. The flag decides whether this is
    // returned as it is or limited to 1.
    EXPECT_DOUBLE_EQ(viewer.GetCurvePosition(1, false), 2);
    EXPECT_EQ(viewer.GetCurvePosition(1, true), 1);

    CEventLog log;
    log.Watch(viewer.GetUpdateEvent(), 'u');
    log.Watch(viewer.GetConfigChangedEvent(), 'c');
    log.Watch(viewer.GetZoomChangedEvent(), 'z');
    log.Watch(viewer.GetBeginCaptureEvent(), 'b');
    log.Watch(viewer.GetEndCaptureEvent(), 'e');
    curve.SetValue(Math::FunctionsLibrary::GetIdentity());
    EXPECT_EQ(log.Take(), "u");
    viewer.GetXAxisConfig().SetZoom(2);
    // A zoom is reported first by its own event, then as a change of the configuration, and last
    // as a request to redraw.
    EXPECT_EQ(log.Take(), "zcu");
    viewer.SetViewFlag(true);
    // Setting the same flag again is silent, so there is one pair of events and not two.
    viewer.SetViewFlag(true);
    EXPECT_EQ(log.Take(), "cu");

    curve.BeginCapture();
    other.GetInfo().SetXInfo(Axis(4));
    other.GetInfo().SetYInfo(Axis(4));
    EXPECT_EQ(log.Take(), "b");
    viewer.Connect(other);
    // What comes between the first and the last event is left open. It matters that the old
    // capture ends before anything else is reported, and that the redraw comes last, when the new
    // state can be read.
    const std::string heard = log.Take();
    EXPECT_EQ(heard.front(), 'e');
    EXPECT_EQ(heard.back(), 'u');
    curve.SetValue(Math::FunctionsLibrary::GetSquare());
    curve.GetInfo().SetXInfo(Axis(1));
    EXPECT_EQ(log.Take(), "");
    EXPECT_DOUBLE_EQ(viewer.GetCurvePosition(1, false), 0.5);
}

TEST(SurfaceViewer, FindsPositionsOnThreeAxes) {
    Objects::CCaptureSurface surface, other;
    surface.GetInfo().SetXInfo(Axis(10));
    surface.GetInfo().SetYInfo(Axis(4));
    surface.GetInfo().SetZInfo(Axis(20));
    surface.SetValue(Math::FunctionsLibrary::GetProduct());
    CSurfaceViewer viewer(surface);
    // x is 5 and y is 1, so the product 5 is 0.25 of the z axis up to 20. At the far corner 10
    // times 4 gives 40, which is position 2 and is not limited.
    EXPECT_DOUBLE_EQ(viewer.GetSurfacePosition(0.5, 0.25, false), 0.25);
    EXPECT_DOUBLE_EQ(viewer.GetSurfacePosition(1, 1, false), 2);
    CEventLog log;
    log.Watch(viewer.GetUpdateEvent(), 'u');
    viewer.GetZAxisConfig().SetPositionsCount(2);
    EXPECT_EQ(log.Take(), "u");
    viewer.ResetPositionsCount();
    EXPECT_EQ(viewer.GetZAxisConfig().GetPositionsCount(), -1);

    other.GetInfo().SetXInfo(Axis(1));
    other.GetInfo().SetYInfo(Axis(3));
    other.GetInfo().SetZInfo(Axis(4));
    viewer.Connect(other);
    EXPECT_DOUBLE_EQ(viewer.GetSurfacePosition(1, 1, false), 0.5);
}

TEST(StringViewer, StandsForItsObject) {
    Objects::CCaptureString first, same, other;
    first.SetValue("a");
    same.SetValue("a");
    other.SetValue("b");
    CStringControl control(first);
    CEventLog log;
    log.WatchCapture(control);
    // Both strings hold the same text, so the move changes nothing that a listener could see and
    // stays silent.
    control.Connect(same);
    EXPECT_EQ(log.Take(), "");
    control.Connect(other);
    EXPECT_EQ(log.Take(), "v");
    // The first call writes through to the connected string and is the one event. The second
    // brings no change, and the later write goes to a string the control has left.
    control.SetValue("c");
    control.SetValue("c");
    first.SetValue("x");
    EXPECT_EQ(log.Take(), "v");
    EXPECT_STREQ(other.GetValue(), "c");
    // Compares addresses: the control hands out the info of the connected object itself. The cast
    // makes both sides pointers to the same base type.
    EXPECT_EQ(&control.GetInfo(), &static_cast<const Objects::IConstStringInfo&>(other.GetInfo()));
    CStringViewer viewer(other);
    EXPECT_STREQ(viewer.GetValue(), "c");
    viewer.Connect(first);
    EXPECT_STREQ(viewer.GetValue(), "x");
}

} // namespace
} // namespace Brisk::DataModel::Controls
