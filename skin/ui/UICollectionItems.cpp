/*
 * Builds the items of COLLECTION and FOREACH elements. When such an element ends, its recorded
 * content goes to a factory, which is attached to the model and replays the content for each item
 * into a small skin of the item's own. The list of states links the items: each one starts from
 * the state that the one before it left. Resizing brackets the creation, so that the list has room
 * and the layout runs once. Errors are gathered and shown later in one report.
 */
#include "skin/ui/UICollectionItems.h"

#include "skin/model/ModelMerging.h"
#include "skin/parser/SkinLoad.h"
#include "skin/ui/SkinParsingReport.h"
#include "skin/ui/UIElements.h"

namespace Brisk::AppEngine {
namespace {

// The skin of one item inside the whole skin. The constructor enters it as a capture of the
// parent, and Disconnect takes that back. The parent must outlive it.
class CSkinUICollectionItem : public virtual ISkinCollectionItem {
public:
    CSkinUICollectionItem(ISkinUI& parent, Core::IMessageLog* log)
        : parent_(parent),
          skinUI_(parent.GetSkinModel().GetTimerProvider(), parent.GetSkinModel().GetThreadInvoker(), log) {
        parent_.AddCapture(skinUI_);
    }

    CGUISkinData& GetSkinUI() { return skinUI_; }
    void Disconnect() override {
        parent_.RemoveCapture(skinUI_);
        // Needs the item's model to know which objects to take out of the parent's, so it comes
        // before the item is cut off.
        RemoveModelObjects(parent_.GetSkinModel(), skinUI_.GetSkinModel());
        // True when just this item goes and the skin lives on.
        skinUI_.CutOff(!parent_.IsEnding());
    }

private:
    ISkinUI& parent_;
    CGUISkinData skinUI_;
};

} // namespace

// Build passes the parent on to the handler of each item. A collection inside an item therefore
// finds it through GetParentUI and gets the whole skin, not the item, at any depth.
CSkinUICollectionItemFactory::CSkinUICollectionItemFactory(CSkinUIElementsHandler& ui,
                                                           IParsedTemplate* content)
    : parent_(ui.GetParentUI() ? *ui.GetParentUI() : ui.GetSkinUI()),
      resources_(ui.GetResources()),
      content_(content),
      openList_(ui.GetWidgetOpenList()),
      skinLog_(ui.GetModelFactory().GetMessageLog()),
      states_{ui.GetCurrentState()},
      posted_(ui.GetModel().GetThreadInvoker(), this) {
    // Items can be made long after the parser has moved on, so its state at this point is kept for
    // them.
    ui.GetModelFactory().GetParser().GetPublicState().Serialize(parserState_);
}

// There is one state more than items: three items have four, and a delta of 2 makes it six. The
// first is never overwritten, so its container serves for all calls. Without a container the
// counter is left alone here and in EndResize.
void CSkinUICollectionItemFactory::BeginResize(int32_t delta) {
    // Lays out once, at the end.
    if (Layout::IGroupLayoutCell* const container = states_.front().container; container && resizes_++ == 0) {
        wasLayoutActive_ = container->IsLayoutActive();
        container->SetLayoutActive(false);
    }
    if (delta > 0) states_.resize(states_.size() + static_cast<size_t>(delta));
    CCollectionItemSlots::BeginResize(delta);
}

void CSkinUICollectionItemFactory::EndResize(int32_t delta) {
    CCollectionItemSlots::EndResize(delta);
    // Shrinks after the base class is done, just as BeginResize grows before it, so that the list
    // is never too short for the items.
    if (delta < 0) states_.resize(states_.size() - static_cast<size_t>(-delta));
    Layout::IGroupLayoutCell* const container = states_.front().container;
    // Nobody arranges what is left of a skin.
    if (container && --resizes_ == 0 && !parent_.IsEnding()) container->SetLayoutActive(wasLayoutActive_);
}

void CSkinUICollectionItemFactory::Create(int32_t index, const Containers::IConstNamedAttributes& attributes,
                                          bool isLinkItem) {
    CSkinMessageLog log;
    const size_t place = static_cast<size_t>(index);
    const CSkinLoad load(&log);
    // When the load refuses the item, the next one begins where this one would have.
    if (load.BeginItem())
        Build(place, attributes, isLinkItem, log);
    else if (place + 1 < states_.size())
        states_[place + 1] = states_[place];

    // The link item stands for all items while the skin is built, whose log is still there.
    if (isLinkItem && !openList_.expired() && skinLog_)
        for (const auto& entry : log.GetEntries())
            if (entry.type == 1) skinLog_->AddMessage(entry.type, entry.message.GetString());
    // Type 0 alone sets off a report, but the report then gets the other entries of this log as
    // well.
    if (log.GetCount(0) > 0) ReportErrors(log);
}

bool CSkinUICollectionItemFactory::ReportFault(const std::string& fault) {
    CoreUtilities::CMemMessageLog log;
    log.AddMessage(0, fault.c_str());
    ReportErrors(log);
    return true;
}

void CSkinUICollectionItemFactory::ReportErrors(const CoreUtilities::CMemMessageLog& log) {
    // Posts for the first error and not for those that follow, so it must come before the messages
    // are added. Both callers pass at least one entry.
    if (errors_.GetCount() == 0) posted_.Post(&CSkinUICollectionItemFactory::ShowErrors);
    for (const auto& entry : log.GetEntries())
        errors_.AddMessage(entry.type, entry.message.GetString());
}

void CSkinUICollectionItemFactory::Build(size_t place, const Containers::IConstNamedAttributes& attributes,
                                         bool isLinkItem, CSkinMessageLog& log) {
    // A link item looks for others that do not exist yet.
    Core::IMessageLog* lookupLog = nullptr;
    if (!isLinkItem) lookupLog = &log;
    const CDictionaryLogSwitch lookups(parent_.GetSkinModel().GetAllObjects(), lookupLog);
    auto item = std::make_unique<CSkinUICollectionItem>(parent_, &log);
    CSkinParser parser(&log);
    parser.SetWarnOfSlips(true);
    parser.GetPublicState().DeSerialize(parserState_);
    CSkinUIElementsHandler elements(&log, &parser, &item->GetSkinUI(), resources_, &parent_);
    if (const auto openList = openList_.lock(); openList && !isLinkItem) elements.SetWidgetOpenList(openList);
    // Items have to be made in ascending order, since this state was written when the item before
    // was built.
    elements.SetHandlerState(states_[place]);
    elements.SetRootLayoutEnable(false);
    elements.OnRootModelBegin(Containers::CNamedAttributes());
    // What counts is what the replay does through the parser; the object it returns is not needed.
    delete content_->Instantiate(attributes, &parser);
    elements.BuildWidgets(isLinkItem);
    if (place + 1 < states_.size()) states_[place + 1] = elements.GetCurrentState();
    // The log is a local of Create and ends before the item does, so the model must let go of it.
    item->GetSkinUI().GetSkinModel().SetMessageLog(nullptr);
    SetItem(static_cast<int32_t>(place), std::move(item));
}

void CSkinUICollectionItemFactory::ShowErrors() {
    CoreUtilities::CMemMessageLog errors;
    // Emptied before the report opens, so that an error that comes while the user reads is posted
    // anew.
    std::swap(errors, errors_);
    const CSkinUIElementsHandler::CHandlerState& state = states_.front();
    ShowSkinParsingReport(errors, state.lightParent ? state.lightParent->GetHostWidget() : state.nativeParent,
                          false, false);
}

namespace {

// The method is a template argument, so that each instance is a plain function as the table needs
// it. Nothing recorded means nothing to attach, which is no failure.
template <bool (CSkinModelFactory::*Attach)(ISkinCollectionItemFactory*)>
bool End(CSkinUIElementsHandler& ui) {
    IParsedTemplate* const content = ui.GetModelFactory().GetParser().EndContentRecording(nullptr);
    return !content || (ui.GetModelFactory().*Attach)(new CSkinUICollectionItemFactory(ui, content));
}

const CUIElements elements{{"COLLECTION", nullptr, "", CUIElement::OuterText, nullptr,
                            End<&CSkinModelFactory::AttachCollectionItemFactory>},
                           {"FOREACH", nullptr, "", CUIElement::OuterText, nullptr,
                            End<&CSkinModelFactory::AttachForEachItemFactory>}};

} // namespace
} // namespace Brisk::AppEngine
