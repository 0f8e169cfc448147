#pragma once

#include "datamodel/CustomAction.h"
#include "skin/model/SkinModelFactory.h"

// What objects of the application see of the model. In the first pass over a skin every id that they look up
// counts as needed; later they get the objects.
namespace Brisk::AppEngine {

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
    // `linked` lets go of its objects when it is disconnected: also before an item of a collection takes one
    // of them along.
    CLinkAppModel(CSkinModelFactory& factory, Core::IDisconnect& linked)
        : CAppModel(factory), linked_(linked) {}
    Runtime::IDynamicObject* GetObject(const char* id) override {
        factory_.AddItemFollower(linked_, id);
        return factory_.GetDictionary().Find(id);
    }

private:
    Core::IDisconnect& linked_;
};

// Links an action or a widget, which reports to that log meanwhile.
template <class Linked, class Model>
bool LinkToModel(Linked& linked, Model&& model, Core::IMessageLog* log) {
    Core::IMessageLog* const previous = linked.SetMessageLog(log);
    const bool ok = linked.Link(model);
    linked.SetMessageLog(previous);
    return ok;
}

} // namespace Brisk::AppEngine
