/*
 * Tests the objects that combine constants, functions and binary functions: reading their stored
 * form, their defaults, the order in which aggregates apply their slots, and who destroys the
 * operands. Most tests build a combination of library functions and compare its value at a small
 * argument with one worked out by hand. Streams come in two kinds, plain and incremental: a plain
 * read replaces the state as a whole, while an incremental read changes just what the stream
 * holds. An ownership argument of 1 makes a combination destroy its operands, and 0 makes it
 * borrow them.
 */
#include "core/serialization/HistoryManager.h"
#include "core/serialization/TypeSerializer.h"
#include "math/Combinators.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"
#include "math/FunctionsLibrary.h"
#include "tests/core/serialization/TestStreams.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <string>

namespace Brisk::Math {
namespace {

using namespace FunctionsLibrary;
using Serialization::CTypeSerializer;

using CSum = TFunctionsOperation<&FunctionsLibrary::Sum>;
using CDifference = TFunctionsOperation<&FunctionsLibrary::Difference>;
using CProduct = TFunctionsOperation<&FunctionsLibrary::Product>;
using CDivision = TFunctionsOperation<&FunctionsLibrary::Division>;

// A test stream whose writers return the stream itself, so that a case can chain several named
// objects in one expression.
class CStream : public Serialization::CTestStream {
public:
    using CTestStream::CTestStream;

    CStream& With(const char* name, const Serialization::ITypeSerializable& object) {
        WriteObject(name, CTypeSerializer(&object));
        return *this;
    }
    // Writes an entry that is present but holds no object, which readers treat differently from a
    // missing entry.
    CStream& WithNull(const char* name) {
        WriteObject(name, CTypeSerializer(nullptr));
        return *this;
    }
};

// Builds an aggregate that borrows its functions, one slot for each in the given order. A null
// pointer still takes up a slot.
template <class Aggregate>
Aggregate Make(std::initializer_list<const IFunction*> functions) {
    Aggregate aggregate(static_cast<int32_t>(functions.size()), 0);
    int32_t index = 0;
    for (const IFunction* function : functions)
        aggregate.SetFunction(index++, function);
    return aggregate;
}

// The stored form as it lies in presets: ids, names and nesting.
TEST(Combinators, ReadStoredText) {
    // These fragments start inside an opening tag, with its attributes, and stop before the
    // closing tag. So the same text can follow any element name, as in "<item0 " or "<function ".
    const std::string sin = R"(isNull="0" type="{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}"><content/>)";
    const std::string square = R"(isNull="0" type="{F31A0DDB-1670-420a-AA0B-4AED41271DBC}"><content/>)";
    const std::string product = R"(isNull="0" type="{6CD1764A-CCA1-4872-B522-E5D286388A08}"><content/>)";
    const std::string sum = R"(isNull="0" type="{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}"><content/>)";
    const std::string three =
        R"(isNull="0" type="{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}"><content value="3"/>)";
    const std::string list =
        "<functions itemCount=\"2\"><item0 " + sin + "</item0><item1 " + square + "</item1></functions>";
    // Functions are evaluated at 3 and binary functions at (3, 4). So square gives 9, square of
    // the sum gives 7 * 7 = 49, and the sum of sum and product gives 7 + 12 = 19.
    const double s = std::sin(3);
    const struct {
        const char* classId;
        std::string content;
        double value;
    } cases[] = {
        {"{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}", "<content value=\"0.5\"/>", 0.5},
        {"{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}", "<content value=\"0.5\"/>", 0.5},
        {"{D21815E0-885C-4996-B493-90E08E953055}", "<content value=\"0.5\"/>", 0.5},
        {"{83F37E7C-0ABF-4083-9F35-DD6310CC0951}",
         "<content><function " + sin + "</function><constFunction " + three + "</constFunction></content>",
         s},
        {"{5145420A-1DCF-449e-8AC4-0006CF96D0F2}",
         "<content><func1 " + three + "</func1><func2 " + three + "</func2><combineFunction " + product +
             "</combineFunction></content>",
         9},
        {"{709DCE8B-8C2B-44c4-AF00-EF02D7F53121}", "<content><value " + sin + "</value></content>", s},
        {"{FA439331-DF20-4e00-8922-1FEEE83F9B39}",
         "<content><func1 " + sin + "</func1><func2 " + square + "</func2><combineFunction " + product +
             "</combineFunction></content>",
         s * 9},
        {"{C6B18AB7-10C4-46c3-975E-91255060ECA9}", "<content>" + list + "</content>", s * s},
        {"{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}", "<content>" + list + "</content>", s - 9},
        {"{3D5E106B-C306-476c-8817-24E755168A5C}", "<content>" + list + "</content>", s * 9},
        {"{41B8F3B2-540C-4c85-B874-FFA435C71129}", "<content>" + list + "</content>", s / 9},
        {"{B8280134-87FF-44ae-809E-1B645160B214}", "<content>" + list + "</content>", s + 9},
        {"{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}",
         "<content><function " + square + "</function><binaryFunction " + sum + "</binaryFunction></content>",
         49},
        {"{3F409A8F-20F5-4531-80DA-99441215C125}", "<content><value " + sum + "</value></content>", 7},
        {"{A8FBFEF4-0FFE-41a6-83AC-D8B94B84AABF}",
         "<content><func1 " + sum + "</func1><func2 " + product + "</func2><combineFunction " + sum +
             "</combineFunction></content>",
         19},
    };
    for (const auto& test : cases) {
        Serialization::CXmlDataObject text("", 0);
        const std::string xml =
            std::string("<R><f isNull=\"0\" type=\"") + test.classId + "\">" + test.content + "</f></R>";
        ASSERT_TRUE(text.LoadFromText(xml.c_str(), xml.size())) << xml;
        // The type of the null pointer passed in selects the contract to read. False means that
        // the object could not be read as that contract; a wrong value is reported by the
        // expectation inside and still returns true. The object that was read belongs to this
        // lambda, which deletes it.
        const auto read = [&](auto* object, auto... arguments) {
            Serialization::TRuntimeDeSerializer reader(&object);
            if (!text.ReadObject("f", reader)) return false;
            EXPECT_DOUBLE_EQ(object->Evaluate(arguments...), test.value) << test.classId;
            delete object;
            return true;
        };
        // The table does not say which contract an id has, so the three are tried in turn until
        // one can be read.
        EXPECT_TRUE(read(static_cast<IConstant*>(nullptr)) || read(static_cast<IFunction*>(nullptr), 3.) ||
                    read(static_cast<IBinaryFunction*>(nullptr), 3., 4.))
            << test.classId;
    }
}

TEST(Combinators, StartWithTheirDefaults) {
    // Without operands, constants give 0, functions pass their argument through, and binary
    // functions give the average: (2 + 4) / 2 = 3.
    EXPECT_EQ(CConstantComposition().Evaluate(), 0);
    EXPECT_EQ(CConstantsCombination().Evaluate(), 0);
    EXPECT_EQ(CFunctionsCombination().Evaluate(3), 3);
    EXPECT_EQ(CFunctionProxy(nullptr, 0).Evaluate(3), 3);
    EXPECT_EQ(CBinaryFunctionComposition().Evaluate(2, 4), 3);
    EXPECT_EQ(CBinaryFunctionProxy(nullptr, 0).Evaluate(2, 4), 3);
    EXPECT_EQ(CBinaryFunctionsCombination().Evaluate(2, 4), 3);
}

TEST(Aggregates, SkipEmptySlots) {
    const IFunction* const none = nullptr;
    const IFunction* const square = &GetSquare();
    const IFunction* const negate = &GetNegate();
    const IFunction* const identity = &GetIdentity();
    // A composition applies its slots from first to last: square then negate turns 3 into 9 and
    // then -9. In a difference the first slot is what the others are taken from, even when empty,
    // so {none, square} gives 0 - 9 = -9. Elsewhere an empty slot has no effect: {square, none,
    // identity} divides 9 by 3. A product without items is 0, not 1.
    const struct {
        double value;
        double expected;
    } cases[] = {
        {Make<CFunctionsComposition>({}).Evaluate(-3), -3},
        {Make<CFunctionsComposition>({none, square}).Evaluate(-3), 9},
        {Make<CFunctionsComposition>({square, negate}).Evaluate(3), -9},
        {Make<CFunctionsComposition>({negate, square}).Evaluate(3), 9},
        {Make<CProduct>({}).Evaluate(3), 0},
        {Make<CSum>({square, none, identity}).Evaluate(3), 12},
        {Make<CDifference>({square, identity, identity}).Evaluate(3), 3},
        {Make<CDifference>({none, square}).Evaluate(3), -9},
        {Make<CDivision>({square, none, identity}).Evaluate(3), 3},
    };
    for (const auto& test : cases)
        EXPECT_EQ(test.value, test.expected) << &test - cases;
}

// Tells when it is destroyed.
class CProbe : public TFunctionObject<CProbe, IFunction> {
public:
    // ReadAsAWhole stores an object with this id to get a list that cannot be read back in full.
    static constexpr const char* ClassId = "{00000000-0000-0000-0000-000000000001}";
    // The counter is held by reference, so it must be declared before the probe and outlive it.
    explicit CProbe(int& destroyed) : destroyed_(destroyed) {}
    ~CProbe() override { ++destroyed_; }
    double Apply(double x) const { return -x; }
    // Storing a probe succeeds, so a failure can show up only when it is read.
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }

private:
    int& destroyed_;
};

TEST(Aggregates, DestroyTheItemsTheyOwn) {
    int destroyed = 0;
    CSum sum(2, 1);
    sum.SetFunction(0, new CProbe(destroyed));
    sum.SetFunction(1, new CProbe(destroyed));
    // Slot 2 does not exist yet, so this call must have no effect. If the square were kept, the
    // sum at 1 after growing to five slots would be -1 - 1 + 1 = -1 instead of -2.
    sum.SetFunction(2, &GetSquare());
    sum.SetCount(5);
    EXPECT_EQ(sum.Evaluate(1), -2);
    sum.SetFunction(1, nullptr);
    EXPECT_EQ(destroyed, 1);
    // Slot 1 was already emptied, so shrinking to nothing destroys just the probe in slot 0.
    sum.SetCount(0);
    EXPECT_EQ(destroyed, 2);

    // A borrowed probe must survive both the shrinking and the end of the aggregate, so the count
    // stays at 2.
    CProbe borrowed(destroyed);
    { Make<CSum>({&borrowed}).SetCount(0); }
    EXPECT_EQ(destroyed, 2);
}

TEST(Proxy, DestroysWhatItOwned) {
    int destroyed = 0;
    CFunctionProxy proxy(new CProbe(destroyed), 1);
    const IFunction* const held = &proxy.GetFunction();
    // Setting the function that is already held must not destroy it first, or the proxy would keep
    // a dangling pointer.
    proxy.SetFunction(held, 1);
    EXPECT_EQ(destroyed, 0);
    // The new function is borrowed, but the old one was owned and has to be destroyed at this
    // point.
    proxy.SetFunction(&GetSquare(), 0);
    EXPECT_EQ(destroyed, 1);
    EXPECT_EQ(proxy.Evaluate(3), 9);
}

TEST(Combinators, MissingValuesTakeDefaultsOrStay) {
    const CConstantFunction seven(7);
    // What is there: square(x) - seven.
    const struct {
        const char* title;
        void (*write)(CStream&);
        double plain;
        bool plainResult;
        double incremental;
    } cases[] = {
        {"nothing", [](CStream&) {}, 3, false, 2},
        {"func1", [](CStream& s) { s.With("func1", CConstantFunction(5)); }, 4, false, -2},
        {"combineFunction", [](CStream& s) { s.With("combineFunction", GetSum()); }, 6, false, 16},
        {"null", [](CStream& s) { s.WithNull("func1").WithNull("func2").WithNull("combineFunction"); }, 2,
         true, 2},
        {"another contract", [](CStream& s) { s.With("func1", CConstant(5)); }, 3, false, 2},
    };
    for (const auto& test : cases) {
        for (const int ownership : {0, 1}) {
            for (const bool incremental : {false, true}) {
                CStream stream(incremental);
                test.write(stream);
                // An owning combination deletes its operands, so it gets clones; a borrowing one
                // gets the addresses of the shared functions and of seven.
                const auto give = [&](const auto& operand) { return ownership ? operand.Clone() : &operand; };
                CFunctionsCombination combination(give(GetSquare()), give(seven), give(GetDifference()),
                                                  ownership);
                EXPECT_EQ(combination.DeSerialize(stream), incremental || test.plainResult) << test.title;
                EXPECT_EQ(combination.Evaluate(3), incremental ? test.incremental : test.plain) << test.title;
            }
        }
    }
    // The borrowed operand must have come through all the reads above unchanged.
    EXPECT_EQ(seven.Evaluate(0), 7);

    CConstant constant(7);
    // A single constant follows the same rule: a missing value stays 7 in an incremental read, and
    // becomes 0 with a failure in a plain one.
    EXPECT_TRUE(constant.DeSerialize(CStream(true)));
    EXPECT_EQ(constant.Evaluate(), 7);
    EXPECT_FALSE(constant.DeSerialize(CStream()));
    EXPECT_EQ(constant.Evaluate(), 0);
}

TEST(Aggregates, ReadAsAWhole) {
    const IFunction* const square = &GetSquare();
    CStream stored;
    ASSERT_TRUE(Make<CSum>({square, nullptr, square}).Serialize(stored));
    CSum sum;
    ASSERT_TRUE(sum.DeSerialize(stored));
    // The empty middle slot is stored too, so the count is 3 while the value is 9 + 9 = 18.
    EXPECT_EQ(sum.GetCount(), 3);
    EXPECT_EQ(sum.Evaluate(3), 18);

    // Shorter than what is there; the stored empty slot keeps its item.
    CStream shorter;
    ASSERT_TRUE(Make<CSum>({nullptr}).Serialize(shorter));
    CSum borrowing = Make<CSum>({square, square});
    ASSERT_TRUE(borrowing.DeSerialize(shorter));
    EXPECT_EQ(borrowing.GetCount(), 1);
    EXPECT_EQ(borrowing.Evaluate(3), 9);

    int destroyed = 0;
    const CProbe unknown(destroyed);
    CStream damaged;
    CStream damagedChanges(true);
    ASSERT_TRUE(Make<CSum>({square, &unknown}).Serialize(damaged));
    ASSERT_TRUE(Make<CSum>({square, &unknown}).Serialize(damagedChanges));
    CSum changed = Make<CSum>({square, square});
    // The second item cannot be read. The incremental read leaves the old square in that slot and
    // succeeds, so the value is still 18.
    EXPECT_TRUE(changed.DeSerialize(damagedChanges));
    EXPECT_EQ(changed.Evaluate(3), 18);
    // A plain read that fails at one item empties the aggregate rather than leaving it half read.
    EXPECT_FALSE(changed.DeSerialize(damaged));
    EXPECT_EQ(changed.GetCount(), 0);
}

// Undo hands over only what differs between two states.
TEST(Aggregates, UndoBringsBackAChangedItem) {
    CSum sum = Make<CSum>({&GetSquare(), &GetIdentity()});
    Serialization::CIncrementalHistoryManager history(&sum);
    history.SetIncremental(true);
    history.StoreState();
    sum.SetFunction(1, &GetNegate());
    history.StoreState();
    EXPECT_EQ(sum.Evaluate(3), 6);
    history.Undo();
    // 9 + 3 = 12 again: the changed slot has its identity back, and the square, which did not
    // differ, is still there. With negate the value is 9 - 3 = 6.
    EXPECT_EQ(sum.Evaluate(3), 12);
    history.Redo();
    EXPECT_EQ(sum.Evaluate(3), 6);
}

} // namespace
} // namespace Brisk::Math
