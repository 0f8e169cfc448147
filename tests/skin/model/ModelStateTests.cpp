/*
 * Stores the values of a model's persistent objects and restores them into the same or another
 * model, by stream, by CModelState and by undo history. The items of a list are objects of the
 * model too, but exist only as far as its count goes, so a restore has to bring back the count
 * before the values of items can land. SObjects holds one object of each kind and sums them up in
 * a line of text, which most tests compare. Objects here belong mostly to the tests, so the model
 * has to let go of them before they are destroyed.
 */
#include "core/serialization/HistoryManager.h"
#include "math/Constant.h"
#include "skin/model/SkinModel.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/core/system/Fakes.h"

#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Serialization::CTestStream;

// Each item has one parameter, named after the list and its index.
class CList : public virtual DataModel::ICollection {
public:
    // The model must outlive the list, whose destructor still removes items from it.
    explicit CList(CSkinModel& model, const char* id = "list", int max = 100)
        : model_(model), id_(id), max_(max) {}
    // Resize and not SetCount, so that no listener is called: in the last test they are destroyed
    // before the lists.
    ~CList() override { Resize(0); }

    int32_t GetCount() const override { return static_cast<int32_t>(items_.size()); }
    // Limits the count to 0..max_ and notifies only if it really changed. With a max of 3 a count
    // of 12 gives 3, and a second 12 is silent. Two lists that follow each other come to an end
    // because of that.
    void SetCount(int32_t count) override {
        const int32_t old = GetCount();
        Resize(std::clamp(count, 0, max_));
        if (old != GetCount()) changed_.Notify();
    }
    Core::TIArgEventProvider<int32_t>& GetCountWillChangeEvent() const override { return willChange_; }
    Core::IEventProvider& GetCountChangedEvent() const override { return changed_; }
    bool Link() override { return true; }
    void Disconnect() override {}

private:
    // For example list[10], which as text sorts before list[2].
    std::string GetItemId(size_t index) const { return id_ + "[" + std::to_string(index) + "]"; }
    // Adds and removes at the end only, so an item's index in its name stays its place in items_.
    void Resize(int32_t count) {
        while (GetCount() > count) {
            // The model does not own the item, so it forgets the name before pop_back destroys the
            // object.
            model_.RemoveObject(GetItemId(items_.size() - 1).c_str());
            items_.pop_back();
        }
        while (GetCount() < count) {
            // Taken before the push, while the size is still the index of the new item.
            const std::string id = GetItemId(items_.size());
            items_.push_back(std::make_unique<CCaptureParam>());
            items_.back()->GetInfo().SetMax(100);
            model_.AddParam(id.c_str(), items_.back().get(), ExposeObject, 0);
            // Makes the item's value part of the state, next to the count of the list.
            model_.MakePersistent(id.c_str(), true);
        }
    }

    CSkinModel& model_;
    std::string id_;
    int max_;
    std::vector<std::unique_ptr<CCaptureParam>> items_;
    mutable Core::TArgEventProvider<int32_t> willChange_;
    mutable Core::CEventProvider changed_;
};

// A custom property that holds a number.
class CMark : public CEmptyDynamicPropertyValue {
public:
    static constexpr const char* ClassId = "{0B5B4BB0-6BBA-4F0A-8A4E-0C0E0C6E8C11}";

    explicit CMark(int number = 0) : number_(number) {}
    // Gives 0 for a value of another class, so a property that was never set or was reset reads
    // like a mark of 0.
    static int Get(const ICaptureCustomProperty& property) {
        const auto* const mark = dynamic_cast<const CMark*>(&property.GetValue());
        return mark ? mark->number_ : 0;
    }

    // A property is given a temporary, as in SetValue(CMark(5)), and later reads have to find the
    // number in a copy.
    IDynamicPropertyValue* Clone() const override { return new CMark(number_); }
    const char* GetTypeId() const override { return ClassId; }
    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return stream.WriteInt("n", number_);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return stream.ReadInt("n", number_);
    }

private:
    int number_;
};

// One object of each kind, and a list.
struct SObjects {
    // The range and the defaults are set before the model gets the objects. The list starts
    // without items; they enter the model when its count grows.
    SObjects() {
        param.GetInfo().SetMax(100);
        param.GetInfo().SetDefault(7);
        text.GetInfo().SetDefaultValue("default");
        model.AddCollection("list", &list, 0);
        model.AddString("text", &text, ExposeObject, 0);
        model.AddParam("param", &param, ExposeObject, 0);
        model.AddConstParam("constant", &constant, ExposeObject, 0);
        model.AddCurve("curve", &curve, ExposeObject, 0);
        model.AddSurface("surface", &surface, ExposeObject, 0);
        model.AddCustomProperty("property", &property, ExposeObject, 0);
        for (const char* id : {"list", "text", "param", "constant", "curve", "surface", "property"})
            EXPECT_TRUE(model.MakePersistent(id, true));
    }
    // The members added with 0 are destroyed before the model, which is declared first, so it
    // drops its pointers to them here.
    ~SObjects() { model.Clear(); }

    void Fill() {
        // Comes first, because the items must exist: Set dereferences what Find returns, and that
        // is null for an item beyond the count.
        list.SetCount(12);
        Set("list[10]", 10);
        Set("list[2]", 2);
        text.SetValue("stored");
        param.SetValue(42);
        curve.SetValue(Math::CConstantFunction(3));
        surface.SetValue(Math::CConstantBinaryFunction(4));
        property.SetValue(CMark(5));
    }
    void Set(const char* id, double value) { Find(id)->SetValue(value); }
    ICaptureParam* Find(const char* id) const {
        return ISkinDynamicObjectsDictionary::GetTypedObject<ICaptureParam>(model.GetAllObjects(), id, false);
    }
    // The item list[10] is the eleventh, so it is shown only with more than ten items; otherwise
    // the count stands alone. The curve and the surface are constant in these tests, so any point
    // will do.
    std::string Describe() const {
        std::string all = std::to_string(list.GetCount());
        if (list.GetCount() > 10) all += ":" + std::to_string(int(Find("list[10]")->GetValue()));
        return all + " " + text.GetValue() + " " + std::to_string(int(param.GetValue())) + " " +
               std::to_string(int(curve.GetValue().Evaluate(0.5))) + " " +
               std::to_string(int(surface.GetValue().Evaluate(0.5, 0.5))) + " " +
               std::to_string(CMark::Get(property));
    }

    // Declared first and so destroyed last, as the list's destructor needs it.
    CSkinModel model{nullptr, nullptr, nullptr};
    CList list{model};
    CCaptureString text;
    CCaptureParam param, constant;
    CCaptureCurve curve;
    CCaptureSurface surface;
    CCaptureCustomProperty property;
};
constexpr const char* Filled = "12:10 stored 42 3 4 5";
// A reset gives back default values but leaves the count: twelve items remain and list[10] is 0.
constexpr const char* Defaults = "12:0 default 7 0 0 0";

TEST(ModelState, KeepsTheValuesOfPersistentObjects) {
    SObjects from, to;
    from.Fill();
    CTestStream stream;
    ASSERT_TRUE(from.model.Serialize(stream));
    // The model is already running when the state comes in, and must be running afterwards.
    to.model.Enable(true);
    EXPECT_TRUE(to.model.DeSerialize(stream));
    EXPECT_EQ(to.Describe(), Filled);
    EXPECT_TRUE(to.model.IsEnabled());
}

TEST(ModelState, StoredFormIsSortedByName) {
    CSkinModel model(nullptr, nullptr, nullptr);
    CList list(model);
    // Added out of order. The stored order goes by character codes, so the capital B comes before
    // a and b.
    for (const char* id : {"b", "a", "B"}) {
        model.AddParam(id, new CCaptureParam, ExposeObject, 1);
        model.MakePersistent(id, true);
    }
    model.AddCollection("l", &list, 0);
    model.MakePersistent("l", false);
    // Compares the whole text: names, order, counts and version. Empty groups are written too, and
    // the list appears only as l.count.
    EXPECT_EQ(
        Serialization::ToText(model),
        R"(<?xml version="1.0" encoding="UTF-8"?><R><state version="3">)"
        R"(<params pCount="3"><p0 name="B" value="0"/><p1 name="a" value="0"/><p2 name="b" value="0"/></params>)"
        R"(<curves cCount="0"/><surfaces sCount="0"/><strings sCount="0"/>)"
        R"(<collectionCounts cCount="1"><c0 name="l.count" value="0"/></collectionCounts>)"
        R"(<properties pCount="0"/></state></R>)");
    // The list is destroyed before the model, which still holds a pointer to it.
    model.Clear();
}

TEST(ModelState, WithoutAStateAllIsReset) {
    SObjects objects;
    objects.Fill();
    // Both calls return false, but this stream leaves the values alone while the plain one below
    // resets them.
    EXPECT_FALSE(objects.model.DeSerialize(CTestStream(true)));
    EXPECT_EQ(objects.Describe(), Filled) << "no changes";
    EXPECT_FALSE(objects.model.DeSerialize(CTestStream()));
    EXPECT_EQ(objects.Describe(), Defaults);
}

TEST(ModelState, HistoryRestoresValuesAndItems) {
    SObjects objects;
    Serialization::CIncrementalHistoryManager history(&objects.model);
    history.SetIncremental(true);
    // The first state is the one the second Undo returns to, from before there were any items.
    history.StoreState();
    const std::string before = objects.Describe();
    objects.Fill();
    history.StoreState();
    objects.param.SetValue(43);
    history.StoreState();
    history.Undo();
    EXPECT_EQ(objects.Describe(), Filled);
    // Takes the twelve items away again. The Redo below has to make them anew before list[10] can
    // get its 10.
    history.Undo();
    EXPECT_EQ(objects.Describe(), before);
    history.Redo();
    EXPECT_EQ(objects.Describe(), Filled);
}

// What is left of a damaged or an older state still counts.
TEST(ModelState, ReadsWhatIsThere) {
    // A missing group makes the result false only if the version should have it, and the others
    // are read all the same. Properties count from version 3 on: with version 1 the 5 is in the
    // stream and yet the mark stays 0. Without the counts there are no items to take their values.
    const struct {
        const char* missing;
        int version;
        bool result;
        const char* description;
    } cases[] = {
        {"properties", 3, false, "12:10 stored 42 3 4 0"},
        {"properties", 2, true, "12:10 stored 42 3 4 0"},
        {"collectionCounts", 1, true, "0 stored 42 3 4 0"},
        {"collectionCounts", 3, false, "0 stored 42 3 4 5"},
        {"strings", 3, false, "12:10 default 42 3 4 5"},
    };
    SObjects from;
    from.Fill();
    for (const auto& test : cases) {
        CModelState values;
        from.model.GetState(values);
        CTestStream state, stream;
        values.Serialize(state);
        // Overwrites the version after Serialize, so that the current contents pass for an older
        // state.
        state.WriteInt("version", test.version);
        state.Remove(test.missing);
        stream.WriteObject("state", Serialization::CMemDataObjectWriter(&state));
        SObjects to;
        EXPECT_EQ(to.model.DeSerialize(stream), test.result) << test.missing << test.version;
        EXPECT_EQ(to.Describe(), test.description) << test.missing << test.version;
    }
}

TEST(ModelState, RestoreEndsThoughCollectionsDoNotTakeTheirCount) {
    SObjects from, to;
    from.Fill();
    CTestStream stream;
    from.model.Serialize(stream);
    // Takes at most 3 of the 12 items that the state asks for. The restore must neither wait for
    // the rest nor fail.
    CList small(to.model, "small", 3);
    to.model.RemoveObject("list");
    to.model.AddCollection("list", &small, 0);
    to.model.MakePersistent("list", false);
    EXPECT_TRUE(to.model.DeSerialize(stream));
    EXPECT_EQ(small.GetCount(), 3);
    EXPECT_EQ(to.param.GetValue(), 42);
    // The small list is destroyed before the objects that hold the model.
    to.model.Clear();

    // Two that always have the same count.
    CSkinModel model(nullptr, nullptr, nullptr);
    CList a(model, "a"), b(model, "b");
    for (CList* list : {&a, &b}) {
        list->SetCount(list == &a ? 1 : 2);
        model.AddCollection(list == &a ? "a" : "b", list, 0);
        model.MakePersistent(list == &a ? "a" : "b", false);
    }
    const auto state = std::make_shared<CModelState>();
    model.GetState(*state);
    // Each list passes its count on to the other. Setting a to 5 sets b to 5, which calls a with
    // the 5 it already has, and there it ends.
    System::CCall toB([&] { b.SetCount(a.GetCount()); }), toA([&] { a.SetCount(b.GetCount()); });
    a.GetCountChangedEvent().Connect(toB);
    b.GetCountChangedEvent().Connect(toA);
    a.SetCount(5);
    // The state asks for 1 and 2, which cannot both hold now. What counts is that the call returns
    // and the two agree.
    model.SetState(state, false);
    EXPECT_EQ(a.GetCount(), b.GetCount());
    model.Clear();
}

} // namespace
} // namespace Brisk::AppEngine

// Connects the class with the interface under which properties create their values. It stands
// outside the namespaces, hence the full names, but in the same source, since CMark is in an
// unnamed namespace.
template struct Brisk::Runtime::TStaticFactory<Brisk::AppEngine::CMark,
                                               Brisk::DataModel::Objects::IDynamicPropertyValue>;
