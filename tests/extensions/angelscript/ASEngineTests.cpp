/*
 * Checks the engine that compiles and runs AngelScript code for the host: results, messages,
 * includes, files, limits and lifetime. The fixture starts an engine that reports to its log and
 * gives scripts a function call(), which runs whatever the test has stored, so a test can act on
 * the host in the middle of a script. TakeMessages returns each entry as its type and text, 0 for
 * errors and 2 for prints, and empties the log for the next comparison. Init has to come before
 * any code is run and again after Shutdown or a new engine.
 */
#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "extensions/angelscript/ASEngine.h"
#include "tests/support/TemporaryFolder.h"

#include <angelscript.h>
#include <gmock/gmock.h>

#include <fstream>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <thread>

namespace Brisk::AngelScriptEngine {
namespace {

using namespace AngelScript;
using testing::HasSubstr;
using testing::Not;
using ScriptHolder = std::unique_ptr<IASScript>;

std::string Repeat(const std::string& text, int count) {
    std::string result;
    while (count-- > 0)
        result += text;
    return result;
}

class ASEngine : public testing::Test {
protected:
    ASEngine() { Init(); }
    // Apart from the constructor because ASSERT_TRUE needs a function that returns void, and
    // because tests start an engine again later on.
    void Init() {
        ASSERT_TRUE(engine->Init());
        engine->SetMessageLog(&log);
        // The fixture itself is passed as the object, so the global function of the scripts ends
        // in its Call method.
        engine->GetEngine()->RegisterGlobalFunction("void call()", asMETHOD(ASEngine, Call),
                                                    asCALL_THISCALL_ASGLOBAL, this);
    }

    // All messages since the last time.
    std::string TakeMessages() {
        std::string text;
        for (const auto& entry : log.GetEntries())
            text += std::to_string(entry.type) + " " + entry.message.GetString() + "\n";
        log.Clear();
        return text;
    }
    double GetDouble(const char* code) {
        // A failed run leaves this -1 for the caller's comparison, after the messages have been
        // shown.
        double result = -1;
        EXPECT_TRUE(engine->ExecuteString(code, &result, asTYPEID_DOUBLE)) << code << TakeMessages();
        return result;
    }

    // Declared before the engine, so it is still there when the engine is destroyed and may have
    // something to say.
    CoreUtilities::CMemMessageLog log;
    // What call() of the scripts does.
    std::function<void()> call;
    // Optional, so that a test can destroy the engine in the middle of a script and make a new
    // one.
    std::optional<CASEngine> engine{std::in_place};

private:
    void Call() {
        // Works on a copy, because the function may replace call while it runs, which would
        // destroy the very object being executed.
        const auto called = call;
        called();
    }
};

TEST_F(ASEngine, RunsCodeAndReports) {
    // Lines and columns count from 1 in the code as given: after a line break and the 11
    // characters of "int a = 0; " the fault is at 2:12. A fault inside of exec or compile makes
    // that call return false or null, is reported with its own position, and the calling script
    // goes on. In the array case join gives "a+b", the sorted first element 1 and floor 2,
    // together "a+b12".
    const struct {
        const char* code;
        bool ok;
        const char* messages;
    } cases[] = {
        {"", true, ""},
        {"print(\"a\"); print(\"\");", true, "2 a\n2 \n"},
        {"if (exec(\"print('b');\")) print(\"on\");", true, "2 b\n2 on\n"},
        {"if (!exec(\"int a = 0; a = 1 / a;\")) print(\"on\");", true,
         "0 Exception: Divide by zero in _Anonymous_(1:12)\n2 on\n"},
        {"\nint a = 0; a = 1 / a;", false, "0 Exception: Divide by zero in _Anonymous_(2:12)\n"},
        {"bytecode@ b = compile(\"print('x');\"); exec(b); exec(b);", true, "2 x\n2 x\n"},
        {"if (compile(\"\\nfoo();\") is null) print(\"null\");", true,
         "0 Error: No matching symbol 'foo' in _Anonymous_(2:1)\n2 null\n"},
        {"foo", false, "0 Error: No matching symbol 'foo' in _Anonymous_(1:1)\n"},
        {"try { int a = 0; a = 1 / a; } catch { print(\"caught\"); }", true, "2 caught\n"},
        {"array<int> a = {3, 1}; a.sortAsc(); print(join(\"a-b\".split(\"-\"), \"+\") + a[0] + floor(2.5));",
         true, "2 a+b12\n"},
        {"ref@ r; file f; print(\"\" + f.open(\"\", \"r\"));", true, "2 -1\n"},
    };
    for (const auto& [code, ok, messages] : cases) {
        EXPECT_EQ(engine->ExecuteString(code), ok) << code;
        EXPECT_EQ(TakeMessages(), messages) << code;
    }
}

TEST_F(ASEngine, GivesMessagesToTheLogOfTheOperation) {
    CoreUtilities::CMemMessageLog own;
    // The caller owns the compiled script, which may be run many times.
    const ScriptHolder script(engine->CompileFunction("print(\"a\");"));
    // A log passed to Run takes the messages of that run. With null they go to the log of the
    // engine.
    EXPECT_TRUE(script->Run(&own));
    EXPECT_EQ(own.GetCount(), 1);
    EXPECT_TRUE(script->Run(nullptr));
    EXPECT_EQ(TakeMessages(), "2 a\n");
    // With neither log the text goes to the standard output, as it is, without type or line break.
    engine->SetMessageLog(nullptr);
    testing::internal::CaptureStdout();
    EXPECT_TRUE(script->Run(nullptr));
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "a");
}

TEST_F(ASEngine, ReturnsResults) {
    EXPECT_EQ(GetDouble("return 0.5 + 1;"), 1.5);
    const int stringType = engine->GetEngine()->GetTypeIdByDecl("string");
    // Has to be a finished string, not raw memory, since the result is assigned to it.
    std::string text = "old";
    EXPECT_TRUE(engine->ExecuteString("return \"new\" + 1;", &text, stringType));
    EXPECT_EQ(text, "new1");

    const int handleType = engine->GetEngine()->GetTypeIdByDecl("array<int>@");
    // For a handle the result is a pointer with a reference of its own, which the caller has to
    // release as below.
    void* array = nullptr;
    EXPECT_TRUE(engine->ExecuteString("array<int> a = {1, 2}; return a;", &array, handleType));
    ASSERT_TRUE(array);
    engine->GetEngine()->ReleaseScriptObject(array, engine->GetEngine()->GetTypeInfoById(handleType));

    const ScriptHolder script(engine->CompileFunction("print(\"ran\"); return 7;", asTYPEID_INT32));
    int32_t number = 1;
    // The script returns an integer but a double is asked for, so the call fails and leaves number
    // alone. The type is not checked in advance: the script has run, as the two prints at the end
    // show.
    EXPECT_FALSE(script->Run(&number, asTYPEID_DOUBLE, nullptr));
    EXPECT_EQ(number, 1);
    EXPECT_TRUE(script->Run(&number, asTYPEID_INT32, nullptr));
    EXPECT_EQ(number, 7);
    EXPECT_EQ(TakeMessages(), "2 ran\n2 ran\n");
}

TEST_F(ASEngine, MakesRandomNumbers) {
    for (int i = 0; i < 100; ++i) {
        const double number = GetDouble("return rand();");
        EXPECT_TRUE(number >= 0 && number < 1) << number;
        // The first bound can occur and the second cannot, also when the first is the larger one:
        // rand(1, 0) may give 1 but not 0. With equal bounds the result is that number.
        const double falling = GetDouble("return rand(1, 0);");
        EXPECT_TRUE(falling > 0 && falling <= 1) << falling;
    }
    EXPECT_EQ(GetDouble("return rand(5, 5);"), 5);
}

TEST_F(ASEngine, BuildsFilesWithWhatTheyInclude) {
    const TemporaryFolder folder;
    // Creates the folders on the way and returns the path as UTF-8, which is what the engine is
    // given.
    const auto write = [&](const char* name, const char* text) {
        const auto path = folder.path / std::filesystem::u8path(name);
        std::filesystem::create_directories(path.parent_path());
        TemporaryFolder::Write(path.u8string(), text);
        return path.u8string();
    };
    // Includes are looked up from the file that has them, so this leads back to parts/two.as. The
    // main file includes it too, under another path. It must be taken once, or two would be
    // declared twice.
    write("parts/one.as", "#include \"../parts/two.as\"\nint one() { return two; }");
    write("parts/two.as", "int two = 2;");
    const std::string main =
        write("Müller.as", "#include \"parts/one.as\"\n#include \"parts/two.as\"\nint main = one();");
    EXPECT_TRUE(engine->LoadScriptFile(main.c_str()));
    // Files and sections of text end up in one module, so this can call one() from the included
    // file: 2 + 1 = 3.
    EXPECT_TRUE(engine->AddScriptSection("own", "double sum() { return one() + 1; }"));
    EXPECT_TRUE(engine->Build()) << TakeMessages();
    EXPECT_EQ(GetDouble("return sum();"), 3);

    EXPECT_TRUE(engine->StartNewModule("next"));
    const std::string missing = (folder.path / "missing.as").u8string();
    EXPECT_FALSE(engine->LoadScriptFile(missing.c_str()));
    // A folder can be opened on some systems but is no script.
    EXPECT_FALSE(engine->LoadScriptFile(folder.path.u8string().c_str()));
    EXPECT_EQ(TakeMessages().find("0 Error: Failed to open script file '" + missing + "' in " + missing), 0u);
    // The closing bracket is part of the comment, so the type stays open to the end. The text has
    // 14 characters, which puts the end at 1:15.
    EXPECT_FALSE(engine->AddScriptSection("open", "array<int // >"));
    EXPECT_EQ(TakeMessages(), "0 Error: The script ends inside of a type in open(1:15)\n");
    // Adding a section succeeds even with an unknown name in it. That shows when the module is
    // built.
    EXPECT_TRUE(engine->AddScriptSection("broken", "\nint a = b;"));
    EXPECT_FALSE(engine->Build());
    EXPECT_THAT(TakeMessages(), HasSubstr("0 Error: No matching symbol 'b' in broken(2:9)"));
    // After the failed build there is no a to assign to.
    EXPECT_FALSE(engine->ExecuteString("a = 1;"));
}

// On Windows paths are in the user's code page.
TEST_F(ASEngine, IncludesFromAFolderWhoseNameIsNoUTF8) {
    const TemporaryFolder temporary;
    // A lone E9 byte is é in Latin-1 but not valid in UTF-8.
    const std::string folder = temporary.path.string() + "/Jos\xE9/";
    ASSERT_TRUE(System::CFilePath::CreateFolder(folder.c_str()));
    std::ofstream(folder + "main.as") << "#include \"part.as\"\nint main = part;";
    std::ofstream(folder + "part.as") << "int part = 2;";
    engine->SetFolder(folder.c_str());
    EXPECT_TRUE(engine->LoadScriptFile((folder + "main.as").c_str()));
    EXPECT_TRUE(engine->Build()) << TakeMessages();
}

TEST_F(ASEngine, ReachesFilesOfTheSkinAndOfTheUser) {
    const TemporaryFolder temporary;
    // Two levels deep, so that the folder above the skin can be told from the one above that.
    const std::filesystem::path folder = temporary.path / "skins" / "skin";
    std::filesystem::create_directories(folder);
    std::filesystem::create_directories(temporary.path / "chosen");
    for (const char* const name :
         {"skins/skin/own", "skins/common", "other", "chosen/file", "chosen/picked", "picked"})
        TemporaryFolder::Write((temporary.path / name).string(), "int a;");
    // A single file, a folder, and a file in that folder which was also picked by itself. The
    // writing tests below depend on the difference.
    System::CChosenFiles::OfThisSession().Add((temporary.path / "picked").string().c_str());
    System::CChosenFiles::OfThisSession().Add((temporary.path / "chosen").string().c_str());
    System::CChosenFiles::OfThisSession().Add((temporary.path / "chosen/picked").string().c_str());
    const std::string outside = temporary.path.generic_string() + "/";
    // In reach are the skin's folder, the one above it, chosen files and what lies in a chosen
    // folder. The path is judged by where it leads, so ".." inside of a path that starts in an
    // allowed folder does not help.
    std::vector<std::pair<std::string, bool>> cases = {
        {"own", true},
        {outside + "skins/skin/own", true},
        {"../common", true},
        {outside + "picked", true},
        {outside + "chosen/file", true},
        {outside + "other", false},
        {"../../other", false},
        {"../skin/../../other", false},
        {outside + "chosen/../other", false},
        {"", false},
    };
    std::error_code error;
    // Creating links may not be permitted, as on Windows. The case is left out then.
    std::filesystem::create_symlink(temporary.path / "other", folder / "link", error);
    // The link lies in the skin's folder, but the file it points to does not, and that decides.
    if (!error) cases.push_back({"link", false});
    engine->SetFolder(folder.string().c_str());
    for (const auto& [path, isInReach] : cases) {
        // A file in reach prints the 0 of open and its first line. Otherwise there is the -1 and
        // nothing to read.
        engine->ExecuteString(
            ("file f; string s; s += f.open('" + path + "', 'r'); s += f.readLine(); print(s);").c_str());
        EXPECT_EQ(TakeMessages(), isInReach ? "2 0int a;\n" : "2 -1\n") << path;
        engine->StartNewModule("");
        // Loading and including follow the same rule as open. Joining a full path to the folder
        // gives the full path alone.
        EXPECT_EQ(engine->LoadScriptFile((folder / path).string().c_str()), isInReach) << path;
        EXPECT_TRUE(engine->AddScriptSection("main", ("#include \"" + path + "\"\n").c_str()) || !isInReach);
        // Drops what loading had to say, or the next case would find it in the log.
        TakeMessages();
    }
    // Writing is for new files, too.
    EXPECT_TRUE(engine->ExecuteString("file f; string s; s += f.open('new', 'w'); s += f.writeString('x'); "
                                      "s += f.open('../new', 'w'); s += f.writeString('x'); print(s);"));
    EXPECT_EQ(TakeMessages(), "2 01-1-1\n");
    EXPECT_EQ(TemporaryFolder::Read((folder / "new").string()), "x");
    EXPECT_FALSE(std::filesystem::exists(folder / "../new"));
    // The choice of a folder is none of the files in it.
    for (const auto& [name, isWritten] :
         {std::pair("picked", true), {"chosen/picked", true}, {"chosen/file", false}, {"chosen/new", false}})
        for (const std::string mode : {"w", "a"}) {
            // Writing and appending need the file itself to have been chosen. So picked and
            // chosen/picked open, while a file that is merely in the chosen folder does not,
            // whether it exists or not.
            engine->ExecuteString(
                ("file f; string s; s += f.open('" + outside + name + "', '" + mode + "'); print(s);")
                    .c_str());
            EXPECT_EQ(TakeMessages(), isWritten ? "2 0\n" : "2 -1\n") << name;
        }
}

// A reference to what has gone would be a way into the host.
TEST_F(ASEngine, HasNoUnsafeReferences) {
    for (const char* const code :
         {"int a;\nvoid f(string& s) { s = 'a'; }", "int a;\nvoid f(double& x) { x = 1; }"}) {
        engine->StartNewModule("");
        EXPECT_TRUE(engine->AddScriptSection("main.as", code));
        EXPECT_FALSE(engine->Build());
        EXPECT_THAT(TakeMessages(), HasSubstr("Use &in or &out instead in main.as(2:"));
    }
}

TEST_F(ASEngine, ReadsConstReferencesAsInput) {
    // The library asks for &in or &out on such types, yet these parameters say plain const and &.
    // They stand in the places where a script can declare one: functions, methods, constructors,
    // callbacks, with enums, aliases, namespaces and a comment in between. References marked in or
    // out must stay as they are, and so must the operator in 3 & 2.
    ASSERT_TRUE(engine->AddScriptSection("main.as", R"(
        enum Mode { Slow, Fast }
        typedef double Gain;
        namespace Other { enum Mode { Off } }
        void own(const Gain& gain, const Other::Mode& mode) { print("" + gain + mode); }
        funcdef void Callback(const string& text, const double &x);
        class Show {
            Show(const string& text) { this.text = text; }
            void add(const string&in more, const Mode& mode, const Show& other) const {
                print(text);
                print(more + mode);
                print(other.text);
            }
            string text;
        }
        void call(Callback@ callback) { callback("b", 2); }
        void named(const string& text, const double& /* any */ x) { print(text + x + (3 & 2)); }
        void sum(const array<int>& list, int &out result) { result = list[0] + list[1]; })"))
        << TakeMessages();
    ASSERT_TRUE(engine->Build()) << TakeMessages();
    // In the first case text is "a", x is 2 and 3 & 2 is 2, so it prints "a22". Enums print as
    // numbers, Fast as 1 and Off as 0.
    const std::pair<const char*, const char*> cases[] = {
        {"named('a', 1 + 1);", "2 a22\n"},
        {"string s = 'a'; named(s, 1);", "2 a12\n"},
        {"Show('a').add('b', Fast, Show('c'));", "2 a\n2 b1\n2 c\n"},
        {"call(named);", "2 b22\n"},
        {"call(function(const string& text, const double& x) { print(text + x); });", "2 b2\n"},
        {"call(function(text, x) { print(text + x); });", "2 b2\n"},
        {"own(2, Other::Off);", "2 20\n"},
        {"int n; sum({1, 2}, n); print('' + n);", "2 3\n"},
    };
    for (const auto& [code, messages] : cases) {
        engine->ExecuteString(code);
        EXPECT_EQ(TakeMessages(), messages) << code;
    }
}

// The limits on code are far from what people write.
TEST_F(ASEngine, CompilesLongScripts) {
    std::string code = "array<int> list = {0";
    for (int i = 1; i < 5000; ++i)
        code += "," + std::to_string(i);
    code += "}; int n = 0;";
    // n stays small, so the branches run quickly. What counts is the length: 1000 statements after
    // a list of 5000 numbers.
    for (int i = 0; i < 1000; ++i)
        code += "if (n < 0) { n = -1; } else if (n < list[5] and n < 9) n++; else { n--; }\n";
    EXPECT_TRUE(engine->ExecuteString(code.c_str())) << TakeMessages();

    // The stack of the host is enough for the most that is let through.
    for (const std::string& deep :
         {"int a = " + Repeat("(", 95) + "1" + Repeat(")", 95) + ";",
          "int a = 1; a" + Repeat(" = a", 990) + ";", "int a = 1" + Repeat(" + 1", 990) + ";",
          "int a = " + Repeat("-", 1980) + "1;", Repeat("while (false) ", 490) + ";",
          Repeat("if (true) {} else ", 290) + ";", Repeat("{ ", 95) + Repeat("} ", 95),
          "array<int> a; " + Repeat("a[", 95) + "0" + Repeat("]", 95) + ";",
          Repeat("array<", 9) + "int" + Repeat(">", 9) + " a;",
          Repeat(std::string(99, 'a') + "::", 8) + "b;"}) {
        // Whether it succeeds is not asked, since the last text names a b that does not exist.
        engine->ExecuteString(deep.c_str());
        EXPECT_THAT(TakeMessages(), Not(HasSubstr("too "))) << deep.substr(0, 50);
    }
}

TEST_F(ASEngine, AnEmptyScriptIsNoFault) {
    // With nothing, blank space, a comment or a lone semicolon there is a module without content.
    // It has to build, and code must run in it.
    for (const char* const code : {"", "\n", "// Nothing yet", ";"}) {
        engine->StartNewModule("");
        EXPECT_TRUE(engine->AddScriptSection("empty", code));
        EXPECT_TRUE(engine->Build()) << code << TakeMessages();
        EXPECT_TRUE(engine->ExecuteString("print('on');"));
        EXPECT_EQ(TakeMessages(), "2 on\n");
    }
}

// Whatever a script does, it ends with a message, and the next one runs.
TEST_F(ASEngine, EndsWhatWouldNotEnd) {
    // A C++ exception must not pass through the script library. It has to come back as an
    // exception of the script.
    call = [] { throw std::runtime_error("from the host"); };
    // The helpers of the cases: endless recursion, an endless loop, a text that executes itself,
    // and a class whose destructor does not return. The function twice is barely 100 calls deep
    // for 100 but makes a vast number of them, so time and not the stack has to stop it.
    ASSERT_TRUE(engine->AddScriptSection(
        "", "void recurse() { recurse(); } void loop() { while (true) {} } string text = 'exec(text);';"
            "bytecode@ code; int twice(int n) { return n < 2 ? 1 : twice(n - 1) + twice(n - 2); }"
            "class Loop { ~Loop() { loop(); } }"));
    ASSERT_TRUE(engine->Build()) << TakeMessages();
    // The loop below compares pointers with this constant to decide who gets the short time of 20.
    // A case has to use it and not an equal text.
    static constexpr const char* TooLong = "Exception: The script takes too long";
    // The message for these is expected at 1:108. "int a = " takes 8 columns, so that is the 100th
    // bracket.
    const std::string brackets(100000, '(');
    const struct {
        std::string code;
        const char* message;
    } cases[] = {
        {"recurse();", "Exception: Stack overflow"},
        {"loop();", TooLong},
        {"while (true) exec('1;');", TooLong},
        {"while (true) exec('loop();');", TooLong},
        {"twice(100);", TooLong},
        {"{ Loop l; } loop();", TooLong},
        {"exec(text);", "Exception: Too many nested calls"},
        {"@code = compile('exec(code);'); exec(code);", "Exception: Too many nested calls"},
        {"call();", "Exception: Caught an exception from the application"},
        {"int a = " + brackets + ";", "Error: Too many nested brackets in _Anonymous_(1:108)"},
        {Repeat("array<", 40) + "int" + Repeat(">", 40) + " a;", "Error: Too many nested types"},
        {"int a = 1" + Repeat(" + 1", 50000) + ";", "Error: The statement is too long"},
        {Repeat("if (true) {} else ", 5000) + ";", "Error: Too many branches"},
        {Repeat(Repeat("while (false) ", 100) + "{", 90), "Error: The statement is too long"},
        {Repeat("a::", 500) + "b;", "Error: Too many nested namespaces"},
        {std::string(2000, 'a') + ";", "Error: The name is too long"},
        {Repeat("int a;", 50000), "Error: The script is too long"},
        {"\n  a[1", "Error: This bracket is never closed in _Anonymous_(2:4)"},
        {"array<int>@ a; a.resize(1);", "Exception: Null pointer access"},
    };
    for (const auto& [code, message] : cases) {
        // Enough to tell the cases apart in a failure, as some texts are very long.
        const std::string start = code.substr(0, 50);
        // Other faults must show before the time is over.
        engine->SetMaxRunTime(message == TooLong ? 20 : CASEngine::MaxRunTime);
        engine->ExecuteString(code.c_str());
        EXPECT_THAT(TakeMessages(), HasSubstr(message)) << start;
        // A stopped script must leave nothing behind that keeps the next from running, such as a
        // used-up time or a count of nested calls.
        EXPECT_TRUE(engine->ExecuteString("print('next');")) << start;
        EXPECT_EQ(TakeMessages(), "2 next\n") << start;
    }

    // Initial values and destructors are run by the library itself.
    engine->SetMaxRunTime(20);
    engine->StartNewModule("");
    engine->AddScriptSection("", "int a = loop(); int loop() { while (true) exec(''); return 1; }"
                                 "class Loop { ~Loop() { while (true) {} } } Loop l;");
    // The initial value of a calls loop(), which does not return, so the time limit has to hold
    // here as well and fail the build.
    EXPECT_FALSE(engine->Build());
    // Has to return too, even if the destructor of l is run.
    engine->Shutdown();
}

TEST_F(ASEngine, OutlivesWhatScriptsDoToIt) {
    ScriptHolder script(engine->CompileFunction("call(); print('on');"));
    // Destroys the script object while its own Run is under way. The rest of the script must still
    // run, so what it needs cannot belong to that object alone.
    call = [&] { script.reset(); };
    EXPECT_TRUE(script->Run(nullptr));
    EXPECT_EQ(TakeMessages(), "2 on\n");

    // The script ends with the engine, and so do those that called it.
    const auto alive = std::make_shared<int>();
    // The engine holds a second reference now. The count tells when it lets go of what it keeps.
    engine->KeepUntilShutdown(alive);
    // Two endless loops, one inside the other. Without an end from outside neither call would come
    // back before the time limit.
    script.reset(engine->CompileFunction("exec('call(); while (true) {}'); while (true) {}"));
    call = [&] {
        engine.reset();
        // The scripts are still on the stack, so what they may use has to stay until they have
        // returned. After Run the count is back to 1.
        EXPECT_EQ(alive.use_count(), 2) << "still in use";
    };
    EXPECT_FALSE(script->Run(&log));
    EXPECT_EQ(alive.use_count(), 1);
    // The script object outlives its engine. Running it then fails and does nothing, and neither
    // end is reported to the log.
    EXPECT_FALSE(script->Run(&log));
    EXPECT_EQ(TakeMessages(), "");

    engine.emplace();
    // An engine that was not started or was shut down answers with false or null instead of
    // failing in the library. Init brings it back in both cases.
    EXPECT_FALSE(engine->ExecuteString("")) << "before Init";
    EXPECT_EQ(engine->CompileFunction(""), nullptr);
    Init();
    EXPECT_TRUE(engine->ExecuteString(""));
    engine->Shutdown();
    EXPECT_FALSE(engine->ExecuteString(""));
    EXPECT_FALSE(engine->Build());
    Init();
    EXPECT_TRUE(engine->ExecuteString(""));
}

// Two skins in one host.
TEST_F(ASEngine, RunsInsideOfScriptsOfOtherEngines) {
    CASEngine other;
    ASSERT_TRUE(other.Init());
    call = [&] {
        // Replaces the function that is running at this moment, which the copy made in Call
        // allows.
        call = [] {};
        // Runs a second engine inside a script of the first, and then the first again inside of
        // that same script. The outer one has to find its own state afterwards and print last.
        EXPECT_TRUE(other.ExecuteString("exec('');"));
        EXPECT_TRUE(engine->ExecuteString("print('inner');"));
    };
    EXPECT_TRUE(engine->ExecuteString("call(); print('outer');"));
    EXPECT_EQ(TakeMessages(), "2 inner\n2 outer\n");
}

TEST_F(ASEngine, RunsFunctionsOnItsThreadOnly) {
    engine->AddScriptSection("", "void f() { print('f'); }");
    ASSERT_TRUE(engine->Build());
    asIScriptFunction& function = *engine->GetModule()->GetFunctionByName("f");
    // A static call: the engine is found through the function itself.
    EXPECT_TRUE(CASEngine::RunFunction(function));
    // Refused on another thread, so there is one f in the log. The thread is joined at once,
    // before the engine or the log is used again.
    std::thread([&] { EXPECT_FALSE(CASEngine::RunFunction(function)); }).join();
    EXPECT_EQ(TakeMessages(), "2 f\n");
}

TEST_F(ASEngine, ImportsOpenGLOnce) {
    EXPECT_FALSE(engine->ExecuteString("uint a = GL_POINTS;"));
    // The engine has functions of its own already, so the import is measured by the difference.
    const asUINT functions = engine->GetEngine()->GetGlobalFunctionCount();
    // The name has to match exactly, including case and blanks. Null and an empty name are refused
    // like unknown ones.
    for (const char* const name : {"opengl", "OpenGL ", ""})
        EXPECT_FALSE(engine->ImportLibrary(name));
    EXPECT_FALSE(engine->ImportLibrary(nullptr));
    EXPECT_TRUE(engine->ImportLibrary("OpenGL"));
    // A second import would register the same names again, so it returns false.
    EXPECT_FALSE(engine->ImportLibrary("OpenGL"));
    EXPECT_EQ(engine->GetEngine()->GetGlobalPropertyCount(), 572u);
    EXPECT_EQ(engine->GetEngine()->GetGlobalFunctionCount() - functions, 183u);
    TakeMessages();

    // 0xFFFFFFFF has to come back as 4294967295 and not as -1, which shows that the constants are
    // unsigned.
    const struct {
        const char* name;
        uint32_t value;
    } constants[] = {{"GL_TRUE", 1},
                     {"GL_POINTS", 0},
                     {"GL_ALL_ATTRIB_BITS", 0xFFFFF},
                     {"GL_CLIENT_ALL_ATTRIB_BITS", 0xFFFFFFFF},
                     {"GL_T4F_C4F_N3F_V4F", 0x2A2D},
                     {"GL_TEXTURE_COMPONENTS", 0x1003}};
    for (const auto& [name, value] : constants)
        EXPECT_EQ(GetDouble((std::string("return ") + name + ";").c_str()), value) << name;
    // The constants are read-only for scripts.
    EXPECT_FALSE(engine->ExecuteString("GL_TRUE = 2;"));
    // Found under the type names of OpenGL, but declared with uint and float below: GLenum and
    // GLfloat are aliases, so scripts can use either name.
    const auto* const function =
        engine->GetEngine()->GetGlobalFunctionByDecl("void glAccum(GLenum, GLfloat)");
    ASSERT_TRUE(function);
    EXPECT_STREQ(function->GetDeclaration(true, true, true), "void glAccum(uint op, float value)");
}

} // namespace
} // namespace Brisk::AngelScriptEngine
