/*
 * Turns the value of a model object into an entry of a data stream and back. WriteObjectValue and
 * ReadObjectValue choose by the first known interface of the object and hand simple kinds to the
 * Write and Read overloads. Groups go to the two content serializers, which call the same
 * functions for each member, so nested groups are handled by recursion. Both directions try the
 * kinds in the same order and pass member names through GetStoredName, and have to stay in step.
 */
#include "extensions/objects/ObjectContent.h"

#include "core/serialization/NamedValue.h"
#include "core/serialization/XmlElement.h"
#include "math/Function.h"
#include "skin/model/DefaultValues.h"

#include <cctype>
#include <cmath>
#include <cstdio>
#include <limits>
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
    // Null is stored as an empty text.
    return stream.WriteString(name, text ? text : "");
}
bool Write(IWriteDataStream& stream, const char* name, const ITypeSerializable& value) {
    return stream.WriteObject(name, CTypeSerializer(&value));
}

// Each sets the value if there is one.
bool Read(const IReadDataStream& stream, const char* name, ICaptureParam& param) {
    // A text that is no number leaves it as it is.
    double value = std::numeric_limits<double>::quiet_NaN();
    // Infinities are turned away too, not just the NaN that stands for nothing read.
    const bool isRead = stream.ReadDouble(name, value) && std::isfinite(value);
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
    // Takes over what the reader made before anything else happens, so it is deleted whether or
    // not the read succeeded.
    const std::unique_ptr<const T> holder(value);
    if (isRead && value) object.SetValue(*value);
    return isRead && value;
}

// Runs the function for the first of these interfaces that the object has.
template <class... Is, class Object, class Function>
bool WithFirst(Object& object, Function function) {
    // Stays false when the object has none of the interfaces.
    bool result = false;
    const auto tryInterface = [&](auto* found) {
        if (found) result = function(*found);
        // Tells whether the interface was found, not whether the function succeeded: a failure
        // does not lead on to the next interface.
        return found != nullptr;
    };
    static_cast<void>((tryInterface(Runtime::GetInterface<Is>(object)) || ...));
    return result;
}

// Items of collections have names like "list[0].v", which no XML document takes: of such a name every
// character but letters and digits becomes its code, as in "_list_x5B_0_x5D__x2E_v".
std::string GetStoredName(const char* name) {
    if (Serialization::IsXmlName(name)) return name;
    std::string stored = "_";
    for (const char* next = name; *next; ++next) {
        // A negative char would be undefined behaviour in isalnum.
        const auto character = static_cast<unsigned char>(*next);
        if (std::isalnum(character)) {
            stored += *next;
            continue;
        }
        // A code such as "_x5B_" takes five characters and the terminator, and a byte never needs
        // more than two hex digits.
        char code[8];
        std::snprintf(code, sizeof code, "_x%02X_", character);
        stored += code;
    }
    return stored;
}

} // namespace

bool HasValue(const IReadDataStream& stream, const char* name) {
    Core::CCharString text;
    CHeldReader object;
    // The value may be a text or an object, so both are tried.
    return ReadValue(stream, name, text) || stream.ReadObject(name, object);
}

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
            // Groups have no default: if the entry is missing, the result is simply that of
            // ReadObject.
            return stream.ReadObject(name, content);
        } else {
            // Three outcomes. A readable value is set; one that is there but unreadable, such as
            // "abc" for a parameter, fails and leaves the object alone; a missing one counts as
            // success and sets the default, unless the stream is incremental.
            if (Read(stream, name, known)) return true;
            if (HasValue(stream, name)) return false;
            if (!stream.IsIncremental()) SetToDefault(known);
            return true;
        }
    });
}

bool CObjectsGroupContentSerializer::Serialize(IWriteDataStream& stream) const {
    bool ok = true;
    Runtime::ForEachObject(group_->GetObjects(), [&](const char* name, const IDynamicObject& object) {
        // The call stands before "&& ok", so the remaining members are still written after one has
        // failed.
        ok = WriteObjectValue(stream, GetStoredName(name).c_str(), object) && ok;
    });
    return ok;
}

bool CObjectsGroupContentDeSerializer::DeSerialize(const IReadDataStream& stream) {
    // A value may bring about that members leave.
    std::vector<std::string> names;
    Runtime::ForEachObject(group_->GetObjects(),
                           [&](const char* name, const IDynamicObject&) { names.push_back(name); });
    bool ok = true;
    // Each member is looked up anew, and one that has left meanwhile is skipped without an error.
    // Members that fail do not stop the others.
    for (const std::string& name : names)
        if (IDynamicObject* const object = group_->GetObjects().Find(name.c_str()))
            ok = ReadObjectValue(stream, GetStoredName(name.c_str()).c_str(), *object) && ok;
    return ok;
}

} // namespace Brisk::AppEngine
