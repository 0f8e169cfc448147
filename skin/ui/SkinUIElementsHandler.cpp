#include "skin/ui/SkinUIElementsHandler.h"

#include "datamodel/CustomAction.h"
#include "datamodel/wrappers/PostedCalls.h"
#include "skin/model/IdList.h"
#include "skin/ui/UIElements.h"

#include <utility>

namespace Brisk::AppEngine {
namespace {

using Attributes = Containers::IConstNamedAttributes;

template <class Call>
class TBeginCommand : public virtual CSkinParser::BeginHandler {
public:
    explicit TBeginCommand(Call call) : call_(std::move(call)) {}
    bool Execute(const Attributes& attributes) override { return call_(attributes); }

private:
    Call call_;
};

template <class Call>
class TEndCommand : public virtual CSkinParser::EndHandler {
public:
    explicit TEndCommand(Call call) : call_(std::move(call)) {}
    bool Execute() override { return call_(); }

private:
    Call call_;
};

bool IsSameCell(const Layout::ILayoutCell* a, const Layout::ILayoutCell* b) { return a && a == b; }

} // namespace

CSkinUIElementsHandler::CHandlerState::CHandlerState() {
    auto normal = std::make_shared<Graphics::CSharedFont>(Graphics::GetDefaultFont());
    normal->SetWeight(400);
    normal->SetUnderline(false);
    font = std::move(normal);
}

CSkinUIElementsHandler::CSkinUIElementsHandler(Core::IMessageLog* log, CSkinParser* parser, ISkinUI* skinUI,
                                               GUI::CResourcesManager& resources, ISkinUI* parentUI)
    : skinUI_(*skinUI),
      parentUI_(parentUI),
      resources_(resources),
      modelFactory_(log, parser, &skinUI->GetSkinModel(), parentUI ? &parentUI->GetSkinModel() : nullptr),
      states_{CElementState(CHandlerState())} {
    CBuiltInActionTypes::ForEach([this](const CBuiltInActionType& type) {
        modelFactory_.RegisterCustomActionFactory(type.name, type.createFactory(), true);
    });
    RegisterElementHandlers();
}

CSkinUIElementsHandler::~CSkinUIElementsHandler() = default;

void CSkinUIElementsHandler::RegisterPreParseHandlers() {
    CSkinParser& parser = modelFactory_.GetParser();
    const auto add = [&](const char* name, auto call) {
        parser.RegisterElementBeginHandler(name, new TBeginCommand(std::move(call)));
    };
    modelFactory_.RegisterPreParseHandlers();
    CUIElements::ForEach([&](const CUIElement& element) {
        if (!*element.references && !element.preParse) return;
        add(element.name, [this, &element](const Attributes& attributes) {
            ForEachId(element.references, [&](const char* attribute) {
                modelFactory_.ExposeReferencedObject(attributes, attribute);
            });
            return !element.preParse || element.preParse(*this, attributes);
        });
    });
    for (const auto& [name, element] : customElements_)
        add(name.GetString(),
            [&custom = *element](const Attributes& attributes) { return custom.PreParse(attributes); });
}

void CSkinUIElementsHandler::RegisterElementHandlers() {
    CSkinParser& parser = modelFactory_.GetParser();
    const auto addBegin = [&](const char* name, CUIElement::EText text, auto begin) {
        parser.RegisterElementBeginHandler(name, new TBeginCommand([=](const Attributes& attributes) {
                                               PushElementState();
                                               if (text == CUIElement::OwnText)
                                                   PushFontAndTextColor(attributes);
                                               return begin(attributes);
                                           }));
    };
    const auto addEnd = [&](const char* name, auto end) {
        parser.RegisterElementEndHandler(name, new TEndCommand(end));
    };

    modelFactory_.RegisterParseHandlers();
    CUIElements::ForEach([&](const CUIElement& element) {
        if (element.begin)
            addBegin(element.name, element.text, [this, begin = element.begin](const Attributes& attributes) {
                return begin(*this, attributes);
            });
        addEnd(element.name, [this, &element] {
            const bool ok = !element.end || element.end(*this);
            if (element.begin) PopElementState();
            return ok;
        });
    });
    for (const auto& [name, element] : customElements_) {
        addBegin(name.GetString(), CUIElement::OwnText,
                 [&custom = *element](const Attributes& attributes) { return custom.Parse(attributes); });
        addEnd(name.GetString(), [this] {
            PopElementState();
            return true;
        });
    }
}

void CSkinUIElementsHandler::AddCustomElement(const char* name, std::unique_ptr<ICustomElement> element) {
    customElements_.emplace_back(name, std::move(element));
}

bool CSkinUIElementsHandler::OnRootModelBegin(const Attributes& attributes) {
    if (parentUI_) skinUI_.SetRefreshPriority(parentUI_->GetRefreshPriority());
    return modelFactory_.OnModelBegin(attributes);
}

bool CSkinUIElementsHandler::BuildWidgets(bool isLinkItem) {
    const bool ok = modelFactory_.Compile(isLinkItem);
    // Whoever comes later, as items of collections do, keeps a list of its own.
    const auto list = std::exchange(ownOpenList_, std::make_shared<CSkinWidgetOpenList>());
    if (openList_ == list) openList_ = ownOpenList_;
    if (isLinkItem) return ok;

    if (Core::IMessageLog* const log = modelFactory_.GetMessageLog())
        log->AddMessage(2, "Building widgets...");
    Layout::IGroupLayoutCell* const root = states_.front().container;
    if (root) root->SetLayoutActive(enableRootLayout_);
    list->Run();
    // Only now the views know where the widgets lie that they were put into.
    if (root && enableRootLayout_) root->LayoutAtCurrentPosition();
    return ok;
}

void CSkinUIElementsHandler::Reset() {
    modelFactory_.Reset();
    ownOpenList_ = std::make_shared<CSkinWidgetOpenList>();
    openList_ = ownOpenList_;
    SetHandlerState({});
}

void CSkinUIElementsHandler::SetHandlerState(const CHandlerState& state) {
    states_.clear();
    states_.emplace_back(state);
    if (state.container) state.container->SetInsertAfter(state.insertAfter);
    if (state.table) state.table->SetRowInsertAfter(state.rowInsertAfter);
}

CSkinUIElementsHandler::CHandlerState CSkinUIElementsHandler::GetCurrentState() {
    const CElementState& place = states_.back();
    if (place.table && !place.isInRow && IsSameCell(place.table, place.container)) {
        Layout::CTableRowOptions mark;
        mark.collapsesWhenEmpty = true;
        AddTableRow(mark);
    } else if (place.container) {
        PlaceCell(place.container, new Layout::CPlaceMark);
    }
    CHandlerState state = states_.back();
    if (state.container) state.insertAfter = state.container->GetInsertAfter();
    if (state.table) state.rowInsertAfter = state.table->GetRowInsertAfter();
    return state;
}

void CSkinUIElementsHandler::AddTableRow(const Layout::CTableRowOptions& options) {
    Layout::CTableLayoutCell& table = *GetElementState().table;
    table.AddRow(options);
    if (IsRoot(&table)) skinUI_.AddTableRow(table.GetRowInsertAfter());
}

void CSkinUIElementsHandler::SetWidgetOpenList(std::shared_ptr<ISkinWidgetOpenList> list) {
    openList_ = list ? std::move(list) : ownOpenList_;
    // The item may go before the skin around it is complete.
    const auto remove = [skinUI = &skinUI_, weak = std::weak_ptr(openList_)] {
        if (const auto alive = weak.lock()) alive->RemoveOpenCommand(skinUI);
    };
    skinUI_.AddDisconnectCommand(new DataModel::TCall(remove));
}

void CSkinUIElementsHandler::PushElementState() { states_.push_back(CElementState(states_.back())); }

void CSkinUIElementsHandler::PopElementState() {
    if (states_.size() < 2) return;
    const CElementState closed = std::move(states_.back());
    states_.pop_back();
    CElementState& outer = states_.back();
    const bool hadView = closed.nativeParent != outer.nativeParent;
    outer.widgetBelow = hadView ? closed.nativeParent : closed.widgetBelow;
}

bool CSkinUIElementsHandler::IsRoot(const Layout::ILayoutCell* container) const {
    return IsSameCell(states_.front().container, container) || IsSameCell(states_.front().table, container);
}

bool CSkinUIElementsHandler::PublishAction(const Attributes& attributes, const char* property,
                                           const char* title, Core::ICommand* command) {
    auto action = std::make_unique<DataModel::Objects::CAction>(command, true);
    const std::string name = GetPublishedName(attributes, property);
    const uint32_t flags = name.empty() ? 0 : modelFactory_.GetExposure().GetObjectFlags(name.c_str());
    if (flags == 0) return true;
    action->GetInfo().SetName(title);
    return GetModel().AddAction(name.c_str(), action.release(), flags, 1);
}

std::string CSkinUIElementsHandler::GetPublishedName(const Attributes& attributes,
                                                     const std::string& property) {
    const char* const id = attributes.GetValue("id");
    return id && *id ? std::string(id) + "." + property : std::string();
}

} // namespace Brisk::AppEngine
