#pragma once

namespace Brisk::System {

// Keeps other processes, and other threads, from changing a file as long as the lock lives: those that ask
// for it wait. For reading a file and replacing it by what became of it. Without a folder there is nothing to
// lock, and the file is used all the same.
class CFileLock {
public:
    explicit CFileLock(const char* path);
    ~CFileLock();
    CFileLock(const CFileLock&) = delete;
    CFileLock& operator=(const CFileLock&) = delete;

private:
    int handle_;
};

} // namespace Brisk::System
