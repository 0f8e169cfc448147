/*
 * Works out where a module's installed files, preferences and user data lie, and creates the
 * user's folders. The constructor of CAudioPluginDllFilePaths fills in all paths once, and the
 * getters then hand out pointers into these strings. Join carries an empty folder through to the
 * end, so a place that the system lacks gives an empty file path and not a relative one.
 */
#include "audio/plugin/AudioPluginFilePaths.h"

#include "audio/plugin/PackageInfo.h"
#include "core/system/FilePath.h"
#include "core/system/ModuleLocation.h"
#include "core/system/SkinFolders.h"
#include "core/system/SpecialFolders.h"

#include <memory>

namespace Brisk::Audio::Plugin {
namespace {

using System::CFilePath;

// Takes ownership of an array made with new[], which must not be null. The temporary pointer frees
// it after the string has been copied from it.
std::string TakeText(char* text) { return std::unique_ptr<char[]>(text).get(); }

std::string GetModuleName(const std::string& modulePath) {
    return TakeText(CFilePath(modulePath.c_str()).GetFileNameWithoutExtension());
}

std::string GetModulePath() { return System::CModuleLocation(nullptr).GetPath(); }

// An empty name gives an empty path, not the company's folder, which several products would
// otherwise share. An empty company just drops its level: base "/u", company "" and name "Synth"
// give "/u/Synth".
std::string CreateFolderChain(const std::string& base, const std::string& company, const std::string& name) {
    return name.empty() ? std::string() : CreateFolder(Join(Join(base, company), name));
}

} // namespace

std::string Join(const std::string& folder, const std::string& component) {
    // One return covers both cases: an empty folder stays empty, and an empty component leaves the
    // folder unchanged.
    if (folder.empty() || component.empty()) return folder;
    CFilePath path(folder.c_str());
    path.Append(component.c_str());
    return path.GetString();
}

std::string AsFolder(const std::string& path) {
    CFilePath folder(path.c_str());
    folder.Normalize();
    folder.AddTrailingSeparator();
    return folder.GetString();
}

std::string CreateFolder(const std::string& path) {
    if (!path.empty()) CFilePath::CreateFolderRecursive(path.c_str());
    return path;
}

std::string GetChosenFilesPath(const IAudioPluginDataPath& paths) {
    return Join(TakeText(CFilePath(paths.GetGlobalPrefsFilePath()).GetFolder()), "chosen.files");
}

std::string GetPluginDataFolderPath(const std::string& modulePath) {
    return System::GetDataFolder(modulePath);
}

std::string GetPluginDataFolderPath() { return GetPluginDataFolderPath(GetModulePath()); }

std::string GetPluginPreferencesFolderPath(const std::string& company) {
    return GetUserPreferencesFolderPath(company, GetModuleName(GetModulePath()));
}

std::string GetUserPreferencesFolderPath(const std::string& company, const std::string& program) {
    return CreateFolderChain(System::GetUserAppDataFolder(), company, program);
}

std::string GetUserDocumentsFolderPath(const std::string& company, const std::string& product) {
    return CreateFolderChain(System::GetUserDocumentsFolder(), company, product);
}

std::string GetPluginDocumentsFolderPath(const std::string& company) {
    return GetUserDocumentsFolderPath(company, GetModuleName(GetModulePath()));
}

// Preferences go by the module's name, user data by the product's, which is why formats share the
// latter. The package text adds one more level below the product, or none if it is empty.
CAudioPluginDllFilePaths::CAudioPluginDllFilePaths(const IPackageInfo* packageInfo) {
    const std::string company = packageInfo ? packageInfo->GetManufacturer() : DefaultCompany;
    SetInstalledFiles(GetPluginDataFolderPath());
    SetPreferences(GetPluginPreferencesFolderPath(company));
    SetUserData(packageInfo ? Join(GetUserDocumentsFolderPath(company, packageInfo->GetProductName()),
                                   packageInfo->GetPackageText())
                            : GetPluginDocumentsFolderPath(company));
}

// Only builds the paths; nothing is created or looked up on the disk.
void CAudioPluginDllFilePaths::SetInstalledFiles(const std::string& dataFolder) {
    const std::string models = Join(dataFolder, "Model");
    modelFile_ = Join(models, "model.model");
    sharedModelFile_ = Join(models, "shared.model");
    globalModelFile_ = Join(models, "global.model");
    manualFile_ = Join(dataFolder, "manual.pdf");
    aboutFile_ = Join(Join(dataFolder, "About"), "about.xml");
    skinsFolder_ = AsFolder(Join(dataFolder, "Skins"));
    // Built on skinsFolder_, which therefore has to be set first.
    defaultSkinFile_ = Join(skinsFolder_, "default.xml");
    presetsFolder_ = AsFolder(Join(dataFolder, "Presets"));
    legalFolder_ = AsFolder(Join(dataFolder, "Legal"));
}

void CAudioPluginDllFilePaths::SetPreferences(const std::string& folder) {
    prefsFolder_ = AsFolder(folder);
    // Stays empty when there is no preferences folder; the default settings then neither load nor
    // save.
    globalPrefsFile_ = Join(folder, "global.pref");
}

// The two subfolders are built on userDataFolder_, so it is set before them.
void CAudioPluginDllFilePaths::SetUserData(const std::string& folder) {
    userDataFolder_ = CreateFolder(AsFolder(folder));
    userSkinsFolder_ = CreateFolder(AsFolder(Join(userDataFolder_, "Skins")));
    userPresetsFolder_ = CreateFolder(AsFolder(Join(userDataFolder_, "Presets")));
}

} // namespace Brisk::Audio::Plugin
