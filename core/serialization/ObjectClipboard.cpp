/*
 * Turns objects into XML text on the clipboard and back. A copy writes the object under "Data"
 * and, where the class is known, its id under "DataType", then stores the text under a format name
 * that carries the kind and the data type. Queries and pastes go the other way: they walk the
 * clipboard's formats, take the first whose name fits, and parse its payload only when the name
 * does not settle the question. Nothing is remembered between calls, so each one searches the
 * clipboard afresh.
 */
#include "core/serialization/ObjectClipboard.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/XmlDataObject.h"

#include <cstring>
#include <limits>
#include <memory>
#include <string_view>

namespace Brisk::Serialization {

namespace {

using Core::CCharString;

// The data type that a format name ends with; null when the name is not one of ours or of another kind.
const char* FindDataType(const char* format, const char* kind) {
    // sizeof counts the closing NUL, which is not part of the prefix.
    constexpr size_t prefixLength = sizeof System::ClipboardFormatPrefix - 1;
    if (!format || std::strncmp(format, System::ClipboardFormatPrefix, prefixLength) != 0) return nullptr;
    const char* const formatKind = format + prefixLength;
    // The first end mark closes the kind, so any later one belongs to the data type.
    const char* const kindEnd = std::strstr(formatKind, System::ClipboardKindEnd);
    if (!kindEnd) return nullptr;
    const std::string_view found(formatKind, static_cast<size_t>(kindEnd - formatKind));
    if (kind && found != kind) return nullptr;
    // Points into the format name and is valid only as long as that text.
    return kindEnd + sizeof System::ClipboardKindEnd - 1;
}

bool IsType(const char* dataType, const char* wanted) {
    // Equality comes first, so a data type that is no registered class can still match by its
    // name.
    return std::strcmp(dataType, wanted) == 0 || Runtime::IsObjectRegistered(dataType, wanted);
}

// The first format of the kind that has the wanted data type, or any type when that is null. Empty without
// one.
CCharString FindFormat(const System::IClipboard& clipboard, const char* wanted, const char* kind) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> formats(
        clipboard.CreateFormatsIterator());
    if (!formats) return {};
    for (formats->First(); !formats->IsEnd(); formats->Next()) {
        const char* const dataType = FindDataType(formats->GetCurrent(), kind);
        if (dataType && (!wanted || IsType(dataType, wanted))) return formats->GetCurrent();
    }
    return {};
}

// Other programs can store anything under our names, also a text without its closing NUL.
bool Load(const System::IClipboard& clipboard, const CCharString& format, CXmlDataObject& payload) {
    if (format.IsEmpty()) return false;
    const std::unique_ptr<Core::IConstBuffer> buffer(clipboard.GetData(format));
    const auto* const text = buffer ? static_cast<const char*>(buffer->GetData()) : nullptr;
    return text && payload.LoadFromText(text, strnlen(text, buffer->GetSize()));
}

// The class id in a payload, or an empty text.
CCharString LoadClassId(const System::IClipboard& clipboard, const CCharString& format) {
    CXmlDataObject payload("ClipboardData", 0);
    char* classId = nullptr;
    if (!Load(clipboard, format, payload) || !payload.ReadString("DataType", classId)) return {};
    return CCharString(classId, true);
}

} // namespace

void CObjectClipboard::Clear() { clipboard_->Clear(); }

bool CObjectClipboard::Copy(const ITypeSerializable& object, const char* dataType, const char* kind) {
    // The class id goes into the payload even when the caller gives another data type, so that
    // CreatePastedObject can find the class.
    const char* const classId = object.GetTypeId();
    return Store(object, classId, dataType ? dataType : classId, kind);
}

bool CObjectClipboard::Copy(const ISerialize& object, const char* dataType, const char* kind) {
    // Without a class id in the payload, Paste works but CreatePastedObject returns null.
    return Store(object, nullptr, dataType, kind);
}

bool CObjectClipboard::Replace(const ISerialize& object, const char* dataType, const char* kind) {
    return Store(object, nullptr, dataType, kind, true);
}

bool CObjectClipboard::Store(const ISerialize& object, const char* classId, const char* dataType,
                             const char* kind, bool isAlone) {
    CXmlDataObject payload("ClipboardData", 0);
    if (classId && !payload.WriteString("DataType", classId)) return false;
    if (!payload.WriteObject("Data", object)) return false;
    char* printed = nullptr;
    const bool isPrinted = payload.SaveToText(printed);
    const std::unique_ptr<char[]> text(printed);
    if (!isPrinted || !text) return false;
    const size_t size = std::strlen(text.get()) + 1;
    // The size includes the closing NUL and has to fit a signed 32-bit number: 2147483646
    // characters are the most that pass.
    if (size > std::numeric_limits<int32_t>::max()) return false;
    CCharString format;
    System::MakeClipboardFormatName(dataType, kind, format);
    // Comes after the checks above, so an object that cannot be written leaves the old contents in
    // place.
    if (isAlone) clipboard_->Clear();
    return clipboard_->SetData(text.get(), static_cast<int32_t>(size), format);
}

bool CObjectClipboard::CanPaste(const char* dataType, const char* kind) const {
    return !FindFormat(*clipboard_, dataType, kind).IsEmpty();
}

bool CObjectClipboard::CanPasteAs(const char* interfaceId, const char* kind) const {
    // To FindFormat null means any type, but here there has to be an interface to create.
    if (!interfaceId) return false;
    const CCharString format = FindFormat(*clipboard_, interfaceId, kind);
    if (format.IsEmpty()) return false;
    // A class id in the name says enough; under the interface's own name the payload tells the class.
    return Runtime::IsObjectRegistered(FindDataType(format, kind), interfaceId) ||
           Runtime::IsObjectRegistered(LoadClassId(*clipboard_, format), interfaceId);
}

bool CObjectClipboard::Paste(IDeSerialize& object, const char* dataType, const char* kind) const {
    CXmlDataObject payload("ClipboardData", 0);
    // Finding no format needs no test of its own, since Load refuses an empty name. The object is
    // not touched until the payload has been parsed.
    return Load(*clipboard_, FindFormat(*clipboard_, dataType, kind), payload) &&
           payload.ReadObject("Data", object);
}

void* CObjectClipboard::CreatePastedObject(const char* interfaceId, const char* kind) const {
    if (!interfaceId) return nullptr;
    // The same search as in Paste: with the same arguments and an unchanged clipboard, both use
    // the same format.
    const CCharString classId = LoadClassId(*clipboard_, FindFormat(*clipboard_, interfaceId, kind));
    return classId.IsEmpty() ? nullptr : Runtime::CreateObject(classId, interfaceId);
}

} // namespace Brisk::Serialization
