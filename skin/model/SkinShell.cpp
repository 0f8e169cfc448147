#include "skin/model/SkinShell.h"

#include "core/LateDestruction.h"
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"

#include <algorithm>
#include <cctype>
#include <string_view>

namespace Brisk::AppEngine {
namespace {

constexpr std::string_view Pages[] = {"http://", "https://"};

// Mail programs know more, such as files to attach.
constexpr std::string_view MailFields[] = {"", "to", "cc", "bcc", "subject", "body"};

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
    std::transform(text.begin(), text.end(), text.begin(),
                   [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
    return text;
}

bool StartsWith(std::string_view text, std::string_view start) {
    return text.substr(0, start.size()) == start;
}

// Takes the address in lower case.
bool IsHarmlessMail(std::string_view address) {
    if (!StartsWith(address, "mailto:")) return false;
    for (size_t i = address.find('?'); i != std::string_view::npos; i = address.find('&', i + 1))
        if (!Contains(MailFields, address.substr(i + 1, address.find_first_of("=&", i + 1) - i - 1)))
            return false;
    return true;
}

} // namespace

std::string FindHarmlessTarget(const std::string& target) {
    if (std::any_of(target.begin(), target.end(), [](unsigned char c) { return std::iscntrl(c); })) return {};
    const std::string address = ToLower(target);
    const auto isStart = [&](std::string_view start) { return StartsWith(address, start); };
    if (std::any_of(std::begin(Pages), std::end(Pages), isStart) || IsHarmlessMail(address)) return target;
    if (!System::MayVisit(target.c_str())) return {};
    const std::string file = System::CFilePath::Resolve(target.c_str());
    if (!System::CFilePath::Exists(file.c_str())) return {};
    const Core::CCharString extension(System::CFilePath(file.c_str()).GetExtension(), true);
    const std::string kind = ToLower(extension.GetString());
    const bool isHarmless = System::CFilePath::IsFolder(file.c_str()) ? !Contains(ProgramFolders, kind)
                                                                      : Contains(Documents, kind);
    return isHarmless ? file : "";
}

void OpenForUser(const std::string& target) {
    const std::string found = Core::CCallFromOutside::IsByUser() ? FindHarmlessTarget(target) : "";
    if (!found.empty()) System::ShellOpen(found, "");
}

void ShowForUser(const std::string& target, const std::string& application) {
    if (!Core::CCallFromOutside::IsByUser() || !System::MayVisit(target.c_str())) return;
    const std::string file = System::CFilePath::Resolve(target.c_str());
    const Core::CCharString folder(System::CFilePath(file.c_str()).GetFolder(), true);
    const bool isThere = System::CFilePath::IsFolder(FindHarmlessTarget(folder.GetString()).c_str());
    if (target.empty() || isThere) System::ShellOpen(file, application);
}

} // namespace Brisk::AppEngine
