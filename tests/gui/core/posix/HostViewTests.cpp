/*
 * Puts widgets into NSViews that the framework didn't make, and checks through Objective-C
 * messages that both sides follow each other. The fixture adds a plain view to the one CGui
 * offers; creating a widget inside gives that view a widget of its own, which reports size, place,
 * children and end. Other tests send mouse and key events built by hand, put classes made at run
 * time under or over the framework's, or fill the clipboard. CRetained keeps what a test makes
 * alive, and gui.Run handles what is still waiting.
 */
#include "core/system/Clipboard.h"
#include "gui/core/Native.h"
#include "gui/core/Tooltip.h"
#include "gui/core/Widget.h"
#include "gui/core/Window.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Events.h"
#include "platform/macos/gui/core/NativeWidget.h"
#include "platform/macos/gui/core/RuntimeClasses.h"
#include "platform/macos/gui/core/Text.h"
#include "tests/datamodel/EventLog.h"
#include "tests/gui/Geometry.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

#include <memory>

// Views, windows and messages that are not the framework's own.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;
using namespace Brisk::GUI::Private;
using DataModel::CEventLog;

// The parent holds the view too after addSubview, so it lives on until it has left the parent and
// the returned reference is gone.
CRetained MakeView(id parent, NSRect frame) {
    CRetained view = Make("NSView", "initWithFrame:", frame);
    Send(parent, "addSubview:", view.Get());
    return view;
}

class HostView : public testing::Test {
protected:
    CGui gui;
    // Declared after gui because it needs the host view from there; it is also released before gui
    // ends.
    CRetained view = MakeView(static_cast<id>(gui.GetHostView()), {10, 20, 100, 80});
};

TEST_F(HostView, GetsOneWidget) {
    CIsolationWidget widget;
    ASSERT_TRUE(widget.CreateInNativeParent(view.Get()));
    IWidget* const parent = widget.GetParent();
    ASSERT_NE(parent, nullptr);
    // Asking again must give the same object, not a second widget for the same view.
    EXPECT_EQ(widget.GetParent(), parent);
    EXPECT_EQ(parent->GetNativeHandle(), view.Get());
    EXPECT_EQ(parent->GetSize(), Core::C2DSize(100, 80));

    CEventLog log;
    log.Watch(parent->GetSizeChangedEvent(), 's');
    log.Watch(parent->GetHostPositionChangedEvent(), 'p');
    // Native frames count from the bottom. The top edge was at 20 + 80 = 100 and is now at 0 + 100
    // = 100, so seen from the top left only the size has changed.
    Send(view.Get(), "setFrame:", NSRect{10, 0, 100, 100});
    EXPECT_EQ(log.Take(), "s");
    // Now the size stays and only the place changes.
    Send(view.Get(), "setFrameOrigin:", NSPoint{0, 0});
    EXPECT_EQ(log.Take(), "p");

    const CRetained foreign = MakeView(view.Get(), {0, 0, 5, 5});
    // Listed twice, since the foreign view has no widget until somebody asks for it. The second
    // pass must find the one that the first pass got.
    std::vector<IWidget*> children[2];
    for (auto& found : children) {
        const std::unique_ptr<Containers::IIterator<IWidget>> child(parent->GetChildren());
        for (child->First(); !child->IsEnd(); child->Next())
            found.push_back(&child->GetCurrent());
    }
    EXPECT_EQ(children[0].size(), 2u);
    EXPECT_EQ(children[0], children[1]);
}

TEST_F(HostView, TellsOfTheMouse) {
    struct CWatcher {
        void OnInput(const IEvent&) { ++events; }

        int events = 0;
        Core::TArgCommand<CWatcher, const IEvent&> command{this, &CWatcher::OnInput};
    } watcher;
    IWidget& host = *GetOrCreateWidgetFor(view.Get());
    // Starts with the mouse elsewhere, so that the move onto the view counts as coming in.
    gui.MoveMouse(gui.GetParent(), {300, 200});
    host.GetInputEvent().Connect(watcher.command);
    gui.MoveMouse(host, {20, 20});
    gui.MoveMouse(gui.GetParent(), {300, 200});
    EXPECT_EQ(watcher.events, 2) << "it came and left";
    // The command ends with this test but the view's widget may outlive it, so it is disconnected
    // first.
    host.GetInputEvent().DisconnectAll(&watcher.command);
}

TEST_F(HostView, TakesWidgetsAlongWhenItEnds) {
    CIsolationWidget widget;
    ASSERT_TRUE(widget.CreateInNativeParent(view.Get()));
    CEventLog log;
    log.Watch(widget.GetDestroyedEvent(), 'w');
    // The view's own widget dies with it.
    int ends = 0;
    System::CCall onEnd([&] { ++ends; });
    widget.GetParent()->GetDeletedEvent().Connect(onEnd);
    // The parent's hold goes here and the test's own with the next line. Only then can the view
    // end, and Run lets the rest of that happen.
    Send(view.Get(), "removeFromSuperview");
    view = {};
    gui.Run();
    EXPECT_EQ(log.Take(), "w");
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(widget.IsCreated());
    // The widget object has survived its view and can be created elsewhere.
    EXPECT_TRUE(widget.Create(gui.GetParent()));
}

TEST_F(HostView, KeepsWhatItHoldsAtTheTop) {
    CIsolationWidget widget;
    widget.SetPosition({5, 6});
    widget.SetSize({10, 10});
    ASSERT_TRUE(widget.CreateInNativeParent(view.Get()));
    const CRetained foreign = MakeView(view.Get(), {0, 0, 5, 5});
    // The bottom of the view stays at 20 while its height grows from 80 to 130, so its top edge
    // rises by 50. The widget has to move up with that edge to keep (5, 6) from the top left,
    // while the foreign view keeps its native y of 0.
    SetNativeWidgetSize(view.Get(), {100, 130});
    EXPECT_EQ(widget.GetPosition(), Core::C2DPoint(5, 6));
    // The host places its own views.
    EXPECT_EQ(Send<NSRect>(foreign.Get(), "frame").y, 0);
    // And this one stays where it would by itself: at the bottom.
    EXPECT_EQ(GetNativeWidgetPosition(view.Get()), Core::C2DPoint(10, 150));
}

TEST_F(HostView, ShowsATooltip) {
    CIsolationWidget widget;
    widget.SetSize({50, 40});
    ASSERT_TRUE(widget.Create(gui.GetParent()));
    auto tooltip = std::make_unique<Widgets::CTooltip>(false);
    ASSERT_TRUE(tooltip->CreateOnParent(widget));
    tooltip->SetText("Help");
    // The mouse must come from outside, or the widget would see no entry that starts the tooltip.
    gui.MoveMouse(gui.GetParent(), {300, 200});
    gui.MoveMouse(widget, {20, 20});
    // Looks through the application's windows for a visible one of a fitting class. This asks the
    // system and not the tooltip, which could only tell what it believes.
    const auto isShown = [] {
        const id windows = Send<id>(GetApplication(), "windows");
        for (long i = 0; i < Send<long>(windows, "count"); ++i) {
            const id window = Send<id>(windows, "objectAtIndex:", i);
            const std::string kind = GetClassName(object_getClass(window));
            if (kind.find("TT") != std::string::npos && Send<bool>(window, "isVisible")) return true;
        }
        return false;
    };
    // A tooltip doesn't appear with the mouse move itself, so events are handled until it is there
    // or RunUntil gives up.
    EXPECT_TRUE(gui.RunUntil(isShown));
    tooltip.reset();
    // The widget outlives its tooltip, and a change of size must no longer reach it.
    widget.SetSize({60, 40});
}

TEST_F(HostView, ClosesAWindowForTheUser) {
    CFrameWindow window;
    window.SetSize({100, 100});
    ASSERT_TRUE(window.Create(nullptr));
    CEventLog log;
    log.Watch(window.GetClosedByUserEvent(), 'u');
    log.Watch(window.GetDestroyedEvent(), 'x');
    // Does what a click on the close button does. The user's wish is told before the window goes,
    // hence "ux".
    Send(static_cast<id>(window.GetNativeHandle()), "performClose:", nullptr);
    EXPECT_EQ(log.Take(), "ux");
    EXPECT_FALSE(window.IsCreated());
}

// As the system changes the class of an object that somebody observes.
TEST_F(HostView, CallsTheSystemBelowAnotherClass) {
    CIsolationWidget widget;
    ASSERT_TRUE(widget.CreateInNativeParent(view.Get()));
    const id object = static_cast<id>(widget.GetNativeHandle());
    const Class ownClass = object_getClass(object);
    // Static because the method below is a plain function that can't capture a local. It is set to
    // 0 apart from that, as a repeated run would find the old count.
    static int calls;
    calls = 0;
    struct CAbove {
        static void SetHidden(id self, SEL selector, BOOL hidden) {
            // A super call has to start at the class that owns the calling method. Started from
            // the object's class, it could come back to the same method for ever. The bound ends
            // such a loop, since a failed ASSERT returns before the next call.
            ASSERT_LT(++calls, 5);
            CallSuper(&SetHidden, self, selector, hidden);
        }
    };
    // The new class derives from the object's own one, so the framework's methods now run for an
    // object whose class isn't theirs.
    SetObjectClass(object, GetOrCreateClass("ObservedView", GetClassName(ownClass), [](Class aClass) {
                       AddMethod(aClass, "setHidden:", &CAbove::SetHidden);
                   }));
    Send(object, "setHidden:", true);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(widget.IsVisible());
    EXPECT_TRUE(Send<bool>(object, "isHidden"));
    // The object gets its class back before the widget destroys it.
    SetObjectClass(object, ownClass);
}

// Newer systems have areas that tell of all moves.
TEST_F(HostView, FollowsTheMouseInATrackingArea) {
    static id area;
    // These replace NSView's methods and don't pass the area on, so the system never uses it. The
    // test plays the system and sends the area's owner its events.
    struct CTracked {
        static void Add(id, SEL, id newArea) { area = newArea; }
        static void Remove(id, SEL, id oldArea) {
            EXPECT_EQ(oldArea, area);
            area = nullptr;
        }
    };
    GetOrCreateClass("TrackedView", "NSView", [](Class aClass) {
        AddMethod(aClass, "addTrackingArea:", &CTracked::Add);
        AddMethod(aClass, "removeTrackingArea:", &CTracked::Remove);
    });
    struct CTrackedWidget : CWidget {
        // Names the native class to create, which must be registered by then; that is why
        // GetOrCreateClass comes first.
        CTrackedWidget() : CWidget(std::make_shared<CNativeWidget>("TrackedView")) {}
        bool Create(IWidget& parent) override { return half_->Create(parent.GetNativeHandle()); }
    } widget;
    widget.SetSize({50, 40});
    ASSERT_TRUE(widget.Create(gui.GetParent()));
    const id object = static_cast<id>(widget.GetNativeHandle());
    ASSERT_NE(area, nullptr);
    const id owner = Send<id>(area, "owner");
    // Mouse events carry window coordinates, and a null view stands for the window in this
    // conversion. The point is (20, 20) inside the widget.
    const auto inWindow = Send<NSPoint>(object, "convertPoint:toView:", NSPoint{20, 20}, nullptr);
    const auto move = [&](double x) {
        Send(owner, "mouseMoved:",
             SendClass("NSEvent",
                       "mouseEventWithType:location:modifierFlags:timestamp:windowNumber:context:eventNumber:"
                       "clickCount:pressure:",
                       EEventType::MouseMoved, NSPoint{inWindow.x + x, inWindow.y}, 0, 0.0, 0, nullptr, 0, 0,
                       0.0));
    };
    move(0);
    EXPECT_TRUE(widget.IsMouseOver());
    Send(owner, "mouseExited:",
         SendClass("NSEvent",
                   "enterExitEventWithType:location:modifierFlags:timestamp:windowNumber:context:eventNumber:"
                   "trackingNumber:userData:",
                   EEventType::MouseExited, inWindow, 0, 0.0, 0, nullptr, 0, 0, nullptr));
    EXPECT_FALSE(widget.IsMouseOver());
    // Something else lies under the mouse.
    move(0);
    // The widget is 50 wide, so 20 + 200 = 220 lies outside. The owner still gets the move and
    // must take it as the mouse leaving.
    move(200);
    EXPECT_FALSE(widget.IsMouseOver());
    widget.Destroy();
    // Destroy must take back the very area that was added; Remove compares the two and then clears
    // the variable.
    EXPECT_EQ(area, nullptr);
}

TEST_F(HostView, TranslatesKeys) {
    using Key = std::pair<EKeyCode, int32_t>;
    // Builds a key event whose key code is 0 each time, so the result depends on the type, the
    // characters and the flags alone. The character is asked for only on a key press; other events
    // get -1.
    const auto translate = [](EEventType type, const char* character, long flags) {
        const CRetained text = MakeNSString(character);
        const id event = SendClass("NSEvent",
                                   "keyEventWithType:location:modifierFlags:timestamp:windowNumber:context:"
                                   "characters:charactersIgnoringModifiers:isARepeat:keyCode:",
                                   type, NSPoint{}, flags, 0.0, 0, nullptr, text.Get(), text.Get(), false, 0);
        CNativeMessage message(nullptr, event, nullptr);
        const bool isKey = type == EEventType::KeyDown;
        return Key(TranslateKeyCode(event), isKey ? COSXKeyEvent(message).GetCharacter() : -1);
    };
    constexpr EEventType down = EEventType::KeyDown, flags = EEventType::FlagsChanged;
    // The letter is 0xE9, or 233, which as a signed char is 233 - 256 = -23.
    EXPECT_EQ(translate(down, "é", 0), Key(EKeyCode::Character, -23));
    EXPECT_EQ(translate(down, "", 0), Key(EKeyCode::Other, -1));
    EXPECT_EQ(translate(down, "\x7f", 0).first, EKeyCode::Backspace);
    EXPECT_EQ(translate(down, "\uF728", FunctionKeyFlag).first, EKeyCode::Delete);
    EXPECT_EQ(translate(down, "\uF708", 0).first, EKeyCode::Character);
    EXPECT_EQ(translate(down, "\uF746", 0).first, EKeyCode::Other);
    // With both flags set, option goes before shift. Command alone has no code of its own here and
    // gives Other.
    EXPECT_EQ(translate(flags, "", OptionFlag | ShiftFlag).first, EKeyCode::Alt);
    EXPECT_EQ(translate(flags, "", ShiftFlag).first, EKeyCode::Shift);
    EXPECT_EQ(translate(flags, "", CommandFlag).first, EKeyCode::Other);
}

TEST(SystemClipboard, KeepsEveryFormat) {
    CGui gui;
    System::IClipboard& clipboard = *System::CClipboard::GetSystemClipboard();
    const auto getFormats = [&] {
        std::string formats;
        const std::unique_ptr<Containers::IConstValueIterator<const char*>> format(
            clipboard.CreateFormatsIterator());
        for (format->First(); !format->IsEnd(); format->Next())
            formats += format->GetCurrent() + std::string(";");
        return formats;
    };
    ASSERT_TRUE(clipboard.Clear());
    EXPECT_EQ(getFormats(), "");
    // The length counts, not the zero in the middle.
    EXPECT_TRUE(clipboard.SetData("a\0b", 3, "first"));
    // Empty data is still an entry, and its format is listed.
    EXPECT_TRUE(clipboard.SetData("", 0, "second"));
    // Replaces the first entry and keeps its place in the list. Only 2 of the 3 letters are taken.
    EXPECT_TRUE(clipboard.SetData("xyz", 2, "first"));
    EXPECT_EQ(getFormats(), "first;second;");
    // The buffer must keep its content by itself: it is read after Clear has emptied the
    // clipboard.
    const std::unique_ptr<Core::IConstBuffer> data(clipboard.GetData("first"));
    ASSERT_NE(data, nullptr);
    EXPECT_TRUE(clipboard.Clear());
    EXPECT_EQ(std::string(static_cast<const char*>(data->GetData()), data->GetSize()), "xy");
    EXPECT_FALSE(clipboard.HasFormat("first"));
    EXPECT_EQ(clipboard.GetData("first"), nullptr);
    EXPECT_FALSE(clipboard.SetData("x", 1, nullptr));
}

} // namespace
