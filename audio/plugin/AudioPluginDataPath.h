#pragma once

namespace Brisk::Audio::Plugin {

// Where a plug-in module finds its files: those installed beside it, and each user's. Texts are never null;
// "" means that there is no such place. Folders end with a separator.
class IAudioPluginDataPath {
public:
    virtual ~IAudioPluginDataPath() = default;
    virtual const char* GetModelFilePath() const = 0;
    virtual const char* GetSharedModelFilePath() const = 0;
    virtual const char* GetGlobalModelFilePath() const = 0;
    virtual const char* GetManualFilePath() const = 0;
    virtual const char* GetAboutFilePath() const = 0;
    virtual const char* GetDefaultSkinFilePath() const = 0;
    virtual const char* GetPresetsFolderPath() const = 0;
    virtual const char* GetSkinsFolderPath() const = 0;
    virtual const char* GetLegalFolderPath() const = 0;
    virtual const char* GetGlobalPrefsFilePath() const = 0;
    virtual const char* GetPrefsFolderPath() const = 0;
    virtual const char* GetUserDataFolderPath() const = 0;
    virtual const char* GetUserPresetsFolderPath() const = 0;
    virtual const char* GetUserSkinsFolderPath() const = 0;
};

} // namespace Brisk::Audio::Plugin
