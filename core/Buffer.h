#pragma once

#include <cstddef>

namespace Brisk::Core {

// Bytes that belong to the buffer and live as long as it does.
class IConstBuffer {
public:
    virtual ~IConstBuffer() = default;
    virtual const void* GetData() const = 0;
    virtual size_t GetSize() const = 0;
};

} // namespace Brisk::Core
