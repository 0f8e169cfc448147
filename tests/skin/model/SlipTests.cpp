/*
 * Each test builds a small skin model from a piece of XML, compares the log with the faults it
 * expects, and mostly goes on using the model afterwards. Build replaces the model, empties the
 * log and parses a model.xml in a temporary folder; GetFaults then reads that log and Find looks
 * objects up in that model. Use changes parameters and texts and runs timers and queued calls by
 * hand, so a ring that was left in place shows as a test that hangs or crashes. Build has to come
 * first in a test, since the other helpers work on what it leaves behind.
 */
#include "math/Constant.h"
#include "skin/parser/SkinLoad.h"
#include "tests/skin/model/ModelBuilder.h"

#include <gmock/gmock.h>

// What the author of a skin gets wrong: each slip has a message that says where it is, and none of them hangs
// or ends the program.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using testing::HasSubstr;

class Slips : public testing::Test {
protected:
    // Without the model of the one before.
    bool Build(const std::string& content) {
        // The old model goes before the log is emptied, so nothing it may write on its way out is
        // counted against the new one. The new model gets pointers to the timers, the invoker and
        // the log, which stay the same for the whole test.
        model = nullptr;
        log.Clear();
        model = std::make_unique<CSkinModel>(&timers, &invoker, &log);
        TemporaryFolder::Write(folder.path / "model.xml", "<MODEL>\n" + content + "</MODEL>");
        CSkinParser parser(&log);
        return CSkinModelFactory(&log, &parser, model.get()).Parse(file.c_str(), false);
    }
    // Collects the messages of types 0 and 1, which are errors and warnings, and leaves out plain
    // information. Each message ends with a line break, so an empty result means that nothing was
    // wrong. The log is emptied by Build only, so faults that come up later in the same test are
    // added to the earlier ones.
    std::string GetFaults() const {
        std::string text;
        for (const auto& entry : log.GetEntries())
            if (entry.type < 2) text.append(entry.message.GetString()).append("\n");
        return text;
    }
    // Gives null when no object of that id offers the interface I. Use relies on this to ask each
    // object what it can do.
    template <class I>
    I* Find(const char* id) {
        return ISkinDynamicObjectsDictionary::GetTypedObject<I>(model->GetAllObjects(), id, false);
    }
    // Changes everything that can be changed, and looks at the rest.
    void Use() {
        // The ids are copied first, because setting a value can change the count of a collection
        // and with it the set of objects being walked. An id whose object has gone by then is
        // simply not found and is passed over; items that appear later are not visited.
        std::vector<std::string> ids;
        Runtime::ForEachObject(model->GetAllObjects(),
                               [&](const char* id, Runtime::IDynamicObject&) { ids.emplace_back(id); });
        // The values alternate, 0 and "b" in even rounds, 1 and "a" in odd ones, so that the
        // objects see real changes again and again and not only the first time.
        for (int round = 0; round < 20; ++round) {
            for (const std::string& id : ids) {
                // Reading is part of the test too: functions that call each other in a ring could
                // recurse without end as soon as they are evaluated.
                if (const auto* const param = Find<IConstCaptureParam>(id.c_str())) param->GetValue();
                if (const auto* const curve = Find<IConstCaptureCurve>(id.c_str()))
                    curve->GetValue().Evaluate(0.5);
                if (auto* const param = Find<ICaptureParam>(id.c_str())) param->SetValue(round % 2);
                if (auto* const text = Find<ICaptureString>(id.c_str()))
                    text->SetValue(round % 2 ? "a" : "b");
            }
            // Whatever the changes put off until later runs here, once per round. Its effects are
            // then in place before the next round sets new values.
            timers.Tick();
            invoker.RunAll();
        }
    }

    // The order of the members matters: file is made from folder and so must follow it. The model
    // comes last and is therefore destroyed first, while the timers, the invoker and the log it
    // points to still exist.
    const TemporaryFolder folder;
    const std::string file = (folder.path / "model.xml").string();
    System::CManualTimers timers;
    System::CManualInvoker invoker;
    CSkinMessageLog log;
    std::unique_ptr<CSkinModel> model;
};

// One piece of XML and the text expected in the log for it. Whether this is the whole log or a
// part of it depends on the test.
struct CSlip {
    const char* content;
    const char* message;
};

// The skin loads, but for what cannot be.
TEST_F(Slips, ValuesDoNotFeedThemselves) {
    const std::string start = "These take their values from themselves: ";
    const CSlip cases[] = {
        {"<FORMULA_CURVE id='a' formula='a(x)+a(x)+g'/>", "a, a"},
        {"<FORMULA_CURVE id='a' formula='b(x)+g'/>\n<FORMULA_CURVE id='b' formula='a(x)+g'/>",
         "b, a, b. Connection left out. (model.xml, line 3: FORMULA_CURVE formula)"},
        {"<FORMULA_PARAM id='a' formula='b+g'/><FORMULA_PARAM id='b' formula='a+1'/>", "b, a, b"},
        {"<FORMULA_SURFACE id='a' formula='b(x,y)'/><FORMULA_SURFACE id='b' formula='a(x,y)*2'/>", "b, a, b"},
        {"<CURVE id='c'/><CURVE_VALUE_PARAM id='a' curve_id='c' x_param_id='a'/>",
         "a, a. Connection left out. (model.xml, line 2: CURVE_VALUE_PARAM x_param_id)"},
        {"<CURVE id='c'/><CURVE_VALUE_PARAM id='a' curve_id='c' x_param_id='b'/>"
         "<CURVE_VALUE_PARAM id='b' curve_id='c' x_param_id='a'/><PARAM_LINK from='a' to='g'/>",
         "b, a, b"},
        {"<FORMULA_SURFACE id='s' formula='x+y'/><SURFACE_VALUE_PARAM id='a' surface_id='s' x_param_id='g' "
         "y_param_id='a'/>",
         "a, a"},
        {"<FORMULA_CURVE id='f' formula='v*x'/><CURVE_VALUE_PARAM id='v' curve_id='f' x_param_id='g'/>",
         "v, f, v"},
        // Functions and texts that would grow on their way round.
        {"<CURVE id='c'/><FORMULA_CURVE id='f' formula='c(x)+g'/><CURVE_LINK from='f' to='c'/>", "c, f, c"},
        {"<CURVE id='c'/><CURVE id='d'/><CURVE id='e'/><CURVE_MULTI_LINK from='c;d' to='e'/>"
         "<CURVE_LINK from='e' to='c'/>",
         "c, e, c"},
        {"<STRING id='a'/><STRING id='b'/><STRING id='c'/><STRING_MULTI_LINK from='a;b' to='c'/>"
         "<STRING_MULTI_LINK from='c;b' to='a'/>",
         "a, c, a"},
        {"<FORMULA_CURVE id='f' formula='s(0,x)+g'/><SURFACE_FROM_CURVE_OVER_TIME id='s' curve_id='f'/>",
         "s, f, s"},
        {"<STRING id='s'/><PARAM_TO_STRING_LINK from='g' to='s' content='{unit}{value}'/>"
         "<STRING_MULTI_LINK from='s;s' to='g.unit'/>",
         "g.unit, s, g.unit"},
        // Across the items of a collection.
        {"<CURVE id='a'/><CURVE_LINK from='list[1].c' to='a'/>"
         "<COLLECTION id='list' count='2'><FORMULA_CURVE id='$item_id$.c' formula='a(x)*2'/></COLLECTION>",
         "a, list[1].c, a"},
    };
    for (const auto& [content, ring] : cases) {
        // Build succeeds although a fault is logged, since only the offending connection is
        // dropped. The parameter g is put on the same line as the content, so the line numbers in
        // the messages stay as they are.
        EXPECT_TRUE(Build("<PARAM id='g'/>" + std::string(content))) << content << "\n" << GetFaults();
        EXPECT_THAT(GetFaults(), HasSubstr(start + ring)) << content;
        // With the connection left out the rest must be usable, so the same model is now changed
        // and read.
        Use();
    }
}

TEST_F(Slips, LinksDoNotTurnThemselves) {
    // A link has a parameter that reverses its direction, and here the link itself would write to
    // it. The connection is tried with the switch at either end, because it works both ways. The
    // loop variable is a std::string, as two literals could not be joined with a plus sign.
    for (const std::string link : {"<PARAM_LINK id='l' from='g' to='l.reverse'/>",
                                   "<PARAM_MULTI_LINK id='l' from='g' to='l.reverse'/>",
                                   "<PARAM_CONNECTION id='l' id1='g' id2='l.reverse'/>",
                                   "<PARAM_CONNECTION id='l' id1='l.reverse' id2='g'/>"}) {
        EXPECT_TRUE(Build("<PARAM id='g'/>" + link)) << GetFaults();
        EXPECT_THAT(GetFaults(), HasSubstr("l.reverse: 'l' cannot set its own switch.")) << link;
        Use();
    }
    // In pairs they may.
    EXPECT_TRUE(Build("<PARAM id='g'/><PARAM_LINK id='l' from='g' to='m.reverse'/>"
                      "<PARAM_LINK id='m' from='g' to='l.reverse'/>"));
    // Each link now turns the other one, which is allowed, so not even a warning may appear.
    EXPECT_EQ(GetFaults(), "");
    Use();
}

TEST_F(Slips, RingsThatSettleAreNone) {
    // These go round as well, but must be accepted in silence. In the first, a sets g and g sets a
    // to the value it already has, so nothing is left to do. Compare the text with content
    // '{unit}' to the one with '{unit}{value}' in ValuesDoNotFeedThemselves: that one adds to the
    // text on each round, this one hands back what came in. Someone who tightens the search for
    // rings will see here which harmless skins it would break.
    for (const std::string content :
         {"<PARAM id='a'/><PARAM_LINK from='a' to='g'/><PARAM_LINK from='g' to='a'/>",
          "<CURVE id='c'/><CURVE id='d'/><CURVE_LINK from='c' to='d'/><CURVE_LINK from='d' to='c'/>",
          "<CURVE id='c'/><CURVE id='d'/><CURVE_MULTI_LINK from='c;d' to='c;d'/>",
          "<STRING id='c'/><STRING id='d'/><STRING_MULTI_LINK from='c;d' to='c;d'/>",
          "<STRING id='a'/><STRING id='b'/><STRING id='c'/><STRING_MULTI_LINK from='a;c' to='c'/>"
          "<STRING_MULTI_LINK from='b;c' to='c'/>",
          "<CURVE id='c'/><CURVE_FROM_PARAM_OVER_TIME id='h' param_id='g'/>"
          "<CURVE_MULTI_LINK from='c;c;h' to='c'/>",
          "<FORMULA_PARAM id='f' formula='a+1'/><PARAM id='a'/><PARAM_LINK from='f' to='a'/>",
          "<STRING id='s'/><PARAM_TO_STRING_LINK from='g' to='s' content='{unit}'/>"
          "<STRING_LINK from='s' to='g.unit'/>",
          "<PARAM_ANIMATOR id='a' param_id='b'/><PARAM_ANIMATOR id='b' param_id='a'/>",
          "<CURVE_FROM_PARAM_OVER_TIME id='h' param_id='v'/>"
          "<CURVE_VALUE_PARAM id='v' curve_id='h' x_param_id='g'/>",
          // An item that comes again is not in its own way.
          "<COLLECTION id='list' count='2'><FORMULA_CURVE id='$item_id$.c' formula='g*x'/>"
          "<CURVE id='$item_id$.d'/><CURVE_LINK from='$item_id$.c' to='$item_id$.d'/></COLLECTION>"}) {
        EXPECT_TRUE(Build("<PARAM id='g'/>" + content)) << GetFaults();
        EXPECT_EQ(GetFaults(), "") << content;
        Use();
    }
}

// Switched on, it would be one.
TEST_F(Slips, LinksThatAreOffAreNoPartOfARing) {
    // The curve f reads c, and l would write f back into c, so l closes a ring once it is on. The
    // link m also starts at f but leads to d, which nothing reads, so it may be switched on
    // freely.
    EXPECT_TRUE(Build("<PARAM id='g'/><CURVE id='c'/><FORMULA_CURVE id='f' formula='c(x)+g'/>"
                      "<CURVE_LINK id='l' from='f' to='c' enabled='false'/>"
                      "<CURVE id='d'/><CURVE_LINK id='m' from='f' to='d' enabled='false'/>"
                      "<PARAM_LINK from='l.enabled' to='g'/><PARAM_LINK from='m.enabled' to='g'/>"));
    EXPECT_EQ(GetFaults(), "");
    Find<ICaptureParam>("m.enabled")->SetValue(1);
    EXPECT_EQ(GetFaults(), "");
    // Switching on is checked just as loading is. The link turns itself off again, so the
    // parameter that was set to 1 reads 0 afterwards. The message names no file or line, unlike
    // those given while a skin is parsed.
    Find<ICaptureParam>("l.enabled")->SetValue(1);
    EXPECT_EQ(GetFaults(), "These take their values from themselves: c, f, c. Link switched off.\n");
    EXPECT_EQ(Find<ICaptureParam>("l.enabled")->GetValue(), 0);
    EXPECT_EQ(Find<ICaptureParam>("m.enabled")->GetValue(), 1);
    Use();
}

// Each of them can be reached from all others.
TEST_F(Slips, ManyRowsMayFollowTheSameTexts) {
    // Every row is linked with t in both directions, so through t each text leads to all others. A
    // search that followed every path through 500 such rows would not end in any useful time; one
    // that visits each object once does. The loop varies the order of the two links and adds v as
    // a second hub.
    for (const std::string links :
         {"<STRING_LINK from='t' to='$item_id$.s'/><STRING_LINK from='$item_id$.s' to='t'/>",
          "<STRING_LINK from='$item_id$.s' to='t'/><STRING_LINK from='t' to='$item_id$.s'/>",
          "<STRING_LINK from='t' to='$item_id$.s'/><STRING_LINK from='$item_id$.s' to='t'/>"
          "<STRING_LINK from='v' to='$item_id$.s'/><STRING_LINK from='$item_id$.s' to='v'/>"}) {
        // The link from u;u joins texts and leads into this mesh, but nothing writes to u. It is
        // therefore not part of a ring and must not be reported.
        EXPECT_TRUE(Build("<STRING id='t'/><STRING id='u'/><STRING id='v'/>"
                          "<STRING_MULTI_LINK from='u;u' to='t'/>"
                          "<COLLECTION id='list' count='500'><STRING id='$item_id$.s'/>" +
                          links + "</COLLECTION>"));
        EXPECT_EQ(GetFaults(), "");
        // The text goes from the last row to t and from there to the first row, which shows that
        // the links were really kept.
        Find<ICaptureString>("list[499].s")->SetValue("a");
        EXPECT_STREQ(Find<IConstCaptureString>("list[0].s")->GetValue(), "a");
    }
}

// Each sets off all others, which do so again: one change would take hours.
TEST_F(Slips, ManyLinksThatNeverAgreeAreStopped) {
    // The high maximum leaves g room to count upwards. With a low one the links would soon agree
    // on the limit and come to rest.
    std::string content = "<PARAM id='g' max='1000000'/>";
    // Each of the 18 formulas yields g+1 and has two links that write it back to g. That makes 36
    // links, and every change of g gives all of them something new to write.
    for (int i = 0; i < 18; ++i) {
        const std::string id = "f" + std::to_string(i);
        content += "<FORMULA_PARAM id='" + id + "' formula='g+1'/>";
        content += "<PARAM_LINK from='" + id + "' to='g'/><PARAM_MULTI_LINK from='" + id + "' to='g'/>";
    }
    EXPECT_TRUE(Build(content));
    for (const double value : {1, 100}) {
        Find<ICaptureParam>("g")->SetValue(value);
        // Where g ends up depends on when the links are stopped, so the test only asks that it has
        // moved beyond the value that was set.
        EXPECT_GT(Find<ICaptureParam>("g")->GetValue(), value) << "they act again at each change";
        EXPECT_THAT(GetFaults(), HasSubstr("Links set each other off again and again."));
    }
}

// Otherwise each undo would make them twice as long.
TEST_F(Slips, ResultsOfLinksDoNotGrowWithEachState) {
    // All four objects are persistent, so their values go into the state that is handed from round
    // to round. Both links write the joined result back to their own sources.
    const std::string ring =
        "<STRING id='a' persistent='true'/><STRING id='b' persistent='true'/>"
        "<CURVE id='c' persistent='true'/><CURVE id='d' persistent='true'/>"
        "<STRING_MULTI_LINK from='a;b' to='a;b'/><CURVE_MULTI_LINK from='c;d' to='c;d'/>";
    const auto state = std::make_shared<CModelState>();
    // Rounds 0, 3 and 6 start with a new model, the others keep the one they have. Only round 0
    // sets values; after that each round loads the state and saves it again. The texts "x" and "y"
    // give "xy", and the curves 1 and 2 give 3. If the links ran anew on loaded results, the next
    // round would have "xyxy" and 6, and so on, doubling each time.
    for (int i = 0; i < 9; ++i) {
        // Every third time in another session.
        if (i % 3 == 0 && !Build(ring)) FAIL() << GetFaults();
        if (i == 0) {
            Find<ICaptureString>("a")->SetValue("x");
            Find<ICaptureString>("b")->SetValue("y");
            Find<ICaptureCurve>("c")->SetValue(Math::CConstantFunction(1));
            Find<ICaptureCurve>("d")->SetValue(Math::CConstantFunction(2));
        } else {
            model->SetState(state, false);
        }
        if (i > 0) {
            EXPECT_STREQ(Find<ICaptureString>("a")->GetValue(), "xy");
            EXPECT_EQ(Find<ICaptureCurve>("d")->GetValue().Evaluate(0.5), 3);
        }
        model->GetState(*state);
    }
}

TEST_F(Slips, CollectionsComeToRest) {
    const std::string params = "<PARAM id='one' default='1' max='9'/><PARAM id='two' default='2' max='9'/>";
    // The text is placed right behind the opening bracket of the element, so the second entry
    // brings its attribute along with the tag name.
    for (const std::string link : {"PARAM_LINK", "PARAM_ANIMATED_LINK duration_ms='0'"}) {
        // Each item carries two links that disagree: one sets the count to 1, the other to 2. A
        // new count makes new items with new links, and these begin the quarrel again.
        EXPECT_TRUE(Build(params +
                          "<COLLECTION id='a' count='1'/><FOREACH collection_id='a'><PARAM_LINK "
                          "from='one' to='a.count'/><" +
                          link + " from='two' to='a.count'/></FOREACH>"));
        Use();
        // The comparison is with the whole log, so the message must appear once, however often Use
        // changes the counts afterwards.
        EXPECT_EQ(GetFaults(), "a: the content of the collection changes its count again and again.\n")
            << link;
    }
    // Here the links agree with each other but the target moves: the item asks for one more than
    // there are, so the count goes 1, 2, 3 and on towards 4096. It has to be stopped long before
    // that, below 200.
    EXPECT_TRUE(Build("<COLLECTION id='a' count='1' max_count='4096'><FORMULA_PARAM id='$item_id$.next' "
                      "formula='a.count+1' max='4096'/><PARAM_LINK from='$item_id$.next' to='a.count'/>"
                      "</COLLECTION>"));
    EXPECT_EQ(GetFaults(), "a: the content of the collection changes its count again and again.\n");
    EXPECT_LT(Find<IConstCaptureParam>("a.count")->GetValue(), 200);

    std::string content;
    // Each item of the outer ones begins the inner fight anew.
    for (const std::string id : {"$item_id$.c", "$item_id$.b", "a"}) {
        // The content grows from the inside out: c is wrapped in b, and b in a. The names with
        // $item_id$ mean something only inside an item, so the model is built once, when a has
        // closed the nest.
        content = "<COLLECTION id='" + id + "' count='1'>" + content +
                  "</COLLECTION><FOREACH collection_id='" + id + "'><PARAM_LINK from='one' to='" + id +
                  ".count'/><PARAM_LINK from='two' to='" + id + ".count'/></FOREACH>";
        if (id != "a") continue;
        EXPECT_TRUE(Build(params + content)) << GetFaults();
        EXPECT_THAT(GetFaults(), HasSubstr("changes its count again and again"));
        Use();
    }
}

// The items are read by parsers of their own.
TEST_F(Slips, CollectionsEnd) {
    // The first pass, whose items are called "a[*]", finds no harm.
    const std::string collection = "<COLLECTION id='a' item_name='i' count='1'><INCLUDE file='$i$.xml'/>"
                                   "</COLLECTION>";
    // The item named a[0] includes a[0].xml, which holds the same collection again, whose item
    // includes the same file, and so on. The file for a[*] holds a mere parameter, so the content
    // looks harmless until real items are made.
    for (const char* const name : {"a[].xml", "a[0].xml"})
        TemporaryFolder::Write(folder.path / name, collection);
    TemporaryFolder::Write(folder.path / "a[*].xml", "<PARAM id='x'/>");
    EXPECT_FALSE(Build(collection));
    EXPECT_THAT(GetFaults(), HasSubstr("too many collections inside each other"));

    // Three collections of 4096 items inside each other ask for 4096 * 4096 * 4096 = 68719476736
    // parameters, though no single count is out of the ordinary.
    std::string wide = "<PARAM id='$item_id$.p'/>";
    for (const char* const id : {"$item_id$.c", "$item_id$.b", "a"})
        wide = "<COLLECTION id='" + std::string(id) + "' count='4096'>" + wide + "</COLLECTION>";
    // Not all that a skin may have.
    const CSkinLoad load(&log, 4 << 20);
    EXPECT_FALSE(Build(wide));
    EXPECT_THAT(GetFaults(), HasSubstr("the skin grows too large"));
}

TEST_F(Slips, MessagesTellThePlace) {
    // The element is spread over three lines to show that the message gives the line of the faulty
    // attribute, here 3, and not the line where the element begins.
    TemporaryFolder::Write(folder.path / "part.xml", "<PARAM_LINK\nfrom='g'\nto='nobody'/>");
    const CSlip cases[] = {
        {"<PARAM_LINK from='g' to='nobody'/>",
         "nobody: Unknown identifier (object does not exist). (model.xml, line 2: PARAM_LINK to)"},
        {"<INCLUDE file='part.xml'/>",
         "nobody: Unknown identifier (object does not exist). (part.xml, line 3: PARAM_LINK to)"},
        {"<TEMPLATE id='T'>\n<PARAM_LINK from='$from$' to='g'/></TEMPLATE>\n<T from='no'/>",
         "no: Unknown identifier (object does not exist). (model.xml, line 3: PARAM_LINK from)"},
        {"<PARAM_LINK to='g'/>",
         "PARAM_LINK: invalid link, missing from attribute. (model.xml, line 2: PARAM_LINK)"},
        {"<PARAM_MULTI_LINK from='g;no' to='g'/>",
         "no: Unknown identifier (object does not exist). (model.xml, line 2: PARAM_MULTI_LINK from)"},
        {"<FORMULA_PARAM id='f' formula='no*2'/>",
         "no: Unknown identifier (object does not exist). (model.xml, line 2: FORMULA_PARAM formula)"},
        {"<CURVE_FROM_PARAM_OVER_TIME id='f'/>", ": Unknown identifier (object does not exist). (model.xml, "
                                                 "line 2: CURVE_FROM_PARAM_OVER_TIME param_id)"},
    };
    for (const auto& [content, message] : cases) {
        EXPECT_FALSE(Build("<PARAM id='g'/>" + std::string(content))) << content;
        // The whole log is compared. One fault is enough to fail the load, and it is followed by
        // the closing message only.
        EXPECT_EQ(GetFaults(), message + std::string("\nFatal error: model parsing failed\n")) << content;
    }
}

// What is skipped has always been.
TEST_F(Slips, WhatNobodyKnowsIsAWarning) {
    // In contrast to an unknown object, an unknown tag or value does not stop the skin from
    // loading. An element with several such values gets one message for each. An empty message
    // stands for content that must pass in silence, such as an empty min.
    const CSlip cases[] = {
        {"<PRAM id='p'/>", "Skipping 'PRAM': unknown tag (model.xml, line 2: PRAM)\n"},
        {"<PARAM id='p' persistent='True'/>",
         "PARAM: 'True' is an unknown value of persistent, ignored (model.xml, line 2: PARAM)\n"},
        {"<PARAM id='p' exposed='yes' max='ten' type='bolean'/>",
         "PARAM: 'yes' is an unknown value of exposed, ignored (model.xml, line 2: PARAM)\n"
         "PARAM: 'ten' is an unknown value of max, ignored (model.xml, line 2: PARAM)\n"
         "PARAM: 'bolean' is an unknown value of type, ignored (model.xml, line 2: PARAM)\n"},
        {"<PARAM id='p' persistent='false' type='real' min=''/>", ""},
        {"<PARAM_LINK from='g' to='g' mode='normal' response_curve='linear'/>", ""},
        {"<PARAM id='p' value_format='gain'/>",
         "PARAM, 'gain' : Invalid value format. Using default. (model.xml, line 2: PARAM)\n"},
        {"<PARAM id='p' value_format='.0f %%'/>", ""},
    };
    for (const auto& [content, messages] : cases) {
        EXPECT_TRUE(Build("<PARAM id='g'/>" + std::string(content))) << content << "\n" << GetFaults();
        EXPECT_EQ(GetFaults(), messages) << content;
    }
}

} // namespace
} // namespace Brisk::AppEngine
