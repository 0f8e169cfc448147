/*
 * Keeps open resource files in memory and hands out their contents as handles. OpenResourceFile
 * reads a file whole, ReadResources splits it into blocks by type, and the result stays in files
 * under its number until CloseResourceFile. Count1Resources and Get1IndResource look only at
 * currentFile, which opening, closing and UseResFile change. A handle is the address of a CBlock's
 * first field, which is how the handle functions get back to the block.
 */
#include "platform/macos/compat/ResourceFile.h"

#include <CoreServices/CoreServices.h>

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace {

struct CBlock {
    // First, as a handle points to it.
    char* data;
    std::string content;
};

CBlock& GetBlock(Handle handle) { return *reinterpret_cast<CBlock*>(handle); }

Handle MakeBlock(std::string content) {
    auto* const block = new CBlock{nullptr, std::move(content)};
    // Taken from the string in its final place: a short text can lie inside the string object
    // itself, so a pointer taken before the move would point to the old one.
    block->data = block->content.data();
    return &block->data;
}

using CResources = std::map<ResType, std::vector<std::string>>;

std::map<int, CResources> files;
int currentFile = -1;

// Numbers in a file have their highest byte first. Reading beyond the end throws.
class CReader {
public:
    explicit CReader(const std::string& file) : file_(file) {}

    size_t Get(size_t position, size_t bytes) const {
        size_t number = 0;
        for (const char byte : Take(position, bytes))
            number = number << 8 | static_cast<UInt8>(byte);
        return number;
    }
    std::string Take(size_t position, size_t size) const {
        if (position > file_.size() || size > file_.size() - position) throw std::out_of_range("resources");
        return file_.substr(position, size);
    }

private:
    const std::string& file_;
};

// The file starts with the places of the data and of the map. The map names for each type how many resources
// there are and where their records lie, from which one gets to the data. Counts are one less than they mean.
CResources ReadResources(const CReader& file) {
    constexpr ResType Component = 0x74686e67; // 'thng'
    constexpr size_t TypeListField = 24, TypeSize = 8, RecordSize = 12;
    const size_t data = file.Get(0, 4);
    const size_t map = file.Get(4, 4);
    const size_t types = map + file.Get(map + TypeListField, 2);
    CResources resources;
    // A stored 0xFFFF stands for no types at all: 0xFFFF + 1 is cut to 0.
    const size_t typeCount = (file.Get(types, 2) + 1) & 0xFFFF;
    for (size_t i = 0; i < typeCount; ++i) {
        const size_t entry = types + 2 + i * TypeSize;
        const auto type = static_cast<ResType>(file.Get(entry, 4));
        const size_t count = file.Get(entry + 4, 2) + 1;
        const size_t records = types + file.Get(entry + 6, 2);
        for (size_t k = 0; k < count; ++k) {
            // Three bytes at offset 5 of a record give the place within the data, where a length
            // of 4 bytes stands before the contents.
            const size_t place = data + file.Get(records + k * RecordSize + 5, 3);
            std::string content = file.Take(place + 4, file.Get(place, 4));
            // The description's five codes.
            for (size_t n = 0; type == Component && n < 20 && n + 4 <= content.size(); n += 4)
                std::reverse(&content[n], &content[n] + 4);
            resources[type].push_back(std::move(content));
        }
    }
    return resources;
}

const std::vector<std::string>* FindResources(ResType type) {
    const auto file = files.find(currentFile);
    if (file == files.end()) return nullptr;
    const auto found = file->second.find(type);
    return found == file->second.end() ? nullptr : &found->second;
}

} // namespace

int OpenResourceFile(const std::filesystem::path& path) {
    std::ifstream stream(path, std::ios::binary);
    if (!stream) return -1;
    const std::string content((std::istreambuf_iterator<char>(stream)), {});
    try {
        CResources resources = ReadResources(CReader(content));
        // Reached only after the whole file was read, so a damaged one leaves the current file as
        // it was. The number is one above the highest that is open: with 1 and 3 open it is 4.
        currentFile = files.empty() ? 1 : files.rbegin()->first + 1;
        files[currentFile] = std::move(resources);
        return currentFile;
    } catch (const std::out_of_range&) {
        return -1;
    }
}

void CloseResourceFile(int file) {
    files.erase(file);
    if (currentFile == file) currentFile = files.empty() ? -1 : files.rbegin()->first;
}

void UseResFile(SInt16 file) { currentFile = file; }

SInt16 Count1Resources(ResType type) {
    const auto* const resources = FindResources(type);
    return resources ? static_cast<SInt16>(resources->size()) : SInt16{0};
}

Handle Get1IndResource(ResType type, SInt16 index) {
    // Indexes start at 1. A count of 0 refuses every index, so FindResources does not give null
    // below. The caller gets a copy of its own and has to release it.
    if (index < 1 || index > Count1Resources(type)) return nullptr;
    return MakeBlock((*FindResources(type))[static_cast<size_t>(index) - 1]);
}

void ReleaseResource(Handle resource) { DisposeHandle(resource); }

Handle NewHandle(SInt32 size) { return MakeBlock(std::string(static_cast<size_t>(size), 0)); }

void DisposeHandle(Handle handle) { delete &GetBlock(handle); }

SInt32 GetHandleSize(Handle handle) {
    return handle ? static_cast<SInt32>(GetBlock(handle).content.size()) : 0;
}

void SetHandleSize(Handle handle, SInt32 size) {
    CBlock& block = GetBlock(handle);
    block.content.resize(static_cast<size_t>(size));
    // Resizing may move the bytes, so a pointer read from the handle earlier no longer holds,
    // while the handle itself stays the same.
    block.data = block.content.data();
}
