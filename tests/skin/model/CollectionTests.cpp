/*
 * Checks collections, which repeat their content once per item, and for-each collections, which
 * follow the count of others. The first tests drive the collection classes directly, with a
 * factory that writes each creation, cut and deletion into one string, so that the order can be
 * compared as text. The later ones build models from markup and watch parameters such as c.count
 * and c[1].x. The rule behind most of them is that whatever refers to an item lets go before the
 * item ends, also when the count changes in the middle of other work. Several tests therefore run
 * posted calls or set values again after items have gone.
 */
#include "tests/skin/model/ModelBuilder.h"

#include "core/serialization/HistoryManager.h"
#include "core/serialization/MemDataObject.h"
#include "skin/model/SkinCollection.h"
#include "tests/core/serialization/TestStreams.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

// Items that only write down what happens to them.
class CNotedItems : public virtual ISkinCollectionItemFactory {
public:
    // The notes are kept by reference, so the string must outlive the factory. Several factories
    // may share it, which puts their events into one order.
    CNotedItems(std::string& notes, const char* name) : notes_(notes), name_(name) {}
    // Counts slots, including those whose item is not made yet or already deleted.
    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    // Slots are added before the items are created and removed only in EndResize, after they are
    // deleted. Going from 3 to 1, delta is -2: items 1 and 2 are deleted first, then their slots
    // go. This keeps each index valid in CreateItem and DeleteItem.
    void BeginResize(int32_t delta) override {
        if (delta > 0) items_.resize(items_.size() + delta);
    }
    void EndResize(int32_t delta) override {
        if (delta < 0) items_.resize(items_.size() + delta);
    }
    void CreateItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, "+", attributes);
        // Called when the item is already in its slot, so the hook may change the count of the
        // collection that is still creating items.
        if (onCreate) onCreate(index);
    }
    void CreateLinkItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, "link ", attributes);
    }
    // The name is noted before the item ends. The empty slot stays until EndResize.
    void DeleteItem(int32_t index) override {
        notes_ += "-" + items_[index]->name + " ";
        items_[index].reset();
    }
    ISkinCollectionItem* GetItem(int32_t index) override { return items_[index].get(); }

    // Optional hook with which a test interferes during creation. Link items do not call it.
    std::function<void(int32_t)> onCreate;

private:
    struct CItem : public virtual ISkinCollectionItem {
        void Disconnect() override {
            // Only the first cut is noted, so the expected texts do not depend on how often an
            // item is disconnected.
            if (!isCut) *notes += "cut " + name + " ";
            isCut = true;
        }
        std::string* notes;
        std::string name;
        bool isCut = false;
    };

    // Names the item after its factory and index, as in "a0", and notes its attributes.
    void Create(int32_t index, const char* note, const Containers::IConstNamedAttributes& attributes) {
        items_[index] = std::make_unique<CItem>();
        items_[index]->notes = &notes_;
        items_[index]->name = name_ + std::to_string(index);
        notes_ += note;
        // Sorted by name, so that the text does not depend on the order in which the attributes
        // are listed.
        std::map<std::string, std::string> sorted;
        Containers::ForEachAttribute(attributes,
                                     [&](const char* name, const char* value) { sorted[name] = value; });
        for (const auto& [name, value] : sorted)
            notes_ += name + "=" + value + " ";
    }

    std::string& notes_;
    std::string name_;
    std::vector<std::unique_ptr<CItem>> items_;
};

class SkinCollection : public testing::Test {
protected:
    std::string Take() { return std::exchange(notes, {}); }

    std::string notes;
};

TEST_F(SkinCollection, FollowersLeaveItemsFirst) {
    CSkinCollection a("a");
    CSkinCollection b("b");
    a.SetItemFactory(new CNotedItems(notes, "a"));
    b.SetItemFactory(new CNotedItems(notes, "b"));
    a.SetCount(3);
    b.SetCount(5);
    Take();
    // Declared after the collections it follows, so it is destroyed before them.
    CForEachSkinCollection each("f");
    each.SetItemIdName("row");
    each.AddFollowedCollection("a", a);
    each.AddFollowedCollection("b", b);
    each.SetItemFactory(new CNotedItems(notes, "f"));
    // The follower takes the smaller count, 3 of 3 and 5. Each item gets the ids of the followed
    // items, with the collection's name before "row", and its own id as "row".
    EXPECT_EQ(Take(), "+a_row=a[0] b_row=b[0] row=f[0] +a_row=a[1] b_row=b[1] row=f[1] "
                      "+a_row=a[2] b_row=b[2] row=f[2] ");
    a.SetCount(1);
    // All cuts come before the first deletion, and the follower's items are cut before those they
    // refer to. After that the order of deletion no longer matters to them.
    EXPECT_EQ(Take(), "cut f1 cut f2 cut a1 cut a2 -a1 -a2 -f1 -f2 ");
    // An unchanged count notes nothing. Taking b from 5 to 4 leaves the smaller count at 1, so the
    // follower is not touched either.
    a.SetCount(1);
    b.SetCount(4);
    EXPECT_EQ(Take(), "cut b4 -b4 ");
    // A negative count is taken as 0, and the follower goes down with it.
    b.SetCount(-7);
    EXPECT_EQ(b.GetCount(), 0);
    EXPECT_EQ(each.GetCount(), 0);
    // As from a damaged preset.
    b.SetCount(INT32_MAX);
    EXPECT_EQ(b.GetCount(), CSkinCollection::MaxCount);
    // The smaller of 1 and MaxCount.
    EXPECT_EQ(each.GetCount(), 1);
}

// The place that they were in may end before the collection.
TEST_F(SkinCollection, TouchesNoItemsThatItHasCutOff) {
    auto a = std::make_unique<CSkinCollection>("a");
    a->SetItemFactory(new CNotedItems(notes, "a"));
    a->SetCount(2);
    Take();
    a->Disconnect();
    EXPECT_EQ(Take(), "cut a0 cut a1 ");
    // No "-a0" may appear here: after the cut the collection ends without calling DeleteItem.
    a.reset();
    EXPECT_EQ(Take(), "");
}

TEST_F(SkinCollection, LinkItemComesAndGoes) {
    CSkinCollection a("a");
    a.SetItemFactory(new CNotedItems(notes, "a"));
    CForEachSkinCollection each("f");
    each.SetItemFactory(new CNotedItems(notes, "f"));
    each.AddFollowedCollection("a", a);
    // The second time `a` has an item, as when another file follows it.
    for (const char* const expected :
         {"link item_id=a[] link a_item_id=a[] item_id=f[] cut f0 cut a0 -f0 -a0 ",
          "link item_id=a[] link a_item_id=a[] item_id=f[] cut f1 cut a1 -f1 -a1 "}) {
        EXPECT_TRUE(each.Link());
        // A second call succeeds without making another link item, so each expected text has the
        // items only once.
        EXPECT_TRUE(each.Link());
        // The link items are cut here but deleted only by Unlink, both times the follower's before
        // the one it refers to.
        each.DisconnectLinkItem();
        each.Unlink();
        EXPECT_EQ(Take(), expected);
        // Gives a one item, so in the second round the link items take index 1 and are noted as f1
        // and a1. Their ids keep the empty brackets.
        a.SetCount(1);
        Take();
    }
}

TEST_F(SkinCollection, ItemsMayChangeTheCount) {
    CSkinCollection a("a");
    auto* const items = new CNotedItems(notes, "a");
    a.SetItemFactory(items);
    std::string counts;
    // Notes the number of slots at each change event, which shows the steps in between.
    System::CCall listener([&] { counts += std::to_string(items->GetCount()) + " "; });
    a.GetCountChangedEvent().Connect(listener);
    // Item 1 asks for 0 and then for 4 while the collection grows to 3. Only the last wish counts:
    // the growth to 3 is finished, then it goes on to 4, and 0 is never reported.
    items->onCreate = [&](int32_t index) {
        if (index != 1) return;
        a.SetCount(0);
        a.SetCount(4);
        items->onCreate = nullptr;
    };
    a.SetCount(3);
    EXPECT_EQ(counts, "3 4 ");
    // Growing from 4 to 9, the first new item asks for 2. The growth stops with that item, so the
    // event sees 5 and then 2.
    items->onCreate = [&](int32_t) { a.SetCount(2); };
    a.SetCount(9);
    EXPECT_EQ(counts, "3 4 5 2 ");
    for (int32_t i = 0; i < 2; ++i)
        EXPECT_TRUE(items->GetItem(i));

    // The same for one that follows: the items that were cut off are made anew.
    CForEachSkinCollection each("f");
    auto* const followers = new CNotedItems(notes, "f");
    each.AddFollowedCollection("a", a);
    each.SetItemFactory(followers);
    items->onCreate = nullptr;
    // While its item 3 is being created, the followed collection drops to 1 and returns to 5. The
    // follower's items from 1 on refer to items that are gone, so they have to be replaced even
    // though the final count is the one first asked for.
    followers->onCreate = [&](int32_t index) {
        if (index != 3) return;
        followers->onCreate = nullptr;
        a.SetCount(1);
        a.SetCount(5);
    };
    Take();
    a.SetCount(5);
    EXPECT_EQ(followers->GetCount(), 5);
    EXPECT_EQ(each.GetCount(), 5);
    const std::string made = Take();
    EXPECT_NE(made.find("cut f1"), std::string::npos);
    // The last creation of f[1] comes after its last cut, so the item now in place is a new one.
    EXPECT_GT(made.rfind("item_id=f[1]"), made.rfind("cut f1"));
    // The listener is destroyed before a, so it must leave the event first.
    a.GetCountChangedEvent().DisconnectAll(&listener);
}

class CollectionElements : public ModelBuilder {
protected:
    bool Has(const char* id) { return model.GetAllObjects().Find(id); }
};

TEST_F(CollectionElements, RepeatTheirContent) {
    // The count is held between min_count and max_count. If these contradict each other the
    // maximum wins, so 3 with 5 and 2 gives 2, and a negative minimum still ends at 0.
    const struct {
        const char* attributes;
        int count;
    } cases[] = {
        {"", 0},
        {"count='3'", 3},
        {"count='5' min_count='2' max_count='4'", 4},
        {"count='0' min_count='1'", 1},
        {"count='3' min_count='5' max_count='2'", 2},
        {"count='-3' min_count='-9'", 0},
    };
    for (const auto& [attributes, count] : cases) {
        model.Clear();
        ASSERT_TRUE(Build("<PARAM id='a' max='9' default='4'/><COLLECTION id='c' item_name='row' " +
                          std::string(attributes) +
                          "><PARAM id='$row$.x' max='9'/><PARAM_LINK from='a' to='$row$.x'/></COLLECTION>"))
            << GetFaults();
        EXPECT_EQ(GetFaults(), "");
        EXPECT_EQ(GetParam("c.count"), count) << attributes;
        // The link item, whose id has empty brackets, must not remain after the build.
        EXPECT_FALSE(Has("c[].x"));
        // GetParam gives -1000 for an id that does not exist. The existing items have 4, which the
        // link brings from a.
        for (int i = 0; i < 6; ++i)
            EXPECT_EQ(GetParam(("c[" + std::to_string(i) + "].x").c_str()), i < count ? 4 : -1000);
    }
}

TEST_F(CollectionElements, GrowAndShrink) {
    ASSERT_TRUE(Build("<PARAM id='a' max='9' default='4'/><COLLECTION id='c' max_count='5' persistent='true'>"
                      "<PARAM id='$item_id$.x' max='9' persistent='true'/>"
                      "<COLLECTION id='$item_id$.in' item_name='inner' count='1'>"
                      "<PARAM id='$inner$.y' max='9'/><PARAM_LINK from='a' to='$inner$.y'/>"
                      "</COLLECTION></COLLECTION>"
                      "<FOREACH collection_id='c' id='f'><PARAM id='$item_id$.z' max='9'/>"
                      "<PARAM_LINK from='$c_item_id$.x' to='$item_id$.z' formula='x+1'/></FOREACH>"))
        << GetFaults();
    EXPECT_EQ(GetParam("f.count"), 0);
    // The fraction is dropped rather than rounded. The max_count of 5, which limits a count given
    // in the markup, does not limit one that is set later.
    SetParam("c.count", 9.7);
    EXPECT_EQ(GetParam("c.count"), 9) << "the range is a description";
    SetParam("c.count", 2);
    SetParam("c[1].x", 7);
    SetParam("c[1].in.count", 3);
    EXPECT_EQ(GetParam("c[1].in[2].y"), 4);
    // c[1].x is 7 and the link adds 1.
    EXPECT_EQ(GetParam("f[1].z"), 8);
    EXPECT_EQ(GetParam("f.count"), 2);
    // The count of a follower can be read but not set, since it comes from the collection it
    // follows.
    EXPECT_FALSE(Find<ICaptureParam>("f.count"));

    Serialization::CMemDataObject state;
    model.Serialize(state);
    SetParam("c.count", 0);
    EXPECT_FALSE(Has("c[1].x") || Has("c[1].in") || Has("c[1].in[0].y") || Has("f[0].z"));
    // The state must first bring back c.count, 2, and with it the items, before c[1].x can take
    // its 7 and pass 8 on to f[1].z.
    EXPECT_TRUE(model.DeSerialize(state));
    EXPECT_EQ(GetParam("f[1].z"), 8);
    // Shows that the links of the recreated items work too.
    SetParam("a", 5);
    EXPECT_EQ(GetParam("c[1].in[0].y"), 5);
    invoker.RunAll();
    EXPECT_EQ(GetFaults(), "");
}

// The first pass sees the content with any index.
TEST_F(CollectionElements, BuildWhatIsNeeded) {
    // With the last argument true, unused objects are left out: b, c[1].y and even c.count, as
    // nothing refers to them. What the links join stays, and w[0] stays as a persistent parameter.
    ASSERT_TRUE(Build("<PARAM id='a'/><PARAM id='b'/>"
                      "<COLLECTION id='c' count='2'><PARAM id='$item_id$.x'/><PARAM id='$item_id$.y'/>"
                      "<PARAM_LINK from='a' to='$item_id$.x'/></COLLECTION>"
                      "<FOREACH collection_id='c'><STRING id='z$item_id$'/>"
                      "<PARAM_TO_STRING_LINK from='$c_item_id$.x' to='z$item_id$'/></FOREACH>"
                      "<COLLECTION id='' count='1'><PARAM id='w$item_id$' persistent='true'/></COLLECTION>",
                      true))
        << GetFaults();
    EXPECT_EQ(GetFaults(), "");
    EXPECT_TRUE(Has("a") && Has("c[1].x") && Has("z[1]") && Has("w[0]"));
    EXPECT_FALSE(Has("b") || Has("c[1].y") || Has("c.count"));
}

TEST_F(CollectionElements, ReportWhatIsMissing) {
    // A faulty collection loses its content, but reading goes on: all three faults are reported in
    // document order, and d after them is still built.
    EXPECT_FALSE(Build("<COLLECTION><PARAM id='a'/></COLLECTION><FOREACH id='f'><PARAM id='b'/></FOREACH>"
                       "<FOREACH id='g' collection_id='x'><PARAM id='c'/></FOREACH><PARAM id='d'/>"));
    EXPECT_EQ(GetFaults(), "Cannot create collection, id field is empty.\n"
                           "Cannot create \"foreach\" collection, collection_id field is empty.\n"
                           "x: Unknown identifier (object does not exist).\n"
                           "Fatal error: model parsing failed\n");
    EXPECT_FALSE(Has("a") || Has("b") || Has("c"));
    EXPECT_TRUE(Has("d"));
}

TEST_F(CollectionElements, NeedNoId) {
    // Two followers without an id must not clash with each other. Their content can still use the
    // followed item's id, which turns a$c_item_id$ into ac[1].
    EXPECT_TRUE(Build("<COLLECTION id='c' count='2'/>"
                      "<FOREACH collection_id='c'><PARAM id='a$c_item_id$'/></FOREACH>"
                      "<FOREACH collection_id='c'><PARAM id='b$c_item_id$'/></FOREACH>"));
    EXPECT_EQ(GetFaults(), "");
    EXPECT_TRUE(Has("ac[1]") && Has("bc[1]"));
}

TEST_F(CollectionElements, FollowCollectionsOfEarlierFiles) {
    ASSERT_TRUE(Build("<COLLECTION id='c' count='2'><PARAM id='$item_id$.x' max='9'/></COLLECTION>"));
    SetParam("c[0].x", 3);
    // Adds to the same model without clearing it, so c and the value 3 are already there when the
    // follower connects.
    ASSERT_TRUE(Build("<FOREACH id='f' collection_id='c'><PARAM id='$item_id$.z' max='9'/>"
                      "<PARAM_LINK from='$c_item_id$.x' to='$item_id$.z'/></FOREACH>"))
        << GetFaults();
    EXPECT_EQ(GetParam("f[0].z"), 3);
    SetParam("c.count", 3);
    EXPECT_EQ(GetParam("f[2].z"), 0);
    EXPECT_FALSE(Has("c[3].x"));
}

// An item is still at work when it removes itself.
TEST_F(CollectionElements, ItemsMayRemoveThemselves) {
    // Three kinds of link that write an item's own parameter into the count of the collection it
    // belongs to.
    for (const char* const link :
         {"<PARAM_MULTI_LINK from='$item_id$.left' to='c.count' trigger_condition='modify'/>",
          "<PARAM_CONNECTION id1='c.count' id2='$item_id$.left' constraint='false'/>",
          "<PARAM_ANIMATED_LINK from='$item_id$.left' to='c.count' trigger_condition='modify' "
          "duration_ms='0'/>"}) {
        model.Clear();
        ASSERT_TRUE(Build("<COLLECTION id='c' count='3'><PARAM id='$item_id$.left' max='9' default='3'/>" +
                          std::string(link) + "</COLLECTION>"))
            << GetFaults();
        // This sets c.count to 1 and so removes items 1 and 2, including the link that is passing
        // on the value at that moment.
        SetParam("c[2].left", 1);
        EXPECT_EQ(GetParam("c.count"), 1) << link;
        EXPECT_FALSE(Has("c[1].left"));
        // Calls and timers that the removed link may have left behind get their turn now and must
        // not reach for it.
        invoker.RunAll();
        timers.Tick();
    }
}

// In a model that is at work already, the first value that comes through may end an item.
TEST_F(CollectionElements, ItemsMayGoWhileOthersConnect) {
    ASSERT_TRUE(
        Build("<PARAM id='b' max='9' default='3'/><COLLECTION id='c' count='3'><PARAM id='$item_id$.x' "
              "max='9'/></COLLECTION><PARAM_CONNECTION id1='b' id2='c.count'/>"));
    // c[2].x is 0. Connecting it passes 0 to b and from there to c.count, so item 2 goes while its
    // own connection is still being set up.
    Build("<PARAM_CONNECTION id1='c[2].x' id2='b'/>");
    EXPECT_EQ(GetParam("c.count"), 0);
    invoker.RunAll();
    SetParam("b", 1);
    // After sleeping and waking, the connection between b and c.count still has to give 1.
    model.Enable(false);
    model.Enable(true);
    EXPECT_EQ(GetParam("c.count"), 1);
}

// Link items of two collections from an earlier file refer to each other.
TEST_F(CollectionElements, LinkItemsLeaveEachOtherInTime) {
    ASSERT_TRUE(Build("<COLLECTION id='c'><PARAM id='$item_id$.x'/></COLLECTION>"
                      "<COLLECTION id='d'><PARAM id='$item_id$.x'/><FOREACH collection_id='c'>"
                      "<PARAM_LINK from='$c_item_id$.x' to='a'/></FOREACH></COLLECTION><PARAM id='a'/>"));
    // Following both collections needs a link item of each, and the one of d contains a follower
    // of c. The link item of c must therefore not go while that of d still uses it.
    EXPECT_TRUE(Build("<FOREACH collection_id='c;d'/>"));
    EXPECT_EQ(GetFaults(), "");
}

TEST_F(CollectionElements, OthersLeaveItemsInTime) {
    ASSERT_TRUE(Build("<COLLECTION id='c' count='3'><PARAM id='$item_id$.x' max='9'/>"
                      "<COLLECTION id='$item_id$.in' item_name='inner' count='2'><PARAM id='$inner$.y' "
                      "max='9'/></COLLECTION></COLLECTION>"
                      "<PARAM id='a' max='9'/><PARAM_LINK from='c[2].x' to='a'/>"
                      "<PARAM id='b' max='9'/><PARAM_MULTI_LINK from='c[2].in[1].y;a' to='b'/>"
                      "<COLLECTION id='d' count='2'><PARAM id='$item_id$.x' max='9'/>"
                      "<PARAM_CONNECTION id1='$item_id$.x' id2='c[1].x'/></COLLECTION>"))
        << GetFaults();
    // Follows a collection that is itself inside an item, so removing c[2] takes away the whole
    // collection under e.
    ASSERT_TRUE(Build("<FOREACH id='e' collection_id='c[2].in'><PARAM id='$item_id$.x'/></FOREACH>"))
        << GetFaults();
    SetParam("c[2].x", 5);
    // Both items of d are connected to c[1].x, so the 6 travels through it to d[1].x.
    SetParam("d[0].x", 6);
    EXPECT_EQ(GetParam("a"), 5);
    EXPECT_EQ(GetParam("d[1].x"), 6);
    // First a connected item on the outer side goes, then all items of c, with links from outside
    // still pointing at them.
    SetParam("d.count", 1);
    SetParam("c.count", 0);
    invoker.RunAll();
    // a is also a source of the multi link to b, whose other source went with c[2].
    SetParam("a", 1);
    SetParam("d[0].x", 7);
    SetParam("c.count", 3);
    // The new c[2].x does not take over the old link: a keeps its 1.
    EXPECT_EQ(GetParam("a"), 1);
    model.Disconnect();
}

// Whatever the names: what is outside lets go of an object before its item goes.
TEST_F(CollectionElements, OthersLeaveObjectsOfAnyName) {
    // The id x holds no item id, so its name does not tell that it belongs to an item. In the last
    // case the follower takes the smaller count of d and c, 1, and makes x just once.
    for (const char* const items :
         {"<COLLECTION id='c' count='1'><PARAM id='x' max='9'/></COLLECTION>",
          "<COLLECTION id='c' count='1'><COLLECTION id='$item_id$.in' count='1'><PARAM id='x' max='9'/>"
          "</COLLECTION></COLLECTION>",
          "<COLLECTION id='c' count='1'/><COLLECTION id='d' count='2'/><FOREACH collection_id='d;c'>"
          "<PARAM id='x' max='9'/><PARAM id='gain_$d_item_id$'/></FOREACH>"}) {
        SCOPED_TRACE(items);
        model.Clear();
        ASSERT_TRUE(Build(std::string(items) +
                          "<PARAM id='a' max='9'/><PARAM_LINK from='a' to='x'/><PARAM id='b' max='9'/>"
                          "<PARAM_LINK from='x' to='b'/><FORMULA_PARAM id='f' formula='x+1'/>"))
            << GetFaults();
        SetParam("a", 4);
        EXPECT_EQ(GetParam("b"), 4);
        // Ends x in all three cases, also where c only limits the follower.
        SetParam("c.count", 0);
        EXPECT_FALSE(Has("x"));
        // The link from a has lost its target and the link to b its source, so b stays at 4.
        SetParam("a", 5);
        EXPECT_EQ(GetParam("b"), 4);
        // The formula still names x. Only the reading matters here, so the value is not compared.
        GetParam("f");
    }
}

// Of two objects with one id others find the first, also from the item of the second.
TEST_F(CollectionElements, OthersLeaveTheTwinOfTheirOwnObject) {
    Build("<PARAM id='a' max='9'/><COLLECTION id='c' count='1'><PARAM id='x' max='9'/></COLLECTION>"
          "<COLLECTION id='d' count='1'><PARAM id='x' max='9'/><PARAM_CONNECTION id1='x' "
          "id2='a'/></COLLECTION>");
    // This x is the one in c, and the connection inside d has bound to it as well, which brings
    // the 3 to a.
    SetParam("x", 3);
    EXPECT_EQ(GetParam("a"), 3);
    SetParam("c.count", 0);
    // The connection belongs to d and is still there, but must have let go of the x that ended
    // with c.
    SetParam("a", 4);
}

// The links make the items when all else has its values.
TEST_F(CollectionElements, ItemsThatLinksMakeGetTheirValues) {
    const std::string content =
        "<PARAM id='size' max='9' default='1' persistent='true'/><PARAM id='shown' max='9'/>"
        "<COLLECTION id='c'><PARAM id='$item_id$.x' max='9' persistent='true'/>"
        "<PARAM id='$item_id$.size' max='9' persistent='true'/>"
        "<COLLECTION id='$item_id$.in' item_name='inner'><PARAM id='$inner$.y' max='9' persistent='true'/>"
        "</COLLECTION><PARAM_LINK from='$item_id$.size' to='$item_id$.in.count'/></COLLECTION>"
        // The first passes on an old count before the second one tells it the new.
        "<PARAM_LINK from='shown' to='c.count'/><PARAM_LINK from='size' to='shown'/>";
    ASSERT_TRUE(Build(content)) << GetFaults();
    Serialization::CIncrementalHistoryManager history(&model);
    history.SetIncremental(true);
    // The first stored state has size 1 and so one item in c.
    history.StoreState();
    SetParam("size", 3);
    SetParam("c[2].x", 7);
    // Makes two inner items through the link, so that in[1].y exists for the next line.
    SetParam("c[2].size", 2);
    SetParam("c[2].in[1].y", 5);
    history.StoreState();
    const std::string saved = Serialization::ToText(model);
    Serialization::CMemDataObject state;
    model.Serialize(state);

    // Back to size 1, which leaves only c[0].
    history.Undo();
    EXPECT_FALSE(Has("c[1].x"));
    // The values for c[2] belong to items that exist only after the links have passed on the size,
    // so they have to wait for them.
    history.Redo();
    EXPECT_EQ(Serialization::ToText(model), saved);

    // When disabled, the model has not made the items yet at the time it is saved again. The
    // waiting values must be written all the same, or they would be lost.
    for (const bool isEnabled : {true, false}) {
        model.Clear();
        ASSERT_TRUE(Build(content)) << GetFaults();
        model.Enable(isEnabled);
        EXPECT_TRUE(model.DeSerialize(state));
        EXPECT_EQ(Serialization::ToText(model), saved) << "also before the items are there";
        model.Enable(true);
        EXPECT_EQ(GetParam("c[2].in[1].y"), 5);
        EXPECT_EQ(Serialization::ToText(model), saved);
    }
    // Afterwards new items are new.
    SetParam("size", 2);
    // Item 2 went with the 2 and is made again now. It must start with 0, not with the 7 from the
    // loaded state.
    SetParam("size", 3);
    EXPECT_EQ(GetParam("c[2].x"), 0);
}

// The links of new items are at work while the model still rests.
TEST_F(CollectionElements, ItemsInItemsAreSavedWithTheValuesThatWait) {
    const std::string content =
        "<COLLECTION id='c' persistent='true'><PARAM id='$item_id$.size' max='9' persistent='true'/>"
        "<COLLECTION id='$item_id$.in' item_name='inner'><PARAM id='$inner$.y' max='9' persistent='true'/>"
        "</COLLECTION><PARAM_LINK from='$item_id$.size' to='$item_id$.in.count'/></COLLECTION>";
    ASSERT_TRUE(Build(content)) << GetFaults();
    SetParam("c.count", 1);
    // Gives c[0] two inner items, so that in[1].y exists.
    SetParam("c[0].size", 2);
    SetParam("c[0].in[1].y", 5);
    const std::string saved = Serialization::ToText(model);
    Serialization::CMemDataObject state;
    model.Serialize(state);

    SetParam("c.count", 0);
    // The model rests while it loads. The persistent c.count makes c[0], but the values of its
    // inner items still wait for the link from size.
    model.Suspend();
    EXPECT_TRUE(model.DeSerialize(state));
    // Saving at this point must give the full text, the waiting y included.
    EXPECT_EQ(Serialization::ToText(model), saved);
    model.Enable(true);
    EXPECT_EQ(GetParam("c[0].in[1].y"), 5);
}

// In an item the objects end in another order than in the model.
TEST_F(CollectionElements, MayBeFollowedFromBothSides) {
    const std::string followed = "<COLLECTION id='$item_id$.in' item_name='inner' count='2'>"
                                 "<PARAM id='$inner$.x' max='9' default='3'/></COLLECTION>";
    const std::string follower = "<FOREACH id='$item_id$.f' collection_id='$item_id$.in' item_name='row'>"
                                 "<PARAM id='$row$.y' max='9'/></FOREACH>";
    // Both orders in the markup, so that the follower is built once after and once before the
    // collection it follows.
    for (const std::string& content : {followed + follower, follower + followed}) {
        SCOPED_TRACE(content);
        model.Clear();
        ASSERT_TRUE(Build("<COLLECTION id='c' count='2'>" + content + "</COLLECTION>")) << GetFaults();
        EXPECT_TRUE(Has("c[1].f[1].y"));
        // The follower in the same item has to grow along, from two rows to three.
        SetParam("c[1].in.count", 3);
        EXPECT_TRUE(Has("c[1].f[2].y"));
        // Ends item 1 with both the follower and the followed collection in it. Neither may reach
        // for the other once that has gone, whichever ends first.
        SetParam("c.count", 1);
        EXPECT_FALSE(Has("c[1].f[0].y"));
    }
}

} // namespace
} // namespace Brisk::AppEngine
