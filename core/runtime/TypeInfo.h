#pragma once

namespace Brisk::Runtime {

// What an interface calls itself: I names its type in I::TypeName and its id in I::InterfaceId.
template <class I>
struct TTypeInfo {
    static const char* GetTypeName() { return I::TypeName; }
    static const char* GetInterfaceId() { return I::InterfaceId; }
};

} // namespace Brisk::Runtime
