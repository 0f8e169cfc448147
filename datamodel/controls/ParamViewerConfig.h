#pragma once

#include "core/EventListener.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/ParamValueCurve.h"
#include "datamodel/Reverse.h"

// Widgets work in positions from 0 to 1 and know no values. Their controllers, which stand between them and
// the data model, live in this namespace. All of them belong to the GUI thread; what changes on another
// thread reaches them through proxies. They own none of the objects that they follow: those outlive them, or
// are replaced first.
namespace Brisk::DataModel::Controls {

// How one view maps the values of a parameter or of an axis to its positions.
class IParamViewerConfig : public virtual IReverse {
public:
    virtual const Objects::IConstParamInfo& GetParamInfo() const = 0;

    virtual void SetValueCurve(Objects::EParamValueCurve curve) = 0;
    // The caller keeps both functions alive.
    virtual void SetCurveFunctions(const Math::IFunction& positionToValue,
                                   const Math::IFunction& valueToPosition) = 0;
    // Equal ratios take equal distances; for ranges without 0.
    virtual void SetLogarithmic(bool logarithmic) = 0;
    // Off, the scale is a straight line whatever the parameter's own mapper does. No matter when logarithmic.
    virtual void SetUseParamMapper(bool use) = 0;

    // The view shows 1/zoom of the range; a zoom below 1 counts as 1.
    virtual void SetZoom(double zoom) = 0;
    virtual double GetZoom() const = 0;
    // Which part it shows: 0 the low end, 1 the high end.
    virtual void SetOffset(double offset) = 0;
    virtual double GetOffset() const = 0;

    // Lets discrete positions multiply as the view zooms in: by the largest power of the factor in the zoom,
    // or, with a factor of 1, by the whole part of the zoom.
    virtual void SetPositionsZoom(bool enable) = 0;
    virtual bool IsPositionsZoom() const = 0;
    virtual void SetPositionsZoomFactor(int32_t factor) = 0;
    // -1 for no limit.
    virtual void SetMaxPositionsZoom(int32_t max) = 0;

    // -1 for a continuous view. Parameters that are not real have no more positions than values.
    virtual void SetPositionsCount(int32_t count) = 0;
    virtual int32_t GetPositionsCount() const = 0;
    // In the whole range.
    virtual int32_t GetZoomedPositionsCount() const = 0;
    // In the part that the view shows.
    virtual double GetVisiblePositionsCount() const = 0;
    // As many as the parameter has values.
    virtual void ResetPositionsCount() = 0;

    // Positions outside of the view are below 0 or above 1, unless `clamp` is set.
    virtual double GetDefaultPosition(bool clamp) const = 0;
    virtual double GetMinPosition(bool clamp) const = 0;
    virtual double GetMaxPosition(bool clamp) const = 0;
    virtual double ValueToPosition(double value, bool clamp) const = 0;
    virtual double PositionToValue(double position) const = 0;

    // Every change of the mapping.
    virtual Core::IEventProvider& GetConfigChangedEvent() const = 0;
    virtual Core::IEventProvider& GetZoomChangedEvent() const = 0;
    virtual Core::IEventProvider& GetOffsetChangedEvent() const = 0;
    // Another info, not a change in it.
    virtual Core::IEventProvider& GetInfoChangedEvent() const = 0;
};

class CParamViewerConfig : public virtual IParamViewerConfig {
public:
    explicit CParamViewerConfig(const Objects::IConstParamInfo& info);
    CParamViewerConfig(const CParamViewerConfig&) = delete;
    CParamViewerConfig& operator=(const CParamViewerConfig&) = delete;

    void SetReverse(bool reverse) override;
    bool IsReverse() const override { return reverse_; }
    Core::IEventProvider& GetReverseChangedEvent() const override { return reverseChangedEvent_; }

    const Objects::IConstParamInfo& GetParamInfo() const override { return *info_; }
    void SetValueCurve(Objects::EParamValueCurve curve) override;
    void SetCurveFunctions(const Math::IFunction& positionToValue,
                           const Math::IFunction& valueToPosition) override;
    void SetLogarithmic(bool logarithmic) override { Set(logarithmic_, logarithmic); }
    void SetUseParamMapper(bool use) override { Set(useParamMapper_, use); }
    void SetZoom(double zoom) override;
    double GetZoom() const override { return zoom_; }
    void SetOffset(double offset) override;
    double GetOffset() const override { return offset_; }
    void SetPositionsZoom(bool enable) override { Set(positionsZoom_, enable); }
    bool IsPositionsZoom() const override { return positionsZoom_; }
    void SetPositionsZoomFactor(int32_t factor) override { Set(positionsZoomFactor_, factor); }
    void SetMaxPositionsZoom(int32_t max) override { Set(maxPositionsZoom_, max); }
    void SetPositionsCount(int32_t count) override;
    int32_t GetPositionsCount() const override { return positionsCount_; }
    int32_t GetZoomedPositionsCount() const override;
    double GetVisiblePositionsCount() const override;
    void ResetPositionsCount() override;

    double GetDefaultPosition(bool clamp) const override;
    double GetMinPosition(bool clamp) const override;
    double GetMaxPosition(bool clamp) const override;
    double ValueToPosition(double value, bool clamp) const override;
    double PositionToValue(double position) const override;

    Core::IEventProvider& GetConfigChangedEvent() const override { return configChangedEvent_; }
    Core::IEventProvider& GetZoomChangedEvent() const override { return zoomChangedEvent_; }
    Core::IEventProvider& GetOffsetChangedEvent() const override { return offsetChangedEvent_; }
    Core::IEventProvider& GetInfoChangedEvent() const override { return infoChangedEvent_; }

    virtual void SetPositionsCountSilently(int32_t count);
    void SetParamInfo(const Objects::IConstParamInfo& info);

private:
    template <class T>
    void Set(T& field, T value) {
        if (field == value) return;
        field = value;
        configChangedEvent_.Notify();
    }
    void RefreshFromInfo();
    int32_t GetNaturalPositionsCount() const;
    double GetPositionsFactor() const;
    double Quantize(double position) const;
    // The whole range on 0..1, before curve, direction and zoom.
    double Normalize(double value) const;
    double Denormalize(double position) const;

    const Objects::IConstParamInfo* info_;
    const Math::IFunction* positionToValue_;
    const Math::IFunction* valueToPosition_;
    int32_t positionsCount_ = -1;
    bool reverse_ = false;
    bool logarithmic_ = false;
    bool useParamMapper_ = true;
    bool positionsZoom_ = false;
    int32_t positionsZoomFactor_ = 1;
    int32_t maxPositionsZoom_ = -1;
    double zoom_ = 1;
    double offset_ = 0;
    mutable Core::CEventProvider reverseChangedEvent_;
    mutable Core::CEventProvider configChangedEvent_;
    mutable Core::CEventProvider zoomChangedEvent_;
    mutable Core::CEventProvider offsetChangedEvent_;
    mutable Core::CEventProvider infoChangedEvent_;
    Core::TEventListener<CParamViewerConfig> infoListener_{this, &CParamViewerConfig::RefreshFromInfo,
                                                           &info_->GetChangeEvent()};
};

} // namespace Brisk::DataModel::Controls
