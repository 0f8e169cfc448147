#pragma once

#include "core/serialization/DataStream.h"

#include <memory>

namespace Brisk::Serialization {

// What a stream also is when it can do without a copy of large data: it keeps hold of them instead.
class ISharedDataWriter {
public:
    virtual ~ISharedDataWriter() = default;
    virtual bool WriteSharedData(const char* name, std::shared_ptr<const void> data, uint64_t size) = 0;
};

// Writes data that nobody changes any more, into any stream.
inline bool WriteSharedData(IWriteDataStream& stream, const char* name, std::shared_ptr<const void> data,
                            uint64_t size) {
    auto* const writer = dynamic_cast<ISharedDataWriter*>(&stream);
    return writer ? writer->WriteSharedData(name, std::move(data), size)
                  : stream.WriteData(name, data.get(), size);
}

} // namespace Brisk::Serialization
