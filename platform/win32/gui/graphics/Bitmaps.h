#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"
#include "platform/win32/WindowsApi.h"

// The system's bitmaps behind those of the framework: device-independent ones whose pixels lie in shared
// memory. Windows lets only one context at a time draw on a bitmap, or from it; a second bitmap over the same
// pixels is how several do.
namespace Brisk::Graphics {

inline HBITMAP ToBitmap(NativeHandle handle) { return static_cast<HBITMAP>(handle); }

// Another bitmap over the same pixels, which live until the last one is released (SystemBitmap::Release).
// Null for a bitmap that is not of this kind.
HBITMAP ShareBitmapPixels(HBITMAP bitmap);
bool HasShareablePixels(HBITMAP bitmap);

// A memory context with a bitmap selected, to draw from or on for a moment.
class CBitmapContext {
public:
    explicit CBitmapContext(HBITMAP bitmap);
    ~CBitmapContext();
    CBitmapContext(const CBitmapContext&) = delete;
    CBitmapContext& operator=(const CBitmapContext&) = delete;

    explicit operator bool() const { return former_ != nullptr; }
    HDC Get() const { return context_; }

private:
    const HDC context_;
    // Stands in for a bitmap that another context holds.
    HBITMAP share_ = nullptr;
    HGDIOBJ former_;
};

// For one drawing: zeroed, with 32 bits per pixel. Cheaper, but cannot be shared.
HBITMAP CreateScratchBitmap(Core::C2DSize size);

// A copy with 32 bits per pixel, all of them opaque.
HBITMAP CreateOpaqueCopy(HBITMAP bitmap);

// The bitmap of an image of the framework. Null for null.
HBITMAP GetImageBitmap(NativeHandle image);

} // namespace Brisk::Graphics
