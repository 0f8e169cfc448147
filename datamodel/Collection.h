#pragma once

#include "core/Connect.h"
#include "core/EventProvider.h"
#include "core/containers/Count.h"

namespace Brisk::DataModel {

// A piece of skin content that exists several times. Items come and go at the end only.
class IConstCollection : public virtual Containers::IConstCount, public virtual Core::IDisconnect {
public:
    static constexpr const char* InterfaceId = "{678763D0-382C-4946-A1B9-5F13ACD72127}";

    // Notified with the new count, before the first item changes.
    virtual Core::TIArgEventProvider<int32_t>& GetCountWillChangeEvent() const = 0;
    // Notified after the last item changed.
    virtual Core::IEventProvider& GetCountChangedEvent() const = 0;
    // Builds the content once, to find out whether it links, whatever the count. True when it does.
    virtual bool Link() = 0;
};

class ICollection : public virtual IConstCollection, public virtual Containers::ICount {
public:
    static constexpr const char* InterfaceId = "{933F7F5A-E9E7-41f1-BD26-D139A3175F33}";
};

} // namespace Brisk::DataModel
