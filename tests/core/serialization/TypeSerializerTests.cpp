/*
 * Checks how a polymorphic object travels through a stream: CTypeSerializer writes it, and the
 * readers fill a matching object, create another or refuse. TRuntimeDeSerializer works on a plain
 * pointer and never takes over the object it finds there, so the tests own the results themselves.
 * TOwnershipWithCloneTypeDeSerializer works on a holder and copies a shared object before changing
 * it.
 */
#include "core/serialization/MemDataObject.h"
#include "core/serialization/TypeSerializer.h"
#include "tests/core/serialization/SampleState.h"
#include "tests/core/serialization/TestStreams.h"

#include <gtest/gtest.h>

namespace Brisk::Serialization {
namespace {

using Sample::CCurve;
using Sample::CScaled;
using Sample::IShape;

// Passed to the reader, which runs it once for a new object and not when it fills one that is
// already there.
struct CCountCreated : Core::TIArgCommand<IShape*> {
    void Execute(IShape*) override { ++count; }
    int count = 0;
};

TEST(TypeSerializer, ReadsIntoTheObjectOfTheClass) {
    CTestStream stream;
    const CCurve stored({1, 2});
    ASSERT_TRUE(CTypeSerializer(&stored).Serialize(stream));

    CCountCreated created;
    IShape* shape = nullptr;
    TRuntimeDeSerializer<IShape> reader(&shape, &created);
    ASSERT_TRUE(reader.DeSerialize(stream));
    const std::unique_ptr<IShape> first(shape);
    EXPECT_EQ(created.count, 1);
    // The pointer now holds a CCurve, the stored class, so this read fills it in place: same
    // address, and the count stays 1.
    ASSERT_TRUE(reader.DeSerialize(stream));
    EXPECT_EQ(shape, first.get());
    EXPECT_EQ(created.count, 1);

    // Another class gives a new object and leaves the old one to its owner.
    CScaled other;
    // The replaced object lives on the stack here, so the reader must not delete it.
    shape = &other;
    ASSERT_TRUE(reader.DeSerialize(stream));
    EXPECT_EQ(created.count, 2);
    const std::unique_ptr<CCurve> second(dynamic_cast<CCurve*>(shape));
    ASSERT_TRUE(second);
    EXPECT_EQ(second->points[1], 2);
}

TEST(TypeSerializer, StoresNullAlone) {
    CTestStream stream;
    ASSERT_TRUE(CTypeSerializer(nullptr).Serialize(stream));
    EXPECT_TRUE(stream.HasValue("isNull"));
    EXPECT_FALSE(stream.HasValue("type"));
    CCurve old;
    IShape* shape = &old;
    EXPECT_TRUE(TRuntimeDeSerializer<IShape>(&shape).DeSerialize(stream));
    EXPECT_EQ(shape, nullptr);
}

TEST(TypeSerializer, RefusesDamagedValues) {
    // keepsOld tells whether the pointer still refers to the old object after the failed read. It
    // does while no type is stored; once another type than CCurve was read, it no longer does.
    const struct {
        const char* title;
        void (*write)(IWriteDataStream&);
        bool keepsOld;
    } cases[] = {
        {"nothing", [](IWriteDataStream&) {}, true},
        {"no type", [](IWriteDataStream& s) { s.WriteBool("isNull", false); }, true},
        {"unknown class",
         [](IWriteDataStream& s) {
             s.WriteBool("isNull", false);
             s.WriteString("type", "{FFFFFFFF-0000-0000-0000-000000000000}");
         },
         false},
        {"no content",
         [](IWriteDataStream& s) {
             s.WriteBool("isNull", false);
             s.WriteString("type", CScaled::ClassId);
         },
         false},
    };
    for (const auto& test : cases) {
        CTestStream stream;
        test.write(stream);
        CCurve old;
        IShape* shape = &old;
        EXPECT_FALSE(TRuntimeDeSerializer<IShape>(&shape).DeSerialize(stream)) << test.title;
        EXPECT_EQ(shape == &old, test.keepsOld) << test.title;
    }
    EXPECT_FALSE(TRuntimeDeSerializer<IShape>().DeSerialize(CTestStream()));
}

TEST(TypeSerializer, FindsContentUnderItsPlainName) {
    CTestStream stream;
    // Written by hand instead of with CTypeSerializer, which fixes the names that the reader has
    // to accept.
    stream.WriteBool("isNull", false);
    stream.WriteString("type", CCurve::ClassId);
    stream.WriteObject("content", CCurve({5}));
    IShape* shape = nullptr;
    ASSERT_TRUE(TRuntimeDeSerializer<IShape>(&shape).DeSerialize(stream));
    const std::unique_ptr<IShape> owner(shape);
    EXPECT_EQ(dynamic_cast<CCurve&>(*shape).points[0], 5);
}

TEST(TypeSerializer, ChangesACopyOfASharedObject) {
    using Reader = TOwnershipWithCloneTypeDeSerializer<IShape>;
    // The holder starts without owning this object. The changes must go to a clone, so the factor
    // stays 2 here and becomes 3 in the owned copy.
    CScaled shared(2, nullptr);
    Core::TOwnershipWithClone<const IShape> holder(&shared, 0);

    // Changes come without a class.
    CTestStream changes(true);
    changes.WriteObject("content", CScaled(3, nullptr));
    EXPECT_TRUE(Reader(holder).DeSerialize(changes));
    EXPECT_EQ(shared.factor, 2);
    ASSERT_TRUE(holder.IsOwned());
    const IShape* const own = holder.Get();
    EXPECT_EQ(dynamic_cast<const CScaled&>(*own).factor, 3);

    // The owned copy is then changed itself; a failed read leaves it.
    EXPECT_TRUE(Reader(holder).DeSerialize(changes));
    EXPECT_EQ(holder.Get(), own);
    EXPECT_FALSE(Reader(holder).DeSerialize(CTestStream()));
    EXPECT_EQ(holder.Get(), own);

    // This stream names its class, so the owned CScaled gives way to a CCurve instead of being
    // changed.
    CTestStream complete;
    const CCurve curve({1});
    CTypeSerializer(&curve).Serialize(complete);
    EXPECT_TRUE(Reader(holder).DeSerialize(complete));
    EXPECT_TRUE(dynamic_cast<const CCurve*>(holder.Get()));
}

} // namespace
} // namespace Brisk::Serialization
