/*
 * Turns COLLECTION and FOREACH elements into collections in two passes. On the first pass the
 * attributes are kept until the element ends, and the recorded content then runs once with
 * placeholder item names. On the second pass the begin handlers create the collection, its count
 * parameter and some queued commands, and the end handler wraps the recorded content in an item
 * factory. Setting the first number of items is left to the count commands, which are queued
 * rather than run here.
 */
#include "skin/model/IdList.h"
#include "skin/model/ModelCollectionItems.h"
#include "skin/model/ModelElements.h"
#include "skin/model/SkinCollection.h"
#include "skin/model/SkinModelFactory.h"

#include <algorithm>

// COLLECTION and FOREACH. Their content is recorded and replayed for each item.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

constexpr int32_t MaxCount = std::numeric_limits<int32_t>::max();

// Lets the skin reach the count as "<id>.count". Also without an id, when the first such collection has the
// name.
template <class Wrapper, class Add>
bool AddCountParam(CSkinModelFactory& factory, const char* id, int32_t min, int32_t max, int32_t initial,
                   Wrapper createWrapper, Add add) {
    // A null id counts as an empty one, so both give the plain name ".count".
    const std::string name = std::string(id ? id : "") + ".count";
    const uint32_t flags = factory.GetExposure().GetParamFlags(name.c_str());
    // No flags, or a ".count" already taken when there is no id, is no error. The wrapper is
    // created only after both checks, so neither exit leaves one behind.
    if (flags == 0) return true;
    if ((!id || !*id) && factory.GetModel().GetAllObjects().Find(name.c_str())) return true;
    auto* const param = createWrapper();
    param->GetInfo().CopyFrom(
        CParamInfo(EParamType::Integer, name.c_str(), "", "", nullptr, nullptr, min, max, initial));
    return add(name.c_str(), param, flags);
}

bool BeginCollection(CSkinModelFactory& factory, const Attributes& attributes) {
    factory.GetParser().BeginContentRecording(nullptr);
    const char* const id = attributes.GetValue("id");
    // Only a null id fails. An empty one goes on and makes an unnamed collection, which the model
    // gets through AddDisconnect.
    if (!id) return factory.Fail("Cannot create collection, id field is empty.");
    ISkinModel& model = factory.GetModel();
    auto* const collection = new CSkinCollection(id);
    collection->SetItemIdName(attributes.GetValue("item_name"));
    if (*id)
        model.AddCollection(id, collection, 1);
    else
        model.AddDisconnect(collection, 1);

    const int32_t min = Containers::GetIntAttribute(attributes, "min_count", 0);
    const int32_t max = Containers::GetIntAttribute(attributes, "max_count", MaxCount);
    // The lower limit is applied first, so the upper one wins if they cross: with limits 2 and 8 a
    // count of 0 becomes 2 and 12 becomes 8, but with min_count 5 and max_count 3 the result is 3.
    const int32_t initial = std::min(std::max(Containers::GetIntAttribute(attributes, "count", 0), min), max);
    // A failure here is only returned at the end. The collection is in the model by now and still
    // has to be opened and get its count command.
    const bool ok = AddCountParam(
        factory, id, min, max, initial,
        [&] {
            return new DataModel::TCaptureValueWrapper(collection, &CSkinCollection::GetCount,
                                                       &CSkinCollection::SetCount, nullptr, nullptr,
                                                       &collection->GetCountChangedEvent());
        },
        [&](const char* name, auto* param, uint32_t flags) { return model.AddParam(name, param, flags, 1); });
    factory.ReadPersistentAndExposed(id, attributes);
    factory.OpenCollection(collection);
    // Items may need any object of the model.
    using SetCount = Core::TArgCommand<CSkinCollection, int32_t>;
    // The count cannot be set right here, since End attaches the item factory only after the
    // content has been recorded.
    factory.AddCountCommand(
        new Core::TArgCommandWrapper<SetCount>(SetCount(collection, &CSkinCollection::SetCount), initial));
    return ok;
}

bool BeginForEach(CSkinModelFactory& factory, const Attributes& attributes) {
    factory.GetParser().BeginContentRecording(nullptr);
    const char* const followed = attributes.GetValue("collection_id");
    if (!followed) return factory.Fail("Cannot create \"foreach\" collection, collection_id field is empty.");
    ISkinModel& model = factory.GetModel();
    const char* const id = attributes.GetValue("id");
    auto* const collection = new CForEachSkinCollection(id);
    collection->SetItemIdName(attributes.GetValue("item_name"));
    if (id && *id)
        model.AddConstCollection(id, collection, 1);
    else
        model.AddDisconnect(collection, 1);

    // The count follows from other collections, so skins get a constant parameter without a
    // setter.
    const bool ok = AddCountParam(
        factory, id, 0, MaxCount, 0,
        [&] {
            return new DataModel::TConstCaptureValueWrapper(collection, &CForEachSkinCollection::GetCount,
                                                            &collection->GetCountChangedEvent());
        },
        [&](const char* name, auto* param, uint32_t flags) {
            return model.AddConstParam(name, param, flags, 1);
        });
    // The followed collections may come later in the skin, so they are looked up by a command
    // before linking. The command passes the name along with the collection, which keeps several
    // followed ones apart.
    ForEachId(followed, [&](const char* name) {
        factory.AddItemFollower(*collection, name, true);
        factory.AddPreLinkCommand(new TConnectByRefWithIdCommand(
            &factory.GetDictionary(), collection, &CForEachSkinCollection::AddFollowedCollection, name));
    });
    factory.OpenForEach(collection);
    // A collection from an earlier file has items already.
    factory.AddCountCommand(
        new Core::TCommand<CForEachSkinCollection>(collection, &CForEachSkinCollection::Update));
    return ok;
}

template <bool (CSkinModelFactory::*Attach)(ISkinCollectionItemFactory*)>
bool End(CSkinModelFactory& factory) {
    // Without recorded content there is nothing to attach, and the element still succeeds.
    IParsedTemplate* const content = factory.GetParser().EndContentRecording(nullptr);
    if (!content) return true;
    // Items of items belong to the model around all of them.
    ISkinModel& parent = factory.GetOuterModel() ? *factory.GetOuterModel() : factory.GetModel();
    return (factory.*Attach)(
        new CSkinModelCollectionItemFactory(parent, content, factory.GetParser().GetPublicState()));
}

bool BeginPreParse(CSkinModelFactory& factory, const Attributes& attributes) {
    // EndPreParse gets no attributes of its own and reads them from here.
    factory.GetRecordedElement() = attributes;
    factory.GetParser().BeginContentRecording(nullptr);
    return true;
}

// Runs the first pass over the content, for any item.
bool EndPreParse(CSkinModelFactory& factory) {
    // Unlike in End, the content is needed only for this one run and dies with the function.
    const std::unique_ptr<IParsedTemplate> content(factory.GetParser().EndContentRecording(nullptr));
    if (!content) return true;
    // The content may have collections, too.
    const Containers::CNamedAttributes attributes = std::exchange(factory.GetRecordedElement(), {});
    const char* const id = attributes.GetValue("id");
    const char* const named = attributes.GetValue("item_name");
    const char* const itemIdName = named ? named : CSkinCollectionBase::DefaultItemIdName;
    Containers::CNamedAttributes variables;
    // The index is a wildcard: id "list" with item_name "row" sets the variable "row" to
    // "list[*]".
    variables.SetValue(itemIdName, (std::string(id ? id : "") + "[*]").c_str());
    ForEachId(attributes.GetValue("collection_id"), [&](const char* followed) {
        variables.SetValue(GetFollowedItemName(followed, itemIdName).c_str(),
                           (std::string(followed) + "[*]").c_str());
    });
    // Only what the parser meets during the run matters, so the resulting object is deleted at
    // once.
    delete content->Instantiate(variables, &factory.GetParser());
    return true;
}

const CModelElements elements{
    {"COLLECTION", BeginCollection, BeginPreParse, End<&CSkinModelFactory::AttachCollectionItemFactory>,
     EndPreParse},
    {"FOREACH", BeginForEach, BeginPreParse, End<&CSkinModelFactory::AttachForEachItemFactory>, EndPreParse},
};

} // namespace
} // namespace Brisk::AppEngine
