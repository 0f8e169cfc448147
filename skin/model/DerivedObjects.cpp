/*
 * Registers extra objects next to a model object, under its id with a suffix, so that skins can
 * reach parts of it by name. RegisterDerivedObjects uses the flags to choose among the fields of
 * the info, the capture state and the value change event, while RegisterInfoObjects adds the infos
 * themselves. The wrappers read straight from the original object, which must therefore outlive
 * them. A wrapper goes over to the model only after its name has been accepted.
 */
#include "skin/model/DerivedObjects.h"

#include "datamodel/LinkedValue.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "skin/model/EventProvidersMux.h"

#include <limits>
#include <string>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using DataModel::TCaptureValueWrapper;
using DataModel::TConstCaptureValueWrapper;

namespace {

// Links may make a text of this one and others.
template <class V>
class TEditableField : public TCaptureValueWrapper<IParamInfo, V>, public DataModel::TLinkedValue<V> {
public:
    using TCaptureValueWrapper<IParamInfo, V>::TCaptureValueWrapper;
};

// The fields of a parameter's info that skins see as objects of their own.
template <class V>
struct SInfoField {
    // The bit that asks for this field in the flags of RegisterDerivedObjects.
    uint32_t flag;
    const char* suffix;
    // Behind the name of the parameter.
    const char* nameSuffix;
    // Plain function pointers, which the lambdas of the tables convert to because they capture
    // nothing. Where the info cannot be edited, only get is used.
    V (*get)(const IConstParamInfo&);
    void (*set)(IParamInfo&, V);
};

constexpr SInfoField<double> NumberFields[] = {
    {ExposeDefault, ".default", " Default", [](const IConstParamInfo& info) { return info.GetDefault(); },
     [](IParamInfo& info, double value) { info.SetDefault(value); }},
    {ExposeMin, ".min", " Min", [](const IConstParamInfo& info) { return info.GetMin(); },
     [](IParamInfo& info, double value) { info.SetMin(value); }},
    {ExposeMax, ".max", " Max", [](const IConstParamInfo& info) { return info.GetMax(); },
     [](IParamInfo& info, double value) { info.SetMax(value); }},
};

constexpr SInfoField<const char*> TextFields[] = {
    {ExposeUnit, ".unit", " Unit", [](const IConstParamInfo& info) { return info.GetUnit(); },
     [](IParamInfo& info, const char* text) { info.SetUnit(text); }},
    {ExposeName, ".name", " Name", [](const IConstParamInfo& info) { return info.GetName(); },
     [](IParamInfo& info, const char* text) { info.SetName(text); }},
};

// The info of the object that shows a field. An editable one takes every number; a limit that cannot be
// changed has itself as its range.
void Describe(CParamInfo& target, const IConstParamInfo& info, const SInfoField<double>& field,
              bool isEditable) {
    constexpr double Highest = std::numeric_limits<double>::max();
    const double value = field.get(info);
    // Has to come first, as it would overwrite the default and limits set below.
    target.CopyFrom(info);
    target.SetDefault(value);
    // For a range of 0 to 10 with default 5, a constant ".max" gets 10 as its default and both
    // limits, while a constant ".default" keeps 0 to 10.
    if (isEditable || field.flag != ExposeDefault) {
        target.SetMin(isEditable ? -Highest : value);
        target.SetMax(isEditable ? Highest : value);
    }
}

// Texts have no range. The unnamed argument only lets RegisterField call both overloads alike.
void Describe(CStringInfo& target, const IConstParamInfo& info, const SInfoField<const char*>& field, bool) {
    target.SetDefaultValue(field.get(info));
}

template <class T>
void HandOver(ISkinModel& model, std::unique_ptr<T> object) {
    model.AddToDestroyList(new CoreUtilities::TDestroyAdapter<T>(object.release()));
}

// I is the interface that skins get.
template <class I, class Wrapper>
bool RegisterWrapper(ISkinModel& model, const std::string& id, std::unique_ptr<Wrapper> wrapper) {
    // The interfaces are taken from the raw pointer while the wrapper is still owned here, so a
    // refused name destroys it on return.
    const CModelObject object = ModelObjects::MakeValue<I>(wrapper.get());
    if (!RegisterNamedObject(model, id.c_str(), object.interfaces)) return false;
    HandOver(model, std::move(wrapper));
    return true;
}

template <class V>
bool RegisterField(ISkinModel& model, const char* id, const CModelObject& object,
                   const SInfoField<V>& field) {
    using InfoI = typename DataModel::TWrappedValue<V>::InfoI;
    // Needs a first info that is not null. Calls come only for objects with a capture.
    const IConstParamInfo& info = *object.infos[0];
    const std::string name = std::string(id) + field.suffix;
    const auto described = [&](auto wrapper) {
        Describe(wrapper->GetInfo(), info, field, object.editableInfo);
        const char* const paramName = info.GetName();
        // Follows Describe, which for numbers copies the parameter's own name. "Gain" becomes
        // "Gain Max", and a null name leaves just " Max". The text is put together once and does
        // not follow later renaming.
        wrapper->GetInfo().SetName((std::string(paramName ? paramName : "") + field.nameSuffix).c_str());
        return wrapper;
    };
    // The info has one event for its changes, so each field's wrapper listens to that same event.
    Core::IEventProvider* const changes = &info.GetChangeEvent();
    // An editable info gives an object that skins can write to, otherwise a constant one is
    // registered.
    if (object.editableInfo)
        return RegisterWrapper<DataModel::TICaptureObject<V, InfoI>>(
            model, name,
            described(std::make_unique<TEditableField<V>>(object.editableInfo, field.get, field.set, nullptr,
                                                          nullptr, changes)));
    return RegisterWrapper<DataModel::TIConstCaptureObject<V, InfoI>>(
        model, name,
        described(std::make_unique<TConstCaptureValueWrapper<const IConstParamInfo, V>>(&info, field.get,
                                                                                        changes)));
}

template <class V, size_t Count>
bool RegisterFields(ISkinModel& model, const char* id, const CModelObject& object, uint32_t flags,
                    const SInfoField<V> (&fields)[Count]) {
    bool added = true;
    // The call stands before "&& added", so that one refused field does not keep the others from
    // being registered.
    for (const SInfoField<V>& field : fields)
        if (flags & field.flag) added = RegisterField(model, id, object, field) && added;
    return added;
}

bool RegisterCapturingObject(ISkinModel& model, const char* id, const Core::IConstCapture& capture) {
    // The wrapper takes a single change event, but capturing has one for its begin and one for its
    // end, so both are joined.
    auto changes =
        std::make_unique<CEventProvidersMux>(capture.GetBeginCaptureEvent(), capture.GetEndCaptureEvent());
    auto capturing = std::make_unique<TConstCaptureValueWrapper<const Core::IConstCapture, bool>>(
        &capture, &Core::IConstCapture::IsCaptured, changes.get());
    const std::string name = std::string(id) + " Capturing";
    capturing->GetInfo().CopyFrom(
        CParamInfo(EParamType::Boolean, name.c_str(), "", "", nullptr, nullptr, 0, 1, 0));
    // The wrapper listens to the other one and has to die first, whatever comes of it.
    const CModelObject object = ModelObjects::MakeValue<IConstCaptureParam>(capturing.get());
    // On refusal the local variables die in reverse order, the wrapper before the events it
    // listens to. RegisterWrapper would not do here, as it hands over the wrapper before the
    // events could follow.
    if (!RegisterNamedObject(model, (std::string(id) + ".capturing").c_str(), object.interfaces))
        return false;
    // Keep the events ahead of the wrapper here, since the order of destruction depends on it.
    HandOver(model, std::move(changes));
    HandOver(model, std::move(capturing));
    return true;
}

} // namespace

bool RegisterNamedObject(ISkinModel& model, const char* id, const CNamedObject::Interfaces& interfaces) {
    return model.GetAllObjects().Add(id, new CNamedObject(interfaces), 1);
}

bool RegisterInfoObjects(ISkinModel& model, const char* id, const CModelObject& object) {
    constexpr const char* AxisSuffixes[] = {".x_info", ".y_info", ".z_info"};
    // Ends at the first null info. Without a capture there is a suffix for three axes, so no more
    // infos than that may be set.
    for (size_t i = 0; i < object.infos.size() && object.infos[i]; ++i) {
        // A parameter "gain" gives "gain.info", while an object without a capture, such as
        // "curve", gives "curve.x_info" for its first axis.
        const std::string name = std::string(id) + (object.capture ? ".info" : AxisSuffixes[i]);
        if (!RegisterNamedObject(model, name.c_str(), {CNamedObject::MakeInterface(object.infos[i])}))
            return false;
    }
    return true;
}

bool RegisterDerivedObjects(ISkinModel& model, const char* id, const CModelObject& object, uint32_t flags) {
    bool added = true;
    // The fields and the capture state need a capture, but the event below needs only a value, so
    // other kinds of objects can have it too.
    if (object.capture) {
        added = RegisterFields(model, id, object, flags, NumberFields);
        added = RegisterFields(model, id, object, flags, TextFields) && added;
        if (flags & ExposeCapturing) added = RegisterCapturingObject(model, id, *object.capture) && added;
    }
    if (object.value && flags & ExposeValueChanged) {
        const std::string name = std::string(id) + ".value_changed";
        // As above, the event is added even if something before it was refused, and the result
        // still tells of that.
        added = model.AddEvent(name.c_str(), &object.value->GetValueChangedEvent(), 0) && added;
    }
    return added;
}

} // namespace Brisk::AppEngine
