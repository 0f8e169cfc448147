#pragma once

#include <cstdint>

namespace Brisk::Containers {

// Something with a number of elements.
class IConstCount {
public:
    virtual ~IConstCount() = default;
    virtual int32_t GetCount() const = 0;
};

class ICount : public virtual IConstCount {
public:
    virtual void SetCount(int32_t count) = 0;
};

} // namespace Brisk::Containers
