#pragma once

#include "datamodel/wrappers/CaptureValueWrapper.h"

#include <memory>

// Properties as parameters, for controls that are set up in code.
namespace Brisk::Audio::Plugin {

using IWrappedParam = DataModel::TICaptureObjectWrapper<double, DataModel::Objects::IConstParamInfo>;

inline DataModel::Objects::CParamInfo MakeParamInfo(DataModel::Objects::EParamType type, double min,
                                                    double max, double defaultValue) {
    return {type, "", "", "", nullptr, nullptr, min, max, defaultValue};
}
inline DataModel::Objects::CParamInfo MakeSwitchInfo() {
    return MakeParamInfo(DataModel::Objects::EParamType::Boolean, 0, 1, 0);
}

// `changed` is the owner's event after a change; null when only the parameter changes the property. Provider
// is that of TCaptureValueWrapper.
template <class Provider = Core::CEventProvider, class Owner, class C, class V, class D>
std::unique_ptr<IWrappedParam> WrapParam(Owner& owner, V (C::*getter)() const, void (D::*setter)(V),
                                         const DataModel::Objects::IConstParamInfo& info,
                                         Core::IEventProvider* changed = nullptr) {
    auto param = std::make_unique<DataModel::TCaptureValueWrapper<Owner, V, V, Provider>>(
        &owner, getter, setter, nullptr, nullptr, changed);
    param->GetInfo() = info;
    return param;
}

} // namespace Brisk::Audio::Plugin
