/*
 * Tests how an object is copied to a clipboard as XML and pasted again, with a clipboard that
 * lives in memory. The format name carries a prefix, a kind and, for typed objects, an id; the
 * paste methods search the names for a match and then read the payload. An object is either read
 * into an existing target or created first, for which CPasted must be known to the object factory.
 * Further tests place names and payloads by hand to see what is ignored or refused.
 */
#include "core/runtime/ObjectFactory.h"
#include "core/serialization/ObjectClipboard.h"
#include "tests/support/MemoryClipboard.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <string>

namespace Brisk::Serialization {

class IPasted : public virtual ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{11111111-0000-0000-0000-000000000001}";
};

class CPasted : public virtual IPasted {
public:
    static constexpr const char* ClassId = "{11111111-0000-0000-0000-000000000002}";
    bool Serialize(IWriteDataStream& stream) const override { return writes && stream.WriteInt("x", x); }
    bool DeSerialize(const IReadDataStream& stream) override { return stream.ReadInt("x", x); }
    const char* GetTypeId() const override { return ClassId; }
    int32_t x = 0;
    // Set to false to make Serialize fail, and with it the copy.
    bool writes = true;
};

} // namespace Brisk::Serialization

// Lets the factory create a CPasted where an IPasted is asked for. An explicit instantiation may
// not stand inside an unrelated namespace, so Brisk::Serialization is closed before it and opened
// again after it.
template struct Brisk::Runtime::TStaticFactory<Brisk::Serialization::CPasted, Brisk::Serialization::IPasted>;

namespace Brisk::Serialization {
namespace {

class ObjectClipboard : public testing::Test {
protected:
    ObjectClipboard() { source.x = 7; }

    // The result carries no static type of its own. The interface id passed in and the type in the
    // cast must therefore name the same interface.
    std::unique_ptr<IPasted> Create(const char* kind) const {
        return std::unique_ptr<IPasted>(
            static_cast<IPasted*>(clipboard.CreatePastedObject(IPasted::InterfaceId, kind)));
    }
    // Hands over the exact length without an ending NUL, so that a test can offer unterminated
    // data.
    void Put(const std::string& text, const std::string& format) {
        system.SetData(text.data(), static_cast<int32_t>(text.size()), format.c_str());
    }
    std::string Get(const char* format) const {
        const std::unique_ptr<Core::IConstBuffer> buffer(system.GetData(format));
        return buffer ? std::string(static_cast<const char*>(buffer->GetData()), buffer->GetSize())
                      : "(none)";
    }

    // Declared before clipboard, which keeps working on it and so has to be destroyed first.
    Tests::CMemoryClipboard system;
    CObjectClipboard clipboard{&system};
    CPasted source;
    CPasted target;
};

const std::string Prefix = "_PloverAudio_-[";

TEST_F(ObjectClipboard, CopiesUntypedObjectsByKind) {
    ASSERT_TRUE(clipboard.Copy(static_cast<const ISerialize&>(source), nullptr, "K"));
    const std::string expected =
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?><ClipboardData><Data x=\"7\"/></ClipboardData>";
    // The ending NUL is part of the stored data.
    EXPECT_EQ(Get("_PloverAudio_-[K]-"), expected + '\0');
    EXPECT_TRUE(clipboard.CanPaste(nullptr, "K"));
    // A null kind or type accepts any. A type that is given must match, so the untyped entry is
    // refused for "type" below.
    EXPECT_TRUE(clipboard.CanPaste(nullptr, nullptr));
    EXPECT_FALSE(clipboard.CanPaste(nullptr, "other"));
    EXPECT_FALSE(clipboard.CanPaste("type", "K"));
    EXPECT_TRUE(clipboard.Paste(target, nullptr, "K"));
    EXPECT_EQ(target.x, 7);
    EXPECT_FALSE(clipboard.CanPasteAs(IPasted::InterfaceId, "K"));
    clipboard.Clear();
    EXPECT_FALSE(clipboard.Paste(target, nullptr, "K"));
}

TEST_F(ObjectClipboard, CreatesTypedObjects) {
    // Under the class id, and under the interface id with the class in the payload.
    for (const char* const dataType : {static_cast<const char*>(nullptr), IPasted::InterfaceId}) {
        clipboard.Clear();
        ASSERT_TRUE(clipboard.Copy(source, dataType, "K"));
        EXPECT_TRUE(system.HasFormat((Prefix + "K]-" + (dataType ? dataType : CPasted::ClassId)).c_str()));
        // In the first round the name holds the class id alone, and the object must still be found
        // by its interface.
        EXPECT_TRUE(clipboard.CanPaste(IPasted::InterfaceId, "K"));
        EXPECT_TRUE(clipboard.CanPasteAs(IPasted::InterfaceId, "K"));
        EXPECT_TRUE(clipboard.CanPasteAs(IPasted::InterfaceId, nullptr));
        EXPECT_FALSE(clipboard.CanPasteAs(IPasted::InterfaceId, "other"));
        EXPECT_FALSE(clipboard.CanPasteAs("{other}", "K"));
        EXPECT_FALSE(clipboard.CanPasteAs(nullptr, "K"));
        const auto created = Create("K");
        ASSERT_TRUE(created);
        EXPECT_STREQ(created->GetTypeId(), CPasted::ClassId);
        EXPECT_TRUE(clipboard.Paste(*created, IPasted::InterfaceId, "K"));
        EXPECT_EQ(dynamic_cast<CPasted&>(*created).x, 7);
        EXPECT_FALSE(Create("other"));
    }
}

TEST_F(ObjectClipboard, IgnoresOtherNames) {
    // The payload is sound each time, so the name alone decides: foreign, empty, without a kind,
    // with an unclosed kind, or with the prefix not at the start.
    for (const char* const name :
         {"text/plain", "", "_PloverAudio_-", "_PloverAudio_-[K", "x_PloverAudio_-[K]-"})
        Put("<a><Data x='1'/></a>", name);
    EXPECT_FALSE(clipboard.CanPaste(nullptr, nullptr));
}

TEST_F(ObjectClipboard, StopsAtTheFirstMatch) {
    Put("<a><Data/></a>", Prefix + "K]-first");
    Put("<a><Data x='1'/></a>", Prefix + "K]-second");
    // The first entry matches but has no x. The paste fails there and does not go on to the
    // second, which is reached only by its type.
    EXPECT_FALSE(clipboard.Paste(target, nullptr, "K"));
    EXPECT_TRUE(clipboard.Paste(target, "second", "K"));
}

TEST_F(ObjectClipboard, ReadsNoFurtherThanTheData) {
    const std::string format = Prefix + "K]-" + IPasted::InterfaceId;
    const std::string payload = std::string("<a DataType='") + CPasted::ClassId + "'><Data x='1'/></a>";
    Put(payload, format);
    EXPECT_TRUE(clipboard.Paste(target, nullptr, "K"));
    EXPECT_TRUE(clipboard.CanPasteAs(IPasted::InterfaceId, "K"));
    EXPECT_TRUE(Create("K"));
    // What follows a NUL is not ours.
    Put(payload + '\0' + "garbage", format);
    EXPECT_TRUE(clipboard.Paste(target, nullptr, "K"));

    // No data, a tag cut short, and sound XML without a DataType. The last cannot be created
    // because the format name gives just the interface, not a class.
    for (const std::string& damaged :
         {std::string(), std::string("<a"), std::string("<a><Data x='1'/></a>")}) {
        SCOPED_TRACE(damaged);
        Put(damaged, format);
        EXPECT_FALSE(clipboard.CanPasteAs(IPasted::InterfaceId, "K"));
        EXPECT_FALSE(Create("K"));
    }
}

TEST_F(ObjectClipboard, ReportsFailedCopies) {
    source.writes = false;
    EXPECT_FALSE(clipboard.Copy(source, nullptr, "K"));
    // A failed copy must leave nothing behind that could be pasted.
    EXPECT_FALSE(clipboard.CanPaste(nullptr, nullptr));
    source.writes = true;
    system.isBroken = true;
    EXPECT_FALSE(clipboard.Copy(source, nullptr, "K"));
    EXPECT_FALSE(clipboard.CanPaste(nullptr, nullptr));
}

} // namespace
} // namespace Brisk::Serialization
