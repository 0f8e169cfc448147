#pragma once

#include "core/CharString.h"

#include <cstdint>
#include <vector>

namespace Brisk::Core {

// Takes what the readers of data have to say. Types: 0 error, 1 warning, 2 information. One thread at a time.
class IMessageLog {
public:
    virtual ~IMessageLog() = default;
    // A null message reads as empty.
    virtual void AddMessage(uint32_t type, const char* message, uint32_t level = 0) = 0;
    virtual void Clear() = 0;
    virtual void RemoveMessages(uint32_t type) = 0;
    virtual int32_t GetCount() const = 0;
    virtual int32_t GetCount(uint32_t type) const = 0;
};

} // namespace Brisk::Core

namespace Brisk::CoreUtilities {

// Keeps the messages, in the order of their arrival.
class CMemMessageLog : public virtual Core::IMessageLog {
public:
    struct Entry {
        uint32_t type;
        Core::CCharString message;
        uint32_t level;
    };

    // Messages above `maxLevel` are ignored.
    explicit CMemMessageLog(uint32_t maxLevel = 0xFFFFFFFF) : maxLevel_(maxLevel) {}

    void AddMessage(uint32_t type, const char* message, uint32_t level = 0) override;
    void Clear() override { entries_.clear(); }
    void RemoveMessages(uint32_t type) override;
    int32_t GetCount() const override { return static_cast<int32_t>(entries_.size()); }
    int32_t GetCount(uint32_t type) const override;

    const std::vector<Entry>& GetEntries() const { return entries_; }

private:
    uint32_t maxLevel_;
    std::vector<Entry> entries_;
};

} // namespace Brisk::CoreUtilities
