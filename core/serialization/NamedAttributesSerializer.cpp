/*
 * Stores a set of attributes as a list of records and rebuilds the set from such a list. Both
 * directions go through a temporary list whose records hold the texts themselves, so clearing the
 * set does not disturb what is about to be put back.
 */
#include "core/serialization/NamedAttributesSerializer.h"

#include "core/serialization/ContainerSerializer.h"

#include <cstring>
#include <list>

namespace Brisk::Serialization {
namespace {

using Record = TSerializableNamedValue<char*>;
using Records = std::list<Record>;

Records GetSorted(const Containers::IConstNamedAttributes& attributes) {
    Records records;
    Containers::ForEachAttribute(
        attributes, [&](const char* name, const char* value) { records.emplace_back(name, value); });
    records.sort([](const Record& a, const Record& b) {
        // Compares bytes, so "B" comes before "a".
        return std::strcmp(a.name.GetString(), b.name.GetString()) < 0;
    });
    return records;
}

} // namespace

bool CNamedAttributesSerializer::Serialize(IWriteDataStream& stream) const {
    const Records records = GetSorted(*source_);
    return stream.WriteObject("namedValues", TStdContainerSerializer<Records>(records, "item"));
}

bool CNamedAttributesDeSerializer::DeSerialize(const IReadDataStream& stream) {
    // Changes refer to the records of the set as it was written.
    Records records = stream.IsIncremental() ? GetSorted(*target_) : Records();
    TStdContainerDeSerializer<Record, Records> reader(records, "item");
    const bool read = stream.ReadObject("namedValues", reader);
    target_->Clear();
    // A complete stream without a readable list ends here. An incremental one may simply hold no
    // change, and then the earlier records go back in.
    if (!read && !stream.IsIncremental()) return false;
    for (const Record& record : records)
        target_->SetValue(record.name, record.value);
    return true;
}

} // namespace Brisk::Serialization
