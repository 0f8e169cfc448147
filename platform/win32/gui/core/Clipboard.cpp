#include "core/system/Clipboard.h"

#include "platform/win32/WindowsApi.h"

#include <cstring>

namespace Brisk::System {
namespace {

// Other programs wait while one has the clipboard open. Sessions may overlap: the first opens it and the last
// closes it.
class CSession {
public:
    CSession() : isOpen_(count > 0 || OpenClipboard(nullptr)) { count += isOpen_; }
    ~CSession() {
        if (isOpen_ && --count == 0) CloseClipboard();
    }
    CSession(const CSession&) = delete;
    CSession& operator=(const CSession&) = delete;

    // False while another program has it.
    explicit operator bool() const { return isOpen_; }

private:
    static inline int count = 0;
    const bool isOpen_;
};

// 0 when there is none.
UINT GetFormat(const char* name) { return name ? RegisterClipboardFormatA(name) : 0; }

// The memory stays the clipboard's and is valid while that is open.
class CWin32GlobalDataBuffer : public Core::IConstBuffer {
public:
    explicit CWin32GlobalDataBuffer(HGLOBAL memory) : memory_(memory), data_(GlobalLock(memory)) {}
    ~CWin32GlobalDataBuffer() override {
        if (data_) GlobalUnlock(memory_);
    }
    const void* GetData() const override { return data_; }
    size_t GetSize() const override { return data_ ? GlobalSize(memory_) : 0; }

private:
    const CSession session_;
    const HGLOBAL memory_;
    const void* const data_;
};

class CWin32ClipboardFormatsIter : public Containers::IConstValueIterator<const char*> {
public:
    bool IsOpen() const { return static_cast<bool>(session_); }

    bool IsEnd() const override { return format_ == 0; }
    void Stop() override { GoTo(0); }
    void First() override { GoTo(EnumClipboardFormats(0)); }
    void Next() override {
        if (!IsEnd()) GoTo(EnumClipboardFormats(format_));
    }
    const char* GetCurrent() const override { return name_; }

private:
    void GoTo(UINT format) {
        format_ = format;
        // The system's own formats have no name.
        if (format == 0 || !GetClipboardFormatNameA(format, name_, sizeof name_)) name_[0] = '\0';
    }

    const CSession session_;
    UINT format_ = 0;
    char name_[256] = "";
};

class CSystemClipboard : public IClipboard {
public:
    bool Clear() override {
        const CSession session;
        return session && EmptyClipboard();
    }

    bool SetData(const void* data, int32_t size, const char* formatName) override {
        const UINT format = GetFormat(formatName);
        const CSession session;
        if (!session || !data || size < 1 || format == 0) return false;
        const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, static_cast<SIZE_T>(size));
        void* const target = memory ? GlobalLock(memory) : nullptr;
        if (target) {
            std::memcpy(target, data, static_cast<size_t>(size));
            GlobalUnlock(memory);
            if (SetClipboardData(format, memory)) return true;
        }
        GlobalFree(memory);
        return false;
    }

    bool HasFormat(const char* formatName) const override {
        const UINT format = GetFormat(formatName);
        return format != 0 && IsClipboardFormatAvailable(format);
    }

    Core::IConstBuffer* GetData(const char* formatName) const override {
        const UINT format = GetFormat(formatName);
        const CSession session;
        const HGLOBAL memory = session && format != 0 ? GetClipboardData(format) : nullptr;
        return memory ? new CWin32GlobalDataBuffer(memory) : nullptr;
    }

    int64_t GetChangeCount() const override { return GetClipboardSequenceNumber(); }

    Containers::IConstValueIterator<const char*>* CreateFormatsIterator() const override {
        auto iterator = std::make_unique<CWin32ClipboardFormatsIter>();
        return iterator->IsOpen() ? iterator.release() : nullptr;
    }
};

} // namespace

IClipboard* CClipboard::GetSystemClipboard() {
    static CSystemClipboard clipboard;
    return &clipboard;
}

} // namespace Brisk::System
