/*
 * Answers the format wrappers' questions about this product with fixed names, codes and options,
 * and creates its filter and editor. GetPluginCreationInfo gathers what one instance needs by
 * calling other functions from here; the infos it points to are function-local statics, so their
 * addresses stay valid after it returns. Filter and editor are made anew for each call and pass to
 * the caller as raw pointers.
 */
#include "separation/plugin/ProductDefinition.h"

#include "plugin-gui/CustomPluginGUI.h"
#include "separation/action/SeparateAction.h"
#include "separation/vocal/MorraFilter.h"

#include <memory>

namespace Brisk::Audio::Plugin {

namespace {

constexpr const char* Company = "Stellwerk";
constexpr const char* ProductName = "Orbit Quell 3";

// Shifts the characters in from the right, so the first ends up highest: "QUL3" gives 0x51554C33.
// The array type admits literals of exactly four characters, with the terminating zero as the
// fifth element.
constexpr uint32_t GetFourCharacterCode(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}

} // namespace

bool CanCreatePlugin() { return true; }

DSP::IFilter* CreatePluginFilter() { return new Morra::CMorraFilter; }

IPluginGUI* CreatePluginGUI() {
    // Freed here if registering the action throws.
    std::unique_ptr<ICustomPluginGUI> gui(CreateAudioPluginSkinGUI());
    Morra::RegisterSeparateAction(*gui);
    return gui.release();
}

CAudioPluginCreationInfo GetPluginCreationInfo() {
    CAudioPluginCreationInfo info;
    info.defaultOutputRefreshRate = GetDefaultOutputRefreshRate();
    info.productInfo = &GetPluginPackageInfo();
    info.packageInfo = &GetPluginFormatPackageInfo();
    info.options = GetPluginOptions();
    // Stays owned until the editor exists; otherwise an exception from CreatePluginGUI would leak
    // the filter.
    std::unique_ptr<DSP::IFilter> filter(CreatePluginFilter());
    info.gui = CreatePluginGUI();
    info.filter = filter.release();
    return info;
}

const DSP::IConstFilterProductInfo& GetPluginPackageInfo() {
    static const DSP::CFilterProductInfo info(Company, ProductName, Morra::ProductVersion,
                                              Morra::ProductCopyright, "", 11, ProductName);
    return info;
}

const IPackageInfo& GetPluginFormatPackageInfo() {
    static const CPackageInfo info(Company, ProductName);
    return info;
}

double GetDefaultOutputRefreshRate() { return 50.0; }

CAudioPluginOptions GetPluginOptions() {
    CAudioPluginOptions options;
    options.historySize = 0;
    return options;
}

bool GetPluginLayoutFlag() { return false; }

uint32_t GetPluginUniqueId() { return GetFourCharacterCode("QUL3"); }

uint32_t GetPluginManufacturerId() { return GetFourCharacterCode("ORB!"); }

const char* GetPluginBundleIdPrefix() { return "com.stellwerk"; }

const char* GetCocoaViewFactoryClassName() { return "OrbitQuell3CocoaUI_ViewFactory"; }

const char* GetCocoaViewBundleName() { return "OrbitQuell3CocoaUI.bundle"; }

} // namespace Brisk::Audio::Plugin
