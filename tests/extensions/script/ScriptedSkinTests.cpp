/*
 * Builds small skins from markup with AngelScript code in them and checks what the code does to
 * the objects of the model. The fixture puts a string called result in front of each skin. Scripts
 * write to it, and Run() empties it, executes one action by its id and hands back what the string
 * holds then. Where a change has to come from outside of a script, tests use SetParam() and
 * GetParam() instead. A skin must be built before Run() is called, and a test that builds the same
 * ids again clears the model first.
 */
#include "extensions/script/ASAppScriptEngine.h"
#include "tests/skin/model/ModelBuilder.h"

#include <angelscript.h>
#include <gmock/gmock.h>

#include <functional>

// Skins with scripts, from their elements to what the scripts do.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using testing::HasSubstr;

// With preParse set, an object that nothing in the skin or its scripts names is not built, so a
// test can tell whether a script counts as a user of an object.
class ScriptedSkin : public ModelBuilder {
protected:
    // Builds the content, with a script file if there is one.
    bool Build(const std::string& content, const std::string& script = "", bool preParse = false) {
        // Written even when the script is empty, so that code from an earlier build of the same
        // test does not stay in the folder.
        TemporaryFolder::Write((folder.path / "main.as").string(), script);
        // The SCRIPT element is left out without a script. The string result comes before the
        // content, whose scripts refer to it.
        return ModelBuilder::Build((script.empty() ? "" : "<SCRIPT src='main.as'/>") +
                                       std::string("<STRING id='result'/>") + content,
                                   preParse);
    }
    // An ACTION that runs the code.
    static std::string Action(const std::string& id, std::string code) {
        // The code becomes an XML attribute, where a bare less-than sign is not allowed. The
        // search goes on at the same index, which now holds an ampersand, so it cannot find the
        // same place twice.
        for (size_t i = 0; (i = code.find('<', i)) != std::string::npos;)
            code.replace(i, 1, "&lt;");
        // The attribute stands in double quotes and only less-than signs are escaped, so the code
        // passed in has to use single quotes for its strings.
        return "<ACTION type='script' id='" + id + "' script=\"" + code + "\" exposed='true'/>";
    }
    // Runs it and returns the string "result" afterwards, which was empty.
    std::string Run(const char* id) {
        // Lives until Run() returns, so it spans the reset, the action and the reading of the
        // result.
        const Core::CCallFromOutside call;
        // Both the string and the action must exist here, as neither lookup is tested for null.
        Find<ICaptureString>("result")->SetValue("");
        Find<IConstAction>(id)->Execute();
        // Looked up again, because the action may have cleared the whole model, and the string
        // with it.
        auto* const result = Find<IConstCaptureString>("result");
        return result ? result->GetValue() : "gone";
    }
};

TEST_F(ScriptedSkin, ScriptsWorkOnObjects) {
    // The cases run in this order on one model, so values carry over. In the second, a goes 1, 4,
    // 8, 6, 2. In the third it ends as 2 and gives 3, 1, 4 and 1. In the fourth, 100 is cut to the
    // maximum of 10, and the fifth must bring that 10 back to the default of 5. The handle p shows
    // the 3 that a gets after p was taken, so it refers to the object and not to a copy of the
    // value. The last one expects division by zero to give infinity and not to stop the script.
    const struct {
        const char* code;
        const char* result;
    } cases[] = {
        {"a = 2; result += '' + a;", "2"},
        {"a = 1; a += 3; a *= 2; a -= 2; a /= 3; result += '' + a;", "2"},
        {"a = 1; a++; a++; a--; result += '' + (a + 1) + (a - 1) + (a * 2) + (a / 2);", "3141"},
        {"a = 100; result += '' + a + a.max;", "1010"},
        {"a = a.defaultValue; result += '' + a;", "5"},
        {"text = 'x'; text += 'y'; text = text + 'z'; result = text + '!';", "xyz!"},
        {"text = 'x'; second = text; second += text; text = second + text; result = text;", "xxx"},
        {"result += '' + (group.inner.b + group.b);", "7"},
        {"Brisk::ConstParam@ p = a; Brisk::Object@ o = group; a = 3; result += '' + p;", "3"},
        {"Other(); result += '' + a;", "8"},
        {"other = identity; curve = other; result += '' + curve(0.25);", "0.25"},
        {"a = 1; result += '' + (a / 0 > 1e300);", "true"},
    };
    // The defaults matter: group.inner.b and group.b are never set, and their 4 and 3 make the 7
    // that one case expects. The names group and group.inner have no element of their own and
    // exist only through what lies below them.
    std::string content =
        "<PARAM id='a' max='10' default='5'/><STRING id='text'/><STRING id='second'/>"
        "<PARAM id='group.b' default='3' max='9'/><PARAM id='group.inner.b' default='4' max='9'/>"
        "<CURVE id='curve'/><CURVE id='other'/><FORMULA_CURVE id='identity' formula='x'/>"
        "<EXPOSED_OBJECTS object_ids='result;a;a.max;a.default;text;second;group.b;group.inner.b;curve;other;"
        "identity'/>" +
        Action("Other", "a = 8;");
    // The ids are case0 to case11, in the order of the table.
    for (size_t i = 0; i < std::size(cases); ++i)
        content += Action("case" + std::to_string(i), cases[i].code);
    // With every object that there can be, where most names have others below them, and with those in use.
    for (const bool preParse : {false, true}) {
        // The second round builds the same ids as the first.
        model.Clear();
        ASSERT_TRUE(Build(content, "", preParse)) << GetFaults();
        for (size_t i = 0; i < std::size(cases); ++i)
            EXPECT_EQ(Run(("case" + std::to_string(i)).c_str()), cases[i].result)
                << cases[i].code << preParse;
    }
}

// The pass that finds out what a skin needs looks into its scripts, too.
TEST_F(ScriptedSkin, ScriptsHaveTheObjectsThatTheyName) {
    // Has to be there before the build, since main.as includes it.
    TemporaryFolder::Write((folder.path / "parts/more.as").string(),
                           "void more(const string& text) { result = text + other.max; }");
    // The names are spread on purpose: other appears only in the included file, page0.display only
    // in a trigger, and the item of the collection only by way of an index.
    ASSERT_TRUE(
        Build("<PARAM id='page0.display' max='9'/><PARAM id='own' max='7'/><PARAM id='other' max='8'/>"
              "<PARAM id='nobody' max='9'/><PARAM id='list.count'/>"
              "<COLLECTION id='items' count='2'><PARAM id='$item_id$.value' max='99'/></COLLECTION>"
              "<EXPOSED_OBJECTS object_ids='result;own'/>"
              "<ACTION_TRIGGER event_id='own.value_changed' script='page0.display = this_(own);'/>" +
                  Action("run", "int i = 1; items[i].value = 5; more('' + items[i].value);"),
              "#include 'parts/more.as'\ndouble this_(double x) { return x + own.max; }", true))
        << GetFaults();
    // The item holds 5, and more() appends the maximum of other, which is 8.
    EXPECT_EQ(Run("run"), "58");
    SetParam("own", 1);
    // The trigger runs this_(1), which adds the maximum of own: 1 + 7 = 8.
    EXPECT_EQ(GetParam("page0.display"), 8);
    // No script and no element refers to this one, so the pass must have left it out.
    EXPECT_FALSE(Find<ICaptureParam>("nobody"));
}

TEST_F(ScriptedSkin, ElementsRunTheirScripts) {
    // In the script of an element, this is the element itself.
    ASSERT_TRUE(Build("<PARAM id='a' max='9' on_value_changed_script='this2 = this * 2; if (this == 3) "
                      "result = \"three\";'/>"
                      "<PARAM id='this2' max='99'/><TIMER id='t'/>"
                      "<ACTION_TRIGGER event_id='this2.value_changed' script='result += \"!\"'/>",
                      "double twice(double x) { return 2 * x; }"))
        << GetFaults();
    SetParam("a", 3);
    EXPECT_EQ(GetParam("this2"), 6);
    // The assignment to this2 fires the trigger at once, which appends its mark to the empty
    // result. The script of a then goes on and overwrites it. Had the trigger waited for the end
    // of that script, the mark would follow the word.
    EXPECT_STREQ(Find<IConstCaptureString>("result")->GetValue(), "three");
}

// One name that the language refuses would switch off all scripts of the skin.
TEST_F(ScriptedSkin, LeavesOutWhatScriptsCannotName) {
    std::string content;
    // Built-in functions and types, reserved words, names with characters that an identifier
    // cannot have, and paths with empty or numeric parts.
    for (const char* const id : {"log",     "sin",    "in",         "for",     "my-x",  "string", "print",
                                 "array",   "x.my-y", "x.opAssign", "x[1]y",   "1",     "x.1",    "Brisk",
                                 "_Class1", "x y",    "@z",         "GL_TRUE", "glEnd", "a..b",   ".c"})
        content += std::string("<PARAM id='") + id + "' max='9'/>";
    // Members can only lie so far from the first.
    for (int i = 0; i < 1500; ++i)
        content += "<PARAM id='many.m" + std::to_string(10000 + i) + "' max='1'/>";
    // The refused names must not take their neighbours along: x is still usable although x.my-y
    // and x.opAssign are not, and so is the first of the 1500 members of many.
    ASSERT_TRUE(Build(content + "<COLLECTION id='nothing' count='2'></COLLECTION><PARAM id='x' max='9'/>" +
                      Action("run", "x = 3; many.m10000 = 0.5; print(''); result += '' + x + many.m10000;")))
        << GetFaults();
    // The 3 of x, followed by the 0.5 of the member.
    EXPECT_EQ(Run("run"), "30.5");
    // The last of the 1500 members lies too far from the first, so naming it is an error in the
    // script and fails the build.
    EXPECT_FALSE(Build(Action("other", "many.m11499 = 1;") + Action("fine", "result = 'fine';")));
    EXPECT_THAT(GetFaults(), HasSubstr("'m11499' is not a member"));
}

TEST_F(ScriptedSkin, WithoutItsScriptsASkinStillWorks) {
    const std::string content =
        "<PARAM id='a' max='9' on_value_changed_script='f();'/>" + Action("run", "a = 3;");
    EXPECT_FALSE(Build(content, "void f( {}"));
    // The position is line and column: the brace, where a parameter was expected, is the ninth
    // character.
    EXPECT_THAT(GetFaults(), HasSubstr("main.as(1:9)"));
    // The action is still there and can be executed without harm, but the result stays empty.
    EXPECT_EQ(Run("run"), "");
    SetParam("a", 2);
    EXPECT_EQ(GetParam("a"), 2);

    // One wrong piece of code leaves the others alone.
    model.Clear();
    // Without the script file only the code that calls f() is wrong, and the action must work as
    // before.
    EXPECT_FALSE(Build(content));
    EXPECT_EQ(GetFaults(),
              "Error: No matching symbol 'f' in PARAM 'a'(1:1)\nFatal error: model parsing failed\n");
    Run("run");
    EXPECT_EQ(GetParam("a"), 3);
}

TEST_F(ScriptedSkin, MessagesNameTheElement) {
    // The space in front of f() moves the error to column 2, which shows that columns count from
    // the start of the attribute's code. The trigger has no id, so its message uses the event it
    // listens to.
    EXPECT_FALSE(Build("<PARAM id='a'/>" + Action("run", " f();") +
                       "<ACTION_TRIGGER event_id='a.value_changed' script='g();'/>"));
    EXPECT_EQ(GetFaults(), "Error: No matching symbol 'f' in ACTION 'run'(1:2)\n"
                           "Error: No matching symbol 'g' in ACTION_TRIGGER 'a.value_changed'(1:1)\n"
                           "Fatal error: model parsing failed\n");

    // An object with the name of a function is out of reach, and the others are not.
    model.Clear();
    EXPECT_FALSE(Build("<STRING id='log'/>" + Action("run", "log = 'x';") +
                       Action("fine", "result = 'a' + floor(log(1));")));
    // Inside of scripts log stays the function, so the action that assigns to it fails, while the
    // other one gets floor(log(1)), which is 0.
    EXPECT_THAT(GetFaults(), HasSubstr("'log' means something else in scripts"));
    EXPECT_EQ(Run("fine"), "a0");
}

// Objects come out as list[1].value and list[1].inner[0].deep. The inner collection has an item
// name of its own, so that its placeholder differs from that of the outer one.
constexpr const char* List =
    "<COLLECTION id='list' count='2'><PARAM id='$item_id$.value' max='99'/>"
    "<COLLECTION id='$item_id$.inner' item_name='inner' count='1'><PARAM id='$inner$.deep' "
    "max='99'/></COLLECTION></COLLECTION>";

// An index is checked when the script runs: one that is out of range stops the script at that
// statement, and the letter written just before shows how far it came.
TEST_F(ScriptedSkin, CollectionsGiveTheirItems) {
    ASSERT_TRUE(Build(
        List +
            Action("fill", "for (int i = 0; i < list.count; i++) { list[i].value = 10 + i;"
                           "list[i].inner[0].deep = i; result += '' + list[i].value; }") +
            Action("grow", "list.count = 12; fill(); list[11].inner.count = 3; list[11].inner[2].deep = 5;") +
            Action("beyond", "result = 'a'; list[2].value = 1; result = 'b';") +
            Action("keep", "@kept = list[1].value; kept = 7;") +
            Action("use", "result = 'a'; kept = 8; result = 'b';"),
        "Brisk::Param@ kept;"))
        << GetFaults();
    EXPECT_EQ(Run("fill"), "1011");
    EXPECT_EQ(Run("beyond"), "a");
    Run("keep");
    // The handle kept is a global of the script, so it outlives the action that set it.
    EXPECT_EQ(GetParam("list[1].value"), 7);
    // The new count holds for the very next statement: fill() runs over 12 items and writes 10 to
    // 21.
    EXPECT_EQ(Run("grow"), "101112131415161718192021");
    EXPECT_EQ(GetParam("list[11].inner[2].deep"), 5);
    // Growing leaves the existing items in place, so the handle still refers to list[1].value.
    EXPECT_EQ(Run("use"), "b");
    SetParam("list.count", 1);
    EXPECT_EQ(Run("use"), "a") << "the object is gone";
    // There is a list[1].value again, but it is a new object, and a handle taken from the old one
    // must not move over to it.
    SetParam("list.count", 3);
    EXPECT_EQ(Run("use"), "a") << "that is another one";
    EXPECT_EQ(Run("fill"), "101112");
}

// Items of one collection may give objects to the items of another.
TEST_F(ScriptedSkin, FollowsObjectsThatLeaveAndCome) {
    // The objects called more and inner belong to items of a, but they exist only as long as b has
    // an item to go with them. Setting b.count to 1 removes a[1].more, while a[1] itself stays.
    ASSERT_TRUE(Build(
        std::string("<COLLECTION id='a' count='2'><PARAM id='$item_id$.v' max='9'/></COLLECTION>"
                    "<COLLECTION id='b' count='2'><PARAM id='$item_id$.v' max='9'/></COLLECTION>"
                    "<FOREACH id='f' collection_id='a;b'><PARAM id='$a_item_id$.more' max='9'/>"
                    "<COLLECTION id='$a_item_id$.inner' item_name='inner' count='1'>"
                    "<PARAM id='$inner$.deep' max='9'/></COLLECTION></FOREACH>") +
        Action("use", "result = 'a'; a[1].more = 3; result = 'b'; a[1].inner[0].deep = 4; result = 'c';") +
        Action("grow", "b.count = 2; use();") +
        Action("listen", "a[1].more.value_changed += function() { result = 'changed'; };")))
        << GetFaults();
    EXPECT_EQ(Run("use"), "c");
    // The second round shows that objects can go and come back repeatedly. Both values differ from
    // the 3 that the script leaves behind, so each is a change.
    for (const double value : {5, 6}) {
        SetParam("b.count", 1);
        EXPECT_EQ(Run("use"), "a");
        // The objects come back in the middle of this script, which must find them without being
        // started anew.
        EXPECT_EQ(Run("grow"), "c");
        EXPECT_EQ(GetParam("a[1].more"), 3);
        EXPECT_EQ(GetParam("a[1].inner[0].deep"), 4);
        // Run() has emptied the result, so the word below can only come from the function
        // connected to the new object.
        Run("listen");
        SetParam("a[1].more", value);
        EXPECT_STREQ(Find<IConstCaptureString>("result")->GetValue(), "changed");
    }
}

// What a statement uses may go while it runs.
TEST_F(ScriptedSkin, ItemsMayRemoveThemselves) {
    // The assignment in the script changes the item, the change calls shrink, and shrink removes
    // the item before its value has been read into x.
    ASSERT_TRUE(Build(List + Action("shrink", "list.count = 0;") +
                      Action("run", "double x = (list[1].value = 3); result = 'after';") +
                      "<ACTION_TRIGGER event_id='result.value_changed' script='if (result == \"go\") { "
                      "list[1].value = 1; }'/>"
                      "<ACTION_TRIGGER event_id='list.count.value_changed' script='print(\"\");'/>"))
        << GetFaults();
    // Connected from C++, so the removal happens inside of the script's own assignment.
    System::CCall shrink([&] { SetParam("list.count", 0); });
    Find<ICaptureParam>("list[1].value")->GetValueChangedEvent().Connect(shrink);
    // The script stops at the statement whose object is gone, and never gets to write the word
    // after.
    EXPECT_EQ(Run("run"), "");
    EXPECT_EQ(GetParam("list.count"), 0);
}

TEST_F(ScriptedSkin, EventsRunFunctions) {
    // A function added twice is called twice, and null is accepted without effect.
    ASSERT_TRUE(
        Build("<PARAM id='a' max='9'/>" +
                  Action("add", "a.value_changed += @one; a.value_changed += @two; a.value_changed += @two;"
                                "a.value_changed += null; a.value_changed -= null;") +
                  Action("remove", "a.value_changed -= @two; a.value_changed -= @never;") +
                  Action("set", "a = 5;") +
                  Action("method", "Counter c; a.value_changed += Brisk::CallbackFunc(c.count);") +
                  Action("removeMethod", "Counter c; a.value_changed -= Brisk::CallbackFunc(c.count);"),
              "void one() { result += '1'; } void two() { result += '2'; } void never() {}"
              "class Counter { void count() { result += 'c'; } }"))
        << GetFaults();
    // Each call passes a value that a does not have at that moment, so there is a change each
    // time.
    const auto change = [&](double value) {
        Find<ICaptureString>("result")->SetValue("");
        SetParam("a", value);
        return std::string(Find<IConstCaptureString>("result")->GetValue());
    };
    Run("add");
    EXPECT_EQ(change(1), "122");
    EXPECT_EQ(Run("set"), "122") << "inside of a script";
    // Takes away one of the two connections of two(). The function never() was not connected,
    // which does no harm.
    Run("remove");
    Run("method");
    EXPECT_EQ(change(2), "12c");
    // The Counter in this action is a new one and not the one that was connected, yet the method
    // is removed.
    Run("removeMethod");
    EXPECT_EQ(change(3), "12");
    Run("remove");
    // By now two() is no longer connected, so this call has nothing to remove.
    Run("remove");
    EXPECT_EQ(change(4), "1");
    model.Disconnect();
    EXPECT_EQ(change(5), "");
}

TEST_F(ScriptedSkin, CallbacksMayRemoveCallbacks) {
    ASSERT_TRUE(Build(
        "<PARAM id='a' max='9'/>" +
            Action("add", "a.value_changed += @one; a.value_changed += @two; a.value_changed += @three;"),
        "void one() { result += '1'; a.value_changed -= @one; a.value_changed -= @two; }"
        "void two() { result += '2'; } void three() { result += '3'; }"))
        << GetFaults();
    // On the first change one() removes itself and two() while the event is being sent: two() is
    // skipped and three() still runs, which gives 13. The second change adds only a 3.
    Run("add");
    SetParam("a", 1);
    SetParam("a", 2);
    EXPECT_STREQ(Find<IConstCaptureString>("result")->GetValue(), "133");
}

TEST_F(ScriptedSkin, AScriptMayEndItsSkin) {
    System::CCall disconnect([&] { model.Disconnect(); }), clear([&] { model.Clear(); });
    for (System::CCall* const end : {&disconnect, &clear}) {
        // Added before the build, so that the script can call end() by its name.
        model.AddAction("end", new CAction(end, false), 1);
        ASSERT_TRUE(
            Build("<PARAM id='a' max='9'/>" + Action("run", "a = 1; end(); a = 3; while (true) a = 4;")))
            << GetFaults();
        // The script must stop when end() returns. Otherwise it would set a to 3 and then stay in
        // its endless loop.
        Find<IConstAction>("run")->Execute();
        // After clear there is no a and no action left to look at.
        if (end == &clear) break;
        EXPECT_EQ(GetParam("a"), 1);
        // Once disconnected, the action may be executed again, and still must not get past end().
        Find<IConstAction>("run")->Execute();
        EXPECT_EQ(GetParam("a"), 1);
        model.Clear();
    }
}

} // namespace
} // namespace Brisk::AppEngine
