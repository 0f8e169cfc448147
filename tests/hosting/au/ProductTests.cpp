/*
 * Loads the product's own Audio Unit module, registers its entry point as a component and runs it
 * in this host. The registration lasts just until the adapter exists; the editor and the processor
 * are checked after it has ended.
 */
#include "core/system/DynamicLibrary.h"
#include "tests/hosting/HostedProduct.h"
#include "tests/hosting/au/TestUnit.h"
#include "tests/support/UserFolders.h"

namespace Brisk::Audio::AUHost {
namespace {

// The product hosts itself.
TEST(HostedUnit, WorksAsInAnyHost) {
    const CUserFolders user;
    // Declared before the plugin, so that a failed assertion, too, destroys the plugin first and
    // frees the code it runs in afterwards.
    const std::unique_ptr<void, decltype(&System::FreeDynamicLibrary)> module(
        System::LoadDynamicLibrary(AU_MODULE), &System::FreeDynamicLibrary);
    const auto entry =
        reinterpret_cast<ComponentRoutine>(System::GetDynamicLibrarySymbol(module.get(), "CAUPlugEntry"));
    ASSERT_TRUE(entry);
    ComponentDescription description = {FourCC("aumf"), FourCC("QUL3"), FourCC("ORB!"), 0, 0};
    const Component component = RegisterComponent(&description, entry, 0, nullptr, nullptr, nullptr);
    std::unique_ptr<CAUPluginAdapter> plugin =
        CAUPluginAdapter::Create({FourCC("aumf"), FourCC("QUL3"), FourCC("ORB!")});
    UnregisterComponent(component);
    ASSERT_TRUE(plugin);

    EXPECT_TRUE(plugin->GetEditor());
    Plugin::CProcessorInitInfo info;
    info.maxBlockSize = 512;
    plugin->GetProcessor().Init(info, 44100);
    ExpectProductWorks(*plugin);
    // Before its module.
    plugin.reset();
}

} // namespace
} // namespace Brisk::Audio::AUHost
