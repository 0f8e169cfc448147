#pragma once

#include "datamodel/CaptureListeners.h"
#include "datamodel/LinkedValue.h"
#include "datamodel/links/LinkSwitch.h"

#include <memory>
#include <set>
#include <utility>
#include <vector>

namespace Brisk::DataModel {

// Makes one value of all its sources and writes it into all its targets. An object may be both. What the link
// writes does not set it off again. Of functions and texts that are both, the link takes what others gave
// them last, and no result, be it of another such link: so results do not grow with each change.
//
// The gesture of a source begins one on each target that has none. It ends with the gesture that began it,
// even if the link was disabled or paused meanwhile.
//
// The link owns none of its objects; it is disconnected or destroyed before they die. It runs on the thread
// of its sources.
template <class Source, class Target>
class TMultipleCaptureObjectLink : public CLinkSwitch {
public:
    ~TMultipleCaptureObjectLink() override {
        Enable(false);
        TMultipleCaptureObjectLink::Disconnect();
    }

    // Both ignore null. An enabled link writes the new value at once, unless it triggers on modify.
    void AddLinkedObject(const Source* source);
    void AddTargetObject(Target* target);
    // Leaves all sources.
    void DisconnectAll();
    // Leaves all sources and targets.
    void Disconnect() override;

    // With it, only changes of the sources write into the targets.
    void SetTriggerOnModify(bool triggerOnModify) { triggerOnModify_ = triggerOnModify; }

protected:
    using T = decltype(std::declval<const Source&>().GetValue());

    class CItem {
    public:
        CItem(TMultipleCaptureObjectLink& link, const Source& source)
            : link_(link),
              source_(source),
              listeners_(source, this, &CItem::OnValueChanged, &CItem::OnBegin, &CItem::OnEnd) {}
        const Source& GetSource() const { return source_; }

    private:
        void OnValueChanged() { link_.OnSourceValueChanged(source_); }
        void OnBegin() { link_.OnSourceBeginCapture(source_); }
        void OnEnd() { link_.OnSourceEndCapture(source_); }

        TMultipleCaptureObjectLink& link_;
        const Source& source_;
        TCaptureListeners<CItem> listeners_;
    };
    using CItems = std::vector<std::unique_ptr<CItem>>;

    // Writes the value of all sources. One of them changed, or null: something else did.
    virtual void Update(const Source* changedSource) = 0;
    virtual void OnLinkedObjectAdded() {}
    virtual void OnLinkedObjectsCleared() {}

    // After a change of the options.
    void Reapply() {
        if (IsEnabled() && !triggerOnModify_) RunUpdate(nullptr);
    }
    const CItems& GetItems() const { return items_; }
    // What the link makes its value of.
    T GetInput(const Source& source) const {
        return IsTarget(source) ? GetGivenValue<T>(source) : source.GetValue();
    }
    void WriteResult(Target& target, T value) const {
        TLinkedValue<T>* const linked = IsSource(target) ? GetLinkedValue<T>(target) : nullptr;
        if (linked)
            linked->SetResult(value);
        else
            target.SetValue(value);
    }
    // Calls `write` with each target. The lists may change meanwhile.
    template <class Write>
    void ForEachTarget(Write write) {
        for (size_t i = 0; i < targets_.size(); ++i)
            write(*targets_[i].object);
    }

private:
    struct STarget {
        Target* object;
        // Whose gesture began the target's own; null when that is none of the link's business.
        const Source* capturedBy = nullptr;
    };

    void OnSwitched(bool on) override;
    void OnSourceBeginCapture(const Source& source);
    void OnSourceEndCapture(const Source& source);
    void OnSourceValueChanged(const Source& source) {
        if (updating_ || IsResult(source)) return;
        const CTurn turn(*this);
        if (IsActive()) RunUpdate(&source);
    }
    bool IsSource(const Source& object) const { return sources_.count(&object) > 0; }
    bool IsTarget(const Source& object) const { return targetObjects_.count(&object) > 0; }
    // Whether such a link wrote what a source tells to be new. Objects of another thread tell it later, and
    // texts of an info tell of every change of it.
    bool IsResult(const Source& source) const {
        const TLinkedValue<T>* const linked = IsTarget(source) ? GetLinkedValue<T>(source) : nullptr;
        return linked && linked->IsResult();
    }
    void RunUpdate(const Source* changedSource) {
        const bool outer = std::exchange(updating_, true);
        Update(changedSource);
        updating_ = outer;
    }
    void OnAdded(const Source* source) {
        if (IsActive() && !triggerOnModify_ && !updating_) RunUpdate(source);
    }
    // Of one source, or of all.
    void EndCaptures(const Source* source);

    CItems items_;
    std::set<const Source*> sources_;
    std::vector<STarget> targets_;
    std::set<const Source*> targetObjects_;
    bool triggerOnModify_ = false;
    bool updating_ = false;
};

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::AddLinkedObject(const Source* source) {
    if (!source) return;
    items_.push_back(std::make_unique<CItem>(*this, *source));
    sources_.insert(source);
    OnLinkedObjectAdded();
    OnAdded(source);
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::AddTargetObject(Target* target) {
    if (!target) return;
    targets_.push_back({target});
    targetObjects_.insert(target);
    OnAdded(nullptr);
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::DisconnectAll() {
    items_.clear();
    sources_.clear();
    EndCaptures(nullptr);
    OnLinkedObjectsCleared();
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::Disconnect() {
    DisconnectAll();
    targets_.clear();
    targetObjects_.clear();
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::OnSwitched(bool on) {
    if (!on || IsPaused()) return;
    for (size_t i = 0; i < items_.size(); ++i)
        if (items_[i]->GetSource().IsCaptured()) OnSourceBeginCapture(items_[i]->GetSource());
    if (!triggerOnModify_ && !updating_) RunUpdate(nullptr);
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::OnSourceBeginCapture(const Source& source) {
    if (!IsActive()) return;
    for (size_t i = 0; i < targets_.size(); ++i) {
        Target& target = *targets_[i].object;
        if (&source == &target || target.IsCaptured()) continue;
        targets_[i].capturedBy = &source;
        target.BeginCapture();
    }
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::OnSourceEndCapture(const Source& source) {
    EndCaptures(&source);
}

template <class Source, class Target>
void TMultipleCaptureObjectLink<Source, Target>::EndCaptures(const Source* source) {
    for (size_t i = 0; i < targets_.size(); ++i) {
        const Source* const capturedBy = targets_[i].capturedBy;
        if (!capturedBy || (source && capturedBy != source)) continue;
        targets_[i].capturedBy = nullptr;
        targets_[i].object->EndCapture();
    }
}

} // namespace Brisk::DataModel
