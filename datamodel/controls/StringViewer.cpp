#include "datamodel/controls/StringViewer.h"

namespace Brisk::DataModel::Controls {

CBaseStringViewer::CBaseStringViewer(const Objects::IConstCaptureString& object) : object_(&object) {
    object_->GetValueChangedEvent().Connect(valueListener_);
}

CBaseStringViewer::~CBaseStringViewer() { object_->GetValueChangedEvent().DisconnectAll(&valueListener_); }

void CBaseStringViewer::Connect(const Objects::IConstCaptureString& object) {
    const Core::CCharString old(GetValue());
    object_->GetValueChangedEvent().DisconnectAll(&valueListener_);
    object_ = &object;
    object_->GetValueChangedEvent().Connect(valueListener_);
    if (old != GetValue()) valueChangedEvent_.Notify();
}

CStringControl::CStringControl(Objects::ICaptureString& object)
    : TEdited(object), CBaseStringViewer(object) {}

void CStringControl::BeginCapture() {
    if (!StoreCaptured(true)) return;
    NotifyCapture(true);
    BeginGesture();
}

void CStringControl::EndCapture() {
    if (!StoreCaptured(false)) return;
    NotifyCapture(false);
    EndGesture();
}

void CStringControl::Connect(Objects::ICaptureString& object) {
    EndCapture();
    SetEdited(object);
    CBaseStringViewer::Connect(object);
}

} // namespace Brisk::DataModel::Controls
