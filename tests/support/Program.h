#pragma once

#include <filesystem>
#include <string>

// Runs a program in a folder, where all that it writes goes into the file "output". True when it succeeded.
bool RunProgram(const std::string& program, const std::string& arguments,
                const std::filesystem::path& folder);
