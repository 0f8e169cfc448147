/*
 * Holds one typed value as a kind number plus either raw bytes or a nested object. The setters end
 * in Adopt, which swaps the bytes and drops the nested object, or in SetNested, which puts an
 * object in their place. Getters of scalars, texts and data check the kind first, and for scalars
 * the size too. Serialize and DeSerialize store the cell as "type" and "value", while WriteTo
 * writes just the held value under a name the caller gives. Bytes are not changed once held, so
 * copies of a cell share them.
 */
#include "core/serialization/DataBuffer.h"

#include "core/runtime/ObjectFactory.h"
#include "core/serialization/MemDataObject.h"
#include "core/serialization/SharedData.h"

#include <cstring>
#include <utility>

template struct Brisk::Runtime::TStaticFactory<Brisk::Serialization::CDataBuffer,
                                               Brisk::Serialization::CDataBuffer>;

namespace Brisk::Serialization {

namespace {

// Having no bytes takes one form, a null pointer, whether the source was null or the size 0.
std::unique_ptr<char[]> CopyBytes(const void* data, uint64_t size) {
    if (!data || size == 0) return nullptr;
    std::unique_ptr<char[]> copy(new char[size]);
    std::memcpy(copy.get(), data, size);
    return copy;
}

// The caller has compared the sizes already. Equal pointers settle shared blocks without reading
// them, and size 0 keeps null pointers away from memcmp.
bool HasSameBytes(const void* a, const void* b, uint64_t size) {
    return a == b || size == 0 || std::memcmp(a, b, size) == 0;
}

// Not-a-number is unequal to itself, but a value that stays one has not changed.
template <class T>
bool Same(const T& a, const T& b) {
    return a == b || (a != a && b != b);
}

} // namespace

// The kind stays Empty, so the getters refuse these zeroed bytes until a setter replaces them.
CDataBuffer::CDataBuffer(uint64_t size) : size_(size), data_(size ? new char[size]() : nullptr) {}

// The bytes are shared, but the nested object has a single owner and is copied, as a plain
// CMemDataObject even when the source held a derived one.
CDataBuffer::CDataBuffer(const CDataBuffer& other) : CDataBuffer() {
    kind_ = other.kind_;
    size_ = other.size_;
    data_ = other.data_;
    if (other.nested_) nested_ = std::make_unique<CMemDataObject>(*other.nested_);
}

// Defined here because the header only declares CMemDataObject, and deleting nested_ needs the
// complete type.
CDataBuffer::~CDataBuffer() = default;

template <class T>
bool CDataBuffer::GetScalar(EKind kind, T& value) const {
    // A Double that was stored with 4 bytes fails the size test, and `value` stays as it was.
    if (kind_ != kind || size_ != sizeof(T) || !data_) return false;
    // A stored bool may be any byte.
    if constexpr (std::is_same_v<T, bool>)
        value = data_[0] != 0;
    else
        std::memcpy(&value, data_.get(), sizeof(T));
    return true;
}

template <class T>
bool CDataBuffer::IsScalar(EKind kind, const T& value) const {
    T held{};
    return GetScalar(kind, held) && Same(held, value);
}

bool CDataBuffer::GetBool(bool& value) const { return GetScalar(Bool, value); }
bool CDataBuffer::GetInt(int32_t& value) const { return GetScalar(Int, value); }
bool CDataBuffer::GetInt64(int64_t& value) const { return GetScalar(Int64, value); }
bool CDataBuffer::GetFloat(float& value) const { return GetScalar(Float, value); }
bool CDataBuffer::GetDouble(double& value) const { return GetScalar(Double, value); }

std::unique_ptr<char[]> CDataBuffer::CopyData() const { return CopyBytes(data_.get(), size_); }

bool CDataBuffer::GetString(char*& text) const {
    if (kind_ != String) return false;
    // The stored bytes include the NUL, so the copy is a complete text; release hands the array to
    // the caller.
    text = CopyData().release();
    return true;
}

bool CDataBuffer::GetData(char*& data, uint32_t& size) const {
    uint64_t fullSize = 0;
    if (!GetData(data, fullSize)) return false;
    size = static_cast<uint32_t>(fullSize);
    return true;
}

bool CDataBuffer::GetData(char*& data, uint64_t& size) const {
    if (kind_ != Data) return false;
    data = CopyData().release();
    size = size_;
    return true;
}

bool CDataBuffer::GetData(void* buffer, uint64_t& size) const {
    if (kind_ != Data) return false;
    // The size is reported before any test, so a failed call tells how much room is needed: with
    // capacity 4 and a block of 10, `size` becomes 10, the buffer stays untouched and the result
    // is false.
    const uint64_t capacity = std::exchange(size, size_);
    if (!buffer || !data_) return true;
    if (capacity < size_) return false;
    std::memcpy(buffer, data_.get(), size_);
    return true;
}

bool CDataBuffer::GetObject(IDeSerialize& object) const { return nested_ && object.DeSerialize(*nested_); }

// Keeps the rule that data_ is null exactly when size_ is 0. The kind is left to the caller.
void CDataBuffer::Adopt(std::shared_ptr<const char[]> data, uint64_t size) {
    nested_.reset();
    // Must come before the next line, whose move empties `data`.
    size_ = data ? size : 0;
    data_ = size_ ? std::move(data) : nullptr;
}

bool CDataBuffer::Set(EKind kind, const void* data, uint64_t size) {
    // The copy is made before Adopt lets the old bytes go, so `data` may point into them.
    Adopt(CopyBytes(data, size), size);
    kind_ = kind;
    return true;
}

bool CDataBuffer::SetBool(const bool& value) { return Set(Bool, &value, sizeof value); }
bool CDataBuffer::SetInt(const int32_t& value) { return Set(Int, &value, sizeof value); }
bool CDataBuffer::SetInt64(const int64_t& value) { return Set(Int64, &value, sizeof value); }
bool CDataBuffer::SetFloat(const float& value) { return Set(Float, &value, sizeof value); }
bool CDataBuffer::SetDouble(const double& value) { return Set(Double, &value, sizeof value); }
// The NUL is stored too: "ab" takes 3 bytes and "" takes 1, which keeps an empty text apart from a
// null one with 0.
bool CDataBuffer::SetString(const char* text) { return Set(String, text, text ? std::strlen(text) + 1 : 0); }
bool CDataBuffer::SetData(const void* data, uint64_t size) { return Set(Data, data, size); }

bool CDataBuffer::SetSharedData(const std::shared_ptr<const void>& data, uint64_t size) {
    // The new pointer shares ownership with `data` and only changes the type, so the block is
    // still freed the way its owner set up.
    Adopt({data, static_cast<const char*>(data.get())}, size);
    kind_ = Data;
    return true;
}

bool CDataBuffer::SetObject(const ISerialize& object) {
    // The object is written out in full before the old content goes, so it may still read from
    // this cell meanwhile.
    auto nested = std::make_unique<CMemDataObject>();
    const bool complete = object.Serialize(*nested);
    SetNested(std::move(nested));
    return complete;
}

void CDataBuffer::SetNested(std::unique_ptr<CMemDataObject> object) {
    Adopt(nullptr, 0);
    nested_ = std::move(object);
    kind_ = Object;
}

bool CDataBuffer::IsEqual(const bool& value) const { return IsScalar(Bool, value); }
bool CDataBuffer::IsEqual(const int32_t& value) const { return IsScalar(Int, value); }
bool CDataBuffer::IsEqual(const int64_t& value) const { return IsScalar(Int64, value); }
bool CDataBuffer::IsEqual(const float& value) const { return IsScalar(Float, value); }
bool CDataBuffer::IsEqual(const double& value) const { return IsScalar(Double, value); }

bool CDataBuffer::IsEqual(const char* text) const {
    if (kind_ != String) return false;
    // Null equals only null. An empty text has its NUL stored and goes on to strcmp.
    if (!data_ || !text) return !data_ && !text;
    return std::strcmp(data_.get(), text) == 0;
}

bool CDataBuffer::IsEqual(const void* data, uint64_t size) const {
    if (kind_ != Data) return false;
    // Matches Adopt, which stores a null block with size 0 whatever size was given.
    if (!data) size = 0;
    return size_ == size && HasSameBytes(data_.get(), data, size);
}

// CollectChanges relies on objects being unequal here, as it then compares them value by value.
bool CDataBuffer::IsEqual(const CDataBuffer& other) const {
    return kind_ == other.kind_ && kind_ != Object && size_ == other.size_ &&
           HasSameBytes(data_.get(), other.data_.get(), size_);
}

bool CDataBuffer::Serialize(IWriteDataStream& stream) const {
    const bool typed = stream.WriteInt("type", kind_);
    // `typed` is tested last so that the value is written even when the type could not be.
    if (kind_ != Object) return WriteSharedData(stream, "value", data_, size_) && typed;
    return nested_ && stream.WriteObject("value", *nested_) && typed;
}

// A difference leaves out what did not change, so what it does not hold stays.
bool CDataBuffer::DeSerialize(const IReadDataStream& stream) {
    // The kind is read first because it decides how the value is read. A difference without "type"
    // leaves the present kind in force.
    const bool typed = stream.ReadInt("type", kind_);
    const bool read = kind_ == Object ? ReadNested(stream) : ReadBytes(stream);
    return (typed && read) || stream.IsIncremental();
}

bool CDataBuffer::ReadNested(const IReadDataStream& stream) {
    // Taken out first, since Adopt would destroy it. An incremental stream is read over this
    // object, and any other into a new one.
    auto object = std::move(nested_);
    Adopt(nullptr, 0);
    if (!object || !stream.IsIncremental()) object = std::make_unique<CMemDataObject>();
    const bool read = stream.ReadObject("value", *object);
    if (read || stream.IsIncremental()) nested_ = std::move(object);
    return read;
}

bool CDataBuffer::ReadBytes(const IReadDataStream& stream) {
    char* data = nullptr;
    uint64_t size = 0;
    const bool read = stream.ReadData("value", data, size);
    std::unique_ptr<char[]> bytes(data);
    // A full stream without the value empties the cell; an incremental one leaves the bytes alone.
    if (read || !stream.IsIncremental()) Adopt(std::move(bytes), size);
    // Whoever gets the text reads up to its NUL.
    if (kind_ == String && data_ && data_[static_cast<std::ptrdiff_t>(size_) - 1] != 0) {
        std::unique_ptr<char[]> closed(new char[size_ + 1]);
        std::memcpy(closed.get(), data_.get(), size_);
        closed[size_] = 0;
        Adopt(std::move(closed), size_ + 1);
    }
    return read;
}

template <class T>
bool CDataBuffer::WriteScalar(IWriteDataStream& stream, const char* name, EKind kind,
                              bool (IWriteDataStream::*write)(const char*, const T&)) const {
    T value{};
    // A value whose size does not fit its kind is not written at all, and the result is false.
    return GetScalar(kind, value) && (stream.*write)(name, value);
}

bool CDataBuffer::WriteTo(IWriteDataStream& stream, const char* name) const {
    switch (kind_) {
    case Object:
        // Passing *nested_ itself would call its Serialize, which writes the numbered items form.
        return nested_ && stream.WriteObject(name, CMemDataObjectWriter(nested_.get()));
    case Bool:
        return WriteScalar(stream, name, Bool, &IWriteDataStream::WriteBool);
    case Int:
        return WriteScalar(stream, name, Int, &IWriteDataStream::WriteInt);
    case Float:
        return WriteScalar(stream, name, Float, &IWriteDataStream::WriteFloat);
    case Double:
        return WriteScalar(stream, name, Double, &IWriteDataStream::WriteDouble);
    case String:
        return stream.WriteString(name, data_.get());
    case Data:
        return WriteSharedData(stream, name, data_, size_);
    case Int64:
        return WriteScalar(stream, name, Int64, &IWriteDataStream::WriteInt64);
    // Reached by Empty and by any unknown number that a stream gave as the type.
    default:
        return false;
    }
}

} // namespace Brisk::Serialization
