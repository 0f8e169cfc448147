#pragma once

#include "datamodel/CustomAction.h"
#include "skin/model/ObjectLookup.h"

#include <string>
#include <utility>

namespace Brisk::AppEngine {

// An object of the model that an attribute of a custom action may name. Null until it is linked.
template <class I>
class TLinkedObject {
public:
    // The kind is what messages call it.
    TLinkedObject(std::string id, const char* kind) : id_(std::move(id)), kind_(kind) {}

    // True when there is nothing to find.
    bool Link(IAppModelConnect& model, Core::IMessageLog* log) {
        if (id_.empty()) return true;
        object_ = static_cast<I*>(
            GetKnownInterface(model.GetObject(id_.c_str()), id_.c_str(), I::InterfaceId, kind_, log));
        return object_;
    }
    void Unlink() { object_ = nullptr; }

    explicit operator bool() const { return object_; }
    I* operator->() const { return object_; }
    I& operator*() const { return *object_; }

private:
    std::string id_;
    const char* kind_;
    I* object_ = nullptr;
};

} // namespace Brisk::AppEngine
