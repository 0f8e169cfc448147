/*
 * Tests how lists and vectors are written as a count followed by numbered entries, such as nCount,
 * n0 and n1, and read back over a container that already holds something. The streams are mostly
 * filled by hand, so that counts and entries can contradict each other. Whether a missing value is
 * an error or just unchanged depends on IsIncremental, so the same entries can give different
 * results. The last test sends a list of owned pointers down the same path.
 */
#include "core/serialization/ContainerSerializer.h"

#include "core/serialization/MemDataObject.h"
#include "core/serialization/XmlDataObject.h"
#include "tests/core/serialization/SampleState.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Brisk::Serialization {
namespace {

using testing::ElementsAre;

// Stores like its base class but calls itself a difference, so a reader keeps what the stream
// lacks instead of reporting a failure.
class CChanges : public CMemDataObject {
public:
    bool IsIncremental() const override { return true; }
};

using Number = TSerializableNamedValue<int>;
using Numbers = std::list<Number>;

void WriteNumber(IWriteDataStream& stream, const char* name, int value) {
    stream.WriteObject(name, Number("n", value));
}

std::vector<int> GetValues(const Numbers& numbers) {
    std::vector<int> values;
    for (const Number& number : numbers)
        values.push_back(number.value);
    return values;
}

TEST(ContainerSerializer, ReadsListsInPlace) {
    // Old items are read over in place. With a count of 3 and no entries, a difference turns {9}
    // into {9, 0, 0}: the old item stays and two default ones are added.
    const struct {
        const char* title;
        bool incremental;
        int count; // -9: none stored
        std::vector<int> stored, old;
        bool result;
        std::vector<int> read;
    } cases[] = {
        {"grows", false, 3, {1, 2, 3}, {9}, true, {1, 2, 3}},
        {"shrinks", false, 1, {1}, {9, 9, 9}, true, {1}},
        {"empties", false, 0, {}, {9, 9}, true, {}},
        {"no count", false, -9, {1, 2}, {9, 9}, false, {9, 9}},
        {"negative count", false, -1, {1, 2}, {9}, false, {9}},
        {"changes with a negative count", true, -1, {1}, {9, 8}, true, {1, 8}},
        {"huge count", false, 2000000000, {1, 2}, {}, false, {1, 2}},
        {"changes without a count", true, -9, {1}, {9, 8}, true, {1, 8}},
        {"changes with new items", true, 3, {}, {9}, true, {9, 0, 0}},
    };
    for (const auto& test : cases) {
        CMemDataObject complete;
        CChanges changes;
        // The reference keeps the override of IsIncremental; a copy into a CMemDataObject would
        // turn the difference into a complete stream.
        CMemDataObject& stream = test.incremental ? changes : complete;
        if (test.count != -9) stream.WriteInt("nCount", test.count);
        for (size_t i = 0; i < test.stored.size(); ++i)
            WriteNumber(stream, ("n" + std::to_string(i)).c_str(), test.stored[i]);

        Numbers numbers;
        for (const int value : test.old)
            numbers.emplace_back("old", value);
        TStdContainerDeSerializer<Number, Numbers> reader(numbers, "n");
        EXPECT_EQ(reader.DeSerialize(stream), test.result) << test.title;
        EXPECT_EQ(GetValues(numbers), test.read) << test.title;
    }
}

TEST(ContainerSerializer, LeavesOutOnlyDamagedItems) {
    CMemDataObject stream;
    stream.WriteInt("nCount", 5);
    WriteNumber(stream, "n0", 1);
    // An empty object under the right name: the entry exists but holds no number to read.
    stream.WriteObject("n1", CMemDataObject());
    WriteNumber(stream, "n2", 3);
    // n3 is missing, and with it the end of the list.
    WriteNumber(stream, "n4", 5);
    for (const size_t old : {0, 2, 3}) {
        Numbers numbers(old, Number("old", 9));
        EXPECT_FALSE((TStdContainerDeSerializer<Number, Numbers>(numbers, "n").DeSerialize(stream)));
        // Indexed by the number of old items; the loop skips 1, so its entry is a filler. With no
        // old item the damaged n1 is left out, giving {1, 3}. With two or three, the second old
        // item stays in its place with its 9.
        const std::vector<int> expected[] = {{1, 3}, {}, {1, 9, 3}, {1, 9, 3}};
        EXPECT_EQ(GetValues(numbers), expected[old]) << old;
    }
}

TEST(ContainerSerializer, KeepsItemsWhenTheCountIsNoNumber) {
    CXmlDataObject stream("list", 0);
    // The count is present but does not parse. That must not pass for a count of zero, which would
    // empty the list.
    stream.WriteString("nCount", "many");
    Numbers numbers(2, Number("old", 9));
    EXPECT_FALSE((TStdContainerDeSerializer<Number, Numbers>(numbers, "n").DeSerialize(stream)));
    EXPECT_EQ(GetValues(numbers), (std::vector{9, 9}));
}

TEST(ContainerSerializer, WritesPlainItems) {
    const std::list<int> numbers{4, 5};
    CMemDataObject stream;
    ASSERT_TRUE(TStdContainerSerializer<std::list<int>>(numbers, "").Serialize(stream));
    int value = 0;
    EXPECT_TRUE(stream.ReadInt("Count", value) && value == 2);
    EXPECT_TRUE(stream.ReadInt("1", value) && value == 5);
}

// Reads over a vector of oldSize nines, so a 9 in the returned copy marks an element that the
// stream did not touch.
template <class T>
std::vector<T> ReadVector(const CMemDataObject& stream, int oldSize, bool expected) {
    Core::TDynamicVector<T> vector;
    vector.SetSize(oldSize, false);
    std::fill(vector.begin(), vector.end(), T(9));
    EXPECT_EQ(TDynamicVectorDeSerializer<Core::TDynamicVector<T>>(vector, "v").DeSerialize(stream), expected);
    return std::vector<T>(vector.begin(), vector.end());
}

TEST(ContainerSerializer, GivesVectorsTheStoredSize) {
    CMemDataObject stream;
    EXPECT_THAT(ReadVector<double>(stream, 1, false), ElementsAre(9));
    stream.WriteDouble("v0", 0.5);
    stream.WriteInt("vCount", -3);
    EXPECT_THAT(ReadVector<double>(stream, 1, false), ElementsAre(9));
    stream.WriteInt("vCount", 1);
    EXPECT_THAT(ReadVector<double>(stream, 3, true), ElementsAre(0.5));
    // Missing elements get their default, old ones stay.
    stream.WriteInt("vCount", 3);
    EXPECT_THAT(ReadVector<double>(stream, 2, false), ElementsAre(0.5, 9, 0));
    stream.WriteInt("vCount", 2000000000);
    // With a single stored element, a count of two billion must not decide how much memory is
    // taken: the size stops at TrustedCount.
    EXPECT_EQ(ReadVector<double>(stream, 0, false).size(), static_cast<size_t>(TrustedCount));

    CChanges changes;
    // No vCount is written, so the difference leaves the size at 2 and replaces just the second
    // element.
    changes.WriteDouble("v1", 2);
    EXPECT_THAT(ReadVector<double>(changes, 2, false), ElementsAre(9, 2));
}

TEST(ContainerSerializer, KeepsLongVectors) {
    Core::TDynamicVector<int> stored;
    // Longer than TrustedCount, so a reader that simply cut the size there would lose the last
    // 1000 elements.
    stored.SetSize(TrustedCount + 1000, false);
    for (int i = 0; i < stored.GetSize(); ++i)
        stored[i] = i;
    CMemDataObject stream;
    ASSERT_TRUE(TVectorSerializer<Core::TDynamicVector<int>>(stored, "v").Serialize(stream));
    EXPECT_EQ(ReadVector<int>(stream, 0, true), std::vector<int>(stored.begin(), stored.end()));
    // A count too large ends where the stream does.
    stream.WriteInt("vCount", 2000000000);
    EXPECT_EQ(ReadVector<int>(stream, 0, false).size(), static_cast<size_t>(stored.GetSize()));
}

// A leak or a second deletion shows under AddressSanitizer.
TEST(ContainerSerializer, DestroysObjectsThatLeaveAList) {
    using Sample::CCurve;
    Sample::CState state, shorter;
    state.Fill();
    // Fill puts in three shapes and the shorter state has one, so two entries must go, one of them
    // with further shapes inside. The first is a curve in both states and has to be read in place,
    // which the unchanged pointer shows.
    Sample::IShape* const first = state.shapes.front().object;
    shorter.shapes.emplace_back("curve", new CCurve({1}));
    CMemDataObject stream;
    ASSERT_TRUE(shorter.Serialize(stream));
    EXPECT_TRUE(state.DeSerialize(stream));
    ASSERT_EQ(state.shapes.size(), 1u);
    EXPECT_EQ(state.shapes.front().object, first);
}

} // namespace
} // namespace Brisk::Serialization
