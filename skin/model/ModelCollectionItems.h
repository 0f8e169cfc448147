#pragma once

#include "core/serialization/MemDataObject.h"
#include "skin/model/CollectionItemSlots.h"
#include "skin/model/SkinModel.h"
#include "skin/parser/ParsedTemplate.h"

namespace Brisk::AppEngine {

// Makes items of a collection in a model file. Each has a model of its own, whose objects the model around it
// knows by their names. Faults of the content are told to nobody.
class CSkinModelCollectionItemFactory : public CCollectionItemSlots {
public:
    // Takes over the content. The state is that of the parser, which finds files by it.
    CSkinModelCollectionItemFactory(ISkinModel& parent, IParsedTemplate* content,
                                    const Serialization::ISerialize& parserState);

    void CreateItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, attributes, false);
    }
    void CreateLinkItem(int32_t index, const Containers::IConstNamedAttributes& attributes) override {
        Create(index, attributes, true);
    }
    bool ReportFault(const std::string& fault) override;

private:
    void Create(int32_t index, const Containers::IConstNamedAttributes& attributes, bool isLinkItem);

    ISkinModel& parent_;
    std::unique_ptr<IParsedTemplate> content_;
    Serialization::CMemDataObject parserState_;
};

} // namespace Brisk::AppEngine
