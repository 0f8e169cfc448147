#pragma once

#include "skin/model/ObjectLookup.h"
#include "skin/model/SkinModelExposure.h"

// Scripts of skins, where a module has an engine for them.
namespace Brisk::AppEngine {

class IScriptLoader {
public:
    virtual ~IScriptLoader() = default;
    // That of the skin, in which its scripts find files. Comes first.
    virtual void SetFolder(const char* path) = 0;
    virtual bool LoadScript(const char* path, Core::IMessageLog* log) = 0;
    // A library that comes with the engine, such as "OpenGL".
    virtual bool Import(const char* library) = 0;
    // Compiles all that was loaded and added.
    virtual bool Build(Core::IMessageLog* log) = 0;
};

class IAppScriptEngine : public virtual Core::IDisconnect, public virtual IScriptLoader {
public:
    // The command runs the code once the scripts are built, and stays with the engine. "this" in the code is
    // the owner, whose id may be null. The place is what messages call the code, such as "ACTION 'run'".
    virtual Core::ICommand* AddInlineCode(const char* code, const char* ownerId,
                                          const std::string& place) = 0;
    // What scripts will find, and then the objects themselves: the same ones, or more items of collections.
    virtual bool DeclareTypes(const ISkinDynamicObjectsDictionary& objects) = 0;
    virtual bool BindObjects(ISkinDynamicObjectsDictionary& objects) = 0;
};

class IAppScriptEngineFactory {
public:
    virtual ~IAppScriptEngineFactory() = default;
    // The caller's; null when there is none to be had.
    virtual IAppScriptEngine* Create() const = 0;
    // Tell, before the objects are made, which ones a piece of code or a script file may use. The owner is
    // that of AddInlineCode, the folder that of SetFolder.
    virtual void ExposeObjects(const char* code, const char* ownerId, ISkinModelExposure& exposure) const = 0;
    virtual void ExposeObjectsOfFile(const char* path, const char* folder,
                                     ISkinModelExposure& exposure) const = 0;
};

} // namespace Brisk::AppEngine
