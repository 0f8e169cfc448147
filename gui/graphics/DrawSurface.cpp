/*
 * Measures a text on the given surface, or on one made over a small temporary bitmap when there is
 * none.
 */
#include "gui/graphics/DrawSurface.h"

#include "gui/graphics/Bitmap.h"

#include <memory>

namespace Brisk::Graphics {

Core::C2DSize MeasureTextOnSurface(const char* text, const CTextFormat& format, int width, const IFont* font,
                                   IDrawSurface* surface) {
    // Holds nothing but a surface made here, so the caller's own is not deleted on return.
    std::unique_ptr<IDrawSurface> own;
    if (!surface) {
        own.reset(CDIBBitmap({2, 2}).CreateDrawSurface());
        surface = own.get();
        if (!surface) return {};
    }
    surface->SaveState();
    if (font) surface->SetFont(*font);
    const Core::C2DSize size = surface->GetTextSizeInRect(text, format, width);
    surface->RestoreState();
    return size;
}

} // namespace Brisk::Graphics
