#pragma once

#include "core/EventListener.h"
#include "datamodel/CaptureObject.h"

namespace Brisk::DataModel {

// Calls members of its owner on every event of one capture object, for as long as it lives. The object
// outlives it.
template <class Owner>
class TCaptureListeners {
public:
    using Method = void (Owner::*)();

    template <class Object>
    TCaptureListeners(const Object& object, Owner* owner, Method onValueChanged, Method onBegin, Method onEnd)
        : value_(owner, onValueChanged, &object.GetValueChangedEvent()),
          begin_(owner, onBegin, &object.GetBeginCaptureEvent()),
          end_(owner, onEnd, &object.GetEndCaptureEvent()) {}

private:
    Core::TEventListener<Owner> value_;
    Core::TEventListener<Owner> begin_;
    Core::TEventListener<Owner> end_;
};

} // namespace Brisk::DataModel
