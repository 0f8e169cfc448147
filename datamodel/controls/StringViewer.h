#pragma once

#include "core/EventListener.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/StringInfo.h"
#include "datamodel/controls/Followed.h"

namespace Brisk::DataModel::Controls {

// A string object that stands for another one, so that widgets keep their listeners when they move. Its
// capture state is that of its own gestures, which only the control makes.
class CBaseStringViewer : public TCaptureEvents<Objects::IConstCaptureString> {
public:
    const char* GetValue() const override { return object_->GetValue(); }
    const Objects::IConstStringInfo& GetInfo() const override { return object_->GetInfo(); }

protected:
    explicit CBaseStringViewer(const Objects::IConstCaptureString& object);
    // Notifies when the text differs.
    void Connect(const Objects::IConstCaptureString& object);

private:
    const Objects::IConstCaptureString* object_;
    Core::TEventListener<Core::CEventProvider> valueListener_{
        &valueChangedEvent_, &Core::CEventProvider::Notify, &object_->GetValueChangedEvent()};
};

using CStringViewer = TConstViewer<CBaseStringViewer, Objects::IConstCaptureString>;

class CStringControl : private TEdited<Objects::ICaptureString>,
                       public CBaseStringViewer,
                       public virtual Objects::ICaptureString,
                       public virtual Core::TIConnect<Objects::ICaptureString> {
public:
    explicit CStringControl(Objects::ICaptureString& object);

    void SetValue(const char* text) override { GetEdited().SetValue(text); }
    void BeginCapture() override;
    void EndCapture() override;
    // Ends the control's gesture.
    void Connect(Objects::ICaptureString& object) override;
};

} // namespace Brisk::DataModel::Controls
