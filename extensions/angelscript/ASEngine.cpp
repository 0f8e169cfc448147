/*
 * Compiles and runs AngelScript code under limits of size, depth and time, and sends messages to a
 * log. CASEngine is a shell around a CRuntime, which owns the library's engine, the context and
 * the module builder. Shutdown puts a fresh runtime in its place, while a running script keeps the
 * old one through shared pointers. Script text goes through CCodeCheck and a rewriting of its
 * references before the library compiles it. Operations hold a CLogSwitch, which sets their log
 * and keeps the runtime until they end. Without a successful Init there is no context, so nothing
 * compiles or runs.
 */
#include "extensions/angelscript/ASEngine.h"

#include "core/RandomGenerator.h"
#include "core/RefCountItem.h"
#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "core/system/PreciseCPUWatch.h"
#include "extensions/angelscript/OpenGLApi.h"
#include "extensions/angelscript/ReferenceParameters.h"
#include "extensions/angelscript/ScriptFiles.h"

#include <angelscript.h>
#include <angelscript/scriptarray.h>
#include <angelscript/scriptbuilder.h>
#include <angelscript/scripthandle.h>
#include <angelscript/scriptmath.h>
#include <angelscript/scriptstdstring.h>

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstring>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace Brisk::AngelScriptEngine {

using namespace AngelScript;

namespace {

constexpr const char* AnonymousName = "_Anonymous_";
// Under which an engine knows its runtime.
constexpr asPWORD UserDataType = 1000;

// A script may recurse this deep, in bytes and in calls.
constexpr asPWORD MaxStackSize = 1 << 20;
constexpr asPWORD MaxCalls = 5000;
// Scripts that run scripts, and code in parentheses, take the stack of the host.
constexpr asPWORD MaxNestedRuns = 50;
constexpr size_t MaxNestedBrackets = 100;
// So do long expressions and rows of "else". Each type inside of another doubles the time to compile it, and
// a text that is twice as long can take four times as long.
constexpr int MaxNestedTypes = 10;
constexpr int MaxStatementLength = 2000;
constexpr int MaxElses = 300;
constexpr size_t MaxCodeSize = 256 * 1024;
// Its messages have room for 1000 characters on some systems.
constexpr size_t MaxNameLength = 99;
constexpr int MaxNestedScopes = 8;

// The library is made ready for several threads once, and cleans up when the module goes.
void PrepareLibrary() {
    static const struct CLibrary {
        CLibrary() { asPrepareMultithread(); }
        ~CLibrary() { asUnprepareMultithread(); }
    } library;
}

// Whether the library can compile the code in time and on the stack of the host. It also reads on behind the
// end for an index or a type that is never closed. Tells the engine's log what is wrong.
class CCodeCheck {
public:
    CCodeCheck(asIScriptEngine& engine, const char* section, std::string_view code, int firstRow)
        : engine_(engine), section_(section), code_(code), firstRow_(firstRow) {}

    // Goes through the code in the tokens that the library itself would see, skips spaces and
    // comments, and stops at the first fault. The size is tested first, which also bounds the time
    // of this walk.
    bool Run() {
        if (code_.size() > MaxCodeSize) return Fail(0, "The script is too long");
        asUINT length = 1;
        for (size_t i = 0; i < code_.size(); i += length) {
            const asETokenClass kind = engine_.ParseToken(code_.data() + i, code_.size() - i, &length);
            if (kind == asTC_WHITESPACE || kind == asTC_COMMENT) continue;
            if (const char* const fault = Take(kind, i, code_.substr(i, length))) return Fail(i, fault);
        }
        // Only an open square bracket is a fault here, as it is the kind that makes the library
        // read on. Other open brackets are left to the compiler.
        for (const CBracket& bracket : open_)
            if (bracket.kind == '[') return Fail(bracket.position, "This bracket is never closed");
        // The count is still above 0 when the code stops in something like "array<int", where a
        // "<" was followed by nothing but parts of a type.
        if (types_ > 0) return Fail(code_.size(), "The script ends inside of a type");
        return true;
    }

private:
    struct CBracket {
        size_t position;
        char kind;
        // The length and the branches of the statements around it, which take the stack at the same time.
        int length = 0;
        int elses = 0;
        // With those that the statement inside has come to.
        int allElses = 0;
        // Set by a ";" and by a closing "}". The next token then tells whether an "else" continues
        // the statement or a new one begins.
        bool isStatementOver = false;
    };

    CBracket& GetAround() { return open_.empty() ? file_ : open_.back(); }

    // Returns what is wrong, if anything.
    const char* Take(asETokenClass kind, size_t position, std::string_view token) {
        CBracket& around = GetAround();
        // An "else" adds to the row, and another token after a finished statement ends the row, so
        // the count falls back to that around the bracket. In "if (a) b; else if (c) d; else e;
        // f;" it reaches 2 and is 0 again at f.
        if (token == "else")
            ++around.allElses;
        else if (around.isStatementOver)
            around.allElses = around.elses;
        around.isStatementOver = token == ";";
        if (around.allElses > MaxElses) return "Too many branches";

        // A comma or semicolon goes back to the length at the enclosing bracket and not to 0,
        // because what stands around it is still on the stack. In "f(a + b, c)" the bracket is
        // opened at 2, b comes to 5, the comma returns to 2 and c makes 3.
        length_ = token == "," || token == ";" ? around.length : length_ + 1;
        if (length_ > MaxStatementLength) return "The statement is too long";

        // Whether a "<" opens a type or compares is not known yet, so it counts until a token
        // comes that cannot stand in a type: the "+" in "a < b + c" sets it back to 0. A ">>"
        // closes two types and a ">>>" three, and the lower bound of 0 takes care of shifts and
        // comparisons.
        if (token == "<")
            ++types_;
        else if (token == ">" || token == ">>" || token == ">>>")
            types_ = std::max(types_ - static_cast<int>(token.size()), 0);
        else if (!IsPartOfType(kind, token))
            types_ = 0;
        if (types_ > MaxNestedTypes) return "Too many nested types";

        // Counts the "::" in a chain of names, so a::b::c comes to 2. An identifier leaves the
        // count as it is, other tokens end the chain.
        if (token == "::")
            ++scopes_;
        else if (kind != asTC_IDENTIFIER)
            scopes_ = 0;
        else if (token.size() > MaxNameLength)
            return "The name is too long";
        if (scopes_ > MaxNestedScopes) return "Too many nested namespaces";

        // Brackets are keywords to the tokenizer. Those in string literals are part of a value and
        // do not count.
        return kind == asTC_KEYWORD ? TakeBracket(position) : nullptr;
    }

    static bool IsPartOfType(asETokenClass kind, std::string_view token) {
        constexpr std::string_view marks = "@,[]";
        // These are letters too, but they join expressions, so they end what looked like a type:
        // "a < b and c" holds none.
        const bool isOperator = token == "and" || token == "or" || token == "xor";
        return kind == asTC_IDENTIFIER || token == "::" || marks.find(token[0]) != std::string_view::npos ||
               (std::isalpha(static_cast<unsigned char>(token[0])) && !isOperator);
    }

    const char* TakeBracket(size_t position) {
        constexpr std::string_view opening = "([{", closing = ")]}";
        const char mark = code_[position];
        if (opening.find(mark) != std::string_view::npos) {
            // The new bracket takes over the length and the branches reached so far, so that the
            // counts inside go on from there instead of starting at 0.
            const int elses = GetAround().allElses;
            open_.push_back({position, mark, length_, elses, elses});
        }
        if (open_.size() > MaxNestedBrackets) return "Too many nested brackets";
        const size_t closed = closing.find(mark);
        // A closing bracket that does not fit the innermost open one is passed over, and the open
        // one stays open.
        if (closed == std::string_view::npos || open_.empty() || open_.back().kind != opening[closed])
            return nullptr;
        open_.pop_back();
        // A ")" or "]" stands within an expression, whose length runs on. A "}" ends a statement
        // as a ";" does, so the length returns to that around the block.
        if (mark != '}') return nullptr;
        GetAround().isStatementOver = true;
        length_ = GetAround().length;
        return nullptr;
    }

    bool Fail(size_t position, const char* text) const {
        const std::string_view before = code_.substr(0, position);
        const auto row = std::count(before.begin(), before.end(), '\n') + firstRow_;
        // On the first line rfind finds nothing and gives npos, and npos + 1 wraps around to 0, so
        // position 0 is column 1. After a line break at position 3, position 5 is column 2.
        const size_t column = position - (before.rfind('\n') + 1) + 1;
        engine_.WriteMessage(section_, static_cast<int>(row), static_cast<int>(column), asMSGTYPE_ERROR,
                             text);
        return false;
    }

    asIScriptEngine& engine_;
    const char* section_;
    std::string_view code_;
    int firstRow_;
    std::vector<CBracket> open_;
    // What is around all brackets.
    CBracket file_{0, 0};
    int length_ = 0;
    int types_ = 0;
    int scopes_ = 0;
};

struct CRelease {
    template <class T>
    void operator()(T* object) const {
        object->Release();
    }
};
using CFunctionHolder = std::unique_ptr<asIScriptFunction, CRelease>;

// Adds a reference for the holder to release, so the function lives at least as long as the
// holder.
CFunctionHolder Share(asIScriptFunction& function) {
    function.AddRef();
    return CFunctionHolder(&function);
}

// Where the result of a script goes.
struct CResult {
    void* target;
    int type;
};

// Needs the context as the finished function left it. A missing target or a void result leaves
// nothing to copy and counts as success. An object is assigned, so the target has to be a living
// object of that type already.
bool CopyResult(asIScriptContext& context, const CResult& result) {
    if (!result.target || result.type == asTYPEID_VOID) return true;
    void* const source = context.GetAddressOfReturnValue();
    if (!source) return false;
    asIScriptEngine* const engine = context.GetEngine();
    asITypeInfo* const type = engine->GetTypeInfoById(result.type);
    // Handles come first, because the type of a handle also has the object bits that are tested
    // below.
    if (result.type & asTYPEID_OBJHANDLE) {
        void* const object = *static_cast<void**>(source);
        *static_cast<void**>(result.target) = object;
        // The context gives up its own reference when it is reset, so the target needs one, which
        // then belongs to the caller.
        if (object) engine->AddRefScriptObject(object, type);
        return true;
    }
    if (result.type & asTYPEID_MASK_OBJECT)
        return engine->AssignScriptObject(result.target, source, type) >= 0;
    std::memcpy(result.target, source, static_cast<size_t>(engine->GetSizeOfPrimitiveType(result.type)));
    return true;
}

using CBytecode = Core::RefCountItem<IASScript&, Core::OwnedPtr<IASScript>>;

void AddRefBytecode(CBytecode* bytecode) { bytecode->AddRef(); }
void ReleaseBytecode(CBytecode* bytecode) { bytecode->Release(); }

} // namespace

// What lives as long as a script runs, even if that ends the engine.
class CASEngine::CRuntime : public std::enable_shared_from_this<CRuntime> {
public:
    CRuntime() = default;
    CRuntime(const CRuntime&) = delete;
    CRuntime& operator=(const CRuntime&) = delete;
    ~CRuntime();

    bool Init();
    // No script begins any more, and none gets far.
    void Close();

    bool StartNewModule(const char* name);
    bool EnsureModule() { return module || StartNewModule(""); }
    bool LoadFile(const std::string& path);
    bool AddSection(const char* name, const std::string& code);
    bool Build();
    CFunctionHolder Compile(const char* code, int resultType, const char* section = nullptr);
    // The types of the function and the result agree.
    bool Run(asIScriptFunction& function, const CResult* result);

    bool IsRunning() const { return runs_ > 0; }
    Core::IMessageLog* GetLog() const { return log_; }
    // Nobody says how long a log lives once the engine is closed.
    void SetLog(Core::IMessageLog* log) { log_ = isClosed_ ? nullptr : log; }

    asIScriptEngine* engine = nullptr;
    asIScriptContext* context = nullptr;
    // The engine's.
    asIScriptModule* module = nullptr;
    Core::CRandomGenerator random;
    CScriptFiles files;
    bool isOpenGLImported = false;
    uint64_t maxRunTime = uint64_t{MaxRunTime} * 1000000;
    // RunFunction refuses calls from other threads by this.
    std::thread::id thread = std::this_thread::get_id();
    std::vector<std::shared_ptr<void>> keptWhileRunning;
    // As a member this goes after the destructor's body, so the objects outlive the engine's
    // shutdown.
    std::vector<std::shared_ptr<void>> keptUntilShutdown;

private:
    static constexpr uint32_t StepsBetweenLooks = 16;
    // What a single look at the clock counts at most: more than that is a dialog that waits for the user.
    static constexpr uint64_t MaxLook = 250000000;

    void ReportMessage(const asSMessageInfo* message);
    void ReportException(asIScriptContext* context);
    void Log(uint32_t type, std::string text, const char* section, int row, int column) const;
    // Before each statement.
    void OnStep(asIScriptContext* context);

    bool RegisterGlobals();
    void Print(const std::string& text);
    double GetRandom(double min, double max);
    bool RunText(const std::string& code);
    bool RunBytecode(CBytecode& bytecode);
    CBytecode* CompileText(const std::string& code);

    void BeginRun();
    void EndRun();
    asIScriptContext* LendContext();
    void TakeBackContext(asIScriptContext* lent);

    std::unique_ptr<CScriptBuilder> builder_;
    Core::IMessageLog* log_ = nullptr;
    bool isClosed_ = false;
    int runs_ = 0;
    uint32_t steps_ = 0;
    uint64_t lastLook_ = 0;
    uint64_t runTime_ = 0;
    bool isOverdue_ = false;
};

// Another log for the time of an operation, which also keeps the runtime.
class CASEngine::CLogSwitch {
public:
    CLogSwitch(std::shared_ptr<CRuntime> runtime, Core::IMessageLog* log)
        : runtime_(std::move(runtime)), previous_(runtime_->GetLog()) {
        // Without a log of its own, the operation goes on with the one already set.
        if (log) runtime_->SetLog(log);
    }
    CLogSwitch(const CLogSwitch&) = delete;
    CLogSwitch& operator=(const CLogSwitch&) = delete;
    // If the runtime was closed in the meantime, SetLog stores null, so the previous log does not
    // come back.
    ~CLogSwitch() { runtime_->SetLog(previous_); }

    CRuntime* operator->() const { return runtime_.get(); }

private:
    const std::shared_ptr<CRuntime> runtime_;
    Core::IMessageLog* const previous_;
};

class CASEngine::CASScript : public virtual IASScript {
public:
    CASScript(std::weak_ptr<CRuntime> runtime, CFunctionHolder function)
        : runtime_(std::move(runtime)), function_(std::move(function)) {}

    bool Run(Core::IMessageLog* log) override { return Run(nullptr, log); }
    bool Run(void* target, int resultType, Core::IMessageLog* log) override {
        const CResult result{target, resultType};
        return Run(&result, log);
    }

private:
    // The code may destroy this object.
    bool Run(const CResult* result, Core::IMessageLog* log) const {
        // Only a weak pointer is kept, so a script that outlives its runtime fails here instead of
        // keeping the engine alive.
        const std::shared_ptr<CRuntime> runtime = runtime_.lock();
        if (!runtime) return false;
        const CFunctionHolder function = Share(*function_);
        const CLogSwitch logged(runtime, log);
        // A result of another type does not stop the code: it runs, nothing is copied, and the
        // call returns false.
        const bool isOfType = !result || function->GetReturnTypeId() == result->type;
        return logged->Run(*function, isOfType ? result : nullptr) && isOfType;
    }

    std::weak_ptr<CRuntime> runtime_;
    CFunctionHolder function_;
};

CASEngine::CRuntime::~CRuntime() {
    if (!engine) return;
    // Destructors of script objects are still under guard here, but not while the engine shuts down.
    if (module) module->Discard();
    engine->GarbageCollect();
    // From here on OnStep aborts destructors that the shutdown still starts, and nothing reaches
    // the log any more. The context and the engine are released after that.
    Close();
    if (context) context->Release();
    engine->ShutDownAndRelease();
    builder_.reset();
    asThreadCleanup();
}

bool CASEngine::CRuntime::Init() {
    PrepareLibrary();
    engine = asCreateScriptEngine(ANGELSCRIPT_VERSION);
    if (!engine) return false;
    // RunFunction gets from a function to its runtime through this pointer.
    engine->SetUserData(this, UserDataType);
    // Set before the types and functions are registered, so that complaints about them reach the
    // log.
    if (engine->SetMessageCallback(asMETHOD(CRuntime, ReportMessage), this, asCALL_THISCALL) < 0)
        return false;
    // With automatic collection off, objects that refer to each other in a circle stay until
    // GarbageCollectStep, GarbageCollectFull or the end of the runtime collects them.
    const std::pair<asEEngineProp, asPWORD> properties[] = {
        {asEP_AUTO_GARBAGE_COLLECT, false},   {asEP_ALLOW_UNSAFE_REFERENCES, false},
        {asEP_OPTIMIZE_BYTECODE, true},       {asEP_MAX_STACK_SIZE, MaxStackSize},
        {asEP_MAX_CALL_STACK_SIZE, MaxCalls}, {asEP_MAX_NESTED_CALLS, MaxNestedRuns},
    };
    for (const auto& [property, value] : properties)
        if (engine->SetEngineProperty(property, value) < 0) return false;
    // The library asks for a context when it has to run script code by itself, as for the
    // destructor of a script object. Lending it from here puts such code under the same time
    // limit.
    engine->SetContextCallbacks(
        [](asIScriptEngine*, void* runtime) { return static_cast<CRuntime*>(runtime)->LendContext(); },
        [](asIScriptEngine*, asIScriptContext* lent, void* runtime) {
            static_cast<CRuntime*>(runtime)->TakeBackContext(lent);
        },
        this);

    // The string utilities work with strings and arrays, so both types have to be registered
    // before them.
    RegisterStdString(engine);
    RegisterScriptArray(engine, true);
    RegisterStdStringUtils(engine);
    RegisterScriptMath(engine);
    RegisterScriptHandle(engine);
    if (!files.Register(*engine) || !RegisterGlobals()) return false;

    context = engine->CreateContext();
    if (!context) return false;
    context->SetLineCallback(asMETHOD(CRuntime, OnStep), this, asCALL_THISCALL);
    context->SetExceptionCallback(asMETHOD(CRuntime, ReportException), this, asCALL_THISCALL);
    builder_ = std::make_unique<CScriptBuilder>();
    // Included files go through LoadFile as well and so get the same checks. A negative answer
    // makes the builder fail.
    builder_->SetIncludeCallback(
        [](const char* include, const char* from, CScriptBuilder*, void* runtime) {
            const std::string path = CScriptFiles::GetIncludePath(from, include);
            return static_cast<CRuntime*>(runtime)->LoadFile(path) ? 0 : -1;
        },
        this);
    return true;
}

bool CASEngine::CRuntime::RegisterGlobals() {
    const auto add = [this](const char* declaration, const asSFuncPtr& function) {
        return engine->RegisterGlobalFunction(declaration, function, asCALL_THISCALL_ASGLOBAL, this) >= 0;
    };
    bool ok = add("void print(const string &in)", asMETHOD(CRuntime, Print));
    // The new call stands before "&& ok", so each registration is tried even after one has failed,
    // and the log gets the messages of all of them.
    ok = add("double rand(double min=0,double max=1)", asMETHOD(CRuntime, GetRandom)) && ok;
    // A reference type without a size: scripts hold it by handle, and the two behaviours below
    // count the references.
    ok = engine->RegisterObjectType("bytecode", 0, asOBJ_REF) >= 0 && ok;
    for (const auto& [behaviour, function] : {std::pair(asBEHAVE_ADDREF, asFUNCTION(AddRefBytecode)),
                                              std::pair(asBEHAVE_RELEASE, asFUNCTION(ReleaseBytecode))})
        ok = engine->RegisterObjectBehaviour("bytecode", behaviour, "void f()", function,
                                             asCALL_CDECL_OBJFIRST) >= 0 &&
             ok;
    ok = add("bool exec(const string &in)", asMETHOD(CRuntime, RunText)) && ok;
    ok = add("bool exec(const bytecode &in)", asMETHOD(CRuntime, RunBytecode)) && ok;
    return add("bytecode@ compile(const string &in)", asMETHOD(CRuntime, CompileText)) && ok;
}

// Leaves the engine and the context in place, because scripts on the stack still use them. OnStep
// aborts these, while Run and Compile refuse new ones.
void CASEngine::CRuntime::Close() {
    isClosed_ = true;
    SetLog(nullptr);
    module = nullptr;
}

void CASEngine::CRuntime::Log(uint32_t type, std::string text, const char* section, int row,
                              int column) const {
    if (!log_) return;
    // A message about row 3, column 7 of main.as ends in " in main.as(3:7)".
    if (section && *section)
        text.append(" in ").append(section) += "(" + std::to_string(row) + ":" + std::to_string(column) + ")";
    log_->AddMessage(type, text.c_str());
}

void CASEngine::CRuntime::ReportMessage(const asSMessageInfo* message) {
    if (!message) return Log(2, "Unknown Error", nullptr, 0, 0);
    // Indexed by the library's message type, which is 0 for an error, 1 for a warning and 2 for
    // information.
    static constexpr std::pair<uint32_t, const char*> Types[] = {{0, "Error: "}, {1, "Warning: "}, {2, ""}};
    const auto& [type, prefix] = Types[message->type];
    Log(type, std::string(prefix) + message->message, message->section, message->row, message->col);
}

void CASEngine::CRuntime::ReportException(asIScriptContext* failed) {
    // What the script catches itself is no failure and stays out of the log.
    if (failed->WillExceptionBeCaught()) return;
    int column = 0;
    const char* section = nullptr;
    const int row = failed->GetExceptionLineNumber(&column, &section);
    Log(0, std::string("Exception: ") + failed->GetExceptionString(), section, row, column);
}

void CASEngine::CRuntime::OnStep(asIScriptContext* running) {
    if (!isClosed_ && !isOverdue_) {
        // Fifteen of sixteen statements end here without a look at the clock.
        if (++steps_ % StepsBetweenLooks) return;
        const uint64_t now = System::CPreciseCPUWatch::GetNow();
        // If three seconds pass between two looks, only a quarter of a second is counted.
        runTime_ += std::min(now - lastLook_, MaxLook);
        lastLook_ = now;
        if (runTime_ < maxRunTime) return;
        // Stays set until the next outermost run begins, so the message comes once, while scripts
        // further out are aborted at their next step.
        isOverdue_ = true;
        int column = 0;
        const char* section = nullptr;
        const int row = running->GetLineNumber(0, &column, &section);
        Log(0, "Exception: The script takes too long", section, row, column);
    }
    // Each of the scripts that called one another comes here.
    running->Abort();
}

void CASEngine::CRuntime::BeginRun() {
    // Only the outermost run sets the clock back. Nested ones use up its time, so a script gains
    // none by starting others.
    if (runs_++ > 0) return;
    runTime_ = 0;
    isOverdue_ = false;
    lastLook_ = System::CPreciseCPUWatch::GetNow();
}

void CASEngine::CRuntime::EndRun() {
    // The list is emptied before its objects are destroyed, so a destructor that begins a new run
    // finds a clean list and not one that is half cleared.
    if (--runs_ == 0) std::exchange(keptWhileRunning, {}).clear();
}

asIScriptContext* CASEngine::CRuntime::LendContext() {
    asIScriptContext* const lent = engine->CreateContext();
    if (!lent) return nullptr;
    lent->SetLineCallback(asMETHOD(CRuntime, OnStep), this, asCALL_THISCALL);
    // Begun only once there is a context, because the matching EndRun comes from TakeBackContext.
    BeginRun();
    return lent;
}

void CASEngine::CRuntime::TakeBackContext(asIScriptContext* lent) {
    // Released before the run ends, so what is kept while running outlives the context.
    lent->Release();
    EndRun();
}

bool CASEngine::CRuntime::StartNewModule(const char* name) {
    // After a failure there is no module instead of the old one, and EnsureModule tries again the
    // next time.
    module = nullptr;
    if (!builder_ || builder_->StartNewModule(engine, name) < 0) return false;
    module = builder_->GetModule();
    return true;
}

bool CASEngine::CRuntime::LoadFile(const std::string& path) {
    std::string code;
    const std::string file = files.Find(path, CScriptFiles::EUse::Read);
    // By this name it is included once, whatever way leads to it.
    if (!file.empty() && System::ReadFile(file.c_str(), code)) return AddSection(file.c_str(), code);
    // Covers both a path for which Find gives nothing and a file that cannot be read, and names
    // the path as it was asked for.
    engine->WriteMessage(path.c_str(), 0, 0, asMSGTYPE_ERROR,
                         ("Failed to open script file '" + path + "'").c_str());
    return false;
}

bool CASEngine::CRuntime::AddSection(const char* name, const std::string& code) {
    // Checks the text as it was written, before references are rewritten, so that rows and columns
    // fit the file.
    if (!CCodeCheck(*engine, name, code, 1).Run()) return false;
    // The builder looks a little further than the last character.
    const std::string text = ReadConstReferencesAsInput(*engine, code) + "\n\n\n";
    return builder_->AddSectionFromMemory(name, text.c_str(), static_cast<unsigned>(text.size())) >= 0;
}

bool CASEngine::CRuntime::Build() {
    // The library refuses to build nothing, but an empty script is no fault.
    constexpr const char* filling = "namespace _Filling_ { void f() {} }";
    builder_->AddSectionFromMemory("_Filling_", filling);
    // Building also runs the initial values of the script's global variables, so it counts as a
    // run and falls under the time limit.
    BeginRun();
    const bool isBuilt = builder_->BuildModule() >= 0;
    EndRun();
    return isBuilt;
}

// Puts the code into a function that returns the wanted type. It is compiled against the module,
// whose globals it can use, but is not added to it. The line break behind the code ends a comment
// on its last line, and the semicolon ends a statement that lacks one. Null comes back for code
// that fails.
CFunctionHolder CASEngine::CRuntime::Compile(const char* code, int resultType, const char* section) {
    if (isClosed_ || !context || !EnsureModule()) return nullptr;
    const char* const type = engine->GetTypeDeclaration(resultType, true);
    if (!type) return nullptr;
    // A line of its own for the declaration; the code starts at line 1.
    const std::string text = std::string(type) + " " + AnonymousName + "() {\n" + (code ? code : "") + "\n;}";
    asIScriptFunction* function = nullptr;
    const char* const name = section && *section ? section : AnonymousName;
    // The check takes the number of the first row and the library an offset to it. Both 0 and -1
    // make the added line row 0, so messages count the caller's code from 1.
    if (CCodeCheck(*engine, name, text, 0).Run())
        module->CompileFunction(name, ReadConstReferencesAsInput(*engine, text).c_str(), -1, 0, &function);
    return CFunctionHolder(function);
}

bool CASEngine::CRuntime::Run(asIScriptFunction& function, const CResult* result) {
    if (isClosed_ || !context) return false;
    // Called by a script: that one goes on afterwards.
    const bool isNested = context->GetState() == asEXECUTION_ACTIVE;
    if (isNested && context->PushState() < 0) return false;
    BeginRun();
    // A script that was aborted or ended by an exception is not finished, so its result is not
    // touched.
    const bool isFinished = context->Prepare(&function) >= 0 && context->Execute() == asEXECUTION_FINISHED;
    // Has to happen before the context is reset below, which frees the returned value.
    const bool isCopied = isFinished && (!result || CopyResult(*context, *result));
    if (isNested)
        context->PopState();
    else
        context->Unprepare();
    EndRun();
    return isCopied;
}

void CASEngine::CRuntime::Print(const std::string& text) {
    if (log_)
        log_->AddMessage(2, text.c_str());
    else
        std::fwrite(text.data(), 1, text.size(), stdout);
}

double CASEngine::CRuntime::GetRandom(double min, double max) {
    // The number is divided by 2 to the power of 32. With the defaults, 2147483648 gives 0.5, and
    // 4294967295 stays just below 1.
    return min + (max - min) * random.NextUInt32() / 4294967296.0;
}

// The calling script is still active here, so this is a nested run on its time. If the code fails,
// the caller gets false and can go on.
bool CASEngine::CRuntime::RunText(const std::string& code) {
    const CFunctionHolder function = Compile(code.c_str(), asTYPEID_VOID);
    return function && Run(*function, nullptr);
}

bool CASEngine::CRuntime::RunBytecode(CBytecode& bytecode) { return bytecode.Get().Run(nullptr); }

CBytecode* CASEngine::CRuntime::CompileText(const std::string& code) {
    CFunctionHolder function = Compile(code.c_str(), asTYPEID_VOID);
    if (!function) return nullptr;
    // A strong pointer would close a circle: the runtime owns the engine, whose variables may hold
    // this bytecode.
    return new CBytecode(new CASScript(weak_from_this(), std::move(function)));
}

// There is a runtime from the start, and Shutdown swaps in another, so it is used without a test
// for null. Its engine is null until Init.
CASEngine::CASEngine() : runtime_(std::make_shared<CRuntime>()) {}

CASEngine::~CASEngine() { Shutdown(); }

// Destructors of script objects run here.
void CASEngine::GarbageCollectStep() {
    // No other log is set here. The switch is needed to hold the runtime, as a destructor may shut
    // the engine down.
    const CLogSwitch kept(runtime_, nullptr);
    if (kept->engine) kept->engine->GarbageCollect(asGC_ONE_STEP);
}

void CASEngine::GarbageCollectFull() {
    const CLogSwitch kept(runtime_, nullptr);
    if (kept->engine) kept->engine->GarbageCollect(asGC_FULL_CYCLE);
}

bool CASEngine::Init(Core::IMessageLog* log) {
    // A second Init thus starts with a fresh runtime that has the same settings.
    Shutdown();
    const CLogSwitch logged(runtime_, log);
    return logged->Init();
}

void CASEngine::Shutdown() {
    if (!runtime_->engine) return;
    auto next = std::make_shared<CRuntime>();
    // The log, the random numbers, the folder and the time limit carry over. Modules, kept objects
    // and the OpenGL import do not.
    next->SetLog(runtime_->GetLog());
    next->random = runtime_->random;
    next->files = runtime_->files;
    next->maxRunTime = runtime_->maxRunTime;
    // A running script still holds the old runtime, which is destroyed when the last holder lets
    // go. Closing it makes the script stop at its next statement.
    if (runtime_->IsRunning()) runtime_->Close();
    // Afterwards next holds the old runtime and drops it on return, so destructors that run then
    // already meet the new one.
    runtime_.swap(next);
}

void CASEngine::SetMessageLog(Core::IMessageLog* log) { runtime_->SetLog(log); }
void CASEngine::SetFolder(const char* folder) { runtime_->files.SetFolder(folder ? folder : ""); }
void CASEngine::SetMaxRunTime(int ms) { runtime_->maxRunTime = static_cast<uint64_t>(ms) * 1000000; }

asIScriptEngine* CASEngine::GetEngine() const { return runtime_->engine; }
asIScriptContext* CASEngine::GetContext() const { return runtime_->context; }
asIScriptModule* CASEngine::GetModule() const { return runtime_->module; }

bool CASEngine::EnsureModule() { return runtime_->EnsureModule(); }

bool CASEngine::StartNewModule(const char* name, Core::IMessageLog* log) {
    // The temporary lives to the end of the statement, so the log is in place during the call.
    return CLogSwitch(runtime_, log)->StartNewModule(name);
}

bool CASEngine::LoadScriptFile(const char* path, Core::IMessageLog* log) {
    const CLogSwitch logged(runtime_, log);
    if (!path || !logged->EnsureModule()) return false;
    // If the host has named no folder, the first file loaded settles it, also for later files.
    if (!logged->files.HasFolder()) SetFolder(Core::CCharString(System::CFilePath(path).GetFolder(), true));
    return logged->LoadFile(path);
}

bool CASEngine::AddScriptSection(const char* name, const char* code, Core::IMessageLog* log) {
    const CLogSwitch logged(runtime_, log);
    return name && code && logged->EnsureModule() && logged->AddSection(name, code);
}

bool CASEngine::Build(Core::IMessageLog* log) {
    const CLogSwitch logged(runtime_, log);
    return logged->EnsureModule() && logged->Build();
}

bool CASEngine::RegisterGlobalProperty(const char* declaration, void* address, Core::IMessageLog* log) {
    const CLogSwitch logged(runtime_, log);
    // The library keeps the address and no copy of the value, so the variable has to stay as long
    // as the engine.
    return logged->engine && logged->engine->RegisterGlobalProperty(declaration, address) >= 0;
}

bool CASEngine::ImportLibrary(const char* name) {
    // A second import into the same runtime is refused like an unknown name.
    if (!runtime_->engine || !name || std::strcmp(name, "OpenGL") != 0 || runtime_->isOpenGLImported)
        return false;
    RegisterOpenGLApi(*runtime_->engine);
    return runtime_->isOpenGLImported = true;
}

bool CASEngine::IsOpenGLImported() const { return runtime_->isOpenGLImported; }

IASScript* CASEngine::CompileFunction(const char* code, Core::IMessageLog* log, const char* section) {
    return CompileFunction(code, asTYPEID_VOID, log, section);
}

IASScript* CASEngine::CompileFunction(const char* code, int resultType, Core::IMessageLog* log,
                                      const char* section) {
    CFunctionHolder function = CLogSwitch(runtime_, log)->Compile(code, resultType, section);
    // The caller owns the script. After a Shutdown its Run returns false.
    return function ? new CASScript(runtime_, std::move(function)) : nullptr;
}

bool CASEngine::ExecuteString(const char* code, Core::IMessageLog* log) {
    return ExecuteString(code, nullptr, asTYPEID_VOID, log);
}

bool CASEngine::ExecuteString(const char* code, void* result, int resultType, Core::IMessageLog* log) {
    const CLogSwitch logged(runtime_, log);
    const CFunctionHolder function = logged->Compile(code, resultType);
    // Compiled with the same type, so function and result agree as Run demands. A null target
    // drops the value.
    const CResult target{result, resultType};
    return function && logged->Run(*function, &target);
}

void CASEngine::KeepWhileRunning(std::shared_ptr<void> object) {
    // Outside of a run no EndRun would come to clear the list, so the object is let go at once.
    if (runtime_->IsRunning()) runtime_->keptWhileRunning.push_back(std::move(object));
}

void CASEngine::KeepUntilShutdown(std::shared_ptr<void> object) {
    runtime_->keptUntilShutdown.push_back(std::move(object));
}

bool CASEngine::RunFunction(asIScriptFunction& function) {
    auto* const found = static_cast<CRuntime*>(function.GetEngine()->GetUserData(UserDataType));
    // The lock also fails while the runtime is being destroyed, so functions called at that time
    // do not start.
    const std::shared_ptr<CRuntime> runtime = found ? found->weak_from_this().lock() : nullptr;
    if (!runtime || runtime->thread != std::this_thread::get_id()) return false;
    // The script may drop its last reference to the function while it runs.
    const CFunctionHolder kept = Share(function);
    return runtime->Run(function, nullptr);
}

} // namespace Brisk::AngelScriptEngine
