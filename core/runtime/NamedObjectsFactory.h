#pragma once

namespace Brisk::Runtime {

// Hands out objects by name.
class INamedObjectsFactory {
public:
    static constexpr const char* InterfaceId = "{5B0C6E0F-3D4E-4B0B-9A53-7C1F2E6D8A41}";

    virtual ~INamedObjectsFactory() = default;
    // A new object, which the caller owns, as a pointer to the asked interface; null when there is none of
    // that name.
    virtual void* CreateObject(const char* name, const char* interfaceId) = 0;
};

} // namespace Brisk::Runtime
