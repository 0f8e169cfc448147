/*
 * Builds an item of a collection by running the stored template through a fresh parser and factory
 * into the item's own model. The parser's state is saved once at construction and restored for
 * each item, so every item starts out the same. The finished item moves into its slot.
 */
#include "skin/model/ModelCollectionItems.h"

#include "skin/model/ModelMerging.h"
#include "skin/model/SkinModelFactory.h"
#include "skin/parser/SkinLoad.h"

namespace Brisk::AppEngine {
namespace {

class CSkinModelCollectionItem : public virtual ISkinCollectionItem {
public:
    explicit CSkinModelCollectionItem(ISkinModel& parent)
        : parent_(parent), model_(parent.GetTimerProvider(), parent.GetThreadInvoker(), nullptr) {}

    ISkinModel& GetModel() { return model_; }
    void Disconnect() override {
        // The names leave the outer model first, so that it cannot hand out objects that are
        // already disconnected.
        RemoveModelObjects(parent_, model_);
        model_.Disconnect();
    }

private:
    ISkinModel& parent_;
    CSkinModel model_;
};

} // namespace

CSkinModelCollectionItemFactory::CSkinModelCollectionItemFactory(ISkinModel& parent, IParsedTemplate* content,
                                                                 const Serialization::ISerialize& parserState)
    : parent_(parent), content_(content) {
    parserState.Serialize(parserState_);
}

void CSkinModelCollectionItemFactory::Create(int32_t index,
                                             const Containers::IConstNamedAttributes& attributes,
                                             bool isLinkItem) {
    const CSkinLoad load(parent_.GetAllObjects().GetMessageLog());
    // When refused, the slot is left as it was.
    if (!load.BeginItem()) return;
    // A link item looks for others that do not exist yet.
    const CDictionaryLogSwitch silence(parent_.GetAllObjects(), nullptr);
    auto item = std::make_unique<CSkinModelCollectionItem>(parent_);
    CSkinParser parser(nullptr);
    parser.GetPublicState().DeSerialize(parserState_);
    CSkinModelFactory factory(nullptr, &parser, &item->GetModel(), &parent_);
    // Does by hand what a MODEL element does at its start, here without attributes; Compile below
    // is its end. The instantiated result is deleted because only its effects on the factory
    // count.
    factory.OnModelBegin(Containers::CNamedAttributes());
    delete content_->Instantiate(attributes, &parser);
    factory.Compile(isLinkItem);
    SetItem(index, std::move(item));
}

bool CSkinModelCollectionItemFactory::ReportFault(const std::string& fault) {
    Core::IMessageLog* const log = parent_.GetAllObjects().GetMessageLog();
    if (log) log->AddMessage(1, fault.c_str());
    // Tells whether there was a log to take the message.
    return log != nullptr;
}

} // namespace Brisk::AppEngine
