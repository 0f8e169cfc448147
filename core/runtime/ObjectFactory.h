#pragma once

#include <cstring>

namespace Brisk::Runtime {

// Creates objects by class id and interface id, both GUID texts in registry form that compare byte for byte.
class IObjectFactory {
public:
    virtual ~IObjectFactory() = default;
    // The new object as a pointer to the asked interface; null when this factory cannot make it.
    virtual void* Create(const char* classId, const char* interfaceId) = 0;
    virtual void* Create(const char* id) { return Create(id, id); }
};

// Creates a C as an I. Both name their id in a static member: C::ClassId and I::InterfaceId.
template <class C, class I>
class TObjectFactory : public virtual IObjectFactory {
public:
    using IObjectFactory::Create;
    void* Create(const char* classId, const char* interfaceId) override {
        if (std::strcmp(classId, C::ClassId) != 0 || std::strcmp(interfaceId, I::InterfaceId) != 0)
            return nullptr;
        // To the interface first: with virtual bases its address is not the object's.
        return static_cast<I*>(new C);
    }
};

// The process-wide registry. It fills while the module loads and is only read afterwards.
void* CreateObject(const char* classId, const char* interfaceId);
// False when the pair is already registered; the first factory stays. The factory must outlive the module's
// code.
bool RegisterObjectFactory(const char* classId, const char* interfaceId, IObjectFactory* factory);
bool IsObjectRegistered(const char* classId, const char* interfaceId);

// The new object as an I, which the caller owns, or null.
template <class I>
I* CreateObject(const char* classId) {
    return static_cast<I*>(CreateObject(classId, I::InterfaceId));
}

// Registers C as an I when the module loads. In the source file of each creatable class, outside of any
// namespace:
//   template struct Brisk::Runtime::TStaticFactory<CIdentity, IFunction>;
template <class C, class I>
struct TStaticFactory {
    static TObjectFactory<C, I>& GetFactory() {
        static TObjectFactory<C, I> factory;
        return factory;
    }
    static const bool registered;
};

template <class C, class I>
const bool TStaticFactory<C, I>::registered = RegisterObjectFactory(C::ClassId, I::InterfaceId,
                                                                    &GetFactory());

} // namespace Brisk::Runtime
