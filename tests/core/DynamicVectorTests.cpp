/*
 * Checks when the containers keep or replace their storage, and what their elements hold after
 * growing, shrinking, copying and moving.
 */
#include "core/DynamicVector.h"

#include "core/Array.h"

#include <gtest/gtest.h>
#include <string>

namespace {

using namespace Brisk::Core;

TEST(DynamicVector, StepStrategyFollowsTheSizeClosely) {
    TDynamicVector<int, CStepGrowthStrategy> vector;
    struct {
        int size;
        bool shrink;
        // Going from 11 to 10 keeps the room even though shrinking is allowed, while 5 gives it
        // back. Size 0 frees the storage and leaves a null pointer.
        int capacity;
    } const steps[] = {{10, true, 10}, {11, false, 11}, {10, true, 11},
                       {5, false, 11}, {5, true, 5},    {0, true, 0}};
    for (const auto& step : steps) {
        vector.SetSize(step.size, step.shrink);
        EXPECT_EQ(vector.GetSize(), step.size);
        EXPECT_EQ(vector.GetCapacity(), step.capacity);
    }
    EXPECT_EQ(vector.GetData(), nullptr);
}

TEST(DynamicVector, KeepsObjectsAcrossResizesAndCopies) {
    using Texts = TDynamicVector<std::string, CStepGrowthStrategy, TEqualOperatorCopier>;
    Texts texts(2);
    // Long enough to own memory outside the string object, so a copy made byte by byte would share
    // that memory and fail.
    texts[0] = "a text too long for the string's own room";
    texts[1] = "b";
    texts.SetSize(3, true);
    Texts copy(texts);
    Texts moved(std::move(texts));
    copy[1] = "c";
    EXPECT_EQ(moved[0], copy[0]);
    EXPECT_EQ(moved[1], "b");
    EXPECT_EQ(moved[2], "");
    EXPECT_EQ(texts.GetSize(), 0);
}

TEST(Array, FillsWhatItAdds) {
    // The flag asks for zeros whenever elements are added. Without it, the old 5 comes back when
    // the array grows again within its storage.
    Array<int> zeroed(3, true);
    Array<int> plain(3);
    for (Array<int>* array : {&zeroed, &plain}) {
        (*array)[2] = 5;
        array->SetSize(2);
        array->SetSize(3);
    }
    EXPECT_EQ(zeroed[2], 0);
    EXPECT_EQ(plain[2], 5);
    plain.SetSize(2);
    // Four elements exceed the old room of three, so new storage is made and what is added there
    // starts as zero.
    plain.SetSize(4);
    EXPECT_EQ(plain[2], 0);
    // The 9 goes only into the added elements 4 and 5.
    plain.SetSize(6, 9);
    EXPECT_EQ(plain[3], 0);
    EXPECT_EQ(plain[5], 9);
    EXPECT_EQ(plain.GetCapacity(), 6);
}

} // namespace
