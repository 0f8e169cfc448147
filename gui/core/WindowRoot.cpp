#include "gui/core/WindowRoot.h"

#include "gui/core/Native.h"

#include <algorithm>

namespace Brisk::GUI {

CWindowRoot::~CWindowRoot() {
    deletedEvent_.Notify();
    ReleaseContent();
}

void CWindowRoot::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    Private::SetNativeWindowEnabled(native_, enable);
    enableChangedEvent_.Notify();
}

NativeHandle CWindowRoot::GetNativeWindow() const { return Private::GetNativeWindowOwner(native_); }

void CWindowRoot::SetVisible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    Private::ShowNativeWindow(native_, visible);
    visibilityChangedEvent_.Notify();
}

bool CWindowRoot::IsShown() const { return Private::IsNativeWindowVisible(native_); }

void CWindowRoot::SetPosition(Core::C2DPoint position) {
    if (native_ && GetPosition() != position) Private::SetNativeWindowPosition(native_, position);
    position_ = position;
}

void CWindowRoot::Offset(Core::C2DVector offset) {
    if (native_)
        Private::OffsetNativeWindow(native_, offset);
    else
        position_ += offset;
}

Core::C2DPoint CWindowRoot::GetPosition() const {
    if (native_) position_ = Private::GetNativeWindowPosition(native_);
    return position_;
}

void CWindowRoot::BringToFront() { Private::ActivateNativeWindow(native_); }

bool CWindowRoot::IsTransparent() const {
    return native_ ? !Private::IsNativeWindowOpaque(native_) : alpha_ != 1;
}

void CWindowRoot::SetFocus(bool focus) { Private::SetNativeWindowFocus(native_, focus); }
bool CWindowRoot::HasFocus() const { return Private::IsNativeWindowActive(native_); }

void CWindowRoot::SetAlpha(float alpha) {
    alpha = std::max(0.0f, std::min(alpha, 1.0f));
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    Private::SetNativeWindowAlpha(native_, alpha);
    alphaChangedEvent_.Notify();
}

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
    return content && content->IsCreated() ? content : Private::GetNativeWindowContent(native_);
}

void CWindowRoot::SetContentWidget(IWidget* widget, int ownershipMode) {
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

void CWindowRoot::SetSize(Core::C2DSize size) {
    size_ = size;
    if (native_ && Private::GetNativeWindowSize(native_) != size) Private::SetNativeWindowSize(native_, size);
}

Core::C2DSize CWindowRoot::GetSize() const {
    if (!native_) return {};
    size_ = Private::GetNativeWindowSize(native_);
    return size_;
}

void CWindowRoot::Destroy() { Private::CloseNativeWindow(native_); }
Core::C2DSize CWindowRoot::GetClientSize() const { return Private::GetNativeWindowClientSize(native_); }
Core::C2DRectangle CWindowRoot::GetClientRect() const { return Private::GetNativeWindowClientRect(native_); }

void CWindowRoot::FitToContent() {
    const IWidget* const content = GetContentWidget();
    if (!content) return;
    const Core::C2DSize window = GetSize();
    const Core::C2DSize client = GetClientSize();
    const Core::C2DSize wanted = content->GetSize();
    SetSize({window.width + wanted.width - client.width, window.height + wanted.height - client.height});
}

} // namespace Brisk::GUI
