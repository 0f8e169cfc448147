/*
 * Opens a modal drop-down dialog, plays the user from inside its modal loop and checks the answer
 * and the layout. The fixture creates the dialog with three items on a parent. Show posts an
 * action to the dialog's thread invoker and then blocks in ShowModal, so the action runs while the
 * dialog is open and can choose an item and click a button. The result comes back as the return
 * value and in selected_.
 */
#include "gui/dialogs/DropDownDialog.h"

#include "tests/core/system/Fakes.h"
#include "tests/support/Gui.h"

#include <gtest/gtest.h>

namespace {

using namespace Brisk;
using namespace Brisk::GUI;

class DropDownDialog : public testing::Test {
protected:
    void SetUp() override {
        dialog_.SetText("Which one?");
        for (const char* item : {"First", "The second, which is longer than the rest of the dialog", "Third"})
            dialog_.AddItem(item);
        ASSERT_TRUE(dialog_.CreateOnParent(gui_.GetParent()));
    }

    template <class Wanted>
    Wanted* FindChild(const char* text = nullptr) {
        const std::unique_ptr<Containers::IIterator<IWidget>> child(
            dialog_.GetContentWidget()->GetChildren());
        for (child->First(); !child->IsEnd(); child->Next()) {
            auto* const found = dynamic_cast<Wanted*>(&child->GetCurrent());
            // A button must also match the caption, since the dialog has more than one. For other
            // types the first child of that type is returned and text is unused.
            if constexpr (std::is_same_v<Wanted, Widgets::CButton>) {
                if (found && Core::CCharString(found->GetText()) == text) return found;
            } else if (found) {
                return found;
            }
        }
        return nullptr;
    }

    // Shows the dialog while the user does something.
    bool Show(std::function<void()> act) {
        System::CCall user(std::move(act));
        // Posted first, because ShowModal does not return until the dialog has closed.
        dialog_.GetThreadInvoker().Post(&user, false);
        return dialog_.ShowModal(selected_);
    }

    CGui gui_;
    Dialogs::CDropDownDialog dialog_;
    // Neither an index nor the -1 of a destroyed dialog, so a result that was not written shows
    // up.
    int selected_ = -2;
};

TEST_F(DropDownDialog, TellsWhatWasChosen) {
    const auto choose = [this](int index, const char* button) {
        return Show([=] {
            FindChild<Widgets::CDropDownList>()->SetSelectedIndex(index);
            FindChild<Widgets::CButton>(button)->Click();
        });
    };
    EXPECT_TRUE(choose(2, "Ok"));
    EXPECT_EQ(selected_, 2);
    EXPECT_FALSE(dialog_.IsCreated());

    // Once more, with the same items.
    ASSERT_TRUE(dialog_.CreateOnParent(gui_.GetParent()));
    EXPECT_EQ(FindChild<Widgets::CDropDownList>()->GetItemsCount(), 3);
    // Cancelling returns false but still reports the index set in the list.
    EXPECT_FALSE(choose(1, "Cancel"));
    EXPECT_EQ(selected_, 1);

    ASSERT_TRUE(dialog_.CreateOnParent(gui_.GetParent()));
    EXPECT_FALSE(Show([this] { dialog_.Destroy(); }));
    EXPECT_EQ(selected_, -1);
    EXPECT_FALSE(dialog_.ShowModal(selected_));
}

TEST_F(DropDownDialog, HasRoomForItsContent) {
    const Core::C2DSize client = dialog_.GetClientSize();
    const auto* const list = FindChild<Widgets::CDropDownList>();
    const auto* const ok = FindChild<Widgets::CButton>("Ok");
    const auto* const cancel = FindChild<Widgets::CButton>("Cancel");
    EXPECT_EQ(list->GetPosition().x, 20);
    // A margin of 20 on each side takes 40 from the width.
    EXPECT_EQ(list->GetSize().width, client.width - 40);
    EXPECT_EQ(cancel->GetPosition().x + cancel->GetSize().width, client.width - 20);
    EXPECT_EQ(ok->GetPosition().x + ok->GetSize().width + 10, cancel->GetPosition().x);
    EXPECT_GT(ok->GetPosition().y, list->GetPosition().y + list->GetSize().height);
}

} // namespace
