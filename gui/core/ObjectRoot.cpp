#include "gui/core/ObjectRoot.h"

#include <algorithm>
#include <utility>

namespace Brisk::GUI {

void CObjectRoot::Enable(bool enable) {
    if (enabled_ == enable) return;
    enabled_ = enable;
    calls_.enable(native_, enable);
    enableChangedEvent_.Notify();
}

void CObjectRoot::OnNativeEnabled(bool enabled) {
    if (std::exchange(enabled_, enabled) != enabled) enableChangedEvent_.Notify();
}

void CObjectRoot::SetVisible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    calls_.setVisible(native_, visible);
    visibilityChangedEvent_.Notify();
}

void CObjectRoot::SetPosition(Core::C2DPoint position) {
    if (native_ && GetPosition() != position) calls_.setPosition(native_, position);
    position_ = position;
}

void CObjectRoot::Offset(Core::C2DVector offset) {
    if (native_)
        calls_.offset(native_, offset);
    else
        position_ += offset;
}

Core::C2DPoint CObjectRoot::GetPosition() const {
    if (native_) position_ = calls_.getPosition(native_);
    return position_;
}

void CObjectRoot::SetAlpha(float alpha) {
    alpha = std::max(0.0f, std::min(alpha, 1.0f));
    if (alpha_ == alpha) return;
    alpha_ = alpha;
    ShowAlpha();
    alphaChangedEvent_.Notify();
}

void CObjectRoot::SetSize(Core::C2DSize size) {
    size_ = size;
    if (native_ && calls_.getSize(native_) != size) calls_.setSize(native_, size);
}

Core::C2DSize CObjectRoot::GetSize() const {
    if (native_) size_ = calls_.getSize(native_);
    return size_;
}

} // namespace Brisk::GUI
