#pragma once

#include "core/Command.h"
#include "core/MessageLog.h"
#include "core/Ownership.h"

#include <memory>

namespace AngelScript {
class asIScriptContext;
class asIScriptEngine;
class asIScriptFunction;
class asIScriptModule;
} // namespace AngelScript

// Scripts in AngelScript. They come with skins, so they may be wrong in every way: what they do ends with a
// message in the log, never with the host. Endless recursion and loops are ended too.
//
// Where an operation takes a message log, all messages meanwhile go there. Without one they go to the log
// that was set. All on the thread that called Init.
namespace Brisk::AngelScriptEngine {

// A compiled piece of code, to run any number of times. The code may destroy the object while it runs.
class IASScript {
public:
    // True when the code ran to its end.
    virtual bool Run(Core::IMessageLog* log) = 0;
    // Copies the result of the code there, if it is of that type.
    virtual bool Run(void* result, int resultType, Core::IMessageLog* log) = 0;
    virtual ~IASScript() = default;
};

// Runs a script, if it has one.
class CASCommand : public virtual Core::ICommand, public virtual Core::TOwnership<IASScript> {
public:
    explicit CASCommand(IASScript* script = nullptr, int ownership = 1, Core::IMessageLog* log = nullptr)
        : TOwnership(script, ownership), log_(log) {}

    void SetScript(IASScript* script, int ownership) { Set(script, ownership); }
    void Execute() override {
        if (IASScript* const script = Get()) script->Run(log_);
    }

private:
    Core::IMessageLog* log_;
};

// An AngelScript engine with what every skin gets: strings, arrays, mathematics, files, and the functions
// print, rand, exec and compile. Script files and sections gather until Build, which makes one module of
// them. Pieces of code that are compiled after that can use all that is in the module.
class CASEngine {
public:
    // How long scripts may keep their thread, in milliseconds. Time that they spend waiting for the user does
    // not count.
    static constexpr int MaxRunTime = 10000;

    CASEngine();
    CASEngine(const CASEngine&) = delete;
    CASEngine& operator=(const CASEngine&) = delete;
    virtual ~CASEngine();

    virtual void GarbageCollectStep();
    virtual void GarbageCollectFull();

    bool Init(Core::IMessageLog* log = nullptr);
    // A script may bring this about: it is ended, and what it uses stays until then.
    void Shutdown();

    void SetMessageLog(Core::IMessageLog* log);
    void SetMaxRunTime(int ms);
    // Where all files are that scripts can reach, but for those that the user chose. Without one it is the
    // folder of the first script file.
    void SetFolder(const char* folder);

    // Null before Init and after Shutdown.
    AngelScript::asIScriptEngine* GetEngine() const;
    AngelScript::asIScriptContext* GetContext() const;
    // Null until the first script.
    AngelScript::asIScriptModule* GetModule() const;

    // Starts a module without a name unless there is one.
    bool EnsureModule();
    // An existing module of that name is discarded.
    bool StartNewModule(const char* name, Core::IMessageLog* log = nullptr);
    // Files that it includes are looked for beside it.
    bool LoadScriptFile(const char* path, Core::IMessageLog* log = nullptr);
    bool AddScriptSection(const char* name, const char* code, Core::IMessageLog* log = nullptr);
    bool Build(Core::IMessageLog* log = nullptr);

    // An engine that refuses one declaration compiles nothing from then on.
    bool RegisterGlobalProperty(const char* declaration, void* address, Core::IMessageLog* log = nullptr);
    // "OpenGL". False for any other name and after the first time.
    bool ImportLibrary(const char* name);
    bool IsOpenGLImported() const;

    // The caller's; null when the code is wrong. It may outlive the engine, and does nothing then. Messages
    // say that they are about the section.
    IASScript* CompileFunction(const char* code, Core::IMessageLog* log = nullptr,
                               const char* section = nullptr);
    IASScript* CompileFunction(const char* code, int resultType, Core::IMessageLog* log = nullptr,
                               const char* section = nullptr);
    // True when the code ran to its end.
    bool ExecuteString(const char* code, Core::IMessageLog* log = nullptr);
    bool ExecuteString(const char* code, void* result, int resultType, Core::IMessageLog* log = nullptr);

    // For objects that scripts use: keep one until no script runs any more, or until the engine is gone.
    void KeepWhileRunning(std::shared_ptr<void> object);
    void KeepUntilShutdown(std::shared_ptr<void> object);

    // Runs a function without arguments in the engine that it belongs to, also from inside of another script.
    // False on any thread but the engine's.
    static bool RunFunction(AngelScript::asIScriptFunction& function);

private:
    class CRuntime;
    class CLogSwitch;
    class CASScript;

    std::shared_ptr<CRuntime> runtime_;
};

} // namespace Brisk::AngelScriptEngine
