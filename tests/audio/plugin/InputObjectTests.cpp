/*
 * Tests the objects that carry strings, curves and custom properties between the audio thread and
 * the others. For an input, a writer sets or hands over a value, the audio thread takes the change
 * under the lock, and a replaced value is kept until it can be freed away from that thread. An
 * output goes the other way: a value is published, and NotifyChange tells the listeners. Counted
 * values show at which step something is freed.
 */
#include "audio/plugin/MTCaptureObjectFactory.h"
#include "audio/plugin/MTRefCountCaptureObjectFactory.h"
#include "math/Constant.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::Plugin;
using namespace Brisk::DataModel::Objects;
using DataModel::CEventLog;

// Counts how many of its kind there are.
class CCountedValue : public CEmptyDynamicPropertyValue {
public:
    explicit CCountedValue(int n) : number(n) { ++alive; }
    // Delegates so that copies are counted as well; the destructor counts down for each of them.
    CCountedValue(const CCountedValue& other) : CCountedValue(other.number) {}
    ~CCountedValue() override { --alive; }
    IDynamicPropertyValue* Clone() const override { return new CCountedValue(*this); }
    // Equality goes by number, not by address, which lets an input recognise an equal value in
    // another object.
    bool IsEqual(const IDynamicPropertyValue& other) const override {
        const auto* const same = dynamic_cast<const CCountedValue*>(&other);
        return same && same->number == number;
    }

    static inline int alive = 0;
    const int number;
};

using CInputProperty = TMTRefCountCaptureObjectFactory<const IDynamicPropertyValue&, IConstCustomPropertyInfo,
                                                       CCustomPropertyInfo>;
using CInputString = TMTRefCountCaptureObjectFactory<const char*, IConstStringInfo, CStringInfo>;
using CInputCurve = TMTRefCountCaptureObjectFactory<const Math::IFunction&, IConstCurveInfo, CCurveInfo>;

int GetNumber(const CInputProperty& input) {
    // CreateValue returns a copy that the caller owns.
    const std::unique_ptr<IDynamicPropertyValue> value(input.CreateValue());
    return dynamic_cast<CCountedValue&>(*value).number;
}

// What the audio thread does at the start of a block.
template <class Input>
typename Input::ItemReference Take(Input& input) {
    // TakeChange expects its caller to hold the lock. It returns null when nothing new has come
    // since the last call.
    Core::CAutoLock lock(input);
    return input.TakeChange();
}

TEST(InputObject, NotifiesOnlyNewValues) {
    System::CCriticalSection lock;
    CStringInfo stringInfo;
    stringInfo.SetDefaultValue("default");
    CInputString text(stringInfo, lock);
    CInputProperty property(CCustomPropertyInfo("", "", std::make_unique<CCountedValue>(1).get()), lock);
    CInputCurve curve(CCurveInfo(), lock);
    CEventLog log;
    log.Watch(text.GetValueChangedEvent(), 't');
    log.Watch(property.GetValueChangedEvent(), 'p');
    log.Watch(curve.GetValueChangedEvent(), 'c');

    // Every input starts with its default, which the filter has yet to get.
    EXPECT_STREQ(Take(text)->Get(), "default");
    EXPECT_TRUE(Take(property) && Take(curve));
    EXPECT_FALSE(Take(text) || Take(property) || Take(curve));

    // Equal content is no change, whether it is copied or handed over, and a null property is
    // ignored. So no event is sent and the audio thread gets nothing.
    text.SetValue("default");
    text.AdoptValue(Core::CCharString("default").CreateCopy());
    property.SetValue(CCountedValue(1));
    property.AdoptValue(new CCountedValue(1));
    property.AdoptValue(nullptr);
    curve.SetValue(curve.GetItem()->Get());
    EXPECT_EQ(log.Take(), "");
    EXPECT_FALSE(Take(text) || Take(property) || Take(curve));

    text.AdoptValue(Core::CCharString("new").CreateCopy());
    property.SetValue(CCountedValue(2));
    curve.SetValue(Math::CConstantFunction(3));
    EXPECT_EQ(log.Take(), "tpc");
    EXPECT_STREQ(Take(text)->Get(), "new");
    EXPECT_EQ(GetNumber(property), 2);
    EXPECT_EQ(Take(curve)->Get().Evaluate(0), 3);

    text.SetValue(nullptr);
    // For a string, null means empty.
    EXPECT_STREQ(std::unique_ptr<char[]>(text.CreateValue()).get(), "");
    text.ResetToDefault();
    EXPECT_STREQ(text.GetItem()->Get(), "default");
}

TEST(InputObject, FreesValuesThatTheAudioThreadLetGo) {
    {
        System::CCriticalSection lock;
        CInputProperty input(CCustomPropertyInfo(), lock);
        input.SetValue(CCountedValue(1));
        auto held = Take(input);
        input.SetValue(CCountedValue(2));
        input.SetValue(CCountedValue(3));
        // 2 could be freed as soon as 3 replaced it, since nobody had taken it.
        EXPECT_EQ(CCountedValue::alive, 2) << "1 is held, 2 was never taken";
        // Giving up the reference frees nothing, because the input still keeps the retired 1. That
        // is what spares the audio thread the work.
        held = nullptr;
        EXPECT_EQ(CCountedValue::alive, 2) << "not by the audio thread";
        input.PurgeRetired();
        EXPECT_EQ(CCountedValue::alive, 1);

        // With an owner, other threads write but do not free.
        input.SetOwnerThread(System::CThread::GetCurrentThreadId());
        std::thread([&] {
            input.SetValue(CCountedValue(4));
            input.AdoptValue(new CCountedValue(4));
            input.PurgeRetired();
        }).join();
        EXPECT_EQ(GetNumber(input), 4);
        // Alive are the replaced 3, the current 4 and the second 4, which was handed over but not
        // needed. The purge on the other thread did nothing; the one below, on the owner's thread,
        // leaves one.
        EXPECT_EQ(CCountedValue::alive, 3);
        input.PurgeRetired();
        EXPECT_EQ(CCountedValue::alive, 1);
        held = input.GetItem();
        // The owner's own write may free, but 4 is still held here, so 4 and 5 are alive.
        input.SetValue(CCountedValue(5));
        EXPECT_EQ(CCountedValue::alive, 2);
    }
    // At the end of the block held goes first, then the input, and last the lock it uses.
    EXPECT_EQ(CCountedValue::alive, 0);
}

TEST(InputObject, TransformsWhatIsCurrent) {
    System::CCriticalSection lock;
    CInputProperty input(CCustomPropertyInfo(), lock);
    input.SetValue(CCountedValue(1));
    int runs = 0;
    // The first run makes 2 out of 1, but by then the value is 10. The result is dropped and the
    // function runs again, giving 11. A function passed here must therefore bear being run more
    // than once.
    input.Transform([&](const IDynamicPropertyValue& value) -> IDynamicPropertyValue* {
        // Somebody sets a value in the middle of the first run.
        if (runs++ == 0) input.SetValue(CCountedValue(10));
        return new CCountedValue(dynamic_cast<const CCountedValue&>(value).number + 1);
    });
    EXPECT_EQ(runs, 2);
    EXPECT_EQ(GetNumber(input), 11);
    // A null result leaves the value as it is.
    input.Transform([](const IDynamicPropertyValue&) -> IDynamicPropertyValue* { return nullptr; });
    EXPECT_EQ(GetNumber(input), 11);
}

TEST(OutputObject, ShowsTheValueOfTheFilter) {
    System::CCriticalSection lock;
    char text[] = "one";
    TMTCaptureObjectFactory<const char*, IConstStringInfo, CStringInfo> output(CStringInfo(), text, lock);
    CEventLog log;
    log.Watch(output.GetValueChangedEvent(), 'v');
    const auto read = [&] {
        const std::unique_ptr<char[]> copy(output.CreateValue());
        return copy ? std::string(copy.get()) : "none";
    };

    EXPECT_TRUE(output.NotifyChange(false));
    EXPECT_EQ(log.Take(), "v") << "the first publication always tells";
    // True does not mean that an event was sent, only that nothing remains to be told.
    EXPECT_TRUE(output.NotifyChange(false));
    EXPECT_EQ(log.Take(), "");
    output.Publish("two");
    EXPECT_EQ(read(), "two");
    output.SetValue("a copy");
    EXPECT_EQ(read(), "a copy");
    output.Publish(nullptr);
    // Unlike an input, an output keeps null apart from an empty string.
    EXPECT_EQ(read(), "none");
    log.Take();

    // Another thread that is busy with the event does not hold up the publication.
    output.Publish("three");
    std::unique_ptr<System::CCall> busy;
    bool published = true;
    // Runs inside the event that SetValue sends below. The join waits for the other thread, so a
    // NotifyChange that waited for the event to finish would block both for good; it has to return
    // false instead.
    busy = std::make_unique<System::CCall>(
        [&] { std::thread([&] { published = output.NotifyChange(false); }).join(); });
    output.GetValueChangedEvent().Connect(*busy);
    output.SetValue("four");
    EXPECT_FALSE(published);
    output.GetValueChangedEvent().DisconnectAll(busy.get());
    log.Take();
    // The refused notification is made up for by the next call, with one event.
    EXPECT_TRUE(output.NotifyChange(false));
    EXPECT_EQ(log.Take(), "v");
}

} // namespace
