#pragma once

#include <cstdint>

namespace Brisk::Serialization {

class IReadDataStream;
class IWriteDataStream;

// Writes its state into a stream.
class ISerialize {
public:
    virtual ~ISerialize() = default;
    virtual bool Serialize(IWriteDataStream& stream) const = 0;
};

// Takes its state from a stream. A value that cannot be read keeps the object's state in an incremental
// stream and takes the class's default in any other; the result is true when all was read, else the stream's
// IsIncremental.
class IDeSerialize {
public:
    virtual ~IDeSerialize() = default;
    virtual bool DeSerialize(const IReadDataStream& stream) = 0;
};

class ISerializable : public virtual ISerialize, public virtual IDeSerialize {};

// An object whose class is written with it.
class ITypeSerializable : public virtual ISerializable {
public:
    // The class id under which the object factory creates it.
    virtual const char* GetTypeId() const = 0;
};

// A store of named values. Every read returns true when the value was found and delivered, and leaves the
// variable alone otherwise. Nothing throws. One thread at a time.
class IReadDataStream {
public:
    virtual ~IReadDataStream() = default;
    // True for a stream that holds only what changed.
    virtual bool IsIncremental() const = 0;
    virtual bool ReadBool(const char* name, bool& value) const = 0;
    virtual bool ReadInt(const char* name, int32_t& value) const = 0;
    virtual bool ReadInt64(const char* name, int64_t& value) const = 0;
    virtual bool ReadFloat(const char* name, float& value) const = 0;
    virtual bool ReadDouble(const char* name, double& value) const = 0;
    // The text and the data are new arrays that the caller frees with delete[].
    virtual bool ReadString(const char* name, char*& text) const = 0;
    virtual bool ReadData(const char* name, char*& data, uint32_t& size) const = 0;
    virtual bool ReadData(const char* name, char*& data, uint64_t& size) const = 0;
    virtual bool ReadObject(const char* name, IDeSerialize& object) const = 0;
    // Into the caller's buffer. `size` is its capacity, and becomes the size of the data; a null buffer asks
    // for it.
    virtual bool ReadData(const char* name, void* buffer, uint64_t& size) const = 0;
};

// Writing a name again replaces its value. Everything is copied.
class IWriteDataStream {
public:
    virtual ~IWriteDataStream() = default;
    virtual bool WriteBool(const char* name, const bool& value) = 0;
    virtual bool WriteInt(const char* name, const int32_t& value) = 0;
    virtual bool WriteInt64(const char* name, const int64_t& value) = 0;
    virtual bool WriteFloat(const char* name, const float& value) = 0;
    virtual bool WriteDouble(const char* name, const double& value) = 0;
    virtual bool WriteString(const char* name, const char* text) = 0;
    virtual bool WriteData(const char* name, const void* data, uint64_t size) = 0;
    virtual bool WriteObject(const char* name, const ISerialize& object) = 0;
};

class IReadWriteDataStream : public virtual IReadDataStream, public virtual IWriteDataStream {};

} // namespace Brisk::Serialization
