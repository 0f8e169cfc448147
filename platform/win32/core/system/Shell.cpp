#include "core/system/Shell.h"

#include "core/system/FilePath.h"
#include "platform/win32/WindowsApi.h"

#include <shellapi.h>

namespace Brisk::System {
namespace {

constexpr char FileManager[] = "explorer.exe";

// No file has a quote in its name, and in an address it has a form of its own. As it is, it would end the
// argument, also where Windows hands an address to the browser.
std::string EncodeQuotes(std::string target) {
    if (target.size() > 1 && target.front() == '"' && target.back() == '"')
        target = target.substr(1, target.size() - 2);
    for (size_t i; (i = target.find('"')) != std::string::npos;)
        target.replace(i, 1, "%22");
    return target;
}

void Open(const std::string& file, const char* parameters) {
    ShellExecuteA(nullptr, "open", file.c_str(), parameters, nullptr, SW_SHOWNORMAL);
}

} // namespace

bool IsFileManager(const std::string& application) { return application == FileManager; }

bool ShellOpen(const std::string& target, const std::string& application) {
    const std::string argument = EncodeQuotes(target);
    if (application.empty()) {
        // Without a separator "folder" may also mean "folder.exe" beside it.
        CFilePath file(argument.c_str());
        if (CFilePath::IsFolder(argument.c_str())) file.AddTrailingSeparator();
        Open(file.GetString(), nullptr);
    } else {
        // The file manager shows the target in its folder.
        const char* const select = IsFileManager(application) ? "/select," : "";
        const std::string parameters = select + ('"' + argument + '"');
        Open(application, argument.empty() ? nullptr : parameters.c_str());
    }
    return false;
}

} // namespace Brisk::System
