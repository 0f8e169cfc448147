#pragma once

#include "extensions/angelscript/ASEngine.h"
#include "extensions/script/ASProxies.h"
#include "skin/model/ScriptEngine.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Brisk::AppEngineAngelScript {

struct CObjectNode;

// Gives a skin scripts in AngelScript. They see its objects by their ids: "dsp.gain" is the member gain of
// the variable dsp, and "list[2].value" is an element of list. Names that the language has other uses for are
// left out, but for "default", which is called defaultValue.
//
// Linking this folder into a module gives all its skins this engine.
class CASAppScriptEngine : public virtual AppEngine::IAppScriptEngine {
public:
    explicit CASAppScriptEngine(Core::IMessageLog* log = nullptr);
    CASAppScriptEngine(const CASAppScriptEngine&) = delete;
    CASAppScriptEngine& operator=(const CASAppScriptEngine&) = delete;
    ~CASAppScriptEngine() override;

    bool Init();

    void SetFolder(const char* path) override { engine_.SetFolder(path); }
    bool LoadScript(const char* path, Core::IMessageLog* log) override {
        return engine_.LoadScriptFile(path, log);
    }
    bool Import(const char* library) override { return engine_.ImportLibrary(library); }
    bool Build(Core::IMessageLog* log) override;

    Core::ICommand* AddInlineCode(const char* code, const char* ownerId, const std::string& place) override;
    bool DeclareTypes(const AppEngine::ISkinDynamicObjectsDictionary& objects) override;
    bool BindObjects(AppEngine::ISkinDynamicObjectsDictionary& objects) override;

    // Ends all scripts and lets go of the objects. The commands stay, and do nothing.
    void Disconnect() override;

private:
    using Entry = AppEngine::ISkinDynamicObjectsDictionary::Entry;
    class CTypes;
    class CItems;

    struct CInlineCode {
        std::string code;
        std::string place;
        std::unique_ptr<AngelScriptEngine::CASCommand> command;
    };
    // The objects that were declared together, and their proxies.
    struct CBoundObjects {
        std::unique_ptr<CObjectNode> root;
        CASProxyPool* pool;
    };

    // Where the proxy for an id lies; without a pool when there is none.
    struct CPlace {
        CASProxyBase* GetProxy() const { return static_cast<CASProxyBase*>(pool->GetBlock(offset)); }

        const CObjectNode* node = nullptr;
        CASProxyPool* pool = nullptr;
        size_t offset = 0;
    };

    void Bind(const CObjectNode& node, const std::string& id, CASProxyPool& pool, size_t offset);
    void MakeProxy(const CPlace& place, const std::string& id, Runtime::IDynamicObject* object);
    CPlace FindPlace(const char* id) const;
    void OnEntryAdded(Entry& entry);
    void OnEntryRemoved(Entry& entry);
    void ForgetObjects();
    void ExplainHiddenNames(const std::string& code, Core::IMessageLog& log) const;

    int classCount_ = 0;
    AngelScriptEngine::CASEngine engine_;
    std::unique_ptr<CObjectNode> declared_;
    // Of objects that scripts cannot use.
    std::set<std::string> hiddenNames_;
    std::vector<CBoundObjects> bound_;
    AppEngine::ISkinDynamicObjectsDictionary* objects_ = nullptr;
    Core::TArgCommand<CASAppScriptEngine, Entry&> addedListener_{this, &CASAppScriptEngine::OnEntryAdded};
    Core::TArgCommand<CASAppScriptEngine, Entry&> removedListener_{this, &CASAppScriptEngine::OnEntryRemoved};
    std::vector<CInlineCode> inlineCode_;
};

class CASAppScriptEngineFactory : public virtual AppEngine::IAppScriptEngineFactory {
public:
    AppEngine::IAppScriptEngine* Create() const override;
    void ExposeObjects(const char* code, const char* ownerId,
                       AppEngine::ISkinModelExposure& exposure) const override;
    void ExposeObjectsOfFile(const char* path, const char* folder,
                             AppEngine::ISkinModelExposure& exposure) const override;
};

} // namespace Brisk::AppEngineAngelScript
