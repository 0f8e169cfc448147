/*
 * Keeps clipboard contents in memory as pairs of a format name and its bytes, so that tests need
 * no system clipboard. Successful writes and calls of Clear raise a change count by which a reader
 * can notice them. Readers get copies, which stay valid whatever is written later.
 */
#pragma once

#include "core/system/Clipboard.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace Brisk::Tests {

// A clipboard of the test's own. Its buffers end exactly where the stored bytes end.
class CMemoryClipboard : public System::IClipboard {
public:
    bool Clear() override {
        ++changeCount_;
        items_.clear();
        return true;
    }

    bool SetData(const void* data, int32_t size, const char* format) override {
        // A refused write leaves the contents and the count as they were.
        if (!format || isBroken) return false;
        ++changeCount_;
        const auto* const bytes = static_cast<const char*>(data);
        auto item = Find(format);
        // A new format goes to the end and a known one keeps its place, so the iterator lists
        // formats in the order of their first writing.
        if (item == items_.end()) item = items_.insert(item, {format, {}});
        item->second = std::vector<char>(bytes, bytes + size);
        return true;
    }

    bool HasFormat(const char* format) const override {
        // Find gives a changeable iterator and so is not const; nothing is changed through it
        // here.
        return format && const_cast<CMemoryClipboard*>(this)->Find(format) != items_.end();
    }

    Core::IConstBuffer* GetData(const char* format) const override {
        return HasFormat(format) ? new CBuffer(const_cast<CMemoryClipboard*>(this)->Find(format)->second)
                                 : nullptr;
    }

    int64_t GetChangeCount() const override { return changeCount_; }

    Containers::IConstValueIterator<const char*>* CreateFormatsIterator() const override {
        return isBroken ? nullptr : new CFormats(items_);
    }

    // As when another program holds the clipboard.
    bool isBroken = false;

private:
    using Items = std::vector<std::pair<std::string, std::vector<char>>>;

    class CBuffer : public Core::IConstBuffer {
    public:
        explicit CBuffer(const std::vector<char>& data) : data_(data) {}
        const void* GetData() const override { return data_.data(); }
        size_t GetSize() const override { return data_.size(); }

    private:
        std::vector<char> data_;
    };

    class CFormats : public Containers::IConstValueIterator<const char*> {
    public:
        explicit CFormats(const Items& items) : items_(items) {}
        bool IsEnd() const override { return index_ >= items_.size(); }
        void Stop() override { index_ = items_.size(); }
        void First() override { index_ = 0; }
        void Next() override { ++index_; }
        // Past the end it is an empty text, not null.
        const char* GetCurrent() const override { return IsEnd() ? "" : items_[index_].first.c_str(); }

    private:
        // A copy, so that writing during the iteration disturbs neither index_ nor the names
        // handed out.
        const Items items_;
        size_t index_ = 0;
    };

    Items::iterator Find(const char* format) {
        return std::find_if(items_.begin(), items_.end(),
                            [&](const auto& item) { return item.first == format; });
    }

    Items items_;
    int64_t changeCount_ = 0;
};

} // namespace Brisk::Tests
