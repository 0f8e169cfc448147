#pragma once

#include "core/runtime/ObjectFactory.h"

// Plain values that stored data and the clipboard name by id, like objects. Float, double and char can be
// made by the object factory: a new value of 0, under the type's id as class id and as interface id.
namespace Brisk::Runtime {

inline constexpr const char* kPlainTypeIds[] = {
    "{D7393EC0-18C1-4733-B0B0-26C5E5CBFBE9}", // float
    "{78341601-E4A6-4c98-88F4-79B2619C9AE1}", // double
    "{3D11DCDA-619C-4c63-A566-527B32603438}", "{5F2EE21E-8567-4bd1-8775-4D11BF81D15E}",
    "{48317915-FFB3-43b3-BE98-21A9441D79C3}", // char
    "{A96B382D-2DC3-43b7-81EA-659C058052E3}", "{A898C9B1-23FF-4e0f-B553-1C42BB381B19}",
    "{E92FC8A6-9D03-477b-A398-00C2F51CED99}", "{6E9BB86C-F5DD-4a4e-BEC5-1085271310E1}",
    "{BA2F0DD1-981B-4e8f-B591-D73382EBE196}", "{F0CDC7F7-652A-4060-9F5C-0F90E981AE6E}",
    "{0F264C9C-BBCC-4ae1-839A-F8BD15EEC075}", "{5F2EE21E-8567-4bd1-8775-4D11BF81D15E}",
    "{CBB2F3DB-5FBB-4e6c-A371-58431A03953D}",
    "{A4DF3AE3-ED5B-4804-9290-FDBC9350A708}", // text
    "{2733C1C6-A8B6-4b33-9705-3E531A47E993}", "{DA1D5872-B240-47a7-B673-13255E112184}",
    "{99E4F6D8-436A-43f2-A427-80D5CB6EDAC2}",
};

template <class T>
inline constexpr const char* PlainTypeId = nullptr;
template <>
inline constexpr const char* PlainTypeId<float> = kPlainTypeIds[0];
template <>
inline constexpr const char* PlainTypeId<double> = kPlainTypeIds[1];
template <>
inline constexpr const char* PlainTypeId<char> = kPlainTypeIds[4];

template <class T>
class TPlainFactory : public virtual IObjectFactory {
public:
    using IObjectFactory::Create;
    void* Create(const char* classId, const char* interfaceId) override {
        const bool isType =
            std::strcmp(classId, PlainTypeId<T>) == 0 && std::strcmp(interfaceId, PlainTypeId<T>) == 0;
        return isType ? new T() : nullptr;
    }
};

template <>
class TObjectFactory<float, float> : public TPlainFactory<float> {};
template <>
class TObjectFactory<double, double> : public TPlainFactory<double> {};
template <>
class TObjectFactory<char, char> : public TPlainFactory<char> {};

template <>
const bool TStaticFactory<float, float>::registered;
template <>
const bool TStaticFactory<double, double>::registered;
template <>
const bool TStaticFactory<char, char>::registered;

} // namespace Brisk::Runtime
