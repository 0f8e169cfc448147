/*
 * Lets the host find and make the module's classes through plain functions. It starts up, asks for
 * the number of classes, their names and a create function by name, and then calls Describe on the
 * object it made, which hands over to GetEffectDescriptions. Startups and live objects share the
 * counter ACF_uses, so the module may go only when that is back at 0.
 */
#include "sdk/aax/Description.h"
#include "sdk/aax/Guard.h"
#include "sdk/aax/Object.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <new>

namespace {

class CDescription : public ACF_TObject<AAX_IDescription> {
public:
    AAX_Result Describe(AAX_ICollection& collection) override {
        return AAX_Guard([&] { return GetEffectDescriptions(&collection); });
    }
};

struct CClass {
    const char* id;
    AAX_CreateProc create;
};
// Without memory, new gives null here and throws nothing into the host.
constexpr CClass Classes[] = {
    {AAX_DescriptionClass, []() -> ACF_IObject* { return new (std::nothrow) CDescription; }},
};
constexpr auto ClassCount = static_cast<int32_t>(std::size(Classes));

} // namespace

AAX_Result ACFGetSDKVersion(uint32_t* version) {
    if (!version) return AAX_Failed;
    *version = AAX_InterfaceVersion;
    return AAX_Ok;
}

AAX_Result ACFStartup() {
    ++ACF_uses;
    return AAX_Ok;
}

AAX_Result ACFRegisterPlugin(int32_t* classCount) {
    if (!classCount) return AAX_Failed;
    *classCount = ClassCount;
    return AAX_Ok;
}

AAX_Result ACFRegisterComponent(int32_t index, const char** classID) {
    if (!classID || index < 0 || index >= ClassCount) return AAX_Failed;
    *classID = Classes[index].id;
    return AAX_Ok;
}

AAX_Result ACFGetClassFactory(const char* classID, AAX_CreateProc* create) {
    if (!classID || !create) return AAX_Failed;
    // Compared by content, as the host's string need not be the pointer that ACFRegisterComponent
    // handed out.
    const auto* const found =
        std::find_if(std::begin(Classes), std::end(Classes),
                     [=](const CClass& candidate) { return std::strcmp(candidate.id, classID) == 0; });
    if (found == std::end(Classes)) return AAX_Unsupported;
    *create = found->create;
    return AAX_Ok;
}

AAX_Result ACFShutdown() {
    --ACF_uses;
    return AAX_Ok;
}

AAX_Result ACFCanUnloadNow() { return ACF_uses == 0 ? AAX_Ok : AAX_Failed; }
