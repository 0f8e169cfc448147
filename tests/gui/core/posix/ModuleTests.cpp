/*
 * Loads a library with an editor at run time, opens editors in a plain NSView and checks that the
 * view still works when the library is gone. The Module class loads the file, gets the table of
 * functions from its entry point and unloads it at the end, so each editor has to be closed before
 * that. An open editor changes the class of the host's view, and no code of an unloaded library
 * may stay reachable from there. That is why the tests click, resize or hide the view again after
 * unloading.
 */
#include "core/system/Clipboard.h"
#include "core/system/DynamicLibrary.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Widget.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Text.h"
#include "tests/gui/core/posix/module/Editor.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <optional>

namespace {

using namespace Brisk;
using namespace Brisk::GUI::Private;

class Module {
public:
    explicit Module(const std::string& path = EDITOR_MODULE)
        : library_(System::LoadDynamicLibrary(path.c_str())) {
        const auto entry =
            reinterpret_cast<EditorEntryPoint>(System::GetDynamicLibrarySymbol(library_, EditorEntry));
        EXPECT_NE(entry, nullptr) << System::GetLastErrorText();
        functions = entry();
    }
    // From here on the functions in the table point to nothing, so no editor may be open any more.
    ~Module() { System::FreeDynamicLibrary(library_); }

    CEditorFunctions functions;

private:
    void* library_;
};

// Clicks where the editor has its button.
void Click(CGui& gui, id hostView) {
    // Lends the view to a widget, since Click takes one. The handle is cleared before the base
    // ends, so that the base doesn't treat the view as its own.
    struct HostView : GUI::CIsolationWidget {
        explicit HostView(id view) { native_ = view; }
        ~HostView() override { native_ = nullptr; }
    } host(hostView);
    gui.Click(host, {10, 10});
}

TEST(Module, LeavesTheHostAsItWas) {
    CGui gui;
    const CRetained view = Make("NSView", "initWithFrame:", NSRect{0, 0, 100, 100});
    Send(static_cast<id>(gui.GetHostView()), "addSubview:", view.Get());
    const Class formerClass = object_getClass(view.Get());
    // Loaded several times, because what one load leaves behind would be met by the next.
    for (int load = 0; load < 3; ++load) {
        {
            const Module module;
            void* const editor = module.functions.open(view.Get());
            ASSERT_NE(editor, nullptr);
            EXPECT_NE(object_getClass(view.Get()), formerClass);
            Click(gui, view.Get());
            EXPECT_EQ(module.functions.getClicks(editor), 1);
            module.functions.close(editor);
            // The second editor of the same module.
            module.functions.close(module.functions.open(view.Get()));
        }
        EXPECT_EQ(object_getClass(view.Get()), formerClass);
        // Messages that the module handled while it was loaded must now end in the view's former
        // class.
        Send(view.Get(), "setFrameSize:", NSSize{100, 100.0 + load});
        Click(gui, view.Get());
    }
}

TEST(Module, SharesTheHostWithOthers) {
    CGui gui;
    TemporaryFolder folder;
    const std::filesystem::path copy = folder.path / "copy.so";
    // The loader gives back the same library for the same file. A copy is loaded as a library of
    // its own, with its own variables.
    std::filesystem::copy_file(EDITOR_MODULE, copy);
    const CRetained host = Make("NSView", "initWithFrame:", NSRect{0, 0, 150, 150});
    const id view = host.Get();
    Send(static_cast<id>(gui.GetHostView()), "addSubview:", view);
    {
        const Module first;
        void* const a = first.functions.open(view);
        {
            const Module second(copy);
            void* const b = second.functions.open(view);
            // The editor opened last lies on top and takes the click, so a stays at 0.
            Click(gui, view);
            EXPECT_EQ(first.functions.getClicks(a), 0);
            EXPECT_EQ(second.functions.getClicks(b), 1);

            // Both hear of what happens to the host's view, and it goes through.
            Send(view, "setHidden:", true);
            EXPECT_TRUE(Send<bool>(view, "isHidden"));
            Send(view, "setHidden:", false);
            const id editor = Send<id>(Send<id>(view, "subviews"), "lastObject");
            const double fromTop = 150 - Send<NSRect>(editor, "frame").y;
            Send(view, "setFrameSize:", NSSize{150, 180});
            // The editor must keep its distance from the top. When the view grows from 150 to 180,
            // its native y, counted from the bottom, has to grow by the same 30.
            EXPECT_EQ(180 - Send<NSRect>(editor, "frame").y, fromTop);
            second.functions.close(b);

            // One module hosts the other one.
            const id area = Send<id>(Send<id>(view, "subviews"), "lastObject");
            // With b closed, the last subview belongs to the first module's editor, which now
            // becomes the host of the second module.
            void* const inside = second.functions.open(area);
            ASSERT_NE(inside, nullptr);
            Click(gui, area);
            EXPECT_EQ(second.functions.getClicks(inside), 1);
            second.functions.close(inside);
        }
        Click(gui, view);
        // This is the first click to reach a; those before went to what lay above it.
        EXPECT_EQ(first.functions.getClicks(a), 1);
        first.functions.close(a);
    }
    Click(gui, view);
}

TEST(Module, MayGoBeforeTheOthers) {
    CGui gui;
    TemporaryFolder folder;
    const std::filesystem::path copy = folder.path / "copy.so";
    std::filesystem::copy_file(EDITOR_MODULE, copy);
    CRetained view = Make("NSView", "initWithFrame:", NSRect{0, 0, 150, 150});
    Send(static_cast<id>(gui.GetHostView()), "addSubview:", view.Get());
    // Optional lets the modules end in an order that nested blocks wouldn't allow: the one opened
    // first also goes first.
    std::optional<Module> first(std::in_place);
    void* const a = first->functions.open(view.Get());
    std::optional<Module> second(std::in_place, copy);
    void* const b = second->functions.open(view.Get());
    first->functions.close(a);
    first.reset();
    // The first module has left from below the second, and the click must still find its way to b.
    Click(gui, view.Get());
    EXPECT_EQ(second->functions.getClicks(b), 1);
    second->functions.close(b);
    second.reset();
    Click(gui, view.Get());
    // The view still has a class that the next load takes over.
    {
        const Module again;
        void* const c = again.functions.open(view.Get());
        Click(gui, view.Get());
        EXPECT_EQ(again.functions.getClicks(c), 1);
        again.functions.close(c);
        Click(gui, view.Get());
    }
    // No module is loaded now, but the view must still handle the message by itself.
    Send(view.Get(), "setHidden:", true);
    EXPECT_TRUE(Send<bool>(view.Get(), "isHidden"));
    Send(view.Get(), "removeFromSuperview");
    // Drops the last reference of the test, so that the view also ends without any module.
    view = {};
    gui.Run();
}

// As in a host with another kind of views, or on a machine without a screen.
TEST(Module, DoesNothingWithoutAnApplication) {
    // An application can't be taken back once it exists, so this only works in a process where no
    // earlier test made one.
    if (GetApplication()) GTEST_SKIP() << "Another test has started one in this process.";
    const Module module;
    int window = 0;
    // Neither value is an NSView. Sending it a message could crash, so open has to give up before
    // that.
    EXPECT_EQ(module.functions.open(&window), nullptr);
    EXPECT_EQ(module.functions.open(reinterpret_cast<void*>(0x2a00003)), nullptr);
    EXPECT_EQ(GUI::GUIUtils::ShowMessageBox({}), -1);
    EXPECT_FALSE(System::CClipboard::GetSystemClipboard()->SetData("", 0, "format"));
    // None of the calls above may have started an application on its own.
    EXPECT_EQ(GetApplication(), nullptr);
}

} // namespace
