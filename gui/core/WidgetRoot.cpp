#include "gui/core/WidgetRoot.h"

#include "gui/core/Native.h"
#include "gui/core/WidgetIterator.h"

#include <algorithm>

namespace Brisk::GUI {

CWidgetRoot::~CWidgetRoot() { deletedEvent_.Notify(); }

void CWidgetRoot::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    Private::SetNativeWidgetEnabled(native_, enable);
    enableChangedEvent_.Notify();
}

NativeHandle CWidgetRoot::GetNativeWindow() const { return Private::GetNativeWidgetWindow(native_); }

void CWidgetRoot::SetVisible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    Private::SetNativeWidgetVisible(native_, visible);
    visibilityChangedEvent_.Notify();
}

bool CWidgetRoot::IsShown() const { return Private::IsNativeWidgetShown(native_); }

void CWidgetRoot::SetPosition(Core::C2DPoint position) {
    if (native_ && GetPosition() != position) Private::SetNativeWidgetPosition(native_, position);
    position_ = position;
}

void CWidgetRoot::Offset(Core::C2DVector offset) {
    if (native_)
        Private::OffsetNativeWidget(native_, offset);
    else
        position_ += offset;
}

Core::C2DPoint CWidgetRoot::GetPosition() const {
    if (native_) position_ = Private::GetNativeWidgetPosition(native_);
    return position_;
}

void CWidgetRoot::BringToFront() { Private::BringNativeWidgetToFront(native_); }
bool CWidgetRoot::IsTransparent() const { return !Private::IsNativeWidgetOpaque(native_); }
void CWidgetRoot::SetFocus(bool focus) { Private::SetNativeWidgetFocus(native_, focus); }
bool CWidgetRoot::HasFocus() const { return Private::NativeWidgetHasFocus(native_); }

void CWidgetRoot::SetAlpha(float alpha) {
    alpha = std::max(0.0f, std::min(alpha, 1.0f));
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    InvalidateAll();
    alphaChangedEvent_.Notify();
}

bool CWidgetRoot::HitTest(Core::C2DPoint point) const { return Private::NativeWidgetHitTest(native_, point); }

void CWidgetRoot::InvalidateAll() {
    if (native_ && IsShown()) Invalidate(GetClientRect());
}

void CWidgetRoot::SetCursor(const ICursor* cursor) { cursor_.reset(cursor ? cursor->Clone() : nullptr); }

IWidget* CWidgetRoot::GetParent() const {
    return Private::GetOrCreateWidgetFor(Private::GetNativeParentView(native_));
}

void CWidgetRoot::SetParent(IWidget& parent) {
    Private::SetNativeWidgetParent(native_, parent.GetNativeHandle());
}

Containers::IIterator<IWidget>* CWidgetRoot::GetChildren() const { return new CWidgetIterator(*this); }

void CWidgetRoot::MoveAbove(IWidget& sibling) {
    Private::PlaceNativeWidgetAbove(native_, sibling.GetNativeHandle());
}

Core::C2DPoint CWidgetRoot::GetNativePosition() const {
    return native_ ? Private::GetNativeWidgetPosition(native_) : GetScreenPosition();
}

Core::C2DPoint CWidgetRoot::GetScreenPosition() const {
    return native_ ? Private::GetNativeWidgetScreenPosition(native_) : position_;
}

void CWidgetRoot::Destroy() { Private::DestroyNativeWidget(std::exchange(native_, nullptr)); }

void CWidgetRoot::SetSize(Core::C2DSize size) {
    size_ = size;
    if (native_ && Private::GetNativeWidgetSize(native_) != size) Private::SetNativeWidgetSize(native_, size);
}

Core::C2DSize CWidgetRoot::GetSize() const {
    if (native_) size_ = Private::GetNativeWidgetSize(native_);
    return size_;
}

Core::C2DSize CWidgetRoot::GetClientSize() const {
    return native_ ? Private::GetNativeWidgetClientSize(native_) : size_;
}

Core::C2DRectangle CWidgetRoot::GetClientRect() const {
    return native_ ? Private::GetNativeWidgetClientRect(native_) : Core::C2DRectangle({}, size_);
}

} // namespace Brisk::GUI
