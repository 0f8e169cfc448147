#pragma once

#include "core/containers/StringMap.h"
#include "datamodel/CaptureValues.h"
#include "datamodel/wrappers/CaptureSource.h"
#include "math/formula/FormulaFactory.h"

#include <memory>

namespace Brisk::DataModel::Objects {

// Keeps a formula while the bases that show its function are built and destroyed.
template <class I>
class TFormulaHolder {
protected:
    explicit TFormulaHolder(Math::TIParametrizedFunction<I>* formula) : formula_(formula) {}
    std::unique_ptr<Math::TIParametrizedFunction<I>> formula_;
};

// A read-only parameter, curve or surface whose value is a formula over other objects. Each name of the
// formula follows the object that it is connected to: every change goes into the formula and is announced as
// this object's own, and the gestures on all of them are announced as one. IsCaptured stays false. The
// connected objects belong to others and outlive the connection.
//
// I is what the formula gives, Base the read-only object that shows it, Wrapper the interface of that object
// with IDisconnect.
template <class I, class Base, class Wrapper>
class TParametrizedCaptureObject : private TFormulaHolder<I>,
                                   public Base,
                                   public virtual Wrapper,
                                   private CGestures {
public:
    // Takes over the formula.
    explicit TParametrizedCaptureObject(Math::TIParametrizedFunction<I>* formula)
        : TFormulaHolder<I>(formula), Base(formula->GetFunction(), 0) {}
    ~TParametrizedCaptureObject() override { TParametrizedCaptureObject::Disconnect(); }

    // The id is a name of the formula; an object connected to it before is left. An empty id connects
    // nothing.
    void ConnectParam(const char* id, const IConstCaptureParam& object) { Connect(params_, id, object); }
    void ConnectCurve(const char* id, const IConstCaptureCurve& object) { Connect(curves_, id, object); }
    void ConnectSurface(const char* id, const IConstCaptureSurface& object) {
        Connect(surfaces_, id, object);
    }

    // Leaves all objects. The formula keeps their last values.
    void Disconnect() override {
        ForgetGestures();
        params_.clear();
        curves_.clear();
        surfaces_.clear();
    }

private:
    template <class Object>
    class THandler : public CCaptureSource {
    public:
        THandler(TParametrizedCaptureObject& owner, const char* name, const Object& object)
            : CCaptureSource(object, owner), owner_(owner), name_(name), object_(object) {}

        void OnValueChanged() override {
            if (owner_.SetParameter(name_, object_.GetValue())) owner_.valueChangedEvent_.Notify();
        }

    private:
        TParametrizedCaptureObject& owner_;
        Core::CCharString name_;
        const Object& object_;
    };
    template <class Object>
    using THandlers = Containers::TStringMap<std::unique_ptr<THandler<Object>>>;

    template <class Object>
    void Connect(THandlers<Object>& handlers, const char* id, const Object& object) {
        if (!id || !*id) return;
        std::unique_ptr<THandler<Object>>& handler = handlers[id];
        // The old one first: it may follow the same object.
        handler.reset();
        handler = std::make_unique<THandler<Object>>(*this, id, object);
        handler->OnValueChanged();
    }

    bool SetParameter(const char* name, double value) {
        return this->formula_->SetParameterValue(name, value);
    }
    bool SetParameter(const char* name, const Math::IFunction& curve) {
        return this->formula_->SetParameterFunction(name, curve);
    }
    bool SetParameter(const char* name, const Math::IBinaryFunction& surface) {
        return this->formula_->SetParameterBinaryFunction(name, surface);
    }

    void OnGesture(bool begin) override { this->NotifyCapture(begin); }

    THandlers<IConstCaptureParam> params_;
    THandlers<IConstCaptureCurve> curves_;
    THandlers<IConstCaptureSurface> surfaces_;
};

using CFormulaParam = TParametrizedCaptureObject<Math::IConstant, CConstantToCaptureParamAdapter,
                                                 TIConstCaptureObjectWrapper<double, IConstParamInfo>>;
using CFormulaCurve =
    TParametrizedCaptureObject<Math::IFunction, CConstCaptureCurve,
                               TIConstCaptureObjectWrapper<const Math::IFunction&, IConstCurveInfo>>;
using CFormulaSurface =
    TParametrizedCaptureObject<Math::IBinaryFunction, CConstCaptureSurface,
                               TIConstCaptureObjectWrapper<const Math::IBinaryFunction&, IConstSurfaceInfo>>;

} // namespace Brisk::DataModel::Objects
