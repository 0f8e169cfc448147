/*
 * Checks the value that carries audio between filter, presets and host: how copies share samples,
 * what counts as equal, and what comes back from a stream. MakeAudio builds the stereo value that
 * most tests start from. Several tests keep a copy named playing while the original reads new
 * data, because reading must replace shared samples and never write into them. The tests of
 * damaged data expect a refusal that leaves no frames, or silence in place of unusable samples.
 */
#include "separation/vocal/AudioDataPropertyValue.h"
#include "separation/vocal/MorraFilter.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/IncrementalMemDataObject.h"
#include "core/serialization/XmlDataObject.h"

#include <gtest/gtest.h>

#include <limits>
#include <memory>

using Brisk::DataModel::Objects::CEmptyDynamicPropertyValue;
using Brisk::DataModel::Objects::IDynamicPropertyValue;
using Brisk::Serialization::CIncrementalMemDataObject;
using Brisk::Serialization::CMemDataObject;
using Brisk::Serialization::CXmlDataObject;
using Morra::CAudioDataPropertyValue;

namespace {

using Samples = CAudioDataPropertyValue::Samples;

// The default samples are two stereo frames. The start index is above 4294967295, so it gets lost
// if anything on the way keeps only 32 bits, and 1e-9 gets lost if text is written with too few
// digits.
CAudioDataPropertyValue MakeAudio(bool refCounted, Samples samples = {0.5f, -1.f, 0.25f, 1e-9f}) {
    CAudioDataPropertyValue value(refCounted);
    value.sampleRate = 44100;
    value.startSampleIndex = 5'000'000'000;
    value.channelCount = 2;
    value.interleaved = true;
    value.EditSamples() = std::move(samples);
    return value;
}

TEST(AudioDataPropertyValue, RefCountedCopiesShareTheirSamplesAndOthersDoNot) {
    for (const bool refCounted : {true, false}) {
        const CAudioDataPropertyValue value = MakeAudio(refCounted);
        const std::unique_ptr<IDynamicPropertyValue> clone(value.Clone());
        const auto* const copy =
            static_cast<CAudioDataPropertyValue*>(clone->GetInterface(CAudioDataPropertyValue::ClassId));
        ASSERT_TRUE(copy);
        // Compares which samples are held, not what they contain; the next line compares the
        // contents.
        EXPECT_EQ(copy->GetSamples() == value.GetSamples(), refCounted);
        EXPECT_EQ(*copy->GetSamples(), *value.GetSamples());
        EXPECT_TRUE(value.IsEqual(*clone));
        // Ref-counted values with separate samples differ even when the contents match, while the
        // others are compared by content. A difference in refCounted alone also makes two values
        // unequal.
        EXPECT_EQ(value.IsEqual(MakeAudio(refCounted)), !refCounted);
        EXPECT_FALSE(value.IsEqual(MakeAudio(!refCounted)));
    }
    EXPECT_FALSE(MakeAudio(true).IsEqual(CEmptyDynamicPropertyValue()));
    // Neither value has samples, so the remaining fields have to make the difference.
    EXPECT_FALSE(CAudioDataPropertyValue(false).IsEqual(MakeAudio(false, {})));
}

TEST(AudioDataPropertyValue, IsAllThatTheFilterTakes) {
    // Differs from the empty value in its type id alone, so the filter has to go by that id to
    // refuse it.
    struct COther : CEmptyDynamicPropertyValue {
        const char* GetTypeId() const override { return "{other}"; }
    };
    const Morra::CMorraFilter filter;
    const auto& info = filter.GetInputCustomPropertiesInfo().GetAt(0);
    EXPECT_TRUE(IsValueOf(info, MakeAudio(true)));
    EXPECT_TRUE(IsValueOf(info, CEmptyDynamicPropertyValue()));
    EXPECT_FALSE(IsValueOf(info, COther()));
}

// Five samples in two channels are two whole frames, and the odd sample does not count. Zero
// channels must give 0 rather than a division by zero.
TEST(AudioDataPropertyValue, CountsWholeFrames) {
    CAudioDataPropertyValue value = MakeAudio(true, {1, 2, 3, 4, 5});
    EXPECT_EQ(value.GetFrameCount(), 2);
    value.channelCount = 0;
    EXPECT_EQ(value.GetFrameCount(), 0);
    EXPECT_EQ(CAudioDataPropertyValue().GetFrameCount(), 0);
}

TEST(AudioDataPropertyValue, ReadsBackWhatItWrote) {
    CXmlDataObject xml("Value", 0);
    CMemDataObject memory;
    // Both streams are used again for the empty samples, so nothing of the first round may remain
    // in them.
    for (const Samples& samples : {Samples{0.5f, -1.f, 0.25f, 1e-9f}, Samples{}}) {
        const CAudioDataPropertyValue written = MakeAudio(false, samples);
        for (Brisk::Serialization::IReadWriteDataStream* const stream :
             std::initializer_list<Brisk::Serialization::IReadWriteDataStream*>{&xml, &memory}) {
            ASSERT_TRUE(written.Serialize(*stream));
            CAudioDataPropertyValue shared = MakeAudio(true, {9});
            // Shares its samples with the value that reads next, and must still hold the 9
            // afterwards.
            const CAudioDataPropertyValue playing = shared;
            EXPECT_TRUE(shared.DeSerialize(*stream));
            EXPECT_TRUE(shared.IsEqual(written));
            EXPECT_TRUE(shared.interleaved);
            EXPECT_EQ(*playing.GetSamples(), Samples{9});
        }
    }
}

TEST(AudioDataPropertyValue, DifferencesLeaveSharedSamplesAlone) {
    // Unchanged, changed at the same length, longer, emptied, and filled from empty.
    const struct {
        Samples before, after;
    } cases[] = {{{1, 2}, {1, 2}}, {{1, 2}, {3, 4}}, {{1, 2}, {1, 2, 3, 4}}, {{1, 2}, {}}, {{}, {1, 2}}};
    for (const auto& [before, after] : cases) {
        CAudioDataPropertyValue value = MakeAudio(true, before);
        CIncrementalMemDataObject first;
        value.Serialize(first);
        // Written on top of the first stream, so that the difference has two related states to
        // compare.
        CIncrementalMemDataObject second(&first);
        CAudioDataPropertyValue changed = MakeAudio(true, after);
        changed.sampleRate = 48000;
        changed.Serialize(second);
        CIncrementalMemDataObject difference;
        ASSERT_TRUE(difference.SetDifference(first, second));

        const CAudioDataPropertyValue playing = value;
        EXPECT_TRUE(value.DeSerialize(difference));
        // Has to hold even where the samples did not change and the difference is about the sample
        // rate.
        EXPECT_EQ(*value.GetSamples(), after);
        EXPECT_EQ(value.sampleRate, 48000);
        EXPECT_EQ(value.channelCount, 2u);
        EXPECT_EQ(*playing.GetSamples(), before);
    }
}

TEST(AudioDataPropertyValue, RefusesACountThatDoesNotFitTheSamples) {
    // The value has four samples, so 1 is too few and 5 too many. 1 << 62 times the four bytes of
    // a float is 2^64, which wraps to 0 in 64 bits and could slip through a check of the byte
    // size.
    for (const int64_t count : {int64_t{-1}, int64_t{1}, int64_t{5}, int64_t{1} << 62}) {
        CMemDataObject stream;
        MakeAudio(true).Serialize(stream);
        stream.WriteInt64("audioDataSize", count);
        CIncrementalMemDataObject empty;
        CIncrementalMemDataObject changed(&empty);
        MakeAudio(true).Serialize(changed);
        changed.WriteInt64("audioDataSize", count);
        CIncrementalMemDataObject difference;
        ASSERT_TRUE(difference.SetDifference(empty, changed));
        // The count is refused in a complete stream as well as in a difference.
        for (const CMemDataObject* const damaged : {&stream, static_cast<CMemDataObject*>(&difference)}) {
            CAudioDataPropertyValue value = MakeAudio(true);
            EXPECT_FALSE(value.DeSerialize(*damaged)) << count;
            // A refused value ends up empty instead of keeping the samples it had.
            EXPECT_EQ(value.GetFrameCount(), 0);
        }
    }
}

TEST(AudioDataPropertyValue, DamagedSamplesAreSilent) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const float infinity = std::numeric_limits<float>::infinity();
    CMemDataObject stream;
    MakeAudio(true, {nan, 1.5f, infinity, -infinity, 1e30f, -1e30f, -20, 0}).Serialize(stream);
    CAudioDataPropertyValue value;
    EXPECT_TRUE(value.DeSerialize(stream));
    // NaN, the infinities and 1e30 of either sign become 0. 1.5 and -20 stay although they exceed
    // full scale, so being loud alone is not damage.
    EXPECT_EQ(*value.GetSamples(), Samples({0, 1.5f, 0, 0, 0, 0, -20, 0}));
}

TEST(AudioDataPropertyValue, IsCreatedByItsClassIdAsAPropertyValueOnly) {
    using Brisk::Runtime::CreateObject;
    const std::unique_ptr<IDynamicPropertyValue> value(
        CreateObject<IDynamicPropertyValue>(CAudioDataPropertyValue::ClassId));
    ASSERT_TRUE(value);
    const auto* const audio =
        static_cast<CAudioDataPropertyValue*>(value->GetInterface(CAudioDataPropertyValue::ClassId));
    ASSERT_TRUE(audio);
    EXPECT_TRUE(audio->refCounted);
    // Asking for the class itself as the interface gives null. The factory hands it out as a
    // property value, and GetInterface leads from there to the class.
    EXPECT_FALSE(CreateObject(CAudioDataPropertyValue::ClassId, CAudioDataPropertyValue::ClassId));
}

} // namespace
