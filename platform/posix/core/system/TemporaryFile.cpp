/*
 * Holds a name on disk with an empty file for as long as the object lives.
 */
#include "core/system/TemporaryFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Brisk::System {
namespace {

bool Create(const char* path) {
    // O_EXCL fails if the name is taken, so the destructor leaves a file alone that was there
    // before.
    const int file = open(path, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    return file >= 0 && close(file) == 0;
}

} // namespace

CTemporaryFile::CTemporaryFile(const std::string& path) : path_(path), isCreated_(Create(path.c_str())) {}

CTemporaryFile::~CTemporaryFile() {
    if (isCreated_) unlink(path_.c_str());
}

} // namespace Brisk::System
