#pragma once

#include "platform/macos/compat/Object.h"

#include <CoreGraphics/CoreGraphics.h>
#include <cairo.h>

#include <memory>
#include <vector>

using CairoContext = std::unique_ptr<cairo_t, void (*)(cairo_t*)>;
using CairoSurface = std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)>;

struct CGDataProvider : CFObject {
    ~CGDataProvider() override {
        if (release) release(info, data, size);
    }

    void* info = nullptr;
    const void* data = nullptr;
    size_t size = 0;
    CGDataProviderReleaseDataCallback release = nullptr;
};

// Pixels in memory that somebody else keeps.
struct CPixelMemory {
    std::byte* data = nullptr;
    int width = 0;
    int height = 0;
    int bitsPerPixel = 0;
    size_t rowBytes = 0;
    bool hasAlpha = false;

    // Cairo draws on and from 32 bits only. Other formats are drawn through a converted copy.
    bool IsNative() const { return bitsPerPixel == 32; }
    // Over the memory itself, or a copy of it.
    CairoSurface CreateSurface() const;
    void CopyTo(cairo_surface_t* copy) const;
    void CopyFrom(cairo_surface_t* copy) const;
};

struct CGImage : CFObject {
    TRetained<CGDataProvider> provider;
    CPixelMemory pixels;
};

struct CGContext : CFObject {
    struct CColor {
        double red = 0, green = 0, blue = 0, alpha = 1;
    };
    struct CState {
        CColor fill;
        CColor stroke;
        double alpha = 1;
        bool antialias = true;
    };

    // Draws on the surface, whose origin is at the top; Apple's is at the bottom.
    CGContext(CairoSurface target, int height);
    ~CGContext() override;

    void SetSource(const CColor& color) const;
    // Draws the surface with its top left corner at the origin and pixels as large as units.
    void DrawSurface(cairo_surface_t* source, int width, int height, CGRect target) const;

    CairoSurface surface;
    CairoContext cairo;
    int height;
    std::vector<CState> states{1};
    CGAffineTransform textMatrix{1, 0, 0, 1, 0, 0};
    CGPoint textPosition{0, 0};

    // For bitmaps only.
    CPixelMemory pixels;
    CGBitmapContextReleaseDataCallback release = nullptr;
    void* releaseInfo = nullptr;
};

// Brackets each drawing: brings pixels that cairo cannot draw on up to date before and after.
class CDrawing {
public:
    explicit CDrawing(CGContextRef context) : context_(context) {
        if (IsCopied()) context->pixels.CopyTo(context->surface.get());
    }
    ~CDrawing() {
        if (IsCopied()) context_->pixels.CopyFrom(context_->surface.get());
    }
    CDrawing(const CDrawing&) = delete;
    CDrawing& operator=(const CDrawing&) = delete;

    operator cairo_t*() const { return context_->cairo.get(); }

private:
    bool IsCopied() const { return context_->pixels.data && !context_->pixels.IsNative(); }

    CGContextRef context_;
};

struct CGLayer : CFObject {
    TRetained<CGContext> context;
    int width = 0;
    int height = 0;
};
