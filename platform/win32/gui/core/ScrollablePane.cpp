/*
 * Shows a widget that may be larger than its pane, using the scroll bars of the system. The system
 * keeps each position, and scrolled remembers how far the content has really been moved. Bar
 * messages, keys, the wheel and the public methods end in ScrollTo, which sets a position and lets
 * FollowBar move the content by the difference. UpdateRanges does the same after a change of size,
 * because a new range can shift the position. CScrollablePane itself just forwards to the
 * CNativePane in half_.
 */
#include "gui/core/ScrollablePane.h"

#include "core/Ownership.h"
#include "gui/core/GUIUtils.h"
#include "gui/core/Native.h"
#include "gui/graphics/SimpleDrawers.h"
#include "platform/win32/gui/core/NativeWidget.h"

#include <optional>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

class CNativePane : public CNativeWidget {
public:
    // One of the two directions.
    struct CBar {
        int kind;
        // The system sets this style on the window while the bar is shown, which is what HasBar
        // reads.
        LONG style;
        // Whether it may be there: the system hides it while everything can be seen.
        bool isWanted = false;
        // Pixels for one line.
        int lineScroll = 1;
        // By how much the content has been moved.
        int scrolled = 0;
    };

    bool CreatePane(IWidget& parent) {
        // The bars of a new window start at 0. A scrolled of 50 left from an earlier window would
        // make FollowBar move the content by 50 for nothing.
        vertical.scrolled = horizontal.scrolled = 0;
        if (!Create(ToWindow(parent.GetNativeHandle()), true)) return false;
        // Bars asked for before there was a window get their ranges here, as UpdateRanges returns
        // early without one.
        UpdateRanges();
        return true;
    }

    void SetContent(IWidget* widget, int ownershipMode) {
        IWidget* const old = content_.Get();
        if (old) {
            // Must happen before content_ changes: a late deletion event of the old widget would
            // make ForgetContent release the new one.
            old->GetSizeChangedEvent().DisconnectAll(&updateCommand_);
            old->GetDeletedEvent().DisconnectAll(&forgetCommand_);
            // A view without a pane waits out of sight.
            const HWND view = ToWindow(old->GetNativeHandle());
            // A view that has already been given another parent is left where it is.
            if (old != widget && GetWindow() && view && GetAncestor(view, GA_PARENT) == GetWindow())
                SetParent(view, HWND_MESSAGE);
        }
        content_.Set(widget, ownershipMode);
        if (widget) {
            widget->GetSizeChangedEvent().Connect(updateCommand_);
            widget->GetDeletedEvent().Connect(forgetCommand_);
        }
        if (widget && GetWindow()) {
            // New content starts at its top left corner. Setting the same widget again keeps the
            // place: scrolled by 30, it goes back to -30.
            if (widget != old) {
                ScrollTo(vertical, 0);
                ScrollTo(horizontal, 0);
            }
            widget->SetParent(*GetOwner());
            widget->SetPosition({-horizontal.scrolled, -vertical.scrolled});
        }
        UpdateRanges();
    }

    void SetWanted(CBar& bar, bool wanted) {
        bar.isWanted = wanted;
        if (!wanted && GetWindow()) {
            // Goes back to 0 while the bar still exists, otherwise the content would stay shifted
            // with no bar to return it. From then on UpdateRanges skips this direction.
            ScrollTo(bar, 0);
            ShowScrollBar(GetWindow(), bar.kind, false);
        }
        UpdateRanges();
    }

    bool HasBar(const CBar& bar) const { return GetWindow() && HasStyle(GetWindow(), bar.style); }
    // Without a bar the system has a position all the same.
    void ScrollLines(CBar& bar, int lines) {
        if (HasBar(bar)) ScrollTo(bar, GetInfo(bar).nPos + bar.lineScroll * lines);
    }
    void ScrollPages(CBar& bar, int pages) {
        if (!HasBar(bar)) return;
        const SCROLLINFO info = GetInfo(bar);
        // The cast keeps the product signed for -1 page. With a page of 200 and a position of 50,
        // one page up asks for -150, which the system turns into 0.
        ScrollTo(bar, info.nPos + static_cast<int>(info.nPage) * pages);
    }

    void UpdateRanges() {
        if (!GetWindow()) return;
        // No content counts as an extent of 0, which brings the positions back to 0.
        const Core::C2DSize size = content_.Get() ? content_.Get()->GetSize() : Core::C2DSize();
        const auto update = [this](CBar& bar, int extent, int visible) {
            if (!bar.isWanted) return;
            SCROLLINFO info{};
            info.cbSize = sizeof info;
            info.fMask = SIF_RANGE | SIF_PAGE;
            info.nMax = extent;
            info.nPage = static_cast<UINT>(visible);
            SetScrollInfo(GetWindow(), bar.kind, &info, true);
            // A smaller range may have pulled the position back, and the content has to follow.
            FollowBar(bar);
        };
        update(vertical, size.height, GetNativeWidgetClientSize(GetWindow()).height);
        // The client size is asked for again, because updating the vertical bar can show or hide
        // it and so change the width.
        update(horizontal, size.width, GetNativeWidgetClientSize(GetWindow()).width);
    }

    CBar vertical{SB_VERT, WS_VSCROLL};
    CBar horizontal{SB_HORZ, WS_HSCROLL};
    Graphics::CColorDrawer background{GUIUtils::GetSystemColor(1), true};

    // Keys and the wheel scroll.
    class CInput : public CMouseTarget, public CKeyboardTarget {
    public:
        CInput(CNativePane& pane, IMouseTarget& nextMouse, IKeyboardTarget& nextKeyboard)
            : CMouseTarget(nextMouse), CKeyboardTarget(nextKeyboard), pane_(pane) {}

        // A positive delta scrolls up, hence the minus. Without a vertical bar the event goes on
        // to the next target.
        void OnMouseWheel(const IMouseWheelEvent& event) override {
            if (pane_.HasBar(pane_.vertical))
                pane_.ScrollLines(pane_.vertical, -event.GetDelta());
            else
                CMouseTarget::OnMouseWheel(event);
        }

        void OnKeyDown(const IKeyEvent& event) override {
            // Repeats of a held arrow key add up: a count of 3 with a lineScroll of 10 moves by
            // 30. The page keys move one page per event whatever the count.
            const int count = event.GetRepeatCount();
            switch (event.GetKeyCode()) {
            case EKeyCode::Up:
                return pane_.ScrollLines(pane_.vertical, -count);
            case EKeyCode::Down:
                return pane_.ScrollLines(pane_.vertical, count);
            case EKeyCode::Left:
                return pane_.ScrollLines(pane_.horizontal, -count);
            case EKeyCode::Right:
                return pane_.ScrollLines(pane_.horizontal, count);
            case EKeyCode::PageUp:
                return pane_.ScrollPages(pane_.vertical, -1);
            case EKeyCode::PageDown:
                return pane_.ScrollPages(pane_.vertical, 1);
            default:
                return CKeyboardTarget::OnKeyDown(event);
            }
        }

        // Has to list the same keys as OnKeyDown. They are claimed just while their bar is shown,
        // since scrolling does nothing without it.
        bool WantsKey(const IKeyEvent& event) override {
            switch (event.GetKeyCode()) {
            case EKeyCode::Up:
            case EKeyCode::Down:
            case EKeyCode::PageUp:
            case EKeyCode::PageDown:
                return pane_.HasBar(pane_.vertical);
            case EKeyCode::Left:
            case EKeyCode::Right:
                return pane_.HasBar(pane_.horizontal);
            default:
                return CKeyboardTarget::WantsKey(event);
            }
        }

    private:
        CNativePane& pane_;
    };
    // Filled by the constructor of CScrollablePane, because it needs the targets of the finished
    // CWidget base.
    std::optional<CInput> input;

private:
    void HandleEvent(CWin32NativeEvent& event) override {
        if (event.message == WM_VSCROLL) return OnScroll(vertical, LOWORD(event.wParam));
        if (event.message == WM_HSCROLL) return OnScroll(horizontal, LOWORD(event.wParam));
        // The base handles the new size first, then the ranges are fitted to it.
        CNativeWidget::HandleEvent(event);
        if (event.message == WM_SIZE && GetOwner()) UpdateRanges();
    }

    // Left and right have the codes of up and down.
    void OnScroll(CBar& bar, int code) {
        switch (code) {
        case SB_LINEUP:
        case SB_LINEDOWN:
            return ScrollLines(bar, code == SB_LINEUP ? -1 : 1);
        case SB_PAGEUP:
        case SB_PAGEDOWN:
            return ScrollPages(bar, code == SB_PAGEUP ? -1 : 1);
        case SB_THUMBTRACK:
            // The message carries 16 bits of the position, so the full value is asked of the
            // system.
            return ScrollTo(bar, GetInfo(bar).nTrackPos);
        case SB_TOP:
            return ScrollTo(bar, GetInfo(bar).nMin);
        case SB_BOTTOM:
            // nMax lies beyond the last position that can be reached with a page in view; the
            // system pulls it back.
            return ScrollTo(bar, GetInfo(bar).nMax);
        // The end of a drag needs nothing, as the content has followed the thumb all along.
        default:
            return;
        }
    }

    SCROLLINFO GetInfo(const CBar& bar) const {
        SCROLLINFO info{};
        info.cbSize = sizeof info;
        info.fMask = SIF_ALL;
        GetScrollInfo(GetWindow(), bar.kind, &info);
        return info;
    }

    // Takes any position, also one outside the range, since FollowBar reads back what the system
    // made of it.
    void ScrollTo(CBar& bar, int position) {
        SCROLLINFO info{};
        info.cbSize = sizeof info;
        info.fMask = SIF_POS;
        info.nPos = position;
        SetScrollInfo(GetWindow(), bar.kind, &info, true);
        FollowBar(bar);
    }

    // The system keeps the position inside the range, also when the range changes.
    void FollowBar(CBar& bar) {
        const int position = GetInfo(bar).nPos;
        // Old minus new: going from 30 to 50 gives -20, so the content moves up by 20. scrolled is
        // stored before anything moves, so a nested call finds no distance left.
        const int distance = std::exchange(bar.scrolled, position) - position;
        if (distance == 0) return;
        const bool isVertical = bar.kind == SB_VERT;
        // Null rectangles mean the whole client area, and child windows such as the content move
        // along.
        ScrollWindow(GetWindow(), isVertical ? 0 : distance, isVertical ? distance : 0, nullptr, nullptr);
        // Paints the uncovered strip at once, so that dragging leaves no gaps behind.
        UpdateWindow(GetWindow());
    }

    void ForgetContent() {
        // The widget is already ending, so it is let go of and not hidden or moved.
        content_.Release();
        UpdateRanges();
    }

    Core::TOwnership<IWidget> content_;
    Core::TCommand<CNativePane> updateCommand_{this, &CNativePane::UpdateRanges};
    Core::TCommand<CNativePane> forgetCommand_{this, &CNativePane::ForgetContent};
};

// The cast holds because the constructor below always passes a CNativePane.
CNativePane& GetPane(const std::shared_ptr<CNativeWidget>& half) { return static_cast<CNativePane&>(*half); }

} // namespace

CScrollablePane::CScrollablePane() : CWidget(std::make_shared<CNativePane>()) {
    // The calls name CWidget because the overrides here would read input before it is filled.
    GetPane(half_).input.emplace(GetPane(half_), CWidget::GetMouseTarget(), CWidget::GetKeyboardTarget());
}
// Disconnects the content's events and takes its view out of the pane's window, so that content
// living longer neither calls back nor goes down with that window.
CScrollablePane::~CScrollablePane() { GetPane(half_).SetContent(nullptr, 0); }

bool CScrollablePane::Create(IWidget& parent) { return GetPane(half_).CreatePane(parent); }

void CScrollablePane::SetContent(IWidget* content, int ownershipMode) {
    GetPane(half_).SetContent(content, ownershipMode);
}

void CScrollablePane::SetHasVerticalScroller(bool scroller) {
    GetPane(half_).SetWanted(GetPane(half_).vertical, scroller);
}
void CScrollablePane::SetHasHorizontalScroller(bool scroller) {
    GetPane(half_).SetWanted(GetPane(half_).horizontal, scroller);
}
void CScrollablePane::SetVerticalLineScroll(int pixels) { GetPane(half_).vertical.lineScroll = pixels; }
void CScrollablePane::SetHorizontalLineScroll(int pixels) { GetPane(half_).horizontal.lineScroll = pixels; }

void CScrollablePane::ScrollVertically(int lines) {
    GetPane(half_).ScrollLines(GetPane(half_).vertical, lines);
}
void CScrollablePane::ScrollHorizontally(int lines) {
    GetPane(half_).ScrollLines(GetPane(half_).horizontal, lines);
}
void CScrollablePane::ScrollPage(bool down) {
    GetPane(half_).ScrollPages(GetPane(half_).vertical, down ? 1 : -1);
}
void CScrollablePane::UpdateScrollRanges() { GetPane(half_).UpdateRanges(); }

Graphics::I2DGraphics* CScrollablePane::GetGraphics() const { return &GetPane(half_).background; }
IMouseTarget& CScrollablePane::GetMouseTarget() { return *GetPane(half_).input; }
IKeyboardTarget& CScrollablePane::GetKeyboardTarget() { return *GetPane(half_).input; }

} // namespace Brisk::GUI::Widgets
