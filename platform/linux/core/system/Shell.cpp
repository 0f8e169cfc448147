#include "core/system/Shell.h"
#include "platform/posix/Process.h"

#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace Brisk::System {
namespace {

// What skins call the file manager. It shows where the target lies.
constexpr char FileManager[] = "Finder";

std::string GetFolderToShow(const std::string& target) {
    if (!target.empty()) return std::filesystem::path(target).parent_path();
    const char* const home = std::getenv("HOME");
    return home ? home : "/";
}

// Programs run as long as the user likes: nobody waits for them. Their parent ends at once, so that the
// system and not the host hears of their end.
bool StartAlone(const CProgramCall& call) {
    const pid_t parent = fork();
    if (parent == 0) _exit(call.Start() > 0 ? EXIT_SUCCESS : EXIT_FAILURE);
    return WaitForSuccess(parent);
}

} // namespace

bool IsFileManager(const std::string& application) { return application == FileManager; }

bool ShellOpen(const std::string& target, const std::string& application) {
    if (IsFileManager(application)) {
        // Anything but a folder would be opened.
        const std::string folder = GetFolderToShow(target);
        std::error_code error;
        return std::filesystem::is_directory(folder, error) && ShellOpen(folder, "");
    }
    std::vector<std::string> call = {application.empty() ? "xdg-open" : application};
    if (!target.empty()) call.push_back(ToOperand(target));
    return StartAlone(CProgramCall(std::move(call)));
}

} // namespace Brisk::System
