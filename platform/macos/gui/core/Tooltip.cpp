/*
 * Shows tooltips through the tooltip rectangles of NSView. Attach ties a CNativeTooltip to a host,
 * or to a light widget inside it, and connects Update to the events that move, resize or hide
 * them; each Update replaces the rectangle. When the system wants the text, it calls an owner
 * object of a class made at run time, and GetTextAt gets from there to the tooltip through a
 * stored pointer. CTooltipBase decides when to attach, and attaches no more once Disconnect was
 * called.
 */
#include "gui/core/Tooltip.h"

#include "gui/core/LightWidget.h"
#include "gui/core/Native.h"
#include "gui/graphics/Font.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/Views.h"

#include <vector>

namespace Brisk::GUI {

namespace Private {

namespace {

constexpr char TooltipVariable[] = "m_CallbackDataMember";

} // namespace

// Keeps a rectangle of the system over the widget. The system asks for the text when the mouse rests there.
class CNativeTooltip {
public:
    explicit CNativeTooltip(const Core::TIConstValue<const char*>& text) : text_(text) {}
    // The commands and the owner object hold the address of this object, so it can't be copied.
    CNativeTooltip(const CNativeTooltip&) = delete;
    CNativeTooltip& operator=(const CNativeTooltip&) = delete;
    ~CNativeTooltip() {
        Detach();
        // If the owner object is still retained elsewhere, GetTextAt finds null and gives no text.
        SetPointer(provider_.Get(), TooltipVariable, nullptr);
    }

    // May be called again for another widget: the first step drops the old connections, which
    // would otherwise pile up.
    void Attach(IWidget& host, ILightWidget* lightWidget) {
        Detach();
        host_ = &host;
        lightWidget_ = lightWidget;
        const IWidgetBase& widget = lightWidget ? static_cast<IWidgetBase&>(*lightWidget) : host;
        for (Core::IEventProvider* const event :
             {&widget.GetHostPositionChangedEvent(), &widget.GetSizeChangedEvent(),
              &widget.GetVisibilityChangedEvent(), &host.GetSizeChangedEvent()})
            Listen(*event, updateCommand_);
        // A light widget may die before its host, but not before the host's view.
        Listen(host.GetDeletedEvent(), detachCommand_);
        Listen(host.GetDestroyedEvent(), detachCommand_);
        Update();
    }

    void Detach() {
        Remove();
        // The list is moved out first, so connections_ is already empty while the events are
        // disconnected. Without a light widget the host's size event is in it twice.
        for (const auto& [event, command] : std::exchange(connections_, {}))
            event->DisconnectAll(command);
        host_ = nullptr;
        lightWidget_ = nullptr;
    }

    IWidget* GetHost() const { return host_; }

    // Null for that of the system.
    std::unique_ptr<Graphics::IFont> font;

private:
    void Listen(Core::IEventProvider& event, Core::ICommand& command) {
        event.Connect(command);
        connections_.emplace_back(&event, &command);
    }

    void Remove() {
        // A tag of -1 means that there is no rectangle. The view is retained along with the tag,
        // because a tag means something only to the view that gave it out.
        if (tag_ >= 0) Send(view_.Get(), "removeToolTip:", std::exchange(tag_, -1));
        view_ = {};
    }

    // Needs a host. It runs from Attach, which has just set one, and from events that Detach
    // disconnects before it clears the host.
    void Update() {
        Remove();
        const id view = AsView(host_->GetNativeHandle());
        if (!view) return;
        if (!provider_.Get()) MakeProvider();
        const Core::C2DRectangle area =
            lightWidget_ ? GetVisibleRectangle(*lightWidget_) : Core::C2DRectangle({}, host_->GetSize());
        // The old rectangle is gone by now, and the next event tries again.
        if (area.IsEmpty()) return;
        view_ = CRetained::Share(view);
        tag_ = Send<long>(view, "addToolTipRect:owner:userData:", CSpace::Of(view).ToNative(area),
                          provider_.Get(), nullptr);
    }

    void MakeProvider() {
        const Class providerClass =
            GetOrCreateClass(MakeUniqueClassName("CTooltipBase_COSXTooltipOwner"), nullptr, [](Class aClass) {
                AddPointer(aClass, TooltipVariable);
                AddMethod(aClass, "view:stringForToolTip:point:userData:", &GetTextAt);
            });
        provider_ = CRetained(Send<id>(Send<id>(reinterpret_cast<id>(providerClass), "alloc"), "init"));
        SetPointer(provider_.Get(), TooltipVariable, this);
    }

    // The rectangle can cover more than the shape of the widget, so the point is tested once more;
    // null shows no tooltip. The text is read only now, so a changed text needs no new rectangle.
    static id GetTextAt(id self, SEL, id view, long, NSPoint point, void*) {
        auto* const tooltip = static_cast<CNativeTooltip*>(GetPointer(self, TooltipVariable));
        if (!tooltip || !tooltip->IsOver(CSpace::Of(view).FromMouse(point))) return nullptr;
        tooltip->shownText_ = MakeNSString(tooltip->text_.GetValue());
        return tooltip->shownText_.Get();
    }

    bool IsOver(Core::C2DPoint point) const {
        if (!lightWidget_) return host_ && host_->IsShown() && host_->HitTest(point);
        // A light widget tests points relative to its own corner: at position (40, 10), a mouse at
        // (45, 12) is tested as (5, 2).
        const Core::C2DPoint position = lightWidget_->GetPositionInHost();
        return Core::C2DRectangle(position, lightWidget_->GetSize()).Contains(point) &&
               lightWidget_->IsShown() && lightWidget_->HitTest(Core::C2DPoint() + (point - position));
    }

    // A reference, so the text source must outlive this object.
    const Core::TIConstValue<const char*>& text_;
    IWidget* host_ = nullptr;
    ILightWidget* lightWidget_ = nullptr;
    std::vector<std::pair<Core::IEventProvider*, Core::ICommand*>> connections_;
    Core::TCommand<CNativeTooltip> updateCommand_{this, &CNativeTooltip::Update};
    Core::TCommand<CNativeTooltip> detachCommand_{this, &CNativeTooltip::Detach};
    CRetained view_;
    long tag_ = -1;
    CRetained provider_;
    // The system does not keep it.
    CRetained shownText_;
};

} // namespace Private

namespace Widgets {

CTooltipBase::CTooltipBase(const Core::TIConstValue<const char*>& text, bool)
    : half_(std::make_shared<Private::CNativeTooltip>(text)) {}
CTooltipBase::~CTooltipBase() = default;

bool CTooltipBase::CreateInWindow(IWindow& window) {
    IWidget* const content = window.GetContentWidget();
    return content && CreateOnParent(*content);
}

// True means attached, not that a rectangle exists: while the host has no native view, Update adds
// none and waits for a later event.
bool CTooltipBase::CreateOnParent(IWidget& parent) {
    if (!isDisconnected_) half_->Attach(parent, nullptr);
    return !isDisconnected_;
}

bool CTooltipBase::CreateOnLightWidget(ILightWidget& parent) {
    IWidget* const host = parent.GetHostWidget();
    // A light widget without a host also ends an earlier attachment, whereas CreateInWindow leaves
    // it in place when the window has no content.
    if (!host || isDisconnected_) {
        half_->Detach();
        return false;
    }
    half_->Attach(*host, &parent);
    return true;
}

void CTooltipBase::Disconnect() {
    isDisconnected_ = true;
    half_->Detach();
}

IWidget* CTooltipBase::GetOwner() const { return half_->GetHost(); }

// The system has its own colours, font and times.
void CTooltipBase::SetBackgroundColor(Graphics::CRGBColor) {}
Graphics::CRGBColor CTooltipBase::GetBackgroundColor() const { return {}; }
void CTooltipBase::SetTextColor(Graphics::CRGBColor) {}
Graphics::CRGBColor CTooltipBase::GetTextColor() const { return {}; }
void CTooltipBase::SetDelay(int) {}
void CTooltipBase::SetShowTime(int) {}
void CTooltipBase::SetShowOnClick(bool) {}
// Kept just for GetFont; the native tooltip isn't told of it.
void CTooltipBase::SetFont(const Graphics::IFont& font) { half_->font.reset(font.Clone()); }
const Graphics::IFont& CTooltipBase::GetFont() const {
    return half_->font ? *half_->font : Graphics::GetDefaultFontInterface();
}

} // namespace Widgets

} // namespace Brisk::GUI
