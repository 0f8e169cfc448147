/*
 * Runs a parser over a model file in up to two passes, which differ in the handlers registered,
 * and then works off what these have queued. Handlers put commands into a pre-link, a count and a
 * link queue and note collections and ids; Compile runs through them in that order and ends in
 * Reset, ready for the next file. Connections that carry values can be wrapped in a guard, which
 * asks the model where ids are looked up whether they would close a ring. With an outer model,
 * scripts and the parameter "alive" are left to the outermost one.
 */
#include "skin/model/SkinModelFactory.h"

#include "skin/model/CustomActionType.h"
#include "skin/model/IdList.h"
#include "skin/model/ModelElements.h"

namespace Brisk::AppEngine {
namespace {

using LinkCommand = CSkinModelFactory::LinkCommand;

// Binds a handler function of an element to one factory, since the parser hands over the
// attributes and nothing else. The factory is held by reference and must outlive its registration.
class CBeginCommand : public virtual CSkinParser::BeginHandler {
public:
    CBeginCommand(CSkinModelFactory& factory, CModelElement::Begin handler)
        : factory_(factory), handler_(handler) {}
    bool Execute(const Containers::IConstNamedAttributes& attributes) override {
        return handler_(factory_, attributes);
    }

private:
    CSkinModelFactory& factory_;
    CModelElement::Begin handler_;
};

class CEndCommand : public virtual CSkinParser::EndHandler {
public:
    CEndCommand(CSkinModelFactory& factory, CModelElement::End handler)
        : factory_(factory), handler_(handler) {}
    bool Execute() override { return handler_(factory_); }

private:
    CSkinModelFactory& factory_;
    CModelElement::End handler_;
};

// Disconnects what is connected to an object of a collection's item before that goes.
class CFollowItemCommand : public CSkinModelFactory::LinkCommand {
public:
    CFollowItemCommand(const CSkinModelFactory& factory, Core::IDisconnect& follower, const char* id)
        : factory_(factory), follower_(follower), id_(id) {}

    bool Execute() override {
        // Without an outer model the object is followed in the model itself. With one, nothing is
        // followed if both look-ups give the same object, as it then belongs to this very item. If
        // the id is missing here, or the outer model finds another object first, that one is
        // followed there.
        ISkinModel& model = factory_.GetModel();
        ISkinModel* const outer = factory_.GetOuterModel();
        // What is in the same item goes together. Of two objects with one id others find the first.
        const Runtime::IDynamicObject* const own = model.GetAllObjects().Find(id_.c_str());
        if (!outer || !own || own != outer->GetAllObjects().Find(id_.c_str()))
            model.AddDisconnect((outer ? *outer : model).FollowObject(id_.c_str(), follower_), 1);
        return true;
    }

private:
    const CSkinModelFactory& factory_;
    Core::IDisconnect& follower_;
    std::string id_;
};

constexpr const char* RingMessage = "These take their values from themselves: ";

// Has the dependency that a link makes while it is on, and keeps the link off that would close a ring.
class CLinkGuard : public virtual Core::IDisconnect {
public:
    using CNode = CDependencies::CNode;

    CLinkGuard(ISkinModel& model, CNode taker, CNode source, unsigned kinds, DataModel::CLinkSwitch& link,
               std::unique_ptr<Core::IDisconnect> dependency)
        : model_(model),
          taker_(std::move(taker)),
          source_(std::move(source)),
          kinds_(kinds),
          link_(link),
          dependency_(std::move(dependency)),
          listener_(this, &CLinkGuard::OnSwitched, &link.GetEnableChangedEvent()) {}

    // Listening ends first; otherwise a later switch of the link could add the dependency again.
    void Disconnect() override {
        listener_.Stop();
        dependency_.reset();
    }

private:
    void OnSwitched() {
        // The old dependency goes before the new one is asked for, so that the link never counts
        // twice. Switched off, it leaves none behind.
        dependency_.reset();
        if (!link_.IsEnabled()) return;
        std::string ring;
        dependency_ = model_.GetDependencies().Add(taker_, source_, kinds_, ring);
        if (dependency_) return;
        if (Core::IMessageLog* const log = model_.GetAllObjects().GetMessageLog())
            log->AddMessage(1, (RingMessage + ring + ". Link switched off.").c_str());
        // Should this raise the event once more, the nested call finds the link off and returns
        // with no dependency, so it cannot go round.
        link_.Enable(false);
    }

    ISkinModel& model_;
    const CNode taker_;
    const CNode source_;
    const unsigned kinds_;
    DataModel::CLinkSwitch& link_;
    // Null while the link is off.
    std::unique_ptr<Core::IDisconnect> dependency_;
    // The last member, so that it is made after all that OnSwitched uses and destroyed before it.
    Core::TEventListener<CLinkGuard> listener_;
};

// Makes a connection unless it closes a ring.
class CGuardedConnection : public CSkinModelFactory::LinkCommand {
public:
    using CNode = CDependencies::CNode;

    CGuardedConnection(CSkinModelFactory& factory, ISkinModel& lookupModel, CNode taker, CNode source,
                       unsigned kinds, DataModel::CLinkSwitch* link,
                       CSkinModelFactory::LinkCommand* connection)
        : factory_(factory),
          lookupModel_(lookupModel),
          taker_(std::move(taker)),
          source_(std::move(source)),
          kinds_(kinds),
          link_(link),
          connection_(connection) {}

    // A link that is off is connected without a dependency, and the guard asks for one when it is
    // switched on. Otherwise the ring is checked now: if b already takes from a, then a taking
    // from b is refused with a warning and the connection is never run. That still returns true,
    // so it does not fail Compile.
    bool Execute() override {
        std::unique_ptr<Core::IDisconnect> dependency;
        if (!link_ || link_->IsEnabled()) {
            std::string ring;
            dependency = lookupModel_.GetDependencies().Add(taker_, source_, kinds_, ring);
            if (!dependency) {
                factory_.Warn(RingMessage + ring + ". Connection left out.");
                return true;
            }
        }
        if (link_)
            dependency = std::make_unique<CLinkGuard>(lookupModel_, taker_, source_, kinds_, *link_,
                                                      std::move(dependency));
        // The dependency is not null here: without a link the check above has succeeded, and with
        // one it is the guard. Either end may go with its item, so both are followed. This appends
        // to the link queue, which may be the one running now.
        for (const CNode* const node : {&taker_, &source_})
            factory_.AddItemFollower(*dependency, node->id.c_str());
        // The model being built takes it over, while the followers queued above keep a reference
        // to it. So it must not be destroyed here.
        factory_.GetModel().AddDisconnect(dependency.release(), 1);
        return connection_->Execute();
    }

private:
    CSkinModelFactory& factory_;
    ISkinModel& lookupModel_;
    const CNode taker_;
    const CNode source_;
    const unsigned kinds_;
    // Null for a connection that cannot be switched, whose dependency is then not tied to a
    // switch.
    DataModel::CLinkSwitch* const link_;
    const std::unique_ptr<CSkinModelFactory::LinkCommand> connection_;
};

// Runs a command as if its element were being read.
class CPlacedCommand : public CSkinModelFactory::LinkCommand {
public:
    CPlacedCommand(CSkinMessageLog& log, CSkinPlace place, std::unique_ptr<LinkCommand> command)
        : log_(log), place_(std::move(place)), command_(std::move(command)) {}
    bool Execute() override {
        // Lasts until the command has returned, so that messages logged meanwhile name the place
        // noted when it was queued.
        const CSkinPlaceSwitch place(&log_, place_);
        return command_->Execute();
    }

private:
    CSkinMessageLog& log_;
    CSkinPlace place_;
    std::unique_ptr<LinkCommand> command_;
};

// All commands run before the first is destroyed, since later ones may point to earlier ones. They may add
// more.
template <class Commands>
bool RunAll(Commands& commands) {
    bool ok = true;
    // By index, with the size read anew each time, because a command may append to this list and
    // so move its storage; the commands themselves stay where they are. Execute stands left of &&
    // so that it runs after a failure too: results true, false, true give false, yet the third has
    // run.
    for (size_t i = 0; i < commands.size(); ++i)
        ok = commands[i]->Execute() && ok;
    commands.clear();
    return ok;
}

} // namespace

// Parser and model must not be null. The handlers of the second pass are registered at once, so a
// caller can also run the parser without PreParse or Parse.
CSkinModelFactory::CSkinModelFactory(Core::IMessageLog* log, CSkinParser* parser, ISkinModel* model,
                                     ISkinModel* outerModel)
    : log_(log), parser_(parser), model_(model), outerModel_(outerModel) {
    RegisterParseHandlers();
}

// Defined here because the map of custom action types needs the complete class to destroy its
// entries, and the header merely declares it.
CSkinModelFactory::~CSkinModelFactory() = default;

// Call it before elements are read: connections and guards take the place to look ids up when they
// are created, so those already queued would keep the former one.
void CSkinModelFactory::SetOuterModel(ISkinModel* outerModel) { outerModel_ = outerModel; }

void CSkinModelFactory::RegisterHandlers(bool preParse) {
    CModelElements::ForEach([&](const CModelElement& element) {
        // An element may lack a handler for a pass; then none is registered for it.
        if (const auto begin = preParse ? element.preParse : element.parse)
            parser_->RegisterElementBeginHandler(element.name, new CBeginCommand(*this, begin));
        if (const auto end = preParse ? element.preParseEnd : element.parseEnd)
            parser_->RegisterElementEndHandler(element.name, new CEndCommand(*this, end));
    });
}

void CSkinModelFactory::ExportVariables() {
    Containers::ForEachAttribute(
        constants_, [this](const char* name, const char* value) { parser_->SetVariable(name, value); });
}

bool CSkinModelFactory::RunPass(const char* path, bool preParse) {
    Info(preParse ? "Pre-Parsing the model..." : "Parsing the model...");
    // Clears the other pass's handlers, which would otherwise stay for elements that have none in
    // this pass.
    parser_->ResetElementHandlers();
    parser_->SetRootElementName("MODEL");
    RegisterHandlers(preParse);
    // Both passes read the same text, so slips are told in the second one alone and not twice.
    parser_->SetWarnOfSlips(!preParse);
    ExportVariables();
    return parser_->Parse(path);
}

bool CSkinModelFactory::PreParse(const char* path) {
    // What another file needed is none of this one's business.
    GetExposure().Clear();
    // After a failure the flag is false, so that a Parse with the flag set reads the ids anew.
    return isPreParsed_ = RunPass(path, true);
}

bool CSkinModelFactory::Parse(const char* path, bool preParse) {
    const bool isAllNeeded = isPreParsed_ || !preParse;
    // The pattern fits every id, so the second pass builds all objects. A fresh Parse with the
    // flag set skips this and runs both passes; without the flag there is one pass. The pattern
    // stays in the exposure until the next PreParse clears it.
    if (isAllNeeded) GetExposure().AddExposed("*");
    return ((isAllNeeded || PreParse(path)) && RunPass(path, false)) ||
           Fail("Fatal error: model parsing failed");
}

bool CSkinModelFactory::RegisterCustomActionFactory(const char* type, ICustomActionFactory* factory,
                                                    bool owned) {
    if (factory) factory->SetMessageLog(log_);
    // Made before the checks, so that an owned factory has an owner on each way out. If the type
    // is taken, the earlier entry stays and this one is destroyed.
    auto entry = std::make_unique<CCustomActionType>(*this, type, factory, owned);
    if (!type || !factory) return false;
    return customActionTypes_.emplace(type, std::move(entry)).second;
}

bool CSkinModelFactory::UnregisterCustomActionFactory(const char* type) {
    const auto found = customActionTypes_.Find(type);
    if (found == customActionTypes_.end()) return false;
    customActionTypes_.erase(found);
    return true;
}

CCustomActionType* CSkinModelFactory::FindCustomActionType(const char* type) const {
    const auto found = customActionTypes_.Find(type);
    return found == customActionTypes_.end() ? nullptr : found->second.get();
}

// These go into the queue without a place. A pre-link follower is run before the collections are
// linked, the others among the connections. The follower must live until then.
void CSkinModelFactory::AddItemFollower(Core::IDisconnect& follower, const char* id, bool isPreLink) {
    if (id)
        (isPreLink ? preLinkCommands_ : linkCommands_)
            .push_back(std::make_unique<CFollowItemCommand>(*this, follower, id));
}

CSkinModelFactory::LinkCommand* CSkinModelFactory::Guard(const CDependencies::CNode& taker,
                                                         const CDependencies::CNode& source, unsigned kinds,
                                                         DataModel::CLinkSwitch* link,
                                                         LinkCommand* connection) {
    // No kinds means that no values flow, so there is no ring to look for.
    if (kinds == 0) return connection;
    return new CGuardedConnection(*this, GetLookupModel(), taker, source, kinds, link, connection);
}

std::unique_ptr<CSkinModelFactory::LinkCommand> CSkinModelFactory::Place(LinkCommand* command,
                                                                         const char* id) const {
    // Owned from the first line on, whichever way it returns. The place is taken now because at
    // the time of Compile the parser has long left the element. Other logs, and a null one, get
    // the plain command.
    std::unique_ptr<LinkCommand> owned(command);
    auto* const log = dynamic_cast<CSkinMessageLog*>(log_);
    if (!log) return owned;
    return std::make_unique<CPlacedCommand>(*log, parser_->GetPlace(id), std::move(owned));
}

IAppScriptEngine* CSkinModelFactory::GetScriptEngine() {
    // If the engine cannot be made, the next call tries again.
    if (!scriptEngine_ && extensions_.scriptEngineFactory && !outerModel_) {
        scriptEngine_ = extensions_.scriptEngineFactory->Create();
        if (!scriptEngine_) return nullptr;
        scriptEngine_->SetFolder(parser_->GetRootFolder());
        // The model owns the engine; the factory keeps a bare pointer, which Reset forgets.
        model_->AddDisconnect(scriptEngine_, 1);
    }
    return scriptEngine_;
}

Core::ICommand* CSkinModelFactory::AddScript(const char* code, const char* ownerId, const char* id) {
    IAppScriptEngine* const engine = GetScriptEngine();
    if (!engine) return nullptr;
    std::string place = parser_->GetCurrentElementName();
    // For an element ACTION with the id "play" the place reads: ACTION 'play'. Without an id it is
    // ACTION alone.
    if (id && *id) place += " '" + std::string(id) + "'";
    return engine->AddInlineCode(code ? code : "", ownerId, place);
}

bool CSkinModelFactory::OnModelBegin(const Containers::IConstNamedAttributes& attributes) {
    const int refreshTime = Containers::GetIntAttribute(attributes, "refresh_time_ms", -1);
    // Reaches just the objects that are in the model before its elements are read. With
    // refresh_time_ms 50 and clock_refresh_time 200, "clock" gets 200 and the others 50. The value
    // -1, given or by default, leaves an object as it is.
    Runtime::ForEachObject(model_->GetAllObjects(), [&](const char* id, Runtime::IDynamicObject& object) {
        auto* const refreshed =
            static_cast<Core::IRefreshTime*>(object.GetInterface(Core::IRefreshTime::InterfaceId));
        if (!refreshed) return;
        const std::string attribute = std::string(id) + "_refresh_time";
        const int time = Containers::GetIntAttribute(attributes, attribute.c_str(), refreshTime);
        if (time != -1) refreshed->SetRefreshTime(time);
    });
    model_->SetId(attributes.GetValue("id"));
    if (outerModel_ || GetExposure().GetParamFlags("alive") == 0) return true;
    // From an earlier file.
    if (model_->GetAllObjects().Find("alive")) return true;

    using namespace DataModel;
    const Objects::CParamInfo info(Objects::EParamType::Boolean, "", "", "",
                                   new Objects::CEnumToText("asleep;alive"), nullptr, 0, 1, 0);
    Core::IEnable* const enable = model_;
    // The event is the model's own, so that listeners also hear of changes made past the
    // parameter.
    Core::IEventProvider* const changed = &model_->GetEnableChangedEvent();
    if (extensions_.isAliveWritable) {
        auto* const alive = new TCaptureValueWrapper(enable, &Core::IEnable::IsEnabled,
                                                     &Core::IEnable::Enable, nullptr, nullptr, changed);
        alive->GetInfo().CopyFrom(info);
        model_->AddParam("alive", alive, DefaultExposure, 1);
    } else {
        auto* const alive = new TConstCaptureValueWrapper(enable, &Core::IEnable::IsEnabled, changed);
        alive->GetInfo().CopyFrom(info);
        model_->AddConstParam("alive", alive, DefaultExposure, 1);
    }
    return true;
}

// No stage stops the next: each is called left of && and a failure is merely remembered. The
// objects must be in the outer model first, since ids are looked up there.
bool CSkinModelFactory::Compile(bool isLinkItem) {
    // A value that comes through a new connection may remove an item.
    const Core::CCallFromOutside call;
    bool ok = AddToOuterModel();
    Info("Pre-Linking objects (managing dynamic collections)...");
    ok = RunAll(preLinkCommands_) && ok;
    // An ordinary item, which has an outer model and is no link item, skips this stage.
    if (!outerModel_ || isLinkItem) ok = CompileCollections(isLinkItem) && ok;

    Info("Setting up collections count...");
    // A link item drops its counts without running them, and they have no part in the result.
    for (size_t i = 0; !isLinkItem && i < countCommands_.size(); ++i)
        countCommands_[i]->Execute();
    countCommands_.clear();

    Info("Linking objects...");
    ok = RunAll(linkCommands_) && ok;
    if (!isLinkItem) {
        StoreObjectsInformation();
        ok = BuildScripts() && ok;
    }
    Info("Cleaning...");
    Reset();
    // Comes last, when all is connected, and also after failures.
    if (enableAfterCompile_ && !isLinkItem) model_->Enable(true);
    return ok;
}

// The objects of a collection's item are found through the model around it.
bool CSkinModelFactory::AddToOuterModel() {
    bool ok = true;
    if (outerModel_)
        Runtime::ForEachObject(model_->GetAllObjects(), [&](const char* id, Runtime::IDynamicObject& object) {
            // An id that is refused makes the result false, but the remaining objects are still
            // added.
            ok = outerModel_->GetAllObjects().Add(id, &object, 0) && ok;
        });
    return ok;
}

bool CSkinModelFactory::CompileCollections(bool isLinkItem) {
    bool ok = true;
    Info("Pre-Compiling Collections...");
    for (ISkinCollection* const collection : collections_)
        ok = collection->Link() && ok;
    if (!outerModel_ && scriptEngine_) {
        Info("Pre-Compiling Script Model...");
        // Has to come between linking and unlinking, while the collections are still linked.
        ok = scriptEngine_->DeclareTypes(model_->GetAllObjects()) && ok;
    }
    // Inside a link item the collections stay linked. Otherwise all are disconnected before the
    // first is unlinked, so that none goes while another may still be connected to it.
    if (!isLinkItem) {
        for (ISkinCollection* const collection : collections_)
            collection->DisconnectLinkItem();
        for (ISkinCollection* const collection : collections_)
            collection->Unlink();
    }
    collections_.clear();
    return ok;
}

void CSkinModelFactory::StoreObjectsInformation() {
    Info("Storing objects information...");
    ForEachId(persistentIds_, [this](const char* id) {
        // The outer model is asked only if the own one has agreed. A refusal by either is a
        // warning and does not fail Compile.
        if (!model_->MakePersistent(id, true) || (outerModel_ && !outerModel_->MakePersistent(id, true)))
            Warn(std::string(id) + ": cannot make object persistent (already persistent or unknown object).");
    });
    ForEachId(exposedIds_, [this](const char* id) {
        if (!model_->Expose(id))
            Warn(std::string(id) + ": cannot expose object (already exposed or unknown object).");
    });
}

bool CSkinModelFactory::BuildScripts() {
    if (outerModel_ || !scriptEngine_) return true;
    Info("Building Script Model...");
    const bool ok = scriptEngine_->BindObjects(model_->GetAllObjects());
    Info("Compiling Scripts...");
    // Builds even if binding has failed, so that the log gets the messages of both.
    return scriptEngine_->Build(log_) && ok;
}

// Commands still queued are destroyed without being run. Named constants and custom action types
// stay for the next file, and so does the exposure, which PreParse clears.
void CSkinModelFactory::Reset() {
    persistentIds_.Clear();
    exposedIds_.Clear();
    isPreParsed_ = false;
    preLinkCommands_.clear();
    countCommands_.clear();
    linkCommands_.clear();
    // These are the model's, which may be cleared before the next parse.
    collections_.clear();
    openCollection_ = nullptr;
    scriptEngine_ = nullptr;
}

bool CSkinModelFactory::Fail(const std::string& message) const {
    if (log_) log_->AddMessage(0, message.c_str());
    return false;
}

void CSkinModelFactory::Warn(const std::string& message) const {
    if (log_) log_->AddMessage(1, message.c_str());
}

void CSkinModelFactory::Info(const char* message) const {
    if (log_) log_->AddMessage(2, message);
}

void CSkinModelFactory::Open(ISkinCollection* collection, bool isForEach) {
    // There is one place to wait in: opening another collection replaces one that still has no
    // item factory.
    openCollection_ = collection;
    isForEachOpen_ = isForEach;
    collections_.push_back(collection);
}

bool CSkinModelFactory::Attach(ISkinCollectionItemFactory* factory, bool isForEach) {
    std::unique_ptr<ISkinCollectionItemFactory> owned(factory);
    // The kinds must match. A FOREACH factory that meets an open COLLECTION is destroyed on
    // return, and the collection goes on waiting. The slot is emptied before the factory is handed
    // over.
    if (openCollection_ && isForEachOpen_ == isForEach)
        std::exchange(openCollection_, nullptr)->SetItemFactory(owned.release());
    return true;
}

void CSkinModelFactory::AppendIds(Core::CCharString& list, const char* ids) {
    if (!ids || !*ids) return;
    // Appending "b;c" to "a" gives "a;b;c". Empty input returns above, so no stray separators
    // arise.
    if (!list.IsEmpty()) list.Append(";");
    list.Append(ids);
}

void CSkinModelFactory::ExposeReferencedObject(const Containers::IConstNamedAttributes& attributes,
                                               const char* name) {
    GetExposure().AddExposed(attributes.GetValue(name));
}

void CSkinModelFactory::ExposeObjectsOfScript(const char* code, const char* ownerId) {
    // Asks the factory of engines, so that noting ids does not yet create an engine.
    if (code && extensions_.scriptEngineFactory)
        extensions_.scriptEngineFactory->ExposeObjects(code, ownerId, GetExposure());
}

void CSkinModelFactory::ExposeIdList(const char* ids) {
    ForEachId(ids, [this](const char* id) { GetExposure().AddExposed(id); });
}

} // namespace Brisk::AppEngine
