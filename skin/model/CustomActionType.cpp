/*
 * Creates actions of an application's own type from their attributes, once for each pass over the
 * skin. The first pass links a temporary action to a model that only notes what it looks up. The
 * second wraps a lasting action for the model and queues a command that links it later.
 */
#include "skin/model/CustomActionType.h"

#include "skin/model/AppModelConnect.h"

namespace Brisk::AppEngine {
namespace {

class CCustomActionConnect : public virtual Core::TIReturnCommand<bool> {
public:
    CCustomActionConnect(CSkinModelFactory& factory, ICustomAction& action, Core::IDisconnect& wrapper)
        : factory_(factory), action_(action), wrapper_(wrapper) {}
    bool Execute() override {
        return LinkToModel(action_, CLinkAppModel(factory_, wrapper_), factory_.GetMessageLog());
    }

private:
    // The command owns none of these, so they must live until it has run.
    CSkinModelFactory& factory_;
    ICustomAction& action_;
    Core::IDisconnect& wrapper_;
};

} // namespace

bool CCustomActionType::PreParse(const Containers::IConstNamedAttributes& attributes) const {
    const std::unique_ptr<ICustomAction> action(factory_.Get()->CreateAction(attributes));
    if (!action) return false;
    // No log is passed and the result is ignored, as a failed lookup means nothing on this pass.
    LinkToModel(*action, CPreProAppModel(modelFactory_), nullptr);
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
    const uint32_t flags = modelFactory_.GetExposure().GetObjectFlags(id);
    // An action that the skin does not use is destroyed here, without an error.
    if (flags == 0) return true;

    // The wrapper takes over the action below, but the link command still needs to reach it
    // directly.
    ICustomAction& linked = *action;
    auto* const wrapper = new CCustomActionWrapper(action.release());
    // A refused action belongs to the model all the same, which would destroy it without unlinking it.
    if (!modelFactory_.GetModel().AddAction(id, wrapper, flags, 1)) return true;
    modelFactory_.AddLinkCommand(new CCustomActionConnect(modelFactory_, linked, *wrapper));
    modelFactory_.CreateEnabledParam(*wrapper, attributes, nullptr);
    CSkinModelFactory::ReadNameAndComment(wrapper->GetInfo(), attributes, nullptr);
    return true;
}

} // namespace Brisk::AppEngine
