#include "core/runtime/ObjectFactory.h"

#include "core/StringHash.h"

#include <boost/unordered_map.hpp>

namespace Brisk::Runtime {

namespace {

using Core::CCharString;

// All creatable classes of the module; the key is "class id-interface id". The factories are static objects.
class CObjectsFactory : public virtual IObjectFactory {
public:
    static CObjectsFactory& GetInstance() {
        static CObjectsFactory instance;
        return instance;
    }

    using IObjectFactory::Create;
    void* Create(const char* classId, const char* interfaceId) override {
        const auto found = factories_.find(MakeKey(classId, interfaceId));
        return found == factories_.end() ? nullptr : found->second->Create(classId, interfaceId);
    }

    bool Register(const char* classId, const char* interfaceId, IObjectFactory* factory) {
        if (Core::CCharString::SafeLength(classId) == 0 || Core::CCharString::SafeLength(interfaceId) == 0)
            return false;
        return factories_.emplace(MakeKey(classId, interfaceId), factory).second;
    }

    bool IsRegistered(const char* classId, const char* interfaceId) const {
        return factories_.count(MakeKey(classId, interfaceId)) > 0;
    }

private:
    static CCharString MakeKey(const char* classId, const char* interfaceId) {
        CCharString key(classId);
        key.Append("-");
        key.Append(interfaceId);
        return key;
    }

    boost::unordered_map<CCharString, IObjectFactory*, CoreUtilities::CCharStringHash,
                         CoreUtilities::CCharStringEquals>
        factories_{16};
};

} // namespace

void* CreateObject(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().Create(classId, interfaceId);
}

bool RegisterObjectFactory(const char* classId, const char* interfaceId, IObjectFactory* factory) {
    return CObjectsFactory::GetInstance().Register(classId, interfaceId, factory);
}

bool IsObjectRegistered(const char* classId, const char* interfaceId) {
    return CObjectsFactory::GetInstance().IsRegistered(classId, interfaceId);
}

} // namespace Brisk::Runtime
