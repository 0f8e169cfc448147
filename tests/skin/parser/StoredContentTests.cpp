/*
 * Stores templates and definitions in a data object in memory, reads them into a second parser and
 * checks what arrives. The template is recorded with direct calls instead of a parsed file, and
 * its replay goes to a handler that writes a trace. Reading from an empty data object has to fail
 * for both kinds.
 */
#include "core/serialization/MemDataObject.h"
#include "skin/parser/DefineParser.h"
#include "skin/parser/TemplateParser.h"

#include <gtest/gtest.h>

#include <string>

namespace Brisk::AppEngine {
namespace {

Containers::CNamedAttributes Attributes(const char* name, const char* value) {
    Containers::CNamedAttributes attributes;
    attributes.SetValue(name, value);
    return attributes;
}

// Puts the value of v right behind the name, so A with v=1 gives <A1>. Both methods return false,
// and the expected traces show that a replay goes on regardless.
class CTraceHandler : public IParserElementHandler {
public:
    bool StartElement(const char* name, const Containers::IConstNamedAttributes& attributes) override {
        const char* const value = attributes.GetValue("v");
        trace += "<" + std::string(name) + (value ? value : "") + ">";
        return false;
    }
    bool EndElement(const char* name) override {
        trace += "</" + std::string(name) + ">";
        return false;
    }

    std::string trace;
};

TEST(StoredContent, TemplatesKeepTheirTree) {
    CTemplateParser recorder("TEMPLATE", "CONTENT", nullptr);
    Containers::CNamedAttributes use = Attributes("id", "T");
    use.SetValue("p", "1");
    // p is given here as a default: without parameters $p$ becomes 1, and Instantiate with p=2
    // overrides it.
    ASSERT_TRUE(recorder.BeginTemplate(use));
    // A is still open when B starts, so B becomes its child; CONTENT follows B inside A, and C
    // stands beside A.
    for (const char* name : {"A", "B"})
        recorder.RecordStartElement(name, Attributes("v", "$p$"));
    recorder.RecordEndElement("B");
    recorder.RecordStartElement("CONTENT", Containers::CNamedAttributes());
    recorder.RecordEndElement("CONTENT");
    recorder.RecordEndElement("A");
    recorder.RecordStartElement("C", Containers::CNamedAttributes());
    recorder.RecordEndElement("C");
    recorder.EndTemplate();

    Serialization::CMemDataObject stored;
    ASSERT_TRUE(recorder.GetTemplatesMap().Serialize(stored));
    // No element names are given to the copy, and its replay shows CONTENT as an ordinary element.
    CTemplateParser copy(nullptr, nullptr, nullptr);
    ASSERT_TRUE(copy.GetTemplatesMap().DeSerialize(stored));

    CTraceHandler handler;
    // Detach takes the template out of the map and hands it to the caller, which is why Find
    // returns null afterwards.
    const std::unique_ptr<IParsedTemplate> restored(copy.GetTemplatesMap().Detach("T"));
    ASSERT_TRUE(restored);
    // Null means that the replay reached its end and there is nothing to resume.
    EXPECT_EQ(restored->Instantiate(Containers::CNamedAttributes(), &handler), nullptr);
    EXPECT_EQ(handler.trace, "<A1><B1></B><CONTENT></CONTENT></A><C></C>");
    EXPECT_EQ(copy.GetTemplatesMap().Find("T"), nullptr);

    // The original stops for the content.
    handler.trace.clear();
    // The instance holds the place where the replay stopped. Resume adds the rest to the same
    // trace, beginning with the end of A.
    const std::unique_ptr<IParsedTemplateInstance> rest(
        recorder.GetTemplatesMap().Find("T")->Instantiate(Attributes("p", "2"), &handler));
    ASSERT_TRUE(rest);
    EXPECT_EQ(handler.trace, "<A2><B2></B>");
    EXPECT_TRUE(rest->Resume());
    EXPECT_EQ(handler.trace, "<A2><B2></B></A><C></C>");

    Serialization::CMemDataObject empty;
    EXPECT_FALSE(copy.GetTemplatesMap().DeSerialize(empty));
}

TEST(StoredContent, DefinitionsAddToWhatIsThere) {
    CDefineParser definitions(nullptr);
    definitions.Define("A", Attributes("base_type", "ROW"));
    definitions.Define("B", Attributes("base_type", "TEXT"));
    Serialization::CMemDataObject stored;
    ASSERT_TRUE(definitions.Serialize(stored));

    CDefineParser copy(nullptr);
    // A exists in both with different types. What is already there wins, so A stays COLUMN and
    // only B is added.
    copy.Define("A", Attributes("base_type", "COLUMN"));
    ASSERT_TRUE(copy.DeSerialize(stored));
    EXPECT_STREQ(copy.GetBaseType("A"), "COLUMN");
    EXPECT_STREQ(copy.GetBaseType("B"), "TEXT");
    EXPECT_FALSE(copy.DeSerialize(Serialization::CMemDataObject()));
}

} // namespace
} // namespace Brisk::AppEngine
