/*
 * Hands a target to the "open" verb of the Windows shell. Without an application the target itself
 * is opened; otherwise the application is started, with the quoted target as its parameter if
 * there is one.
 */
#include "core/system/Shell.h"
#include "platform/win32/WindowsApi.h"

#include <shellapi.h>

namespace Brisk::System {
namespace {

std::string Quote(const std::string& path) { return path[0] == '"' ? path : '"' + path + '"'; }

void Open(const std::string& file, const char* parameters) {
    ShellExecuteA(nullptr, "open", file.c_str(), parameters, nullptr, SW_SHOWNORMAL);
}

} // namespace

bool ShellOpen(const std::string& target, const std::string& application) {
    if (application.empty()) {
        Open(target, nullptr);
    } else {
        // The file manager shows the target in its folder.
        const char* const select = application == "explorer.exe" ? "/select," : "";
        // For explorer.exe and C:\a b.txt this is /select,"C:\a b.txt".
        const std::string parameters = target.empty() ? target : select + Quote(target);
        Open(application, target.empty() ? nullptr : parameters.c_str());
    }
    return false;
}

} // namespace Brisk::System
