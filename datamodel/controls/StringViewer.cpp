/*
 * Lets a string view move between objects while its listeners stay, and ties the control's
 * gestures to the object being edited.
 */
#include "datamodel/controls/StringViewer.h"

namespace Brisk::DataModel::Controls {

CBaseStringViewer::CBaseStringViewer(const Objects::IConstCaptureString& object) : object_(&object) {}

void CBaseStringViewer::Connect(const Objects::IConstCaptureString& object) {
    // Kept from the old object, since GetValue reads through object_.
    const Core::CCharString old(GetValue());
    object_ = &object;
    valueListener_.Follow(object_->GetValueChangedEvent());
    if (old != GetValue()) valueChangedEvent_.Notify();
}

CStringControl::CStringControl(Objects::ICaptureString& object)
    : TEdited(object), CBaseStringViewer(object) {}

void CStringControl::BeginCapture() {
    // A repeated begin changes no state, so it sends neither event nor gesture.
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
    // Ends the gesture while the old object is still the edited one.
    EndCapture();
    SetEdited(object);
    CBaseStringViewer::Connect(object);
}

} // namespace Brisk::DataModel::Controls
