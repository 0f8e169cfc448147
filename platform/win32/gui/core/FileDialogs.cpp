#include "gui/core/Native.h"
#include "platform/win32/ActivationContext.h"
#include "platform/win32/Text.h"
#include "platform/win32/gui/core/WindowHook.h"

#include <cderr.h>
#include <commdlg.h>
#include <shlobj.h>

#include <algorithm>
#include <cwchar>
#include <iterator>
#include <string>

namespace Brisk::GUI {

using namespace Private;

namespace {

using Dialogs::CFileDialogOptions;

std::wstring GetWide(const Core::CCharString& text) { return System::GetWideText(text.GetString()); }

// Functions that need not be there.
class CFileDialogFunction {
public:
    explicit CFileDialogFunction(const char* name) : library_(LoadLibraryA("Comdlg32.dll")) {
        if (!library_) return;
        function_ = Find<Function>(name);
        getError_ = Find<GetError>("CommDlgExtendedError");
    }
    ~CFileDialogFunction() {
        if (library_) FreeLibrary(library_);
    }
    CFileDialogFunction(const CFileDialogFunction&) = delete;
    CFileDialogFunction& operator=(const CFileDialogFunction&) = delete;

    bool operator()(OPENFILENAMEW& dialog) const {
        if (!function_) return false;
        if (function_(&dialog)) return true;
        // No dialog comes up with a proposal that the system does not take.
        if (!getError_ || getError_() != FNERR_INVALIDFILENAME) return false;
        dialog.lpstrFile[0] = L'\0';
        return function_(&dialog);
    }

private:
    using Function = BOOL(WINAPI*)(OPENFILENAMEW*);
    using GetError = DWORD(WINAPI*)();

    template <class T>
    T Find(const char* name) const {
        return reinterpret_cast<T>(reinterpret_cast<void*>(GetProcAddress(library_, name)));
    }

    HMODULE library_;
    Function function_ = nullptr;
    GetError getError_ = nullptr;
};

// The dialogs of the system change the folder of the whole host, which nobody could remove then. This changes
// it back.
class CCurrentFolder {
public:
    CCurrentFolder() : path_(GetCurrentDirectoryW(0, nullptr), L'\0') {
        GetCurrentDirectoryW(static_cast<DWORD>(path_.size()), path_.data());
    }
    ~CCurrentFolder() { SetCurrentDirectoryW(path_.c_str()); }
    CCurrentFolder(const CCurrentFolder&) = delete;
    CCurrentFolder& operator=(const CCurrentFolder&) = delete;

private:
    std::wstring path_;
};

// Each pair with a zero after both texts, and one more after the last.
std::wstring GetFilter(const CFileDialogOptions& options) {
    std::wstring filter;
    for (const CFileDialogOptions::CFileType& type : options.fileTypes)
        filter += GetWide(type.description) + L'\0' + GetWide(type.patterns) + L'\0';
    return filter;
}

// Presets have names that files cannot have.
std::wstring GetProposal(const Core::CCharString& path) {
    std::wstring proposal = GetWide(path);
    const bool hasDrive = proposal.find(L":\\") == 1;
    std::replace_if(
        proposal.begin() + (hasDrive ? 2 : 0), proposal.end(),
        [](wchar_t c) { return std::wcschr(L"<>:\"|?*", c); }, L'_');
    return proposal;
}

// False when the user cancelled.
bool RunFileDialog(bool isSave, const CFileDialogOptions& options, NativeHandle owner,
                   Core::CCharString& path) {
    const std::wstring title = GetWide(options.title);
    const std::wstring folder = GetWide(options.defaultFolder);
    const std::wstring extension = GetWide(options.defaultExtension);
    const std::wstring filter = GetFilter(options);
    std::wstring proposal = GetProposal(options.defaultFileName);
    // Windows prefers the folder that was used last, but for one in the name of the file.
    if (proposal.empty() && !folder.empty() && !isSave) proposal = folder + L"\\.";
    wchar_t file[520] = L"";
    proposal.copy(file, std::size(file) - 1);

    OPENFILENAMEW dialog{};
    dialog.lStructSize = OPENFILENAME_SIZE_VERSION_400W;
    dialog.hwndOwner = ToWindow(owner);
    dialog.lpstrFile = file;
    dialog.nMaxFile = static_cast<DWORD>(std::size(file));
    dialog.lpstrTitle = options.hasTitle ? title.c_str() : nullptr;
    dialog.lpstrInitialDir = folder.empty() ? nullptr : folder.c_str();
    dialog.lpstrDefExt = extension.empty() ? nullptr : extension.c_str();
    dialog.lpstrFilter = filter.empty() ? nullptr : filter.c_str();
    dialog.nFilterIndex = static_cast<DWORD>(options.filterIndex) + 1;
    // A file to save need not exist, but its folder must.
    const DWORD mustExist = isSave ? OFN_PATHMUSTEXIST : OFN_FILEMUSTEXIST;
    dialog.Flags = (options.showReadOnly ? 0 : OFN_HIDEREADONLY) |
                   (options.addToRecent ? 0 : OFN_DONTADDTORECENT) | (options.fileMustExist ? mustExist : 0) |
                   (isSave ? OFN_OVERWRITEPROMPT : 0);

    const System::CActivationContext context;
    const CCurrentFolder currentFolder;
    const CFileDialogFunction run(isSave ? "GetSaveFileNameW" : "GetOpenFileNameW");
    if (!run(dialog)) return false;
    path = System::GetNarrowPath(file).c_str();
    return true;
}

// COM for the time of a dialog. The host may have it already, and in the other mode: then it is not ours to
// end.
class CComSession {
public:
    CComSession() : isOurs_(SUCCEEDED(CoInitialize(nullptr))) {}
    ~CComSession() {
        if (isOurs_) CoUninitialize();
    }
    CComSession(const CComSession&) = delete;
    CComSession& operator=(const CComSession&) = delete;

private:
    const bool isOurs_;
};

int CALLBACK SelectFolder(HWND dialog, UINT message, LPARAM, LPARAM folder) {
    if (message == BFFM_INITIALIZED && folder) SendMessageW(dialog, BFFM_SETSELECTIONW, true, folder);
    return 0;
}

} // namespace

bool Dialogs::CFileOpenDialog::RunModal(NativeHandle owner, Core::CCharString& path) {
    return RunFileDialog(false, options_, owner, path);
}

bool Dialogs::CFileSaveDialog::RunModal(NativeHandle owner, Core::CCharString& path) {
    return RunFileDialog(true, options_, owner, path);
}

bool Private::RunNativeFolderDialog(const CFileDialogOptions& options, NativeHandle owner,
                                    Core::CCharString& path) {
    const CComSession com;
    const System::CActivationContext context;
    const std::wstring title = GetWide(options.title);
    const std::wstring folder = GetWide(options.defaultFolder);
    wchar_t chosen[MAX_PATH] = L"";
    BROWSEINFOW dialog{};
    dialog.hwndOwner = ToWindow(owner);
    dialog.pszDisplayName = chosen;
    dialog.lpszTitle = options.hasTitle ? title.c_str() : nullptr;
    dialog.ulFlags = BIF_RETURNONLYFSDIRS | BIF_NEWDIALOGSTYLE;
    dialog.lpfn = SelectFolder;
    dialog.lParam = folder.empty() ? 0 : reinterpret_cast<LPARAM>(folder.c_str());
    const auto item = SHBrowseForFolderW(&dialog);
    if (!item) return false;
    // Not everything that one can choose lies on a disk.
    const bool hasPath = SHGetPathFromIDListW(item, chosen);
    CoTaskMemFree(item);
    if (hasPath) path = System::GetNarrowPath(chosen).c_str();
    return hasPath;
}

} // namespace Brisk::GUI
