#pragma once

#include "core/LateDestruction.h"
#include "core/runtime/DynamicObject.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/Collection.h"
#include "datamodel/CurveInfo.h"
#include "datamodel/SecretString.h"
#include "datamodel/wrappers/CaptureProxy.h"

#include <array>
#include <cstring>
#include <memory>
#include <type_traits>
#include <utility>

namespace Brisk::AppEngine {

// The interfaces under which a skin finds a model object. The object belongs to others.
class CNamedObject : public virtual Runtime::IDynamicObject {
public:
    struct SInterface {
        const char* id;
        void* object;
    };
    static constexpr size_t MaxCount = 4;
    // Unused ones have a null id and come last.
    using Interfaces = std::array<SInterface, MaxCount>;

    template <class I>
    static SInterface MakeInterface(I* object) {
        return {I::InterfaceId, const_cast<std::remove_const_t<I>*>(object)};
    }

    explicit CNamedObject(const Interfaces& interfaces) : interfaces_(interfaces) {}
    void* GetInterface(const char* id) override { return Find(id); }
    const void* GetConstInterface(const char* id) const override { return Find(id); }

private:
    void* Find(const char* id) const {
        if (!id) return nullptr;
        for (const SInterface& known : interfaces_) {
            if (!known.id) break;
            if (known.id == id || std::strcmp(known.id, id) == 0) return known.object;
        }
        return nullptr;
    }

    Interfaces interfaces_;
};

// What a model needs to know of an object that is added to it. Made from the class by which the caller knows
// the object, so that no kind or form of object needs code of its own.
struct CModelObject {
    CNamedObject::Interfaces interfaces{};
    // Of the parameter, or of the axes of a curve or surface.
    std::array<const DataModel::Objects::IConstParamInfo*, 3> infos{};
    // Objects with a value only.
    const Core::IValueChangedEventProvider* value = nullptr;
    // Parameters only.
    const Core::IConstCapture* capture = nullptr;
    // The same as the first of the infos when a skin may change it.
    DataModel::Objects::IParamInfo* editableInfo = nullptr;
    // What the model disconnects and refreshes.
    Core::IDisconnect* disconnect = nullptr;
    DataModel::IProxyValueUpdate* proxy = nullptr;
    // Of an object that stands for another one elsewhere: lets go of that, after all the model's own.
    Core::IDisconnect* original = nullptr;
    // The object itself, with the way to destroy it.
    void* object = nullptr;
    void (*destroy)(void*) = nullptr;
};

namespace ModelObjects {

using namespace DataModel::Objects;

template <class Object>
CModelObject Make(Object* object) {
    CModelObject result;
    result.object = object;
    result.destroy = Core::HoldAny<Object>(nullptr).get_deleter();
    return result;
}

inline void DescribeInfo(const IConstParamInfo& info, CModelObject& result) { result.infos = {&info}; }
inline void DescribeInfo(const IConstCurveInfo& info, CModelObject& result) {
    result.infos = {&info.GetXInfo(), &info.GetYInfo()};
}
inline void DescribeInfo(const IConstSurfaceInfo& info, CModelObject& result) {
    result.infos = {&info.GetXInfo(), &info.GetYInfo(), &info.GetZInfo()};
}
inline void DescribeInfo(const DataModel::IConstObjectInfo&, CModelObject&) {}

// The classes of one kind of value, by its editable or its read-only interface.
template <class I>
struct TKind;
template <class T, class InfoI>
struct TKind<DataModel::TIConstCaptureObject<T, InfoI>> {
    using Const = DataModel::TIConstCaptureObject<T, InfoI>;
    using Wrapper = DataModel::TIConstCaptureObjectWrapper<T, InfoI>;
    using Proxy = DataModel::TIConstCaptureObjectProxy<Const>;
    using TimerProxy = DataModel::TIConstCaptureObjectTimerProxy<Const>;
};
template <class T, class InfoI>
struct TKind<DataModel::TICaptureObject<T, InfoI>> : TKind<DataModel::TIConstCaptureObject<T, InfoI>> {};

// An object with a value. I is the interface that skins get: the editable or the read-only one of its kind.
template <class I, class Object>
CModelObject MakeValue(Object* object) {
    using Kind = TKind<I>;
    CModelObject result = Make(object);
    size_t count = 0;
    const auto add = [&](auto* view) { result.interfaces[count++] = CNamedObject::MakeInterface(view); };
    typename Kind::Const* const readOnly = object;
    add(static_cast<Core::IValueChangedEventProvider*>(object));
    add(readOnly);
    if constexpr (!std::is_same_v<I, typename Kind::Const>) add(static_cast<I*>(object));
    if constexpr (std::is_convertible_v<Object*, typename Kind::TimerProxy*>)
        add(static_cast<Core::IRefreshTime*>(object));
    if constexpr (std::is_convertible_v<Object*, ISecretString*>) {
        add(static_cast<ISecretString*>(object));
        result.original = object;
    }

    result.value = object;
    DescribeInfo(std::as_const(*readOnly).GetInfo(), result);
    if constexpr (std::is_same_v<typename Kind::Const, IConstCaptureParam>) result.capture = object;
    if constexpr (std::is_same_v<I, ICaptureParam> && std::is_convertible_v<Object*, CCaptureParam*>)
        result.editableInfo = &static_cast<CCaptureParam*>(object)->GetInfo();
    if constexpr (std::is_convertible_v<Object*, typename Kind::Wrapper*>) result.disconnect = object;
    if constexpr (std::is_convertible_v<Object*, typename Kind::Proxy*>)
        result.original = result.proxy = object;
    return result;
}

// An object without a value: an action or a collection, under the interfaces Is.
template <class... Is, class Object>
CModelObject MakePlain(Object* object) {
    CModelObject result = Make(object);
    result.interfaces = {CNamedObject::MakeInterface(static_cast<Is*>(object))...};
    return result;
}

} // namespace ModelObjects

} // namespace Brisk::AppEngine
