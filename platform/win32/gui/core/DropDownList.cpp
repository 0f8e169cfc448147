#include "gui/core/DropDownList.h"

#include "core/LateDestruction.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/ControlFont.h"
#include "platform/win32/gui/core/NativeWidget.h"

#include <algorithm>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativeDropDownList : public CNativeWidget {
public:
    CNativeDropDownList() { SetTabStop(true); }

    LRESULT Send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(GetWindow(), message, wParam, lParam);
    }
    int GetSelectedIndex() const { return GetWindow() ? static_cast<int>(Send(CB_GETCURSEL)) : -1; }

    CControlFont font;

private:
    static constexpr int MaxShownItems = 30;

    IDropDownListEventsHandler& GetHandler() const {
        return static_cast<CDropDownListWidgetBase*>(GetOwner())->GetEventsHandler();
    }

    void HandleEvent(CWin32NativeEvent& event) override {
        const bool isKey = event.message >= WM_KEYFIRST && event.message <= WM_KEYLAST;
        // While the list is open, Return and Escape are for it and not for the window.
        if (isKey && Send(CB_GETDROPPEDSTATE)) return ProcessDefault(event);
        if (event.message == ReflectedMessage + WM_COMMAND) OnCommand(HIWORD(event.wParam));
        CNativeWidget::HandleEvent(event);
    }

    // Only what the user does is told. The list that is open has a window of its own.
    void OnCommand(int code) {
        const Core::CCallFromOutside choice(Core::CCallFromOutside::ByUser);
        switch (code) {
        case CBN_DROPDOWN:
            return MakeRoomForItems();
        case CBN_SELENDOK:
            isSelecting_ = true;
            threadInvoker.Post(&endCommand_, false);
            return GetHandler().OnBeginSelect();
        case CBN_SELCHANGE:
            isSelecting_ = false;
            return GetHandler().OnSelect(GetSelectedIndex());
        case CBN_SELENDCANCEL:
            return GetHandler().OnEndSelect();
        default:
            return;
        }
    }

    // Whoever picks what was selected already changes nothing, but has begun.
    void EndSelection() {
        if (std::exchange(isSelecting_, false)) GetHandler().OnEndSelect();
    }

    // The height of the control is that of its open list as well, for which layouts do not care.
    void MakeRoomForItems() const {
        RECT place{};
        GetWindowRect(GetWindow(), &place);
        const int count = std::clamp(static_cast<int>(Send(CB_GETCOUNT)), 1, MaxShownItems);
        const int listHeight =
            count * static_cast<int>(Send(CB_GETITEMHEIGHT)) + 2 * GetSystemMetrics(SM_CYBORDER);
        SetWindowPos(GetWindow(), nullptr, 0, 0, place.right - place.left,
                     place.bottom - place.top + listHeight,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
    }

    bool isSelecting_ = false;
    Core::TCommand<CNativeDropDownList> endCommand_{this, &CNativeDropDownList::EndSelection};
};

CNativeDropDownList& GetList(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeDropDownList&>(*half);
}

} // namespace

CDropDownListWidgetBase::CDropDownListWidgetBase() : CWidget(std::make_shared<CNativeDropDownList>()) {
    SetSize({80, 25});
}

bool CDropDownListWidgetBase::Create(IWidget& parent) {
    if (!half_->CreateControl(ToWindow(parent.GetNativeHandle()), L"ComboBox", WS_VSCROLL | CBS_DROPDOWNLIST,
                              WS_EX_CLIENTEDGE))
        return false;
    GetList(half_).font.Apply(half_->GetWindow());
    return true;
}

void CDropDownListWidgetBase::ReserveItems(int count, int textBytes) {
    GetList(half_).Send(CB_INITSTORAGE, static_cast<WPARAM>(count), textBytes);
}

int CDropDownListWidgetBase::InsertItem(int index, const char* text) {
    const std::wstring wide = System::GetWideText(text);
    return IsCreated()
               ? std::max(-1,
                          static_cast<int>(GetList(half_).Send(CB_INSERTSTRING, static_cast<WPARAM>(index),
                                                               reinterpret_cast<LPARAM>(wide.c_str()))))
               : -1;
}

void CDropDownListWidgetBase::RemoveItem(int index) {
    GetList(half_).Send(CB_DELETESTRING, static_cast<WPARAM>(index));
}

void CDropDownListWidgetBase::RemoveAllItems() { GetList(half_).Send(CB_RESETCONTENT); }
int CDropDownListWidgetBase::GetItemsCount() const {
    return static_cast<int>(GetList(half_).Send(CB_GETCOUNT));
}

void CDropDownListWidgetBase::SetSelectedIndex(int index) {
    GetList(half_).Send(CB_SETCURSEL, static_cast<WPARAM>(index));
}
int CDropDownListWidgetBase::GetSelectedIndex() const { return GetList(half_).GetSelectedIndex(); }

void CDropDownListWidgetBase::SetFont(const Graphics::IFont& font) {
    GetList(half_).font.Set(font, half_->GetWindow());
}
const Graphics::IFont& CDropDownListWidgetBase::GetFont() const {
    return GetList(half_).font.Get(half_->GetWindow());
}

} // namespace Brisk::GUI::Widgets
