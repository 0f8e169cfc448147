/*
 * Makes string proxies on request, so that a string of the model can be used from another thread.
 * The string is looked up on the model's thread, then wrapped in a proxy that knows both threads.
 */
#include "skin/model/NamedObjectsMTProxyFactory.h"

#include "datamodel/wrappers/MTProxy.h"
#include "skin/model/SkinModel.h"

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

// The result has to be used as exactly the interface that was asked for. Interfaces other than the
// two string ones give null.
void* CAppNamedObjectsMTProxyFactory::CreateObject(const char* id, const char* interfaceId) {
    if (!id || !interfaceId) return nullptr;
    if (std::strcmp(interfaceId, ICaptureString::InterfaceId) == 0)
        return CreateProxy<ICaptureString, DataModel::TCaptureValueMTProxy<const char*, IConstStringInfo>>(
            id);
    if (std::strcmp(interfaceId, IConstCaptureString::InterfaceId) == 0)
        return CreateProxy<IConstCaptureString,
                           DataModel::TConstCaptureValueMTProxy<const char*, IConstStringInfo>>(id);
    return nullptr;
}

template <class I, class Proxy>
void* CAppNamedObjectsMTProxyFactory::CreateProxy(const char* id) const {
    // The names belong to the model's thread, too.
    I* string = nullptr;
    // The call refers to locals of this method, so it must have finished before Invoke returns. An
    // unknown name or a failed Invoke gives null, before any proxy is allocated.
    DataModel::TCall find([&] {
        string = ISkinDynamicObjectsDictionary::GetTypedObject<I>(model_.GetAllObjects(), id, false);
    });
    System::IThreadInvoker* const modelThread = model_.GetThreadInvoker();
    if (!modelThread->Invoke(&find, false) || !string) return nullptr;
    // As the interface: with virtual bases its address is not the proxy's.
    return static_cast<I*>(new Proxy(*string, threadInvoker_, modelThread));
}

} // namespace Brisk::AppEngine
