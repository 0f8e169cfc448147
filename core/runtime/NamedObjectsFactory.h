#pragma once

namespace Brisk::Runtime {

// Hands out objects by name.
class INamedObjectsFactory {
public:
    virtual ~INamedObjectsFactory() = default;
    // A new object, which the caller owns, as a pointer to the asked interface; null when there is none of
    // that name.
    virtual void* CreateObject(const char* name, const char* interfaceId) = 0;
};

} // namespace Brisk::Runtime
