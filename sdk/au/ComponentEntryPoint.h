#pragma once

#include "sdk/au/AUBase.h"

#include <new>

// Runs a request of the host. Whatever it throws ends here as a status.
template <class Call>
OSStatus AUGuard(Call call) noexcept {
    try {
        return call();
    } catch (const std::bad_alloc&) {
        return memFullErr;
    } catch (OSStatus status) {
        return status;
    } catch (OSErr status) {
        return status;
    } catch (...) {
        return -1;
    }
}

// Makes instances one at a time, whatever their class.
std::mutex& GetAUCreationLock();

// What the entry point of a module does with a request: makes a Plugin for a new instance, passes requests on
// to it, and ends it.
template <class Plugin>
OSStatus DispatchComponentRequest(ComponentParameters* request, void* storage) noexcept {
    return AUGuard([=]() -> OSStatus {
        if (request->what == kComponentOpenSelect) {
            const std::lock_guard lock(GetAUCreationLock());
            const auto instance = reinterpret_cast<AudioUnit>(request->params[0]);
            AUBase* const plugin = std::make_unique<Plugin>(instance).release();
            SetComponentInstanceStorage(instance, reinterpret_cast<Handle>(plugin));
            return noErr;
        }
        const auto plugin = static_cast<AUBase*>(storage);
        if (!plugin) return paramErr;
        if (request->what != kComponentCloseSelect) return plugin->Dispatch(*request);
        plugin->End();
        return noErr;
    });
}
