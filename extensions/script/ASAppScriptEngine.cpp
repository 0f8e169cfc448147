#include "extensions/script/ASAppScriptEngine.h"

#include "extensions/script/ScriptNames.h"
#include "skin/model/SkinModelFactory.h"

#include <angelscript.h>

#include <cctype>
#include <charconv>
#include <cstring>
#include <map>
#include <optional>
#include <string_view>
#include <utility>

namespace Brisk::AppEngineAngelScript {

using namespace AngelScript;
using AngelScriptEngine::CASCommand;
using AngelScriptEngine::CASEngine;
using Dictionary = AppEngine::ISkinDynamicObjectsDictionary;

// What scripts find under a name. The types are declared while a collection has one item that shows what is
// in all of them.
struct CObjectNode {
    using CNodes = std::map<std::string, std::unique_ptr<CObjectNode>>;

    // What the id of the object has behind that of the node around it.
    std::string idEnd;
    const Runtime::IDynamicObject* object = nullptr;
    // By name, and by index with its brackets.
    CNodes members;
    CNodes items;

    EProxyKind kind = ObjectProxy;
    std::string typeName;
    // In the block of the node around it.
    size_t offset = 0;
    size_t size = 0;

    // That of all items; null for anything but a collection.
    const CObjectNode* GetItem() const { return items.empty() ? nullptr : items.begin()->second.get(); }
};

namespace {

// One step of the way that an id describes: a name, or an index with its brackets.
struct CIdPart {
    std::string_view text;
    bool isIndex;
};

// Empty for an id that scripts cannot write.
std::vector<CIdPart> SplitId(std::string_view id) {
    std::vector<CIdPart> parts;
    for (size_t start = 0;; ++start) {
        size_t end = std::min(id.find_first_of(".[", start), id.size());
        if (end == start) return {};
        parts.push_back({id.substr(start, end - start), false});
        while (end < id.size() && id[end] == '[') {
            const size_t close = id.find(']', end);
            if (close == std::string_view::npos) return {};
            parts.push_back({id.substr(end, close + 1 - end), true});
            end = close + 1;
        }
        if (end == id.size()) return parts;
        if (id[end] != '.') return {};
        start = end;
    }
}

// The one word of the language that many objects are called by.
std::string GetScriptName(std::string_view name) {
    return std::string(name == "default" ? "defaultValue" : name);
}

std::string GetGlobalDeclaration(const CObjectNode& object, const std::string& name) {
    return "Brisk::" + object.typeName + " " + name;
}

// Takes over the creator's reference.
std::shared_ptr<void> Hold(CASProxyPool* pool) {
    return {pool, [](CASProxyPool* held) { held->Release(); }};
}

std::unique_ptr<CObjectNode> BuildTree(const Dictionary& objects) {
    auto root = std::make_unique<CObjectNode>();
    Runtime::ForEachObject(objects, [&](const char* id, const Runtime::IDynamicObject& object) {
        CObjectNode* node = root.get();
        for (const auto& [text, isIndex] : SplitId(id)) {
            auto& next = isIndex ? node->items[std::string(text)] : node->members[GetScriptName(text)];
            if (!next) next = std::make_unique<CObjectNode>();
            if (!isIndex) next->idEnd = (node == root.get() ? "" : ".") + std::string(text);
            node = next.get();
        }
        if (node != root.get()) node->object = &object;
    });
    return root;
}

bool RegisterBaseTypes(asIScriptEngine* engine) {
    bool ok = true;
    for (const EProxyKind kind : {ObjectProxy, EventProxy, ConstParamProxy, ParamProxy, ConstCurveProxy,
                                  CurveProxy, ConstStringProxy, StringProxy, ActionProxy})
        ok = RegisterType(engine, kind, nullptr, nullptr) && ok;
    return ok;
}

// Only as a whole word.
std::string ReplaceWord(std::string_view code, std::string_view word, std::string_view text) {
    constexpr std::string_view partsOfWords =
        "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_";
    const auto isPartOfWord = [&](size_t position) {
        return position < code.size() && partsOfWords.find(code[position]) != std::string_view::npos;
    };
    std::string result;
    size_t done = 0;
    for (size_t found = code.find(word); found != std::string_view::npos;
         found = code.find(word, found + word.size())) {
        if (isPartOfWord(found - 1) || isPartOfWord(found + word.size())) continue;
        result.append(code.substr(done, found - done)).append(text);
        done = found + word.size();
    }
    return result.append(code.substr(done));
}

std::string NameOwner(const char* code, const char* ownerId) {
    const std::string_view text(code ? code : "");
    return ownerId && *ownerId ? ReplaceWord(text, "this", ownerId) : std::string(text);
}

CASAppScriptEngineFactory factory;

// For all skins of the module.
[[maybe_unused]] const bool isRegistered = [] {
    AppEngine::CSkinModelFactory::GetExtensions().scriptEngineFactory = &factory;
    return true;
}();

} // namespace

// Declares classes for the objects. An engine that refuses a single declaration compiles no script any more,
// so each is tried on another engine first, and left out if that refuses it.
class CASAppScriptEngine::CTypes {
public:
    CTypes(CASEngine& engine, int& classCount) : engine_(engine), classCount_(classCount) {
        trial_.Init();
        RegisterBaseTypes(trial_.GetEngine());
        if (engine.IsOpenGLImported()) trial_.ImportLibrary("OpenGL");
    }

    void DeclareGlobals(CObjectNode& root) {
        DeclareMembers(root);
        Place(root, FindPlaces(root, [this](const std::string& declaration, size_t) {
                  return trial_.RegisterGlobalProperty(("Brisk::" + declaration).c_str(), this);
              }));
    }

private:
    // Where the members are that could be declared.
    using CPlaces = std::map<std::string, size_t>;
    struct CClass {
        std::string name;
        CPlaces places;
    };

    void DeclareMembers(CObjectNode& node) {
        for (auto& [name, member] : node.members)
            Declare(*member);
    }

    void Declare(CObjectNode& node) {
        node.kind = GetProxyKind(node.object);
        node.size = GetProxySize(node.kind);
        node.typeName = GetProxyTypeName(node.kind);
        if (node.kind != CollectionProxy) node.items.clear();
        if (node.items.size() > 1) node.items.erase(std::next(node.items.begin()), node.items.end());
        for (auto& [index, item] : node.items)
            Declare(*item);
        DeclareMembers(node);
        if (node.members.empty() && node.items.empty()) return;

        CClass& known = classes_[Describe(node)];
        if (known.name.empty()) known = DeclareClass(node);
        node.typeName = known.name;
        Place(node, known.places);
    }

    // The same for objects that can share a class, as most parameters do.
    static std::string Describe(const CObjectNode& node) {
        std::string text = node.typeName;
        if (const CObjectNode* const item = node.GetItem()) text += " of " + item->typeName;
        for (const auto& [name, member] : node.members)
            text += ";" + member->typeName + " " + name;
        return text;
    }

    CClass DeclareClass(const CObjectNode& node) {
        const std::string name = "_Class" + std::to_string(++classCount_);
        const CObjectNode* const item = node.GetItem();
        for (CASEngine* const engine : {&trial_, &engine_})
            RegisterType(engine->GetEngine(), node.kind, name.c_str(),
                         item ? item->typeName.c_str() : nullptr);
        return {name, FindPlaces(node, [&](const std::string& declaration, size_t place) {
                    return RegisterMember(trial_, name, declaration, place) &&
                           RegisterMember(engine_, name, declaration, place);
                })};
    }

    static bool RegisterMember(CASEngine& engine, const std::string& type, const std::string& declaration,
                               size_t place) {
        const CScriptNamespace brisk(*engine.GetEngine());
        return engine.GetEngine()->RegisterObjectProperty(type.c_str(), declaration.c_str(),
                                                          static_cast<int>(place)) >= 0;
    }

    // One behind the other, after the proxy of the object itself.
    template <class Register>
    CPlaces FindPlaces(const CObjectNode& node, Register tryRegister) const {
        CPlaces places;
        size_t end = node.size;
        for (const auto& [name, member] : node.members) {
            if (!IsIdentifier(name) || !tryRegister(member->typeName + " " + name, end)) continue;
            places.emplace(name, end);
            end += member->size;
        }
        return places;
    }

    static void Place(CObjectNode& node, const CPlaces& places) {
        for (auto next = node.members.begin(); next != node.members.end();) {
            const auto member = next++;
            const auto place = places.find(member->first);
            if (place == places.end()) {
                node.members.erase(member);
                continue;
            }
            member->second->offset = place->second;
            node.size += member->second->size;
        }
    }

    bool IsIdentifier(const std::string& name) const {
        asUINT length = 0;
        return trial_.GetEngine()->ParseToken(name.c_str(), name.size(), &length) == asTC_IDENTIFIER &&
               length == name.size();
    }

    CASEngine& engine_;
    int& classCount_;
    CASEngine trial_;
    std::map<std::string, CClass> classes_;
};

// The items of one collection.
class CASAppScriptEngine::CItems : public IASItems {
public:
    CItems(CASAppScriptEngine& engine, const CObjectNode* item, std::string collectionId)
        : engine_(engine), item_(item), collectionId_(std::move(collectionId)) {}

    CASProxyPool* CreateItem(int32_t index) override {
        auto* const pool = new CASProxyPool(item_ ? item_->size : 0);
        if (item_) engine_.Bind(*item_, collectionId_ + "[" + std::to_string(index) + "]", *pool, 0);
        return pool;
    }
    void ReleaseItem(CASProxyPool* pool) override { engine_.engine_.KeepWhileRunning(Hold(pool)); }

private:
    CASAppScriptEngine& engine_;
    const CObjectNode* item_;
    std::string collectionId_;
};

CASAppScriptEngine::CASAppScriptEngine(Core::IMessageLog* log) { engine_.SetMessageLog(log); }

CASAppScriptEngine::~CASAppScriptEngine() { CASAppScriptEngine::Disconnect(); }

bool CASAppScriptEngine::Init() {
    Disconnect();
    return engine_.Init() && RegisterBaseTypes(engine_.GetEngine());
}

Core::ICommand* CASAppScriptEngine::AddInlineCode(const char* code, const char* ownerId,
                                                  const std::string& place) {
    inlineCode_.push_back({NameOwner(code, ownerId), place, std::make_unique<CASCommand>()});
    return inlineCode_.back().command.get();
}

bool CASAppScriptEngine::DeclareTypes(const Dictionary& objects) {
    if (!engine_.GetEngine()) return true;
    declared_ = BuildTree(objects);
    hiddenNames_.clear();
    for (const auto& [name, member] : declared_->members)
        hiddenNames_.insert(name);
    CTypes(engine_, classCount_).DeclareGlobals(*declared_);
    for (const auto& [name, member] : declared_->members)
        hiddenNames_.erase(name);
    return true;
}

bool CASAppScriptEngine::BindObjects(Dictionary& objects) {
    if (!declared_) return true;
    ForgetObjects();
    objects_ = &objects;
    objects_->GetEntryAddedEvent().Connect(addedListener_);
    objects_->GetEntryRemovedEvent().Connect(removedListener_);

    auto* const pool = new CASProxyPool(declared_->size);
    engine_.KeepUntilShutdown(Hold(pool));
    bound_.push_back({std::move(declared_), pool});
    for (const auto& [name, member] : bound_.back().root->members) {
        Bind(*member, member->idEnd, *pool, member->offset);
        engine_.RegisterGlobalProperty(GetGlobalDeclaration(*member, name).c_str(),
                                       pool->GetBlock(member->offset));
    }
    return true;
}

// Every proxy that the classes have is made, whatever became of its object.
void CASAppScriptEngine::Bind(const CObjectNode& node, const std::string& id, CASProxyPool& pool,
                              size_t offset) {
    MakeProxy({&node, &pool, offset}, id, objects_->Find(id.c_str()));
    for (const auto& [name, member] : node.members)
        Bind(*member, id + member->idEnd, pool, offset + member->offset);
}

void CASAppScriptEngine::MakeProxy(const CPlace& place, const std::string& id,
                                   Runtime::IDynamicObject* object) {
    const auto& [node, pool, offset] = place;
    if (node->kind == CollectionProxy)
        new (pool->GetBlock(offset)) CASCollectionProxy(
            *pool, object ? Runtime::GetInterface<DataModel::IConstCollection>(*object) : nullptr,
            std::make_unique<CItems>(*this, node->GetItem(), id));
    else
        ConstructProxy(node->kind, pool->GetBlock(offset), *pool, object);
}

CASAppScriptEngine::CPlace CASAppScriptEngine::FindPlace(const char* id) const {
    const std::vector<CIdPart> parts = SplitId(id);
    if (parts.empty() || bound_.empty()) return {};
    const CObjectNode* node = bound_.back().root.get();
    CASProxyPool* pool = bound_.back().pool;
    size_t offset = 0;
    for (const auto& [text, isIndex] : parts) {
        if (isIndex) {
            uint32_t index = 0;
            const char* const end = text.data() + text.size() - 1;
            if (node->kind != CollectionProxy || std::from_chars(text.data() + 1, end, index).ptr != end ||
                text.size() < 3)
                return {};
            pool = static_cast<const CASCollectionProxy*>(pool->GetBlock(offset))->GetItemPool(index);
            node = node->GetItem();
            offset = 0;
            if (!pool || !node) return {};
        } else {
            const auto member = node->members.find(GetScriptName(text));
            if (member == node->members.end()) return {};
            node = member->second.get();
            offset += node->offset;
        }
    }
    return {node, pool, offset};
}

// Items of collections give objects to others, which may be there already, and take them along.
void CASAppScriptEngine::OnEntryAdded(Entry& entry) {
    const CPlace place = FindPlace(entry.id);
    if (!place.pool) return;
    place.pool->DestroyProxy(place.GetProxy());
    MakeProxy(place, entry.id, entry.object);
}

void CASAppScriptEngine::OnEntryRemoved(Entry& entry) {
    const CPlace place = FindPlace(entry.id);
    if (place.pool) place.GetProxy()->Cut();
}

void CASAppScriptEngine::ForgetObjects() {
    if (!objects_) return;
    objects_->GetEntryAddedEvent().DisconnectAll(&addedListener_);
    objects_->GetEntryRemovedEvent().DisconnectAll(&removedListener_);
    objects_ = nullptr;
}

bool CASAppScriptEngine::Build(Core::IMessageLog* log) {
    if (!engine_.Build(log)) return false;
    bool ok = true;
    for (auto& [code, place, command] : inlineCode_) {
        AngelScriptEngine::IASScript* const script =
            engine_.CompileFunction(code.c_str(), log, place.c_str());
        command->SetScript(script, 1);
        if (!script && log) ExplainHiddenNames(code, *log);
        code.clear();
        ok = script && ok;
    }
    return ok;
}

// What the language says about "log = 1" helps nobody.
void CASAppScriptEngine::ExplainHiddenNames(const std::string& code, Core::IMessageLog& log) const {
    for (const std::string& name : hiddenNames_) {
        if (ReplaceWord(code, name, "") == code) continue;
        const std::string text = "'" + name + "' means something else in scripts: they cannot use the object";
        log.AddMessage(1, text.c_str());
    }
}

void CASAppScriptEngine::Disconnect() {
    for (const CInlineCode& inlineCode : inlineCode_)
        inlineCode.command->SetScript(nullptr, 1);
    for (const CBoundObjects& bound : bound_)
        bound.pool->CutAll();
    ForgetObjects();
    // The pools go with the engine, or after the script that brought this about.
    engine_.Shutdown();
    bound_.clear();
    declared_.reset();
}

AppEngine::IAppScriptEngine* CASAppScriptEngineFactory::Create() const {
    auto engine = std::make_unique<CASAppScriptEngine>();
    return engine->Init() ? engine.release() : nullptr;
}

void CASAppScriptEngineFactory::ExposeObjects(const char* code, const char* ownerId,
                                              AppEngine::ISkinModelExposure& exposure) const {
    ExposeNames(NameOwner(code, ownerId), exposure);
}

void CASAppScriptEngineFactory::ExposeObjectsOfFile(const char* path, const char* folder,
                                                    AppEngine::ISkinModelExposure& exposure) const {
    ExposeNamesInFile(path, folder, exposure);
}

} // namespace Brisk::AppEngineAngelScript
