#pragma once

#include "core/StringHash.h"
#include "core/serialization/DataBuffer.h"
#include "core/serialization/SharedData.h"

#include <boost/unordered_map.hpp>

#include <list>
#include <memory>
#include <string>

namespace Brisk::Serialization {

// A data stream in memory: named values in the order of their first writing. It keeps a saved object without
// any text form, copies values from stream to stream, and can itself be saved into any other stream. One
// thread at a time.
class CMemDataObject : public virtual IReadWriteDataStream,
                       public virtual ISharedDataWriter,
                       public virtual ISerializable {
public:
    CMemDataObject() = default;
    // Copies nested objects too.
    CMemDataObject(const CMemDataObject& source);
    CMemDataObject& operator=(const CMemDataObject&) = delete;

    bool IsIncremental() const override { return false; }

    bool ReadBool(const char* name, bool& value) const override;
    bool ReadInt(const char* name, int32_t& value) const override;
    bool ReadInt64(const char* name, int64_t& value) const override;
    bool ReadFloat(const char* name, float& value) const override;
    bool ReadDouble(const char* name, double& value) const override;
    bool ReadString(const char* name, char*& text) const override;
    bool ReadData(const char* name, char*& data, uint32_t& size) const override;
    bool ReadData(const char* name, char*& data, uint64_t& size) const override;
    bool ReadObject(const char* name, IDeSerialize& object) const override;
    bool ReadData(const char* name, void* buffer, uint64_t& size) const override;

    virtual bool HasValue(const char* name) const { return FindCell(name) != nullptr; }

    bool WriteBool(const char* name, const bool& value) override;
    bool WriteInt(const char* name, const int32_t& value) override;
    bool WriteInt64(const char* name, const int64_t& value) override;
    bool WriteFloat(const char* name, const float& value) override;
    bool WriteDouble(const char* name, const double& value) override;
    bool WriteString(const char* name, const char* text) override;
    bool WriteData(const char* name, const void* data, uint64_t size) override;
    bool WriteSharedData(const char* name, std::shared_ptr<const void> data, uint64_t size) override;
    bool WriteObject(const char* name, const ISerialize& object) override;

    // True also when there is no such value.
    virtual bool Remove(const char* name);
    virtual void Clear();

    // The object's own stored form, which keeps the kind of every value.
    bool Serialize(IWriteDataStream& stream) const override;
    // Drops the items that cannot be read and keeps the others.
    bool DeSerialize(const IReadDataStream& stream) override;

    // Writes every value under its own name into another stream.
    bool WriteTo(IWriteDataStream& stream) const;

private:
    // An undo state is a memory data object that shares cells.
    friend class CIncrementalMemDataObject;

    struct CNamedBuffer {
        std::string name;
        CDataBuffer buffer;
    };
    // Not changed any more once it is stored, since undo states share them.
    using Cell = std::shared_ptr<const CNamedBuffer>;
    using Cells = std::list<Cell>;

    const Cell* FindCell(const char* name) const;
    const CDataBuffer* FindBuffer(const char* name) const;
    // Replaces the value of the cell's name, in its place.
    void Put(Cell cell);
    template <class Set, class... V>
    bool Write(const char* name, Set set, const V&... value);

    // Set only in undo states: values that equal those of the previous state are taken from there.
    const CMemDataObject* previous_ = nullptr;
    // True while every written value was one of the previous state's.
    bool unchanged_ = false;

    Cells cells_;
    // The keys are the names in the cells.
    boost::unordered_map<const char*, Cells::iterator, CoreUtilities::CCharHash, CoreUtilities::CCharEquals>
        index_{16};
};

// Writes the values of a memory data object, which it does not own, as those of a nested object.
class CMemDataObjectWriter : public virtual ISerialize {
public:
    explicit CMemDataObjectWriter(const CMemDataObject* object) : object_(object) {}
    bool Serialize(IWriteDataStream& stream) const override { return object_ && object_->WriteTo(stream); }

private:
    const CMemDataObject* object_;
};

} // namespace Brisk::Serialization
