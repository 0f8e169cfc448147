/*
 * Tests the XML stream from both ends: what it writes in modes 0 to 2, and what it accepts or
 * refuses when it reads. Many tests write values, turn the object into text with ToText and
 * compare that text or load it again. Tests that need files share a fixture with a folder and a
 * path. The tinyxml2 library serves as an independent reference, and the sample state as a payload
 * that uses many kinds of value at once.
 */
#include "core/serialization/XmlDataObject.h"

#include "core/serialization/NamedAttributesSerializer.h"
#include "tests/core/serialization/SampleState.h"
#include "tests/core/serialization/StreamFuzz.h"
#include "tests/core/serialization/TestStreams.h"
#include "tests/support/CommaLocale.h"
#include "tests/support/UserFolders.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <tinyxml2.h>

namespace Brisk::Serialization {
namespace {

// Gives a marker for an absent value, so that a comparison can tell it from a stored empty text.
std::string ReadText(const IReadDataStream& stream, const char* name) {
    Core::CCharString text;
    return ReadValue(stream, name, text) ? text.GetString() : "(missing)";
}

class XmlFile : public testing::Test {
protected:
    // The order of these members matters: they are initialized from top to bottom, and each one
    // below is built from the one above.
    const CUserFolders user_;
    const std::filesystem::path folder_ = user_.path / "data";
    const std::string path_ = (folder_ / "state.preset").string();
};

TEST(XmlDataObject, LaysOutValuesByMode) {
    const std::string declaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
    // One layout for each mode. Mode 0 stores plain values as attributes and objects as elements,
    // mode 1 stores both as elements with the name as the tag, and mode 2 uses the kind as the tag
    // and keeps the name in an attribute. The two bytes 1 and 2 become AQI= in Base64.
    const char* const expected[] = {
        "<R on=\"1\" count=\"3\" label=\"a&lt;b\" raw=\"AQI=\"><child name=\"x\" value=\"7\"/></R>",
        "<R><on>1</on><count>3</count><label>a&lt;b</label><raw>AQI=</raw>"
        "<child><name>x</name><value>7</value></child></R>",
        "<R><BOOL name=\"on\">1</BOOL><INTEGER name=\"count\">3</INTEGER><STRING "
        "name=\"label\">a&lt;b</STRING>"
        "<DATA name=\"raw\">AQI=</DATA><OBJECT name=\"child\"><STRING name=\"name\">x</STRING>"
        "<INTEGER name=\"value\">7</INTEGER></OBJECT></R>"};
    for (int mode = 0; mode < 3; ++mode) {
        CXmlDataObject xml("R", mode);
        EXPECT_TRUE(xml.WriteBool("on", true));
        EXPECT_TRUE(xml.WriteInt("count", 3));
        EXPECT_TRUE(xml.WriteString("label", "a<b"));
        EXPECT_TRUE(xml.WriteData("raw", "\1\2", 2));
        EXPECT_TRUE(xml.WriteObject("child", TSerializableNamedValue<int>("x", 7)));
        EXPECT_EQ(ToText(xml), declaration + expected[mode]);
    }
}

// SaveFile puts elements on lines of their own, indented by four spaces for each level, while
// ToText prints without line breaks between them.
TEST_F(XmlFile, IsIndented) {
    CXmlDataObject xml("R", 1);
    xml.WriteInt("count", 3);
    xml.WriteObject("child", TSerializableNamedValue<int>("x", 7));
    ASSERT_TRUE(xml.SaveFile(path_.c_str()));
    EXPECT_EQ(TemporaryFolder::Read(path_), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
                                            "<R>\n"
                                            "    <count>3</count>\n"
                                            "    <child>\n"
                                            "        <name>x</name>\n"
                                            "        <value>7</value>\n"
                                            "    </child>\n"
                                            "</R>\n");
}

TEST(XmlDataObject, WritesNumbersAlikeInEveryLocale) {
    // Lives to the end of the test, so that reading b back happens under the same locale as the
    // writing.
    const CommaLocale locale;
    CXmlDataObject xml("R", 0);
    xml.WriteDouble("a", 0.5);
    xml.WriteDouble("b", 0.1);
    xml.WriteDouble("c", 1e20);
    xml.WriteFloat("d", 0.1f);
    xml.WriteFloat("e", 12345678);
    xml.WriteInt64("f", -1234567890123456789);
    // Any double comes back exactly from 17 significant digits and any float from 9; here 0.1 is
    // printed with 20 and 0.1f with 11. Zeros at the end are dropped, so 0.5 stays short.
    EXPECT_NE(ToText(xml).find("<R a=\"0.5\" b=\"0.10000000000000000555\" c=\"1e+20\" d=\"0.10000000149\" "
                               "e=\"12345678\" f=\"-1234567890123456789\"/>"),
              std::string::npos)
        << ToText(xml);
    double value = 0;
    EXPECT_TRUE(xml.ReadDouble("b", value));
    EXPECT_EQ(value, 0.1);
}

TEST(XmlDataObject, KeepsVariablesThatItCannotRead) {
    CXmlDataObject xml("R", 0);
    // A read returns true as soon as the name exists, even if its text is no use and the variable
    // keeps its value. The number for i does not fit into 32 bits and nan is refused, so both
    // variables stay 5. For n the leading digits count, which gives 12. Only an absent name
    // returns false.
    ASSERT_TRUE(xml.LoadFromText("<R b='true' i='99999999999' d='nan' n='12px' t=' 1'/>"));
    bool flag = true;
    int32_t number = 5;
    double real = 5;
    EXPECT_TRUE(xml.ReadBool("b", flag) && flag);
    EXPECT_TRUE(xml.ReadInt("i", number) && number == 5);
    EXPECT_TRUE(xml.ReadDouble("d", real) && real == 5);
    EXPECT_TRUE(xml.ReadInt("n", number) && number == 12);
    // Reset first, so that only a real read of the 1 behind the space can set it.
    flag = false;
    EXPECT_TRUE(xml.ReadBool("t", flag) && flag);
    EXPECT_FALSE(xml.ReadInt("missing", number));
}

TEST(XmlDataObject, HoldsOneValueUnderAName) {
    for (int mode = 0; mode < 3; ++mode) {
        CXmlDataObject xml("R", mode);
        xml.WriteInt("a", 1);
        xml.WriteInt("b", 1);
        xml.WriteString("a", "");
        // Writing a name again moves it to the end: a came first, yet now its last occurrence is
        // behind b. The XML declaration contains neither letter, so it does not disturb the
        // search.
        EXPECT_LT(ToText(xml).find('b'), ToText(xml).rfind('a')) << ToText(xml);
        EXPECT_EQ(ReadText(xml, "a"), "");
        // In mode 0 an object is an element and a number an attribute. Each write must therefore
        // remove the earlier value of the other form, or two values would stand under one name.
        xml.WriteObject("a", TSerializableNamedValue<int>("x", 7));
        TSerializableNamedValue<int> value;
        EXPECT_TRUE(xml.ReadObject("a", value) && value.value == 7);
        xml.WriteInt("a", 2);
        // The read itself may succeed or not; what must not come back is the 7 of the replaced
        // object.
        EXPECT_FALSE(xml.ReadObject("a", value) && value.value == 7);
        EXPECT_TRUE(xml.Remove("a"));
        EXPECT_FALSE(xml.HasValue("a"));
        // Removing a name that is already gone counts as success. Only an object without a
        // document refuses, as DamagedTextLeavesTheObjectUnbound shows.
        EXPECT_TRUE(xml.Remove("a"));
        xml.Clear();
        EXPECT_FALSE(xml.HasValue("b"));
    }
}

// Long elements are searched through an index.
TEST(XmlDataObject, KeepsLongListsConsistent) {
    for (int mode = 0; mode < 3; ++mode) {
        CXmlDataObject xml("R", mode);
        const auto name = [](const char* kind, int i) { return kind + std::to_string(i); };
        const auto write = [&](int i, int value) {
            ASSERT_TRUE(xml.WriteInt(name("v", i).c_str(), value));
            ASSERT_TRUE(xml.WriteObject(name("o", i).c_str(), TSerializableNamedValue<int>("", value)));
        };
        for (int i = 0; i < 200; ++i)
            write(i, i);
        // The removals and the rewriting come when the element is already long, so an index that
        // was not updated would still find 7 or give the old 9.
        xml.Remove("v7");
        xml.Remove("o7");
        write(9, -9);
        for (int i = 0; i < 200; ++i) {
            // Both variables start at 7. For i == 7 nothing is read, and they still equal i, so
            // the comparisons below need no exception for the removed entry.
            TSerializableNamedValue<int> object("", 7);
            int32_t value = 7;
            ASSERT_EQ(xml.ReadObject(name("o", i).c_str(), object), i != 7) << i;
            ASSERT_EQ(xml.ReadInt(name("v", i).c_str(), value), i != 7) << i;
            ASSERT_EQ(object.value, i == 9 ? -9 : i);
            ASSERT_EQ(value, i == 9 ? -9 : i);
        }
    }
    // The first of several equal names counts, and the next one after its removal.
    std::string text = "<R>";
    for (int i = 0; i < 100; ++i)
        text += "<a><value>" + std::to_string(i) + "</value></a>";
    CXmlDataObject xml("R", 1);
    ASSERT_TRUE(xml.LoadFromText((text + "</R>").c_str()));
    TSerializableNamedValue<int> read;
    // Looks for an absent name first, so that the removals below work on a list that has been
    // searched before.
    EXPECT_FALSE(xml.HasValue("b"));
    // Each round reads the first a and removes it alone, so the values come as 0, 1, 2.
    for (int i = 0; i < 3; ++i) {
        xml.ReadObject("a", read);
        EXPECT_EQ(read.value, i);
        xml.Remove("a");
    }
}

// In quadratic time each of these would take minutes.
TEST(XmlDataObject, HandlesHugeLists) {
    Core::TDynamicVector<double> points, read;
    points.SetSize(30000, false);
    // Apart from the multiples of 7, these values have no exact binary or decimal form, so the
    // exact comparison at the end also shows that no digit was lost.
    for (int i = 0; i < points.GetSize(); ++i)
        points[i] = i / 7.0;
    CXmlDataObject xml("R", 0);
    ASSERT_TRUE(TVectorSerializer<decltype(points)>(points, "p").Serialize(xml));
    ASSERT_TRUE(xml.LoadFromText(ToText(xml).c_str()));
    ASSERT_TRUE(TDynamicVectorDeSerializer<decltype(read)>(read, "p").DeSerialize(xml));
    EXPECT_TRUE(std::equal(points.begin(), points.end(), read.begin(), read.end()));
}

TEST(XmlDataObject, HandlesHugeElements) {
    CXmlDataObject xml("R", 0);
    std::string references, elements = "<R>";
    // Each reference lacks its semicolon and has to stay as plain text. A parser that looked for
    // the semicolon up to the end each time would scan up to 900,000 characters, 300,000 times
    // over.
    for (int i = 0; i < 300000; ++i)
        references += "&#1";
    for (int i = 0; i < 120000; ++i)
        elements += "<a/>";
    ASSERT_TRUE(xml.LoadFromText(("<R a='" + references + "'/>").c_str()));
    EXPECT_EQ(ReadText(xml, "a"), references);
    ASSERT_TRUE(xml.LoadFromText((elements + "</R>").c_str()));
    // The name written is that of the 120,000 elements, so the search for an earlier value meets a
    // very long list.
    for (int i = 0; i < 100; ++i)
        xml.WriteInt("a", i);
}

// The library is the reference for what is stored: it reads and prints the same.
TEST_F(XmlFile, AgreesWithTheXmlLibrary) {
    for (int mode = 0; mode < 3; ++mode) {
        Sample::CState state;
        state.Fill();
        // The library does not tell an empty text from none.
        state.params.back().name = "x";
        // Mixes white space at both ends, markup characters, both quotes, a line break, a letter
        // of two bytes in UTF-8 and the byte FF, which is never valid there.
        state.title = " \t<\xC3\xB6\xFF> & \"x\"\n'1' ";
        CXmlDataObject xml("Preset", mode);
        ASSERT_TRUE(state.Serialize(xml) && xml.SaveFile(path_.c_str()));

        tinyxml2::XMLDocument document;
        ASSERT_EQ(document.LoadFile(path_.c_str()), tinyxml2::XML_SUCCESS);
        // The library reads our file and prints it again. Its compact form must equal ToText and
        // its indented form the file, byte for byte.
        for (const bool compact : {false, true}) {
            tinyxml2::XMLPrinter printer(nullptr, compact);
            document.Print(&printer);
            EXPECT_EQ(printer.CStr(), compact ? ToText(xml) : TemporaryFolder::Read(path_));
        }
    }
    // Collects what our own writer need not produce but a reader meets: a byte order mark, a
    // document type, comments, single quotes around a double one, decimal and hexadecimal
    // references, mixed line ends, a space in an end tag and a CDATA section.
    const char* const text =
        "\xEF\xBB\xBF <?xml version='1.0'?><!DOCTYPE R><!-- <x> -->\r\n<R a = '&lt;&#65;&#xf6;\"'\n"
        " b=\"&quot;\r\n\r'\"> <c> x&amp;<!-- y -->z</c > <d><![CDATA[<&amp;>]]></d>\n</R> <!-- -->";
    tinyxml2::XMLDocument document;
    ASSERT_EQ(document.Parse(text), tinyxml2::XML_SUCCESS);
    const tinyxml2::XMLElement& root = *document.RootElement();
    // The same text is read twice, since mode 0 looks for values in attributes and mode 1 in
    // elements. For c the library returns the text before the comment, so the stream must stop
    // there too.
    CXmlDataObject attributes("", 0), elements("", 1);
    ASSERT_TRUE(attributes.LoadFromText(text) && elements.LoadFromText(text));
    for (const char* const name : {"a", "b"})
        EXPECT_EQ(ReadText(attributes, name), root.Attribute(name));
    for (const char* const name : {"c", "d"})
        EXPECT_EQ(ReadText(elements, name), root.FirstChildElement(name)->GetText());
}

TEST(XmlDataObject, ReadsDataIntoABuffer) {
    CXmlDataObject xml("R", 0);
    xml.WriteData("raw", "12345678", 8);
    char buffer[8] = {};
    // The size goes in as the room in the buffer and comes out as the size of the data. With 4 the
    // read fails but reports 8, and the same variable then serves for the second try.
    uint64_t size = 4;
    EXPECT_FALSE(xml.ReadData("raw", buffer, size));
    EXPECT_EQ(size, 8u);
    EXPECT_TRUE(xml.ReadData("raw", buffer, size));
    EXPECT_EQ(std::string(buffer, 8), "12345678");
    // A null buffer asks for the size alone and succeeds.
    size = 0;
    EXPECT_TRUE(xml.ReadData("raw", nullptr, size));
    EXPECT_EQ(size, 8u);

    // This form sets the pointer itself. Both variables start with other values, to show that data
    // that cannot be decoded gives null and 0, while the result is still true because the name
    // exists.
    char* data = buffer;
    uint32_t narrow = 9;
    xml.WriteString("raw", "no Base64");
    EXPECT_TRUE(xml.ReadData("raw", data, narrow));
    EXPECT_EQ(data, nullptr);
    EXPECT_EQ(narrow, 0u);
}

// Data that a document keeps hold of looks as if it had been copied: printed, and read before that.
TEST_F(XmlFile, HoldsSharedDataLikeAnyOther) {
    for (int mode = 0; mode < 3; ++mode) {
        // Sizes 1 and 5 leave one and two bytes beyond a multiple of three, which Base64 pads with
        // == and =. The large size is also compared in full, both as text and as a file.
        for (const size_t size : {0, 1, 5, 100'000}) {
            std::string bytes(size, 0);
            for (size_t i = 0; i < size; ++i)
                bytes[i] = static_cast<char>(i * 7);
            CXmlDataObject copied("R", mode), shared("R", mode);
            copied.WriteData("a", bytes.data(), size);
            copied.WriteInt("b", 1);
            auto data = std::make_shared<const std::string>(bytes);
            // The pointer refers to the characters but shares the ownership of the whole string,
            // so the string lives as long as someone holds this pointer.
            EXPECT_TRUE(WriteSharedData(shared, "a", {data, data->data()}, size));
            // Gives up the hold of the test. From here on the document alone must keep the bytes
            // alive, or the printing below would read freed memory.
            data.reset();
            shared.WriteInt("b", 1);

            EXPECT_EQ(ToText(shared), ToText(copied));
            ASSERT_TRUE(copied.SaveFile(path_.c_str()));
            const std::string file = TemporaryFolder::Read(path_);
            ASSERT_TRUE(shared.SaveFile(path_.c_str()));
            EXPECT_EQ(TemporaryFolder::Read(path_), file);
            EXPECT_EQ(ReadText(shared, "a"), ReadText(copied, "a"));
            // Printed once more, as reading the value as text must not change what is stored.
            EXPECT_EQ(ToText(shared), ToText(copied)) << "read before";
        }
    }
}

TEST(XmlDataObject, KeepsEveryText) {
    // An XML reader turns a bare carriage return into a newline, so it only survives if it is
    // written as a reference. Texts that look like markup themselves, such as &#13;, must come
    // back as these five characters and not as what they would stand for.
    for (const char* const text :
         {"", " ", "\t\f", "\r", "\r\n a \r", "&#13;", "<![CDATA[x]]>", "\"'&amp;", "\x01\xff"})
        for (int mode = 0; mode < 3; ++mode) {
            CXmlDataObject written("R", mode), read("R", mode);
            written.WriteString("t", text);
            ASSERT_TRUE(read.LoadFromText(ToText(written).c_str()));
            EXPECT_EQ(ReadText(read, "t"), text) << mode;
        }
}

TEST(XmlDataObject, RefusesWhatWouldNotLoad) {
    CXmlDataObject xml("R", 0);
    // In mode 0 the name becomes an attribute or a tag, so a name that XML does not allow there
    // would give a document that cannot be loaded. The write is refused instead.
    for (const char* const name : {"", "a b", "1a", "a/", "a\"", static_cast<const char*>(nullptr)}) {
        EXPECT_FALSE(xml.WriteInt(name, 1));
        EXPECT_FALSE(xml.WriteObject(name, TSerializableNamedValue<int>()));
    }
    // Mode 2 puts the name into an attribute value, where a space is allowed.
    CXmlDataObject kinds("R", 2);
    EXPECT_TRUE(kinds.WriteInt("a b", 1));

    // The deepest state that can be written is also read.
    for (int mode = 0; mode < 3; ++mode) {
        int depth = 0;
        auto shape = std::make_unique<Sample::CScaled>();
        // The new object takes over the old one through release, so each call adds one level
        // around the whole chain.
        const auto deepen = [&] { shape = std::make_unique<Sample::CScaled>(0.5, shape.release()); };
        // The first 530 levels are built without being written, which saves time. They must be
        // within the limit, though: if the first write below failed, last would stay empty and not
        // load.
        for (; depth < 530; ++depth)
            deepen();
        std::string last;
        for (; depth < 600; ++depth, deepen()) {
            CXmlDataObject deep("R", mode);
            // The first depth that is refused ends the loop, and last keeps the text of the one
            // before.
            if (!deep.WriteObject("shape", CTypeSerializer(shape.get()))) break;
            last = ToText(deep);
        }
        // Shows that a limit was met at all, and the loop did not merely run out.
        EXPECT_LT(depth, 600);
        CXmlDataObject deep("R", mode);
        EXPECT_TRUE(deep.LoadFromText(last.c_str()));
    }
}

TEST_F(XmlFile, CarriesAStateToAnotherProcess) {
    const auto write = [this] {
        Sample::CState state;
        state.Fill();
        CXmlDataObject xml("Preset", 0);
        // Ends the child process without running destructors or exit handlers, so that it does not
        // clean up the folder from which the parent still has to read.
        std::_Exit(state.Serialize(xml) && xml.SaveFile(path_.c_str()) ? 0 : 1);
    };
    ASSERT_EXIT(write(), testing::ExitedWithCode(0), "");

    // The file has the root Preset; loading does not insist on the name given here.
    CXmlDataObject xml("Other", 0);
    ASSERT_TRUE(xml.LoadFile(path_.c_str()));
    Sample::CState read, original;
    original.Fill();
    ASSERT_TRUE(read.DeSerialize(xml));
    EXPECT_EQ(read.title, original.title);
    EXPECT_EQ(read.position, original.position);
    EXPECT_EQ(read.gain, original.gain);
    EXPECT_EQ(read.samples, original.samples);
    // The sign bit is compared because == does not tell -0.0 from 0.0.
    EXPECT_TRUE(std::signbit(read.params.back().value));
    const auto& points = dynamic_cast<Sample::CCurve&>(*read.shapes.front().object).points;
    const auto& expected = dynamic_cast<Sample::CCurve&>(*original.shapes.front().object).points;
    ASSERT_EQ(points.GetSize(), expected.GetSize());
    // Compares the bytes, as == would let -0.0 pass for 0.0 and never find a NaN equal to itself.
    EXPECT_EQ(std::memcmp(points.GetData(), expected.GetData(), sizeof(double) * points.GetSize()), 0);
    // The shapes keep their order: first the curve, then a CScaled that holds another one, and a
    // null pointer at the end.
    const auto& outer = dynamic_cast<Sample::CScaled&>(*std::next(read.shapes.begin())->object);
    EXPECT_EQ(dynamic_cast<Sample::CScaled&>(*outer.inner).factor, 1 / 0.7);
    EXPECT_EQ(read.shapes.back().object, nullptr);
    EXPECT_STREQ(read.attributes.GetValue("a"), "1 & 2");

    // What was read is saved again and must give the same file byte for byte, which also covers
    // the members that are not compared above.
    CXmlDataObject again("Preset", 0);
    ASSERT_TRUE(read.Serialize(again));
    const std::string copy = (folder_ / "again.preset").string();
    ASSERT_TRUE(again.SaveFile(copy.c_str()));
    EXPECT_EQ(TemporaryFolder::Read(copy), TemporaryFolder::Read(path_));
}

TEST_F(XmlFile, HasNothingToSaveWhenNothingIsLoaded) {
    CXmlDataObject xml("R", 0);
    xml.WriteInt("old", 1);
    ASSERT_TRUE(xml.SaveFile(path_.c_str()));
    const std::string old = TemporaryFolder::Read(path_);
    // The failed load also drops the value written before, so there is no document left to save.
    EXPECT_FALSE(xml.LoadFromText("<R"));
    EXPECT_FALSE(xml.SaveFile(path_.c_str()));
    EXPECT_EQ(TemporaryFolder::Read(path_), old);
    // The old file is the only entry in the folder: a refused save leaves no other file behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder_), {}), 1);
}

TEST_F(XmlFile, DamagedTextLeavesTheObjectUnbound) {
    // A million open tags. A parser that called itself for each level without a limit would run
    // out of stack here instead of returning false.
    const std::string deep = [] {
        std::string text;
        for (int i = 0; i < 1000000; ++i)
            text += "<a>";
        return text;
    }();
    const std::string damaged[] = {"",
                                   " ",
                                   "text",
                                   "<R",
                                   "<R a=",
                                   "<R a='1",
                                   "<R><b></R>",
                                   "<R a='' a=''/>",
                                   "<R/></R>",
                                   "<R/>tail",
                                   "<?xml version='1.0'?>",
                                   deep};
    for (const std::string& text : damaged) {
        CXmlDataObject xml("R", 0);
        EXPECT_FALSE(xml.LoadFromText(text.data(), text.size())) << text.substr(0, 20);
        // Without a document nothing is found, written or removed; a single true would fail the
        // test.
        EXPECT_FALSE(xml.HasValue("a") || xml.WriteInt("a", 1) || xml.Remove("a"));
        char* printed = nullptr;
        EXPECT_FALSE(xml.SaveToText(printed));
        // The temporary stream is closed at the end of this statement, so the whole text is in the
        // file before LoadFile opens it.
        std::ofstream(path_, std::ios::binary | std::ios::trunc) << text;
        EXPECT_FALSE(xml.LoadFile(path_.c_str())) << text.substr(0, 20);
        // The size 10 ends the text right after "<R a='1'/>", so the tail is not seen. It also
        // shows that an object can be loaded after a failure.
        EXPECT_TRUE(xml.LoadFromText("<R a='1'/>tail", 10));
        EXPECT_TRUE(xml.HasValue("a"));
    }
    CXmlDataObject xml("R", 0);
    EXPECT_FALSE(xml.LoadFromText(nullptr));
    EXPECT_FALSE(xml.LoadFile((folder_ / "missing").string().c_str()));
    EXPECT_FALSE(xml.LoadFile(folder_.string().c_str()));
}

TEST(XmlDataObject, SurvivesDamagedStates) {
    // The samples lie beside this source and are found through its path at compile time, whatever
    // the working directory is.
    const std::filesystem::path corpus = std::filesystem::path(__FILE__).parent_path() / "corpus";
    int count = 0;
    for (const auto& file : std::filesystem::directory_iterator(corpus)) {
        const std::string text = TemporaryFolder::Read(file.path());
        const char* const fault = Sample::CheckText(text.data(), text.size());
        // The message is only built when the check fails, so a null fault is never printed.
        EXPECT_EQ(fault, nullptr) << file.path() << ": " << fault;
        ++count;
    }
    // An empty folder would otherwise pass without a single check.
    EXPECT_GT(count, 0);
}

TEST(NamedAttributesSerializer, SortsAndReplaces) {
    // Set as b, then a, yet expected in the text as a, then b: the order comes from the names.
    Containers::CNamedAttributes attributes;
    attributes.SetValue("b", "2");
    attributes.SetValue("a", "1");
    CXmlDataObject xml("R", 0);
    ASSERT_TRUE(CSerializableNamedAttributes(&attributes).Serialize(xml));
    EXPECT_NE(ToText(xml).find("<R><namedValues itemCount=\"2\"><item0 name=\"a\" value=\"1\"/>"
                               "<item1 name=\"b\" value=\"2\"/></namedValues></R>"),
              std::string::npos);
    Containers::CNamedAttributes read;
    // Reading replaces the attributes and does not add to them, so this one must be gone and the
    // count be 2.
    read.SetValue("old", "");
    EXPECT_TRUE(CNamedAttributesDeSerializer(&read).DeSerialize(xml));
    EXPECT_EQ(read.GetCount(), 2);
    EXPECT_STREQ(read.GetValue("b"), "2");

    // A stored count of 0 is a valid empty list: the read succeeds and clears the attributes.
    xml.LoadFromText("<R><namedValues itemCount='0'/></R>");
    EXPECT_TRUE(CNamedAttributesDeSerializer(&read).DeSerialize(xml));
    EXPECT_EQ(read.GetCount(), 0);
    read.SetValue("old", "");
    // Without any stored list the read fails, but the attributes are emptied all the same, so a
    // caller cannot count on the old ones after a failure.
    xml.Clear();
    EXPECT_FALSE(CNamedAttributesDeSerializer(&read).DeSerialize(xml));
    EXPECT_EQ(read.GetCount(), 0);
}

} // namespace
} // namespace Brisk::Serialization
