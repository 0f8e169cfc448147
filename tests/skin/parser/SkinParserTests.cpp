/*
 * Runs skins through the parser and compares a trace of the elements that reach the handlers,
 * along with the logged messages, with what is expected. ParseText writes the content into a skin
 * file and parses it; Read also strips the root element and marks a failed parse, so a case fits
 * into one string. The tests go from directives such as variables, templates and includes to
 * limits on endless input and to parsing in several threads. One CSkinTrace serves all parses of a
 * test, so they also show that nothing is left over from the one before.
 */
#include "tests/skin/parser/SkinTrace.h"
#include "tests/support/CommaLocale.h"
#include "tests/support/TemporaryFolder.h"

#include "core/serialization/MemDataObject.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

namespace Brisk::AppEngine {
namespace {

using testing::HasSubstr;

class SkinParser : public testing::Test {
protected:
    bool ParseText(const std::string& content) {
        TemporaryFolder::Write(file_, "<SKIN>" + content + "</SKIN>");
        return skin_.Parse(file_);
    }
    // What reached the handlers inside of SKIN.
    std::string Read(const std::string& content) {
        const bool ok = ParseText(content);
        std::string trace = skin_.trace;
        // Cuts the 6 characters of the opening tag and the 7 of the closing one, 13 in all. A
        // trace that does not begin with the root is kept whole.
        if (trace.rfind("<SKIN>", 0) == 0) trace = trace.substr(6, trace.size() - 13);
        // The trace is kept after a failure as well, so a test can check how much was still read.
        return ok ? trace : "failed: " + trace;
    }
    void Include(const std::string& name, const std::string& text) {
        TemporaryFolder::Write(temporary_.path / name, text);
        // The parser remembers which files exist. Without this, a file that was looked for before
        // it was written would still count as missing.
        skin_.parser.ClearFileCache();
    }

    // Must stay before file_, which is made from it.
    const TemporaryFolder temporary_;
    const std::string file_ = (temporary_.path / "skin.xml").string();
    CSkinTrace skin_;
};

// In the trace the attributes are sorted by name and every element has an end tag, however the
// content was written.
struct CSkinCase {
    const char* content;
    const char* trace;
};

// Templates make elements of any XML file, such as the one with the user's accounts.
TEST_F(SkinParser, ReadsFilesOfSkinsOnly) {
    // The skin lies in skins/mine. Files in its own folder and in the folders beside it may be
    // read, by relative or full path, but nothing above skins.
    const std::filesystem::path skins = temporary_.path / "skins", skin = skins / "mine" / "skin.xml";
    std::vector<std::pair<std::string, bool>> cases = {
        {"own.xml", true},
        {"../mine/own.xml", true},
        {"../common/part.xml", true},
        {(skins / "common/part.xml").string(), true},
        {"../../recent.xml", false},
        {(temporary_.path / "recent.xml").string(), false},
    };
    for (const char* const name : {"skins/mine/own.xml", "skins/common/part.xml", "recent.xml"})
        Include(name, "<s value='sesame'/>");
    std::error_code error;
    // The link lies inside the folder of the skin but leads out of it, so a check of the written
    // path alone would let the file through. Where links cannot be created, the case is left out.
    std::filesystem::create_directory_symlink(temporary_.path, skins / "mine" / "link", error);
    if (!error) cases.push_back({"link/recent.xml", false});
    for (const auto& [file, isReadable] : cases) {
        // The template turns the element s of the other file into a TEXT with its value. Anything
        // that was read from there would therefore appear in the trace.
        TemporaryFolder::Write(skin, "<SKIN><TEMPLATE id='s'><TEXT t='$value$'/></TEMPLATE><INCLUDE file='" +
                                         file + "'/></SKIN>");
        EXPECT_EQ(skin_.Parse(skin.string()), isReadable) << file;
        EXPECT_EQ(skin_.trace, isReadable ? "<SKIN><TEXT t=sesame></TEXT></SKIN>" : "<SKIN></SKIN>") << file;
        if (!isReadable) {
            EXPECT_THAT(skin_.GetMessages(0), HasSubstr("skins may not read this file"));
        }
    }
}

// The directives themselves leave no trace, only what they produce. A name between two signs is
// replaced if it is known; in '$c$a$' the unknown c stays and its second sign opens $a$, which
// gives "$c1". For the element B the attributes come from three places: h=4 from its use, which
// beats the 2 of A, w=3 from B, which beats the 1 of A, and x=5 from a variable that is set only
// after the definition.
TEST_F(SkinParser, CarriesOutDirectives) {
    // The index_list 'a;b;' gives three rounds, the last with an empty index, while an empty list
    // leaves the count to decide, and a repeat with neither does nothing. Recorded content is
    // played twice in the trace: $v$ is filled in as it is recorded, so it stays 1 although v
    // becomes 3 later, whereas $item$ is filled in at each playing and gives 0 and 1.
    const CSkinCase cases[] = {
        // Variables.
        {"<VARIABLE id='a' value='1'/><VARIABLE id='b' value='2'/><ROW x='x$a$$b$y' y='$a$b$' z='$a'/>",
         "<ROW x=x12y y=12 z=$a></ROW>"},
        {"<VARIABLE id='a' value='1'/><ROW x='$c$a$' y='$c$'/>", "<ROW x=$c1 y=$c$></ROW>"},
        {"<VARIABLE id='a' formula='2*3'/><VARIABLE id='b' formula='1/4'/><VARIABLE id='c' formula='1/3'/>"
         "<ROW a='$a$' b='$b$' c='$c$'/>",
         "<ROW a=6 b=0.25 c=0.33333333333333331483></ROW>"},
        {"<ROW><LOCAL_VARIABLE id='a' value='1'/><TEXT t='$a$'/></ROW><TEXT t='$a$'/>",
         "<ROW><TEXT t=1></TEXT></ROW><TEXT t=$a$></TEXT>"},
        {"<VARIABLE id='a' value='1'/><ROW><LOCAL_VARIABLE id='a' value='2' override='true'/></ROW><TEXT "
         "t='$a$'/>",
         "<ROW></ROW><TEXT t=2></TEXT>"},
        // Definitions.
        {"<DEFINE><A base_type='ROW' w='1' h='2'/><B base_type='A' w='3' x='$v$'/></DEFINE>"
         "<VARIABLE id='v' value='5'/><B h='4'><TEXT/></B>",
         "<ROW base_type=A h=4 w=3 x=5><TEXT></TEXT></ROW>"},
        {"<DEFINE><A base_type='ROW'/></DEFINE><UNDEFINE><A/><ROW/></UNDEFINE><A/><TEXT/>", "<TEXT></TEXT>"},
        // Templates.
        {"<TEMPLATE id='T' w='10'><ROW w='$w$' h='$h$'/></TEMPLATE><T/><T w='20' h='1'/>",
         "<ROW h=$h$ w=10></ROW><ROW h=1 w=20></ROW>"},
        {"<TEMPLATE id='T'><ROW><TEMPLATE_INNER_CONTENT/><TEXT t='last'/></ROW></TEMPLATE>"
         "<T><TEXT t='1'/><T><TEXT t='2'/></T></T>",
         "<ROW><TEXT t=1></TEXT><ROW><TEXT t=2></TEXT><TEXT t=last></TEXT></ROW><TEXT t=last></TEXT></ROW>"},
        {"<TEMPLATE id='T'><ROW/></TEMPLATE><T><TEXT/></T>", "<ROW></ROW><TEXT></TEXT>"},
        {"<TEMPLATE id='T'><TEMPLATE id='U'><ROW><TEMPLATE_INNER_CONTENT/></ROW></TEMPLATE></TEMPLATE>"
         "<T/><U><TEXT/></U>",
         "<ROW><TEXT></TEXT></ROW>"},
        {"<TEMPLATE id='T'><LOCAL_VARIABLE id='v' value='1'/><ROW v='$v$'/></TEMPLATE><T/><T/><TEXT "
         "v='$v$'/>",
         "<ROW v=1></ROW><ROW v=1></ROW><TEXT v=$v$></TEXT>"},
        // A local variable lives as long as the element around it, whatever lies in between.
        {"<TEMPLATE id='T'><ROW><LOCAL_VARIABLE id='v' value='1'/><TEMPLATE_INNER_CONTENT/><TEXT "
         "v='$v$'/></ROW>"
         "</TEMPLATE><T><T><TEXT i='$v$'/></T></T><TEXT v='$v$'/>",
         "<ROW><ROW><TEXT i=1></TEXT><TEXT v=1></TEXT></ROW><TEXT v=1></TEXT></ROW><TEXT v=$v$></TEXT>"},
        {"<REPEAT count='2'><LOCAL_VARIABLE id='v' value='$index$'/><ROW v='$v$'/></REPEAT><TEXT v='$v$'/>",
         "<ROW v=0></ROW><ROW v=1></ROW><TEXT v=$v$></TEXT>"},
        // Repeats.
        {"<REPEAT count='2*1' start='1'><ROW i='$index$'/></REPEAT>", "<ROW i=1></ROW><ROW i=2></ROW>"},
        {"<REPEAT index_list='a;b;' index_name='n'><ROW i='$n$'/></REPEAT>",
         "<ROW i=a></ROW><ROW i=b></ROW><ROW i=></ROW>"},
        {"<REPEAT index_list='' count='1'><ROW/></REPEAT><REPEAT><ROW/></REPEAT>", "<ROW></ROW>"},
        {"<REPEAT count='2' index_name='a'><REPEAT count='2'><ROW i='$a$$index$'/></REPEAT></REPEAT>",
         "<ROW i=00></ROW><ROW i=01></ROW><ROW i=10></ROW><ROW i=11></ROW>"},
        {"<TEMPLATE id='T'><REPEAT count='2'><ROW "
         "i='$index$'><TEMPLATE_INNER_CONTENT/></ROW></REPEAT></TEMPLATE>"
         "<T><TEXT/></T>",
         "<ROW i=0><TEXT></TEXT></ROW><ROW i=1><TEXT></TEXT></ROW>"},
        // Recorded content: read as a skin is, and handled later.
        {"<TEMPLATE id='T'><TEXT t='$t$'/></TEMPLATE><VARIABLE id='v' value='1'/>"
         "<RECORD><ROW i='$item$' v='$v$'><RECORD/></ROW><T t='2'/></RECORD><VARIABLE id='v' value='3'/>",
         "<RECORD><ROW i=0 v=1><RECORD></RECORD></ROW><TEXT t=2></TEXT>"
         "<ROW i=1 v=1><RECORD></RECORD></ROW><TEXT t=2></TEXT></RECORD>"},
    };
    for (const auto& [content, trace] : cases)
        EXPECT_EQ(Read(content), trace) << content << "\n" << skin_.GetMessages(0);
}

TEST_F(SkinParser, ReportsFaultsAndReadsOn) {
    // Only messages of the given type are compared. After a fault the parser reads on, so the
    // trace shows what came of the rest: a variable whose new formula is invalid keeps its value
    // 1, and the content of an unknown tag is still handled. An error does not always fail the
    // parse, as the DEFINE with two bad entries shows.
    const struct {
        const char* content;
        uint32_t type;
        const char* message;
        const char* trace;
    } cases[] = {
        {"<FAIL/><TEXT/>", 0, "", "failed: <FAIL></FAIL><TEXT></TEXT>"},
        {"<STRANGE><TEXT/></STRANGE>", 2, "Skipping 'STRANGE': unknown tag\n", "<TEXT></TEXT>"},
        {"<SKIN><TEXT/></SKIN>", 0, "Invalid file: 'SKIN' is reserved for root element\n",
         "failed: <TEXT></TEXT>"},
        {"<VARIABLE value='1'/>", 0, "mandatory id for VARIABLE attribute empty or missing\n", "failed: "},
        {"<VARIABLE id='a'/><VARIABLE id='a'/><VARIABLE id='a' override='true'/>", 1,
         "a variable already in use. New definition will overwrite previous one.\n", ""},
        {"<VARIABLE id='a' value='1'/><VARIABLE id='a' formula='1+' override='true'/><TEXT t='$a$'/>", 0,
         "a:'1+' is an invalid formula.\n", "failed: <TEXT t=1></TEXT>"},
        {"\n<REPEAT count='x('><ROW/></REPEAT><TEXT/>", 0, "Line 2:'x(' is an invalid formula.\n",
         "failed: <TEXT></TEXT>"},
        {"<REPEAT index_list='a' count='5'><ROW/></REPEAT>", 1,
         "REPEAT: index_list attribute overrides count attribute\n", "<ROW></ROW>"},
        {"<DEFINE><ROW base_type='TEXT'/></DEFINE><ROW/>", 0,
         "ROW: you cannot redefine reserved elements. Please choose another name for your definition\n",
         "failed: <ROW></ROW>"},
        {"<DEFINE><A/><B base_type='B'/></DEFINE>", 0,
         "A: invalid definition, the mandatory 'base_type' attribute is not defined\n"
         "B: base_type cannot be the same as the defined element name.\n",
         ""},
        {"<DEFINE><A base_type='ROW'/></DEFINE><DEFINE><A base_type='TEXT'/></DEFINE><A/>", 1,
         "A: this element has already been defined. The new definition overrides the previous one.\n",
         "<TEXT base_type=TEXT></TEXT>"},
        {"<DEFINE><A base_type='B'/><B base_type='A'/></DEFINE><A><TEXT/></A>", 0,
         "A: the definition is based on itself\n", "failed: <TEXT></TEXT>"},
        {"<TEMPLATE><ROW/></TEMPLATE><TEXT/>", 0, "id attribute missing in template definition.\n",
         "failed: <TEXT></TEXT>"},
        {"<TEMPLATE id='T'><ROW/></TEMPLATE><TEMPLATE id='T'><TEXT/></TEMPLATE><T/>", 0,
         "'T': template already defined.\n", "failed: <ROW></ROW>"},
        {"<TEMPLATE id='T'><TEMPLATE_INNER_CONTENT/><TEMPLATE_INNER_CONTENT/></TEMPLATE>", 1,
         "TEMPLATE_INNER_CONTENT: cannot be used multiple times within a TEMPLATE\n", ""},
    };
    for (const auto& [content, type, message, trace] : cases) {
        EXPECT_EQ(Read(content), trace) << content;
        EXPECT_EQ(skin_.GetMessages(type), message) << content;
    }
}

TEST_F(SkinParser, ChecksTheRootElement) {
    // Written directly, because ParseText would put the content into a proper root.
    TemporaryFolder::Write(file_, "<ROW><TEXT/></ROW>");
    EXPECT_FALSE(skin_.Parse(file_));
    EXPECT_EQ(skin_.GetMessages(0), "Invalid file: root element must be 'SKIN'\n");
    // The wrong root itself is not passed on, but its content is.
    EXPECT_EQ(skin_.trace, "<TEXT></TEXT>");
    // A path that can be opened on some systems but not read as a file, a folder here, must fail
    // with a message and nothing worse.
    EXPECT_FALSE(skin_.Parse(temporary_.path.string()));
    EXPECT_EQ(skin_.GetMessages(0), "Internal error\n");
}

// Ends belong to their begins, whatever stands between them.
TEST_F(SkinParser, EndsOnlyWhatWasDispatched) {
    // ROW is undefined while it is still open. Its end must arrive all the same, or the handlers
    // would be left with an element that never closes.
    EXPECT_EQ(Read("<ROW><UNDEFINE><ROW/></UNDEFINE><DEFINE><A base_type='TEXT'/></DEFINE></ROW>"),
              "<ROW></ROW>");
    // An included file may not bring a root of its own. This is an error, but the elements around
    // and inside of it stay paired.
    Include("skin2.xml", "<SKIN><TEXT/></SKIN>");
    EXPECT_EQ(Read("<ROW><INCLUDE file='skin2.xml'/></ROW>"), "failed: <ROW><TEXT></TEXT></ROW>");
    // The same for a defined element: A began as ROW, so its end has to go to ROW even though the
    // definition is gone by then.
    EXPECT_EQ(Read("<DEFINE><A base_type='ROW'/></DEFINE><A><UNDEFINE><A/></UNDEFINE></A><TEXT/>"),
              "<ROW base_type=ROW></ROW><TEXT></TEXT>");
}

TEST_F(SkinParser, IncludesFiles) {
    // The parser gives paths with the separators of the platform, so the expected ones are
    // converted as well.
    const auto path = [&](const char* name) { return (temporary_.path / name).make_preferred().string(); };
    // The inner path is looked up from the folder of the skin, not from sub, where this file lies:
    // parts is a neighbour of sub. Only $_FILE_$ and $_DIR_$ follow the file being read, and they
    // go back to the outer file after the include.
    Include("sub/y.xml", "<ROW f='$_FILE_$' d='$_DIR_$'><INCLUDE file='parts/x.xml'/></ROW>");
    Include("parts/x.xml", "<TEXT/>");
    EXPECT_EQ(Read("<INCLUDE file='sub/y.xml'/><ROW d='$_DIR_$'/>"),
              "<ROW d=" + path("sub/") + " f=" + path("sub/y.xml") +
                  "><TEXT></TEXT></ROW><ROW d=" + path("") + "></ROW>");
    EXPECT_EQ(Read("<INCLUDE file='missing'/><TEXT/>"), "failed: <TEXT></TEXT>");
    EXPECT_EQ(skin_.GetMessages(0), path("missing") + ": file does not exist\n");
    // The second INCLUDE_ONCE is passed over because the file was read already. A plain INCLUDE
    // reads it regardless.
    EXPECT_EQ(Read("<INCLUDE_ONCE file='parts/x.xml'/><INCLUDE_ONCE file='parts/x.xml'/><ROW/>"
                   "<INCLUDE file='parts/x.xml'/>"),
              "<TEXT></TEXT><ROW></ROW><TEXT></TEXT>");
    EXPECT_EQ(Read("<REPEAT count='2'><INCLUDE file='parts/x.xml'/></REPEAT>"), "<TEXT></TEXT><TEXT></TEXT>");

    // After a broken include the lines are those of the file around it.
    Include("broken.xml", "<ROW>\n<RECORD><TEXT></ROW>");
    EXPECT_EQ(Read("\n<INCLUDE file='broken.xml'/><REPEAT count='('/><TEXT/>"),
              "failed: <ROW><RECORD><TEXT></TEXT><TEXT></TEXT></RECORD></ROW><TEXT></TEXT>");
    EXPECT_THAT(skin_.GetMessages(0), testing::MatchesRegex("Fatal error line 2: .* \\(broken.xml\\)\n"
                                                            "Line 2:'\\(' is an invalid formula.\n"));
}

// As items of a collection do that come long after the skin was read.
TEST_F(SkinParser, IncludesFilesOutsideAParse) {
    // There is no root around elements that arrive one by one, so none may be demanded.
    skin_.parser.SetRootElementName("");
    Serialization::CMemDataObject state;
    // Both values are needed for the state to be accepted. They tell the parser where it is, which
    // it would otherwise learn from Parse.
    state.WriteString("rootFilePath", (temporary_.path / "").string().c_str());
    state.WriteString("currentFile", file_.c_str());
    ASSERT_TRUE(skin_.parser.GetPublicState().DeSerialize(state));
    Include("part.xml", "<ROW><TEXT/></ROW>");
    Include("broken.xml", "<ROW><TEXT>");
    // The broken file comes first. If its open elements were not closed, the second include would
    // end up inside of them; instead both leave the same trace.
    for (const char* const name : {"broken.xml", "part.xml"}) {
        Containers::CNamedAttributes attributes;
        attributes.SetValue("file", (temporary_.path / name).string().c_str());
        // The calls are made by hand here, as an XML reader would make them for an INCLUDE
        // element.
        skin_.parser.StartElement("INCLUDE", attributes);
        skin_.parser.EndElement("INCLUDE");
    }
    EXPECT_EQ(skin_.trace, "<ROW><TEXT></TEXT></ROW><ROW><TEXT></TEXT></ROW>");
}

TEST_F(SkinParser, KnowsTheSystemForOneParse) {
    // A variable set from outside holds for the next parse only. The second Read finds it gone and
    // leaves its name in the text.
    skin_.parser.SetVariable("mine", "1");
    EXPECT_EQ(Read("<ROW a='$mine$' b='$_PROCESSOR_ARCHITECTURE_$'/>"), "<ROW a=1 b=x64></ROW>");
    EXPECT_EQ(Read("<ROW a='$mine$'/>"), "<ROW a=$mine$></ROW>");
    EXPECT_THAT(Read("<ROW a='$_SYSTEM_TYPE_$'/>"),
                testing::AnyOf("<ROW a=Mac></ROW>", "<ROW a=Windows></ROW>"));
    // The root folder is forgotten as well once a parse has ended.
    EXPECT_STREQ(skin_.parser.GetRootFolder(), "");
}

TEST_F(SkinParser, ReadsNumbersInEveryLocale) {
    // With a comma as the decimal sign, the usual C functions would stop reading 0.5 at the point
    // and would write the result as 1,5.
    const CommaLocale comma;
    EXPECT_EQ(Read("<VARIABLE id='a' formula='0.5*3'/><ROW a='$a$'/>"), "<ROW a=1.5></ROW>");
}

// Files that would otherwise exhaust the stack, the memory or the user's patience.
TEST_F(SkinParser, StopsWhatHasNoEnd) {
    // There are 20000 elements inside each other, and a chain of 2000 templates that each use the
    // next. The names in the chain all differ, so counting how often one template contains itself
    // does not catch it; the depth of all of them together has to be limited.
    std::string deep, deepEnd, chain;
    for (int i = 0; i < 20000; ++i) {
        deep += "<ROW>";
        deepEnd += "</ROW>";
    }
    for (int i = 0; i < 2000; ++i)
        chain += "<TEMPLATE id='T" + std::to_string(i) + "'><T" + std::to_string(i + 1) + "/></TEMPLATE>";
    // Including itself twice doubles the work at each level, so a limit on depth alone could still
    // leave a vast number of files to read.
    Include("cycle.xml", "<ROW><INCLUDE file='cycle.xml'/><INCLUDE file='cycle.xml'/></ROW>");
    // A template that uses itself once runs into the limit on its depth; one that uses itself
    // twice grows like 2, 4, 8 and is stopped by the size. The two repeats have no content at all,
    // yet 2000000000 times 2000000000 empty rounds would never end, so rounds have to count as
    // well.
    const struct {
        std::string content;
        const char* message;
    } cases[] = {
        {"<TEMPLATE id='T'><T/></TEMPLATE><T/>",
         "Recursion detected: 'T has been recursively instantiated more than 128 times."},
        {"<TEMPLATE id='T'><TEMPLATE_INNER_CONTENT/><T/></TEMPLATE><T/>",
         "Recursion detected: 'T has been recursively instantiated more than 128 times."},
        {"<TEMPLATE id='T'><T/><T/></TEMPLATE><T/>", "T: the skin grows too large"},
        {chain + "<T0/>", "too many templates and repeats inside each other"},
        {"<INCLUDE file='cycle.xml'/>", "cycle.xml: too many files included inside each other"},
        {deep + deepEnd, "ROW: too many elements inside each other"},
        {"<REPEAT count='1'>" + deep + deepEnd + "</REPEAT>", "ROW: too many elements inside each other"},
        {"<REPEAT count='2000000000'><REPEAT count='2000000000'/></REPEAT>", "the skin grows too large"},
    };
    for (const auto& [content, message] : cases) {
        EXPECT_FALSE(ParseText(content)) << message;
        // Some limits are logged as type 0 and others may be type 1, so both are searched.
        EXPECT_THAT(skin_.GetMessages(0) + skin_.GetMessages(1), HasSubstr(message));
        // The same parser must be usable again, with all its counters and open elements reset.
        EXPECT_EQ(Read("<ROW/>"), "<ROW></ROW>") << "after: " << message;
    }
    // A text that refers to itself stops growing.
    EXPECT_TRUE(ParseText("<VARIABLE id='a' value='12345678'/><REPEAT count='1000'><VARIABLE id='a' "
                          "value='$a$$a$' override='true'/></REPEAT><ROW a='$a$'/>"));
    // Doubling 8 characters a thousand times is beyond any memory. The parse succeeds
    // nevertheless, with the trace held below 2 << 20 = 2097152 characters.
    EXPECT_LT(skin_.trace.size(), 2u << 20);
}

TEST_F(SkinParser, EntitiesStayInBounds) {
    // Each entity holds the one before four times. From 10 characters, e1 makes 40, and e19 would
    // make 10 * 4^19 = 2748779069440, all from a file of modest size.
    std::string entities = "<!DOCTYPE SKIN [<!ENTITY e0 '0123456789'>";
    for (int i = 1; i < 20; ++i) {
        const std::string inner = "&e" + std::to_string(i - 1) + ";";
        entities += "<!ENTITY e" + std::to_string(i) + " '" + inner + inner + inner + inner + "'>";
    }
    // Defining the entities is harmless and using a small one is allowed. Only the use of the last
    // one below has to fail.
    TemporaryFolder::Write(file_, entities + "]><SKIN><ROW a='&e1;'/></SKIN>");
    EXPECT_TRUE(skin_.Parse(file_)) << skin_.GetMessages(0);
    TemporaryFolder::Write(file_, entities + "]><SKIN><ROW a='&e19;'/></SKIN>");
    EXPECT_FALSE(skin_.Parse(file_));

    // Nothing is read from elsewhere.
    Include("names.txt", "<ROW/>");
    TemporaryFolder::Write(file_, "<!DOCTYPE SKIN SYSTEM 'http://localhost:1/names.dtd' [<!ENTITY n SYSTEM "
                                  "'names.txt'>]><SKIN>&n;<TEXT/></SKIN>");
    EXPECT_TRUE(skin_.Parse(file_)) << skin_.GetMessages(0);
    EXPECT_EQ(skin_.trace, "<SKIN><TEXT></TEXT></SKIN>");
}

TEST_F(SkinParser, FindsFilesThatAttributesName) {
    // The files are empty, as only their existence matters here.
    for (const char* name : {"knob.png", "knob_hover.png", "knob_mask.png", "other.png"})
        Include(name, "");
    Serialization::CMemDataObject state;
    ASSERT_TRUE(state.WriteString("rootFilePath", (temporary_.path.string() + "/").c_str()));
    // The state lacks currentFile and is refused. An empty text is enough to make it complete.
    EXPECT_FALSE(skin_.parser.GetPublicState().DeSerialize(state));
    ASSERT_TRUE(state.WriteString("currentFile", ""));
    EXPECT_TRUE(skin_.parser.GetPublicState().DeSerialize(state));

    Containers::CNamedAttributes attributes;
    attributes.SetValue("image", "knob.png");
    attributes.SetValue("image_down", "missing.png");
    // The paths come as arrays that the caller has to free, and the unique_ptr takes them over.
    // Null, meaning that no file was found, becomes "none".
    const auto name = [&](char* path) {
        const std::unique_ptr<char[]> owned(path);
        return path ? std::filesystem::path(path).filename().string() : "none";
    };
    using Parts = std::vector<const char*>;
    auto& parser = skin_.parser;
    // There is no attribute image_hover, so the name is made from image and "_over".
    // GetFileAttribute does not ask whether that file exists: knob_over.png was never written. In
    // the next line image_down is given and is taken as it stands.
    EXPECT_EQ(name(parser.GetFileAttribute(attributes, "image", "_hover", "_over")), "knob_over.png");
    EXPECT_EQ(name(parser.GetFileAttribute(attributes, "image", "_down", "_over")), "missing.png");
    EXPECT_EQ(name(parser.GetFileAttribute(attributes, "icon", nullptr, "_over")), "none");
    // FindFileAttribute does look at the files: knob_hover.png exists and is chosen, while in the
    // next line knob_pushed.png does not and knob.png is used instead. An attribute that is given,
    // such as image_down, still wins even if its file is missing.
    EXPECT_EQ(name(parser.FindFileAttribute(attributes, Parts{"image", "_hover"})), "knob_hover.png");
    EXPECT_EQ(name(parser.FindFileAttribute(attributes, Parts{"image", "_pushed"})), "knob.png");
    EXPECT_EQ(name(parser.FindFileAttribute(attributes, Parts{"image", "_down"})), "missing.png");
    // The second list holds endings of which the first with an existing file is taken. There is no
    // way back to knob.png: if none fits, the result is null.
    EXPECT_EQ(name(parser.FindFileAttribute(attributes, Parts{"image"}, Parts{"_mouse", "_mask"})),
              "knob_mask.png");
    EXPECT_EQ(name(parser.FindFileAttribute(attributes, Parts{"image"}, Parts{"_mouse"})), "none");

    // The answers of the file system are kept.
    const std::string late = (temporary_.path / "late.png").string();
    EXPECT_FALSE(parser.FileExists(late.c_str()));
    TemporaryFolder::Write(late, "");
    // The file is there now, but the first answer still holds until the cache is cleared. Code
    // that writes files while a parser is in use has to clear it.
    EXPECT_FALSE(parser.FileExists(late.c_str()));
    parser.ClearFileCache();
    EXPECT_TRUE(parser.FileExists(late.c_str()));
}

TEST_F(SkinParser, RecordsOneContentAtATime) {
    // Set to something other than null, so the check below proves that ending a recording that
    // never began really writes to it.
    void* owner = this;
    EXPECT_EQ(skin_.parser.EndContentRecording(&owner), nullptr);
    EXPECT_EQ(owner, nullptr);
    skin_.parser.BeginContentRecording(this);
    // A second begin does not take over: the recording still belongs to the first owner, as the
    // end shows. What is returned belongs to the caller and has to be deleted.
    skin_.parser.BeginContentRecording(&skin_);
    delete skin_.parser.EndContentRecording(&owner);
    EXPECT_EQ(owner, this);
}

// Inputs of the fuzzer that are worth keeping.
TEST_F(SkinParser, SurvivesWhatTheFuzzerFound) {
    // Without the count, an empty folder would let the test pass without having checked a single
    // input.
    int count = 0;
    // The folder is found next to this source file, so the sources must be present where the test
    // runs.
    for (const auto& file :
         std::filesystem::directory_iterator(std::filesystem::path(__FILE__).parent_path() / "corpus")) {
        // Null means that all is well; otherwise the text says what went wrong. The message is put
        // together only on failure, so a null is not printed.
        const char* const fault = CheckSkin(temporary_.path.string(), TemporaryFolder::Read(file.path()));
        EXPECT_EQ(fault, nullptr) << file.path() << ": " << fault;
        ++count;
    }
    EXPECT_GT(count, 0);
}

// Plug-ins of one host read their skins at the same time.
TEST(SkinParserThreads, ReadAtOnce) {
    const TemporaryFolder temporary;
    const std::string file = (temporary.path / "skin.xml").string();
    TemporaryFolder::Write(file, "<SKIN><REPEAT count='3'><TEXT/></REPEAT></SKIN>");
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            // Each round makes a parser of its own and shares just the file with the other
            // threads. A fault here would therefore point to something that all parsers have in
            // common, such as static data.
            for (int round = 0; round < 25; ++round) {
                CSkinTrace skin;
                EXPECT_TRUE(skin.Parse(file));
                EXPECT_EQ(skin.trace, "<SKIN><TEXT></TEXT><TEXT></TEXT><TEXT></TEXT></SKIN>");
            }
        });
    // All threads must be joined before they are destroyed, or the program would be terminated.
    // They also use the local file name and the temporary folder, which have to outlive them.
    for (auto& thread : threads)
        thread.join();
}

} // namespace
} // namespace Brisk::AppEngine
