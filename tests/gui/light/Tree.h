/*
 * Supplies light widgets that record what reaches them, a host that needs no view, and plain
 * events to feed them with. A CTestWidget draws through its CTile and sends its mouse, key and
 * focus calls through Tell, which appends two letters to a string shared by the tree and then runs
 * the handler. SendMouse goes the other way and turns such a letter into a call on a mouse target.
 * CTestHost keeps the invalidated rectangles and a focus flag for a test to read. The string is
 * held by reference, so it must outlive the widgets.
 */
#pragma once

#include "gui/graphics/DrawSurface.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/light/LightWidgets.h"
#include "tests/gui/graphics/Picture.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>

// A tree of light widgets that tell what happens to them, in a host without a view.
namespace Brisk::GUI {

// Fills what it is asked to draw, and is hit where it is.
class CTile : public Graphics::C2DGraphicsBase {
public:
    CTile(char letter, Core::C2DSize size) : letter_(letter) { SetSize(size); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override {
        ++draws;
        surface.SetFillColor(Graphics::GetPaint(letter_));
        surface.FillRect(GetDrawArea(region));
    }
    bool HitTest(Core::C2DPoint point) const override { return GetArea().Contains(point); }
    bool IsTransparent() const override { return transparent; }
    void SetLetter(char letter) { SetAndInvalidate(letter_, letter); }

    int draws = 0;
    bool transparent = false;

private:
    char letter_;
};

// Writes "<name><event>" for each input event: E enter, M move, H hover, L leave, G drag, W wheel, D down, U
// up, C click, B double click, the right button in small letters, + and - for the focus, K and k for keys.
class CTestWidget : public CLightWidget, protected CMouseTarget, protected CKeyboardTarget {
public:
    // The qualified calls take the targets that CLightWidget itself has. An unqualified call would
    // mean the overrides below, which return this object, and each base would be given itself.
    CTestWidget(char name, Core::C2DRectangle area, std::string& log)
        : CMouseTarget(CLightWidget::GetMouseTarget()),
          CKeyboardTarget(CLightWidget::GetKeyboardTarget()),
          name(name),
          tile(name, area.size),
          log_(log) {
        // Connecting waits for the body of the constructor, when tile is built, because
        // GetGraphics returns a reference to it.
        SetPosition(area.origin);
        ConnectGraphics();
    }
    // Has to happen here: tile is destroyed after this body but before the destructor of
    // CLightWidget runs.
    ~CTestWidget() override { DisconnectGraphics(); }

    using CLightWidget::GetGraphics;
    Graphics::I2DGraphics& GetGraphics() override { return tile; }
    // CMouseTarget is a protected base, so code outside cannot convert the widget to it and gets
    // the target through this call.
    IMouseTarget& GetMouseTarget() override { return *this; }
    IKeyboardTarget& GetKeyboardTarget() override { return *this; }

    const char name;
    CTile tile;
    // Runs with each event, after it was written. May destroy the widget.
    std::function<void(char)> handler;
    Core::C2DPoint lastPoint;

private:
    // Writes before it runs the handler, so the event is in the log even if the handler destroys
    // the widget. Widget 'r' with event 'D' adds "rD".
    void Tell(char event) {
        log_ += name;
        log_ += event;
        // Runs a copy, because a handler that destroys the widget destroys the member too. Nothing
        // of this object may be touched once run has returned.
        if (const auto run = handler) run(event);
    }
    // Stores the point first: the handler can read it, and afterwards the widget may be gone.
    void Tell(char event, const IMouseEvent& mouse) {
        lastPoint = mouse.GetPosition();
        Tell(event);
    }

    void OnLeftButtonDown(const IMouseEvent& event) override { Tell('D', event); }
    void OnLeftButtonUp(const IMouseEvent& event) override { Tell('U', event); }
    void OnLeftClick(const IMouseEvent& event) override { Tell('C', event); }
    void OnLeftDoubleClick(const IMouseEvent& event) override { Tell('B', event); }
    void OnRightButtonDown(const IMouseEvent& event) override { Tell('d', event); }
    void OnRightButtonUp(const IMouseEvent& event) override { Tell('u', event); }
    void OnRightClick(const IMouseEvent& event) override { Tell('c', event); }
    void OnRightDoubleClick(const IMouseEvent& event) override { Tell('b', event); }
    void OnMouseEnter(const IMouseEvent& event) override { Tell('E', event); }
    void OnMouseMove(const IMouseEvent& event) override { Tell('M', event); }
    void OnMouseHover(const IMouseEvent& event) override { Tell('H', event); }
    // A leave event brings no mouse position, so lastPoint keeps that of the event before. The
    // same goes for the wheel.
    void OnMouseLeave(const IEvent&) override { Tell('L'); }
    void OnMouseDrag(const IMouseEvent& event) override { Tell('G', event); }
    void OnMouseWheel(const IMouseWheelEvent&) override { Tell('W'); }
    void OnKeyDown(const IKeyEvent&) override { Tell('K'); }
    void OnKeyUp(const IKeyEvent&) override { Tell('k'); }
    // Accepts every key and writes nothing itself, so the question leaves no trace in the log.
    bool WantsKey(const IKeyEvent&) override { return true; }
    void OnFocusGained(const IEvent&) override { Tell('+'); }
    void OnFocusLost(const IEvent&) override { Tell('-'); }

    std::string& log_;
};

// Behaves as if it had a view that the system shows and gives the focus to.
class CTestHost : public CLightWidgetAdapter {
public:
    using CLightWidgetAdapter::CLightWidgetAdapter;

    bool IsShown() const override { return shown; }
    void Invalidate(const Core::C2DRectangle& rectangle) override { invalidated.push_back(rectangle); }
    // Returns early if nothing changes, so a repeated call sends no second event. The flag is
    // written only after the target was told, which means that HasFocus still gives the old state
    // while the event is handled.
    void SetFocus(bool focus) override {
        // Outlives the host, as the system's half does.
        const std::shared_ptr<bool> state = focus_;
        if (*state == focus) return;
        if (focus)
            GetKeyboardTarget().OnFocusGained(Private::CDummyEvent());
        else
            GetKeyboardTarget().OnFocusLost(Private::CDummyEvent());
        *state = focus;
    }
    bool HasFocus() const override { return *focus_; }

    bool shown = true;
    std::vector<Core::C2DRectangle> invalidated;

private:
    const std::shared_ptr<bool> focus_ = std::make_shared<bool>(false);
};

// A mouse event without a native one behind it. One flag answers for all buttons, so with
// buttonDown set both the left and the right one count as held, and no modifier is ever down.
struct CTestMouseEvent : IMouseEvent {
    explicit CTestMouseEvent(Core::C2DPoint position, bool buttonDown = false)
        : position(position), buttonDown(buttonDown) {}
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    Core::C2DPoint GetPosition() const override { return position; }
    bool IsModifierDown(EModifier) const override { return false; }
    bool IsButtonDown(EMouseButton) const override { return buttonDown; }
    bool IsAnyButtonDown() const override { return buttonDown; }

    Core::C2DPoint position;
    bool buttonDown;
};

// Turns the wheel by a fixed delta of 1, with no modifiers.
struct CTestWheelEvent : IMouseWheelEvent {
    INativeEvent* GetNativeEvent() const override { return nullptr; }
    int32_t GetDelta() const override { return 1; }
    bool IsModifierDown(EModifier) const override { return false; }
};

// Sends the event of a letter, as above.
inline void SendMouse(IMouseTarget& target, char letter, Core::C2DPoint point, bool buttonDown = false) {
    using CHandler = void (IMouseTarget::*)(const IMouseEvent&);
    // Only handlers that take an IMouseEvent fit into this table. Leave and wheel have other
    // parameter types and are sent after the loop.
    static constexpr std::pair<char, CHandler> Handlers[] = {
        {'D', &IMouseTarget::OnLeftButtonDown},  {'U', &IMouseTarget::OnLeftButtonUp},
        {'C', &IMouseTarget::OnLeftClick},       {'B', &IMouseTarget::OnLeftDoubleClick},
        {'d', &IMouseTarget::OnRightButtonDown}, {'u', &IMouseTarget::OnRightButtonUp},
        {'c', &IMouseTarget::OnRightClick},      {'b', &IMouseTarget::OnRightDoubleClick},
        {'E', &IMouseTarget::OnMouseEnter},      {'M', &IMouseTarget::OnMouseMove},
        {'H', &IMouseTarget::OnMouseHover},      {'G', &IMouseTarget::OnMouseDrag}};
    const CTestMouseEvent event(point, buttonDown);
    // The letters differ, so at most one call is made, and the target is not used after it. This
    // lets a handler destroy the target. A letter without an entry, such as 'K', sends nothing.
    for (const auto& [name, handler] : Handlers)
        if (name == letter) (target.*handler)(event);
    if (letter == 'L') target.OnMouseLeave(event);
    if (letter == 'W') target.OnMouseWheel(CTestWheelEvent());
}

} // namespace Brisk::GUI
