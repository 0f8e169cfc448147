#pragma once

#include "core/CharString.h"
#include "gui/core/Object.h"

#include <vector>

// Where the user picks a file or folder. Configured, shown once and destroyed. While a dialog is shown,
// messages are served: whoever opened it may be gone afterwards.
namespace Brisk::GUI::Dialogs {

struct CFileDialogOptions {
    struct CFileType {
        Core::CCharString description;
        Core::CCharString patterns;
    };

    Core::CCharString title;
    bool hasTitle = false;
    Core::CCharString defaultFolder;
    Core::CCharString defaultFileName;
    Core::CCharString defaultExtension;
    std::vector<CFileType> fileTypes;
    int filterIndex = 0;
    bool fileMustExist = true;
    bool treatBundlesAsFolders = true;
    bool addToRecent = true;
    bool showReadOnly = false;
};

class CFileDialog {
public:
    CFileDialog(const CFileDialog&) = delete;
    CFileDialog& operator=(const CFileDialog&) = delete;
    virtual ~CFileDialog() = default;

    // Null gives the title of the system.
    void SetTitle(const char* title);
    void SetDefaultFolder(const char* path);
    // A name, or a whole path.
    void SetDefaultFileName(const char* path);
    // Without a dot. Added to a name that has none.
    void SetDefaultExtension(const char* extension) { options_.defaultExtension = extension; }
    // Patterns like "*.xml;*.preset"; "*.*" is every file.
    void AddFileType(const char* description, const char* patterns);
    void SetFileMustExist(bool exist) { options_.fileMustExist = exist; }

    // macOS: whether one can look into a folder that is shown as one file.
    void SetTreatBundlesAsFolders(bool folders) { options_.treatBundlesAsFolders = folders; }

    // Windows: which file type is chosen at first; whether the system remembers the file; a box for opening
    // read-only.
    void SetFilterIndex(int index) { options_.filterIndex = index; }
    void SetAddToRecent(bool add) { options_.addToRecent = add; }
    void SetShowReadOnly(bool show) { options_.showReadOnly = show; }

    // True when the user has chosen; otherwise the path is empty. The owner may be null.
    bool Show(IWidget* owner, Core::CCharString& path);

protected:
    CFileDialog() = default;

private:
    virtual bool RunModal(NativeHandle owner, Core::CCharString& path) = 0;

protected:
    CFileDialogOptions options_;
};

class CFileOpenDialog : public CFileDialog {
    bool RunModal(NativeHandle owner, Core::CCharString& path) override;
};

// Asks before a file is replaced.
class CFileSaveDialog : public CFileDialog {
    bool RunModal(NativeHandle owner, Core::CCharString& path) override;
};

class CFolderSelectDialog {
public:
    void SetTitle(const char* title);
    void SetDefaultFolder(const char* path);
    // Leaves the path alone unless the user has chosen.
    bool Show(IWidget* owner, Core::CCharString& path);

private:
    CFileDialogOptions options_;
};

} // namespace Brisk::GUI::Dialogs
