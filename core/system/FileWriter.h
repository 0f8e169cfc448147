#pragma once

#include <cstddef>
#include <memory>

namespace Brisk::System {

// Replaces a file whole or not at all. What is written goes into a new file in the same folder; Commit makes
// sure that all of it reached the disk and then puts it in the place of the old one. Before that, or when
// anything failed, the old file stays as it was and the new one disappears with the writer, or with the next
// one for the folder when the process was killed. One thread at a time.
class CFileWriter {
public:
    // Of a system whose files have rights of their own; elsewhere the folder decides. Same: those of the old
    // file, or what is usual.
    enum class EReaders { Same, User };

    // A file that is there must be a plain, writable one; behind a symbolic link its target is replaced.
    explicit CFileWriter(const char* path, EReaders readers = EReaders::Same);
    ~CFileWriter();
    CFileWriter(const CFileWriter&) = delete;
    CFileWriter& operator=(const CFileWriter&) = delete;

    // After one failure every further call fails, Commit too.
    bool Write(const char* data, size_t size);
    bool Commit();

private:
    struct Native;
    std::unique_ptr<Native> native_;
};

} // namespace Brisk::System
