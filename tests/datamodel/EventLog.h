#pragma once

#include "core/EventProvider.h"
#include "tests/core/system/Fakes.h"

#include <list>
#include <string>
#include <utility>

namespace Brisk::DataModel {

// Writes a letter for each event that it hears. Declared after the objects that it watches, so that it goes
// first.
class CEventLog {
public:
    CEventLog() = default;
    CEventLog(const CEventLog&) = delete;
    ~CEventLog() {
        for (auto& [event, listener] : listeners_)
            event.DisconnectAll(&listener);
    }

    void Watch(Core::IEventProvider& event, char letter) {
        auto& entry = listeners_.emplace_back(event, [this, letter] { text_ += letter; });
        event.Connect(entry.second);
    }
    // Value changes as v, begin and end of gestures as b and e.
    template <class Object>
    void WatchCapture(const Object& object) {
        Watch(object.GetValueChangedEvent(), 'v');
        Watch(object.GetBeginCaptureEvent(), 'b');
        Watch(object.GetEndCaptureEvent(), 'e');
    }
    // What was heard since the last call.
    std::string Take() { return std::exchange(text_, {}); }

private:
    std::string text_;
    std::list<std::pair<Core::IEventProvider&, System::CCall>> listeners_;
};

} // namespace Brisk::DataModel
