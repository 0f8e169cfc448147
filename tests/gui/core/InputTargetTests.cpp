/*
 * Checks that mouse and keyboard events travel unchanged along a chain of targets. Tables list the
 * operations, and TestChain() sends each one through a forwarding target with a recorder behind
 * it, through one with nothing behind it, and through the native end of the chain. The recorder
 * notes the name of the call, and the window procedure notes the native event it was given.
 */
#include "gui/core/InputTargets.h"

#include <gtest/gtest.h>
#include <string>

namespace {

using namespace Brisk::GUI;
using Brisk::Core::C2DPoint;

// One object stands for all kinds of events, with fixed answers that a test can recognise.
struct Event : IMouseEvent, IMouseWheelEvent, IKeyEvent {
    struct Native : INativeEvent {};

    INativeEvent* GetNativeEvent() const override { return &native; }
    C2DPoint GetPosition() const override { return {30, 40}; }
    bool IsModifierDown(EModifier modifier) const override { return modifier == EModifier::Shift; }
    bool IsButtonDown(EMouseButton button) const override { return button == EMouseButton::Right; }
    bool IsAnyButtonDown() const override { return true; }
    int32_t GetDelta() const override { return 1; }
    EKeyCode GetKeyCode() const override { return EKeyCode::Tab; }
    int32_t GetCharacter() const override { return -1; }
    int32_t GetRepeatCount() const override { return 1; }

    // Mutable, because a const operation hands out a pointer that is not const. Tests compare its
    // address, so the event must not be copied on the way.
    mutable Native native;
};

// Writes down which of its operations was called.
struct Recorder : IMouseTarget, IKeyboardTarget {
    void OnLeftButtonDown(const IMouseEvent&) override { last = "LeftButtonDown"; }
    void OnLeftButtonUp(const IMouseEvent&) override { last = "LeftButtonUp"; }
    void OnLeftClick(const IMouseEvent&) override { last = "LeftClick"; }
    void OnLeftDoubleClick(const IMouseEvent&) override { last = "LeftDoubleClick"; }
    void OnRightButtonDown(const IMouseEvent&) override { last = "RightButtonDown"; }
    void OnRightButtonUp(const IMouseEvent&) override { last = "RightButtonUp"; }
    void OnRightClick(const IMouseEvent&) override { last = "RightClick"; }
    void OnRightDoubleClick(const IMouseEvent&) override { last = "RightDoubleClick"; }
    void OnMouseEnter(const IMouseEvent&) override { last = "MouseEnter"; }
    void OnMouseMove(const IMouseEvent&) override { last = "MouseMove"; }
    void OnMouseHover(const IMouseEvent&) override { last = "MouseHover"; }
    void OnMouseLeave(const IEvent&) override { last = "MouseLeave"; }
    void OnMouseDrag(const IMouseEvent&) override { last = "MouseDrag"; }
    void OnMouseWheel(const IMouseWheelEvent&) override { last = "MouseWheel"; }
    void OnKeyDown(const IKeyEvent&) override { last = "KeyDown"; }
    void OnKeyUp(const IKeyEvent&) override { last = "KeyUp"; }
    void OnHotKey(const IKeyEvent&) override { last = "HotKey"; }
    // Answers true, while an empty chain answers false, so the tests can see whose answer came
    // back.
    bool WantsKey(const IKeyEvent&) override {
        last = "WantsKey";
        return true;
    }
    void OnFocusGained(const IEvent&) override { last = "FocusGained"; }
    void OnFocusLost(const IEvent&) override { last = "FocusLost"; }

    std::string last;
};

struct WindowProc : IWindowProc {
    void ProcessDefault(INativeEvent* event) override { last = event; }
    // Stays null as long as no event was given back to the system.
    INativeEvent* last = nullptr;
};

template <class Target>
struct Operation {
    const char* name;
    // A plain function pointer is enough, as the lambdas in the tables capture nothing.
    void (*call)(Target&, const Event&);
    // Whether the end of the chain gives the event back to the system.
    bool givenBack;
};

// Makes the label and the call from one word: LeftClick gives the text "LeftClick" and a call of
// OnLeftClick(). The recorder has to use the same text, since TestChain() compares the two.
#define OPERATION(Target, name, givenBack)                                                                   \
    {                                                                                                        \
#name, [](Target & target, const Event& event) { target.On##name(event); }, givenBack                \
    }

// Four of these are not given back at the end of the chain: RightClick, MouseEnter, MouseMove and
// MouseLeave.
const Operation<IMouseTarget> mouseOperations[] = {
    OPERATION(IMouseTarget, LeftButtonDown, true),  OPERATION(IMouseTarget, LeftButtonUp, true),
    OPERATION(IMouseTarget, LeftClick, true),       OPERATION(IMouseTarget, LeftDoubleClick, true),
    OPERATION(IMouseTarget, RightButtonDown, true), OPERATION(IMouseTarget, RightButtonUp, true),
    OPERATION(IMouseTarget, RightClick, false),     OPERATION(IMouseTarget, RightDoubleClick, true),
    OPERATION(IMouseTarget, MouseEnter, false),     OPERATION(IMouseTarget, MouseMove, false),
    OPERATION(IMouseTarget, MouseHover, true),      OPERATION(IMouseTarget, MouseLeave, false),
    OPERATION(IMouseTarget, MouseDrag, true),       OPERATION(IMouseTarget, MouseWheel, true),
};

// WantsKey is written out because its name has no On in front. It only asks a question, so nothing
// goes back to the system.
const Operation<IKeyboardTarget> keyboardOperations[] = {
    OPERATION(IKeyboardTarget, KeyDown, true),
    OPERATION(IKeyboardTarget, KeyUp, true),
    OPERATION(IKeyboardTarget, HotKey, true),
    OPERATION(IKeyboardTarget, FocusGained, true),
    OPERATION(IKeyboardTarget, FocusLost, true),
    {"WantsKey", [](IKeyboardTarget& target, const Event& event) { target.WantsKey(event); }, false},
};

// The first two types are named by the caller, while the target and the length follow from the
// table.
template <class Forwarding, class Native, class Target, size_t Count>
void TestChain(const Operation<Target> (&operations)[Count]) {
    const Event event;
    for (const auto& operation : operations) {
        SCOPED_TRACE(operation.name);
        // New for each operation, so that a name left by the one before cannot pass for a call.
        Recorder recorder;
        Forwarding forwarding(recorder);
        operation.call(forwarding, event);
        EXPECT_EQ(recorder.last, operation.name);

        // With no target behind it, a call has nothing to reach and must simply return.
        Forwarding last;
        operation.call(last, event);

        WindowProc system;
        Native native(system);
        operation.call(native, event);
        // Compares addresses: the system must get the very event that came in, or none at all.
        EXPECT_EQ(system.last, operation.givenBack ? &event.native : nullptr);
    }
}

TEST(InputTargets, PassEventsAlongTheChain) {
    TestChain<CMouseTarget, CNativeMouseTarget>(mouseOperations);
    TestChain<CKeyboardTarget, CNativeKeyboardTarget>(keyboardOperations);
}

TEST(InputTargets, NobodyWantsTheKeysOfAnEmptyChain) {
    const Event event;
    WindowProc system;
    CNativeKeyboardTarget native(system);
    EXPECT_FALSE(CKeyboardTarget().WantsKey(event));
    // The native end of the chain does not want keys either, and its answer comes through the
    // target in front of it.
    EXPECT_FALSE(CKeyboardTarget(native).WantsKey(event));
    Recorder recorder;
    EXPECT_TRUE(CKeyboardTarget(recorder).WantsKey(event));
}

TEST(TranslatedMouseEvent, MovesThePositionOnly) {
    const Event event;
    const Private::CTranslatedMouseEvent translated(event, {-10, -50});
    // 30 - 10 = 20 and 40 - 50 = -10: a position may become negative. The checks below show that
    // everything else comes from the original event.
    EXPECT_EQ(translated.GetPosition(), C2DPoint(20, -10));
    EXPECT_EQ(translated.GetNativeEvent(), &event.native);
    EXPECT_TRUE(translated.IsModifierDown(EModifier::Shift));
    EXPECT_FALSE(translated.IsModifierDown(EModifier::Alt));
    EXPECT_TRUE(translated.IsButtonDown(EMouseButton::Right));
    EXPECT_FALSE(translated.IsButtonDown(EMouseButton::Left));
}

} // namespace
