/*
 * Exercises the small building blocks for values, ownership, counted references and message logs.
 * Much of it is watched from outside, through a counter of notifications or of living objects.
 */
#include "core/Value.h"

#include "core/CharString.h"
#include "core/MessageLog.h"
#include "core/Ownership.h"
#include "core/RefCountItem.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

using namespace Brisk::Core;

struct Counter : public virtual ICommand {
    void Execute() override { ++count; }
    int count = 0;
};

TEST(Value, NotifiesOnlyRealChanges) {
    TValue<double> number(1);
    TValue<const char*> text;
    Counter changes;
    number.GetValueChangedEvent().Connect(changes);
    text.GetValueChangedEvent().Connect(changes);
    number.SetValue(1);
    // NAN is refused and the old value stays. It equals nothing, so a plain comparison would take
    // it for a change.
    number.SetValue(NAN);
    text.SetValue("");
    EXPECT_EQ(changes.count, 0);
    EXPECT_EQ(number.GetValue(), 1);

    char buffer[] = "abc";
    text.SetValue(buffer);
    // The value must hold a copy, or this write would show through it.
    buffer[0] = 'x';
    EXPECT_STREQ(text.GetValue(), "abc");
    number.SetValue(2);
    EXPECT_EQ(changes.count, 2);
}

struct Tracked {
    explicit Tracked(int* live) : live_(live) { ++*live_; }
    virtual ~Tracked() { --*live_; }
    Tracked* Clone() const { return new Tracked(live_); }
    int* live_;
};

TEST(Ownership, OnlyModeOneDestroys) {
    int live = 0;
    Tracked kept(&live);
    {
        TOwnershipWithClone<Tracked> holder(new Tracked(&live));
        // Setting the pointer that it holds already must not destroy the object, so the count
        // stays at 2: kept and this one.
        holder.Set(holder.Get(), 1);
        EXPECT_EQ(live, 2);
        holder.Set(&kept, 0);
        EXPECT_EQ(live, 1);
        // Given by reference, the object is cloned, and the holder owns the clone.
        holder.Set(kept);
        EXPECT_EQ(live, 2);
        EXPECT_NE(holder.Get(), &kept);
        IDestroy* const adapter = new Brisk::CoreUtilities::TDestroyAdapter<Tracked>(new Tracked(&live));
        EXPECT_EQ(live, 3);
        delete adapter;
    }
    EXPECT_EQ(live, 1);
}

TEST(RefCountItem, EndsWithItsLastReference) {
    int live = 0;
    IRefCountItem<const Tracked&>* object =
        new MTRefCountItem<const Tracked&, OwnedPtr<const Tracked>>(new Tracked(&live));
    // The object starts with one reference, its creator's, so the first AddRef gives 2.
    EXPECT_EQ(object->AddRef(), 2);
    EXPECT_EQ(object->Release(), 1);
    EXPECT_EQ(object->Get().live_, &live);
    EXPECT_EQ(object->Release(), 0);
    EXPECT_EQ(live, 0);

    IRefCountItem<const char*>* text = new RefCountItem<const char*, CCharString>("abc");
    EXPECT_STREQ(text->Get(), "abc");
    text->Release();
}

TEST(MessageLog, CountsRemovesAndFilters) {
    Brisk::CoreUtilities::CMemMessageLog log(5);
    log.AddMessage(0, "error", 5);
    log.AddMessage(1, "warning");
    log.AddMessage(2, nullptr);
    log.AddMessage(1, "warning");
    log.AddMessage(0, "too fine", 6);
    // Five were added, but level 6 is above the limit of 5 given to the constructor.
    EXPECT_EQ(log.GetCount(), 4);
    EXPECT_EQ(log.GetCount(1), 2);
    log.RemoveMessages(1);
    ASSERT_EQ(log.GetCount(), 2);
    EXPECT_STREQ(log.GetEntries()[0].message, "error");
    EXPECT_STREQ(log.GetEntries()[1].message, "");
    log.Clear();
    EXPECT_EQ(log.GetCount(), 0);
}

} // namespace
