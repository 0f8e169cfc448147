/*
 * Shows the system's open, save and folder panels for the framework's file dialogs. The entry
 * points at the end differ only in the kind they hand to RunPanel, which sets up the panel, runs
 * it modally and writes the chosen path only when the user confirmed. A shared flag makes a second
 * call return false while a panel is up, and a heartbeat posts events so that the panel's loop
 * goes on serving timers and commands.
 */
#include "core/system/FilePath.h"
#include "gui/core/Native.h"
#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/ModalHeartbeat.h"
#include "platform/macos/gui/core/Text.h"

#include <memory>
#include <string>
#include <utility>

namespace Brisk::GUI {

using namespace Private;

namespace {

constexpr long OkButton = 1;

// Null for an empty text.
CRetained MakeOptionalText(const std::string& text) {
    return text.empty() ? CRetained() : MakeNSString(text.c_str());
}

// Takes over a text made with new[] and frees it once it is copied. The text must not be null,
// since a string cannot be made from that.
std::string TakeText(char* text) {
    const std::unique_ptr<char[]> owned(text);
    return owned.get();
}

// The extensions of all types; null when every file is allowed.
CRetained MakeExtensions(const Dialogs::CFileDialogOptions& options) {
    CRetained extensions;
    for (const Dialogs::CFileDialogOptions::CFileType& type : options.fileTypes) {
        const std::string patterns = type.patterns.GetString();
        // The bound includes the size itself, so an empty text or a trailing semicolon still gives
        // a turn, with an empty extension. For "*.txt;*.png" the turns start at 0 and 6, and the
        // next start, 12, lies past the size of 11.
        for (size_t start = 0; start <= patterns.size();) {
            const size_t end = std::min(patterns.find(';', start), patterns.size());
            std::string extension = patterns.substr(start, end - start);
            start = end + 1;
            // Turns "*.txt" into "txt" and "*.*" into "*", which the next test catches.
            for (size_t star = extension.find("*."); star != std::string::npos; star = extension.find("*."))
                extension.erase(star, 2);
            if (extension.empty() || extension == "*") {
                extensions = {};
                break;
            }
            // Made only with the first extension, so that a dialog without types gets null and not
            // an empty list.
            if (!extensions.Get()) extensions = Make("NSMutableArray", "init");
            Send(extensions.Get(), "addObject:", MakeNSString(extension.c_str()).Get());
        }
    }
    return extensions;
}

enum class EPanel { Open, Save, Folder };

// The system has one panel for all, which cannot be shown twice: both would wait for ever.
class CPanelInUse {
public:
    // Remembers the former value, so that a nested use puts back true when it ends and only the
    // outermost one frees the panel.
    CPanelInUse() : wasInUse_(std::exchange(isInUse, true)) {}
    CPanelInUse(const CPanelInUse&) = delete;
    CPanelInUse& operator=(const CPanelInUse&) = delete;
    ~CPanelInUse() { isInUse = wasInUse_; }
    bool WasInUse() const { return wasInUse_; }

private:
    static inline bool isInUse = false;
    const bool wasInUse_;
};

// False when the user cancelled.
bool RunPanel(EPanel kind, const Dialogs::CFileDialogOptions& options, Core::CCharString& path) {
    const CPanelInUse use;
    if (!GetApplication() || use.WasInUse()) return false;
    const CAutoreleasePool pool;
    const CModalHeartbeat heartbeat;
    const bool isSave = kind == EPanel::Save;
    const id panel = isSave ? SendClass("NSSavePanel", "savePanel") : SendClass("NSOpenPanel", "openPanel");
    // The panel keeps what was set last.
    Send(panel, "setTitle:",
         MakeNSString(options.hasTitle ? options.title.GetString()
                      : isSave         ? "Save"
                                       : "Open")
             .Get());
    Send(panel, "setTreatsFilePackagesAsDirectories:", options.treatBundlesAsFolders);
    if (!isSave) {
        // The open panel serves for folders too: exactly one of files and folders can be chosen.
        Send(panel, "setCanChooseFiles:", kind == EPanel::Open);
        Send(panel, "setCanChooseDirectories:", kind == EPanel::Folder);
        Send(panel, "setAllowsMultipleSelection:", false);
    }

    std::string folder = options.defaultFolder.GetString();
    std::string file = options.defaultFileName.GetString();
    // Without a folder the default name may be a whole path; its folder part then goes to the
    // panel as the folder.
    if (folder.empty() && !file.empty()) {
        const System::CFilePath whole(file.c_str());
        folder = TakeText(whole.GetFolder());
        file = TakeText(whole.GetFileName());
    }
    CRetained extensions = MakeExtensions(options);
    if (isSave) {
        // So the panel completes the name, and asks before a file with that name is replaced.
        const bool isAnyAllowed = !extensions.Get();
        // When the types allow every file, the default extension stands in for them. The flag was
        // taken before that, so the user may still type another extension.
        if (isAnyAllowed && !options.defaultExtension.IsEmpty())
            extensions = CRetained::Share(SendClass(
                "NSArray", "arrayWithObject:", MakeNSString(options.defaultExtension.GetString()).Get()));
        Send(panel, "setAllowsOtherFileTypes:", isAnyAllowed);
    }
    const CRetained folderText = MakeOptionalText(folder);
    const CRetained fileText = MakeOptionalText(file);
    // Sent even when null, or the panel would keep the types of an earlier dialog.
    Send(panel, "setAllowedFileTypes:", extensions.Get());
    const long button =
        isSave ? Send<long>(panel, "runModalForDirectory:file:", folderText.Get(), fileText.Get())
               : Send<long>(panel, "runModalForDirectory:file:types:", folderText.Get(), fileText.Get(),
                            extensions.Get());
    // The caller's path is still untouched here.
    if (button != OkButton) return false;

    path = GetText(Send<id>(panel, "filename")).c_str();
    const std::string name = TakeText(System::CFilePath(path.GetString()).GetFileName());
    // Only a name without a dot is completed: "report" with "txt" becomes "report.txt", while
    // "report.v2" stays as it is.
    if (kind != EPanel::Folder && !options.defaultExtension.IsEmpty() &&
        name.find('.') == std::string::npos) {
        path.Append(".");
        path.Append(options.defaultExtension.GetString());
    }
    return true;
}

} // namespace

bool Dialogs::CFileOpenDialog::RunModal(NativeHandle, Core::CCharString& path) {
    return RunPanel(EPanel::Open, options_, path);
}

bool Dialogs::CFileSaveDialog::RunModal(NativeHandle, Core::CCharString& path) {
    return RunPanel(EPanel::Save, options_, path);
}

bool Private::RunNativeFolderDialog(const Dialogs::CFileDialogOptions& options, NativeHandle,
                                    Core::CCharString& path) {
    return RunPanel(EPanel::Folder, options, path);
}

} // namespace Brisk::GUI
