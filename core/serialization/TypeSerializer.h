#pragma once

#include "core/Command.h"
#include "core/Ownership.h"
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/DataStream.h"

#include <cstring>
#include <memory>

namespace Brisk::Serialization {

// A typed value is how a stream holds an object whose class is chosen at run time: "isNull", "type" with the
// class id, and the object's own values in a nested object. The serializers below live on the stack around
// one WriteObject or ReadObject:
//
//   stream.WriteObject("curve", CTypeSerializer(curve));
//   stream.ReadObject("curve", deserializer);            // TRuntimeDeSerializer<IFunction>
//   deserializer(&curve);

// Writes a typed value; the object may be null.
class CTypeSerializer : public virtual ISerialize {
public:
    explicit CTypeSerializer(const ITypeSerializable* object) : object_(object) {}
    bool Serialize(IWriteDataStream& stream) const override;

private:
    const ITypeSerializable* object_;
};

// Reads the content of a typed value into an object of the class.
bool ReadTypedContent(const IReadDataStream& stream, const char* classId, IDeSerialize& object);

// Reads a typed value into the caller's pointer. An object of the stored class is read in place; any other
// class puts a new object there, and a failed read or a stored null puts null. The previous object is never
// destroyed here: whoever holds the pointer compares and does that.
template <class I>
class TRuntimeDeSerializer : public virtual IDeSerialize {
public:
    // Receives each new object before its content is read.
    using CreationListener = Core::TIArgCommand<I*>;

    TRuntimeDeSerializer() = default;
    explicit TRuntimeDeSerializer(I** slot, CreationListener* created = nullptr)
        : slot_(slot), created_(created) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        if (!slot_) return false;
        bool isNull = false;
        const bool known = stream.ReadBool("isNull", isNull);
        if (known && isNull) {
            *slot_ = nullptr;
            return true;
        }
        if (!known && !stream.IsIncremental()) return false;

        char* text = nullptr;
        const bool typed = stream.ReadString("type", text);
        const std::unique_ptr<char[]> type(text);
        if (!typed || !type) return stream.IsIncremental() && *slot_ && ReadInPlace(stream);
        if (*slot_ && HasType(**slot_, type.get())) return ReadInPlace(stream);
        return ReadNew(stream, type.get());
    }

private:
    static bool HasType(const I& object, const char* type) {
        const char* const own = object.GetTypeId();
        return own && std::strcmp(own, type) == 0;
    }

    bool ReadInPlace(const IReadDataStream& stream) {
        const char* const type = (*slot_)->GetTypeId();
        return type && ReadTypedContent(stream, type, **slot_);
    }

    bool ReadNew(const IReadDataStream& stream, const char* type) {
        *slot_ = nullptr;
        std::unique_ptr<I> object(Runtime::CreateObject<I>(type));
        if (!object) return false;
        if (created_) created_->Execute(object.get());
        if (!ReadTypedContent(stream, type, *object)) return false;
        *slot_ = object.release();
        return true;
    }

    I** slot_ = nullptr;
    CreationListener* created_ = nullptr;
};

// Looks at a typed value without reading it. The members beyond `seen` are filled for incremental streams
// only.
class CTypeDeSerializerTester : public virtual IDeSerialize {
public:
    bool DeSerialize(const IReadDataStream& stream) override;

    bool incremental = false;
    bool seen = false;
    bool hasIsNull = false;
    bool isNull = false;
    bool hasType = false;
};

// Reads a typed value into a holder, which owns the result. An object that the holder only refers to is
// shared and never changes: what an incremental stream holds of it goes into a copy. After a failure the
// holder keeps what it held.
template <class I>
class TOwnershipWithCloneTypeDeSerializer : public virtual IDeSerialize {
public:
    using Holder = Core::TOwnershipWithClone<const I>;

    explicit TOwnershipWithCloneTypeDeSerializer(Holder& holder) : holder_(holder) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        std::unique_ptr<I> copy(holder_.IsOwned() ? nullptr : CopyForChanges(stream));
        // The owned object is ours to change: const only says that users of the holder do not.
        I* object = holder_.IsOwned() ? const_cast<I*>(holder_.Get()) : copy.get();
        if (!TRuntimeDeSerializer<I>(&object).DeSerialize(stream)) return stream.IsIncremental();
        if (object == copy.get()) copy.release();
        holder_.Set(object, 1);
        return true;
    }

private:
    I* CopyForChanges(const IReadDataStream& stream) const {
        CTypeDeSerializerTester tester;
        tester.DeSerialize(stream);
        const bool onlyChanges = tester.incremental && !tester.hasType;
        return onlyChanges && holder_.Get() ? holder_.Get()->Clone() : nullptr;
    }

    Holder& holder_;
};

} // namespace Brisk::Serialization
