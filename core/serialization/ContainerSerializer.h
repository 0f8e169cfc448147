#pragma once

#include "core/serialization/NamedValue.h"

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <string>

namespace Brisk::Serialization {

// Stored lists: the number of items under the list's name + "Count", and each item under the name + its
// index. An item is an int, a double or an object that serializes itself. The serializers refer to the
// container and to the name, and live on the stack around one WriteObject or ReadObject.
//
// A stored count may be damaged. No reader makes more than TrustedCount items that a complete stream does not
// hold.
constexpr int32_t TrustedCount = 4096;

// The names of the items, one at a time.
class CItemNames {
public:
    explicit CItemNames(const char* name) : text_(name ? name : ""), length_(text_.size()) {}
    const char* Count() { return With("Count"); }
    const char* Item(int32_t index) { return With(std::to_string(index)); }

private:
    const char* With(const std::string& end) {
        return text_.replace(length_, std::string::npos, end).c_str();
    }

    std::string text_;
    size_t length_;
};

template <class Items>
bool WriteItems(IWriteDataStream& stream, const char* name, const Items& items, int32_t count) {
    CItemNames names(name);
    bool ok = stream.WriteInt(names.Count(), count);
    int32_t index = 0;
    for (const auto& item : items)
        ok = WriteValue(stream, names.Item(index++), item) && ok;
    return ok;
}

// Lists are std::list or alike.

template <class List>
class TStdContainerSerializer : public virtual ISerialize {
public:
    TStdContainerSerializer(const List& list, const char* name) : list_(list), name_(name) {}

    bool Serialize(IWriteDataStream& stream) const override {
        return WriteItems(stream, name_, list_, static_cast<int32_t>(list_.size()));
    }

private:
    const List& list_;
    const char* name_;
};

// Items that leave the list take along what nobody else can reach any more.
template <class Item>
void DestroyContent(Item&) {}
template <class I>
void DestroyContent(TSerializableNamedTypedPointer<I>& item) {
    delete item.object;
}

// Reads present items in place, appends further ones and destroys surplus ones. New items that cannot be read
// are left out, and the others come all the same. A complete stream ends at the first new item that it does
// not hold. A count that is negative or no number is none.
template <class Item, class List>
class TStdContainerDeSerializer : public virtual IDeSerialize {
public:
    TStdContainerDeSerializer(List& list, const char* name) : list_(list), name_(name) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        const bool incremental = stream.IsIncremental();
        CItemNames names(name_);
        int32_t count = -1;
        bool ok = stream.ReadInt(names.Count(), count) && count >= 0;
        if (!ok && !incremental) return false;
        if (!ok) count = static_cast<int32_t>(list_.size());

        int32_t index = 0;
        auto item = list_.begin();
        for (; item != list_.end() && index < count; ++item)
            ok = ReadValue(stream, names.Item(index++), *item) && ok;
        while (item != list_.end()) {
            DestroyContent(*item);
            item = list_.erase(item);
        }
        for (bool held = true; index < count && held; ++index) {
            const bool read = ReadNew(stream, names.Item(index), list_.emplace_back(), held);
            ok = read && ok;
            if (read || incremental) continue;
            DestroyContent(list_.back());
            list_.pop_back();
        }
        return ok || incremental;
    }

private:
    static bool ReadNew(const IReadDataStream& stream, const char* name, Item& item, bool& held) {
        bool read = false;
        if constexpr (std::is_base_of_v<IDeSerialize, Item>) {
            CHeldReader reader(&item);
            read = stream.ReadObject(name, reader);
            held = reader.IsHeld();
        } else {
            held = read = ReadValue(stream, name, item);
        }
        held = held || stream.IsIncremental();
        return read;
    }

    List& list_;
    const char* name_;
};

// Vectors are Core::TDynamicVector or alike.

template <class Vector>
class TVectorSerializer : public virtual ISerialize {
public:
    TVectorSerializer(const Vector& vector, const char* name) : vector_(vector), name_(name) {}

    bool Serialize(IWriteDataStream& stream) const override {
        return WriteItems(stream, name_, vector_, vector_.GetSize());
    }

private:
    const Vector& vector_;
    const char* name_;
};

// Reads as many elements as the vector has.
template <class Vector>
class TVectorDeSerializer : public virtual IDeSerialize {
public:
    TVectorDeSerializer(Vector& vector, const char* name) : vector_(vector), name_(name) {}

    bool DeSerialize(const IReadDataStream& stream) override {
        CItemNames names(name_);
        bool ok = true;
        for (int32_t i = 0; i < vector_.GetSize(); ++i)
            ok = ReadValue(stream, names.Item(i), vector_[i]) && ok;
        return ok || stream.IsIncremental();
    }

protected:
    Vector& vector_;
    const char* name_;
};

// Gives the vector the stored size first. Elements that the stream does not hold get their default.
template <class Vector>
class TDynamicVectorDeSerializer : public TVectorDeSerializer<Vector> {
public:
    using Base = TVectorDeSerializer<Vector>;
    using Base::Base;

    bool DeSerialize(const IReadDataStream& stream) override {
        CItemNames names(this->name_);
        int32_t count = -1;
        const bool counted = stream.ReadInt(names.Count(), count) && count >= 0;
        if (!counted && !stream.IsIncremental()) return false;
        if (counted) Resize(stream, names, count);
        return Base::DeSerialize(stream) && counted && this->vector_.GetSize() == count;
    }

private:
    using Element = std::decay_t<decltype(std::declval<Vector&>()[0])>;

    // Beyond the trusted count the vector grows only as far as the stream goes.
    void Resize(const IReadDataStream& stream, CItemNames& names, int32_t count) {
        int32_t size = std::min(count, TrustedCount);
        for (Element probe{}; size < count; ++size)
            if (!stream.IsIncremental() && !IsHeld(stream, names.Item(size), probe)) break;
        const int32_t old = this->vector_.GetSize();
        this->vector_.SetSize(size, true);
        for (int32_t i = old; i < size; ++i)
            this->vector_[i] = Element();
    }

    static bool IsHeld(const IReadDataStream& stream, const char* name, Element& probe) {
        if constexpr (std::is_base_of_v<IDeSerialize, Element>) {
            CHeldReader reader;
            return stream.ReadObject(name, reader);
        } else {
            return ReadValue(stream, name, probe);
        }
    }
};

} // namespace Brisk::Serialization
