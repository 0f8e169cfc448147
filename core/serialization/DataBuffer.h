#pragma once

#include "core/serialization/DataStream.h"

#include <cstdint>
#include <memory>

namespace Brisk::Serialization {

class CMemDataObject;

// The read side of one typed value. Every getter returns false, and leaves the variable alone, when the value
// is of another kind. Texts and allocated data are new arrays that the caller frees with delete[].
class IConstDataHolder {
public:
    virtual ~IConstDataHolder() = default;
    virtual bool GetBool(bool& value) const = 0;
    virtual bool GetInt(int32_t& value) const = 0;
    virtual bool GetInt64(int64_t& value) const = 0;
    virtual bool GetFloat(float& value) const = 0;
    virtual bool GetDouble(double& value) const = 0;
    // Null when a null text was stored.
    virtual bool GetString(char*& text) const = 0;
    // Null and 0 for an empty block.
    virtual bool GetData(char*& data, uint32_t& size) const = 0;
    virtual bool GetData(char*& data, uint64_t& size) const = 0;
    // Lets the object read the stored one.
    virtual bool GetObject(IDeSerialize& object) const = 0;
};

// The setters replace whatever is held by a copy of what they are given.
class IDataHolder : public virtual IConstDataHolder {
public:
    virtual bool SetBool(const bool& value) = 0;
    virtual bool SetInt(const int32_t& value) = 0;
    virtual bool SetInt64(const int64_t& value) = 0;
    virtual bool SetFloat(const float& value) = 0;
    virtual bool SetDouble(const double& value) = 0;
    virtual bool SetString(const char* text) = 0;
    virtual bool SetData(const void* data, uint64_t size) = 0;
    // False when the object could not write all of itself; what it wrote is stored all the same.
    virtual bool SetObject(const ISerialize& object) = 0;
};

// One typed value in memory: the cell of memory data objects and of undo states. Its stored form may come
// from a damaged file: a value whose size does not fit its kind is kept but never delivered.
class CDataBuffer : public virtual IDataHolder, public virtual ISerializable {
public:
    static constexpr const char* ClassId = "{E39EF26D-BED5-40a7-8E3F-F563B4FC5CCE}";
    static constexpr const char* InterfaceId = ClassId;

    // An empty cell with room for `size` bytes.
    explicit CDataBuffer(uint64_t size = 0);
    // Copies nested objects too.
    CDataBuffer(const CDataBuffer& other);
    CDataBuffer& operator=(const CDataBuffer&) = delete;
    ~CDataBuffer() override;

    bool GetBool(bool& value) const override;
    bool GetInt(int32_t& value) const override;
    bool GetInt64(int64_t& value) const override;
    bool GetFloat(float& value) const override;
    bool GetDouble(double& value) const override;
    bool GetString(char*& text) const override;
    bool GetData(char*& data, uint32_t& size) const override;
    bool GetData(char*& data, uint64_t& size) const override;
    bool GetObject(IDeSerialize& object) const override;

    bool SetBool(const bool& value) override;
    bool SetInt(const int32_t& value) override;
    bool SetInt64(const int64_t& value) override;
    bool SetFloat(const float& value) override;
    bool SetDouble(const double& value) override;
    bool SetString(const char* text) override;
    bool SetData(const void* data, uint64_t size) override;
    bool SetObject(const ISerialize& object) override;

    // Into the caller's buffer. `size` is its capacity, and becomes the size of the block, also when that
    // does not fit; a null buffer asks for it.
    virtual bool GetData(void* buffer, uint64_t& size) const;
    // Without a copy, of data that nobody changes any more.
    bool SetSharedData(const std::shared_ptr<const void>& data, uint64_t size);

    // True when this is a value of the argument's kind and equals it. Not-a-number equals itself.
    virtual bool IsEqual(const bool& value) const;
    virtual bool IsEqual(const int32_t& value) const;
    virtual bool IsEqual(const int64_t& value) const;
    virtual bool IsEqual(const float& value) const;
    virtual bool IsEqual(const double& value) const;
    virtual bool IsEqual(const char* text) const;
    virtual bool IsEqual(const void* data, uint64_t size) const;
    // The same kind and the same bytes. Nested objects are not compared: they equal nothing.
    bool IsEqual(const CDataBuffer& other) const;

    bool Serialize(IWriteDataStream& stream) const override;
    bool DeSerialize(const IReadDataStream& stream) override;
    virtual const char* GetTypeId() const { return ClassId; }
    // Writes the held value itself, by the write of its kind.
    virtual bool WriteTo(IWriteDataStream& stream, const char* name) const;

    // The nested object, or null.
    const CMemDataObject* GetNested() const { return nested_.get(); }
    void SetNested(std::unique_ptr<CMemDataObject> object);

private:
    // The numbers are stored.
    enum EKind : int32_t {
        Empty = -1,
        Object = 0,
        Bool = 1,
        Int = 2,
        Float = 3,
        Double = 4,
        String = 5,
        Data = 6,
        Int64 = 7
    };

    template <class T>
    bool GetScalar(EKind kind, T& value) const;
    template <class T>
    bool IsScalar(EKind kind, const T& value) const;
    template <class T>
    bool WriteScalar(IWriteDataStream& stream, const char* name, EKind kind,
                     bool (IWriteDataStream::*write)(const char*, const T&)) const;
    bool Set(EKind kind, const void* data, uint64_t size);
    void Adopt(std::shared_ptr<const char[]> data, uint64_t size);
    std::unique_ptr<char[]> CopyData() const;
    bool ReadNested(const IReadDataStream& stream);
    bool ReadBytes(const IReadDataStream& stream);

    uint64_t size_ = 0;
    int32_t kind_ = Empty;
    // Null when there are no bytes. They never change, so copies share them.
    std::shared_ptr<const char[]> data_;
    std::unique_ptr<CMemDataObject> nested_;
};

} // namespace Brisk::Serialization
