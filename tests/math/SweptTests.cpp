/*
 * Tests two histories, one of timed numbers and one of timed curves. Both are asked with a time
 * relative to the newest entry, so 0 is the newest and negative values lie in the past; between
 * two entries they interpolate linearly, and before the oldest they fall back to a default.
 * Neither accepts entries until a capacity is set. The storage tests turn an object into text,
 * alter that text with Replace and read it back with Load, to see what survives and what is
 * discarded.
 */
#include "core/serialization/HistoryManager.h"
#include "math/FunctionsLibrary.h"
#include "math/SweptCurves.h"
#include "math/SweptValues.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/support/AudioThreadWatch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>
#include <memory>
#include <string>

namespace Brisk::Math {
namespace {

using Serialization::CXmlDataObject;

// Changes only the first occurrence. A pattern that is not found fails the test, since unchanged
// text would otherwise pass for damaged text.
std::string Replace(std::string text, const std::string& from, const std::string& to) {
    const size_t at = text.find(from);
    EXPECT_NE(at, std::string::npos) << from;
    return at == std::string::npos ? text : text.replace(at, from.size(), to);
}

// Text that is not XML fails the test here, while the return value is the object's own verdict. A
// caller can therefore expect false for well-formed XML with bad contents.
template <class T>
bool Load(T& object, const std::string& text) {
    CXmlDataObject xml("R", 0);
    EXPECT_TRUE(xml.LoadFromText(text.c_str()));
    return object.DeSerialize(xml);
}

// Point i has time i and value 10 + i. A failed assertion leaves only this helper, not the test
// that called it.
void Fill(CSweptValues& swept, int count) {
    for (int i = 0; i < count; ++i)
        ASSERT_TRUE(swept.AddPoint(i, 10 + i));
}

TEST(SweptValues, InterpolatesBetweenPointsAndHasADefaultOutside) {
    CSweptValues swept;
    swept.SetDefaultValue(-1);
    // Without a capacity the point is refused, and the default is all there is to evaluate.
    EXPECT_FALSE(swept.AddPoint(0, 1));
    EXPECT_EQ(swept.Evaluate(0), -1);
    swept.SetMaxPointsCount(4);
    EXPECT_EQ(swept.Evaluate(0), -1);
    ASSERT_TRUE(swept.AddPoint(0, 1));
    // The only point is the newest, and times after it hold its value. Just before it there is no
    // history, so the next line gets the default.
    EXPECT_EQ(swept.Evaluate(1), 1);
    EXPECT_EQ(swept.Evaluate(-0.1), -1);
    ASSERT_TRUE(swept.AddPoint(1, 3));
    ASSERT_TRUE(swept.AddPoint(2, 5));
    // The newest time is 2. An equal time, an earlier one and NaN are refused, so stored times
    // strictly increase.
    for (const double time : {2.0, 1.0, std::nan("")})
        EXPECT_FALSE(swept.AddPoint(time, 9));
    const double infinity = std::numeric_limits<double>::infinity();
    // The points are (0, 1), (1, 3) and (2, 5), and t is added to the newest time 2. So -0.5 means
    // time 1.5, halfway between 3 and 5, which is 4; -2 still hits the oldest point and -2.5 is
    // past it. -1e-300 is lost in the addition and gives exactly 5.
    const std::map<double, double> expected = {{0, 5},  {1, 5},     {-0.5, 4},    {-1e-300, 5},   {-1, 3},
                                               {-2, 1}, {-2.5, -1}, {-1e300, -1}, {-infinity, -1}};
    for (const auto& [t, value] : expected)
        EXPECT_EQ(swept.Evaluate(t), value) << t;
    EXPECT_EQ(swept.Evaluate(std::nan("")), -1);
}

TEST(SweptValues, KeepsTheNewestPointsAtAnySpacing) {
    CSweptValues swept;
    swept.SetMaxPointsCount(4);
    Fill(swept, 6);
    // Six points in four slots leave times 2 to 5. -3 is time 2 with value 12, and -3.5 is older
    // than anything kept, so it gives the default, 0 when none was set.
    EXPECT_EQ(swept.Evaluate(-3), 12);
    EXPECT_EQ(swept.Evaluate(-3.5), 0);

    // Long gaps and bursts: the history of f(time) = time is time itself.
    swept.SetMaxPointsCount(64);
    // The first point below has time 5, the same as the newest one from Fill. It is accepted
    // because setting the capacity dropped the old points.
    double time = 0;
    for (int i = 0; i < 1000; ++i) {
        // Each seventh step is a gap of 5 to 7, the others are 0.01, so the position of a point
        // cannot be worked out from the average spacing.
        time += i % 7 ? 0.01 : 5 + i % 3;
        ASSERT_TRUE(swept.AddPoint(time, time));
    }
    // From here on neither evaluating nor adding a point may allocate.
    const AudioThreadWatch watch;
    // The 64 kept points span 63 steps: nine gaps of 6 on average plus 54 * 0.01, together 54.54.
    // Going back 50 therefore stays inside the history.
    for (double t = 0; t > -50; t -= 0.037)
        ASSERT_NEAR(swept.Evaluate(t), time + t, 1e-9) << t;
    swept.AddPoint(time + 1, 0);
    EXPECT_EQ(watch.GetCounts().allocations, 0);
}

TEST(SweptValues, RoundsItsCapacityUp) {
    // The capacity is the next power of two and at least 1, so 3 becomes 4 and 0 becomes 1.
    const std::map<uint32_t, int> capacities = {{0, 1}, {1, 2}, {2, 2}, {3, 4}, {5, 8}, {8, 8}, {9, 16}};
    for (const auto& [count, capacity] : capacities) {
        CSweptValues swept;
        swept.SetMaxPointsCount(count);
        EXPECT_THAT(ToText(swept), testing::HasSubstr("valueCount=\"" + std::to_string(capacity) + "\""))
            << count;
        Fill(swept, 2);
        EXPECT_EQ(swept.Evaluate(0), 11);
        // With one slot the second point replaces the first, so time -1 is already outside and
        // gives the default 0.
        EXPECT_EQ(swept.Evaluate(-1), capacity > 1 ? 10 : 0);
    }
}

TEST(SweptValues, IsStoredWithItsHistory) {
    CSweptValues swept;
    swept.SetMaxPointsCount(4);
    swept.SetDuration(30);
    swept.SetDefaultValue(-1);
    Fill(swept, 3);
    const std::string text = ToText(swept);
    // Three points in four slots: currentIndex is the slot written last, mask is the capacity
    // minus one, and slot 3 still holds zeros.
    EXPECT_THAT(text, testing::HasSubstr(
                          "<R version=\"1\" currentIndex=\"2\" mask=\"3\" pointsCount=\"3\" duration=\"30\" "
                          "pointsPerSecond=\"1\" defaultValue=\"-1\">"
                          "<values valueCount=\"4\" value0=\"10\" value1=\"11\" value2=\"12\" value3=\"0\"/>"
                          "<times timeCount=\"4\" time0=\"0\" time1=\"1\" time2=\"2\" time3=\"0\"/></R>"));
    CSweptValues read;
    ASSERT_TRUE(Load(read, text));
    EXPECT_EQ(ToText(read), text);
    // The copy is made before the next point is added and must not see it. Its newest time stays
    // 2, so -0.5 lies between 11 and 12; sharing the history would give 6, between 12 and 0.
    const std::unique_ptr<IFunction> clone(read.Clone());
    ASSERT_TRUE(read.AddPoint(3, 0));
    EXPECT_EQ(clone->Evaluate(-0.5), 11.5);
}

TEST(SweptValues, DiscardsADamagedHistory) {
    CSweptValues swept;
    swept.SetMaxPointsCount(4);
    swept.SetDefaultValue(-1);
    Fill(swept, 4);
    const std::string text = ToText(swept);
    // Each entry breaks one relation and leaves the rest intact: the mask is one less than the
    // capacity, both arrays have the same length, the index is inside them, and the point count is
    // between 0 and the capacity.
    const std::pair<const char*, const char*> damages[] = {
        {"mask=\"3\"", "mask=\"2\""},
        {"mask=\"3\"", "mask=\"-1\""},
        {"valueCount=\"4\"", "valueCount=\"2147483647\""},
        {"timeCount=\"4\"", "timeCount=\"-4\""},
        {"timeCount=\"4\"", "timeCount=\"8\""},
        {"currentIndex=\"3\"", "currentIndex=\"4\""},
        {"currentIndex=\"3\"", "currentIndex=\"-1\""},
        {"pointsCount=\"4\"", "pointsCount=\"5\""},
        {"pointsCount=\"4\"", "pointsCount=\"-1\""},
    };
    for (const auto& [from, to] : damages) {
        SCOPED_TRACE(to);
        CSweptValues read;
        EXPECT_FALSE(Load(read, Replace(text, from, to)));
        // A refused load leaves an empty object: the default is 0 rather than the stored -1, and
        // there is no capacity, so adding fails until one is set again.
        EXPECT_EQ(read.Evaluate(0), 0);
        EXPECT_EQ(read.Evaluate(-1), 0);
        EXPECT_FALSE(read.AddPoint(10, 1));
        read.SetMaxPointsCount(2);
        EXPECT_TRUE(read.AddPoint(0, 1));
    }
    // A wild density only misplaces the start of a search.
    for (const char* const density : {"-1e300", "1e300", "0"}) {
        CSweptValues read;
        EXPECT_TRUE(Load(read, Replace(text, "pointsPerSecond=\"1\"",
                                       std::string("pointsPerSecond=\"") + density + "\"")));
        // The newest time is 3, so -1.5 means time 1.5, between 11 and 12.
        EXPECT_EQ(read.Evaluate(-1.5), 11.5);
    }
}

TEST(SweptCurves, InterpolatesBetweenCurves) {
    CSweptCurvesFunction swept;
    EXPECT_EQ(swept.Evaluate(0, 3), 0);
    EXPECT_FALSE(swept.AddCurve(0, FunctionsLibrary::GetIdentity()));
    swept.SetDefaultFunction(FunctionsLibrary::GetAbs());
    swept.SetMaxCurvesCount(2);
    EXPECT_EQ(swept.Evaluate(0, -3), 3);
    // The capacity is 2, so the third curve pushes out sin and leaves identity at time 0 and
    // square at time 1.
    ASSERT_TRUE(swept.AddCurve(-1, FunctionsLibrary::GetSin()));
    ASSERT_TRUE(swept.AddCurve(0, FunctionsLibrary::GetIdentity()));
    ASSERT_TRUE(swept.AddCurve(1, FunctionsLibrary::GetSquare()));
    EXPECT_FALSE(swept.AddCurve(1, FunctionsLibrary::GetSin()));

    const std::string text = ToText(swept);
    CSweptCurvesFunction read;
    ASSERT_TRUE(Load(read, text));
    EXPECT_EQ(ToText(read), text);
    const std::unique_ptr<IBinaryFunction> clone(read.Clone());
    // Setting the capacity, even to the same number, empties the history but keeps the default
    // function. The clone taken before must keep its curves.
    read.SetMaxCurvesCount(2);
    EXPECT_EQ(read.Evaluate(0, -3), 3);
    for (const IBinaryFunction* const function :
         {static_cast<const IBinaryFunction*>(&swept), static_cast<const IBinaryFunction*>(clone.get())}) {
        EXPECT_EQ(function->Evaluate(0, 3), 9);
        // -0.25 is time 0.75 between identity, 3, and square, 9, which gives 7.5.
        EXPECT_EQ(function->Evaluate(-0.25, 3), 3 + 0.75 * (9 - 3));
        EXPECT_EQ(function->Evaluate(-1, 3), 3);
        // -1.5 is time -0.5, before the oldest curve. The default abs gives 3.
        EXPECT_EQ(function->Evaluate(-1.5, -3), 3);
    }
}

TEST(SweptCurves, SurvivesDamagedData) {
    CSweptCurvesFunction swept;
    swept.SetDefaultFunction(FunctionsLibrary::GetAbs());
    swept.SetMaxCurvesCount(2);
    swept.AddCurve(0, FunctionsLibrary::GetIdentity());
    const std::string text = ToText(swept);

    // The ring counts a curve that is not there.
    CSweptCurvesFunction read;
    // The load succeeds here, and the newest slot has no function. Evaluation must fall back to
    // the default abs, 3, where the identity curve would give -3.
    EXPECT_TRUE(Load(read, Replace(Replace(text, "pointsCount=\"1\"", "pointsCount=\"2\""),
                                   "currentIndex=\"0\"", "currentIndex=\"1\"")));
    EXPECT_EQ(read.Evaluate(0, -3), 3);

    // A mask that does not fit two slots, a missing list of times and a missing single time each
    // make the load fail. The default function and the capacity are then gone too, as the checks
    // below show.
    for (const auto& [from, to] : {std::pair("mask=\"1\"", "mask=\"3\""), std::pair("<times ", "<other "),
                                   std::pair("time1=", "time2=")}) {
        SCOPED_TRACE(to);
        const std::string damaged = Replace(text, from, to);
        CSweptCurvesFunction discarded;
        EXPECT_FALSE(Load(discarded, damaged));
        EXPECT_EQ(discarded.Evaluate(0, -3), 0);
        EXPECT_FALSE(discarded.AddCurve(5, FunctionsLibrary::GetSin()));
    }
}

// A curve that the object factory does not know.
class CForeign : public TFunctionObject<CForeign, IFunction> {
public:
    static constexpr const char* ClassId = "{00000000-0000-0000-0000-000000000001}";
    // 7 cannot be mistaken for the 3 that abs gives at -3.
    double Apply(double) const { return 7; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }
};

TEST(SweptCurves, KeepWhatUndoCannotBringBack) {
    CSweptCurvesFunction swept;
    swept.SetMaxCurvesCount(2);
    Serialization::CIncrementalHistoryManager history(&swept);
    history.SetIncremental(true);
    swept.SetDefaultFunction(CForeign());
    history.StoreState();
    swept.SetDefaultFunction(FunctionsLibrary::GetAbs());
    history.StoreState();
    history.Undo();
    // The undone state had CForeign as its default function, which cannot be created again. The
    // current abs stays in place, giving 3, rather than the object being left without a default.
    EXPECT_EQ(swept.Evaluate(0, -3), 3);
}

} // namespace
} // namespace Brisk::Math
