/*
 * Tests wrappers that present a getter and setter of an ordinary class as a capture value, and the
 * size calculation of a linear meter. COwner serves as that class and records what reaches it.
 * Without events from the owner, a wrapper reports what is done through it; with them, it leaves
 * the reporting to the owner. After Disconnect it works on a value of its own and no longer
 * touches the owner.
 */
#include "core/Geometry.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "datamodel/wrappers/LinearMeterSize.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel {
namespace {

// Has a negative member, so that reading an enumeration can be told apart from reading a signed
// number.
enum class EStyle : int32_t { Unknown = -1, Dots = 0, Lines = 12 };

struct COwner {
    virtual ~COwner() = default;
    double GetLevel() const { return level; }
    void SetLevel(double value) {
        ++writes;
        level = value;
    }
    int32_t GetCount() const { return count; }
    // As many setters do, it answers something that nobody needs.
    bool SetCount(int32_t value) { return (count = value); }
    // Virtual, and with another type than its setter takes, so the wrapper has to cope with both
    // in a pair of member pointers.
    virtual EStyle GetStyle() const { return style; }
    void SetStyle(int32_t value) { style = static_cast<EStyle>(value); }
    bool IsOn() const { return on; }
    void SetOn(bool value) { on = value; }
    const char* GetText() const { return text; }
    Core::C2DSize GetSize() const { return size; }
    void SetSize(const Core::C2DSize& value) { size = value; }
    void Begin() { gestures += 'B'; }
    void End() { gestures += 'E'; }

    double level = 0.5;
    int32_t count = -3;
    EStyle style = EStyle::Lines;
    bool on = true;
    const char* text = "some";
    Core::C2DSize size{100, 50};
    int writes = 0;
    std::string gestures;
    Core::CEventProvider changed;
    Core::CEventProvider begun;
    Core::CEventProvider ended;
};

TEST(CaptureValueWrapper, ConvertsBetweenPropertyAndModel) {
    COwner owner;
    TCaptureValueWrapper count(&owner, &COwner::GetCount, &COwner::SetCount);
    TCaptureValueWrapper style(&owner, &COwner::GetStyle, &COwner::SetStyle);
    TCaptureValueWrapper on(&owner, &COwner::IsOn, &COwner::SetOn);
    EXPECT_EQ(count.GetValue(), -3);
    EXPECT_EQ(style.GetValue(), 12);
    EXPECT_EQ(on.GetValue(), 1);
    EXPECT_STREQ(TConstCaptureValueWrapper(&owner, &COwner::GetText).GetValue(), "some");

    const double nan = std::nan("");
    // Numbers lose their fraction towards zero and stop at the limits of int32_t, so 1e300 becomes
    // INT32_MAX, and NaN becomes 0. A flag is on for anything but 0 and NaN: 0.5 gives a count of
    // 0 but still switches it on.
    const struct {
        double written;
        int32_t count;
        bool on;
    } cases[] = {{2.9, 2, true},           {-2.9, -2, true}, {0.5, 0, true},           {0, 0, false},
                 {1e300, INT32_MAX, true}, {nan, 0, false},  {-1e300, INT32_MIN, true}};
    for (const auto& c : cases) {
        count.SetValue(c.written);
        style.SetValue(c.written);
        on.SetValue(c.written);
        EXPECT_EQ(owner.count, c.count) << c.written;
        EXPECT_EQ(static_cast<int32_t>(owner.style), c.count) << c.written;
        EXPECT_EQ(owner.on, c.on) << c.written;
    }
    owner.style = EStyle::Unknown;
    // Enumerations are read as unsigned, so -1 becomes 2^32 - 1, whereas the plain integer above
    // keeps its -3.
    EXPECT_EQ(style.GetValue(), 4294967295.0);
}

// A plain property: the wrapper reports what is done through it.
TEST(CaptureValueWrapper, ReportsForAnOwnerWithoutEvents) {
    COwner owner;
    TCaptureValueWrapper level(&owner, &COwner::GetLevel, &COwner::SetLevel, &COwner::Begin, &COwner::End);
    CEventLog log;
    log.WatchCapture(level);
    level.SetValue(7);
    // Equal values are not filtered out: the owner is written to and listeners are told again.
    level.SetValue(7);
    EXPECT_EQ(owner.writes, 2);
    EXPECT_EQ(log.Take(), "vv");
    // All calls reach the owner, hence EBBE, but listeners hear only real changes of state. The
    // end without a begin and the second begin are not reported, and a single end closes the
    // gesture.
    level.EndCapture();
    level.BeginCapture();
    level.BeginCapture();
    EXPECT_TRUE(level.IsCaptured());
    level.EndCapture();
    EXPECT_EQ(log.Take(), "be");
    EXPECT_EQ(owner.gestures, "EBBE");
}

TEST(CaptureValueWrapper, PassesOnWhatTheOwnerReports) {
    COwner owner;
    TCaptureValueWrapper level(&owner, &COwner::GetLevel, &COwner::SetLevel, &COwner::Begin, &COwner::End,
                               &owner.changed, &owner.begun, &owner.ended);
    level.GetInfo().SetDefault(0.25);
    CEventLog log;
    log.WatchCapture(level);
    level.SetValue(7);
    // The owner's begin function is called, but it sends no event, so the wrapper does not count
    // as captured yet.
    level.BeginCapture();
    EXPECT_FALSE(level.IsCaptured());
    EXPECT_EQ(log.Take(), "");
    owner.changed.Notify();
    owner.begun.Notify();
    // The owner's events are passed on as they come, so a repeated begin is reported twice, unlike
    // in a wrapper that reports for itself.
    owner.begun.Notify();
    EXPECT_TRUE(level.IsCaptured());
    EXPECT_EQ(log.Take(), "vbb");

    // Disconnecting twice is allowed. It ends the captured state without an event, and the value
    // falls back to the default of 0.25.
    level.Disconnect();
    level.Disconnect();
    EXPECT_FALSE(level.IsCaptured());
    EXPECT_EQ(level.GetValue(), 0.25);
    owner.changed.Notify();
    owner.ended.Notify();
    EXPECT_EQ(log.Take(), "");
    // Alone, it reports for itself and leaves the owner in peace.
    owner.gestures.clear();
    level.SetValue(8);
    level.BeginCapture();
    EXPECT_EQ(log.Take(), "vb");
    EXPECT_EQ(owner.level, 7);
    EXPECT_EQ(owner.gestures, "");
}

TEST(CaptureValueWrapper, FieldOfAStructure) {
    COwner owner;
    TCaptureValueSubStructWrapper width(&owner, &COwner::GetSize, &COwner::SetSize, &Core::C2DSize::width);
    TConstCaptureValueSubStructWrapper height(&owner, &COwner::GetSize, &Core::C2DSize::height);
    // The setter takes a whole structure, so the other field has to be kept: the height stays 50.
    // The field holds whole numbers, which turns 640.7 into 640.
    width.SetValue(640.7);
    EXPECT_EQ(owner.size, Core::C2DSize(640, 50));
    EXPECT_EQ(width.GetValue(), 640);
    EXPECT_EQ(height.GetValue(), 50);
    width.Disconnect();
    width.SetValue(1);
    EXPECT_EQ(owner.size.width, 640);
    EXPECT_EQ(width.GetValue(), 0);
}

// The size has to leave room for the thumb where it reaches past the ends of the track. A thumb 11
// wide reaches 5 past each end, so 100 becomes 110. Margins make up for that end by end: with 8
// and 2, nothing and 3 remain, which gives 103. A thumb 10 high reaches 5 past one end and 4 past
// the other, hence 105 or 104.
TEST(LinearMeterSize, HoldsTheThumbAtBothEnds) {
    const Core::C2DPoint middle{-1, -1};
    const struct {
        const char* what;
        GUIWidgets::CLinearMeterSize meter;
        Core::C2DSize size;
    } cases[] = {
        {"centred", {middle, middle, {100, 20}, {11, 21}, 0, 0, true}, {110, 21}},
        {"inside the margins", {middle, middle, {100, 20}, {11, 21}, 5, 5, true}, {100, 21}},
        {"one end out", {middle, middle, {100, 20}, {11, 21}, 8, 2, true}, {103, 21}},
        {"no thumb", {middle, middle, {100, 20}, {}, 0, 0, true}, {100, 20}},
        {"no track", {middle, middle, {}, {11, 21}, 0, 0, true}, {10, 21}},
        {"upright, margin at the top", {middle, middle, {20, 100}, {20, 10}, 0, 5, false}, {20, 105}},
        {"upright, margin at the bottom", {middle, middle, {20, 100}, {20, 10}, 5, 0, false}, {20, 104}},
        {"own centres", {{0, -2}, {3, 0}, {100, 20}, {11, 21}, 0, 0, true}, {110, 22}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.meter.ComputeSize(), c.size) << c.what;
        // The way back must give the original track for the same size, also when the track or the
        // thumb is empty.
        EXPECT_EQ(c.meter.ComputeTrackSize(c.size), c.meter.track) << c.what;
    }
}

} // namespace
} // namespace Brisk::DataModel
