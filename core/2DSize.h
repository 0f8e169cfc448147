#pragma once

#include "core/EventProvider.h"
#include "core/Geometry.h"

namespace Brisk::Graphics {

// Something with a size that others follow.
class IConst2DSize {
public:
    virtual ~IConst2DSize() = default;
    virtual Core::C2DSize GetSize() const = 0;
    virtual Core::IEventProvider& GetSizeChangedEvent() const = 0;
};

} // namespace Brisk::Graphics
