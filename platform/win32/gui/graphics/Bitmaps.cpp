/*
 * Creates, shares, copies and frees bitmaps whose pixels lie in a file mapping. Such a bitmap
 * comes with a section handle of its own, which SystemBitmap::Release closes after deleting the
 * bitmap. ShareBitmapPixels puts another bitmap over the same memory, which lets CBitmapContext
 * and CreateDrawSurface work while the first one is selected elsewhere. An image is a shared
 * pointer to a bitmap, kept on the heap and handed out as a plain handle.
 */
#include "platform/win32/gui/graphics/Bitmaps.h"

#include "gui/graphics/PixelFormat.h"
#include "gui/graphics/SystemGraphics.h"
#include "platform/win32/gui/graphics/BitmapSurface.h"

#include <algorithm>

namespace Brisk::Graphics {

namespace {

// An image of the framework holds the bitmap that it shows.
using CImageHold = std::shared_ptr<void>;

// Without a section Windows finds the memory itself.
HBITMAP CreateOverSection(HANDLE section, Core::C2DSize size, int bitsPerPixel) {
    // BITMAPINFO has room for a single colour, so a full table follows the header here. Eight-bit
    // pixels are indexes into it, and with grey i at entry i a pixel's value is its level.
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD greys[256];
    } info{};
    info.header.biSize = sizeof info.header;
    info.header.biWidth = size.width;
    // Negative: rows from the top.
    info.header.biHeight = -size.height;
    info.header.biPlanes = 1;
    info.header.biBitCount = static_cast<WORD>(bitsPerPixel);
    for (int i = 0; i < 256; ++i) {
        const auto level = static_cast<BYTE>(i);
        info.greys[i] = {level, level, level, 0};
    }
    void* pixels = nullptr;
    return CreateDIBSection(nullptr, reinterpret_cast<const BITMAPINFO*>(&info), DIB_RGB_COLORS, &pixels,
                            section, 0);
}

// Takes over the handle.
HBITMAP CreateOwningSection(HANDLE section, Core::C2DSize size, int bitsPerPixel) {
    if (!section) return nullptr;
    const HBITMAP bitmap = CreateOverSection(section, size, bitsPerPixel);
    // DeleteObject does not close a section that was passed in, so the handle needs an owner: the
    // bitmap if there is one, else this function.
    if (!bitmap) CloseHandle(section);
    return bitmap;
}

DIBSECTION GetSection(HBITMAP bitmap) {
    DIBSECTION section{};
    // Less for bitmaps that are no sections.
    if (!bitmap || GetObjectA(bitmap, sizeof section, &section) != sizeof section)
        section.dshSection = nullptr;
    return section;
}

Core::C2DSize GetSize(const BITMAP& bitmap) { return {bitmap.bmWidth, bitmap.bmHeight}; }

// Needs 32 bits per pixel: such rows have no padding, so a bitmap of 3 by 2 is one run of 6
// values. A null bitmap has no bits and is passed over.
void ForEachPixel(HBITMAP bitmap, uint32_t (*change)(uint32_t)) {
    const BITMAP info = GetSection(bitmap).dsBm;
    GdiFlush();
    auto* const pixels = static_cast<uint32_t*>(info.bmBits);
    if (pixels) std::transform(pixels, pixels + ptrdiff_t{info.bmWidth} * info.bmHeight, pixels, change);
}

// AlphaBlend expects colours already multiplied by alpha: red 200 at alpha 128 becomes 200 * 128 /
// 255 = 100.
uint32_t Premultiply(uint32_t pixel) {
    const int alpha = static_cast<int>(pixel >> 24);
    const CRGBColor c = CDIB32BGRIterator::ToColor(pixel);
    return CDIB32BGRIterator::Pack(alpha, c.red * alpha / 255, c.green * alpha / 255, c.blue * alpha / 255);
}

uint32_t MakeOpaque(uint32_t pixel) { return pixel | 0xFF000000; }

// With 32 bits per pixel; their alpha is whatever Windows makes of it. Null when it cannot be copied.
HBITMAP CopyBitmap(HBITMAP bitmap) {
    const Core::C2DSize size = SystemBitmap::GetSize(bitmap);
    const HBITMAP copy = ToBitmap(SystemBitmap::Create(size, 32));
    {
        // The block ends before the Release below, because GDI does not delete a bitmap that is
        // still selected in a context.
        const CBitmapContext source(bitmap), target(copy);
        if (source && target &&
            BitBlt(target.Get(), 0, 0, size.width, size.height, source.Get(), 0, 0, SRCCOPY))
            return copy;
    }
    SystemBitmap::Release(copy);
    return nullptr;
}

} // namespace

HBITMAP ShareBitmapPixels(HBITMAP bitmap) {
    const DIBSECTION info = GetSection(bitmap);
    HANDLE section = nullptr;
    const HANDLE process = GetCurrentProcess();
    // The new bitmap gets a duplicate of the handle, so either one can be released first without
    // closing the section of the other.
    if (!info.dshSection ||
        !DuplicateHandle(process, info.dshSection, process, &section, 0, false, DUPLICATE_SAME_ACCESS))
        return nullptr;
    return CreateOwningSection(section, GetSize(info.dsBm), info.dsBm.bmBitsPixel);
}

bool HasShareablePixels(HBITMAP bitmap) { return GetSection(bitmap).dshSection; }

CBitmapContext::CBitmapContext(HBITMAP bitmap)
    : context_(CreateCompatibleDC(nullptr)), former_(bitmap ? SelectObject(context_, bitmap) : nullptr) {
    // SelectObject fails for a bitmap that another context holds, so a second one over the same
    // pixels takes its place. If that fails too, former_ stays null and the context tests as
    // false.
    if (former_ || !bitmap) return;
    share_ = ShareBitmapPixels(bitmap);
    if (share_) former_ = SelectObject(context_, share_);
}

CBitmapContext::~CBitmapContext() {
    // The share has to leave the context before it can be deleted.
    if (former_) SelectObject(context_, former_);
    DeleteDC(context_);
    SystemBitmap::Release(share_);
}

HBITMAP CreateScratchBitmap(Core::C2DSize size) { return CreateOverSection(nullptr, size, 32); }

HBITMAP CreateOpaqueCopy(HBITMAP bitmap) {
    const HBITMAP copy = CopyBitmap(bitmap);
    ForEachPixel(copy, MakeOpaque);
    return copy;
}

HBITMAP GetImageBitmap(NativeHandle image) {
    return image ? ToBitmap(static_cast<CImageHold*>(image)->get()) : nullptr;
}

namespace SystemBitmap {

// Asking for 1 bit gives 8 and asking for 24 gives 32, so the real depth has to be read back with
// GetBitsPerPixel. Other unsupported depths, such as 4, give null.
NativeHandle Create(Core::C2DSize size, int bitsPerPixel) {
    // Single bits are kept as grey bytes and packed colours with alpha, so that every bitmap has a pixel
    // format.
    const int bits = bitsPerPixel == 1 ? 8 : bitsPerPixel == 24 ? 32 : bitsPerPixel;
    if (bits != 8 && bits != 16 && bits != 32) return nullptr;
    const int64_t bytes = GetPixelBytes(size.width, size.height, bits);
    if (bytes == 0) return nullptr;
    // Zeroed by the system.
    const HANDLE section = CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0,
                                              static_cast<DWORD>(bytes), nullptr);
    return CreateOwningSection(section, size, bits);
}

void Release(NativeHandle bitmap) {
    if (!bitmap) return;
    // Read first, since a deleted bitmap can no longer be asked for its section.
    const HANDLE section = GetSection(ToBitmap(bitmap)).dshSection;
    DeleteObject(bitmap);
    if (section) CloseHandle(section);
}

Core::C2DSize GetSize(NativeHandle bitmap) {
    BITMAP info{};
    GetObjectA(bitmap, sizeof info, &info);
    return Graphics::GetSize(info);
}

int GetBitsPerPixel(NativeHandle bitmap) {
    BITMAP info{};
    GetObjectA(bitmap, sizeof info, &info);
    return info.bmBitsPixel;
}

void* GetPixels(NativeHandle bitmap) {
    BITMAP info{};
    GetObjectA(bitmap, sizeof info, &info);
    // What was drawn last may still be on its way there.
    GdiFlush();
    return info.bmBits;
}

IDrawSurface* CreateDrawSurface(const std::shared_ptr<void>& bitmap) {
    // The surface gets a bitmap of its own, so the one passed in stays free for other contexts and
    // may be released before the surface.
    const HBITMAP share = ShareBitmapPixels(ToBitmap(bitmap.get()));
    const HDC context = share ? CreateCompatibleDC(nullptr) : nullptr;
    IDrawSurface* const surface =
        context && SelectObject(context, share) ? CreateBitmapSurface(context) : nullptr;
    if (surface) return surface;
    // The context goes first, as it may still have the share selected. On success both belong to
    // the surface.
    if (context) DeleteDC(context);
    Release(share);
    return nullptr;
}

NativeHandle CreateImage(const std::shared_ptr<void>& bitmap) {
    return bitmap ? new CImageHold(bitmap) : nullptr;
}

} // namespace SystemBitmap

namespace SystemImage {

NativeHandle LoadFile(const char* path, bool& hasAlpha) {
    hasAlpha = false;
    if (!path || !*path) return nullptr;
    const auto file = static_cast<HBITMAP>(LoadImageA(
        nullptr, path, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE | LR_DEFAULTSIZE | LR_CREATEDIBSECTION));
    if (!file) return nullptr;
    const bool isTransparent = SystemBitmap::GetBitsPerPixel(file) == 32;
    const HBITMAP bitmap = CopyBitmap(file);
    DeleteObject(file);
    if (!bitmap) return nullptr;
    hasAlpha = isTransparent;
    // Files with fewer bits carry no alpha. Left at zero, it would let the background show through
    // when the image is blended, so they become opaque.
    ForEachPixel(bitmap, hasAlpha ? Premultiply : MakeOpaque);
    return SystemBitmap::CreateImage(std::shared_ptr<void>(bitmap, SystemBitmap::Release));
}

// The bitmap itself is released once no other shared pointer holds it.
void Release(NativeHandle image) { delete static_cast<CImageHold*>(image); }
Core::C2DSize GetSize(NativeHandle image) { return SystemBitmap::GetSize(GetImageBitmap(image)); }
int GetBitsPerPixel(NativeHandle image) { return SystemBitmap::GetBitsPerPixel(GetImageBitmap(image)); }

} // namespace SystemImage

} // namespace Brisk::Graphics
