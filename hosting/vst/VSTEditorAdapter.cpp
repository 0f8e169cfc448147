#include "hosting/vst/VSTEditorAdapter.h"

namespace Brisk::Audio::VSTHost {

bool CVSTEditorAdapter::Open(void* parent) {
    Close();
    ReadSize();
    parent_ = parent;
    ChangeViews(effEditOpen, parent);
    // Opening may have run messages, and one of them closed the editor again.
    if (!parent_) return false;
    // Many plug-ins know their size only now.
    ReadSize();
    return true;
}

void CVSTEditorAdapter::Close() {
    if (std::exchange(parent_, nullptr)) ChangeViews(effEditClose, nullptr);
    SetSize({});
}

void CVSTEditorAdapter::Idle() {
    effect_->Send(effIdle);
    effect_->Send(effEditIdle);
    if (pollsSize_ && parent_) ReadSize();
}

void CVSTEditorAdapter::ReadSize() {
    ERect* rect = nullptr;
    effect_->Send(effEditGetRect, 0, 0, &rect);
    if (rect) SetSize({rect->right - rect->left, rect->bottom - rect->top});
}

void CVSTEditorAdapter::SetSize(const Core::C2DSize& size) {
    if (size == size_) return;
    size_ = size;
    sizeChangedEvent_.Notify();
}

} // namespace Brisk::Audio::VSTHost
