#pragma once

#include "datamodel/Collection.h"

#include <string>

namespace Brisk::Containers {
class IConstNamedAttributes;
}

namespace Brisk::AppEngine {

// One item of a collection.
class ISkinCollectionItem : public virtual Core::IDisconnect {};

// Makes the items of a collection from the recorded content of its element. The attributes are the variables
// of the content.
class ISkinCollectionItemFactory : public virtual Containers::IConstCount {
public:
    // Around each change of the number of items, with the difference, or zero when items are only cut off.
    // New items start empty. Such pairs may lie inside each other.
    virtual void BeginResize(int32_t delta) = 0;
    virtual void CreateItem(int32_t index, const Containers::IConstNamedAttributes& attributes) = 0;
    // An item that only shows whether the content links.
    virtual void CreateLinkItem(int32_t index, const Containers::IConstNamedAttributes& attributes) = 0;
    virtual void DeleteItem(int32_t index) = 0;
    // Null when there is none.
    virtual ISkinCollectionItem* GetItem(int32_t index) = 0;
    virtual void EndResize(int32_t delta) = 0;
    // Something is wrong with the content that only shows when it runs. False when nobody can be told now.
    virtual bool ReportFault(const std::string& /*fault*/) { return false; }
};

// A collection while its model is built.
class ISkinCollection : public virtual DataModel::IConstCollection {
public:
    // Takes over the factory. Elements hand it over at their end.
    virtual void SetItemFactory(ISkinCollectionItemFactory* factory) = 0;
    // Take back what Link built, for all collections in two steps.
    virtual void DisconnectLinkItem() = 0;
    virtual void Unlink() = 0;
};

} // namespace Brisk::AppEngine
