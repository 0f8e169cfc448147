/*
 * Decides whether a target named by a skin may be opened with another program, and opens it if so.
 * The start of a web or mail address is enough; any other text is taken as a path, and the
 * extension of the real file decides. OpenForUser also wants a user action to be running.
 */
#include "SkinEngine/model/SkinShell.h"

#include "core/system/FilePath.h"
#include "core/system/RealPath.h"
#include "core/system/Shell.h"
#include "core/system/UserAction.h"

#include <algorithm>
#include <cctype>
#include <string_view>

namespace Brisk::AppEngine {
namespace {

// Entries of these lists must be in lower case, since they are compared with lowered text.
constexpr std::string_view Pages[] = {"http://", "https://", "mailto:"};

// Systems know too many kinds of programs and scripts to list those.
constexpr std::string_view Documents[] = {".pdf",  ".txt",  ".md",  ".rtf",  ".html", ".htm", ".png",
                                          ".jpg",  ".jpeg", ".gif", ".svg",  ".bmp",  ".wav", ".aif",
                                          ".aiff", ".mp3",  ".ogg", ".flac", ".mid",  ".xml", ".csv"};

// Folders that a Mac runs, or installs.
constexpr std::string_view ProgramFolders[] = {".app",     ".action", ".mpkg", ".pkg",     ".prefpane",
                                               ".service", ".saver",  ".wdgt", ".workflow"};

template <size_t Count>
bool Contains(const std::string_view (&texts)[Count], std::string_view text) {
    return std::find(std::begin(texts), std::end(texts), text) != std::end(texts);
}

std::string ToLower(std::string text) {
    // Through unsigned char, because std::tolower is undefined for negative values other than EOF.
    std::transform(text.begin(), text.end(), text.begin(),
                   [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
    return text;
}

} // namespace

// A path that does not exist is refused. Folders pass unless their extension is listed, files only
// if theirs is: "Notes.PDF" becomes ".pdf" and passes, while a file of an unknown kind does not.
bool IsHarmlessTarget(const std::string& target) {
    const std::string address = ToLower(target);
    for (const std::string_view start : Pages)
        if (address.compare(0, start.size(), start) == 0) return true;
    // A link may have any name.
    const std::string file = System::GetRealPath(target);
    if (!System::CFilePath::Exists(file.c_str())) return false;
    const Core::CCharString extension(System::CFilePath(file.c_str()).GetExtension(), true);
    const std::string kind = ToLower(extension.GetString());
    return System::CFilePath::IsFolder(file.c_str()) ? !Contains(ProgramFolders, kind)
                                                     : Contains(Documents, kind);
}

void OpenForUser(const std::string& target) {
    if (System::CUserAction::IsRunning() && IsHarmlessTarget(target)) System::ShellOpen(target, "");
}

} // namespace Brisk::AppEngine
