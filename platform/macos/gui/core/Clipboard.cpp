#include "core/system/Clipboard.h"

#include "platform/macos/gui/core/Application.h"
#include "platform/macos/gui/core/Text.h"

#include <string>

namespace Brisk::System {
namespace {

using namespace GUI::Private;

// The host's; null without one.
id GetPasteboard() { return GetApplication() ? SendClass("NSPasteboard", "generalPasteboard") : nullptr; }

class CNSDataBuffer : public Core::IConstBuffer {
public:
    explicit CNSDataBuffer(id data) : data_(CRetained::Share(data)) {}
    const void* GetData() const override { return Send<const void*>(data_.Get(), "bytes"); }
    size_t GetSize() const override { return Send<size_t>(data_.Get(), "length"); }

private:
    CRetained data_;
};

class COSXClipboardFormatsIter : public Containers::IConstValueIterator<const char*> {
public:
    explicit COSXClipboardFormatsIter(id types) : types_(CRetained::Share(types)) {}
    bool IsEnd() const override { return index_ < 0; }
    void Stop() override { index_ = -1; }
    void First() override { GoTo(0); }
    void Next() override {
        if (!IsEnd()) GoTo(index_ + 1);
    }
    const char* GetCurrent() const override { return current_.c_str(); }

private:
    void GoTo(long index) {
        const CAutoreleasePool pool;
        index_ = index < Send<long>(types_.Get(), "count") ? index : -1;
        current_ = IsEnd() ? "" : GetText(Send<id>(types_.Get(), "objectAtIndex:", index_));
    }

    CRetained types_;
    std::string current_;
    long index_ = -1;
};

class CGeneralPasteboard : public IClipboard {
public:
    bool Clear() override {
        const CAutoreleasePool pool;
        const id pasteboard = GetPasteboard();
        Send<long>(pasteboard, "declareTypes:owner:", nullptr, nullptr);
        return pasteboard != nullptr;
    }

    bool SetData(const void* data, int32_t size, const char* format) override {
        const CAutoreleasePool pool;
        const id pasteboard = GetPasteboard();
        if (!pasteboard || !format || size < 0) return false;
        const CRetained type = MakeNSString(format);
        if (!HasFormat(format))
            Send<long>(pasteboard, "addTypes:owner:", SendClass("NSArray", "arrayWithObject:", type.Get()),
                       nullptr);
        const CRetained bytes = Make("NSData", "initWithBytes:length:", data, size);
        return Send<bool>(pasteboard, "setData:forType:", bytes.Get(), type.Get());
    }

    bool HasFormat(const char* format) const override {
        const CAutoreleasePool pool;
        return format &&
               Send<bool>(Send<id>(GetPasteboard(), "types"), "containsObject:", MakeNSString(format).Get());
    }

    Core::IConstBuffer* GetData(const char* format) const override {
        const CAutoreleasePool pool;
        if (!format) return nullptr;
        const id data = Send<id>(GetPasteboard(), "dataForType:", MakeNSString(format).Get());
        return data ? new CNSDataBuffer(data) : nullptr;
    }

    int64_t GetChangeCount() const override {
        const CAutoreleasePool pool;
        return Send<long>(GetPasteboard(), "changeCount");
    }

    Containers::IConstValueIterator<const char*>* CreateFormatsIterator() const override {
        const CAutoreleasePool pool;
        const id pasteboard = GetPasteboard();
        return pasteboard ? new COSXClipboardFormatsIter(Send<id>(pasteboard, "types")) : nullptr;
    }
};

} // namespace

IClipboard* CClipboard::GetSystemClipboard() {
    static CGeneralPasteboard clipboard;
    return &clipboard;
}

} // namespace Brisk::System
