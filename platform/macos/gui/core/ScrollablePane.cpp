/*
 * Wraps an NSScrollView as a pane that shows one content widget and scrolls it. The public methods
 * store a setting in the native half and then send it to the view; the same fields are sent again
 * when the view is created, so settings may be made earlier. Scrolling by lines or pages ends in
 * ScrollBy, which keeps the visible part within the content and then lets the scrollers follow.
 * The system's own requests to show a scroller pass through a filter that reads the same fields.
 */
#include "gui/core/ScrollablePane.h"

#include "core/Ownership.h"
#include "platform/macos/gui/core/NativeWidget.h"

#include <algorithm>

namespace Brisk::GUI::Widgets {

using namespace Private;

namespace {

BOOL IsFlipped(id, SEL) { return YES; }

// Of the same kind as the given view, but counting from the top: what it shows then starts there.
CRetained MakeFlipped(id view) {
    // The actual class of the view becomes the superclass and part of the new name, so each kind
    // gets one flipped class, shared by all panes. The new view takes over only the frame of the
    // old one.
    const char* const kind = GetClassName(object_getClass(view));
    const Class flipped =
        GetOrCreateClass(MakeUniqueClassName("OSXGUIUtils_Flipped") + "_" + kind, kind,
                         [](Class viewClass) { AddMethod(viewClass, "isFlipped", &IsFlipped); });
    return CRetained(Send<id>(Send<id>(reinterpret_cast<id>(flipped), "alloc"),
                              "initWithFrame:", Send<NSRect>(view, "frame")));
}

struct CNativePane : CNativeWidget {
    CNativePane() : CNativeWidget("NSScrollView", "CScrollablePane") {}

    Core::TOwnership<IWidget> content;
    bool hasVerticalScroller = false;
    bool hasHorizontalScroller = false;
    // In pixels. The system gets them for its own scrolling, and ScrollVertically and
    // ScrollHorizontally multiply by them.
    int verticalLineScroll = 1;
    int horizontalLineScroll = 1;

    void UpdateScrollers() const {
        // These messages arrive in SetHasScroller, which compares them with the same fields and so
        // lets them through unchanged.
        Send(GetView(), "setHasVerticalScroller:", hasVerticalScroller);
        Send(GetView(), "setHasHorizontalScroller:", hasHorizontalScroller);
    }
    void UpdateLineScrolls() const {
        Send(GetView(), "setVerticalLineScroll:", static_cast<double>(verticalLineScroll));
        Send(GetView(), "setHorizontalLineScroll:", static_cast<double>(horizontalLineScroll));
    }

    void ScrollBy(double x, double y) const {
        const id clip = Send<id>(GetView(), "contentView");
        const id document = Send<id>(GetView(), "documentView");
        if (!clip || !document) return;
        const auto seen = Send<NSRect>(clip, "bounds");
        const auto all = Send<NSRect>(document, "frame");
        // With content 1000 high and 300 visible, the end is 700: from 650 by 100 gives 700.
        // Content of only 200 has its end at -100, and the outer maximum then brings it back to
        // the start, 0. So the start must be applied last.
        const auto move = [](double from, double by, double start, double end) {
            return std::max(start, std::min(from + by, end));
        };
        // A direction without a scroller moves by 0, but is still brought into its range.
        Send(clip, "scrollToPoint:",
             NSPoint{move(seen.x, hasHorizontalScroller ? x : 0, all.x, all.x + all.width - seen.width),
                     move(seen.y, hasVerticalScroller ? y : 0, all.y, all.y + all.height - seen.height)});
        // Moving the clip view does not move the scrollers by itself.
        UpdateRanges();
    }
    double GetPageHeight() const { return Send<NSRect>(Send<id>(GetView(), "contentView"), "bounds").height; }
    void UpdateRanges() const {
        Send(GetView(), "reflectScrolledClipView:", Send<id>(GetView(), "contentView"));
    }

private:
    // Some systems show a scroller that hides by itself whenever the content is larger, also one that the
    // pane is not to have.
    template <bool CNativePane::*HasScroller>
    static void SetHasScroller(id self, SEL selector, BOOL scroller) {
        // Can turn a scroller off but not on: a request for YES while the pane's field is false
        // goes to the superclass as NO. The same happens once the view has no half any more.
        const auto half = Find(self);
        const bool may = half && static_cast<CNativePane&>(*half).*HasScroller;
        CallSuper(&SetHasScroller<HasScroller>, self, selector, static_cast<BOOL>(scroller && may));
    }

    void AddMethods(Class viewClass) const override {
        AddMethod(viewClass, "setHasVerticalScroller:", &SetHasScroller<&CNativePane::hasVerticalScroller>);
        AddMethod(viewClass,
                  "setHasHorizontalScroller:", &SetHasScroller<&CNativePane::hasHorizontalScroller>);
    }

    // Before the owner hears of it, who may have content for the pane.
    bool OnCreate() override {
        // Comes first, since a document view belongs to the clip view that is in place when it is
        // set.
        Send(GetView(), "setContentView:", MakeFlipped(Send<id>(GetView(), "contentView")).Get());
        Send(GetView(), "setAutohidesScrollers:", true);
        // Brings settings made before there was a view.
        UpdateScrollers();
        UpdateLineScrolls();
        return CNativeWidget::OnCreate();
    }
};

// The cast holds because the constructor of CScrollablePane gives the widget no other kind of
// half.
CNativePane& GetPane(const std::shared_ptr<CNativeWidget>& half) { return static_cast<CNativePane&>(*half); }

} // namespace

CScrollablePane::CScrollablePane() : CWidget(std::make_shared<CNativePane>()) {}
// The half is shared and may outlive the widget, so the content is let go here and not left to the
// half's end.
CScrollablePane::~CScrollablePane() { GetPane(half_).content.Set(nullptr, 0); }

bool CScrollablePane::Create(IWidget& parent) { return half_->Create(parent.GetNativeHandle()); }

void CScrollablePane::SetContent(IWidget* content, int ownershipMode) {
    // The system lets go of the old view before its widget dies.
    Send(half_->GetView(),
         "setDocumentView:", static_cast<id>(content ? content->GetNativeHandle() : nullptr));
    GetPane(half_).content.Set(content, ownershipMode);
}

void CScrollablePane::SetHasVerticalScroller(bool scroller) {
    // The field must change before the message is sent, as both the message and the filter in
    // SetHasScroller read it.
    GetPane(half_).hasVerticalScroller = scroller;
    GetPane(half_).UpdateScrollers();
}

void CScrollablePane::SetHasHorizontalScroller(bool scroller) {
    GetPane(half_).hasHorizontalScroller = scroller;
    GetPane(half_).UpdateScrollers();
}

void CScrollablePane::SetVerticalLineScroll(int pixels) {
    GetPane(half_).verticalLineScroll = pixels;
    GetPane(half_).UpdateLineScrolls();
}

void CScrollablePane::SetHorizontalLineScroll(int pixels) {
    GetPane(half_).horizontalLineScroll = pixels;
    GetPane(half_).UpdateLineScrolls();
}

void CScrollablePane::ScrollVertically(int lines) {
    // The 1.0 makes the product a double, so large counts cannot overflow an int. Three lines of
    // 20 pixels move by 60; negative counts go back towards the start.
    GetPane(half_).ScrollBy(0, 1.0 * lines * GetPane(half_).verticalLineScroll);
}
void CScrollablePane::ScrollHorizontally(int lines) {
    GetPane(half_).ScrollBy(1.0 * lines * GetPane(half_).horizontalLineScroll, 0);
}
void CScrollablePane::ScrollPage(bool down) {
    // A page is what is visible now, without overlap: 300 visible pixels from 100 lead to 400, if
    // the content goes that far.
    GetPane(half_).ScrollBy(0, GetPane(half_).GetPageHeight() * (down ? 1 : -1));
}
void CScrollablePane::UpdateScrollRanges() { GetPane(half_).UpdateRanges(); }

// The system draws the pane and scrolls it.
Graphics::I2DGraphics* CScrollablePane::GetGraphics() const { return nullptr; }
IMouseTarget& CScrollablePane::GetMouseTarget() { return CWidget::GetMouseTarget(); }
IKeyboardTarget& CScrollablePane::GetKeyboardTarget() { return CWidget::GetKeyboardTarget(); }

} // namespace Brisk::GUI::Widgets
