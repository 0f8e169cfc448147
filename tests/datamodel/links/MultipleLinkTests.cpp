/*
 * Exercises the links that combine the values of several linked objects and write the result into
 * their targets, for parameters, curves and texts. A test connects the objects, enables the link
 * and then changes a source or a setting; the link reacts within that call, so the next line can
 * check the target. CEventLog turns events into letters, v for a value, b and e for the begin and
 * end of a gesture, and Take returns the letters and empties the log. Objects are declared ahead
 * of their links, so that a link is destroyed before the objects it was given.
 */
#include "datamodel/CaptureValues.h"
#include "datamodel/links/MultipleCaptureLinks.h"
#include "tests/datamodel/links/Objects.h"

#include <array>
#include <gtest/gtest.h>
#include <memory>
#include <vector>

namespace Brisk::DataModel::Objects {
namespace {

// Runs every row with a fresh link and target. The functions that compare neighbours answer 1 or
// 0: 0.1, 0.2, 0.2 is not increasing but is non-decreasing, and a single source counts as
// increasing.
TEST(MultipleParamLink, CombinesItsSources) {
    const struct {
        MuxFunction function;
        std::vector<double> sources;
        double expected;
    } Cases[] = {
        {MuxMax, {0.2, 0.9, 0.4}, 0.9},
        {MuxMin, {0.4, 0.2, 0.9}, 0.2},
        {MuxMean, {0.2, 0.4, 0.9}, 0.5},
        {MuxNegativeMax, {0.2, 0.7, 0.1}, -0.7},
        {MuxNegativeMin, {0.2, 0.7, 0.1}, -0.1},
        {MuxNegativeMean, {0.2, 0.4, 0.9}, -0.5},
        {MuxIncreasing, {0.1, 0.2, 0.3}, 1},
        {MuxIncreasing, {0.1, 0.2, 0.2}, 0},
        {MuxIncreasing, {0.1}, 1},
        {MuxNonDecreasing, {0.1, 0.2, 0.2}, 1},
        {MuxNonDecreasing, {0.3, 0.2, 0.4}, 0},
        {MuxDecreasing, {0.3, 0.2, 0.1}, 1},
        {MuxDecreasing, {0.3, 0.2, 0.2}, 0},
        {MuxNonIncreasing, {0.3, 0.2, 0.2}, 1},
        {MuxNonIncreasing, {0.3, 0.1, 0.2}, 0},
        {MuxEqual, {0.3, 0.3, 0.3}, 1},
        {MuxEqual, {0.3, 0.3, 0.2}, 0},
    };
    for (const auto& c : Cases) {
        // The range reaches down to -1 because the negative functions give results below zero,
        // such as -0.7. The start value 0.123 is no row's result, so a target that was never
        // written shows up.
        CRangeParam target(-1, 1, 0.123);
        // A list, since the link is given the addresses of the elements and emplace_back must not
        // move the earlier ones.
        std::list<CRangeParam> sources;
        CMultipleCaptureParamLink link;
        link.SetMuxFunction(c.function);
        link.AddTargetObject(&target);
        link.Enable(true);
        // The link is enabled without sources here and must leave the target alone instead of
        // writing a result of nothing.
        EXPECT_EQ(target.GetValue(), 0.123) << "nothing to combine";
        for (const double value : c.sources)
            link.AddLinkedObject(&sources.emplace_back(0, 1, value));
        // The difference of the pointers is the index of the row, which names the failing case.
        EXPECT_DOUBLE_EQ(target.GetValue(), c.expected) << &c - Cases;
    }
}

// With the same two parameters in both lists, a change of either one reaches the other and must
// not come back as a new change.
TEST(MultipleParamLink, ObjectsMayBeBothSourceAndTarget) {
    CRangeParam a, b;
    CMultipleCaptureParamLink link;
    for (CRangeParam* param : {&a, &b}) {
        link.AddLinkedObject(param);
        link.AddTargetObject(param);
    }
    link.Enable(true);
    b.SetValue(0.25);
    EXPECT_EQ(a.GetValue(), 0.25);
    CEventLog log;
    log.WatchCapture(a);
    log.WatchCapture(b);
    a.SetValue(0.75);
    EXPECT_EQ(b.GetValue(), 0.75);
    // One value event from each parameter. An echo from b to a would add more letters.
    EXPECT_EQ(log.Take(), "vv");
    a.BeginCapture();
    a.EndCapture();
    // The gesture on a is mirrored on b, and both begin before either ends.
    EXPECT_EQ(log.Take(), "bbee");
}

// In normalized mode positions within the ranges are combined, not raw values. Here a stands at
// 0.2 and b at 0.8, and the larger one counts. Reversing comes after combining: 1 - 0.8 = 0.2,
// which is 120 between 100 and 200. Reversing each source first would give 0.8 and thus 180.
TEST(MultipleParamLink, MapsPositions) {
    CRangeParam a(0, 10, 2), b(0, 10, 8), target(100, 200);
    CMultipleCaptureParamLink link;
    link.SetNormalized(true);
    link.SetReverse(true);
    link.AddLinkedObject(&a);
    link.AddLinkedObject(&b);
    link.AddTargetObject(&target);
    CEventLog log;
    log.Watch(link.GetEnableChangedEvent(), 's');
    link.Enable(true);
    EXPECT_DOUBLE_EQ(target.GetValue(), 120);
    link.SetReverse(false);
    EXPECT_DOUBLE_EQ(target.GetValue(), 180);
    // Drops the event from Enable, so that the next check sees just the two from Pause.
    log.Take();
    link.Pause(true);
    b.SetValue(10);
    EXPECT_DOUBLE_EQ(target.GetValue(), 180);
    link.Pause(false);
    EXPECT_EQ(log.Take(), "ss");
    // While paused, the link missed that b went to 10. Resuming catches up: position 1 is 200 in
    // the target.
    EXPECT_EQ(target.GetValue(), 200);
}

TEST(MultipleParamLink, OnlySourcesInTheTriggerRangeSetItOff) {
    CRangeParam source, target;
    CMultipleCaptureParamLink link;
    link.SetTriggerMin(0.5);
    link.SetTriggerMinEnabled(true);
    link.SetTriggerMax(0.75);
    link.SetTriggerMaxEnabled(true);
    link.AddLinkedObject(&source);
    link.AddTargetObject(&target);
    link.Enable(true);
    // Each step holds the value for the source and what the target must show then. Both limits
    // belong to the range: 0.5 and 0.75 are copied, while 0.3, 0.9 and 0.1 leave the previous
    // target value in place.
    const std::pair<double, double> Steps[] = {{0.3, 0}, {0.5, 0.5}, {0.9, 0.5}, {0.75, 0.75}, {0.1, 0.75}};
    for (const auto& [value, expected] : Steps) {
        source.SetValue(value);
        EXPECT_EQ(target.GetValue(), expected) << value;
    }
    // A change of a setting follows another rule than a change of a source. The source rests at
    // 0.1, so reversing would give 0.9, but the target's own 0.75 lies in the trigger range and
    // stays. Once the target is set to 0, outside the range, the next change of the setting writes
    // 0.1, although the source is out of range.
    link.SetReverse(true);
    EXPECT_EQ(target.GetValue(), 0.75) << "in the range, so left alone";
    target.SetValue(0);
    link.SetReverse(false);
    EXPECT_EQ(target.GetValue(), 0.1);
}

TEST(MultipleParamLink, CopiesWhileItIsEnabledAndNotPaused) {
    CRangeParam source(0, 1, 0.5), target;
    CMultipleCaptureParamLink link;
    link.AddLinkedObject(&source);
    link.AddTargetObject(&target);
    // A new link starts disabled, so connecting the objects copies nothing yet.
    EXPECT_EQ(target.GetValue(), 0);
    link.Enable(true);
    EXPECT_EQ(target.GetValue(), 0.5);
    link.Pause(true);
    source.SetValue(0.75);
    EXPECT_EQ(target.GetValue(), 0.5);
    source.BeginCapture();
    EXPECT_FALSE(target.IsCaptured());
    // Resuming makes up for both things missed during the pause, the value 0.75 and the gesture
    // that is still open on the source.
    link.Pause(false);
    EXPECT_EQ(target.GetValue(), 0.75);
    EXPECT_TRUE(target.IsCaptured());
    source.EndCapture();
    link.Enable(false);
    source.SetValue(1);
    EXPECT_EQ(target.GetValue(), 0.75);
}

// In this mode enabling, connecting and changing the function do not write to the target, which
// stays at 0 though the source holds 0.5. The first copy comes with the source's next change.
TEST(MultipleParamLink, TriggersOnModifyOnly) {
    CRangeParam source(0, 1, 0.5), target;
    CMultipleCaptureParamLink link;
    link.SetTriggerOnModify(true);
    link.Enable(true);
    link.AddLinkedObject(&source);
    link.AddTargetObject(&target);
    link.SetMuxFunction(MuxMin);
    EXPECT_EQ(target.GetValue(), 0);
    source.SetValue(0.25);
    EXPECT_EQ(target.GetValue(), 0.25);
}

// Each target has one gesture for each of the user's, also when the link changes meanwhile.
TEST(MultipleParamLink, LeavesNoGestureOpen) {
    CRangeParam other, target;
    CEventLog log;
    log.WatchCapture(target);
    // Opens a gesture on a source, lets the given function disturb the link in the middle of it
    // and then checks that the target saw exactly one begin and one end.
    const auto run = [&](auto interrupt) {
        // On the heap, so that the source can be destroyed while its gesture is still open.
        auto source = std::make_unique<CRangeParam>();
        CMultipleCaptureParamLink link;
        link.Enable(true);
        link.AddLinkedObject(source.get());
        link.AddLinkedObject(&other);
        link.AddTargetObject(&target);
        source->BeginCapture();
        EXPECT_TRUE(target.IsCaptured());
        interrupt(link);
        // If the disturbance has already ended the target's gesture, the source goes away without
        // ever ending its own. Otherwise its end must still pass through the link, even a disabled
        // one.
        if (!target.IsCaptured()) {
            link.DisconnectAll();
            source.reset();
        } else {
            source->EndCapture();
        }
        EXPECT_EQ(log.Take(), "be");
        link.Disconnect();
    };
    run([](auto& link) { link.Disconnect(); });
    run([&](auto& link) {
        link.DisconnectAll();
        link.AddLinkedObject(&other);
    });
    run([&](auto& link) {
        link.Enable(false);
        EXPECT_TRUE(target.IsCaptured());
    });
    run([](auto& link) { link.Pause(true); });
    run([](auto& link) {
        link.Pause(true);
        link.Pause(false);
    });
    // A whole gesture of the second source inside the open one must not give the target another
    // begin or a second end.
    run([&](auto&) {
        other.BeginCapture();
        other.EndCapture();
    });
    {
        CRangeParam source;
        // The gesture is older than the link. Enabling the link has to begin it on the target, and
        // the link's destruction at the end of the block has to end it there.
        source.BeginCapture();
        CMultipleCaptureParamLink link;
        link.AddLinkedObject(&source);
        link.AddTargetObject(&target);
        link.Enable(true);
        EXPECT_EQ(log.Take(), "b");
    }
    EXPECT_EQ(log.Take(), "e");
}

TEST(MultipleCurveLink, CombinesPointByPoint) {
    using namespace Math::FunctionsLibrary;
    // A curve that was given no value acts as the identity, which is why that one is not set.
    CCaptureCurve square, identity, negate, target;
    square.SetValue(GetSquare());
    negate.SetValue(GetNegate());
    CMultipleCaptureCurveLink link;
    for (const auto* curve : {&square, &identity, &negate})
        link.AddLinkedObject(curve);
    link.AddTargetObject(&target);
    link.AddTargetObject(&negate);
    link.Enable(true);
    // The sources are added up by default: 9 + 3 - 3 = 9 at x = 3. The negated curve is a target
    // too and shows 9, but its given value of -3 remains what goes into the sum.
    EXPECT_EQ(target.GetValue().Evaluate(3), 9);
    EXPECT_EQ(negate.GetValue().Evaluate(3), 9);
    negate.SetValue(GetNegate());
    EXPECT_EQ(negate.GetValue().Evaluate(3), -3) << "the curve that changed stays";
    Math::TFunctionsOperation<&Product> product(1);
    product.SetFunction(0, &GetIdentity());
    link.SetCombination(product);
    // Multiplies the given values: 9 * 3 * -3 = -81.
    EXPECT_EQ(target.GetValue().Evaluate(3), -81);
}

// Notes how often it is asked, its copies included.
class CCountedFunction : public Math::IFunction {
public:
    explicit CCountedFunction(int& count) : count_(count) {}
    double Evaluate(double x) const override {
        ++count_;
        return x;
    }
    // The copy gets the same counter, so evaluations inside a combined curve are counted as well.
    IFunction* Clone() const override { return new CCountedFunction(count_); }
    const char* GetTypeId() const override { return "counted"; }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }

private:
    // A reference, so that the const Evaluate can count and all copies share one number. The
    // number has to outlive every curve that holds a copy, so the tests declare it first.
    int& count_;
};

// However often they change, a result holds each source once.
TEST(MultipleLinks, ObjectsInBothListsDoNotGrow) {
    int count = 0;
    CCaptureCurve c, d;
    CMultipleCaptureCurveLink curves;
    CCaptureString a, b;
    CMultipleCaptureStringLink texts;
    d.SetValue(CCountedFunction(count));
    a.SetValue("a");
    b.SetValue("b");
    for (CCaptureCurve* const curve : {&c, &d}) {
        curves.AddLinkedObject(curve);
        curves.AddTargetObject(curve);
    }
    for (CCaptureString* const text : {&a, &b}) {
        texts.AddLinkedObject(text);
        texts.AddTargetObject(text);
    }
    curves.Enable(true);
    texts.Enable(true);
    // Every round writes a result into objects that are also sources. If a result were read back
    // as a source, the curve would nest deeper and the text grow longer with each round.
    for (int i = 0; i < 100; ++i) {
        c.SetValue(CCountedFunction(count));
        a.SetValue(std::to_string(i).c_str());
        curves.Pause(true);
        curves.Pause(false);
    }
    count = 0;
    // Two sources that return x give 3 + 3 = 6 with two evaluations. A larger count would mean
    // that old results are still inside.
    EXPECT_EQ(d.GetValue().Evaluate(3), 6);
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(a.GetValue(), "99b");
    EXPECT_STREQ(b.GetValue(), "99b");
}

// None of them takes the other's result for a value that somebody gave the object.
TEST(MultipleLinks, ResultsOfTwoInOneObjectDoNotGrow) {
    // Two links write into the same object, one from a and one from b, and both also read it. A
    // third link reads it together with an object that is never set and writes to shown.
    const auto run = [](auto& a, auto& b, auto& both, auto& reader, auto& shown, auto(&links)[3], auto set) {
        const decltype(&a) others[] = {&a, &b, &reader};
        for (int i = 0; i < 3; ++i) {
            links[i].AddLinkedObject(others[i]);
            links[i].AddLinkedObject(&both);
            links[i].AddTargetObject(i < 2 ? &both : &shown);
            links[i].Enable(true);
        }
        // b is set last in each round, so the result that remains in the shared object comes from
        // the second link.
        for (int i = 0; i < 100; ++i)
            for (auto* const object : {&both, &a, &b})
                set(*object);
    };
    CCaptureString texts[5];
    CMultipleCaptureStringLink textLinks[3];
    char letter = 'a';
    run(texts[0], texts[1], texts[2], texts[3], texts[4], textLinks, [&](CCaptureString& text) {
        // Each of the 300 calls uses the next letter, beginning with b. The last round sets m, n
        // and o, so the shared text must end as "om": o from b, then its own given m.
        letter = letter == 'z' ? 'a' : static_cast<char>(letter + 1);
        text.SetValue(std::string(1, letter).c_str());
    });
    EXPECT_EQ(std::string(texts[2].GetValue()), std::string(texts[1].GetValue()) + GetGivenValue(texts[2]));
    EXPECT_STREQ(texts[4].GetValue(), texts[2].GetValue()) << "who only reads gets the result";

    int count = 0;
    CCaptureCurve curves[5];
    CMultipleCaptureCurveLink curveLinks[3];
    run(curves[0], curves[1], curves[2], curves[3], curves[4], curveLinks,
        [&](CCaptureCurve& curve) { curve.SetValue(CCountedFunction(count)); });
    EXPECT_EQ(curves[2].GetValue().Evaluate(3), 6);
    EXPECT_EQ(count, 2);
}

TEST(MultipleStringLink, JoinsTexts) {
    std::array<CCaptureString, 3> sources;
    CCaptureString target;
    CMultipleCaptureStringLink link;
    // The target is connected and the link enabled before there are sources, so each one added
    // extends the text at once, in the order of adding.
    link.AddTargetObject(&target);
    link.Enable(true);
    for (size_t i = 0; i < sources.size(); ++i) {
        sources[i].SetValue(std::string(1, static_cast<char>('a' + i)).c_str());
        link.AddLinkedObject(&sources[i]);
    }
    EXPECT_STREQ(target.GetValue(), "abc");
    link.SetSeparator(", ");
    EXPECT_STREQ(target.GetValue(), "a, b, c");
    sources[1].SetValue("");
    EXPECT_STREQ(target.GetValue(), "a, , c");
    // A null separator is accepted and means that nothing goes between the texts.
    link.SetSeparator(nullptr);
    EXPECT_STREQ(target.GetValue(), "ac");
}

} // namespace
} // namespace Brisk::DataModel::Objects
