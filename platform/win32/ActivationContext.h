#pragma once

#include "platform/win32/WindowsApi.h"

namespace Brisk::System {

// For its scope, Windows picks the versions of its libraries that this module's own manifest names, not those
// of the host. Without a manifest nothing changes. Keeps the last error.
class CActivationContext {
public:
    CActivationContext();
    ~CActivationContext();
    CActivationContext(const CActivationContext&) = delete;
    CActivationContext& operator=(const CActivationContext&) = delete;

private:
    ULONG_PTR cookie_ = 0;
    bool active_;
};

} // namespace Brisk::System
