#pragma once

#include "core/Ownership.h"
#include "datamodel/CustomAction.h"

namespace Brisk::AppEngine {

class CSkinModelFactory;

// A type of ACTION elements that the application registered.
class CCustomActionType {
public:
    CCustomActionType(CSkinModelFactory& modelFactory, const char* name, const ICustomActionFactory* factory,
                      bool owned)
        : modelFactory_(modelFactory), name_(name), factory_(factory, owned) {}

    // Notes every id that such an action looks up as needed.
    bool PreParse(const Containers::IConstNamedAttributes& attributes) const;
    // Adds the action to the model, if the skin refers to it.
    bool CreateAction(const Containers::IConstNamedAttributes& attributes) const;

private:
    CSkinModelFactory& modelFactory_;
    Core::CCharString name_;
    Core::TOwnership<const ICustomActionFactory> factory_;
};

} // namespace Brisk::AppEngine
