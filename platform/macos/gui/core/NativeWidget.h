#pragma once

#include "core/Command.h"
#include "gui/core/WidgetBase.h"
#include "gui/graphics/Bitmap.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/ThreadInvoker.h"
#include "platform/macos/gui/core/TimerProvider.h"

#include <memory>
#include <optional>

namespace Brisk::GUI {

class CWidget;

namespace Private {

// The half of a widget that deals with its view: makes it, of a class made for the purpose, and hands what
// the system tells the view to the widget. Controls of the system derive from it. The view belongs to its
// parent.
//
// A handler may destroy the widget: whoever calls one looks at GetOwner again before going on.
class CNativeWidget : public std::enable_shared_from_this<CNativeWidget> {
public:
    // The system's class of the view, and the name of the class derived from it.
    explicit CNativeWidget(const char* viewClass = "NSView", const char* className = "CWidget")
        : viewClass_(viewClass), className_(className) {}
    CNativeWidget(const CNativeWidget&) = delete;
    CNativeWidget& operator=(const CNativeWidget&) = delete;
    virtual ~CNativeWidget() = default;

    // The half of a view, or null.
    static std::shared_ptr<CNativeWidget> Find(id view);

    void SetOwner(CWidgetBase& owner) { owner_ = &owner; }
    // The widget dies. Its view goes, without events.
    void ForgetOwner();
    // Null once the widget is gone.
    CWidgetBase* GetOwner() const { return owner_; }
    // Null before creation.
    id GetView() const;

    // False when there is no view afterwards: the parent is none, or the widget refused.
    bool Create(NativeHandle parent);
    void Destroy();
    // Takes over a view that somebody else made, by giving it another class, until Unlink.
    void Adopt(id view);
    void Unlink();

    // The whole view without a rectangle.
    void Invalidate(const Core::C2DRectangle* rectangle);
    // What the system's class of the view says.
    bool IsOpaqueByDefault() const;
    // See IWidget::SetPaintBufferMode.
    void SetPaintBufferMode(int mode);

    bool hasFocus = false;
    bool acceptsKeyView = false;
    bool postsRefresh = false;
    COSXTimerProvider timerProvider;
    COSXThreadInvoker threadInvoker;

protected:
    // What controls do differently.
    virtual void AddMethods(Class viewClass) const;
    virtual bool OnCreate();
    virtual void OnInput(CNativeMessage& message);
    virtual void OnDraw(CNativeMessage& message, const NSRect& rectangle);
    virtual void OnFrameChanged();
    virtual void OnMovedToWindow();
    // Before the view takes the focus.
    virtual void PrepareForFocus() {}
    // The view ends, for the widget at least.
    virtual void OnUnlink() {}

    virtual void SetHasFocus(bool focus);

private:
    // The methods of the view's class.
    struct CMethods;

    // The owner, if it makes its own view: adapters do not.
    CWidget* GetWidget() const;
    Class GetViewClass(const char* superclass, const char* name, bool adopted) const;
    void Bind();
    void StartTracking();
    void StopTracking();
    void UpdateTrackingArea();
    void Refresh();

    void OnFrame();
    void OnHidden();
    void OnEnabled(bool enabled);
    bool OnFocus(bool focus, CNativeMessage& message, const bool& answer);
    void OnDestroyed();
    void OnMouseButton(CNativeMessage& message);
    void OnModifiers(CNativeMessage& message);
    void OnTracking(id event);
    void OnMouseMoved(CNativeMessage& message);
    void OnMouseLeft();
    void NotifyInput(INativeEvent* event);

    const char* viewClass_;
    const char* className_;
    CWidgetBase* owner_ = nullptr;
    // Of an adopted view.
    Class formerClass_ = nullptr;
    bool shouldNotMove_ = false;
    std::optional<CActionTarget> frameObserver_;
    std::optional<CActionTarget> mouseObserver_;
    // One of the two, as the system has it.
    CRetained trackingArea_;
    long trackingTag_ = 0;
    Core::C2DSize lastSize_;
    Core::C2DPoint lastPosition_;
    CButtonStates buttons_;
    long modifierFlags_ = 0;
    bool refreshPending_ = false;
    Core::TCommand<CNativeWidget> refreshCommand_{this, &CNativeWidget::Refresh};
    int paintBufferMode_ = 1;
    std::unique_ptr<Graphics::CDIBBitmap> buffer_;
};

} // namespace Private

} // namespace Brisk::GUI
