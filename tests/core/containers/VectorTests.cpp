/*
 * Tests the containers together with the views that present their items under another type. A view
 * reads the container behind it, so items added later show up in it. The vectors of holders, the
 * folders and the string map are checked for what they keep when they grow or when the source of a
 * value changes.
 */
#include "core/containers/Vector.h"

#include "core/Dirty.h"
#include "core/Holder.h"
#include "core/containers/Folder.h"
#include "core/containers/StdIterator.h"
#include "core/containers/StringMap.h"

#include <gtest/gtest.h>
#include <list>
#include <string>

namespace {

using namespace Brisk::Containers;
using namespace Brisk::Core;
using Brisk::CoreUtilities::TCollection;
using Brisk::CoreUtilities::TDynamicCollection;

struct INumber {
    virtual ~INumber() = default;
    virtual int Get() const = 0;
};
struct Number : public virtual INumber {
    Number(int n = 0) : value(n) {}
    int Get() const override { return value; }
    int value;
};

template <class I>
std::string Join(const IConstVector<I>& numbers) {
    std::string text;
    // Written without separators, so the expected strings rely on numbers of one digit.
    for (int32_t i = 0; i < numbers.GetCount(); ++i)
        text += std::to_string(numbers.GetAt(i).Get());
    return text;
}

TEST(Vector, CollectionsAndTheirViews) {
    TCollection<Number, INumber> fixed;
    fixed.Emplace(1);
    fixed.Emplace(2);
    TDynamicCollection<Number, Number> sized;
    sized.SetSize(3);
    for (int i = 0; i < 3; ++i)
        sized.GetItems()[i] = i + 3;
    EXPECT_EQ(Join<INumber>(fixed), "12");
    EXPECT_EQ(Join<Number>(sized), "345");

    // Skips one item: 3, 4, 5 is seen as 4, 5.
    const TVectorAdapter<INumber, IVector<Number>> rest(sized, 1);
    // Starts at item 0 and ends after 2, so 5 is left out.
    const TConstVectorAdapter<
        INumber, const Brisk::Core::TDynamicVector<Number, CStepGrowthStrategy, TEqualOperatorCopier>>
        two(sized.GetItems(), 0, 2);
    EXPECT_EQ(Join<INumber>(rest), "45");
    EXPECT_EQ(Join<INumber>(two), "34");
    const TConstVectorMux<INumber> all(fixed, rest);
    EXPECT_EQ(Join<INumber>(all), "1245");
    sized.SetSize(4);
    // The fourth item is a default Number, 0. It appears at the end because rest has no fixed
    // count and all asks it anew.
    EXPECT_EQ(Join<INumber>(all), "12450");
}

TEST(Vector, KeepsValuesInHolders) {
    ValueVector<const char*, CCharString> texts;
    texts.SetCount(2);
    texts.SetValue(1, "abc");
    texts.SetCount(3);
    EXPECT_STREQ(texts.GetValue(1), "abc");
    EXPECT_STREQ(texts.GetValue(2), "");

    const Number seven(7);
    ValueVector<const INumber&, WrappedPtr<const INumber>> references;
    references.SetCount(1);
    references.SetValue(0, seven);
    // The vector keeps the address and not a copy, so seven has to outlive it.
    EXPECT_EQ(&references.GetValue(0), &seven);

    Vector<IDirty, CDirty> flags;
    flags.SetCount(1);
    flags.GetAt(0).SetDirty();
    // Growing has to carry over the flag that is set and leave the new ones unset.
    flags.SetCount(20);
    EXPECT_TRUE(flags.GetAt(0).IsDirty());
    EXPECT_FALSE(flags.GetAt(19).IsDirty());
}

TEST(Folder, HoldsItemsAndFolders) {
    Folder<int> root("root");
    root.AddItem(4);
    Folder<int>& inner = root.AddFolder("inner");
    root.AddFolder("other");
    // inner was returned before another folder joined, so the reference has to survive that
    // growth.
    inner.AddItem(5);
    const IFolder<int>& tree = root;
    EXPECT_STREQ(tree.GetFolders().GetAt(1).GetName(), "other");
    EXPECT_EQ(tree.GetFolders().GetAt(0).GetItems().GetAt(0), 5);
}

TEST(StdIterator, WalksBothWaysAndStopsAtTheEnds) {
    std::list<int> numbers = {1, 2, 3};
    TStd2WaysIterator<int, std::list<int>> walk(numbers);
    // A new iterator points at nothing until First or Last is called.
    EXPECT_TRUE(walk.IsDone());
    std::string seen;
    for (walk.First(); !walk.IsDone(); walk.Next())
        seen += std::to_string(walk.Current());
    for (walk.Last(); !walk.IsDone(); walk.Previous())
        seen += std::to_string(walk.Current());
    EXPECT_EQ(seen, "123321");
    numbers.clear();
    walk.Last();
    EXPECT_TRUE(walk.IsDone());

    Number one(1), two(2);
    const std::list<Number*> pointers = {&one, &two};
    TStdConstIterator<INumber, std::list<Number*>, TPointerToRefConverter> items(pointers);
    items.First();
    items.Next();
    EXPECT_EQ(&items.GetCurrent(), &two);
    items.Stop();
    // Next after Stop stays at the end.
    items.Next();
    EXPECT_TRUE(items.IsEnd());
}

TEST(StringMap, FindsCopiesOfItsKeys) {
    TStringMap<int> map;
    std::string key = "gain";
    map.emplace(key.c_str(), 1);
    // The map has copied its key, so this change does not reach it: gain is still found, and Gain
    // is not.
    key[0] = 'G';
    ASSERT_NE(map.Find("gain"), map.end());
    EXPECT_EQ(map.Find("gain")->second, 1);
    EXPECT_EQ(map.Find("Gain"), map.end());
    EXPECT_EQ(map.Find(nullptr), map.end());
}

} // namespace
