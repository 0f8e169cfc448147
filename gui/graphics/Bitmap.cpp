/*
 * Holds a bitmap of the system in a shared pointer whose deleter decides whether it is released
 * with the last holder. Images and surfaces are made from that pointer, while pixel access works
 * on the bare memory.
 */
#include "gui/graphics/Bitmap.h"

#include "gui/graphics/Image.h"
#include "gui/graphics/PixelAccess.h"
#include "gui/graphics/SystemGraphics.h"

#include <cstring>

namespace Brisk::Graphics {

CBitmap::CBitmap(NativeHandle bitmap) : bitmap_(bitmap, SystemBitmap::Release) {}

Core::C2DSize CBitmap::GetSize() const { return SystemBitmap::GetSize(bitmap_.get()); }
int CBitmap::GetBitsPerPixel() const { return SystemBitmap::GetBitsPerPixel(bitmap_.get()); }
void* CBitmap::GetBits() { return SystemBitmap::GetPixels(bitmap_.get()); }
const void* CBitmap::GetBits() const { return SystemBitmap::GetPixels(bitmap_.get()); }
IDrawSurface* CBitmap::CreateDrawSurface() const { return SystemBitmap::CreateDrawSurface(bitmap_); }

void CBitmap::Clear() {
    void* const bits = GetBits();
    const Core::C2DSize size = GetSize();
    if (bits)
        std::memset(bits, 0, static_cast<size_t>(GetRowBytes(size.width, GetBitsPerPixel()) * size.height));
}

ISharedImage* CBitmap::CreateImage() const {
    const NativeHandle image = SystemBitmap::CreateImage(bitmap_);
    return image ? new CSharedImage(image) : nullptr;
}

IRGBPixelAccess* CBitmap::CreatePixelAccess() const {
    void* const bits = SystemBitmap::GetPixels(bitmap_.get());
    if (!bits) return nullptr;
    IRGBPixelAccess* access = nullptr;
    WithPixelFormat(GetBitsPerPixel(), [&](auto format) {
        using Format = decltype(format);
        const Core::C2DSize size = GetSize();
        // Gets only the address of the pixels, so the access object must not outlive them.
        access = new TDIBPixelAccess<Format>(TPixels<Format>(bits, size.width, size.height));
    });
    return access;
}

void CBitmap::AttachSystemBitmap(NativeHandle bitmap) { bitmap_.reset(bitmap, SystemBitmap::Release); }

CDIBBitmap::CDIBBitmap(Core::C2DSize size, int bitsPerPixel)
    : CSharedBitmap(SystemBitmap::Create(size, bitsPerPixel)), bitsPerPixel_(bitsPerPixel) {}

// Without pixels the requested depth is the answer, so ResizeBitmap asks for 8 bits when it gives
// pixels to an empty 8-bit bitmap.
int CDIBBitmap::GetBitsPerPixel() const { return bitmap_ ? CSharedBitmap::GetBitsPerPixel() : bitsPerPixel_; }

CBitmapAdapter::CBitmapAdapter(NativeHandle bitmap) {
    // The deleter does nothing because the bitmap is only lent; its owner still has to release it.
    bitmap_.reset(bitmap, [](void*) {});
}

NativeHandle CBitmapAdapter::Detach() {
    const NativeHandle bitmap = bitmap_.get();
    bitmap_.reset();
    return bitmap;
}

void ResizeBitmap(CBitmap& bitmap, Core::C2DSize size) {
    if (size == bitmap.GetSize()) return;
    // The old contents are not copied. Other holders made by Share keep the old pixels and the old
    // size.
    bitmap.AttachSystemBitmap(SystemBitmap::Create(size, bitmap.GetBitsPerPixel()));
}

CRGBColor GetBitmapPixel(const IBitmap& bitmap, Core::C2DPoint position) {
    if (!Core::C2DRectangle({0, 0}, bitmap.GetSize()).Contains(position)) return {};
    // Each call creates an access object; code that reads many pixels does better to hold one from
    // CreatePixelAccess.
    const std::unique_ptr<const IRGBPixelAccess> access(bitmap.CreatePixelAccess());
    return access ? access->GetPixel(position) : CRGBColor();
}

} // namespace Brisk::Graphics
