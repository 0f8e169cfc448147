#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "skin/model/AttributeKeywords.h"
#include "skin/ui/SkinUIElementsHandler.h"

// How widgets get to the objects of the model.
namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using namespace DataModel::Controls;
using Containers::AttributeEquals;
using Containers::GetIntAttribute;
using DataModel::TCaptureValueWrapper;

namespace {

class CFallback : public virtual Core::ICommand, public virtual Core::IDisconnect {
public:
    explicit CFallback(std::function<void()> restore) : restore_(std::move(restore)) {}
    void Execute() override { restore_(); }
    void Disconnect() override { restore_(); }

private:
    std::function<void()> restore_;
};

// Also finds what only fields may write to.
class CFieldConnect : public TConnectByRefCommand<Core::TIConnect<ICaptureString>, ICaptureString> {
public:
    CFieldConnect(const ISkinDynamicObjectsDictionary& dictionary, Core::TIConnect<ICaptureString>& field,
                  const char* id)
        : TConnectByRefCommand(&dictionary, &field, &Core::TIConnect<ICaptureString>::Connect, id),
          dictionary_(dictionary),
          field_(field),
          id_(id) {}

    bool Execute() override {
        Runtime::IDynamicObject* const object = dictionary_.Find(id_.Get());
        auto* const secret = object ? Runtime::GetInterface<ISecretString>(*object) : nullptr;
        if (!secret) return TConnectByRefCommand::Execute();
        field_.Connect(secret->GetInput());
        return true;
    }

private:
    const ISkinDynamicObjectsDictionary& dictionary_;
    Core::TIConnect<ICaptureString>& field_;
    DataModel::CNullableText id_;
};

} // namespace

void CSkinUIElementsHandler::AddFallback(const char* id, std::function<void()> restore) {
    auto* const fallback = new CFallback(std::move(restore));
    skinUI_.AddDisconnectCommand(fallback);
    modelFactory_.AddItemFollower(*fallback, id);
}

template <class Object>
void CSkinUIElementsHandler::BindTo(Core::TIConnect<Object>& target, const char* id, Object& fallback) {
    modelFactory_.Connect(&target, &Core::TIConnect<Object>::Connect, id);
    AddFallback(id, [&target, &fallback] { target.Connect(fallback); });
}

void CSkinUIElementsHandler::BindString(Core::TIConnect<ICaptureString>& target, const Attributes& attributes,
                                        const char* prefix) {
    const char* const id = GetId(attributes, prefix, "string_id");
    modelFactory_.AddLinkCommand(new CFieldConnect(modelFactory_.GetDictionary(), target, id));
    AddFallback(id, [&target, &fallback = GetModel().GetFallbackString()] { target.Connect(fallback); });
}

void CSkinUIElementsHandler::BindConstString(Core::TIConnect<const IConstCaptureString>& target,
                                             const Attributes& attributes, const char* prefix) {
    BindTo<const IConstCaptureString>(target, GetId(attributes, prefix, "string_id"),
                                      GetModel().GetFallbackString());
}

void CSkinUIElementsHandler::BindParam(Core::TIConnect<ICaptureParam>& target, const Attributes& attributes,
                                       const char* prefix) {
    BindTo(target, GetId(attributes, prefix, "param_id"), GetModel().GetFallbackParam());
}

void CSkinUIElementsHandler::BindConstParam(Core::TIConnect<const IConstCaptureParam>& target,
                                            const Attributes& attributes) {
    BindTo<const IConstCaptureParam>(target, attributes.GetValue("param_id"), GetModel().GetFallbackParam());
}

void CSkinUIElementsHandler::BindParamInfo(CParamViewerConfig& target, const Attributes& attributes,
                                           const char* prefix) {
    const char* const id = GetId(attributes, prefix, "param_info_id");
    modelFactory_.Connect(&target, &CParamViewerConfig::SetParamInfo, id);
    const IConstCaptureParam& fallback = GetModel().GetFallbackParam();
    AddFallback(id, [&target, &fallback] { target.SetParamInfo(fallback.GetInfo()); });
}

void CSkinUIElementsHandler::BindConstCurve(Core::TIConnect<const IConstCaptureCurve>& target,
                                            const Attributes& attributes, const char* prefix) {
    BindTo<const IConstCaptureCurve>(target, GetId(attributes, prefix, "curve_id"),
                                     GetModel().GetFallbackCurve());
}

void CSkinUIElementsHandler::BindConstSurface(Core::TIConnect<const IConstCaptureSurface>& target,
                                              const Attributes& attributes) {
    BindTo<const IConstCaptureSurface>(target, attributes.GetValue("surface_id"),
                                       GetModel().GetFallbackSurface());
}

void CSkinUIElementsHandler::BindAction(Core::TIConnect<IConstAction>& target, const Attributes& attributes) {
    const char* const id = attributes.GetValue("action");
    BindTo<IConstAction>(target, id ? id : attributes.GetValue("action_id"), GetModel().GetFallbackAction());
}

const char* CSkinUIElementsHandler::GetId(const Attributes& attributes, const char* prefix,
                                          const char* name) {
    return attributes.GetValue((std::string(prefix) + name).c_str());
}

bool CSkinUIElementsHandler::ReadViewerConfig(IParamViewerConfig& config, const Attributes& attributes,
                                              const char* prefix) {
    const std::string start(prefix);
    const auto readInt = [&](const char* name, int defaultValue) {
        return GetIntAttribute(attributes, (start + name).c_str(), defaultValue);
    };
    const auto readNumber = [&](const char* name, double defaultValue) {
        return Containers::GetDoubleAttribute(attributes, (start + name).c_str(), defaultValue);
    };
    const auto equals = [&](const char* name, const char* text) {
        return AttributeEquals(attributes, (start + name).c_str(), text);
    };
    const int count = readInt("positions_count", -1);
    if (count != -1) config.SetPositionsCount(count);
    config.SetValueCurve(ReadResponseCurve(attributes, (start + "response_curve").c_str()));
    bool ok = modelFactory_.CreateReverseParam(config, attributes, prefix);
    config.SetZoom(readNumber("zoom", 1));
    config.SetOffset(readNumber("offset", 0));
    config.SetPositionsZoom(equals("enable_positions_zoom", "true"));
    config.SetPositionsZoomFactor(readInt("positions_zoom_base_factor", 1));
    config.SetMaxPositionsZoom(readInt("max_positions_zoom", -1));
    config.SetLogarithmic(equals("scale", "log"));
    config.SetUseParamMapper(!equals("use_parameter_curve", "false"));

    const auto publish = [&](const CSkinProperty& property, auto get, auto set,
                             Core::IEventProvider* changed) {
        ok =
            Publish(attributes, property,
                    [&] { return new TCaptureValueWrapper(&config, get, set, nullptr, nullptr, changed); }) &&
            ok;
    };
    publish({start + "positions_count", EParamType::Integer, 0, 1, nullptr, nullptr,
             config.GetZoomedPositionsCount()},
            &IParamViewerConfig::GetPositionsCount, &IParamViewerConfig::SetPositionsCount, nullptr);
    publish({start + "zoom", EParamType::Real, 1, readNumber("max_zoom", 10)}, &IParamViewerConfig::GetZoom,
            &IParamViewerConfig::SetZoom, &config.GetZoomChangedEvent());
    publish({start + "offset", EParamType::Real, 0, 1}, &IParamViewerConfig::GetOffset,
            &IParamViewerConfig::SetOffset, &config.GetOffsetChangedEvent());
    return ok;
}

bool CSkinUIElementsHandler::SetupParamControl(CParamControl& control, const Attributes& attributes,
                                               const char* prefix) {
    const std::string start(prefix);
    const bool ok = ReadViewerConfig(control, attributes, prefix);
    control.SetFineSteps(GetIntAttribute(attributes, (start + "fine_ratio").c_str(), 10));
    skinUI_.AddCapture(control);
    const Core::IConstCapture& capture = control.GetCapture();
    return Publish(attributes, {start + "value", EParamType::Integer, 0, 1},
                   [&] {
                       return new TCaptureValueWrapper(
                           &control, &CParamControl::GetPosition, &CParamControl::SetPosition,
                           &CParamControl::BeginMirrorCapture, &CParamControl::RepeatMirrorCapture,
                           &control.GetPositionChangedEvent(), &capture.GetBeginCaptureEvent(),
                           &capture.GetEndCaptureEvent());
                   }) &&
           ok;
}

bool CSkinUIElementsHandler::PublishMeterValue(IParamViewer& meter, const Attributes& attributes) {
    const bool ok = ReadViewerConfig(meter, attributes);
    const Core::IConstCapture& capture = meter.GetCapture();
    return Publish(attributes, {"value", EParamType::Real, 0, 1},
                   [&] {
                       return new DataModel::TConstCaptureValueWrapper(
                           &meter, &IParamViewer::GetPosition, &meter.GetPositionChangedEvent(),
                           &capture.GetBeginCaptureEvent(), &capture.GetEndCaptureEvent());
                   }) &&
           ok;
}

bool CSkinUIElementsHandler::ReadCurveViewerConfig(ICurveViewer& viewer, const Attributes& attributes,
                                                   const char* prefix) {
    const std::string start(prefix);
    bool ok = ReadViewerConfig(viewer.GetXAxisConfig(), attributes, (start + "x_").c_str());
    ok = ReadViewerConfig(viewer.GetYAxisConfig(), attributes, (start + "y_").c_str()) && ok;
    viewer.SetViewFlag(AttributeEquals(attributes, "orientation", "vertical"));
    return Publish(attributes, {start + "orientation", EParamType::Boolean, 0, 1, "horizontal;vertical"},
                   [&] {
                       return new TCaptureValueWrapper(&viewer, &ICurveViewer::GetViewFlag,
                                                       &ICurveViewer::SetViewFlag);
                   }) &&
           ok;
}

bool CSkinUIElementsHandler::ReadSurfaceViewerConfig(ISurfaceViewer& viewer, const Attributes& attributes,
                                                     const char* prefix) {
    const std::string start(prefix);
    bool ok = ReadViewerConfig(viewer.GetXAxisConfig(), attributes, (start + "x_").c_str());
    ok = ReadViewerConfig(viewer.GetYAxisConfig(), attributes, (start + "y_").c_str()) && ok;
    return ReadViewerConfig(viewer.GetZAxisConfig(), attributes, (start + "z_").c_str()) && ok;
}

} // namespace Brisk::AppEngine
