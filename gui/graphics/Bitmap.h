#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"
#include "gui/graphics/RGBColor.h"

#include <memory>

namespace Brisk::Graphics {

class IDrawSurface;
class ISharedImage;

// Reads and writes single pixels; positions lie inside the bitmap.
class IRGBPixelAccess {
public:
    virtual ~IRGBPixelAccess() = default;
    virtual CRGBColor GetPixel(Core::C2DPoint position) const = 0;
    // The pixel becomes opaque.
    virtual void SetPixel(Core::C2DPoint position, CRGBColor color) = 0;
};

// A picture in memory. Rows run from the top, pixels from the left; PixelFormat.h describes them. A bitmap
// without pixels has size (0, 0) and gives null for everything. The caller owns what the Create functions
// give; images and surfaces keep the pixels they were made from alive.
class IBitmap {
public:
    virtual ~IBitmap() = default;
    virtual NativeHandle GetSystemBitmap() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
    virtual void* GetBits() = 0;
    virtual const void* GetBits() const = 0;
    virtual IDrawSurface* CreateDrawSurface() const = 0;
    // Sets every byte to 0: black, and transparent where there is alpha.
    virtual void Clear() = 0;
    // Shows what is later drawn into the bitmap, too.
    virtual ISharedImage* CreateImage() const = 0;
    virtual IRGBPixelAccess* CreatePixelAccess() const = 0;
};

// A bitmap that several holders show and change.
class ISharedBitmap : public virtual IBitmap {
public:
    // Another holder of the same pixels; the caller owns it.
    virtual ISharedBitmap* Share() const = 0;
    // Images made from the bitmap count, too.
    virtual int GetReferenceCount() const = 0;
};

class CBitmap : public virtual IBitmap {
public:
    // Takes over the system's bitmap, which may be null.
    explicit CBitmap(NativeHandle bitmap = nullptr);

    NativeHandle GetSystemBitmap() const override { return bitmap_.get(); }
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;
    void* GetBits() override;
    const void* GetBits() const override;
    IDrawSurface* CreateDrawSurface() const override;
    void Clear() override;
    ISharedImage* CreateImage() const override;
    IRGBPixelAccess* CreatePixelAccess() const override;

    // Lets go of the old pixels and takes over another bitmap of the system.
    void AttachSystemBitmap(NativeHandle bitmap);

protected:
    CBitmap(const CBitmap&) = default;
    CBitmap& operator=(const CBitmap&) = delete;

    std::shared_ptr<void> bitmap_;
};

class CSharedBitmap : public CBitmap, public virtual ISharedBitmap {
public:
    using CBitmap::CBitmap;

    ISharedBitmap* Share() const override { return new CSharedBitmap(*this); }
    int GetReferenceCount() const override { return static_cast<int>(bitmap_.use_count()); }
};

// A new bitmap, all zero. 1 and 8 bits per pixel are grey; 16, 24 and 32 are colours, of which only 32 has
// alpha. The system may choose 32 where 24 was asked for.
class CDIBBitmap : public CSharedBitmap {
public:
    explicit CDIBBitmap(Core::C2DSize size = {}, int bitsPerPixel = 32);

    int GetBitsPerPixel() const override;

private:
    int bitsPerPixel_;
};

// Lends a bitmap of the system, which its owner keeps.
class CBitmapAdapter : public CBitmap {
public:
    explicit CBitmapAdapter(NativeHandle bitmap);

    NativeHandle Detach();
};

// Gives the bitmap new, zeroed pixels when its size differs; none when width or height is not positive.
void ResizeBitmap(CBitmap& bitmap, Core::C2DSize size);

// Black outside the bitmap.
CRGBColor GetBitmapPixel(const IBitmap& bitmap, Core::C2DPoint position);

} // namespace Brisk::Graphics
