#pragma once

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
        : value_(object),
          capture_(object),
          valueListener_(owner, onValueChanged),
          beginListener_(owner, onBegin),
          endListener_(owner, onEnd) {
        value_.GetValueChangedEvent().Connect(valueListener_);
        capture_.GetBeginCaptureEvent().Connect(beginListener_);
        capture_.GetEndCaptureEvent().Connect(endListener_);
    }
    TCaptureListeners(const TCaptureListeners&) = delete;
    TCaptureListeners& operator=(const TCaptureListeners&) = delete;
    ~TCaptureListeners() {
        value_.GetValueChangedEvent().DisconnectAll(&valueListener_);
        capture_.GetBeginCaptureEvent().DisconnectAll(&beginListener_);
        capture_.GetEndCaptureEvent().DisconnectAll(&endListener_);
    }

private:
    const Core::IValueChangedEventProvider& value_;
    const Core::IConstCapture& capture_;
    Core::TCommand<Owner> valueListener_;
    Core::TCommand<Owner> beginListener_;
    Core::TCommand<Owner> endListener_;
};

} // namespace Brisk::DataModel
