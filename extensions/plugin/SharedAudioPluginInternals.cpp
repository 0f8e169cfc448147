#include "extensions/plugin/SharedAudioPluginInternals.h"

#include "core/system/FilePath.h"
#include "core/system/ModuleLocation.h"

#include <map>
#include <mutex>

namespace Brisk::Audio::Plugin {

using System::CFilePath;

namespace {

// From the running program's data up to the folder that holds the tree.
constexpr int LevelsUp = 8;

// The package's stands in when the plug-in has none of its own, whether it exists or not.
std::string Choose(const std::string& own, const std::string& packages) {
    return packages.empty() || CFilePath::Exists(own.c_str()) ? own : packages;
}

} // namespace

CAudioPluginDummyFilePaths::CAudioPluginDummyFilePaths(const std::string& name,
                                                       const IPackageInfo* packageInfo) {
    const std::string company = packageInfo ? packageInfo->GetManufacturer() : DefaultCompany;
    const std::string productName = packageInfo ? packageInfo->GetProductName() : "";
    const std::string packageText = packageInfo ? packageInfo->GetPackageText() : "";
    const std::string program = System::CModuleLocation().GetPath();

    CFilePath root(GetPluginDataFolderPath(program).c_str());
    for (int i = 0; i < LevelsUp; ++i)
        root.GoToParent();
    SetInstalledFiles(Join(root.GetString(), "Plugins"), name, productName);

    const std::string programName =
        std::unique_ptr<char[]>(CFilePath(program.c_str()).GetFileNameWithoutExtension()).get();
    const std::string preferences = GetUserPreferencesFolderPath(company, programName);
    prefsFolder_ = AsFolder(Join(preferences, name + packageText + "-global-data"));
    globalPrefsFile_ = Join(preferences, name + packageText + "-globalSettings.xml");

    const std::string documents = GetUserDocumentsFolderPath(company, programName);
    userDataFolder_ =
        CreateFolder(AsFolder(Join(Join(documents, productName.empty() ? name : productName), packageText)));
    userSkinsFolder_ = CreateFolder(AsFolder(Join(userDataFolder_, "Skins")));
    userPresetsFolder_ = CreateFolder(AsFolder(Join(userDataFolder_, "Presets")));
}

void CAudioPluginDummyFilePaths::SetInstalledFiles(const std::string& root, const std::string& name,
                                                   const std::string& productName) {
    const auto find = [&](const char* kind, const char* file) {
        const std::string folder = Join(root, kind);
        return Choose(Join(Join(folder, name), file),
                      productName.empty() ? "" : Join(Join(folder, productName), file));
    };
    modelFile_ = find("Models", "model.model");
    sharedModelFile_ = find("Models", "shared.model");
    globalModelFile_ = find("Models", "global.model");
    manualFile_ = Join(Join(Join(root, "Doc"), name), "manual.pdf");
    aboutFile_ = Join(Join(Join(Join(root, "Skins"), "Generic"), "About"), "about.xml");
    legalFolder_ = AsFolder(Join(Join(Join(root, "Install"), "CommonFiles"), "ThirdPartyLicenses"));
    presetsFolder_ = AsFolder(find("Presets", ""));

    const std::string skins = find("Skins", "");
    const std::string defaultSkins = Join(skins, "Default");
    skinsFolder_ = AsFolder(CFilePath::Exists(defaultSkins.c_str()) ? defaultSkins : skins);
    defaultSkinFile_ = Join(skinsFolder_, "default.xml");
}

CAudioPluginConfigHolder::CAudioPluginConfigHolder(const char* name, const IPackageInfo* packageInfo) {
    static std::mutex lock;
    static std::map<std::string, std::weak_ptr<CShared>> configs;
    {
        const std::lock_guard guard(lock);
        std::weak_ptr<CShared>& known =
            configs[std::string(name) + (packageInfo ? packageInfo->GetPackageText() : "")];
        shared_ = known.lock();
        if (!shared_) known = shared_ = std::make_shared<CShared>(name, packageInfo);
    }
    shared_->usersChanged.Notify();
}

} // namespace Brisk::Audio::Plugin
