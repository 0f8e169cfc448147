/*
 * Writes an object with its class id, under a content name derived from that id, and finds the
 * content again on reading.
 */
#include "core/serialization/TypeSerializer.h"

#include "core/serialization/Base64.h"

#include <string>

namespace Brisk::Serialization {
namespace {

// The content's name depends on the class, so that content is never read into an object of another one.
std::unique_ptr<char[]> GetContentName(const char* classId) {
    // For the class id "Curve" the text to encode is "contentCurve".
    const std::string name = std::string("content") + classId;
    return std::unique_ptr<char[]>(Base64Encode(name.data(), name.size()));
}

} // namespace

bool CTypeSerializer::Serialize(IWriteDataStream& stream) const {
    if (!stream.WriteBool("isNull", !object_)) return false;
    const char* const type = object_ ? object_->GetTypeId() : nullptr;
    if (!type) return true;
    return stream.WriteString("type", type) && stream.WriteObject(GetContentName(type).get(), *object_);
}

bool ReadTypedContent(const IReadDataStream& stream, const char* classId, IDeSerialize& object) {
    // The plain name is tried whenever the first read fails, be it for a missing value or for the
    // object's own failure.
    return stream.ReadObject(GetContentName(classId).get(), object) || stream.ReadObject("content", object);
}

bool CTypeDeSerializerTester::DeSerialize(const IReadDataStream& stream) {
    seen = true;
    incremental = stream.IsIncremental();
    if (!incremental) return true;
    hasIsNull = stream.ReadBool("isNull", isNull);
    char* type = nullptr;
    hasType = stream.ReadString("type", type);
    // Only the presence of the type counts here, but the text is the caller's to free.
    delete[] type;
    return true;
}

} // namespace Brisk::Serialization
