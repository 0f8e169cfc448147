#include "tests/support/Program.h"

#include <cstdlib>

bool RunProgram(const std::string& program, const std::string& arguments,
                const std::filesystem::path& folder) {
    // In words that the command shells of all systems read alike; their "cd" differs where there are drives.
    const std::string command =
        "cd . && \"" + std::filesystem::absolute(program).string() + "\" " + arguments + " >output 2>&1";
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder);
    const int result = std::system(command.c_str());
    std::filesystem::current_path(before);
    return result == 0;
}
