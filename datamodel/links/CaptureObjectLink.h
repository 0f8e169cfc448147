#pragma once

#include "datamodel/CaptureListeners.h"
#include "datamodel/LinkedValue.h"
#include "datamodel/links/LinkSwitch.h"

#include <optional>
#include <utility>

// A link writes what it sees in one object, the source, into another, the target, and passes the user's
// gestures on. It works one way; two objects that follow each other have two links. Such cycles end by
// themselves, because no listener is entered twice.
//
// A link owns neither object. Whoever owns the link disconnects or destroys it before they die. Everything
// runs inside the source's notification, on the thread of the source.
namespace Brisk::DataModel {

// What all links with one source share. A link ends the gestures that it began on its target, and no others:
// where two objects follow each other, the one in the user's hand stays there whatever becomes of the links.
template <class Source, class Target>
class TBaseCaptureObjectLink : public CLinkSwitch {
public:
    // A derived class that overrides hooks binds its objects in its own constructor.
    TBaseCaptureObjectLink(const Source* source, Target* target) {
        SetLinkedObject(source);
        SetTargetObject(target);
    }
    ~TBaseCaptureObjectLink() override { Close(); }

    // Both take null to detach. An enabled link writes the value into what is new.
    void SetLinkedObject(const Source* source);
    // A gesture that was passed on to the previous target is not ended there.
    void SetTargetObject(Target* target);
    void Disconnect() override;

    // With it, only changes of the source write into the target; enabling, binding and configuring do not.
    // Set before the objects.
    void SetTriggerOnModify(bool triggerOnModify) { triggerOnModify_ = triggerOnModify; }

protected:
    // Brings the source's value to the target.
    virtual void Update() = 0;
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    virtual void OnLinkedObjectDetaching() {}
    virtual void OnLinkedObjectAttached() {}
    virtual void OnTargetDetaching() {}
    virtual void OnTargetAttached() {}
    virtual void OnBeginCapture();
    virtual void OnValueChanged() {
        if (IsActive()) Update();
    }
    virtual void OnEndCapture() {
        if (!IsPaused()) EndForwardedCapture();
    }

    // For the destructors of derived classes that override hooks.
    void Close() {
        Enable(false);
        Disconnect();
    }
    void EndForwardedCapture() {
        if (std::exchange(captureForwarded_, false) && target_) target_->EndCapture();
    }
    bool IsCaptureForwarded() const { return captureForwarded_; }
    bool IsTriggerOnModify() const { return triggerOnModify_; }

    const Source* source_ = nullptr;
    Target* target_ = nullptr;

private:
    void OnSourceValueChanged() {
        const CTurn turn(*this);
        OnValueChanged();
    }
    void OnSwitched(bool on) override;
    void OnResumed() override {
        OnSwitched(false);
        OnSwitched(true);
    }

    bool triggerOnModify_ = false;
    bool captureForwarded_ = false;
    std::optional<TCaptureListeners<TBaseCaptureObjectLink>> listeners_;
};

// Copies the value.
template <class Source, class Target>
class TCaptureObjectLink : public TBaseCaptureObjectLink<Source, Target> {
public:
    using TBaseCaptureObjectLink<Source, Target>::TBaseCaptureObjectLink;

protected:
    void Update() override {
        if (this->source_ && this->target_) this->target_->SetValue(this->source_->GetValue());
    }
};

namespace Objects {

// Leaves a target alone that has the value already. Objects of another thread tell of each write, but later:
// two links that lead to each other would go on for ever.
template <class Source, class Target>
class TCopyingCaptureLink : public TCaptureObjectLink<Source, Target> {
public:
    using TCaptureObjectLink<Source, Target>::TCaptureObjectLink;

protected:
    void Update() override {
        if (!this->source_ || !this->target_) return;
        const uint64_t number = GetValueNumber(*this->source_);
        if (GetValueNumber(*this->target_) == number) return;
        SetCopy<decltype(this->source_->GetValue())>(*this->target_, this->source_->GetValue(), number);
    }
};

using CCaptureCurveLink = TCopyingCaptureLink<IConstCaptureCurve, ICaptureCurve>;
using CCaptureStringLink = TCaptureObjectLink<IConstCaptureString, ICaptureString>;
using CCaptureCustomPropertyLink = TCopyingCaptureLink<IConstCaptureCustomProperty, ICaptureCustomProperty>;

} // namespace Objects

template <class Source, class Target>
void TBaseCaptureObjectLink<Source, Target>::SetLinkedObject(const Source* source) {
    const bool wasEnabled = IsEnabled();
    Enable(false);
    listeners_.reset();
    OnLinkedObjectDetaching();
    source_ = source;
    if (source_)
        listeners_.emplace(*source_, this, &TBaseCaptureObjectLink::OnSourceValueChanged,
                           &TBaseCaptureObjectLink::OnBeginCapture, &TBaseCaptureObjectLink::OnEndCapture);
    OnLinkedObjectAttached();
    Enable(wasEnabled);
}

template <class Source, class Target>
void TBaseCaptureObjectLink<Source, Target>::SetTargetObject(Target* target) {
    OnTargetDetaching();
    target_ = target;
    OnTargetAttached();
    if (!triggerOnModify_ && target_) OnValueChanged();
}

template <class Source, class Target>
void TBaseCaptureObjectLink<Source, Target>::Disconnect() {
    // While the target is still there to hear it.
    EndForwardedCapture();
    SetTargetObject(nullptr);
    SetLinkedObject(nullptr);
}

template <class Source, class Target>
void TBaseCaptureObjectLink<Source, Target>::OnBeginCapture() {
    if (!IsActive() || !target_ || target_->IsCaptured()) return;
    captureForwarded_ = true;
    target_->BeginCapture();
}

template <class Source, class Target>
void TBaseCaptureObjectLink<Source, Target>::OnSwitched(bool on) {
    if (!source_) return;
    if (!on) {
        EndForwardedCapture();
        OnDisabled();
        return;
    }
    if (source_->IsCaptured()) OnBeginCapture();
    OnEnabled();
    if (!triggerOnModify_) OnValueChanged();
}

} // namespace Brisk::DataModel
