#pragma once

#include "core/Buffer.h"
#include "core/CharString.h"
#include "core/Iterator.h"

#include <cstdint>

namespace Brisk::System {

// The system clipboard: blocks of bytes, each under the name of its format. Other programs write there too,
// so nothing about the bytes can be taken for granted. GUI thread.
class IClipboard {
public:
    virtual ~IClipboard() = default;
    virtual bool Clear() = 0;
    // Copies the bytes; the other formats stay.
    virtual bool SetData(const void* data, int32_t size, const char* format) = 0;
    virtual bool HasFormat(const char* format) const = 0;
    // A new buffer that the caller destroys; null without such a format.
    virtual Core::IConstBuffer* GetData(const char* format) const = 0;
    // Another number after every change of the content, whoever made it.
    virtual int64_t GetChangeCount() const = 0;
    // A new iterator over the format names, in the platform's order, that the caller destroys; null when
    // there is no clipboard.
    virtual Containers::IConstValueIterator<const char*>* CreateFormatsIterator() const = 0;
};

// Comes with the graphical interface; gui/core defines it.
class CClipboard {
public:
    // Never null. Without a screen every operation on it fails.
    static IClipboard* GetSystemClipboard();
};

// What every format name of the framework starts with, and what stands between its kind and its data type.
constexpr char ClipboardFormatPrefix[] = "_PloverAudio_-[";
constexpr char ClipboardKindEnd[] = "]-";

// The format name of a data type of a kind. Either may be null; the kind must not contain "]-".
inline void MakeClipboardFormatName(const char* dataType, const char* kind, Core::CCharString& name) {
    name = ClipboardFormatPrefix;
    name.Append(kind);
    name.Append(ClipboardKindEnd);
    name.Append(dataType);
}

} // namespace Brisk::System
