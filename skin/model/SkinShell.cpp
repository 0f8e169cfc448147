/*
 * Decides whether a target written in a skin may go to another program, and hands it over when the
 * user asked for it. FindHarmlessTarget makes the decision for the rest: it gives what to open or
 * the reason why not. OpenForUser uses the first, CRefusedTargets the second, and ShowForUser
 * applies it to the folder around its target. Prefixes and extensions are compared in lower case,
 * while what gets opened keeps its own case.
 */
#include "skin/model/SkinShell.h"

#include "core/LateDestruction.h"
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "core/system/Shell.h"
#include "skin/model/SkinModelFactory.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <string_view>

namespace Brisk::AppEngine {
namespace {

constexpr std::string_view Pages[] = {"http://", "https://"};

// Mail programs know more, such as files to attach.
constexpr std::string_view MailFields[] = {"", "to", "cc", "bcc", "subject", "body"};

// Systems know too many kinds of programs and scripts to list those. Documents that bring macros are scripts.
constexpr std::string_view Documents[] = {
    ".pdf", ".txt",  ".md",  ".rtf",  ".html", ".htm", ".xml",  ".csv",  ".docx", ".xlsx", ".pptx",
    ".odt", ".ods",  ".odp", ".epub", ".png",  ".jpg", ".jpeg", ".gif",  ".svg",  ".bmp",  ".webp",
    ".tif", ".tiff", ".wav", ".aif",  ".aiff", ".mp3", ".ogg",  ".flac", ".m4a",  ".mid",  ".midi",
    ".zip", ".7z",   ".rar", ".tar",  ".gz",   ".tgz", ".bz2",  ".xz"};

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

std::string Decode(std::string_view address) {
    std::string text;
    for (size_t i = 0; i < address.size(); ++i) {
        unsigned char code = 0;
        const char* const digits = address.data() + i + 1;
        // Both digits must be there and be hexadecimal: "%41" becomes "A", while "%4" at the end
        // and "%zz" stay as written. The result is not decoded again, so "%2541" gives "%41".
        const bool isEncoded = address[i] == '%' && i + 2 < address.size() &&
                               std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2;
        text += isEncoded ? static_cast<char>(code) : address[i];
        if (isEncoded) i += 2;
    }
    return text;
}

std::string Describe(const std::string& target, const std::string& refusal) {
    return "'" + target + "' cannot be opened: " + refusal + ".";
}

bool IsOneLine(const std::string& text) {
    return std::none_of(text.begin(), text.end(), [](unsigned char c) { return std::iscntrl(c); });
}

} // namespace

std::string GetPathOfAddress(const std::string& address) {
    constexpr std::string_view scheme = "file://", here = "localhost";
    const std::string lower = ToLower(address);
    if (!StartsWith(lower, scheme)) return address;
    std::string_view path = std::string_view(address).substr(scheme.size());
    // Cut before decoding, so that an encoded '#' or '?' remains part of a file name.
    path = path.substr(0, path.find_first_of("?#"));
    if (StartsWith(std::string_view(lower).substr(scheme.size()), here)) path.remove_prefix(here.size());
    // Anything else before the path is a server.
    if (!StartsWith(path, "/")) return "//" + Decode(path);
    // "/C:/a.txt" loses its first slash and becomes "C:/a.txt".
    const bool hasDrive = path.size() > 2 && path[2] == ':';
    return Decode(path.substr(hasDrive ? 1 : 0));
}

CShellTarget FindHarmlessTarget(const std::string& target) {
    using System::CFilePath;
    const std::string address = ToLower(target);
    const auto isStart = [&](std::string_view start) { return StartsWith(address, start); };
    const std::string path = GetPathOfAddress(target);
    // The path is checked as well, since decoding can turn "%0A" into a line break that the target
    // does not show.
    if (!IsOneLine(target) || !IsOneLine(path)) return {"", "it has more than one line"};
    if (std::any_of(std::begin(Pages), std::end(Pages), isStart) || IsHarmlessMail(address))
        return {target, ""};
    if (isStart("www.")) return {"https://" + target, ""};
    const bool isOnServer = isStart("file://") && StartsWith(path, "//");
    if (isOnServer || !System::MayVisit(path.c_str())) return {"", "it is on the network"};
    const std::string file = CFilePath::Resolve(path.c_str());
    if (!CFilePath::Exists(file.c_str())) return {"", "there is no such page, file or folder"};
    const Core::CCharString extension(CFilePath(file.c_str()).GetExtension(), true);
    const std::string kind = ToLower(extension.GetString());
    // The defaults are opposite: a folder passes unless its kind is listed, a file only if it is.
    // The kind comes from the resolved path, so a link is judged by what it leads to.
    const bool isHarmless =
        CFilePath::IsFolder(file.c_str()) ? !Contains(ProgramFolders, kind) : Contains(Documents, kind);
    if (!isHarmless) return {"", "it may be a program"};
    return {file, ""};
}

void OpenForUser(const std::string& target) {
    const std::string found = Core::CCallFromOutside::IsByUser() ? FindHarmlessTarget(target).found : "";
    if (!found.empty()) System::ShellOpen(found, "");
}

void ShowForUser(const std::string& target, const std::string& application) {
    const std::string path = GetPathOfAddress(target);
    if (!Core::CCallFromOutside::IsByUser() || !System::MayVisit(path.c_str())) return;
    const std::string file = System::CFilePath::Resolve(path.c_str());
    const Core::CCharString folder(System::CFilePath(file.c_str()).GetFolder(), true);
    // Only the folder has to pass, as the file is shown and not opened. A program can therefore be
    // shown though OpenForUser refuses it.
    const bool isThere = System::CFilePath::IsFolder(FindHarmlessTarget(folder.GetString()).found.c_str());
    if (target.empty() || isThere) System::ShellOpen(file, application);
}

void CRefusedTargets::Report(const std::string& target, Core::IMessageLog* log) {
    const std::string refusal = target.empty() ? "" : FindHarmlessTarget(target).refusal;
    if (log && !refusal.empty()) log->AddMessage(1, Describe(target, refusal).c_str());
}

void CRefusedTargets::Tell(const std::string& target) {
    const auto tell = CSkinModelFactory::GetExtensions().tellUser;
    if (!tell || target.empty() || target == told_ || !Core::CCallFromOutside::IsByUser()) return;
    const std::string refusal = FindHarmlessTarget(target).refusal;
    if (refusal.empty()) return;
    // Set before the call, so that nothing of this object is used once tell has run. Just the
    // latest target is remembered: after another refusal the first one is told again.
    told_ = target;
    tell(Describe(target, refusal));
}

} // namespace Brisk::AppEngine
