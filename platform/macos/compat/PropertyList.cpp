/*
 * Turns property list objects into the binary format and back. CWriter::Add puts an object and,
 * through Describe, what it contains into a list of finished byte strings, and GetFile joins these
 * with the table and the closing 32 bytes. CReader goes the other way: its constructor reads the
 * closing bytes, and Read follows the object numbers from the root, calling itself through
 * ReadDictionary. Both report failure with std::invalid_argument, which the two public functions
 * turn into null.
 */
#include "platform/macos/compat/FoundationObjects.h"

#include <algorithm>
#include <stdexcept>

// The format: a header, the objects, a table with the place of each object, and 32 bytes that say how to read
// the table. An object starts with its kind in the high half of a byte and its size in the low one, where 15
// stands for a number that follows. Dictionaries name their keys and values by their numbers in the table.
// All numbers have their highest byte first.
namespace {

constexpr char Header[] = "bplist00";
constexpr size_t HeaderSize = sizeof Header - 1;
constexpr size_t TrailerSize = 32;
// Damaged data could name an object over and over again.
constexpr int MaxObjects = 100000;
// A dictionary that names itself would otherwise be read until the stack runs out. The root has
// depth 0, its keys and values depth 1.
constexpr int MaxDepth = 100;

enum EKind : unsigned { Integer = 1, Data = 4, Ascii = 5, Utf16 = 6, Dictionary = 13 };

// Fills from the last byte backwards, so the highest byte comes first: 258 in 4 bytes gives 0, 0,
// 1, 2.
std::string ToBytes(uint64_t number, size_t size) {
    std::string bytes(size, 0);
    for (size_t i = size; i-- > 0; number >>= 8)
        bytes[i] = static_cast<char>(number);
    return bytes;
}

// Data of 5 bytes start with 0x45. From 15 on the low half is 15 and an integer object follows: 20
// bytes give 0x4F, 0x13 and then 20 in 8 bytes, as 3 means 2 to the power of 3.
std::string MakeStart(EKind kind, size_t size) {
    if (size < 15) return ToBytes(kind << 4 | size, 1);
    return ToBytes(kind << 4 | 15, 1) + ToBytes(Integer << 4 | 3, 1) + ToBytes(size, 8);
}

// UTF-8 that is known to be valid, and a text whose units are whole characters or halves of a pair.
std::u16string ToUtf16(const std::string& text) {
    std::u16string units;
    for (size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i]);
        const size_t length = lead < 0x80 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
        uint32_t character = length == 1 ? lead : lead & (0xFFu >> (length + 1));
        for (size_t k = 1; k < length; ++k)
            character = character << 6 | (text[i + k] & 0x3F);
        if (character >= 0x10000) {
            // 0x1F600 becomes 0xF600, whose upper bits 0x3D give 0xD83D and whose lower ten bits
            // 0x200 give 0xDE00.
            character -= 0x10000;
            units += static_cast<char16_t>(0xD800 | character >> 10);
            character = 0xDC00 | (character & 0x3FF);
        }
        units += static_cast<char16_t>(character);
        i += length;
    }
    return units;
}

std::string FromUtf16(const std::u16string& units) {
    std::string text;
    for (size_t i = 0; i < units.size(); ++i) {
        uint32_t character = units[i];
        if (character >= 0xD800 && character < 0xDC00 && i + 1 < units.size())
            character = 0x10000 + ((character & 0x3FF) << 10 | (units[++i] & 0x3FF));
        if (character < 0x80) {
            text += static_cast<char>(character);
            continue;
        }
        const int further = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
        // The shift makes the mark of the lead byte, 0xC0, 0xE0 or 0xF0 for one, two or three
        // further bytes. 0xE9 needs one, so it becomes 0xC0 | 3 = 0xC3 and then 0xA9.
        text += static_cast<char>((0xF0u << (3 - further) & 0xFF) | character >> 6 * further);
        for (int k = further; k-- > 0;)
            text += static_cast<char>(0x80 | (character >> 6 * k & 0x3F));
    }
    return text;
}

class CWriter {
public:
    // Gives the object's number.
    size_t Add(CFPropertyListRef object) {
        const size_t number = objects_.size();
        // The number is taken before the object is described, since describing a dictionary adds
        // objects of its own. So the first object added is number 0, and a container comes before
        // its contents.
        objects_.emplace_back();
        objects_[number] = Describe(object);
        return number;
    }

    std::string GetFile() const {
        std::string file = Header;
        std::string table;
        for (const std::string& object : objects_) {
            table += ToBytes(file.size(), 8);
            file += object;
        }
        const size_t tablePlace = file.size();
        // CReader reads these at offsets 6, 7, 8, 16 and 24 of the closing bytes: the size of a
        // table entry, the size of an object number, the count, the root and the table's place.
        // The root is 0 because the caller's object is added first.
        return file + table + ToBytes(0, 6) + ToBytes(8, 1) + ToBytes(NumberSize, 1) +
               ToBytes(objects_.size(), 8) + ToBytes(0, 8) + ToBytes(tablePlace, 8);
    }

private:
    static constexpr size_t NumberSize = 4;

    std::string Describe(CFPropertyListRef object) {
        switch (CFGetTypeID(object)) {
        case CFStringObject::TypeID:
            return DescribeText(static_cast<CFStringRef>(object)->text);
        case CFNumberObject::TypeID:
            return MakeStart(Integer, 3) +
                   ToBytes(static_cast<uint64_t>(static_cast<CFNumberRef>(object)->value), 8);
        case CFDataObject::TypeID: {
            const auto& bytes = static_cast<CFDataRef>(object)->bytes;
            return MakeStart(Data, bytes.size()).append(bytes.begin(), bytes.end());
        }
        case CFDictionaryObject::TypeID: {
            const auto& entries = static_cast<CFDictionaryRef>(object)->values;
            std::string keys, values;
            for (const auto& [key, value] : entries) {
                // The number has to be read before the key is appended, and Add may then append
                // many objects for the value. For one entry with a number as its value, the
                // dictionary is 0, the key 1 and the value 2.
                keys += ToBytes(objects_.size(), NumberSize);
                objects_.push_back(DescribeText(key));
                values += ToBytes(Add(value.Get()), NumberSize);
            }
            return MakeStart(Dictionary, entries.size()) + keys + values;
        }
        default:
            throw std::invalid_argument("no property list");
        }
    }

    static std::string DescribeText(const std::string& text) {
        const std::u16string units = ToUtf16(text);
        // Equal lengths mean pure ASCII, as any other character takes more bytes in UTF-8 than
        // units in UTF-16: 2 or 3 against 1, or 4 against 2. The size of a Utf16 object counts
        // units, not bytes.
        if (units.size() == text.size()) return MakeStart(Ascii, text.size()) + text;
        std::string bytes = MakeStart(Utf16, units.size());
        for (const char16_t unit : units)
            bytes += ToBytes(unit, 2);
        return bytes;
    }

    std::vector<std::string> objects_;
};

// Everything throws when the data are damaged.
class CReader {
public:
    explicit CReader(const std::vector<uint8_t>& file) : file_(file) {
        if (file.size() < HeaderSize + TrailerSize || !std::equal(Header, Header + HeaderSize, file.begin()))
            Fail();
        const size_t trailer = file.size() - TrailerSize;
        placeSize_ = GetNumber(trailer + 6, 1);
        numberSize_ = GetNumber(trailer + 7, 1);
        count_ = GetNumber(trailer + 8, 8);
        root_ = GetNumber(trailer + 16, 8);
        table_ = GetNumber(trailer + 24, 8);
    }

    TRetained<const CFObject> ReadRoot() { return Read(root_, 0); }

private:
    [[noreturn]] static void Fail() { throw std::invalid_argument("no property list"); }

    template <class T>
    static TRetained<const CFObject> Own(T* object) {
        // A new object already has one reference and TRetained adds its own, so the first is
        // released and the result is the sole owner.
        const TRetained<const CFObject> owned(object);
        object->Release();
        return owned;
    }

    // Subtracts instead of adding place and size, as the sum of two damaged numbers could wrap
    // around and seem to fit.
    void Check(uint64_t place, uint64_t size) const {
        if (place > file_.size() || size > file_.size() - place) Fail();
    }

    uint64_t GetNumber(uint64_t place, uint64_t size) const {
        if (size > 8) Fail();
        Check(place, size);
        uint64_t number = 0;
        for (uint64_t i = 0; i < size; ++i)
            number = number << 8 | file_[place + i];
        return number;
    }

    // Moves on behind it.
    uint64_t GetSize(uint64_t& place) const {
        const uint64_t size = GetNumber(place++, 1) & 15;
        if (size != 15) return size;
        // A second byte of 0x13 means that 2 to the power of 3, so 8 bytes, hold the size.
        // Afterwards place is on the first byte of the contents.
        const uint64_t bytes = uint64_t{1} << (GetNumber(place++, 1) & 15);
        place += bytes;
        return GetNumber(place - bytes, bytes);
    }

    TRetained<const CFObject> Read(uint64_t number, int depth) {
        if (number >= count_ || depth > MaxDepth || ++objects_ > MaxObjects || placeSize_ > 8) Fail();
        // These two checks bound the table's place and the number by the file's size, so that
        // number * placeSize_ and the sum below cannot overflow.
        Check(table_, 0);
        Check(0, number);
        uint64_t place = GetNumber(table_ + number * placeSize_, placeSize_);
        const uint64_t kind = GetNumber(place, 1) >> 4;
        if (kind == Integer) {
            const uint64_t size = uint64_t{1} << (GetNumber(place, 1) & 15);
            return Own(new CFNumberObject(static_cast<int>(GetNumber(place + 1, size))));
        }
        const uint64_t size = GetSize(place);
        // An item has at least one byte.
        Check(place, size);
        const uint8_t* const start = file_.data() + place;
        switch (kind) {
        case Data:
            return Own(new CFDataObject({start, start + size}));
        case Ascii:
            return Own(new CFStringObject({start, start + size}));
        case Utf16: {
            std::u16string units;
            for (uint64_t i = 0; i < size; ++i)
                units += static_cast<char16_t>(GetNumber(place + 2 * i, 2));
            return Own(new CFStringObject(FromUtf16(units)));
        }
        case Dictionary:
            return ReadDictionary(place, size, depth);
        default:
            Fail();
        }
    }

    TRetained<const CFObject> ReadDictionary(uint64_t place, uint64_t size, int depth) {
        auto* const dictionary = new CFDictionaryObject;
        TRetained<const CFObject> owned = Own(dictionary);
        // The numbers of all keys come first, then those of all values: with 2 entries and 4-byte
        // numbers the first value's number lies 2 * 4 = 8 bytes behind the first key's. If a key
        // appears twice, the later value stays.
        for (uint64_t i = 0; i < size; ++i) {
            const auto key = Read(GetNumber(place + i * numberSize_, numberSize_), depth + 1);
            if (key->GetTypeID() != CFStringObject::TypeID) Fail();
            dictionary->values[static_cast<CFStringRef>(key.Get())->text] =
                Read(GetNumber(place + (size + i) * numberSize_, numberSize_), depth + 1);
        }
        return owned;
    }

    const std::vector<uint8_t>& file_;
    uint64_t placeSize_, numberSize_, count_, root_, table_;
    int objects_ = 0;
};

} // namespace

CFDataRef CFPropertyListCreateData(CFAllocatorRef, CFPropertyListRef list, CFPropertyListFormat,
                                   unsigned long, CFErrorRef*) {
    try {
        CWriter writer;
        writer.Add(list);
        const std::string file = writer.GetFile();
        return new CFDataObject({file.begin(), file.end()});
    } catch (const std::invalid_argument&) {
        return nullptr;
    }
}

CFPropertyListRef CFPropertyListCreateWithData(CFAllocatorRef, CFDataRef data,
                                               CFPropertyListMutabilityOptions, CFPropertyListFormat*,
                                               CFErrorRef*) {
    try {
        // The reader's own reference ends with this statement, so CFRetain adds the one that the
        // caller has to release.
        return CFRetain(CReader(data->bytes).ReadRoot().Get());
    } catch (const std::invalid_argument&) {
        return nullptr;
    }
}
