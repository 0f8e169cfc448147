/*
 * Reads whole files and writes them for the user alone; an old text stays until Commit replaces
 * it.
 */
#include "core/system/PrivateFile.h"

#include "core/system/FileReader.h"
#include "core/system/FileWriter.h"

namespace Brisk::System {

bool ReadPrivateFile(const char* path, std::string& text) { return ReadFile(path, text); }

bool WritePrivateFile(const char* path, const std::string& text) {
    CFileWriter file(path, CFileWriter::EReaders::User);
    return file.Write(text.data(), text.size()) && file.Commit();
}

} // namespace Brisk::System
