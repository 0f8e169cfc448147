#include "extensions/objects/ObjectContent.h"

#include "SkinEngine/model/DefaultValues.h"
#include "core/serialization/NamedValue.h"
#include "math/Function.h"

#include <string>
#include <vector>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using namespace Serialization;
using DataModel::IConstObjectsGroup;
using DataModel::IObjectsGroup;
using Runtime::IDynamicObject;

namespace {

bool Write(IWriteDataStream& stream, const char* name, double value) {
    return stream.WriteDouble(name, value);
}
bool Write(IWriteDataStream& stream, const char* name, const char* text) {
    return stream.WriteString(name, text ? text : "");
}
bool Write(IWriteDataStream& stream, const char* name, const ITypeSerializable& value) {
    return stream.WriteObject(name, CTypeSerializer(&value));
}

// Each sets the value if there is one.
bool Read(const IReadDataStream& stream, const char* name, ICaptureParam& param) {
    double value;
    const bool isRead = stream.ReadDouble(name, value);
    if (isRead) param.SetValue(value);
    return isRead;
}
bool Read(const IReadDataStream& stream, const char* name, ICaptureString& string) {
    Core::CCharString text;
    const bool isRead = ReadValue(stream, name, text);
    if (isRead) string.SetValue(text.GetString());
    return isRead;
}
template <class T, class InfoI>
bool Read(const IReadDataStream& stream, const char* name,
          DataModel::TICaptureObject<const T&, InfoI>& object) {
    T* value = nullptr;
    TRuntimeDeSerializer<T> reader(&value);
    const bool isRead = stream.ReadObject(name, reader);
    const std::unique_ptr<const T> holder(value);
    if (isRead && value) object.SetValue(*value);
    return isRead && value;
}

// Runs the function for the first of these interfaces that the object has.
template <class... Is, class Object, class Function>
bool WithFirst(Object& object, Function function) {
    bool result = false;
    const auto tryInterface = [&](auto* found) {
        if (found) result = function(*found);
        return found != nullptr;
    };
    static_cast<void>((tryInterface(Runtime::GetInterface<Is>(object)) || ...));
    return result;
}

} // namespace

bool WriteObjectValue(IWriteDataStream& stream, const char* name, const IDynamicObject& object) {
    return WithFirst<IConstCaptureParam, IConstCaptureString, IConstCaptureCurve, IConstCaptureSurface,
                     IConstCaptureCustomProperty, IConstObjectsGroup>(object, [&](const auto& known) {
        if constexpr (std::is_same_v<decltype(known), const IConstObjectsGroup&>)
            return stream.WriteObject(name, CObjectsGroupContentSerializer(&known));
        else
            return Write(stream, name, known.GetValue());
    });
}

bool ReadObjectValue(const IReadDataStream& stream, const char* name, IDynamicObject& object) {
    return WithFirst<ICaptureParam, ICaptureString, ICaptureCurve, ICaptureSurface, ICaptureCustomProperty,
                     IObjectsGroup>(object, [&](auto& known) {
        if constexpr (std::is_same_v<decltype(known), IObjectsGroup&>) {
            CObjectsGroupContentDeSerializer content(&known);
            return stream.ReadObject(name, content);
        } else {
            if (!Read(stream, name, known) && !stream.IsIncremental()) SetToDefault(known);
            return true;
        }
    });
}

bool CObjectsGroupContentSerializer::Serialize(IWriteDataStream& stream) const {
    bool ok = true;
    Runtime::ForEachObject(group_->GetObjects(), [&](const char* name, const IDynamicObject& object) {
        ok = WriteObjectValue(stream, name, object) && ok;
    });
    return ok;
}

bool CObjectsGroupContentDeSerializer::DeSerialize(const IReadDataStream& stream) {
    // A value may bring about that members leave.
    std::vector<std::string> names;
    Runtime::ForEachObject(group_->GetObjects(),
                           [&](const char* name, const IDynamicObject&) { names.push_back(name); });
    bool ok = true;
    for (const std::string& name : names)
        if (IDynamicObject* const object = group_->GetObjects().Find(name.c_str()))
            ok = ReadObjectValue(stream, name.c_str(), *object) && ok;
    return ok;
}

} // namespace Brisk::AppEngine
