#pragma once

#include "core/Capture.h"
#include "core/Connect.h"
#include "core/Value.h"

// The data model's observable values. A capture object is a value with an info object that describes it, an
// event after each change, and the capture state that tells whether a user gesture on it is under way.
// Filters, skin models, links, controls and host adapters meet here: one side sets the value, the others
// listen.
//
// There are five kinds, which differ in what they carry and how the info describes it: parameter, string,
// curve, surface and custom property. Whatever does not depend on that is a template over (T, InfoI).
namespace Brisk::Math {
class IFunction;
class IBinaryFunction;
} // namespace Brisk::Math

namespace Brisk::DataModel {

namespace Objects {
class IConstParamInfo;
class IConstStringInfo;
class IConstCurveInfo;
class IConstSurfaceInfo;
class IConstCustomPropertyInfo;
class IDynamicPropertyValue;
} // namespace Objects

template <class T>
class TIConstCaptureValue : public virtual Core::TIConstValue<T>, public virtual Core::IConstCapture {};

template <class T>
class TICaptureValue : public virtual Core::TIValue<T>,
                       public virtual TIConstCaptureValue<T>,
                       public virtual Core::ICapture {};

// Under which ids a skin's objects answer as capture objects of a kind.
template <class InfoI>
struct TCaptureObjectIds;

template <class T, class InfoI>
class TIConstCaptureObject : public virtual TIConstCaptureValue<T> {
public:
    static constexpr const char* InterfaceId = TCaptureObjectIds<InfoI>::Const;

    virtual const InfoI& GetInfo() const = 0;
};

template <class T, class InfoI>
class TICaptureObject : public virtual TIConstCaptureObject<T, InfoI>, public virtual TICaptureValue<T> {
public:
    static constexpr const char* InterfaceId = TCaptureObjectIds<InfoI>::Editable;
};

// Capture objects that follow other objects and can be cut from them.
template <class T, class InfoI>
class TIConstCaptureObjectWrapper : public virtual Core::IDisconnect,
                                    public virtual TIConstCaptureObject<T, InfoI> {};

template <class T, class InfoI>
class TICaptureObjectWrapper : public virtual TICaptureObject<T, InfoI>,
                               public virtual TIConstCaptureObjectWrapper<T, InfoI> {};

template <>
struct TCaptureObjectIds<Objects::IConstParamInfo> {
    static constexpr const char* Const = "{99671D9A-E4F3-4fd8-BCCD-6F28E23A6B3F}";
    static constexpr const char* Editable = "{0EDF723E-2CF6-4a83-A57A-8BEA35A7C866}";
};
template <>
struct TCaptureObjectIds<Objects::IConstStringInfo> {
    static constexpr const char* Const = "{30196F3F-B5D5-4571-930A-83D3F0E32D16}";
    static constexpr const char* Editable = "{1D41C51D-D802-4836-BFC9-14D33EDE6974}";
};
template <>
struct TCaptureObjectIds<Objects::IConstCurveInfo> {
    static constexpr const char* Const = "{AAFF14E1-90D5-4e7b-96A5-FB6FE8A42F04}";
    static constexpr const char* Editable = "{AED469E0-03FF-49c1-B1C6-EE8EFB1A691B}";
};
template <>
struct TCaptureObjectIds<Objects::IConstSurfaceInfo> {
    static constexpr const char* Const = "{72BCFC64-1048-4321-BA13-3A56808BD2F3}";
    static constexpr const char* Editable = "{98B642F9-935C-4f63-94FD-66A23E6E11B2}";
};
template <>
struct TCaptureObjectIds<Objects::IConstCustomPropertyInfo> {
    static constexpr const char* Const = "{3DBC9638-F75F-40c4-866D-74377031ECC8}";
    static constexpr const char* Editable = "{D6F430BF-27F2-4412-95D9-BFCACAB3FDDD}";
};

namespace Objects {

// The five kinds by name.
using IConstCaptureParam = TIConstCaptureObject<double, IConstParamInfo>;
using IConstCaptureString = TIConstCaptureObject<const char*, IConstStringInfo>;
using IConstCaptureCurve = TIConstCaptureObject<const Math::IFunction&, IConstCurveInfo>;
using IConstCaptureSurface = TIConstCaptureObject<const Math::IBinaryFunction&, IConstSurfaceInfo>;
using IConstCaptureCustomProperty =
    TIConstCaptureObject<const IDynamicPropertyValue&, IConstCustomPropertyInfo>;

using ICaptureParam = TICaptureObject<double, IConstParamInfo>;
using ICaptureString = TICaptureObject<const char*, IConstStringInfo>;
using ICaptureCurve = TICaptureObject<const Math::IFunction&, IConstCurveInfo>;
using ICaptureSurface = TICaptureObject<const Math::IBinaryFunction&, IConstSurfaceInfo>;
using ICaptureCustomProperty = TICaptureObject<const IDynamicPropertyValue&, IConstCustomPropertyInfo>;

} // namespace Objects

} // namespace Brisk::DataModel
