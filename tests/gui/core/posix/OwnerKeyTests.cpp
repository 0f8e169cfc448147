#include "gui/core/Widget.h"
#include "gui/core/Window.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

// macOS hands a key that nobody wants in a window to what has the focus in the owner.
namespace {

using namespace Brisk;
using namespace Brisk::GUI;

// Takes the letter "k".
class KeyWidget : public CIsolationWidget, CKeyboardTarget {
public:
    KeyWidget() : CKeyboardTarget(CIsolationWidget::GetKeyboardTarget()) {}
    IKeyboardTarget& GetKeyboardTarget() override { return *this; }
    int keys = 0;

private:
    bool WantsKey(const IKeyEvent& event) override { return event.GetCharacter() == 'k'; }
    void OnKeyDown(const IKeyEvent&) override { ++keys; }
};

TEST(OwnerKeys, GoToWhatHasTheFocusThere) {
    CGui gui;
    KeyWidget widget;
    ASSERT_TRUE(widget.Create(gui.GetParent()));
    widget.SetFocus(true);
    CFrameWindow window;
    window.SetSize({200, 100});
    ASSERT_TRUE(window.CreateOnParent(gui.GetParent()));
    window.SetFocus(true);
    gui.Type("k");
    EXPECT_EQ(widget.keys, 1);
}

} // namespace
