/*
 * Keeps named values in memory as a list of shared cells, in the order in which the names were
 * first written, with an index by name. Writing a plain value makes a new cell, unless the
 * previous state holds an equal one under that name, which is then taken over. Reading finds the
 * cell and asks its buffer for the wanted kind. A cell can belong to several objects, so it is
 * replaced, not changed, once it is put. WriteTo replays the values under their own names, while
 * Serialize and DeSerialize use numbered items.
 */
#include "core/serialization/MemDataObject.h"

#include "core/serialization/NamedValue.h"

#include <functional>
#include <utility>

namespace Brisk::Serialization {

namespace {

bool ReadName(const IReadDataStream& stream, const std::string& key, std::string& name) {
    char* text = nullptr;
    const bool read = stream.ReadString(key.c_str(), text);
    // Frees the array on every path; a null text that was read becomes an empty name.
    const std::unique_ptr<char[]> owner(text);
    if (read) name = text ? text : "";
    return read;
}

} // namespace

// Writing the values anew gives the copy its own cells. Cells of kind Empty write nothing and are
// not copied.
CMemDataObject::CMemDataObject(const CMemDataObject& source) : CMemDataObject() { source.WriteTo(*this); }

// The result points into the list, whose nodes do not move, so it holds until that name is removed
// or the object is cleared.
const CMemDataObject::Cell* CMemDataObject::FindCell(const char* name) const {
    const auto found = index_.find(name);
    return found == index_.end() ? nullptr : &*found->second;
}

const CDataBuffer* CMemDataObject::FindBuffer(const char* name) const {
    const Cell* const cell = FindCell(name);
    return cell ? &(*cell)->buffer : nullptr;
}

// A name written again keeps its place: after A, B, C, a new B still stands second. WriteObject of
// the incremental class depends on this when it compares whole lists.
void CMemDataObject::Put(Cell cell) {
    const char* const name = cell->name.c_str();
    const auto found = index_.find(name);
    const bool isNew = found == index_.end();
    const auto place = isNew ? cells_.insert(cells_.end(), nullptr) : found->second;
    // The old key dies with the old cell.
    if (!isNew) index_.erase(found);
    *place = std::move(cell);
    // The key is the name inside the new cell, which stays on the heap where it was when the
    // pointer to it moved.
    index_.emplace(name, place);
}

bool CMemDataObject::Remove(const char* name) {
    const auto found = index_.find(name);
    if (found == index_.end()) return true;
    const auto place = found->second;
    // The index entry goes first because its key lies in the cell.
    index_.erase(found);
    cells_.erase(place);
    return true;
}

void CMemDataObject::Clear() {
    index_.clear();
    cells_.clear();
}

bool CMemDataObject::ReadBool(const char* name, bool& value) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    // Kinds are not converted: a 5 written by WriteInt is not found by ReadInt64, and `value`
    // stays as it was.
    return buffer && buffer->GetBool(value);
}

bool CMemDataObject::ReadInt(const char* name, int32_t& value) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetInt(value);
}

bool CMemDataObject::ReadInt64(const char* name, int64_t& value) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetInt64(value);
}

bool CMemDataObject::ReadFloat(const char* name, float& value) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetFloat(value);
}

bool CMemDataObject::ReadDouble(const char* name, double& value) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetDouble(value);
}

bool CMemDataObject::ReadString(const char* name, char*& text) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetString(text);
}

bool CMemDataObject::ReadData(const char* name, char*& data, uint32_t& size) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetData(data, size);
}

bool CMemDataObject::ReadData(const char* name, char*& data, uint64_t& size) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetData(data, size);
}

bool CMemDataObject::ReadObject(const char* name, IDeSerialize& object) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    // Also false when the object was found but its own DeSerialize returned false.
    return buffer && buffer->GetObject(object);
}

bool CMemDataObject::ReadData(const char* name, void* target, uint64_t& size) const {
    const CDataBuffer* const buffer = FindBuffer(name);
    return buffer && buffer->GetData(target, size);
}

template <class Set, class... V>
bool CMemDataObject::Write(const char* name, Set set, const V&... value) {
    // Without a previous state there is nothing to share, and every value gets a new cell.
    const Cell* const before = previous_ ? previous_->FindCell(name) : nullptr;
    if (before && (*before)->buffer.IsEqual(value...)) {
        Put(*before);
        return true;
    }
    unchanged_ = false;
    const auto cell = std::make_shared<CNamedBuffer>();
    cell->name = name;
    // `set` is a setter of CDataBuffer or a callable that takes the buffer first; the cell is put
    // even if it reports failure.
    const bool complete = std::invoke(set, cell->buffer, value...);
    Put(cell);
    return complete;
}

bool CMemDataObject::WriteBool(const char* name, const bool& value) {
    return Write(name, &CDataBuffer::SetBool, value);
}

bool CMemDataObject::WriteInt(const char* name, const int32_t& value) {
    return Write(name, &CDataBuffer::SetInt, value);
}

bool CMemDataObject::WriteInt64(const char* name, const int64_t& value) {
    return Write(name, &CDataBuffer::SetInt64, value);
}

bool CMemDataObject::WriteFloat(const char* name, const float& value) {
    return Write(name, &CDataBuffer::SetFloat, value);
}

bool CMemDataObject::WriteDouble(const char* name, const double& value) {
    return Write(name, &CDataBuffer::SetDouble, value);
}

bool CMemDataObject::WriteString(const char* name, const char* text) {
    return Write(name, &CDataBuffer::SetString, text);
}

bool CMemDataObject::WriteData(const char* name, const void* data, uint64_t size) {
    return Write(name, &CDataBuffer::SetData, data, size);
}

bool CMemDataObject::WriteSharedData(const char* name, std::shared_ptr<const void> data, uint64_t size) {
    // Ignores the values that Write passes on, as SetSharedData needs the owning pointer and not
    // the bare one used for the comparison.
    const auto share = [&](CDataBuffer& buffer, auto...) { return buffer.SetSharedData(data, size); };
    return Write(name, share, data.get(), size);
}

// Neither compares with the previous state nor touches unchanged_; the incremental class overrides
// it to do both.
bool CMemDataObject::WriteObject(const char* name, const ISerialize& object) {
    const auto cell = std::make_shared<CNamedBuffer>();
    cell->name = name;
    const bool complete = cell->buffer.SetObject(object);
    Put(cell);
    return complete;
}

bool CMemDataObject::WriteTo(IWriteDataStream& stream) const {
    bool written = true;
    for (const Cell& cell : cells_)
        written &= cell->buffer.WriteTo(stream, cell->name.c_str());
    return written;
}

// Two values x and y give ItemsCount 2, then ItemName0 "x", Item0, ItemName1 "y" and Item1. The
// number, not the name, identifies an item when it is read back.
bool CMemDataObject::Serialize(IWriteDataStream& stream) const {
    bool written = stream.WriteInt64("ItemsCount", static_cast<int64_t>(cells_.size()));
    int64_t index = 0;
    for (const Cell& cell : cells_) {
        const std::string number = std::to_string(index++);
        written &= stream.WriteString(("ItemName" + number).c_str(), cell->name.c_str());
        written &= stream.WriteObject(("Item" + number).c_str(), cell->buffer);
    }
    return written;
}

bool CMemDataObject::DeSerialize(const IReadDataStream& stream) {
    // A difference holds only what changed in the items: it is read over the present ones.
    Cells present;
    // Copies only the pointers, which keeps the cells alive through Clear.
    if (stream.IsIncremental()) present = cells_;
    Clear();

    int64_t stored = 0;
    bool complete = stream.ReadInt64("ItemsCount", stored) && stored >= 0;
    // A difference may leave the count out if it did not change; the present number then stands.
    // In a full stream that number is 0, so nothing is read.
    const int64_t count = complete ? stored : static_cast<int64_t>(present.size());
    for (int64_t index = 0; index < count; ++index) {
        const bool isPresent = !present.empty();
        const auto cell =
            isPresent ? std::make_shared<CNamedBuffer>(*present.front()) : std::make_shared<CNamedBuffer>();
        if (isPresent) present.pop_front();

        const std::string number = std::to_string(index);
        CHeldReader reader(&cell->buffer);
        const bool valueRead = stream.ReadObject(("Item" + number).c_str(), reader);
        const bool nameRead = ReadName(stream, "ItemName" + number, cell->name);
        complete &= valueRead && nameRead;
        // With A, B, C present and a difference that holds only Item1, A and C are put back as
        // they were and B takes the new value. An item that was not there before needs both its
        // name and its value.
        if (isPresent || (valueRead && nameRead))
            Put(cell);
        else if (!reader.IsHeld() && !nameRead)
            break; // The stored count may be anything; the items end here.
    }
    // Missing items are normal in a difference, so there the result is true even when `complete`
    // is not.
    return complete || stream.IsIncremental();
}

} // namespace Brisk::Serialization
