/*
 * Carries changes of an object's state to the object of the system and raises the matching events.
 * Enable and SetVisible store the new flag first, then a command applies it on the object's
 * thread. Position and size go to the system directly, and the members stand in while native_ is
 * null.
 */
#include "gui/core/ObjectRoot.h"

#include <algorithm>

namespace Brisk::GUI {

void CObjectRoot::Enable(bool enable) {
    // The exchange makes store and comparison one step: of two threads that both set false, one
    // runs the command.
    if (enabled_.exchange(enable) != enable) RunOnOwnThread(enableCommand_);
}

void CObjectRoot::OnEnabled() {
    // Reads the flag as it is now: after a quick false and true, a late command applies true.
    calls_.enable(native_, enabled_);
    enableChangedEvent_.Notify();
}

void CObjectRoot::OnNativeEnabled(bool enabled) {
    // A value already stored, as after Enable, raises no second event.
    if (enabled_.exchange(enabled) != enabled) enableChangedEvent_.Notify();
}

void CObjectRoot::SetVisible(bool visible) {
    if (visible_.exchange(visible) != visible) RunOnOwnThread(showCommand_);
}

void CObjectRoot::OnShown() {
    calls_.setVisible(native_, visible_);
    visibilityChangedEvent_.Notify();
}

// The system would wait for that thread, and the listeners know no other.
void CObjectRoot::RunOnOwnThread(Core::ICommand& command) {
    System::IThreadInvoker& invoker = GetThreadInvoker();
    // When Post returns false the command runs right here, so the change is not lost.
    if (invoker.IsInvokerThread() || !invoker.Post(&command, false)) command.Execute();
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
    // Clamped before the comparison: 1.5 on an opaque object becomes 1 and raises no event.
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
