/*
 * Tests the data object that keeps named values in memory: as a stream, as a source of copies, and
 * as something that is itself written to another stream and restored. WriteAllKinds and
 * ExpectAllKinds form a pair that is run on the object, on a copy and on the restored form. That
 * stored form consists of a count, a name per item, and items with a type and a base64 value;
 * later tests build it by hand with damage in it. CScript lets a lambda act as a nested object.
 * The last tests look at CDataBuffer, which holds a single value.
 */
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/MemDataObject.h"
#include "tests/core/serialization/TestStreams.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <limits>
#include <memory>
#include <string>

namespace Brisk::Serialization {
namespace {

// Writes and reads whatever the test says.
class CScript : public virtual ISerializable {
public:
    using Write = std::function<bool(IWriteDataStream&)>;
    using Read = std::function<bool(const IReadDataStream&)>;
    // A script made for one direction has no function for the other, and calling an empty
    // std::function throws std::bad_function_call.
    explicit CScript(Write write, Read read = nullptr) : write_(std::move(write)), read_(std::move(read)) {}
    explicit CScript(Read read) : read_(std::move(read)) {}
    bool Serialize(IWriteDataStream& stream) const override { return write_(stream); }
    bool DeSerialize(const IReadDataStream& stream) override { return read_(stream); }

private:
    Write write_;
    Read read_;
};

// Keeps three outcomes apart: no readable text under the name, a stored null, which is read with
// success, and a text. The array belongs to the caller, so the unique_ptr takes it before the last
// return.
std::string ReadText(const IReadDataStream& stream, const char* name) {
    char* text = nullptr;
    if (!stream.ReadString(name, text)) return "(missing)";
    const std::unique_ptr<char[]> owner(text);
    return text ? text : "(null)";
}

void WriteAllKinds(IWriteDataStream& stream) {
    EXPECT_TRUE(stream.WriteBool("bool", true));
    EXPECT_TRUE(stream.WriteInt("int", -7));
    // Bit 40 lies beyond 32 bits, so a value cut to an int would show.
    EXPECT_TRUE(stream.WriteInt64("int64", int64_t{1} << 40));
    EXPECT_TRUE(stream.WriteFloat("float", 0.5f));
    // 0.1 has no exact binary form. It compares equal after reading only if its full precision was
    // kept.
    EXPECT_TRUE(stream.WriteDouble("double", 0.1));
    EXPECT_TRUE(stream.WriteString("string", "text"));
    EXPECT_TRUE(stream.WriteString("nullString", nullptr));
    EXPECT_TRUE(stream.WriteData("data", "12345678", 8));
    EXPECT_TRUE(stream.WriteData("noData", nullptr, 0));
    const CScript nested(CScript::Write{[](IWriteDataStream& inner) { return inner.WriteInt("x", 3); }});
    EXPECT_TRUE(stream.WriteObject("object", nested));
}

void ExpectAllKinds(const IReadDataStream& stream) {
    bool b = false;
    int32_t i = 0;
    int64_t l = 0;
    float f = 0;
    double d = 0;
    EXPECT_TRUE(stream.ReadBool("bool", b) && b);
    EXPECT_TRUE(stream.ReadInt("int", i) && i == -7);
    EXPECT_TRUE(stream.ReadInt64("int64", l) && l == int64_t{1} << 40);
    EXPECT_TRUE(stream.ReadFloat("float", f) && f == 0.5f);
    EXPECT_TRUE(stream.ReadDouble("double", d) && d == 0.1);
    EXPECT_EQ(ReadText(stream, "string"), "text");
    EXPECT_EQ(ReadText(stream, "nullString"), "(null)");

    char* data = nullptr;
    uint32_t size = 0;
    ASSERT_TRUE(stream.ReadData("data", data, size));
    EXPECT_EQ(std::string(data, size), "12345678");
    delete[] data;
    // The variables still hold the old pointer and a size of 8. Reading empty data has to succeed
    // and reset both, not leave them alone.
    EXPECT_TRUE(stream.ReadData("noData", data, size));
    EXPECT_EQ(data, nullptr);
    EXPECT_EQ(size, 0u);

    CScript nested(CScript::Read{[](const IReadDataStream& inner) {
        int32_t x = 0;
        return inner.ReadInt("x", x) && x == 3;
    }});
    EXPECT_TRUE(stream.ReadObject("object", nested));
}

TEST(MemDataObject, KeepsEveryKindAlsoInItsStoredFormAndInCopies) {
    CMemDataObject object;
    WriteAllKinds(object);
    ExpectAllKinds(object);

    const CMemDataObject copy(object);
    // Changes the source after the copy was made. The copy must still find x = 3 in its own nested
    // object.
    object.WriteObject("object", CMemDataObject());
    ExpectAllKinds(copy);

    CXmlDataObject xml("R", 0);
    ASSERT_TRUE(copy.Serialize(xml));
    CMemDataObject restored;
    // Restoring replaces the contents and does not merge them, so this value has to disappear.
    restored.WriteInt("old", 1);
    ASSERT_TRUE(restored.DeSerialize(xml));
    ExpectAllKinds(restored);
    EXPECT_FALSE(restored.HasValue("old"));
}

TEST(MemDataObject, RefusesOtherKindsAndLeavesTheVariable) {
    CMemDataObject object;
    object.WriteInt("int", 5);
    object.WriteInt64("int64", 5);
    double d = 1;
    int32_t i = 1;
    int64_t l = 1;
    // A 5 would fit into either integer type, but the kinds must match exactly: nothing is
    // converted, and the variables keep their 1.
    EXPECT_FALSE(object.ReadDouble("int", d));
    EXPECT_FALSE(object.ReadInt("int64", i));
    EXPECT_FALSE(object.ReadInt64("int", l));
    EXPECT_FALSE(object.ReadInt("other", i));
    EXPECT_EQ(ReadText(object, "int"), "(missing)");
    EXPECT_TRUE(d == 1 && i == 1 && l == 1);
}

TEST(MemDataObject, ReadsDataIntoABuffer) {
    CMemDataObject object;
    object.WriteData("data", "12345678", 8);
    uint64_t size = 0;
    // A null buffer asks for the size alone and counts as success.
    EXPECT_TRUE(object.ReadData("data", static_cast<void*>(nullptr), size));
    EXPECT_EQ(size, 8u);

    char buffer[8] = {};
    // Four bytes are too few for eight: the read fails, leaves the buffer untouched and reports
    // the size needed. The next call passes that size back in and succeeds.
    size = 4;
    EXPECT_FALSE(object.ReadData("data", static_cast<void*>(buffer), size));
    EXPECT_EQ(size, 8u);
    EXPECT_EQ(buffer[0], 0);
    EXPECT_TRUE(object.ReadData("data", static_cast<void*>(buffer), size));
    EXPECT_EQ(std::string(buffer, 8), "12345678");
}

TEST(MemDataObject, SharesDataThatNobodyChanges) {
    auto data = std::make_shared<const std::string>("\1\2\3");
    const std::weak_ptr<const std::string> held = data;
    CMemDataObject copied;
    copied.WriteData("a", data->data(), data->size());
    auto shared = std::make_unique<CMemDataObject>();
    // The braces build a shared_ptr that points at the characters but shares ownership of the
    // whole string, so the string lives as long as a data object refers to it.
    EXPECT_TRUE(WriteSharedData(*shared, "a", {data, data->data()}, data->size()));
    data.reset();
    auto copy = std::make_unique<CMemDataObject>(*shared);
    shared.reset();
    // The test's own pointer and the first object are gone by now, so the copy alone keeps the
    // string alive.
    EXPECT_FALSE(held.expired());
    EXPECT_EQ(ToText(CMemDataObjectWriter(copy.get())), ToText(CMemDataObjectWriter(&copied)));
    copy.reset();
    EXPECT_TRUE(held.expired());
}

TEST(MemDataObject, ReplacesInPlaceAndRemoves) {
    CMemDataObject object;
    object.WriteInt("a", 1);
    object.WriteInt("b", 2);
    object.WriteInt("c", 3);
    // Replaces the value and its kind but keeps its place: "a" still comes before "c" in the text
    // below.
    object.WriteString("a", "new");
    EXPECT_TRUE(object.Remove("b"));
    // Removing a name that is no longer there also counts as success.
    EXPECT_TRUE(object.Remove("b"));
    EXPECT_THAT(ToText(CMemDataObjectWriter(&object)), testing::HasSubstr("<R a=\"new\" c=\"3\"/>"));
    object.Clear();
    // Written directly, the object gives its stored form with ItemsCount. CMemDataObjectWriter
    // gives the values under their own names instead, as in the check above.
    EXPECT_THAT(ToText(object), testing::HasSubstr("<R ItemsCount=\"0\"/>"));
    EXPECT_FALSE(CMemDataObjectWriter(nullptr).Serialize(object));
}

TEST(MemDataObject, ReportsANestedObjectThatFailsToWrite) {
    CMemDataObject object;
    const CScript broken(
        CScript::Write{[](IWriteDataStream& inner) { return inner.WriteInt("x", 3) && false; }});
    // The inner write stores x and then fails. The failure must reach the caller, although the
    // object remains under its name.
    EXPECT_FALSE(object.WriteObject("broken", broken));
    EXPECT_TRUE(object.HasValue("broken"));
}

struct Damage {
    const char* what;
    const char* attributes;
    const char* items;
    // False as soon as an item is lost, even if others were read; true where the value could be
    // put right, such as a text without its NUL.
    bool result;
    // The values that remain, as attributes of an element.
    const char* remains;
};

// An int of 7 is "BwAAAA==", the text "ab" without its NUL is "YWI=".
const Damage damages[] = {
    {"nothing at all", "", "", false, "<R/>"},
    {"negative count", "ItemsCount='-1' ItemName0='a'", "<Item0 type='2' value='BwAAAA=='/>", false, "<R/>"},
    {"huge count", "ItemsCount='9223372036854775807' ItemName0='a'", "<Item0 type='2' value='BwAAAA=='/>",
     false, "<R a=\"7\"/>"},
    {"item without a name", "ItemsCount='2' ItemName1='b'",
     "<Item0 type='2' value='BwAAAA=='/><Item1 type='2' value='BwAAAA=='/>", false, "<R b=\"7\"/>"},
    {"name without an item", "ItemsCount='2' ItemName0='a' ItemName1='b'",
     "<Item1 type='2' value='BwAAAA=='/>", false, "<R b=\"7\"/>"},
    {"item without a type", "ItemsCount='1' ItemName0='a'", "<Item0 value='BwAAAA=='/>", false, "<R/>"},
    {"nested object without values", "ItemsCount='1' ItemName0='a'", "<Item0 type='0'/>", false, "<R/>"},
    {"text without its NUL", "ItemsCount='1' ItemName0='a'", "<Item0 type='5' value='YWI='/>", true,
     "<R a=\"ab\"/>"},
    {"a bool that is neither", "ItemsCount='1' ItemName0='a'", "<Item0 type='1' value='/w=='/>", true,
     "<R a=\"1\"/>"},
};

TEST(MemDataObject, ReadsWhatIsSoundInADamagedForm) {
    for (const Damage& damage : damages) {
        SCOPED_TRACE(damage.what);
        const std::string text = std::string("<R ") + damage.attributes + ">" + damage.items + "</R>";
        CXmlDataObject xml("R", 0);
        ASSERT_TRUE(xml.LoadFromText(text.c_str()));
        CMemDataObject object;
        // A gap does not end the reading, as "b" is kept when Item0 is missing. Still, a count of
        // 2^63 - 1 with one item has to come to an end soon.
        EXPECT_EQ(object.DeSerialize(xml), damage.result);
        // The expected text is a complete element, so a value too many is noticed as well as one
        // too few.
        EXPECT_THAT(ToText(CMemDataObjectWriter(&object)), testing::HasSubstr(damage.remains));
    }
}

TEST(MemDataObject, KeepsAValueOfTheWrongSizeButNeverDeliversIt) {
    CXmlDataObject xml("R", 0);
    for (const char* const type : {"1", "2", "3", "4", "7", "99", "-1"}) {
        SCOPED_TRACE(type);
        // Four base64 characters without padding are three bytes, a size that fits none of the
        // types read below.
        const std::string text =
            std::string("<R ItemsCount='1' ItemName0='a'><Item0 type='") + type + "' value='AQID'/></R>";
        ASSERT_TRUE(xml.LoadFromText(text.c_str()));
        CMemDataObject object;
        EXPECT_TRUE(object.DeSerialize(xml));
        EXPECT_TRUE(object.HasValue("a"));
        bool b;
        int32_t i;
        int64_t l;
        float f;
        double d;
        EXPECT_FALSE(object.ReadBool("a", b) || object.ReadInt("a", i) || object.ReadInt64("a", l) ||
                     object.ReadFloat("a", f) || object.ReadDouble("a", d));
        CMemDataObject target;
        // Keeping the value lets the restore succeed, but writing it on as a typed value has to
        // fail.
        EXPECT_FALSE(object.WriteTo(target));
    }
}

// The stored form of an object that holds an object, and so on.
class CMatryoshka : public CMemDataObject {
public:
    explicit CMatryoshka(int depth) : depth_(depth) {
        // A level with a depth above 0 announces one item, called "a" and of type 0, a nested
        // object. Depth 0 announces none and so ends the chain.
        WriteInt64("ItemsCount", depth > 0);
        WriteString("ItemName0", "a");
        WriteInt("type", 0);
    }
    // Makes the next level while the reader asks for it, so the source is never built as a
    // thousand nested objects. The name does not matter, as there is a single item.
    bool ReadObject(const char*, IDeSerialize& object) const override {
        return object.DeSerialize(CMatryoshka(depth_ - 1));
    }

private:
    int depth_;
};

TEST(MemDataObject, ReadsAndCopiesDeepNesting) {
    CMemDataObject object;
    EXPECT_TRUE(object.DeSerialize(CMatryoshka(1000)));
    const CMemDataObject copy(object);
    int depth = 0;
    // The lambda refers to itself to go one level down. It captures by reference, so all levels
    // add to the same counter.
    const CScript::Read enter = [&](const IReadDataStream& inner) {
        ++depth;
        CScript next(enter);
        inner.ReadObject("a", next);
        return true;
    };
    EXPECT_TRUE(enter(copy));
    // The outermost object counts too, so 500 nested levels were kept of the 1000 offered, and the
    // read still reported success.
    EXPECT_EQ(depth, 501);
}

TEST(DataBuffer, ComparesWithValuesOfItsKind) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    CDataBuffer buffer;
    // An empty buffer equals nothing, not even a value that looks like a default.
    EXPECT_FALSE(buffer.IsEqual(false));
    buffer.SetDouble(nan);
    // Unlike with ==, a NaN equals a NaN here, so an unchanged one does not count as a difference.
    EXPECT_TRUE(buffer.IsEqual(nan));
    EXPECT_FALSE(buffer.IsEqual(1.0));
    buffer.SetDouble(0.0);
    // Zeros of either sign are equal, so the bytes alone do not decide. The next check shows that
    // the kind does: a float zero is not a double zero.
    EXPECT_TRUE(buffer.IsEqual(-0.0));
    EXPECT_FALSE(buffer.IsEqual(0.0f));
    buffer.SetInt(1);
    EXPECT_TRUE(buffer.IsEqual(int32_t{1}));
    EXPECT_FALSE(buffer.IsEqual(int64_t{1}));
    buffer.SetString(nullptr);
    EXPECT_TRUE(buffer.IsEqual(static_cast<const char*>(nullptr)));
    // A null text and an empty one are different values.
    EXPECT_FALSE(buffer.IsEqual(""));
    buffer.SetString("a");
    EXPECT_TRUE(buffer.IsEqual("a"));
    EXPECT_FALSE(buffer.IsEqual(static_cast<const char*>(nullptr)));
    buffer.SetData("ab", 2);
    EXPECT_TRUE(buffer.IsEqual("ab", 2));
    EXPECT_FALSE(buffer.IsEqual("abc", 3));
    EXPECT_FALSE(buffer.IsEqual(nullptr, 0));
}

TEST(DataBuffer, IsCreatedByItsClassId) {
    const std::unique_ptr<CDataBuffer> buffer(Runtime::CreateObject<CDataBuffer>(CDataBuffer::ClassId));
    ASSERT_TRUE(buffer);
    // The id is spelled out here, so a change to the constant in the class makes the test fail.
    EXPECT_STREQ(buffer->GetTypeId(), "{E39EF26D-BED5-40a7-8E3F-F563B4FC5CCE}");
}

} // namespace
} // namespace Brisk::Serialization
