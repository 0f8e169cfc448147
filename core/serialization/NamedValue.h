#pragma once

#include "core/CharString.h"
#include "core/serialization/TypeSerializer.h"

#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace Brisk::Serialization {

// One name for the reads and writes of every kind, for templates over the value's type.
inline bool WriteValue(IWriteDataStream& stream, const char* name, int32_t value) {
    return stream.WriteInt(name, value);
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, double value) {
    return stream.WriteDouble(name, value);
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, const Core::CCharString& value) {
    return stream.WriteString(name, value.GetString());
}
inline bool WriteValue(IWriteDataStream& stream, const char* name, const ISerialize& value) {
    return stream.WriteObject(name, value);
}

inline bool ReadValue(const IReadDataStream& stream, const char* name, int32_t& value) {
    return stream.ReadInt(name, value);
}
inline bool ReadValue(const IReadDataStream& stream, const char* name, double& value) {
    // A text that is no number leaves the variable as it is.
    double read = std::numeric_limits<double>::quiet_NaN();
    if (!stream.ReadDouble(name, read) || std::isnan(read)) return false;
    value = read;
    return true;
}
inline bool ReadValue(const IReadDataStream& stream, const char* name, Core::CCharString& value) {
    char* text = nullptr;
    if (!stream.ReadString(name, text)) return false;
    value.Adopt(text);
    return true;
}
inline bool ReadValue(const IReadDataStream& stream, const char* name, IDeSerialize& value) {
    return stream.ReadObject(name, value);
}

// Reads an object, if there is one, and tells whether the stream holds the value at all.
class CHeldReader : public virtual IDeSerialize {
public:
    explicit CHeldReader(IDeSerialize* object = nullptr) : object_(object) {}
    bool DeSerialize(const IReadDataStream& stream) override {
        held_ = true;
        return !object_ || object_->DeSerialize(stream);
    }
    bool IsHeld() const { return held_; }

private:
    IDeSerialize* object_;
    bool held_ = false;
};

// The records of stored lists: a name with a value, kept as "name" and "value" in a nested object.

// V is int, double, or char* for a text, which the record then holds in a string of its own.
template <class V>
class TSerializableNamedValue : public virtual ISerializable {
public:
    static constexpr bool IsText = std::is_same_v<V, char*>;
    using Value = std::conditional_t<IsText, Core::CCharString, V>;

    TSerializableNamedValue() = default;
    TSerializableNamedValue(const char* nameText, const Value& initial) : name(nameText), value(initial) {}

    bool Serialize(IWriteDataStream& stream) const override {
        const bool named = WriteValue(stream, "name", name);
        return WriteValue(stream, "value", value) && named;
    }

    bool DeSerialize(const IReadDataStream& stream) override {
        const bool named = ReadValue(stream, "name", name);
        return (ReadValue(stream, "value", value) && named) || (IsText && stream.IsIncremental());
    }

    Core::CCharString name;
    Value value{};
};

// An object whose class is stored with it. Copies and the destructor leave the object alone: the owner of the
// records destroys it. Reading does so only with an object that it replaces.
template <class I>
class TSerializableNamedTypedPointer : public virtual ISerializable {
public:
    TSerializableNamedTypedPointer() = default;
    TSerializableNamedTypedPointer(const char* nameText, I* initial) : name(nameText), object(initial) {}

    bool Serialize(IWriteDataStream& stream) const override {
        const bool named = WriteValue(stream, "name", name);
        return stream.WriteObject("value", CTypeSerializer(object)) && named;
    }

    bool DeSerialize(const IReadDataStream& stream) override {
        const bool named = ReadValue(stream, "name", name);
        I* const old = object;
        TRuntimeDeSerializer<I> reader(&object);
        const bool read = stream.ReadObject("value", reader);
        if (!read && !stream.IsIncremental()) object = nullptr;
        if (object != old) delete old;
        return (read && named) || stream.IsIncremental();
    }

    Core::CCharString name;
    I* object = nullptr;
};

// An object of a known class that somebody else owns.
template <class T>
class TSerializableNamedPointer : public virtual ISerializable {
public:
    TSerializableNamedPointer() = default;
    TSerializableNamedPointer(const char* nameText, T* target) : name(nameText), object(target) {}

    bool Serialize(IWriteDataStream& stream) const override {
        const bool named = WriteValue(stream, "name", name);
        return object && stream.WriteObject("value", *object) && named;
    }

    bool DeSerialize(const IReadDataStream& stream) override {
        const bool named = ReadValue(stream, "name", name);
        return (object && stream.ReadObject("value", *object) && named) || stream.IsIncremental();
    }

    Core::CCharString name;
    T* object = nullptr;
};

} // namespace Brisk::Serialization
