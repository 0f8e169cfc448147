/*
 * Installs a copy of the module with a skin written for the test, opens its editor in a real
 * window and looks at the outcome from outside. The first test compares pictures of the window to
 * see whether changes made while something was hidden appear once it is shown again. The second
 * clicks a button that opens the preset menu and then waits for a file to be written.
 */
#include "platform/win32/WindowsApi.h"
#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>

namespace {

constexpr int32_t Mode = 1, Gain = 2;
constexpr Brisk::Core::C2DSize Size{80, 40};

// The gain twice: on the skin itself, and on a page with a window of its own that is there in Record mode.
constexpr char Skin[] = R"(<SKIN width="80" height="40" background_color="#000000" text_color="#FFFFFF">
  <PARAM_LINK from="dsp.input1" to="page.display"/>
  <COLUMN>
    <PARAM_TEXT param_id="dsp.input2" value_format=".1" width="80" height="20"/>
    <COLUMN id="page" system_widget="true" width="80" height="20">
      <PARAM_TEXT param_id="dsp.input2" value_format=".1" width="80" height="20"/>
    </COLUMN>
  </COLUMN>
</SKIN>)";

// The module with a skin of its own beside it.
std::string Install(const std::filesystem::path& folder, const char* skin) {
    const std::filesystem::path module = folder / "quell.dll";
    std::filesystem::copy_file(VST_MODULE, module);
    TemporaryFolder::Write(folder / "quell data/Skins/default.xml", skin);
    return module.string();
}

TEST(VSTSystemEditor, ShowsWhatChangedWhileItWasHidden) {
    const CUserFolders user;
    const VstModule module(Install(user.path, Skin));
    VstHost host(module.FindEntryPoint());
    CGui gui(Size);
    const auto top = static_cast<HWND>(gui.GetHostView());
    // A window between the host's and the editor, so that hiding a parent in the middle can be
    // tested as well.
    const HWND frame = CreateWindowA("STATIC", "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, Size.width,
                                     Size.height, top, nullptr, nullptr, nullptr);
    SetWindowPos(frame, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    ASSERT_TRUE(host.Send(effEditOpen, 0, 0, frame));
    // The frame has no other children, so its first child is what the plug-in has created on
    // opening.
    const HWND editor = GetWindow(frame, GW_CHILD);

    // The skin looks at the parameters from time to time.
    const auto set = [&](int32_t parameter, float value) {
        host.SetParameter(parameter, value);
        // The condition is nothing but the passing of 300 ms; meanwhile the messages run, so that
        // the editor can notice the new value.
        const ULONGLONG end = GetTickCount64() + 300;
        EXPECT_TRUE(gui.RunUntil([&] { return GetTickCount64() >= end; }));
    };
    const auto getPicture = [&] {
        std::string picture;
        // One character per pixel, row by row: 80 x 40 gives 3200, where the first 1600 are the
        // skin's own text and the rest is the page.
        for (int y = 0; y < Size.height; ++y)
            for (int x = 0; x < Size.width; ++x)
                picture += gui.GetPixel(gui.GetParent(), {x, y}).red < 0x80 ? ' ' : '#';
        return picture;
    };
    const auto show = [&](HWND window) {
        return [&gui, window](bool visible) {
            // Shows without activating, so that the focus stays where it is.
            ShowWindow(window, visible ? SW_SHOWNA : SW_HIDE);
            gui.Run();
        };
    };
    const std::pair<const char*, std::function<void(bool)>> cases[] = {
        {"the host's window", show(top)},
        {"a frame in it", show(frame)},
        {"the editor", show(editor)},
        {"a page", [&](bool visible) { set(Mode, visible); }},
    };
    set(Mode, 1);
    // Takes the pictures for both gains while all is visible, then changes the gain from 0 to 1
    // while the window is hidden. The page is hidden by a parameter, the others by Windows.
    for (const auto& [name, setVisible] : cases) {
        SCOPED_TRACE(name);
        set(Gain, 0);
        const std::string old = getPicture();
        set(Gain, 1);
        const std::string expected = getPicture();
        // Both halves must differ between the gains; otherwise the last comparison could succeed
        // without any repainting.
        EXPECT_NE(old.substr(0, old.size() / 2), expected.substr(0, old.size() / 2));
        EXPECT_NE(old.substr(old.size() / 2), expected.substr(old.size() / 2));
        set(Gain, 0);
        setVisible(false);
        set(Gain, 1);
        setVisible(true);
        EXPECT_EQ(getPicture(), expected);
    }
    host.Send(effEditClose);
}

TEST(VSTSystemEditor, GivesTheUserTheFactoryPresets) {
    const CUserFolders user;
    const VstModule module(Install(user.path, R"(<SKIN>
      <INVISIBLE_ACTION_BUTTON action_id="OpenPresetsMenu" width="80" height="40"/>
    </SKIN>)"));
    TemporaryFolder::Write(user.path / "quell data/Presets/Loud.preset", "<Preset version=\"4\"/>");
    VstHost host(module.FindEntryPoint());
    CGui gui(Size);
    ASSERT_TRUE(host.Send(effEditOpen, 0, 0, gui.GetHostView()));
    // Set before the click, as the click is what opens the menu.
    gui.ChooseFromMenu(-1);
    gui.Click(gui.GetParent(), {10, 10});
    const auto isWritten = [&] {
        // Searches the whole tree, since the folders above "Factory" don't matter here; the first
        // file of that name decides.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(user.path / "data"))
            if (entry.path().filename() == "Loud.preset")
                return entry.path().parent_path().filename() == "Factory";
        return false;
    };
    EXPECT_TRUE(gui.RunUntil(isWritten));
    host.Send(effEditClose);
}

} // namespace
