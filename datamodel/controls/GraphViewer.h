/*
 * Gives drawers of curves and surfaces a viewer that speaks in axis positions rather than values.
 * A change of the object's value arrives through Update and leaves as the update event; a change
 * of an axis configuration leaves as the configuration event and then as an update, while zooming
 * has an event of its own. The template holds what both viewers need, and the surface viewer adds
 * a Z axis that reports to the same listeners. The object shown is held by pointer, so it outlives
 * the viewer or is replaced through Connect first.
 */
#pragma once

#include "datamodel/CurveInfo.h"
#include "datamodel/controls/Followed.h"
#include "datamodel/controls/ParamViewerConfig.h"

// What the drawers of curves and surfaces see: positions on one configuration for each axis, and the event
// that tells them to draw again.
namespace Brisk::DataModel::Controls {

// The capture state is that of the object shown.
class IGraphViewer : public virtual Core::IConstCapture {
public:
    virtual IParamViewerConfig& GetXAxisConfig() = 0;
    virtual const IParamViewerConfig& GetXAxisConfig() const = 0;
    virtual IParamViewerConfig& GetYAxisConfig() = 0;
    virtual const IParamViewerConfig& GetYAxisConfig() const = 0;
    // On all axes.
    virtual void ResetPositionsCount() = 0;
    virtual Core::IEventProvider& GetUpdateEvent() const = 0;
    // An update follows, so whoever listens to both is called twice for one change.
    virtual Core::IEventProvider& GetConfigChangedEvent() const = 0;
    // The viewer sends no update with it, so a drawer that depends on the zoom listens to this
    // too.
    virtual Core::IEventProvider& GetZoomChangedEvent() const = 0;
};

class ICurveViewer : public virtual IGraphViewer {
public:
    // Whether the X axis runs vertically.
    virtual void SetViewFlag(bool vertical) = 0;
    virtual bool GetViewFlag() const = 0;
    virtual const Objects::IConstCaptureCurve& GetCurve() const = 0;
    // On the Y axis, at a position on the X axis.
    virtual double GetCurvePosition(double xPosition, bool clamp) const = 0;
};

class ISurfaceViewer : public virtual IGraphViewer {
public:
    virtual IParamViewerConfig& GetZAxisConfig() = 0;
    virtual const IParamViewerConfig& GetZAxisConfig() const = 0;
    // On the Z axis, at positions on the others.
    virtual double GetSurfacePosition(double xPosition, double yPosition, bool clamp) const = 0;
    virtual const Objects::IConstCaptureSurface& GetSurface() const = 0;
};

// What both viewers share.
template <class Interface, class Object>
class TGraphViewer : public TObjectViewer<Interface, Object>, public virtual Core::TIConnect<const Object> {
public:
    IParamViewerConfig& GetXAxisConfig() override { return xConfig_; }
    const IParamViewerConfig& GetXAxisConfig() const override { return xConfig_; }
    IParamViewerConfig& GetYAxisConfig() override { return yConfig_; }
    const IParamViewerConfig& GetYAxisConfig() const override { return yConfig_; }
    void ResetPositionsCount() override;
    Core::IEventProvider& GetUpdateEvent() const override { return updateEvent_; }
    Core::IEventProvider& GetConfigChangedEvent() const override { return configChangedEvent_; }
    Core::IEventProvider& GetZoomChangedEvent() const override { return zoomChangedEvent_; }
    void Connect(const Object& object) override;
    void Update() override { updateEvent_.Notify(); }

protected:
    explicit TGraphViewer(const Object& object);
    // Called once for an axis, when the viewer is built. Moving to another object keeps the
    // connection, since the configuration stays and gets a new description.
    void ListenTo(CParamViewerConfig& axis);
    void OnAxisConfigChanged();

private:
    void OnAxisZoomChanged() { zoomChangedEvent_.Notify(); }

    mutable Core::CEventProvider updateEvent_;
    mutable Core::CEventProvider configChangedEvent_;
    mutable Core::CEventProvider zoomChangedEvent_;
    // One command serves all axes, so it does not tell which of them changed.
    Core::TCommand<TGraphViewer> axisConfigListener_{this, &TGraphViewer::OnAxisConfigChanged};
    Core::TCommand<TGraphViewer> axisZoomListener_{this, &TGraphViewer::OnAxisZoomChanged};

protected:
    // Declared after the listeners and so destroyed before them: no configuration is left with a
    // listener that is gone.
    CParamViewerConfig xConfig_;
    CParamViewerConfig yConfig_;
};

// Users of this header link to the instantiations in the .cpp file, as they cannot see the
// definitions of the larger members.
extern template class TGraphViewer<ICurveViewer, Objects::IConstCaptureCurve>;
extern template class TGraphViewer<ISurfaceViewer, Objects::IConstCaptureSurface>;

class CCurveViewer : public TGraphViewer<ICurveViewer, Objects::IConstCaptureCurve> {
public:
    explicit CCurveViewer(const Objects::IConstCaptureCurve& curve) : TGraphViewer(curve) {}

    void SetViewFlag(bool vertical) override;
    bool GetViewFlag() const override { return vertical_; }
    const Objects::IConstCaptureCurve& GetCurve() const override { return GetObject(); }
    double GetCurvePosition(double xPosition, bool clamp) const override;

private:
    // Kept for drawers: GetCurvePosition ignores it and takes a position along the X axis either
    // way.
    bool vertical_ = false;
};

class CSurfaceViewer : public TGraphViewer<ISurfaceViewer, Objects::IConstCaptureSurface> {
public:
    explicit CSurfaceViewer(const Objects::IConstCaptureSurface& surface);

    IParamViewerConfig& GetZAxisConfig() override { return zConfig_; }
    const IParamViewerConfig& GetZAxisConfig() const override { return zConfig_; }
    double GetSurfacePosition(double xPosition, double yPosition, bool clamp) const override;
    void ResetPositionsCount() override;
    const Objects::IConstCaptureSurface& GetSurface() const override { return GetObject(); }
    void Connect(const Objects::IConstCaptureSurface& surface) override { ConnectSurface(surface); }
    // Connect comes here, so a derived viewer overrides this one. It adds the Z axis, which the
    // template does not know.
    virtual void ConnectSurface(const Objects::IConstCaptureSurface& surface);

private:
    CParamViewerConfig zConfig_;
};

} // namespace Brisk::DataModel::Controls
