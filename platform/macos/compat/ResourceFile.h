#pragma once

#include <filesystem>

// Files of numbered blocks of data by type, as the Resource Manager reads them. An open file becomes the
// current one. Negative when there is no such file.
int OpenResourceFile(const std::filesystem::path& path);
void CloseResourceFile(int file);
