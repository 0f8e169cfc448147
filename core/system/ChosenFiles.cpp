/*
 * Keeps a set of resolved paths in memory and, when there is a list file, merges it with what that
 * file holds. Adding rereads the file before replacing it, and lookups can reread it too, so that
 * processes see each other's entries. A path counts as chosen when it lies in an entry, or, for
 * the stricter question, when it is one.
 */
#include "core/system/ChosenFiles.h"

#include "core/system/FileLock.h"
#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "core/system/FileWriter.h"

#include <algorithm>
#include <sstream>

namespace Brisk::System {

CChosenFiles& CChosenFiles::OfThisSession() {
    static CChosenFiles files;
    return files;
}

CChosenFiles& CChosenFiles::PluginFoldersOfThisSession() {
    static CChosenFiles folders;
    return folders;
}

// One path a line.
void CChosenFiles::Read() const {
    // The caller must hold lock_, since this changes files_ although it is const. It only adds, so
    // memory keeps a path that has left the file.
    std::string text;
    if (listFile_.empty() || !ReadFile(listFile_.c_str(), text)) return;
    std::istringstream lines(text);
    for (std::string path; std::getline(lines, path);)
        if (!path.empty()) files_.insert(path);
}

void CChosenFiles::Add(const char* path) {
    const std::string file = CFilePath::Resolve(path);
    // Two lines would be two files.
    if (file.empty() || file.find_first_of("\r\n") != std::string::npos || HasItself(path)) return;
    const Core::CAutoLock lock(lock_);
    files_.insert(file);
    if (listFile_.empty()) return;
    const CFileLock fileLock(listFile_.c_str());
    // Reading again under the file lock keeps what another process added since the last read; the
    // rewrite below would otherwise drop it.
    Read();
    std::string text;
    for (const std::string& known : files_)
        text += known + '\n';
    CFileWriter writer(listFile_.c_str(), CFileWriter::EReaders::User);
    if (writer.Write(text.data(), text.size())) writer.Commit();
}

bool CChosenFiles::Has(const char* path) const {
    const auto isKnown = [&] {
        return std::any_of(files_.begin(), files_.end(), [&](const std::string& known) {
            return CFilePath::IsInside(path, known.c_str());
        });
    };
    const Core::CAutoLock lock(lock_);
    if (isKnown()) return true;
    // Only a miss in memory costs a read of the file.
    Read();
    return isKnown();
}

bool CChosenFiles::HasItself(const char* path) const {
    const std::string file = CFilePath::Resolve(path);
    const Core::CAutoLock lock(lock_);
    Read();
    // A path that cannot be resolved is empty here and matches nothing, as neither Add nor Read
    // stores an empty one.
    return files_.count(file) > 0;
}

bool MayVisit(const char* path) {
    return CFilePath::GetServer(path).empty() || CChosenFiles::OfThisSession().Has(path);
}

} // namespace Brisk::System
