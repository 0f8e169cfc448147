/*
 * Checks CPluginEditor against a GUI that merely records its calls: opening passes the parent on
 * and shows the GUI, and the size is the GUI's own until closing.
 */
#include "audio/plugin/PluginEditor.h"
#include "tests/audio/plugin/TestGUI.h"

#include <gtest/gtest.h>

namespace Brisk::Audio::Plugin {
namespace {

TEST(PluginEditor, OpensTheGUIInTheParentAndShowsIt) {
    struct CGUI : CTestGUI {
        bool Open(void* view) override { return (parent = view) != nullptr; }
        void Close() override { parent = nullptr; }
        bool Show(bool show) override { return shown = show; }
        Core::C2DSize GetSize() const override { return parent ? Core::C2DSize{8, 6} : Core::C2DSize(); }
        void* parent = nullptr;
        bool shown = false;
    } gui;
    CPluginEditor editor(gui);
    // The GUI refuses a null parent, and the editor returns that refusal.
    EXPECT_FALSE(editor.Open(nullptr));
    // Any non-null pointer will do as the parent.
    EXPECT_TRUE(editor.Open(&gui));
    EXPECT_TRUE(gui.shown);
    EXPECT_EQ(editor.GetSize(), (Core::C2DSize{8, 6}));
    editor.Close();
    EXPECT_EQ(editor.GetSize(), Core::C2DSize());
}

} // namespace
} // namespace Brisk::Audio::Plugin
