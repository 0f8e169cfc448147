#pragma once

#include "core/runtime/NamedObjectsFactory.h"
#include "core/system/ThreadInvoker.h"

namespace Brisk::AppEngine {

class ISkinModel;

// Lets other threads use the strings of a model. Each object that it makes is a new proxy, for the thread
// that asks.
class CAppNamedObjectsMTProxyFactory : public virtual Runtime::INamedObjectsFactory {
public:
    // The invoker is that of the proxies' thread; without one they take over changes when they are read. Both
    // outlive this object and the proxies.
    CAppNamedObjectsMTProxyFactory(ISkinModel& model, System::IThreadInvoker* threadInvoker)
        : model_(model), threadInvoker_(threadInvoker) {}

    // Null for all but strings.
    void* CreateObject(const char* id, const char* interfaceId) override;

private:
    template <class I, class Proxy>
    void* CreateProxy(const char* id) const;

    ISkinModel& model_;
    System::IThreadInvoker* threadInvoker_;
};

} // namespace Brisk::AppEngine
