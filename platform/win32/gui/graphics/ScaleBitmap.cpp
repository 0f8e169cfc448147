/*
 * Scales part of a 32-bit bitmap into another one with the Windows Imaging Component. The source
 * pixels become a WIC bitmap, which a clipper cuts and a scaler resizes, each stage reading from
 * the one before; CopyPixels then puts the result straight into the target's memory. TObject
 * releases the COM objects on every way out.
 */
#include "platform/win32/gui/graphics/ScaleBitmap.h"

#include "gui/graphics/SystemGraphics.h"

#include <memory>

#include <wincodec.h>

namespace Brisk::Graphics {

namespace {

struct CRelease {
    void operator()(IUnknown* object) const { object->Release(); }
};

template <class T>
using TObject = std::unique_ptr<T, CRelease>;

// Calls a function that makes an object; null when it fails.
template <class T, class Function>
TObject<T> Make(Function make) {
    T* object = nullptr;
    // After a failure the pointer is null, and then unique_ptr does not call Release.
    return TObject<T>(SUCCEEDED(make(&object)) ? object : nullptr);
}

} // namespace

bool ScaleBitmap(HBITMAP source, const Core::C2DRectangle& part, HBITMAP target) {
    const auto factory = Make<IWICImagingFactory>([](auto** object) {
        return CoCreateInstance(CLSID_WICImagingFactory, nullptr, CLSCTX_INPROC_SERVER,
                                IID_IWICImagingFactory, reinterpret_cast<void**>(object));
    });
    auto* const from = static_cast<BYTE*>(SystemBitmap::GetPixels(source));
    auto* const to = static_cast<BYTE*>(SystemBitmap::GetPixels(target));
    // The factory must not be used before this test. The target has to have 32 bits a pixel as
    // well, since its rows are counted that way below.
    if (!factory || !from || !to || SystemBitmap::GetBitsPerPixel(source) != 32) return false;
    const Core::C2DSize all = SystemBitmap::GetSize(source);
    const Core::C2DSize size = SystemBitmap::GetSize(target);
    // Four bytes a pixel: a width of 100 makes rows of 400 bytes.
    const auto rowBytes = static_cast<UINT>(all.width) * 4;
    // The format has premultiplied alpha, so that transparent pixels do not tint their neighbours
    // when they are averaged.
    const auto bitmap = Make<IWICBitmap>([&](auto** object) {
        return factory->CreateBitmapFromMemory(static_cast<UINT>(all.width), static_cast<UINT>(all.height),
                                               GUID_WICPixelFormat32bppPBGRA, rowBytes,
                                               rowBytes * static_cast<UINT>(all.height), from, object);
    });
    const auto clipper =
        Make<IWICBitmapClipper>([&](auto** object) { return factory->CreateBitmapClipper(object); });
    const WICRect clip = {part.origin.x, part.origin.y, part.size.width, part.size.height};
    const auto scaler =
        Make<IWICBitmapScaler>([&](auto** object) { return factory->CreateBitmapScaler(object); });
    const auto targetRowBytes = static_cast<UINT>(size.width) * 4;
    // The order counts: each Initialize takes the stage before it, and the target is written only
    // by the last call.
    return bitmap && clipper && scaler && SUCCEEDED(clipper->Initialize(bitmap.get(), &clip)) &&
           SUCCEEDED(scaler->Initialize(clipper.get(), static_cast<UINT>(size.width),
                                        static_cast<UINT>(size.height), WICBitmapInterpolationModeFant)) &&
           SUCCEEDED(scaler->CopyPixels(nullptr, targetRowBytes,
                                        targetRowBytes * static_cast<UINT>(size.height), to));
}

} // namespace Brisk::Graphics
