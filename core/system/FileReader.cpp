/*
 * Reads an ordinary file into a string in one piece, taking the size from the end of the stream.
 * The text is cleared first and again after a failed read, so a false answer never leaves part of
 * a file behind.
 */
#include "core/system/FileReader.h"

#include "core/system/FilePath.h"

#include <fstream>
#include <new>
#include <stdexcept>

namespace Brisk::System {

bool ReadFile(const char* path, std::string& content) {
    content.clear();
    if (!CFilePath::IsFile(path)) return false;
    std::ifstream file(path, std::ios::binary);
    // An open stream at its end is an empty file, which counts as success; a stream that did not
    // open also peeks as end.
    if (file.peek() == std::ifstream::traits_type::eof()) return file.is_open() && !file.bad();
    const auto size = file.seekg(0, std::ios::end).tellg();
    if (size < 0) return false;
    try {
        content.resize(static_cast<size_t>(size));
    } catch (const std::bad_alloc&) {
        return false;
    } catch (const std::length_error&) {
        return false;
    }
    // Fails when fewer bytes arrive than were measured, as when the file shrank meanwhile.
    if (file.seekg(0).read(content.data(), size)) return true;
    content.clear();
    return false;
}

} // namespace Brisk::System
