#pragma once

#include "datamodel/EnumToText.h"
#include "datamodel/Reverse.h"
#include "datamodel/links/ParamMuxFunctions.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "math/FunctionsAggregate.h"
#include "skin/model/CollectionItemFactory.h"
#include "skin/model/ConnectCommands.h"
#include "skin/model/ScriptEngine.h"
#include "skin/model/SkinModel.h"
#include "skin/parser/SkinParser.h"

#include <memory>
#include <string>
#include <vector>

namespace Brisk::AppEngine {

class CCustomActionType;
class ICustomActionFactory;

// What a module brings along for its skins beyond the elements. Whatever that is joins while the module
// loads.
struct CSkinModelExtensions {
    IAppScriptEngineFactory* scriptEngineFactory = nullptr;
    // Lets skins put their model to sleep through "alive".
    bool isAliveWritable = false;
    // Shows a message. Null where there is no user.
    void (*tellUser)(const std::string& text) = nullptr;
};

// Builds a skin model from MODEL elements, which a parser reads for it, in three stages: PreParse notes which
// ids the elements refer to; Parse builds the objects with such an id, and queues the connections between
// them; Compile, at the end of a MODEL, makes the connections and enables the model.
//
// The handlers of the elements lie in files of their own (see ModelElements.h) and work through the second
// half of this interface. Whatever goes wrong is told to the message log, and the build goes on.
//
// On the thread of the model. Nothing but the handed over commands and factories is owned.
//
// SkinModelFactory.cpp has the stages, ElementAttributes.cpp what elements share in reading their
// attributes.
class CSkinModelFactory {
public:
    using LinkCommand = Core::TIReturnCommand<bool>;

    // The log may be null. With an outer model the target is one item of a collection in it: ids are then
    // looked up there.
    CSkinModelFactory(Core::IMessageLog* log, CSkinParser* parser, ISkinModel* model,
                      ISkinModel* outerModel = nullptr);
    CSkinModelFactory(const CSkinModelFactory&) = delete;
    CSkinModelFactory& operator=(const CSkinModelFactory&) = delete;
    ~CSkinModelFactory();

    void SetOuterModel(ISkinModel* outerModel);

    // Register the handlers of a pass with the parser. Others of the same name are replaced.
    void RegisterParseHandlers() { RegisterHandlers(false); }
    void RegisterPreParseHandlers() { RegisterHandlers(true); }
    // Texts that elements find as variables of the parser. ExportVariables comes before every Parse of the
    // parser.
    Containers::INamedAttributes& GetNamedConstants() { return constants_; }
    void ExportVariables();

    // Read a file whose root is a MODEL.
    bool PreParse(const char* path);
    // With `preParse` only objects that somebody needs are built. After a PreParse by the caller, who used it
    // to find out what to add to the model, or without the flag, all are.
    bool Parse(const char* path, bool preParse);
    // A link item of a collection only shows whether its content links.
    bool Compile(bool isLinkItem);
    // Drops what is queued and noted, also by the end of Compile.
    void Reset();
    // Whether Compile enables the model, as it does unless told otherwise.
    void SetEnableAfterCompile(bool enable) { enableAfterCompile_ = enable; }

    // ACTION elements of that type are then made by the factory. False when the type is taken; an owned
    // factory is destroyed then.
    bool RegisterCustomActionFactory(const char* type, ICustomActionFactory* factory, bool owned);
    bool UnregisterCustomActionFactory(const char* type);
    // Null for an unknown type.
    CCustomActionType* FindCustomActionType(const char* type) const;

    static void SetExtensions(const CSkinModelExtensions& extensions) { extensions_ = extensions; }
    static CSkinModelExtensions& GetExtensions() { return extensions_; }
    // Made when first asked for. Null where the module has none, and inside of collections.
    IAppScriptEngine* GetScriptEngine();
    // A piece of code in the current element, of which messages speak by its name and the id. "this" in the
    // code is the owner. Both ids may be null. The command is the engine's; null without an engine.
    Core::ICommand* AddScript(const char* code, const char* ownerId, const char* id);

    // The begin of a MODEL, for elements that have a model without being one.
    bool OnModelBegin(const Containers::IConstNamedAttributes& attributes);

    // For handlers of elements.

    Core::IMessageLog* GetMessageLog() const { return log_; }
    CSkinParser& GetParser() const { return *parser_; }
    // Where objects are added.
    ISkinModel& GetModel() const { return *model_; }
    ISkinModel* GetOuterModel() const { return outerModel_; }
    // Where ids are looked up, and what the skin refers to: those of the outer model, if any.
    ISkinDynamicObjectsDictionary& GetDictionary() const { return GetLookupModel().GetAllObjects(); }
    ISkinModelExposure& GetExposure() const { return GetLookupModel().GetExposure(); }

    // Tells the log an error; always false.
    bool Fail(const std::string& message) const;
    void Warn(const std::string& message) const;

    // Calls the member of the target with the object of that id, once all objects exist. The member takes
    // a pointer, a reference, or the id and a reference. A target that can be disconnected is so before the
    // object goes with its item of a collection.
    template <class T, class Member>
    void Connect(T* target, Member member, const char* id) {
        AddConnection(target, CreateConnection(target, member, id), id);
    }
    // The same where `taker` then takes values from `source`. When these would come from the taker itself, a
    // warning names the ring, and this connection is left out. A link that is off stays off instead, when it
    // is switched on in such a case. With no kinds it is as the one above.
    template <class T, class Member>
    void ConnectTaker(const CDependencies::CNode& taker, const CDependencies::CNode& source, unsigned kinds,
                      T* target, Member member, const char* id) {
        DataModel::CLinkSwitch* link = nullptr;
        if constexpr (std::is_convertible_v<T*, DataModel::CLinkSwitch*>) link = target;
        AddConnection(target, Guard(taker, source, kinds, link, CreateConnection(target, member, id)), id);
    }
    // The latter part of that, for what is connected in another way, or already among the pre-link commands.
    void AddItemFollower(Core::IDisconnect& follower, const char* id, bool isPreLink = false);
    // Compile runs these in their order and destroys them after the last one: what links collections, then
    // what sets their counts, then all other connections.
    // Messages of the first and the last tell where the element that adds them is written, and the attribute
    // that the id is from.
    void AddPreLinkCommand(LinkCommand* command, const char* id = "") {
        preLinkCommands_.push_back(Place(command, id));
    }
    void AddCountCommand(Core::ICommand* command) { countCommands_.emplace_back(command); }
    void AddLinkCommand(LinkCommand* command, const char* id = "") {
        linkCommands_.push_back(Place(command, id));
    }

    // A collection of the model, from the begin of its element. It waits for the item factory.
    void OpenCollection(ISkinCollection* collection) { Open(collection, false); }
    void OpenForEach(ISkinCollection* collection) { Open(collection, true); }
    // At the end of the element: give the factory to the collection that waits, or destroy it. Always true.
    bool AttachCollectionItemFactory(ISkinCollectionItemFactory* factory) { return Attach(factory, false); }
    bool AttachForEachItemFactory(ISkinCollectionItemFactory* factory) { return Attach(factory, true); }
    // For the first pass: the attributes of the collection whose content is being recorded.
    Containers::CNamedAttributes& GetRecordedElement() { return recordedElement_; }

    // Objects whose values are saved with the model, and objects for other models. Ids separated by ';'.
    void AddPersistentObject(const char* ids) { AppendIds(persistentIds_, ids); }
    void AddExposedObject(const char* ids) { AppendIds(exposedIds_, ids); }

    // Note that ids are needed.
    void ExposeReferencedObject(const Containers::IConstNamedAttributes& attributes, const char* name);
    // Separated by ';'; may be null.
    void ExposeIdList(const char* ids);
    // What a piece of code may use. Both may be null; the owner is that of AddScript.
    void ExposeObjectsOfScript(const char* code, const char* ownerId);

    // Groups of attributes. The prefix, which may be null, stands before the name of each.

    // "persistent" and "exposed" of an object, and what the first pass needs to know of them; always true.
    void ReadPersistentAndExposed(const char* id, const Containers::IConstNamedAttributes& attributes);
    bool ExposeIfPersistentOrExposed(const Containers::IConstNamedAttributes& attributes);

    // How numbers become texts. What is not given is switched off. Always true.
    bool ReadValueFormat(DataModel::Objects::CParamValueToText& target,
                         const Containers::IConstNamedAttributes& attributes) const;
    // Type, range, texts and enumeration. The model keeps a string with the texts of the enumeration, through
    // which the info shows its values: add the owner of the info to the model after this, so that it dies
    // first.
    bool ReadParamInfo(DataModel::Objects::IParamInfo& info,
                       const Containers::IConstNamedAttributes& attributes, const char* prefix);
    template <class Info>
    static void ReadNameAndComment(Info& info, const Containers::IConstNamedAttributes& attributes,
                                   const char* prefix) {
        const std::string start = prefix ? prefix : "";
        info.SetName(attributes.GetValue((start + "name").c_str()));
        info.SetComment(attributes.GetValue((start + "comment").c_str()));
    }

    // Set a property of the element's object from its attribute, and let the skin reach it as the parameter
    // "<id>.<attribute>". Add the object to the model before.
    bool CreateEnabledParam(Core::IEnable& object, const Containers::IConstNamedAttributes& attributes,
                            const char* prefix);
    bool CreateReverseParam(DataModel::IReverse& object, const Containers::IConstNamedAttributes& attributes,
                            const char* prefix);
    // The attribute is "refresh_time_ms" when null.
    bool CreateRefreshTimeParam(Core::IRefreshTime& object,
                                const Containers::IConstNamedAttributes& attributes, const char* attribute);

    // The parameter "<id>.<property>" over members of an object, if the skin refers to it; true without an
    // id. Without an event the parameter notifies what is set through itself.
    template <class Owner, class Getter, class Setter>
    bool AddPropertyParam(const char* id, const char* property,
                          const DataModel::Objects::IConstParamInfo& info, Owner* owner, Getter getter,
                          Setter setter, Core::IEventProvider* changed = nullptr) {
        if (!id || !*id) return true;
        const std::string name = std::string(id) + "." + property;
        const uint32_t flags = GetExposure().GetParamFlags(name.c_str());
        if (flags == 0) return true;
        auto* const param =
            new DataModel::TCaptureValueWrapper(owner, getter, setter, nullptr, nullptr, changed);
        param->GetInfo().CopyFrom(info);
        return model_->AddParam(name.c_str(), param, flags, 1);
    }
    // The same for a bool that shows as one of two texts, such as "running;paused".
    template <class Owner, class Getter, class Setter>
    bool AddSwitchParam(const char* id, const char* property, const char* texts, Owner* owner, Getter getter,
                        Setter setter, Core::IEventProvider* changed = nullptr) {
        const std::string name = std::string(id ? id : "") + "." + property;
        const DataModel::Objects::CParamInfo info(DataModel::Objects::EParamType::Boolean, name.c_str(), "",
                                                  "", new DataModel::Objects::CEnumToText(texts), nullptr, 0,
                                                  1, (owner->*getter)());
        return AddPropertyParam(id, property, info, owner, getter, setter, changed);
    }

    // "mux_function" of links with many sources. The mean for any unknown text.
    static DataModel::Objects::MuxFunction
    GetParamMuxFunction(const Containers::IConstNamedAttributes& attributes);
    // The caller's; null when none is named.
    static Math::TNFunctionsAggregate<Math::IFunction>*
    CreateCurveMuxFunction(const Containers::IConstNamedAttributes& attributes);

private:
    template <class Command>
    using TCommands = std::vector<std::unique_ptr<Command>>;

    template <class T, class C, class S>
    LinkCommand* CreateConnection(T* target, void (C::*member)(S*), const char* id) const {
        return new TConnectCommand<T, S>(&GetDictionary(), target, member, id);
    }
    template <class T, class C, class S>
    LinkCommand* CreateConnection(T* target, void (C::*member)(S&), const char* id) const {
        return new TConnectByRefCommand<T, S>(&GetDictionary(), target, member, id);
    }
    template <class T, class C, class S>
    LinkCommand* CreateConnection(T* target, void (C::*member)(const char*, S&), const char* id) const {
        return new TConnectByRefWithIdCommand<T, S>(&GetDictionary(), target, member, id);
    }
    LinkCommand* Guard(const CDependencies::CNode& taker, const CDependencies::CNode& source, unsigned kinds,
                       DataModel::CLinkSwitch* link, LinkCommand* connection);
    template <class T>
    void AddConnection(T* target, LinkCommand* command, const char* id) {
        // The follower first: in a model at work, to connect may be enough to make the item go.
        if constexpr (std::is_convertible_v<T*, Core::IDisconnect*>) AddItemFollower(*target, id);
        AddLinkCommand(command, id);
    }

    std::unique_ptr<LinkCommand> Place(LinkCommand* command, const char* id) const;
    ISkinModel& GetLookupModel() const { return outerModel_ ? *outerModel_ : *model_; }
    void RegisterHandlers(bool preParse);
    bool RunPass(const char* path, bool preParse);
    void Open(ISkinCollection* collection, bool isForEach);
    bool Attach(ISkinCollectionItemFactory* factory, bool isForEach);
    static void AppendIds(Core::CCharString& list, const char* ids);
    void Info(const char* message) const;

    bool AddToOuterModel();
    bool CompileCollections(bool isLinkItem);
    void StoreObjectsInformation();
    bool BuildScripts();

    static inline CSkinModelExtensions extensions_;

    TCommands<LinkCommand> preLinkCommands_;
    std::vector<ISkinCollection*> collections_;
    TCommands<Core::ICommand> countCommands_;
    TCommands<LinkCommand> linkCommands_;
    Core::CCharString persistentIds_;
    Core::CCharString exposedIds_;
    Core::IMessageLog* log_;
    CSkinParser* parser_;
    ISkinModel* model_;
    ISkinModel* outerModel_;
    // The model's.
    IAppScriptEngine* scriptEngine_ = nullptr;
    bool isPreParsed_ = false;
    // Between the begin and the end of a COLLECTION or FOREACH.
    ISkinCollection* openCollection_ = nullptr;
    bool isForEachOpen_ = false;
    Containers::CNamedAttributes recordedElement_;
    Containers::CNamedAttributes constants_;
    Containers::TStringMap<std::unique_ptr<CCustomActionType>> customActionTypes_;
    bool enableAfterCompile_ = true;
};

} // namespace Brisk::AppEngine
