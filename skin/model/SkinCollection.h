#pragma once

#include "core/CharString.h"
#include "core/containers/NamedAttributes.h"
#include "skin/model/CollectionItemFactory.h"
#include "skin/model/ObjectLookup.h"

#include <limits>
#include <memory>
#include <optional>
#include <vector>

// Collections repeat a piece of skin content. They keep counts and names; an item factory makes the items.
// Item 2 of "list" finds its name, "list[2]", in the variable "item_id". A link item, which is only there to
// see whether the content links, is called "list[]".
//
// All on the thread of the model.
namespace Brisk::AppEngine {

// The name of the variable through which an item finds the item of another collection that it goes with.
inline std::string GetFollowedItemName(const char* collectionId, const char* itemIdName) {
    return std::string(collectionId) + "_" + itemIdName;
}

class CSkinCollectionBase : public virtual ISkinCollection {
public:
    static constexpr const char* DefaultItemIdName = "item_id";

    // The id may be null.
    explicit CSkinCollectionBase(const char* id) : id_(id) {}
    CSkinCollectionBase(const CSkinCollectionBase&) = delete;
    CSkinCollectionBase& operator=(const CSkinCollectionBase&) = delete;

    // The variable with the name of the item. Null leaves it as it is.
    void SetItemIdName(const char* name) {
        if (name) itemIdName_ = name;
    }
    void SetItemFactory(ISkinCollectionItemFactory* items) override;

    int32_t GetCount() const override { return count_; }
    Core::TIArgEventProvider<int32_t>& GetCountWillChangeEvent() const override {
        return countWillChangeEvent_;
    }
    Core::IEventProvider& GetCountChangedEvent() const override { return countChangedEvent_; }

    // The link item comes behind the others. The count only takes effect again after Unlink.
    bool Link() override;
    void DisconnectLinkItem() override;
    void Unlink() override;
    bool IsLinked() const { return isLinked_; }
    // Tells, once, that the count never comes to rest. False while there is nobody to tell.
    virtual bool ReportFight();

    // Items stay as they are from here on, but for their end.
    void Disconnect() override;

protected:
    // Brings the number of items in line with the count. What an item does to the count while it comes or
    // goes waits until the change is complete.
    void UpdateItems();
    // Cuts off the items from an index on. The next update replaces them.
    void CutItems(int32_t first);
    // For the destructors of derived classes: removes all items.
    void Close();

    // Before each step of an update.
    virtual void RefreshCount() {}
    // More variables for an item, whose index is given as "[2]".
    virtual void AddItemAttributes(Containers::INamedAttributes&, const char*) const {}
    virtual bool LinkDependencies() { return true; }
    virtual void UnlinkDependencies() {}

    const char* GetItemIdName() const { return itemIdName_.GetString(); }

    int32_t count_ = 0;

private:
    Containers::CNamedAttributes GetItemAttributes(const std::string& index) const;
    bool IsAtRest(int32_t existing, int32_t wanted);
    void AddItems(int32_t from, int32_t to);
    void RemoveItems(int32_t from, int32_t to);
    void Resize(int32_t delta);

    static constexpr int32_t All = std::numeric_limits<int32_t>::max();

    Core::CCharString id_;
    Core::CCharString itemIdName_{DefaultItemIdName};
    std::unique_ptr<ISkinCollectionItemFactory> items_;
    // How often the update that is under way, if there is one, has added items.
    std::optional<int> additions_;
    bool isFightReported_ = false;
    bool isLinked_ = false;
    bool isChanging_ = false;
    bool isDisconnected_ = false;
    // The items before this one are whole.
    int32_t wholeItems_ = All;
    mutable Core::TArgEventProvider<int32_t> countWillChangeEvent_;
    mutable Core::CEventProvider countChangedEvent_;
};

// Has as many items as it is told.
class CSkinCollection : public CSkinCollectionBase, public virtual DataModel::ICollection {
public:
    // Counts also come from presets and skin files, which may be damaged. Every item takes time and memory.
    static constexpr int32_t MaxCount = 4096;

    using CSkinCollectionBase::CSkinCollectionBase;
    ~CSkinCollection() override { Close(); }

    // Less than none is none, and more than MaxCount is MaxCount.
    void SetCount(int32_t count) override;
};

// Has as many items as the smallest of the collections that it follows.
class CForEachSkinCollection : public CSkinCollectionBase {
public:
    using CSkinCollectionBase::CSkinCollectionBase;
    ~CForEachSkinCollection() override;

    // Takes effect with the next Update. The collection outlives the connection.
    void AddFollowedCollection(const char* name, DataModel::IConstCollection& collection);
    void Update();
    void Disconnect() override;
    // Also those of the collections that it linked: all are cut off before the first of them dies.
    void DisconnectLinkItem() override;
    bool ReportFight() override;

protected:
    void RefreshCount() override;
    void AddItemAttributes(Containers::INamedAttributes& attributes, const char* index) const override;
    // What others linked, they unlink.
    bool LinkDependencies() override;
    void UnlinkDependencies() override;

private:
    struct SFollowed {
        Core::CCharString name;
        DataModel::IConstCollection* collection;
    };

    void OnFollowedCountWillChange(int32_t count) { CutItems(count); }

    std::vector<SFollowed> followed_;
    std::vector<CSkinCollectionBase*> linked_;
    Core::TArgCommand<CForEachSkinCollection, int32_t> willChangeListener_{
        this, &CForEachSkinCollection::OnFollowedCountWillChange};
    Core::TCommand<CForEachSkinCollection> changedListener_{this, &CForEachSkinCollection::Update};
};

} // namespace Brisk::AppEngine
