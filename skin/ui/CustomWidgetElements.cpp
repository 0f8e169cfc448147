/*
 * Puts widgets that the application makes in code into the element tree of a skin. A parser is
 * registered for an element name and runs twice over a skin: the first pass makes a widget, links
 * it and throws it away, the second makes the one that stays. That one is held by a wrapper, which
 * acts as an ordinary light widget and translates drawing, sizes, mouse and keys into the custom
 * interfaces. A separate command links it to the model, and the wrapper's Disconnect undoes the
 * link. Wrapper, graphics and input targets share one widget, which the wrapper owns.
 */
#include "gui/graphics/DrawSurface.h"
#include "gui/light/LightWidgetBase.h"
#include "skin/model/AppModelConnect.h"
#include "skin/ui/CustomWidget.h"
#include "skin/ui/SkinUIFactory.h"

#include <algorithm>

namespace Brisk::AppEngine {
namespace {

using Attributes = Containers::IConstNamedAttributes;

// Draws through the custom widget. Its graphics are asked for anew in each call instead of being
// kept, so a null answer is dealt with wherever it turns up.
class CCustomWidgetGraphics : public Graphics::C2DGraphicsBase {
public:
    explicit CCustomWidgetGraphics(ICustomWidget& widget) : widget_(widget) {}

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) override {
        if (ICustomWidgetGraphics* const graphics = widget_.GetGraphics())
            graphics->Draw(surface.GetSystemContext());
    }
    bool IsTransparent() const override {
        const ICustomWidgetGraphics* const graphics = widget_.GetGraphics();
        // A widget without graphics paints nothing, so what lies below has to be drawn.
        return !graphics || graphics->IsTransparent();
    }
    bool HitTest(Core::C2DPoint point) const override {
        const ICustomWidgetGraphics* const graphics = widget_.GetGraphics();
        return graphics && graphics->HitTest(point.x, point.y);
    }
    void SetSize(Core::C2DSize size) override {
        if (ICustomWidgetGraphics* const graphics = widget_.GetGraphics()) {
            // The custom interface promises that sizes are never negative, so a width of -5
            // arrives as 0. The base class below gets the size as it came.
            graphics->SetWidth(std::max(size.width, 0));
            graphics->SetHeight(std::max(size.height, 0));
        }
        C2DGraphicsBase::SetSize(size);
    }

private:
    ICustomWidget& widget_;
};

// Offers input to a handler of the custom widget, and gives the next target what the handler leaves. Handlers
// may destroy the widget.
template <class Target, class Handler, Handler* (ICustomWidget::*GetHandler)()>
class TInputTarget : public virtual Target {
public:
    // All three must outlive the target. The wrapper sees to that, as it holds this object as a
    // member beside the widget.
    TInputTarget(Target& next, ICustomWidget& widget, const Core::CLifetime& lifetime)
        : next_(next), widget_(widget), lifetime_(lifetime) {}

protected:
    // Asked at each event, since a widget may have no handler.
    Handler* Get() const { return (widget_.*GetHandler)(); }
    template <class Event>
    void Offer(const Event& event, bool (Handler::*handle)(const Event&),
               void (Target::*pass)(const Event&)) {
        // The watch must begin before the handler runs. If the handler destroys the widget, this
        // object and next_ are gone too, and only the locals may still be read.
        const Core::CLifetime::CWatch watch(lifetime_);
        Handler* const handler = Get();
        // Without a handler the event counts as not handled and goes on to the next target.
        const bool isHandled = handler && (handler->*handle)(event);
        if (!isHandled && !watch.IsOver()) (next_.*pass)(event);
    }
    // For what both want to know.
    template <class Event>
    void Tell(const Event& event, void (Handler::*handle)(const Event&), void (Target::*pass)(const Event&)) {
        // The same guard as in Offer, but the handler has no say here: the next target hears of
        // the event unless the widget has ended.
        const Core::CLifetime::CWatch watch(lifetime_);
        if (Handler* const handler = Get()) (handler->*handle)(event);
        if (!watch.IsOver()) (next_.*pass)(event);
    }

    // The target of the light widget itself, which does what is usual for any widget.
    Target& next_;

private:
    ICustomWidget& widget_;
    const Core::CLifetime& lifetime_;
};

using CKeyboardBase =
    TInputTarget<GUI::IKeyboardTarget, ICustomWidgetKeyboardHandler, &ICustomWidget::GetKeyboardHandler>;
using CMouseBase =
    TInputTarget<GUI::IMouseTarget, ICustomWidgetMouseHandler, &ICustomWidget::GetMouseHandler>;

// Key presses are offered to the widget first and then passed on, while changes of the focus are
// told to both sides.
class CCustomWidgetKeyboardHandler : public CKeyboardBase {
public:
    using CKeyboardBase::CKeyboardBase;

    bool WantsKey(const GUI::IKeyEvent& event) override {
        ICustomWidgetKeyboardHandler* const handler = Get();
        // With a handler its answer is final, also when it is false; the next target is asked only
        // when there is none. No watch is needed, as nothing of this object is used after the
        // call.
        return handler ? handler->WantsKey(event) : next_.WantsKey(event);
    }
    void OnKeyDown(const GUI::IKeyEvent& event) override {
        Offer(event, &ICustomWidgetKeyboardHandler::KeyDown, &IKeyboardTarget::OnKeyDown);
    }
    void OnKeyUp(const GUI::IKeyEvent& event) override {
        Offer(event, &ICustomWidgetKeyboardHandler::KeyUp, &IKeyboardTarget::OnKeyUp);
    }
    // The custom interface has no operation for hot keys, so they go straight on.
    void OnHotKey(const GUI::IKeyEvent& event) override { next_.OnHotKey(event); }
    void OnFocusGained(const GUI::IEvent& event) override {
        Tell(event, &ICustomWidgetKeyboardHandler::FocusGained, &IKeyboardTarget::OnFocusGained);
    }
    void OnFocusLost(const GUI::IEvent& event) override {
        Tell(event, &ICustomWidgetKeyboardHandler::FocusLost, &IKeyboardTarget::OnFocusLost);
    }
};

// Each mouse event takes the same way through Offer: the widget first, then the light widget if it
// is still there and the event was left. A new event needs an operation in the custom interface
// and a pair of method pointers here.
class CCustomWidgetMouseHandler : public CMouseBase {
public:
    using CMouseBase::CMouseBase;

    void OnLeftButtonDown(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnLeftButtonDown, &IMouseTarget::OnLeftButtonDown);
    }
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnLeftButtonUp, &IMouseTarget::OnLeftButtonUp);
    }
    void OnLeftClick(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnLeftClick, &IMouseTarget::OnLeftClick);
    }
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnLeftDoubleClick, &IMouseTarget::OnLeftDoubleClick);
    }
    void OnRightButtonDown(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnRightButtonDown, &IMouseTarget::OnRightButtonDown);
    }
    void OnRightButtonUp(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnRightButtonUp, &IMouseTarget::OnRightButtonUp);
    }
    void OnRightClick(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnRightClick, &IMouseTarget::OnRightClick);
    }
    void OnRightDoubleClick(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnRightDoubleClick, &IMouseTarget::OnRightDoubleClick);
    }
    void OnMouseEnter(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnMouseEnter, &IMouseTarget::OnMouseEnter);
    }
    void OnMouseMove(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnMouseMove, &IMouseTarget::OnMouseMove);
    }
    void OnMouseHover(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnMouseHover, &IMouseTarget::OnMouseHover);
    }
    void OnMouseLeave(const GUI::IEvent& event) override {
        Offer(event, &Handler::OnMouseLeave, &IMouseTarget::OnMouseLeave);
    }
    void OnMouseDrag(const GUI::IMouseEvent& event) override {
        Offer(event, &Handler::OnMouseDrag, &IMouseTarget::OnMouseDrag);
    }
    void OnMouseWheel(const GUI::IMouseWheelEvent& event) override {
        Offer(event, &Handler::OnMouseWheel, &IMouseTarget::OnMouseWheel);
    }

private:
    using Handler = ICustomWidgetMouseHandler;
};

// Hosts a custom widget in a tree of light widgets.
class CCustomWidgetWrapper : public GUI::CLightWidget,
                             public virtual IAppGuiNotifier,
                             public virtual Core::IDisconnect {
public:
    // Connects in the body, when graphics_ has been built. The destructor likewise disconnects in
    // its body, while graphics_ still exists.
    explicit CCustomWidgetWrapper(std::unique_ptr<ICustomWidget> widget) : widget_(std::move(widget)) {
        ConnectGraphics();
    }
    ~CCustomWidgetWrapper() override { DisconnectGraphics(); }

    ICustomWidget& GetWidget() const { return *widget_; }

    using CLightWidget::GetGraphics;
    CCustomWidgetGraphics& GetGraphics() override { return graphics_; }
    GUI::IKeyboardTarget& GetKeyboardTarget() override { return keyboardHandler_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseHandler_; }

    using CLightWidget::Invalidate;
    // Called by the widget through its notifier, to have a part of its picture drawn again.
    void Invalidate(int x, int y, int width, int height) override {
        CLightWidget::Invalidate({x, y, width, height});
    }
    // Reached through the model for a widget that stays, and called directly by PreParse for one
    // that does not.
    void Disconnect() override { widget_->Unlink(); }

private:
    // Must stay the first of these members: the others bind to *widget_ when they are built, and
    // as members are destroyed in reverse order, the widget goes after all that refer to it.
    const std::unique_ptr<ICustomWidget> widget_;
    CCustomWidgetGraphics graphics_{*widget_};
    // The base's target is named explicitly. The override would give back this very handler, and
    // an event that is passed on would run in a circle.
    CCustomWidgetKeyboardHandler keyboardHandler_{CLightWidget::GetKeyboardTarget(), *widget_, lifetime_};
    CCustomWidgetMouseHandler mouseHandler_{CLightWidget::GetMouseTarget(), *widget_, lifetime_};
};

// What a custom widget sees of the skin, on top of what actions see of its model.
template <class Model>
class TGuiConnect : public Model, public virtual IAppGuiConnect {
public:
    // The first argument is the notifier that the widget gets; the rest go to the constructor of
    // the model, which needs different ones in the two passes.
    template <class... Arguments>
    explicit TGuiConnect(CCustomWidgetWrapper& wrapper, Arguments&... arguments)
        : Model(arguments...), wrapper_(wrapper) {}
    IAppGuiNotifier& GetNotifier() override { return wrapper_; }

private:
    CCustomWidgetWrapper& wrapper_;
};

// Links the widget when the command is executed rather than while its element is read.
class CCustomWidgetConnect : public virtual Core::TIReturnCommand<bool> {
public:
    CCustomWidgetConnect(CSkinModelFactory& factory, CCustomWidgetWrapper& wrapper)
        : factory_(factory), wrapper_(wrapper) {}
    bool Execute() override {
        // The connection is a temporary that ends with this call. A widget may keep the notifier,
        // which is the wrapper, but not the connection itself. The wrapper is passed twice, once
        // as notifier and once for the model.
        return LinkToModel(wrapper_.GetWidget(), TGuiConnect<CLinkAppModel>(wrapper_, factory_, wrapper_),
                           factory_.GetMessageLog());
    }

private:
    CSkinModelFactory& factory_;
    CCustomWidgetWrapper& wrapper_;
};

// One parser serves one element name and makes a fresh widget from the attributes each time.
// Whether it also deletes the factory is settled by the owned flag.
class CCustomWidgetParser : public ICustomElement {
public:
    CCustomWidgetParser(CSkinUIElementsHandler& ui, const ICustomWidgetFactory* factory, bool owned)
        : ui_(ui), factory_(factory, owned) {}

    bool PreParse(const Attributes& attributes) override {
        std::unique_ptr<ICustomWidget> widget(factory_.Get()->CreateWidget(attributes));
        if (!widget) return false;
        CCustomWidgetWrapper wrapper(std::move(widget));
        // There is no log and the result is ignored, since this pass only shows what the widget
        // links to. Faults are reported when the real widget is linked.
        LinkToModel(wrapper.GetWidget(), TGuiConnect<CPreProAppModel>(wrapper, ui_.GetModelFactory()),
                    nullptr);
        // This wrapper is not registered with the model, so the link has to be undone here before
        // it goes out of scope.
        wrapper.Disconnect();
        return true;
    }

    bool Parse(const Attributes& attributes) override {
        std::unique_ptr<ICustomWidget> widget(factory_.Get()->CreateWidget(attributes));
        if (!widget) return false;
        auto* const wrapper = new CCustomWidgetWrapper(std::move(widget));
        ui_.GetModelFactory().AddLinkCommand(new CCustomWidgetConnect(ui_.GetModelFactory(), *wrapper));

        CWidgetSize size = CSkinUIElementsHandler::ReadWidgetSize(attributes);
        const ICustomWidgetGraphics* const graphics = wrapper->GetWidget().GetGraphics();
        // Fills in a side that the skin left open. If the widget answers 120, the side becomes 120
        // and no longer follows the content; if it answers -1, the side goes on following, with 0
        // for now. A side that the skin gives is left alone.
        const auto useNatural = [](int32_t& extent, bool& follows, int natural) {
            if (!follows) return;
            follows = natural == -1;
            extent = std::max(natural, 0);
        };
        // Without graphics the natural size is 0, not -1, so an open side is fixed at 0.
        useNatural(size.size.width, size.followsWidth, graphics ? graphics->GetWidth() : 0);
        useNatural(size.size.height, size.followsHeight, graphics ? graphics->GetHeight() : 0);
        // Settled once, here: a widget that has no mouse handler at this point is added as one
        // that does not take the mouse.
        const bool takesMouse = wrapper->GetWidget().GetMouseHandler();
        const bool ok = ui_.AddSkinWidget(wrapper, attributes, takesMouse, size);
        // Registered whatever AddSkinWidget answered, which is why the result is kept and returned
        // only afterwards.
        ui_.GetModel().AddDisconnect(wrapper, 0);
        return ok;
    }

private:
    CSkinUIElementsHandler& ui_;
    Core::TOwnership<const ICustomWidgetFactory> factory_;
};

} // namespace

// The new parser refers to elements_, which also receives it. The result is true in every case.
bool CSkinUIFactory::RegisterCustomWidgetFactory(const char* element, ICustomWidgetFactory* factory,
                                                 bool owned) {
    elements_.AddCustomElement(element, std::make_unique<CCustomWidgetParser>(elements_, factory, owned));
    return true;
}

} // namespace Brisk::AppEngine
