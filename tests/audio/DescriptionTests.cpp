/*
 * Tests the classes that describe a filter to its host, along with the timer for output data. The
 * descriptions cover channel layouts, product names with their change events, and old presets; the
 * tests build them from small literals and check what is derived, copied or reported. The timer
 * counts samples against a period made from two rates, one of which may be set from another
 * thread.
 */
#include "audio/FilterProductInfo.h"
#include "audio/IOConfiguration.h"
#include "audio/LegacyPresets.h"
#include "audio/OutputDataSync.h"

#include <cmath>
#include <gtest/gtest.h>
#include <memory>
#include <thread>

namespace {

using namespace Brisk;
using namespace Brisk::Audio::DSP;

TEST(IOConfiguration, MainOneCoversAll) {
    CIOConfiguration layouts[] = {CIOConfiguration(1, 2, "1 to 2"), CIOConfiguration(2, 2, "2 to 2")};
    layouts[0].GetOutputBuses().GetAt(0).SetName("First");
    layouts[1].GetInputs().GetAt(0).SetName("Left");
    // The last argument makes the second layout the default. The main description takes the larger
    // count, so it has 2 inputs although the first layout has 1.
    CProcessInfo info(2, layouts, 1);
    EXPECT_STREQ(info.GetName(), "Main");
    EXPECT_EQ(info.GetDefaultIOConfiguration(), 1);
    EXPECT_STREQ(info.GetIOConfigurations().GetAt(1).GetInputs().GetAt(0).GetName(), "Left");
    ASSERT_EQ(info.GetInputs().GetCount(), 2);
    EXPECT_STREQ(info.GetInputs().GetAt(0).GetName(), "In");
    EXPECT_STREQ(info.GetOutputs().GetAt(1).GetName(), "Out");
    // Of equals the first configuration gives the buses.
    ASSERT_EQ(info.GetInputBuses().GetCount(), 1);
    EXPECT_EQ(info.GetInputBuses().GetAt(0).GetChannelCount(), 2u);
    EXPECT_STREQ(info.GetOutputBuses().GetAt(0).GetName(), "First");

    // With no configuration left, the updates bring the main channels down to 0 but keep the input
    // bus.
    info.GetIOConfigurations().SetSize(0);
    info.UpdateMainBuses();
    info.UpdateMainChannels();
    EXPECT_EQ(info.GetInputs().GetCount(), 0);
    EXPECT_EQ(info.GetInputBuses().GetCount(), 1);
}

TEST(IOConfiguration, DescribesItsChannels) {
    const CInputInfo side("Side", "key");
    CProcessInfo info(1, 0, &side);
    EXPECT_EQ(info.GetOutputBuses().GetCount(), 0);
    EXPECT_EQ(info.GetDefaultIOConfiguration(), 0);
    // Growing the list keeps the first channel, and the added one gets the standard name.
    info.GetInputs().SetSize(2);
    EXPECT_STREQ(info.GetInputs().GetAt(0).GetName(), "Side");
    EXPECT_STREQ(info.GetInputs().GetAt(1).GetName(), "In");
    ASSERT_EQ(info.GetIOConfigurations().GetCount(), 1);
    EXPECT_STREQ(info.GetIOConfigurations().GetAt(0).GetInputs().GetAt(0).GetComment(), "key");
}

// Counts the change events of an object, which must outlive it. The destructor disconnects because
// the command dies with the counter and would otherwise be called afterwards.
struct Counter {
    explicit Counter(const DataModel::IConstObjectInfo& info) : info_(info) {
        info.GetChangeEvent().Connect(command_);
    }
    ~Counter() { info_.GetChangeEvent().DisconnectAll(&command_); }
    void Count() { ++count; }
    // Returns the count and sets it back to 0, so the next check sees only newer events.
    int Take() { return std::exchange(count, 0); }
    int count = 0;

private:
    const DataModel::IConstObjectInfo& info_;
    Core::TCommand<Counter> command_{this, &Counter::Count};
};

TEST(ProductInfo, FullNameFallsBackToTheName) {
    CFilterProductInfo info("Maker", "Gain", "1.0", "(c)", nullptr, 11, "");
    EXPECT_STREQ(info.GetFullName(), "Gain");
    EXPECT_STREQ(info.GetComment(), "");
    Counter changes(info);
    // Setting the name it already has raises no event.
    info.SetName("Gain");
    EXPECT_EQ(changes.Take(), 0);
    info.SetName("Level");
    EXPECT_EQ(changes.Take(), 1);

    CFilterProductInfo copy(info);
    // The copy has its own strings, so its full name stays at Level while the source changes.
    info.SetName("Other");
    EXPECT_STREQ(copy.GetFullName(), "Level");
    EXPECT_EQ(copy.GetCategory(), 11u);
    Counter copied(copy);
    copy = info;
    // Name, full name, and the end.
    EXPECT_EQ(copied.Take(), 3);

    DataModel::Objects::CProductInfo about;
    EXPECT_STREQ(about.GetVersion(), "");
    about = info;
    EXPECT_STREQ(about.GetFullName(), "Other");
    EXPECT_STREQ(about.GetManufacturer(), "Maker");
    // A null name stays null and does not become an empty string.
    EXPECT_EQ(DataModel::Objects::CProductInfo("Maker", nullptr).GetName(), nullptr);
}

// 44100 / 32 is 1378.125, and the period is cut to 1378 samples: 1377 are too few, one more is
// enough. A new sample rate makes the data due at once, even right after a Reset, and so do
// refresh rates that are zero, negative or not a number.
TEST(OutputDataSync, IsDueAfterAPeriod) {
    COutputDataSync sync;
    sync.SetSampleRate(44100);
    EXPECT_TRUE(sync.IsDue());
    sync.SetRefreshRate(32);
    sync.Reset();
    sync.AddSamples(1377);
    EXPECT_FALSE(sync.IsDue());
    sync.AddSamples(1);
    EXPECT_TRUE(sync.IsDue());
    sync.Reset();
    EXPECT_FALSE(sync.IsDue());
    sync.SetSampleRate(48000);
    EXPECT_TRUE(sync.IsDue());
    sync.Reset();
    for (const double rate : {0.0, -1.0, std::nan("")}) {
        sync.SetRefreshRate(rate);
        EXPECT_TRUE(sync.IsDue());
    }
}

// Both rates grow with i, so the period is 1000 samples in every round, whichever thread is last.
// A period made from an old and a new rate would differ: 1000 / 2 gives 500 in round 2.
TEST(OutputDataSyncThreads, PeriodFitsBothRates) {
    COutputDataSync sync;
    for (int i = 1; i <= 50; ++i) {
        std::thread gui([&] { sync.SetRefreshRate(i); });
        sync.SetSampleRate(1000.0 * i);
        // Joined before the Reset, so that both rates are in place when the counting starts.
        gui.join();
        sync.Reset();
        sync.AddSamples(999);
        ASSERT_FALSE(sync.IsDue());
        sync.AddSamples(1);
        ASSERT_TRUE(sync.IsDue());
    }
}

TEST(LegacyPresets, KeepCopies) {
    const double values[] = {1, 2};
    auto source = std::make_unique<std::vector<CLegacyPreset>>();
    source->emplace_back(0, "Soft", nullptr, 2, values);
    source->emplace_back(1, nullptr, "any", 2, values);
    source->emplace_back(0, "Hard", nullptr, 2, values);
    const CLegacyPresets presets(3, source->data());
    // The source goes before anything is read, so names and values must have been copied.
    source.reset();
    EXPECT_EQ(presets.GetCount(), 3);
    // Counts the two presets built with 0 as first argument.
    EXPECT_EQ(presets.GetValuePresetCount(), 2);
    EXPECT_STREQ(presets.Get(2).GetName(), "Hard");
    EXPECT_EQ(presets.Get(1).GetName(), nullptr);
    EXPECT_EQ(presets.Get(0).GetValues().GetValue(1), 2);
    // An index beyond the two values gives 0.
    EXPECT_EQ(presets.Get(0).GetValues().GetValue(5), 0);
    EXPECT_EQ(CLegacyPresets(3, nullptr).GetCount(), 0);
}

} // namespace
