/*
 * Turns the attributes of skin elements into objects of the model, in two passes. The pre-parse
 * functions run first and tell the factory which ids an element, its script or its formula refers
 * to, and whether the element itself is persistent or exposed. The parse functions then ask the
 * exposure for the flags of their own id and leave the object out when nobody wants it, so a
 * reference that the first pass misses can cost the object that it names. What is made goes to the
 * model under its id, and its sources are connected by id through the factory. A skipped object
 * counts as success: false stands for an error in the element.
 */
#include "datamodel/links/CaptureParamAnimation.h"
#include "datamodel/wrappers/FunctionValueParam.h"
#include "datamodel/wrappers/ObjectOverTime.h"
#include "math/Constant.h"
#include "skin/model/FormulaNames.h"
#include "skin/model/ModelElements.h"

// Elements that declare an object with a value. An object that nobody refers to is not made.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;
using FlagsQuery = uint32_t (ISkinModelExposure::*)(const char*) const;

// Null, and a message, when there is no id.
const char* ReadId(const CSkinModelFactory& factory, const Attributes& attributes, const char* kind) {
    const char* const id = attributes.GetValue("id");
    // An id attribute that is there but empty counts as missing and gives the same message.
    if (id && *id) return id;
    factory.Fail("Cannot create " + std::string(kind) + ", id field is empty.");
    return nullptr;
}

// The info of a parameter, or of each axis.
bool ReadInfo(CSkinModelFactory& factory, CParamInfo& info, const Attributes& attributes) {
    // No prefix for a single parameter. The overloads below pass one for each axis, so that one
    // element can describe two or three of them.
    return factory.ReadParamInfo(info, attributes, nullptr);
}
bool ReadInfo(CSkinModelFactory& factory, CCurveInfo& info, const Attributes& attributes) {
    const bool ok = factory.ReadParamInfo(info.GetXInfo(), attributes, "x_");
    // The call stands before ok in the condition, so the y axis is read even when the x axis has
    // failed. The other way round, && would skip it.
    return factory.ReadParamInfo(info.GetYInfo(), attributes, "y_") && ok;
}
bool ReadInfo(CSkinModelFactory& factory, CSurfaceInfo& info, const Attributes& attributes) {
    bool ok = factory.ReadParamInfo(info.GetXInfo(), attributes, "x_");
    // As with curves, a failed axis does not keep the next from being read, and one failure is
    // enough for a false result.
    ok = factory.ReadParamInfo(info.GetYInfo(), attributes, "y_") && ok;
    return factory.ReadParamInfo(info.GetZInfo(), attributes, "z_") && ok;
}

// Keeps a listener connected until the model disconnects.
class CEventConnector : public virtual Core::IDisconnect {
public:
    // Neither reference is owned, so the event and the listener must still be alive when the model
    // calls Disconnect. Destroying the connector does not disconnect by itself.
    CEventConnector(Core::IEventProvider& event, Core::ICommand& listener)
        : event_(event), listener_(listener) {
        event_.Connect(listener_);
    }
    void Disconnect() override { event_.DisconnectAll(&listener_); }

private:
    Core::IEventProvider& event_;
    Core::ICommand& listener_;
};

bool ParseParam(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "parameter");
    if (!id) return false;
    const uint32_t flags = factory.GetExposure().GetParamFlags(id);
    if (flags == 0) return true;

    auto* const param = new CCaptureParam;
    // A failure is remembered instead of returned at once. The parameter is still added, with
    // whatever was read, and can be found by its id, but it gets no script and the result is
    // false.
    const bool isRead = ReadInfo(factory, param->GetInfo(), attributes);
    // The default is known once the info has been read. Setting the value before the model gets
    // the parameter means that whoever finds it there sees the default already.
    param->SetValue(param->GetInfo().GetDefault());
    if (!factory.GetModel().AddParam(id, param, flags, 1)) return false;
    factory.ReadPersistentAndExposed(id, attributes);

    const char* const code = isRead ? attributes.GetValue("on_value_changed_script") : nullptr;
    // Without a script there is nothing to connect, be it that the attribute is missing, the info
    // was wrong or AddScript gave null. None of these changes the result here.
    if (Core::ICommand* const script = code ? factory.AddScript(code, id, id) : nullptr)
        factory.GetModel().AddDisconnect(new CEventConnector(param->GetValueChangedEvent(), *script), 1);
    return isRead;
}

bool ParseCurve(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "curve");
    if (!id) return false;
    const uint32_t flags = factory.GetExposure().GetCurveFlags(id);
    if (flags == 0) return true;

    auto* const curve = new CCaptureCurve;
    const bool isRead = ReadInfo(factory, curve->GetInfo(), attributes);
    // A curve starts as a constant taken from the info of its y axis, so that info must have been
    // read before. With a y default of 0.5 the curve is 0.5 at every x.
    curve->SetValue(Math::CConstantFunction(curve->GetInfo().GetYInfo().GetDefault()));
    const bool isAdded = factory.GetModel().AddCurve(id, curve, flags, 1);
    factory.ReadPersistentAndExposed(id, attributes);
    return isRead && isAdded;
}

bool ParseString(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "string");
    if (!id) return false;
    const uint32_t flags = factory.GetExposure().GetStringFlags(id);
    if (flags == 0) return true;

    const bool isSecret = Containers::AttributeEquals(attributes, "secret", "true");
    // The choice is made here alone. Both kinds are held by one pointer type, and the steps below
    // are the same for them.
    auto* const string = isSecret ? new CKeptSecret : new CCaptureString;
    string->GetInfo().SetDefaultValue(attributes.GetValue("default"));
    factory.ReadNameAndComment(string->GetInfo(), attributes, nullptr);
    // Taken back from the info and not from the attribute, so that value and default agree even
    // when the attribute is missing and the info was given null.
    string->SetValue(string->GetInfo().GetDefaultValue());
    factory.GetModel().AddString(id, string, flags, 1);
    factory.ReadPersistentAndExposed(id, attributes);
    return true;
}

bool ParseProperty(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "property");
    if (!id) return false;
    const uint32_t flags = factory.GetExposure().GetCustomPropertyFlags(id);
    if (flags == 0) return true;

    // Properties have no default attribute, so a new one keeps the value that its constructor gave
    // it.
    auto* const property = new CCaptureCustomProperty;
    factory.ReadNameAndComment(property->GetInfo(), attributes, nullptr);
    factory.GetModel().AddCustomProperty(id, property, flags, 1);
    factory.ReadPersistentAndExposed(id, attributes);
    return true;
}

// The name of a formula's variable. The first pass takes no chances with one that the element names itself,
// and notes all names of the formula.
const char* ReadVariable(const Attributes& attributes, const char* attribute, const char* usual,
                         bool preParse) {
    // Without the attribute both passes use the usual name. With variable="t" the name t is
    // returned in the second pass alone, where the formula is made for use.
    const char* const name = attributes.GetValue(attribute);
    if (!name) return usual;
    return preParse ? "" : name;
}

// What ParseFormula and PreParseFormula must know of a type: the object to make, the interface to
// add it under, the question to the exposure and the way to create the formula. A parameter's
// formula is a constant without variables, so its CreateFormula has no use for the pass.
struct CParamKind {
    using Object = CFormulaParam;
    using Interface = IConstCaptureParam;
    static constexpr const char* Name = "param";
    static constexpr FlagsQuery GetFlags = &ISkinModelExposure::GetParamFlags;
    static auto* CreateFormula(const Attributes& attributes, bool) {
        return Math::CFormulaFactory().CreateParametrizedConstant(attributes.GetValue("formula"));
    }
};

// Serves ParseHistory too, which takes the name, the flags query and the interface from here but
// brings its own object class.
struct CCurveKind {
    using Object = CFormulaCurve;
    using Interface = IConstCaptureCurve;
    static constexpr const char* Name = "curve";
    static constexpr FlagsQuery GetFlags = &ISkinModelExposure::GetCurveFlags;
    static auto* CreateFormula(const Attributes& attributes, bool preParse) {
        return Math::CFormulaFactory().CreateParametrizedFunction(
            attributes.GetValue("formula"), ReadVariable(attributes, "variable", "x", preParse));
    }
};

struct CSurfaceKind {
    using Object = CFormulaSurface;
    using Interface = IConstCaptureSurface;
    static constexpr const char* Name = "surface";
    static constexpr FlagsQuery GetFlags = &ISkinModelExposure::GetSurfaceFlags;
    // The two variables are settled one by one. With x_variable="t" and no y_variable, the second
    // pass makes a function of t and y.
    static auto* CreateFormula(const Attributes& attributes, bool preParse) {
        return Math::CFormulaFactory().CreateParametrizedBinaryFunction(
            attributes.GetValue("formula"), ReadVariable(attributes, "x_variable", "x", preParse),
            ReadVariable(attributes, "y_variable", "y", preParse));
    }
};

template <class Kind>
bool ParseFormula(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, Kind::Name);
    if (!id) return false;
    // Created before the exposure is asked, so that an invalid formula is reported even when
    // nobody refers to the object.
    auto* const formula = Kind::CreateFormula(attributes, false);
    if (!formula) return factory.Fail("Cannot create " + std::string(Kind::Name) + ", invalid formula.");
    auto object = std::make_unique<typename Kind::Object>(formula);
    const uint32_t flags = (factory.GetExposure().*Kind::GetFlags)(id);
    if (flags == 0) return true;

    // Until here the unique_ptr owns the object and deletes it when the flags are 0. It lets go
    // once the object is certain to be passed to the model.
    auto* const added = object.release();
    const bool isRead = ReadInfo(factory, added->GetInfo(), attributes);
    // A refusal returns at once, before the names could be connected to an object that the model
    // did not take.
    if (!factory.GetModel().template AddValue<typename Kind::Interface>(id, added, flags, 1)) return false;
    factory.ReadPersistentAndExposed(id, attributes);
    // Done even when the info could not be read: the object is in the model by now, and its
    // formula needs the values behind its names.
    ConnectFormulaNames(factory, id, added, *formula);
    return isRead;
}

template <class Kind>
bool PreParseFormula(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    // A missing or empty id is passed over here without a message, since ReadId reports it in the
    // second pass.
    const bool ok = !id || !*id || ExposeFormulaNames(factory, id, Kind::CreateFormula(attributes, true));
    // The call comes first so that it is made even when the names of the formula could not be
    // exposed.
    return factory.ExposeIfPersistentOrExposed(attributes) && ok;
}

bool ParseAnimator(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    const char* const driven = attributes.GetValue("param_id");
    if (!id || !*id || !driven || !*driven)
        return factory.Fail("Cannot create parameter animator, id or param_id field is empty.");
    // The question is about the animator's own id and not the driven parameter. An animator whose
    // id has no flags is left out, even if the parameter that it would drive is there.
    const uint32_t flags = factory.GetExposure().GetParamFlags(id);
    if (flags == 0) return true;

    auto* const animation = new CCaptureParamAnimation(factory.GetModel().GetTimerProvider());
    if (!factory.GetModel().AddParam(id, animation, flags, 1)) return false;
    factory.ReadPersistentAndExposed(id, attributes);
    // AddParam has already passed the object to the model with 1. This second registration of the
    // same object passes 0, so that it does not get a second owner.
    factory.GetModel().AddPausable(animation, 0);
    factory.Connect(animation, &CCaptureParamAnimation::Connect, driven);
    const bool isRefreshed = factory.CreateRefreshTimeParam(*animation, attributes, nullptr);
    const bool isEnabled = factory.CreateEnabledParam(*animation, attributes, nullptr);
    const int duration = Containers::GetIntAttribute(attributes, "duration_ms", -1);
    // -1 stands for a missing duration_ms and leaves the duration that the animation came with. A
    // written -1 has the same effect, while 0 is passed on.
    if (duration != -1) animation->SetDuration(duration);
    return isRefreshed && isEnabled;
}

// The history of the object that an attribute names.
template <class Kind, class Object, class Source>
bool ParseHistory(CSkinModelFactory& factory, const Attributes& attributes, const Source& fallback,
                  void (Object::*setSource)(const Source&), const char* sourceAttribute) {
    const char* const id = ReadId(factory, attributes, Kind::Name);
    if (!id) return false;
    const uint32_t flags = (factory.GetExposure().*Kind::GetFlags)(id);
    // A skin may want the switch alone.
    if (flags == 0 && factory.GetExposure().GetParamFlags((id + std::string(".paused")).c_str()) == 0)
        return true;

    ISkinModel& model = factory.GetModel();
    // The history starts out on the model's fallback object and is moved to the named source by
    // ConnectTaker below, so it has something to read from the beginning.
    auto* const history = new Object(fallback, model.GetTimerProvider());
    // Keeps 5000 ms, five seconds, unless the element says otherwise.
    history->SetDuration(Containers::GetIntAttribute(attributes, "duration_ms", 5000));
    const bool isRefreshed = factory.CreateRefreshTimeParam(*history, attributes, nullptr);
    factory.ReadNameAndComment(history->GetInfo(), attributes, nullptr);
    // Set before the switch parameter is made, as that one reads the state through IsPaused.
    history->SetPaused(Containers::AttributeEquals(attributes, "paused", "true"));
    if (!model.AddValue<typename Kind::Interface>(id, history, flags, 1)) return false;
    // Without a name of its own it would go on reading its source.
    if (flags == 0) model.AddDisconnect(history, 0);
    factory.ReadPersistentAndExposed(id, attributes);
    const char* const source = attributes.GetValue(sourceAttribute);
    // A history keeps numbers, or copies of curves.
    constexpr unsigned kinds = std::is_same_v<Kind, CSurfaceKind> ? unsigned{CDependencies::Part} : 0u;
    factory.ConnectTaker({id}, {source ? source : ""}, kinds, history, setSource, source);
    // If the refresh time failed, && stops here and no switch is made, though the history itself
    // is already in the model.
    return isRefreshed && factory.AddSwitchParam(id, "paused", "running;paused", history, &Object::IsPaused,
                                                 &Object::SetPaused);
}

bool ParseCurveOverTime(CSkinModelFactory& factory, const Attributes& attributes) {
    const IConstCaptureParam& fallback = factory.GetModel().GetFallbackParam();
    // The member pointer does two jobs: its class tells ParseHistory which history to create, and
    // its argument type must be the declared type of the fallback, as both decide Source.
    return ParseHistory<CCurveKind>(factory, attributes, fallback, &CCurveFromParamOverTime::SetParam,
                                    "param_id");
}

bool ParseSurfaceOverTime(CSkinModelFactory& factory, const Attributes& attributes) {
    const IConstCaptureCurve& fallback = factory.GetModel().GetFallbackCurve();
    // The kind is that of the result, not of the source: the past of a curve is a surface.
    return ParseHistory<CSurfaceKind>(factory, attributes, fallback,
                                      &CCaptureSurfaceFromCurveOverTime::SetCurve, "curve_id");
}

// Connects a source; false when the attribute is missing.
template <class Object, class C, class Source>
bool ConnectSource(CSkinModelFactory& factory, const Attributes& attributes, Object* object,
                   void (C::*setSource)(const Source*), const char* attribute, const char* kind) {
    // Object and C are separate because a setter may be inherited, and the pointer to it then has
    // the type of the base class. Unlike ReadId, this refuses a missing attribute but not an empty
    // one.
    const char* const id = attributes.GetValue(attribute);
    if (!id) return factory.Fail("Cannot create " + std::string(kind) + ", an id field is missing.");
    factory.ConnectTaker({attributes.GetValue("id")}, {id}, CDependencies::Value, object, setSource, id);
    return true;
}

bool ParseCurveValue(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "curve");
    if (!id) return false;
    // The element reads a curve but yields a number, so the exposure is asked about a parameter.
    // The word curve in the messages is that of the source.
    const uint32_t flags = factory.GetExposure().GetParamFlags(id);
    if (flags == 0) return true;

    ISkinModel& model = factory.GetModel();
    // The fallbacks stand in until the sources are connected, so the value can be read from the
    // moment it is added.
    auto* const value = new CCaptureCurveValueParam(&model.GetFallbackCurve(), &model.GetFallbackParam());
    using Value = CCaptureCurveValueParam;
    // The order matters: the value is added first, and the chain stops at the first failure. If
    // curve_id is missing, x_param_id is not looked at and both sources remain the fallbacks.
    return model.AddConstParam(id, value, flags, 1) &&
           ConnectSource(factory, attributes, value, &Value::SetCurve, "curve_id", "curve") &&
           ConnectSource(factory, attributes, value, &Value::SetXParam, "x_param_id", "curve");
}

bool ParseSurfaceValue(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = ReadId(factory, attributes, "surface");
    if (!id) return false;
    const uint32_t flags = factory.GetExposure().GetParamFlags(id);
    if (flags == 0) return true;

    ISkinModel& model = factory.GetModel();
    // Both coordinates share the fallback parameter until x_param_id and y_param_id replace them
    // separately.
    auto* const value = new CCaptureSurfaceValueParam(&model.GetFallbackSurface(), &model.GetFallbackParam(),
                                                      &model.GetFallbackParam());
    using Value = CCaptureSurfaceValueParam;
    return model.AddConstParam(id, value, flags, 1) &&
           ConnectSource(factory, attributes, value, &Value::SetSurface, "surface_id", "surface") &&
           ConnectSource(factory, attributes, value, &Value::SetXParam, "x_param_id", "surface") &&
           ConnectSource(factory, attributes, value, &Value::SetYParam, "y_param_id", "surface");
}

// What the element's object reads, and the object itself if it is to be kept or shown.
bool PreParseObject(CSkinModelFactory& factory, const Attributes& attributes) {
    // One list for all elements that use this function, each of which has just some of the
    // attributes. A new attribute that names a source must be added here, or its object may be
    // left without flags and not be made in the second pass.
    for (const char* const source : {"param_id", "curve_id", "surface_id", "x_param_id", "y_param_id"})
        factory.ExposeReferencedObject(attributes, source);
    return factory.ExposeIfPersistentOrExposed(attributes);
}

bool PreParseParam(CSkinModelFactory& factory, const Attributes& attributes) {
    // Objects that are used by the script alone have no attribute that names them. They are
    // exposed here so that they exist when the script runs.
    factory.ExposeObjectsOfScript(attributes.GetValue("on_value_changed_script"), attributes.GetValue("id"));
    return PreParseObject(factory, attributes);
}

// Each row holds an element's name, its parse function and its pre-parse function. The two must
// match: what the former connects, the latter has to expose. That is why formulas and PARAM, whose
// references are inside text, do not use the plain PreParseObject.
const CModelElements elements{
    {"PARAM", ParseParam, PreParseParam},
    {"CURVE", ParseCurve, PreParseObject},
    {"STRING", ParseString, PreParseObject},
    {"PROPERTY", ParseProperty, PreParseObject},
    {"FORMULA_PARAM", ParseFormula<CParamKind>, PreParseFormula<CParamKind>},
    {"FORMULA_CURVE", ParseFormula<CCurveKind>, PreParseFormula<CCurveKind>},
    {"FORMULA_SURFACE", ParseFormula<CSurfaceKind>, PreParseFormula<CSurfaceKind>},
    {"PARAM_ANIMATOR", ParseAnimator, PreParseObject},
    {"CURVE_FROM_PARAM_OVER_TIME", ParseCurveOverTime, PreParseObject},
    {"SURFACE_FROM_CURVE_OVER_TIME", ParseSurfaceOverTime, PreParseObject},
    {"CURVE_VALUE_PARAM", ParseCurveValue, PreParseObject},
    {"SURFACE_VALUE_PARAM", ParseSurfaceValue, PreParseObject},
};

} // namespace
} // namespace Brisk::AppEngine
