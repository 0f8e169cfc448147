#include "gui/core/FileDialog.h"

#include "core/system/FilePath.h"
#include "gui/core/Native.h"

namespace Brisk::GUI::Dialogs {

namespace {

void SetTitle(CFileDialogOptions& options, const char* title) {
    options.title = title;
    options.hasTitle = title;
}

Core::CCharString Normalize(const char* path) {
    System::CFilePath normal(path);
    normal.Normalize();
    return Core::CCharString(normal.GetString());
}

NativeHandle GetHandle(const IWidget* owner) { return owner ? owner->GetNativeHandle() : nullptr; }

} // namespace

void CFileDialog::SetTitle(const char* title) { Dialogs::SetTitle(options_, title); }
void CFileDialog::SetDefaultFolder(const char* path) { options_.defaultFolder = Normalize(path); }
void CFileDialog::SetDefaultFileName(const char* path) { options_.defaultFileName = Normalize(path); }

void CFileDialog::AddFileType(const char* description, const char* patterns) {
    options_.fileTypes.push_back({Core::CCharString(description), Core::CCharString(patterns)});
}

bool CFileDialog::Show(IWidget* owner, Core::CCharString& path) {
    path.Clear();
    return RunModal(GetHandle(owner), path);
}

void CFolderSelectDialog::SetTitle(const char* title) { Dialogs::SetTitle(options_, title); }
void CFolderSelectDialog::SetDefaultFolder(const char* path) { options_.defaultFolder = Normalize(path); }

bool CFolderSelectDialog::Show(IWidget* owner, Core::CCharString& path) {
    return Private::RunNativeFolderDialog(options_, GetHandle(owner), path);
}

} // namespace Brisk::GUI::Dialogs
