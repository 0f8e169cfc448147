#pragma once

#include "datamodel/CaptureObject.h"

#include <atomic>

namespace Brisk::DataModel {

// The part that all capture values share: three events and the captured flag, behind any read-only capture
// interface. Provider is Core::CEventProvider for objects of one thread and System::CMTEventProvider for
// objects of several. Destruction notifies nothing.
template <class Interface, class Provider = Core::CEventProvider>
class TCaptureEvents : public virtual Interface {
public:
    Core::IEventProvider& GetValueChangedEvent() const override { return valueChangedEvent_; }
    Core::IEventProvider& GetBeginCaptureEvent() const override { return beginCaptureEvent_; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return endCaptureEvent_; }
    bool IsCaptured() const override { return captured_; }

protected:
    explicit TCaptureEvents(bool captured = false) : captured_(captured) {}
    TCaptureEvents(const TCaptureEvents&) = delete;
    TCaptureEvents& operator=(const TCaptureEvents&) = delete;

    // Notifies the begin or the end of a gesture; repeating the state notifies nothing.
    void SetCaptured(bool captured) {
        if (StoreCaptured(captured)) NotifyCapture(captured);
    }
    // True when the state changed; notifies nothing.
    bool StoreCaptured(bool captured) { return captured_.exchange(captured) != captured; }
    void NotifyCapture(bool begin) { (begin ? beginCaptureEvent_ : endCaptureEvent_).Notify(); }

    mutable Provider valueChangedEvent_;

private:
    mutable Provider beginCaptureEvent_;
    mutable Provider endCaptureEvent_;
    std::atomic<bool> captured_;
};

// A read-only capture object that owns its info. The object's creator describes it through the writable
// GetInfo.
template <class T, class InfoI, class Info, class Provider = Core::CEventProvider>
class TConstCaptureObject : public TCaptureEvents<TIConstCaptureObject<T, InfoI>, Provider> {
public:
    using EditableInterface = TICaptureObject<T, InfoI>;

    const InfoI& GetInfo() const override { return info_; }
    Info& GetInfo() { return info_; }

protected:
    Info info_;
};

// Makes a read-only capture object editable but for SetValue.
template <class Const>
class TEditableCaptureObject : public Const, public virtual Const::EditableInterface {
public:
    using Const::Const;

    void BeginCapture() override { this->SetCaptured(true); }
    void EndCapture() override { this->SetCaptured(false); }
};

} // namespace Brisk::DataModel
