#pragma once

#include "audio/plugin/AudioPluginDataPath.h"

#include <string>

namespace Brisk::Audio::Plugin {

class IPackageInfo;

// The folder "<module> data" with what is installed along with a module: beside the module, or in the
// resources of the bundle whose program it is. No separator at the end.
std::string GetPluginDataFolderPath(const std::string& modulePath);
// The same for this module.
std::string GetPluginDataFolderPath();

// Stands for the company when there is no package information.
constexpr const char* DefaultCompany = "Plover Audio";

// A user's folders, with one level for the company unless its name is empty. They are created; the text is
// empty when the system has no place for them. No separator at the end.

// What this module remembers.
std::string GetPluginPreferencesFolderPath(const std::string& company);
// What a program remembers.
std::string GetUserPreferencesFolderPath(const std::string& company, const std::string& program);
// What users made with a product.
std::string GetUserDocumentsFolderPath(const std::string& company, const std::string& product);
// What users made with this module.
std::string GetPluginDocumentsFolderPath(const std::string& company);

// For building such paths. An empty component adds nothing, and nothing lies below a folder that does not
// exist: a relative path would lead into the host's current folder.
std::string Join(const std::string& folder, const std::string& component);
// With a separator at the end.
std::string AsFolder(const std::string& path);
// Whoever uses a folder that could not be created finds out there.
std::string CreateFolder(const std::string& path);

// The list of the files that the user chose himself, for a CChosenFiles. Beside his settings.
std::string GetChosenFilesPath(const IAudioPluginDataPath& paths);

// Paths that a derived class fills in.
class CAudioPluginFilePathsBase : public virtual IAudioPluginDataPath {
public:
    const char* GetModelFilePath() const override { return modelFile_.c_str(); }
    const char* GetSharedModelFilePath() const override { return sharedModelFile_.c_str(); }
    const char* GetGlobalModelFilePath() const override { return globalModelFile_.c_str(); }
    const char* GetManualFilePath() const override { return manualFile_.c_str(); }
    const char* GetAboutFilePath() const override { return aboutFile_.c_str(); }
    const char* GetDefaultSkinFilePath() const override { return defaultSkinFile_.c_str(); }
    const char* GetPresetsFolderPath() const override { return presetsFolder_.c_str(); }
    const char* GetSkinsFolderPath() const override { return skinsFolder_.c_str(); }
    const char* GetLegalFolderPath() const override { return legalFolder_.c_str(); }
    const char* GetGlobalPrefsFilePath() const override { return globalPrefsFile_.c_str(); }
    const char* GetPrefsFolderPath() const override { return prefsFolder_.c_str(); }
    const char* GetUserDataFolderPath() const override { return userDataFolder_.c_str(); }
    const char* GetUserPresetsFolderPath() const override { return userPresetsFolder_.c_str(); }
    const char* GetUserSkinsFolderPath() const override { return userSkinsFolder_.c_str(); }

protected:
    std::string modelFile_;
    std::string sharedModelFile_;
    std::string globalModelFile_;
    std::string manualFile_;
    std::string aboutFile_;
    std::string defaultSkinFile_;
    std::string skinsFolder_;
    std::string presetsFolder_;
    std::string legalFolder_;
    std::string globalPrefsFile_;
    std::string prefsFolder_;
    std::string userDataFolder_;
    std::string userPresetsFolder_;
    std::string userSkinsFolder_;
};

// The files of the module that this code was built into. Each format of a product is a module and has its own
// preferences; all share the user's presets and skins.
class CAudioPluginDllFilePaths : public CAudioPluginFilePathsBase {
public:
    // Creates the user's folders. Without package information they bear the framework's and the module's
    // names.
    explicit CAudioPluginDllFilePaths(const IPackageInfo* packageInfo);

private:
    void SetInstalledFiles(const std::string& dataFolder);
    void SetPreferences(const std::string& folder);
    void SetUserData(const std::string& folder);
};

} // namespace Brisk::Audio::Plugin
