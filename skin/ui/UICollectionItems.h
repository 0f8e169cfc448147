#pragma once

#include "core/serialization/MemDataObject.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "skin/model/CollectionItemSlots.h"
#include "skin/parser/ParsedTemplate.h"
#include "skin/ui/SkinUIElementsHandler.h"

namespace Brisk::AppEngine {

// Makes items of a collection in a skin: objects for its model, and widgets in the place where the element of
// the collection stood, one item behind the other. The user is told of faults in the content.
class CSkinUICollectionItemFactory : public CCollectionItemSlots {
public:
    // From the end of the element. Takes over the content.
    CSkinUICollectionItemFactory(CSkinUIElementsHandler& ui, IParsedTemplate* content);

    void BeginResize(int32_t delta) override;
    void CreateItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, attributes, false);
    }
    void CreateLinkItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, attributes, true);
    }
    void EndResize(int32_t delta) override;
    bool ReportFault(const std::string& fault) override;

private:
    void Create(int32_t index, const Containers::IConstNamedAttributes& attributes, bool isLinkItem);
    void Build(size_t place, const Containers::IConstNamedAttributes& attributes, bool isLinkItem,
               CSkinMessageLog& log);
    // Once the skin has come to rest, for the user takes his time, and the skin may end meanwhile. One report
    // has the errors of all items.
    void ReportErrors(const CoreUtilities::CMemMessageLog& log);
    void ShowErrors();

    // The whole skin, also for collections inside of items.
    ISkinUI& parent_;
    GUI::CResourcesManager& resources_;
    const std::unique_ptr<IParsedTemplate> content_;
    Serialization::CMemDataObject parserState_;
    // While the skin is still being built.
    const std::weak_ptr<ISkinWidgetOpenList> openList_;
    Core::IMessageLog* const skinLog_;
    // Where each item begins, and where the next one will.
    std::vector<CSkinUIElementsHandler::CHandlerState> states_;
    // Calls inside each other.
    int resizes_ = 0;
    bool wasLayoutActive_ = false;
    // Not shown yet.
    CoreUtilities::CMemMessageLog errors_;
    DataModel::TPostedCalls<CSkinUICollectionItemFactory> posted_;
};

} // namespace Brisk::AppEngine
