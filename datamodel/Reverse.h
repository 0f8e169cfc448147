#pragma once

#include "core/EventProvider.h"

namespace Brisk::DataModel {

// An object that can map a value in the opposite direction: links between parameters and views of them.
class IReverse {
public:
    virtual ~IReverse() = default;
    virtual void SetReverse(bool reverse) = 0;
    virtual bool IsReverse() const = 0;
    virtual Core::IEventProvider& GetReverseChangedEvent() const = 0;
};

} // namespace Brisk::DataModel
