#include "core/runtime/PlainTypes.h"

namespace Brisk::Runtime {

template <class T>
static bool Register() {
    return RegisterObjectFactory(PlainTypeId<T>, PlainTypeId<T>, &TStaticFactory<T, T>::GetFactory());
}

template <>
const bool TStaticFactory<float, float>::registered = Register<float>();
template <>
const bool TStaticFactory<double, double>::registered = Register<double>();
template <>
const bool TStaticFactory<char, char>::registered = Register<char>();

} // namespace Brisk::Runtime
