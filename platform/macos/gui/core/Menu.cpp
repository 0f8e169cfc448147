/*
 * Wraps a system menu and shows it as a context menu over a view. Track runs the menu's modal loop
 * through a pop-up button cell; a choice made meanwhile, here or in a sub-menu, is only noted in a
 * tracking record and told to the owner after the loop has ended. The record is shared between the
 * menus, so one at a time can be shown, and EndNativeMenuOver can find and end it from outside.
 */
#include "gui/core/Menu.h"

#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/Geometry.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"
#include "platform/macos/gui/core/TimerProvider.h"
#include "platform/macos/gui/core/Views.h"

namespace Brisk::GUI::Private {
namespace {

class CNativeMenu : public INativeMenu, public std::enable_shared_from_this<CNativeMenu> {
public:
    CNativeMenu(CMenuBase& owner, const char* title)
        : owner_(&owner),
          menu_(Make("NSMenu", "initWithTitle:", MakeNSString(title).Get())),
          target_([this](id item) { OnChosen(item); }) {
        // With automatic enabling the system would decide by itself which items are enabled, and
        // undo what EnableItem sets.
        Send(menu_.Get(), "setAutoenablesItems:", false);
    }

    NativeHandle GetHandle() const override { return menu_.Get(); }

    int AddItem(const char* title, const char* shortcut, Core::ICommand*) override {
        const CAutoreleasePool pool;
        const id item =
            Send<id>(menu_.Get(), "addItemWithTitle:action:keyEquivalent:", MakeNSString(title).Get(),
                     CActionTarget::GetSelector(), MakeNSString(shortcut).Get());
        Send(item, "setTarget:", target_.Get());
        return GetLastIndex();
    }

    int AddSeparator() override {
        const CAutoreleasePool pool;
        Send(menu_.Get(), "addItem:", SendClass("NSMenuItem", "separatorItem"));
        return GetLastIndex();
    }

    int AddSubMenu(const char* title, NativeHandle menu) override {
        const CAutoreleasePool pool;
        // The action is empty, because the item only opens its sub-menu and has nothing to tell
        // the target.
        const id item =
            Send<id>(menu_.Get(), "addItemWithTitle:action:keyEquivalent:", MakeNSString(title).Get(), SEL(),
                     MakeNSString("").Get());
        Send(menu_.Get(), "setSubmenu:forItem:", static_cast<id>(menu), item);
        return GetLastIndex();
    }

    // Also ends a menu that is shown.
    void RemoveAllItems() override {
        const CAutoreleasePool pool;
        // Goes from the end, so that the indexes still to be removed stay valid.
        for (int i = GetLastIndex(); i >= 0; --i)
            Send(menu_.Get(), "removeItemAtIndex:", i);
        if (shown && &shown->menu == this) EndTracking();
    }

    void CheckItem(int index, bool checked) override { Send(GetItem(index), "setState:", checked); }
    void EnableItem(int index, bool enabled) override { Send(GetItem(index), "setEnabled:", enabled); }

    // Blocks until the menu has gone. The result is -1 when nothing was chosen, when the menu
    // could not be shown, or when the owner of the chosen menu has gone. The index counts within
    // the menu that holds the item, which may be a sub-menu.
    int Track(NativeHandle widget, Core::C2DPoint screenPoint) override {
        const id view = AsView(widget);
        // The system cannot show a menu while it tracks another one.
        if (!view || GetLastIndex() < 0 || shown) return -1;
        const CAutoreleasePool pool;
        // Handlers that run inside the loop may remove the view, which is still needed until
        // tracking returns.
        const CRetained aliveView = CRetained::Share(view);
        CTracking tracking{*this, view};
        shown = &tracking;
        const NSRect frame = CSpace::Of(view).ToNative(
            Core::C2DRectangle(NativeScreenToWidget(widget, screenPoint), {10, 10}));
        const CRetained cell =
            Make("NSPopUpButtonCell", "initTextCell:pullsDown:", MakeNSString("").Get(), false);
        // Otherwise the cell would move the check mark to the chosen item, over what CheckItem has
        // set.
        Send(cell.Get(), "setAltersStateOfSelectedItem:", false);
        Send(cell.Get(), "setAutoenablesItems:", false);
        Send(cell.Get(), "setMenu:", menu_.Get());
        Send(cell.Get(), "selectItemAtIndex:", 0);
        // What opened the menu may have been a key, which the system cannot track.
        const id click =
            SendClass("NSEvent",
                      "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:"
                      "eventNumber:clickCount:pressure:",
                      EEventType::LeftMouseDown,
                      Send<NSPoint>(view, "convertPoint:toView:", NSPoint{frame.x, frame.y}, nullptr), 0,
                      Send<double>(Send<id>(GetApplication(), "currentEvent"), "timestamp"),
                      Send<long>(Send<id>(view, "window"), "windowNumber"), nullptr, 0, 1, 1.0);
        Send(cell.Get(), "trackMouse:inRect:ofView:untilMouseUp:", click, frame, view, true);
        // Where tracking can only be ended by force, the menu's window would stay, and outlive it.
        if (Send<bool>(menu_.Get(), "respondsToSelector:", sel_registerName("close")))
            Send(menu_.Get(), "close");
        // EndTracking may have started this timer. With the loop over, no further release of the
        // mouse may be posted.
        timers_.StopTimer(&mouseReleaser_, false);
        // Cleared before the owner is told, so that its handler can show another menu, and because
        // the record ends with this call.
        shown = nullptr;
        // The chosen menu may have been destroyed inside the loop. If it still lives, the lock
        // keeps it until its owner has been told.
        const auto menu = tracking.chosenMenu.lock();
        return menu && menu->Tell(tracking.chosenIndex) ? tracking.chosenIndex : -1;
    }

    // After this Tell finds no owner and answers false, so a choice still under way is dropped.
    void Detach() override { owner_ = nullptr; }

    static void EndOver(id view) {
        if (view && shown && shown->view == view) shown->menu.EndTracking();
    }

private:
    void EndTracking() {
        constexpr char cancelSelector[] = "cancelTracking";
        if (Send<bool>(menu_.Get(), "respondsToSelector:", sel_registerName(cancelSelector)))
            return Send(menu_.Get(), cancelSelector);
        // Other systems wait until the mouse is released, and take the first time for the click that opened
        // the menu.
        timers_.SetRunLoop(SendClass("NSRunLoop", "currentRunLoop"));
        // Goes on every 10 ms until Track stops it, so that a second release follows the one that
        // is taken for the opening click.
        timers_.StartTimer(10, &mouseReleaser_);
    }

    void ReleaseMouse() {
        const id event = SendClass("NSEvent",
                                   "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:"
                                   "eventNumber:clickCount:pressure:",
                                   EEventType::LeftMouseUp, NSPoint{}, 0, 0.0, 0, nullptr, 0, 1, 0.0);
        Send(GetApplication(), "postEvent:atStart:", event, false);
    }

    // An empty menu gives -1, which Track and RemoveAllItems rely on.
    int GetLastIndex() const { return Send<int>(menu_.Get(), "numberOfItems") - 1; }
    // Null for an index outside the menu, for which itemAtIndex: would raise an exception.
    id GetItem(int index) const {
        return index >= 0 && index <= GetLastIndex() ? Send<id>(menu_.Get(), "itemAtIndex:", index) : nullptr;
    }

    // The menu that is shown, and what the user chose in it or in a sub-menu, which is told when it has gone.
    struct CTracking {
        CNativeMenu& menu;
        const id view;
        std::weak_ptr<CNativeMenu> chosenMenu{};
        int chosenIndex = -1;
    };
    // Points into the running call of Track, and is null at other times.
    static inline CTracking* shown = nullptr;

    void OnChosen(id item) {
        const int index = Send<int>(menu_.Get(), "indexOfItem:", item);
        // Without a running Track nobody would tell the owner later, so it is told at once.
        if (!shown) {
            Tell(index);
            return;
        }
        shown->chosenMenu = weak_from_this();
        shown->chosenIndex = index;
    }

    // False when the menu is gone.
    bool Tell(int index) {
        // Read once, since the handler may detach the owner: the answer says whether there was
        // someone to tell.
        CMenuBase* const owner = owner_;
        if (owner) owner->OnItemSelected(index);
        return owner;
    }

    CMenuBase* owner_;
    CRetained menu_;
    CActionTarget target_;
    // Declared before the timers and so destroyed after them, because they may still hold its
    // address.
    Core::TCommand<CNativeMenu> mouseReleaser_{this, &CNativeMenu::ReleaseMouse};
    COSXTimerProvider timers_;
};

} // namespace

std::shared_ptr<INativeMenu> CreateNativeMenu(CMenuBase& menu, const char* title, bool) {
    // Has to be held by a shared pointer, or weak_from_this in OnChosen would give nothing.
    return std::make_shared<CNativeMenu>(menu, title);
}

void EndNativeMenuOver(NativeHandle widget) { CNativeMenu::EndOver(static_cast<id>(widget)); }

} // namespace Brisk::GUI::Private
