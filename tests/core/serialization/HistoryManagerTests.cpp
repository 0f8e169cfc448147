/*
 * Tests undo and redo on a model that the history captures through Serialize and restores through
 * DeSerialize. The tests of the fixture run twice, with difference streams and with complete ones,
 * and must give the same results. CModel notes what the latest restore handed to it, which shows
 * whether equal parts were left out. CCounter counts events between two checks. A step can be
 * undone once a state was captured both before and after it, so the order of changes and
 * StoreState calls decides what each test expects.
 */
#include "core/Command.h"
#include "core/serialization/HistoryManager.h"
#include "tests/core/serialization/TestStreams.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <string>
#include <vector>

namespace Brisk::Serialization {
namespace {

// Read in the way of all persistent objects: what is missing keeps its state in a difference and takes its
// default in a complete stream.
void ReadOrDefault(const IReadDataStream& stream, const char* name, int32_t& value) {
    if (!stream.ReadInt(name, value) && !stream.IsIncremental()) value = 0;
}

// The inner leaf is optional. Reading fills an existing one but does not create or drop any, so a
// test must set up the nesting before it restores.
struct CLeaf : virtual ISerializable {
    bool Serialize(IWriteDataStream& stream) const override {
        return stream.WriteInt("x", x) && stream.WriteInt("y", y) &&
               (!inner || stream.WriteObject("inner", *inner));
    }
    bool DeSerialize(const IReadDataStream& stream) override {
        ReadOrDefault(stream, "x", x);
        ReadOrDefault(stream, "y", y);
        if (inner) stream.ReadObject("inner", *inner);
        return true;
    }
    int32_t x = 0;
    int32_t y = 0;
    std::unique_ptr<CLeaf> inner;
};

struct CModel : virtual ISerializable {
    // Change writes through leaf.inner without a check, so it has to exist from the start.
    CModel() { leaf.inner = std::make_unique<CLeaf>(); }

    bool Serialize(IWriteDataStream& stream) const override {
        return stream.WriteInt("number", number) && stream.WriteDouble("real", real) &&
               stream.WriteObject("leaf", leaf) && stream.WriteObject("saved", saved);
    }
    bool DeSerialize(const IReadDataStream& stream) override {
        // Has to be noted during the restore, since IsRestoring is false again when Undo returns.
        wasRestoring = history && history->IsRestoring();
        wasIncremental = stream.IsIncremental();
        // These reads go into throwaway variables and just record which values the stream holds.
        // ReadOrDefault returns nothing, so the presence of a value would be lost there.
        int32_t ignored;
        held.clear();
        if (stream.ReadInt("number", ignored)) held += "number ";
        double real2;
        if (stream.ReadDouble("real", real2)) held += "real ";
        ReadOrDefault(stream, "number", number);
        if (!stream.ReadDouble("real", real) && !stream.IsIncremental()) real = 0;
        if (stream.ReadObject("leaf", leaf)) held += "leaf ";
        if (stream.ReadObject("saved", saved)) held += "saved ";
        return true;
    }
    // Every step changes something else.
    void Change(int step) {
        switch (step % 5) {
        case 0:
            number = step;
            break;
        case 1:
            leaf.x = step;
            break;
        case 2:
            leaf.inner->y = step;
            break;
        case 3:
            // The name contains the step: 3 adds "v3" and 8 adds "v8", so the set of names changes
            // too and not just the values.
            saved.WriteInt(("v" + std::to_string(step)).c_str(), step);
            saved.WriteObject("leaf", leaf);
            break;
        default:
            // Step 4 takes away what step 3 added, so undoing it must bring a removed value back.
            // At step 9 there is no "v3" left to remove.
            saved.Remove("v3");
            saved.WriteInt("w", step);
            number = -step;
        }
    }

    int32_t number = 0;
    double real = 0;
    CLeaf leaf;
    CMemDataObject saved;

    const IHistoryManager* history = nullptr;
    bool wasRestoring = false;
    bool wasIncremental = false;
    std::string held;
};

struct CCounter {
    // The provider must outlive the counter, because the destructor calls it again.
    explicit CCounter(const Core::IEventProvider& provider)
        : provider_(const_cast<Core::IEventProvider&>(provider)) {
        // Connecting in the body is late enough: command_ is already constructed there, although
        // it is declared last.
        provider_.Connect(command_);
    }
    // Disconnects while command_ still exists, so that no later event reaches a counter that is
    // gone.
    ~CCounter() { provider_.DisconnectAll(&command_); }
    void Count() { ++count; }
    // Resets the count as it is read, so a check sees what happened since the previous one.
    int Take() { return std::exchange(count, 0); }
    int count = 0;

private:
    Core::IEventProvider& provider_;
    Core::TCommand<CCounter> command_{this, &CCounter::Count};
};

class UndoHistory : public testing::TestWithParam<bool> {
protected:
    UndoHistory() {
        history.SetIncremental(GetParam());
        model.history = &history;
    }
    // Declared before history, which takes its address and is therefore destroyed first.
    CModel model;
    CIncrementalHistoryManager history{&model};
};
INSTANTIATE_TEST_SUITE_P(Modes, UndoHistory, testing::Bool(),
                         [](const auto& info) { return info.param ? "Incremental" : "Complete"; });

TEST_P(UndoHistory, RestoresEveryStepAlsoAfterUpdates) {
    std::vector<std::string> texts;
    // Captures eleven states, 0 to 10, so ten undos lead back to the first and ten redos to the
    // last.
    for (int step = 0; step <= 10; ++step) {
        if (step > 0) model.Change(step);
        history.StoreState();
        texts.push_back(ToText(model));
    }
    // The second and third rounds capture the same object again at each stop, which replaces the stored
    // cells.
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        if (round > 0) history.UpdateCurrentState();
        for (int step = 9; step >= 0; --step) {
            history.Undo();
            ASSERT_EQ(ToText(model), texts[step]) << "undo to " << step;
            // Round 0 never updates, round 1 updates at the start and after each undo, and round 2
            // after each redo as well.
            if (round > 0) history.UpdateCurrentState();
        }
        EXPECT_FALSE(history.CanUndo());
        for (int step = 1; step <= 10; ++step) {
            history.Redo();
            ASSERT_EQ(ToText(model), texts[step]) << "redo to " << step;
            if (round > 1) history.UpdateCurrentState();
        }
        EXPECT_FALSE(history.CanRedo());
    }
}

TEST_P(UndoHistory, UpdatesTheCurrentStateWithoutANewOne) {
    // On an empty history the update captures a first state, the one with x = 0 that the undo
    // below returns to.
    history.UpdateCurrentState();
    model.leaf.inner->x = 1;
    history.StoreState();
    model.leaf.inner->x = 2;
    model.leaf.inner->y = 3;
    // Replaces the state with x = 1. Had it added one, a single undo would not reach the first
    // state.
    history.UpdateCurrentState();
    const std::string updated = ToText(model);
    history.Undo();
    EXPECT_FALSE(history.CanUndo());
    EXPECT_EQ(model.leaf.inner->x, 0);
    history.Redo();
    EXPECT_FALSE(history.CanRedo());
    EXPECT_EQ(ToText(model), updated);
}

TEST_P(UndoHistory, RestoresValuesThatTheNextStateNoLongerHolds) {
    model.leaf.inner->inner = std::make_unique<CLeaf>();
    model.leaf.inner->inner->x = 5;
    history.StoreState();
    model.leaf.inner->inner.reset();
    model.number = 1;
    history.StoreState();
    // A restore does not create leaves, so an empty one stands ready. The state being left has no
    // such leaf, and the 5 must still come from the earlier state.
    model.leaf.inner->inner = std::make_unique<CLeaf>();
    history.Undo();
    EXPECT_EQ(model.leaf.inner->inner->x, 5);
}

TEST_P(UndoHistory, KeepsTheNewestStatesUpToTheMaximum) {
    history.SetMaxCount(3);
    for (int i = 1; i <= 5; ++i) {
        model.number = model.leaf.x = i;
        history.StoreState();
    }
    // Of the five states 3, 4 and 5 remain. The third undo finds nothing older and leaves the
    // model at 3.
    for (const int expected : {4, 3, 3}) {
        history.Undo();
        EXPECT_EQ(model.number, expected);
        EXPECT_EQ(model.leaf.x, expected);
    }
    history.SetMaxCount(1);
    model.number = 9;
    history.StoreState();
    EXPECT_FALSE(history.CanUndo());
    EXPECT_FALSE(history.CanRedo());
}

TEST_P(UndoHistory, NotifiesWhatChanges) {
    CCounter undo(history.GetUndoAvailabilityChangedEvent());
    CCounter redo(history.GetRedoAvailabilityChangedEvent());
    CCounter stored(history.GetHistoryChangedEvent());
    // The availability events report a change between possible and impossible, not each step. Undo
    // from the third state to the second raises just the redo event, because a further undo
    // remains possible.
    const auto expect = [&](const char* what, int undoCount, int redoCount, int storedCount) {
        SCOPED_TRACE(what);
        EXPECT_EQ(undo.Take(), undoCount);
        EXPECT_EQ(redo.Take(), redoCount);
        EXPECT_EQ(stored.Take(), storedCount);
    };
    const auto store = [&](int number) {
        model.number = number;
        history.StoreState();
    };
    store(1);
    expect("first state", 0, 0, 1);
    store(1);
    expect("nothing changed", 0, 0, 0);
    store(2);
    expect("second state", 1, 0, 1);
    store(3);
    expect("third state", 0, 0, 1);
    history.Undo();
    expect("first undo", 0, 1, 0);
    EXPECT_TRUE(model.wasRestoring);
    EXPECT_FALSE(history.IsRestoring());
    history.Undo();
    expect("last undo", 1, 0, 0);
    history.Undo();
    expect("no further undo", 0, 0, 0);
    history.Redo();
    expect("first redo", 1, 0, 0);
    // The second state is current and the third lies ahead. Storing 4 drops the third, so redo
    // becomes impossible while undo stays possible.
    store(4);
    expect("redo branch dropped", 0, 1, 1);
    EXPECT_FALSE(history.CanRedo());
    history.Undo();
    expect("undo", 0, 1, 0);
    history.Clear();
    // Before this call there was a state on either side of the current one, so both events fire.
    expect("cleared", 1, 1, 0);
    history.Undo();
    // The history is empty, so the undo leaves the model as it was.
    EXPECT_EQ(model.number, 2);
}

TEST(IncrementalHistory, HandsOutOnlyWhatDiffers) {
    CModel model;
    CIncrementalHistoryManager history(&model);
    history.SetIncremental(true);
    history.StoreState();
    model.real = std::nan("");
    history.StoreState();
    // A NaN is not equal to itself under ==, yet this call must find nothing changed. An
    // additional state would leave CanUndo true after the two undos below.
    history.StoreState();
    model.real = 2;
    history.StoreState();
    history.Undo();
    EXPECT_TRUE(model.wasIncremental);
    // The number, the leaf and the saved object are the same in both states, so the stream must
    // hold none of them.
    EXPECT_EQ(model.held, "real ");
    EXPECT_TRUE(std::isnan(model.real));
    // Captured again, equal objects lie in new cells.
    history.UpdateCurrentState();
    history.Undo();
    EXPECT_EQ(model.held, "real ");
    EXPECT_FALSE(history.CanUndo());
}

TEST(IncrementalHistory, IsOffWithoutAnObjectOrWithAMaximumOfZero) {
    CIncrementalHistoryManager without(nullptr);
    without.StoreState();
    without.UpdateCurrentState();
    without.Undo();
    without.Clear();

    CModel model;
    CIncrementalHistoryManager off(&model);
    off.SetMaxCount(0);
    // Counting in the model itself gives every update a changed object to capture, and still no
    // state may be kept.
    for (model.number = 0; model.number < 3; ++model.number)
        off.UpdateCurrentState();
    EXPECT_FALSE(off.CanUndo() || off.CanRedo() || without.CanUndo());
}

} // namespace
} // namespace Brisk::Serialization
