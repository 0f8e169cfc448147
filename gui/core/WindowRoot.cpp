/*
 * Keeps the title and content of a top-level window and passes changes on to its window of the
 * system. CObjectRoot reaches the same Private functions through a table given at construction.
 * While content is attached, two commands listen to it: one refits the window when the content
 * changes size, the other lets go of it when it is deleted.
 */
#include "gui/core/WindowRoot.h"

#include "gui/core/Native.h"

namespace Brisk::GUI {

const CObjectRoot::CNativeCalls CWindowRoot::NativeCalls = [] {
    CNativeCalls calls{};
    calls.getWindow = Private::GetNativeWindowOwner;
    calls.enable = Private::SetNativeWindowEnabled;
    calls.setVisible = Private::ShowNativeWindow;
    calls.isShown = Private::IsNativeWindowVisible;
    calls.bringToFront = Private::ActivateNativeWindow;
    calls.setFocus = Private::SetNativeWindowFocus;
    calls.hasFocus = Private::IsNativeWindowActive;
    calls.setPosition = Private::SetNativeWindowPosition;
    calls.offset = Private::OffsetNativeWindow;
    calls.getPosition = Private::GetNativeWindowPosition;
    calls.setSize = Private::SetNativeWindowSize;
    calls.getSize = Private::GetNativeWindowSize;
    return calls;
}();

CWindowRoot::CWindowRoot() : CObjectRoot(NativeCalls) {}

CWindowRoot::~CWindowRoot() {
    // Listeners hear of the deletion while the content is still attached. Then the content is
    // disconnected from the commands, which die with this object.
    deletedEvent_.Notify();
    ReleaseContent();
}

bool CWindowRoot::IsTransparent() const {
    return native_ ? !Private::IsNativeWindowOpaque(native_) : alpha_ != 1;
}

void CWindowRoot::ShowAlpha() { Private::SetNativeWindowAlpha(native_, alpha_); }
void CWindowRoot::ShowOnTop() { Private::ShowNativeWindowOnTop(native_); }

void CWindowRoot::SetTitle(const char* title) {
    title_ = title;
    Private::SetNativeWindowTitle(native_, title_.GetString());
}

const char* CWindowRoot::GetTitle() const {
    if (native_) Private::GetNativeWindowText(native_, title_);
    return title_.GetString();
}

IWidget* CWindowRoot::GetContentWidget() const {
    IWidget* const content = content_.Get();
    // Content that has not been created yet does not count; the content of the system's window is
    // given instead.
    return content && content->IsCreated() ? content : Private::GetNativeWindowContent(native_);
}

void CWindowRoot::SetContentWidget(IWidget* widget, int ownershipMode) {
    // Disconnects first: replacing the content may delete the old widget, whose deleted event
    // would otherwise reach OnContentDeleted in the middle of the change.
    ReleaseContent();
    content_.Set(widget, ownershipMode);
    Private::SetNativeWindowContent(native_, widget ? widget->GetNativeHandle() : nullptr);
    if (!widget) return;
    widget->GetSizeChangedEvent().Connect(fitCommand_);
    widget->GetDeletedEvent().Connect(contentDeletedCommand_);
}

void CWindowRoot::ReleaseContent() {
    IWidget* const content = content_.Get();
    if (!content) return;
    content->GetSizeChangedEvent().DisconnectAll(&fitCommand_);
    content->GetDeletedEvent().DisconnectAll(&contentDeletedCommand_);
}

void CWindowRoot::OnContentDeleted() { content_.Release(); }

Core::C2DSize CWindowRoot::GetSize() const { return native_ ? CObjectRoot::GetSize() : Core::C2DSize(); }
void CWindowRoot::Destroy() { Private::CloseNativeWindow(native_); }
Core::C2DSize CWindowRoot::GetClientSize() const { return Private::GetNativeWindowClientSize(native_); }
Core::C2DRectangle CWindowRoot::GetClientRect() const { return Private::GetNativeWindowClientRect(native_); }

void CWindowRoot::FitToContent() {
    const IWidget* const content = GetContentWidget();
    if (!content) return;
    const Core::C2DSize window = GetSize();
    const Core::C2DSize client = GetClientSize();
    const Core::C2DSize wanted = content->GetSize();
    // What the window has beyond its client area stays the same: a 316 by 239 window with a 300 by
    // 200 client area becomes 416 by 289 for content of 400 by 250.
    SetSize({window.width + wanted.width - client.width, window.height + wanted.height - client.height});
}

} // namespace Brisk::GUI
