#include "core/system/PrivateFile.h"

#include "core/system/FileReader.h"
#include "core/system/FileWriter.h"
#include "platform/win32/WindowsApi.h"

#include <dpapi.h>

namespace Brisk::System {

namespace {

// Both directions. False leaves the text alone.
template <class Crypt>
bool Convert(Crypt crypt, std::string& text) {
    DATA_BLOB from{static_cast<DWORD>(text.size()), reinterpret_cast<BYTE*>(text.data())};
    DATA_BLOB to{};
    if (!crypt(&from, nullptr, nullptr, nullptr, nullptr, CRYPTPROTECT_UI_FORBIDDEN, &to)) return false;
    text.assign(reinterpret_cast<const char*>(to.pbData), to.cbData);
    LocalFree(to.pbData);
    return true;
}

} // namespace

bool ReadPrivateFile(const char* path, std::string& text) {
    if (!ReadFile(path, text)) return false;
    Convert(CryptUnprotectData, text);
    return true;
}

bool WritePrivateFile(const char* path, const std::string& text) {
    std::string data = text;
    if (!Convert(CryptProtectData, data)) return false;
    CFileWriter file(path);
    return file.Write(data.data(), data.size()) && file.Commit();
}

} // namespace Brisk::System
