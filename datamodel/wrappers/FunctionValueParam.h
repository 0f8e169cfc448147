#pragma once

#include "datamodel/CaptureValues.h"
#include "datamodel/wrappers/CaptureSource.h"

#include <array>
#include <memory>
#include <optional>

namespace Brisk::DataModel::Objects {

// A read-only parameter whose value is that of a curve or surface at the values of other parameters. It reads
// them at each GetValue, announces every change of any of them, and takes its info from the function's value
// axis. While something is missing it has the default of its info. The sources belong to others and outlive
// the binding.
template <class Function, size_t ArgumentCount>
class TFunctionValueParam : public TConstCaptureObject<double, IConstParamInfo, CParamInfo>,
                            public virtual TIConstCaptureObjectWrapper<double, IConstParamInfo>,
                            private CGestures {
public:
    ~TFunctionValueParam() override;

    double GetValue() const override;
    void SetXParam(const IConstCaptureParam* param) { SetParam(0, param); }
    // Leaves every source.
    void Disconnect() override;

protected:
    TFunctionValueParam() = default;

    void SetFunction(const Function* function);
    void SetParam(size_t index, const IConstCaptureParam* param);

private:
    class CSource : public CCaptureSource {
    public:
        template <class Source>
        CSource(const Source& source, TFunctionValueParam& owner)
            : CCaptureSource(source, owner), owner_(owner) {}

    protected:
        void OnValueChanged() override { owner_.valueChangedEvent_.Notify(); }

    private:
        TFunctionValueParam& owner_;
    };

    void OnGesture(bool begin) override { SetCaptured(begin); }
    void OnFunctionInfoChanged();

    const Function* function_ = nullptr;
    std::array<const IConstCaptureParam*, ArgumentCount> params_{};
    std::optional<CSource> functionSource_;
    std::array<std::optional<CSource>, ArgumentCount> paramSources_;
    Core::TCommand<TFunctionValueParam> infoListener_{this, &TFunctionValueParam::OnFunctionInfoChanged};
};

extern template class TFunctionValueParam<IConstCaptureCurve, 1>;
extern template class TFunctionValueParam<IConstCaptureSurface, 2>;

class CCaptureCurveValueParam : public TFunctionValueParam<IConstCaptureCurve, 1> {
public:
    CCaptureCurveValueParam(const IConstCaptureCurve* curve, const IConstCaptureParam* x) {
        SetCurve(curve);
        SetXParam(x);
    }
    void SetCurve(const IConstCaptureCurve* curve) { SetFunction(curve); }
};

class CCaptureSurfaceValueParam : public TFunctionValueParam<IConstCaptureSurface, 2> {
public:
    CCaptureSurfaceValueParam(const IConstCaptureSurface* surface, const IConstCaptureParam* x,
                              const IConstCaptureParam* y) {
        SetSurface(surface);
        SetXParam(x);
        SetYParam(y);
    }
    void SetSurface(const IConstCaptureSurface* surface) { SetFunction(surface); }
    void SetYParam(const IConstCaptureParam* param) { SetParam(1, param); }
};

} // namespace Brisk::DataModel::Objects
