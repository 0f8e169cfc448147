/*
 * Keeps the items of a factory in step with a count. New counts, a new factory and Unlink all lead
 * to UpdateItems, which adds or removes items in a loop until both agree or it gives up. It
 * announces each change before and after; a for-each collection listens to both events, cutting
 * off its own items first and updating afterwards. A cut item is disconnected but keeps its place
 * until an update deletes it. The loop stands still during a change, while linked and after
 * Disconnect.
 */
#include "skin/model/SkinCollection.h"

#include <algorithm>
#include <string>
#include <utility>

namespace Brisk::AppEngine {
namespace {

// What is known of the updates inside each other on this thread. Once one of them found no rest, each of them
// adds items only once: new ones would begin the same anew.
enum class EUpdates { None, Running, Restless, ReportedRestless };
thread_local EUpdates updates = EUpdates::None;

} // namespace

void CSkinCollectionBase::SetItemFactory(ISkinCollectionItemFactory* items) {
    items_.reset(items);
    UpdateItems();
}

Containers::CNamedAttributes CSkinCollectionBase::GetItemAttributes(const std::string& index) const {
    Containers::CNamedAttributes attributes;
    attributes.SetValue(GetItemIdName(), (id_.GetString() + index).c_str());
    AddItemAttributes(attributes, index.c_str());
    return attributes;
}

// Content that sets the count may agree with itself at last, or never.
bool CSkinCollectionBase::IsAtRest(int32_t existing, int32_t wanted) {
    constexpr int MaxAdditions = 64;
    if (wanted <= existing) return wanted == existing;
    // An update may add 64 times to a collection; the 65th attempt is called rest although the
    // count still differs. Once an update on this thread was found restless, the limit is one
    // addition. Removals are not limited.
    if ((*additions_)++ < (updates == EUpdates::Running ? MaxAdditions : 1)) return false;
    // Inner ones may have nobody to tell.
    if (updates != EUpdates::ReportedRestless)
        updates = ReportFight() ? EUpdates::ReportedRestless : EUpdates::Restless;
    return true;
}

bool CSkinCollectionBase::ReportFight() {
    if (items_ && !isFightReported_)
        isFightReported_ = items_->ReportFault(
            id_.GetString() +
            std::string(": the content of the collection changes its count again and again."));
    return isFightReported_;
}

void CSkinCollectionBase::UpdateItems() {
    struct CTurn {
        explicit CTurn(CSkinCollectionBase& owner) : collection(owner) {
            if (isOutermost) updates = EUpdates::Running;
            if (isOutermostHere) collection.additions_ = 0;
        }
        ~CTurn() {
            if (isOutermostHere) collection.additions_.reset();
            if (isOutermost) updates = EUpdates::None;
        }
        CSkinCollectionBase& collection;
        // Members are initialised before the constructor's body runs, so both flags see the state
        // from before this turn. Nested turns leave the resetting to the outermost one and so
        // share its limit.
        const bool isOutermost = updates == EUpdates::None;
        const bool isOutermostHere = !collection.additions_;
    } const turn(*this);
    while (items_ && !isChanging_ && !isLinked_ && !isDisconnected_) {
        RefreshCount();
        const int32_t existing = items_->GetCount();
        // Cut items must go before new ones come. With 5 items, 2 of them whole, and a count of 4,
        // wanted is first 2; the next pass then adds items 2 and 3.
        const int32_t wanted = wholeItems_ < existing ? std::min(wholeItems_, count_) : count_;
        if (IsAtRest(existing, wanted)) return;

        // A nested update returns at once while this is set. The next pass of the loop picks up
        // the count that it left.
        isChanging_ = true;
        // Followers cut off their items from this index on, while the items here still exist.
        countWillChangeEvent_.Notify(wanted);
        if (wanted < existing)
            RemoveItems(wanted, existing);
        else
            AddItems(existing, wanted);
        if (items_->GetCount() <= wholeItems_) wholeItems_ = All;
        isChanging_ = false;
        // Whoever answers with another count gets it at once.
        countChangedEvent_.Notify();
    }
}

void CSkinCollectionBase::Resize(int32_t delta) {
    items_->BeginResize(delta);
    items_->EndResize(delta);
}

void CSkinCollectionBase::AddItems(int32_t from, int32_t to) {
    items_->BeginResize(to - from);
    // The limits are read anew for each item. If 5 are to come and the count drops to 2 while item
    // 1 is made, next stops at 2 and Resize(-3) gives back the places.
    int32_t next = from;
    // The content may lower the count again.
    for (; next < std::min({to, count_, wholeItems_}); ++next) {
        items_->CreateItem(next, GetItemAttributes("[" + std::to_string(next) + "]"));
        // The item was cut off before it was complete.
        if (next >= wholeItems_) CutItems(next);
    }
    items_->EndResize(to - from);
    if (next < to) Resize(next - to);
}

void CSkinCollectionBase::RemoveItems(int32_t from, int32_t to) {
    items_->BeginResize(from - to);
    // All of them are disconnected before the first is deleted.
    CutItems(from);
    for (int32_t i = from; i < to; ++i)
        items_->DeleteItem(i);
    items_->EndResize(from - to);
}

void CSkinCollectionBase::CutItems(int32_t first) {
    if (!items_ || first >= items_->GetCount()) return;
    items_->BeginResize(0);
    for (int32_t i = std::max(first, 0); i < items_->GetCount(); ++i)
        if (ISkinCollectionItem* const item = items_->GetItem(i)) item->Disconnect();
    // The mark only moves down here, so that a later cut further back does not make cut items
    // count as whole.
    wholeItems_ = std::min(wholeItems_, first);
    items_->EndResize(0);
}

void CSkinCollectionBase::Disconnect() {
    if (isDisconnected_) return;
    CutItems(0);
    isDisconnected_ = true;
}

void CSkinCollectionBase::Close() {
    // The place of the items may be gone by now.
    if (isDisconnected_ && !isLinked_) return items_.reset();
    count_ = 0;
    CutItems(0);
    Unlink();
    // The loop of UpdateItems would not run with these flags set, and the items would stay. After
    // Disconnect, the update inside Unlink has done nothing yet.
    isDisconnected_ = isChanging_ = false;
    UpdateItems();
}

bool CSkinCollectionBase::Link() {
    if (isLinked_ || !items_) return true;
    // Set first, so that a call that comes back here returns at once and updates wait.
    isLinked_ = true;
    // The others get their link items first, because the attributes of the one made here name
    // them.
    const bool ok = LinkDependencies();
    const int32_t index = items_->GetCount();
    items_->BeginResize(1);
    items_->CreateLinkItem(index, GetItemAttributes("[]"));
    items_->EndResize(1);
    return ok;
}

void CSkinCollectionBase::DisconnectLinkItem() {
    ISkinCollectionItem* const item = isLinked_ ? items_->GetItem(items_->GetCount() - 1) : nullptr;
    if (item) item->Disconnect();
}

void CSkinCollectionBase::Unlink() {
    if (!isLinked_) return;
    DisconnectLinkItem();
    items_->BeginResize(-1);
    items_->DeleteItem(items_->GetCount() - 1);
    items_->EndResize(-1);
    // Cleared before UpdateItems, whose loop would not run otherwise. The dependencies are let go
    // only after the item that names them.
    isLinked_ = false;
    UnlinkDependencies();
    UpdateItems();
}

void CSkinCollection::SetCount(int32_t count) {
    count_ = std::clamp(count, 0, MaxCount);
    UpdateItems();
}

CForEachSkinCollection::~CForEachSkinCollection() {
    // Empties followed_, so that RefreshCount gives 0 when Close updates a collection that is
    // still linked. Virtual calls still reach the overrides of this class here, but not in the
    // destructor of the base.
    CForEachSkinCollection::Disconnect();
    Close();
}

void CForEachSkinCollection::AddFollowedCollection(const char* name,
                                                   DataModel::IConstCollection& collection) {
    followed_.push_back({name, &collection});
    collection.GetCountWillChangeEvent().Connect(willChangeListener_);
    collection.GetCountChangedEvent().Connect(changedListener_);
}

void CForEachSkinCollection::RefreshCount() {
    // Counts of 3 and 5 give 3. With nothing to follow the result is 0, not this starting value.
    int32_t smallest = std::numeric_limits<int32_t>::max();
    for (const SFollowed& followed : followed_)
        smallest = std::min(smallest, followed.collection->GetCount());
    count_ = followed_.empty() ? 0 : std::max(smallest, 0);
}

void CForEachSkinCollection::Update() {
    RefreshCount();
    UpdateItems();
}

void CForEachSkinCollection::DisconnectLinkItem() {
    CSkinCollectionBase::DisconnectLinkItem();
    for (CSkinCollectionBase* const collection : linked_)
        collection->DisconnectLinkItem();
}

// What the items here change is the count of those.
bool CForEachSkinCollection::ReportFight() {
    bool isTold = false;
    // ReportFight stands before isTold in the expression, so each of them is asked even after one
    // has told.
    for (const SFollowed& followed : followed_)
        if (auto* const collection = dynamic_cast<CSkinCollectionBase*>(followed.collection))
            isTold = collection->ReportFight() || isTold;
    return isTold;
}

void CForEachSkinCollection::Disconnect() {
    CSkinCollectionBase::Disconnect();
    // While they live: in a link item they stay linked to its end, in any order.
    UnlinkDependencies();
    for (const SFollowed& followed : followed_) {
        followed.collection->GetCountWillChangeEvent().DisconnectAll(&willChangeListener_);
        followed.collection->GetCountChangedEvent().DisconnectAll(&changedListener_);
    }
    followed_.clear();
}

void CForEachSkinCollection::AddItemAttributes(Containers::INamedAttributes& attributes,
                                               const char* index) const {
    // With the usual item_id, following "list" gives item 2 the variable "list_item_id" with the
    // value "list[2]".
    for (const SFollowed& followed : followed_)
        attributes.SetValue(GetFollowedItemName(followed.name.GetString(), GetItemIdName()).c_str(),
                            (followed.name.GetString() + std::string(index)).c_str());
}

bool CForEachSkinCollection::LinkDependencies() {
    bool ok = true;
    for (size_t i = 0; i < followed_.size(); ++i) {
        auto* const collection = dynamic_cast<CSkinCollectionBase*>(followed_[i].collection);
        // This has to be asked before Link, which changes the answer. Link in turn stands before
        // ok, so that the rest are linked even after a failure.
        if (collection && !collection->IsLinked()) linked_.push_back(collection);
        ok = followed_[i].collection->Link() && ok;
    }
    return ok;
}

void CForEachSkinCollection::UnlinkDependencies() {
    // The list is emptied before the loop, so a second call, as from Disconnect and later Unlink,
    // finds nothing to undo.
    for (CSkinCollectionBase* const collection : std::exchange(linked_, {}))
        collection->Unlink();
}

} // namespace Brisk::AppEngine
