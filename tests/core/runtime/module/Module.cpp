/*
 * Builds the module that the factory test loads: it registers one class in its own registry and
 * hands the factory to the host on request.
 */
#include "core/system/ModuleLocation.h"
#include "tests/core/runtime/module/Greeter.h"

namespace {

class CGreeter : public virtual IGreeter {
public:
    static constexpr const char* ClassId = GreeterClassId;
    const char* Greet() const override { return "hello from the module"; }
};

} // namespace

template struct Brisk::Runtime::TStaticFactory<CGreeter, IGreeter>;

bool ShareClasses(RegisterFactory* host) {
    using Factory = Brisk::Runtime::TStaticFactory<CGreeter, IGreeter>;
    return Factory::registered && host(CGreeter::ClassId, IGreeter::InterfaceId, &Factory::GetFactory());
}

const char* GetModulePath() {
    // Static, so the returned path stays valid after the call.
    static const Brisk::System::CModuleLocation location(nullptr);
    return location.GetPath();
}
