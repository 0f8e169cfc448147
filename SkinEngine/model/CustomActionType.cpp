/*
 * Turns the attributes of an element into an action, in two passes. PreParse makes a throwaway
 * action and links it against a model that only notes the ids it asks for. CreateAction makes the
 * lasting one, hands it to the model and queues a command that links it later, when ids are looked
 * up in the dictionary. Both go through LinkAction, whose template argument decides what an id
 * yields.
 */
#include "SkinEngine/model/CustomActionType.h"

#include "SkinEngine/model/SkinModelFactory.h"

namespace Brisk::AppEngine {
namespace {

// What an action sees of the model. They differ in what comes of an id.
class CAppModel : public virtual IAppModelConnect {
public:
    explicit CAppModel(CSkinModelFactory& factory) : factory_(factory) {}
    System::IThreadInvoker& GetThreadInvoker() override { return *factory_.GetModel().GetThreadInvoker(); }
    System::ITimerProvider& GetTimerProvider() override { return *factory_.GetModel().GetTimerProvider(); }

protected:
    CSkinModelFactory& factory_;
};

class CPreProAppModel : public CAppModel {
public:
    using CAppModel::CAppModel;
    Runtime::IDynamicObject* GetObject(const char* id) override {
        factory_.GetExposure().AddExposed(id);
        return nullptr;
    }
};

class CLinkAppModel : public CAppModel {
public:
    using CAppModel::CAppModel;
    Runtime::IDynamicObject* GetObject(const char* id) override { return factory_.GetDictionary().Find(id); }
};

// The action has the given log only during Link and gets its earlier one back afterwards. The
// model lives on the stack here, so an action may keep the objects it was given but not the model
// itself.
template <class Model>
bool LinkAction(CSkinModelFactory& factory, ICustomAction& action, Core::IMessageLog* log) {
    Model model(factory);
    Core::IMessageLog* const previous = action.SetMessageLog(log);
    const bool ok = action.Link(model);
    action.SetMessageLog(previous);
    return ok;
}

class CCustomActionConnect : public virtual Core::TIReturnCommand<bool> {
public:
    CCustomActionConnect(CSkinModelFactory& factory, ICustomAction& action)
        : factory_(factory), action_(action) {}
    bool Execute() override { return LinkAction<CLinkAppModel>(factory_, action_, factory_.GetMessageLog()); }

private:
    CSkinModelFactory& factory_;
    ICustomAction& action_;
};

} // namespace

bool CCustomActionType::PreParse(const Containers::IConstNamedAttributes& attributes) const {
    const std::unique_ptr<ICustomAction> action(factory_.Get()->CreateAction(attributes));
    if (!action) return false;
    // The result does not matter: each id yields null here, so an action may well fail to link.
    // What counts is that its ids were noted.
    LinkAction<CPreProAppModel>(modelFactory_, *action, nullptr);
    action->Unlink();
    return true;
}

bool CCustomActionType::CreateAction(const Containers::IConstNamedAttributes& attributes) const {
    std::unique_ptr<ICustomAction> action(factory_.Get()->CreateAction(attributes));
    if (!action) return false;
    const char* const id = attributes.GetValue("id");
    if (!id || !*id)
        return modelFactory_.Fail("Cannot create action of type " + std::string(name_.GetString()) +
                                  ": id field is empty.");
    // An id with flags 0 gets no action, and that counts as success, since this pass builds only
    // what is needed.
    const uint32_t flags = modelFactory_.GetExposure().GetObjectFlags(id);
    if (flags == 0) return true;

    // Taken before release() empties the pointer, because the link command needs the action itself
    // and not the wrapper.
    ICustomAction& linked = *action;
    auto* const wrapper = new CCustomActionWrapper(action.release());
    // A refused action belongs to the model all the same, which would destroy it without unlinking it.
    if (!modelFactory_.GetModel().AddAction(id, wrapper, flags, 1)) return true;
    modelFactory_.AddLinkCommand(new CCustomActionConnect(modelFactory_, linked));
    modelFactory_.CreateEnabledParam(*wrapper, attributes, nullptr);
    CSkinModelFactory::ReadNameAndComment(wrapper->GetInfo(), attributes, nullptr);
    return true;
}

} // namespace Brisk::AppEngine
