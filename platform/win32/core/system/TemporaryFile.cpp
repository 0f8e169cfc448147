#include "core/system/TemporaryFile.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::System {
namespace {

// The rights come from the folder: the temporary one lies in the user's profile, closed to others.
bool Create(const char* path) {
    const HANDLE file =
        CreateFileA(path, GENERIC_WRITE, 0, nullptr, CREATE_NEW, FILE_ATTRIBUTE_NORMAL, nullptr);
    return file != INVALID_HANDLE_VALUE && CloseHandle(file);
}

} // namespace

CTemporaryFile::CTemporaryFile(const std::string& path) : path_(path), isCreated_(Create(path.c_str())) {}

CTemporaryFile::~CTemporaryFile() {
    if (isCreated_) DeleteFileA(path_.c_str());
}

} // namespace Brisk::System
