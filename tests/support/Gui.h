#pragma once

#include "core/Geometry.h"
#include "gui/core/Events.h"
#include "gui/core/Object.h"
#include "gui/graphics/RGBColor.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// What a test of the interface needs: a screen that nobody sees, an application like that of a host with one
// window in it, and a user.
//
//     CGui gui;
//     Widgets::CButton button;
//     ASSERT_TRUE(button.Create(gui.GetParent()));
//     gui.Click(button, {5, 5});
//
// Everything happens at once: an event has been processed, and what it invalidated is drawn, when the call
// returns. Widgets die before their CGui. Positions are in the coordinates of the widget.
class CGui {
public:
    using Point = Brisk::Core::C2DPoint;
    using Button = Brisk::GUI::EMouseButton;
    using Modifiers = std::vector<Brisk::GUI::EModifier>;

    explicit CGui(Brisk::Core::C2DSize size = {400, 300});
    CGui(const CGui&) = delete;
    CGui& operator=(const CGui&) = delete;
    ~CGui();

    // What a host gives an editor as its parent.
    Brisk::GUI::NativeHandle GetHostView() const;
    // A plain widget that fills the host's view.
    Brisk::GUI::IWidget& GetParent() const;

    // Lets the application do what is waiting: events, posted commands, timers that are due, drawing.
    void Run();
    // The same until something has happened. False when it does not happen within some seconds.
    bool RunUntil(const std::function<bool()>& condition);

    void MoveMouse(Brisk::GUI::IWidget& widget, Point point, const Modifiers& modifiers = {});
    // With a count of 2 a double click.
    void Click(Brisk::GUI::IWidget& widget, Point point, Button button = Button::Left, int count = 1,
               const Modifiers& modifiers = {});
    void Press(Brisk::GUI::IWidget& widget, Point point, Button button = Button::Left,
               const Modifiers& modifiers = {});
    // To a point, with the button held.
    void Drag(Brisk::GUI::IWidget& widget, Point point, Button button = Button::Left,
              const Modifiers& modifiers = {});
    void Release(Brisk::GUI::IWidget& widget, Point point, Button button = Button::Left,
                 const Modifiers& modifiers = {});
    // Notches, positive away from the user.
    void Wheel(Brisk::GUI::IWidget& widget, Point point, int notches, const Modifiers& modifiers = {});

    // To what has the focus in the active window. Every character is pressed and released.
    void Type(const std::string& text, const Modifiers& modifiers = {});
    void PressKey(Brisk::GUI::EKeyCode key, const Modifiers& modifiers = {});
    // The whole path of a file, in the file dialog that is open.
    void TypePath(const std::string& path);
    // The name of a file in the folder that the dialog was told to show. Not every system keeps to that.
    void TypeFileName(const std::string& folder, const std::string& name);

    // What the user does when the next popup menu or drop-down list opens, which keeps its caller waiting:
    // choose an item, or dismiss it with -1. An item of a sub-menu comes after the one that opens that.
    void ChooseFromMenu(int index) { ChooseFromMenu(std::vector<int>{index}); }
    void ChooseFromMenu(const std::vector<int>& path);
    // What the user does in the next dialog, which keeps its caller waiting until it is closed.
    void WhenDialogOpens(std::function<void()> action);
    // The framework's window that has the keyboard, or null.
    Brisk::GUI::IWindow* GetActiveWindow() const;

    // What the widget shows on the screen.
    Brisk::Graphics::CRGBColor GetPixel(Brisk::GUI::IWidget& widget, Point point);
    // A PNG file, to look at.
    bool SavePicture(Brisk::GUI::IWidget& widget, const std::string& path);

private:
    struct Native;
    std::unique_ptr<Native> native_;
};
