/*
 * Checks the editor that shows the view of an Audio Unit inside a window of the host. The fixture
 * loads a unit, listens to the size event of its editor and counts the subviews of the host's
 * view, so each test can see whether a view came, changed or went. Opening, resizing, closing from
 * within the event and failing to open are covered in turn.
 */
#include "platform/macos/gui/core/ObjectiveC.h"
#include "tests/hosting/au/TestUnit.h"
#include "tests/support/Gui.h"

#include <gmock/gmock.h>

namespace Brisk::Audio::AUHost {
namespace {

using namespace GUI::Private;
using Core::C2DSize;

class AUEditorAdapter : public testing::Test {
protected:
    // The first text is the bundle with the views, the others are classes to try in order. Only
    // the last one makes a view.
    AUEditorAdapter() { unit_.view = {TEST_VIEWS, "TestGone", "TestNoFactory", "TestFactory"}; }

    // The editor belongs to the plug-in, so the returned pointer is valid only until the next Load
    // or Unload.
    CAUEditorAdapter* Load() {
        plugin_ = CInstalledUnit(unit_).Load();
        CAUEditorAdapter* const editor = plugin_->GetEditor();
        if (editor) editor->GetSizeChangedEvent().Connect(sizeChanged_);
        return editor;
    }
    id GetView() const {
        const id views = Send<id>(GetParent(), "subviews");
        return Send<id>(views, "lastObject");
    }
    long CountViews() const { return Send<long>(Send<id>(GetParent(), "subviews"), "count"); }
    id GetParent() const { return static_cast<id>(gui_.GetHostView()); }

    CGui gui_;
    CTestUnit unit_;
    int changes_ = 0;
    // Closes the editor as soon as it has a size.
    bool closes_ = false;

private:
    void OnSizeChanged() {
        ++changes_;
        // Clears the flag before closing, so an event raised by Close itself does not close again.
        if (std::exchange(closes_, false)) plugin_->GetEditor()->Close();
    }

    Core::TCommand<AUEditorAdapter> sizeChanged_{this, &AUEditorAdapter::OnSizeChanged};
    // Declared last of the data members and so destroyed first: an editor that is still open
    // raises its event then and needs the command above.
    std::unique_ptr<CAUPluginAdapter> plugin_;

protected:
    void Unload() { plugin_.reset(); }
};

TEST_F(AUEditorAdapter, ShowsTheUnitsView) {
    CAUEditorAdapter* const editor = Load();
    ASSERT_TRUE(editor);
    const long before = CountViews();
    editor->Close();
    EXPECT_EQ(changes_, 0);
    ASSERT_TRUE(editor->Open(GetParent()));
    EXPECT_EQ(editor->GetSize(), C2DSize(400, 300)) << "of the first class that makes views";
    EXPECT_TRUE(editor->Open(GetParent()));
    EXPECT_EQ(CountViews(), before + 1);
    changes_ = 0;

    Send(GetView(), "setFrameSize:", NSSize{600, 300});
    // The first call has to pick up the new size, and the second finds no difference, so there is
    // one event.
    editor->Idle();
    editor->Idle();
    EXPECT_EQ(editor->GetSize(), C2DSize(600, 300));
    EXPECT_EQ(changes_, 1);
    EXPECT_FALSE(Send<bool>(GetParent(), "autoresizesSubviews"));
    Unload();
    EXPECT_EQ(CountViews(), before);
    EXPECT_EQ(changes_, 2);
}

TEST_F(AUEditorAdapter, MayCloseWhileItOpens) {
    CAUEditorAdapter* const editor = Load();
    ASSERT_TRUE(editor);
    const long before = CountViews();
    closes_ = true;
    // The event comes while Open is still running, so Open must notice that the editor was closed,
    // report failure and leave no view. The flag is used up, so the next attempt succeeds.
    EXPECT_FALSE(editor->Open(GetParent()));
    EXPECT_EQ(CountViews(), before);
    EXPECT_EQ(editor->GetSize(), C2DSize());
    EXPECT_TRUE(editor->Open(GetParent()));
}

TEST_F(AUEditorAdapter, NeedsAClassThatMakesViews) {
    // No class at all, a class that makes no views, and a bundle that does not exist: the editor
    // is there but cannot open.
    const std::vector<std::string> cases[] = {
        {TEST_VIEWS}, {TEST_VIEWS, "TestNoFactory"}, {"/nowhere.bundle", "TestFactory"}};
    for (const std::vector<std::string>& view : cases) {
        unit_.view = view;
        CAUEditorAdapter* const editor = Load();
        ASSERT_TRUE(editor);
        const long before = CountViews();
        EXPECT_FALSE(editor->Open(GetParent()));
        editor->Idle();
        EXPECT_EQ(CountViews(), before);
        EXPECT_EQ(editor->GetSize(), C2DSize());
    }
    // Without any view information there is not even an editor.
    unit_.view.clear();
    EXPECT_FALSE(Load());
}

} // namespace
} // namespace Brisk::Audio::AUHost
