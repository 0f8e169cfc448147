#pragma once

#include "core/Align.h"
#include "core/EventProvider.h"

namespace Brisk::Layout {

// How a group places one of its children; the group keeps a record for each. Setters notify a change only.
class ILayoutOptions {
public:
    virtual ~ILayoutOptions() = default;

    // Inside the space that the group gives the child.
    virtual void SetVAlign(Core::Align::EVAlign align) = 0;
    virtual void SetHAlign(Core::Align::EHAlign align) = 0;
    // A fixed place, counted from the edge of the group. Nothing takes it back.
    virtual void SetHPosition(int32_t position) = 0;
    virtual void SetVPosition(int32_t position) = 0;
    // A share of the room inside the group's margins; negative for none.
    virtual void SetWidthFraction(float fraction) = 0;
    virtual void SetHeightFraction(float fraction) = 0;
    // The weight with which the child takes part when free room is shared out; 0 for not at all.
    virtual void SetFlex(float flex) = 0;

    virtual Core::Align::EVAlign GetVAlign() const = 0;
    virtual Core::Align::EHAlign GetHAlign() const = 0;
    virtual int32_t GetHPosition() const = 0;
    virtual int32_t GetVPosition() const = 0;
    virtual float GetWidthFraction() const = 0;
    virtual float GetHeightFraction() const = 0;
    virtual float GetFlex() const = 0;

    virtual Core::IEventProvider& GetChangedEvent() const = 0;
};

// Centred, without a fixed place, with the size it has.
class CLayoutOptions : public virtual ILayoutOptions {
public:
    CLayoutOptions() = default;
    // Listeners stay with the original.
    CLayoutOptions(const CLayoutOptions& other) : ILayoutOptions(), values_(other.values_) {}
    CLayoutOptions& operator=(const CLayoutOptions&) = delete;

    void SetVAlign(Core::Align::EVAlign align) override { Set(values_.vAlign, align); }
    void SetHAlign(Core::Align::EHAlign align) override { Set(values_.hAlign, align); }
    void SetHPosition(int32_t position) override { SetPosition(values_.hPosition, position); }
    void SetVPosition(int32_t position) override { SetPosition(values_.vPosition, position); }
    void SetWidthFraction(float fraction) override { Set(values_.widthFraction, fraction); }
    void SetHeightFraction(float fraction) override { Set(values_.heightFraction, fraction); }
    void SetFlex(float flex) override { Set(values_.flex, flex); }

    Core::Align::EVAlign GetVAlign() const override { return values_.vAlign; }
    Core::Align::EHAlign GetHAlign() const override { return values_.hAlign; }
    // 0 while there is none.
    int32_t GetHPosition() const override { return values_.hPosition.value; }
    int32_t GetVPosition() const override { return values_.vPosition.value; }
    bool HasHPosition() const { return values_.hPosition.set; }
    bool HasVPosition() const { return values_.vPosition.set; }
    float GetWidthFraction() const override { return values_.widthFraction; }
    float GetHeightFraction() const override { return values_.heightFraction; }
    float GetFlex() const override { return values_.flex; }

    Core::IEventProvider& GetChangedEvent() const override { return changedEvent_; }

private:
    struct CPosition {
        int32_t value = 0;
        bool set = false;
    };
    struct CValues {
        Core::Align::EHAlign hAlign = Core::Align::EHAlign::Center;
        Core::Align::EVAlign vAlign = Core::Align::EVAlign::Center;
        CPosition hPosition;
        CPosition vPosition;
        float widthFraction = -1;
        float heightFraction = -1;
        float flex = 0;
    };

    template <class T>
    void Set(T& field, T value) {
        if (field == value) return;
        field = value;
        changedEvent_.Notify();
    }

    void SetPosition(CPosition& position, int32_t value) {
        if (position.set && position.value == value) return;
        position = {value, true};
        changedEvent_.Notify();
    }

    CValues values_;
    mutable Core::CEventProvider changedEvent_;
};

} // namespace Brisk::Layout
