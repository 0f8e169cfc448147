/*
 * A script engine and its factory that run no scripts but append each recorded call to one string,
 * closed by a semicolon. A test can then compare the whole order of loading, building, declaring,
 * binding and disconnecting with a single text.
 */
#pragma once

#include "skin/model/ScriptEngine.h"
#include "tests/core/system/Fakes.h"

#include <filesystem>
#include <string>

namespace Brisk::AppEngine {

// Writes down what the factory does with it, and the code that runs.
class CFakeScriptEngine : public virtual IAppScriptEngine {
public:
    // The string belongs to the caller and must outlive the engine, because the destructor writes
    // to it too.
    explicit CFakeScriptEngine(std::string& calls) : calls_(calls) {}
    ~CFakeScriptEngine() override { calls_ += "destroy;"; }
    void SetFolder(const char*) override {}
    bool LoadScript(const char* path, Core::IMessageLog*) override {
        // Only the file name is written, so the text does not depend on the folder.
        calls_ += "load " + std::filesystem::path(path).filename().string() + ";";
        return true;
    }
    bool Import(const char*) override { return true; }
    bool Build(Core::IMessageLog*) override {
        calls_ += "build;";
        return true;
    }
    Core::ICommand* AddInlineCode(const char* code, const char* ownerId, const std::string&) override {
        const std::string call = (ownerId ? std::string(ownerId) + ":" : "") + code + ";";
        // Nothing is written until the command runs: code "f()" of owner "b" then adds "b:f();",
        // and without an owner just "f();". The engine owns the command, so the returned pointer
        // is valid as long as the engine is.
        commands_.push_back(std::make_unique<System::CCall>([this, call] { calls_ += call; }));
        return commands_.back().get();
    }
    bool DeclareTypes(const ISkinDynamicObjectsDictionary&) override {
        calls_ += "declare;";
        return true;
    }
    bool BindObjects(ISkinDynamicObjectsDictionary&) override {
        calls_ += "bind;";
        return true;
    }
    void Disconnect() override { calls_ += "disconnect;"; }

private:
    std::string& calls_;
    std::vector<std::unique_ptr<Core::ICommand>> commands_;
};

class CFakeScriptEngineFactory : public IAppScriptEngineFactory {
public:
    explicit CFakeScriptEngineFactory(std::string& calls) : calls_(calls) {}
    // Engines of one factory share the string, so their calls appear in one sequence.
    IAppScriptEngine* Create() const override { return new CFakeScriptEngine(calls_); }
    void ExposeObjects(const char*, const char*, ISkinModelExposure&) const override {}
    void ExposeObjectsOfFile(const char*, const char*, ISkinModelExposure&) const override {}

private:
    std::string& calls_;
};

} // namespace Brisk::AppEngine
