#include "core/system/Shell.h"

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <spawn.h>
#include <sys/wait.h>
#include <vector>

extern char** environ;

namespace Brisk::System {
namespace {

// What skins call the file manager. It shows where the target lies.
constexpr char FileManager[] = "Finder";

std::string GetFolderToShow(const std::string& target) {
    if (!target.empty()) return std::filesystem::path(target).parent_path();
    const char* const home = std::getenv("HOME");
    return home ? home : "/";
}

} // namespace

bool IsFileManager(const std::string& application) { return application == FileManager; }

// The texts go to the program as they are; no command shell reads them.
bool ShellOpen(const std::string& target, const std::string& application) {
    if (IsFileManager(application)) return ShellOpen(GetFolderToShow(target), "");
    std::vector<char*> arguments;
    const std::string program = application.empty() ? "xdg-open" : application;
    arguments.push_back(const_cast<char*>(program.c_str()));
    // A file may be named like an option.
    const std::string file = (target[0] == '-' ? "./" : "") + target;
    if (!target.empty()) arguments.push_back(const_cast<char*>(file.c_str()));
    arguments.push_back(nullptr);

    pid_t process;
    if (posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) return false;
    int status = 0;
    while (waitpid(process, &status, 0) < 0) {
        if (errno != EINTR) return false;
    }
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

} // namespace Brisk::System
