#pragma once

#include "core/Geometry.h"
#include "gui/graphics/GraphicsHandle.h"

#include <memory>

namespace Brisk::Graphics {

// A picture that does not change.
class IImage {
public:
    virtual ~IImage() = default;
    // Null when the image is empty. It stays the image's own.
    virtual NativeHandle GetSystemImage() const = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual int GetBitsPerPixel() const = 0;
};

// An image that several holders show. The pixels go with the last of them.
class ISharedImage : public virtual IImage {
public:
    // Another holder of the same picture; the caller owns it.
    virtual ISharedImage* Share() const = 0;
    virtual int GetReferenceCount() const = 0;
};

class CImage : public virtual IImage {
public:
    // Takes over the system's image, which may be null.
    explicit CImage(NativeHandle image = nullptr);

    NativeHandle GetSystemImage() const override { return image_.get(); }
    Core::C2DSize GetSize() const override;
    int GetBitsPerPixel() const override;

protected:
    CImage(const CImage&) = default;
    CImage& operator=(const CImage&) = delete;

    std::shared_ptr<void> image_;
};

class CSharedImage : public CImage, public virtual ISharedImage {
public:
    using CImage::CImage;

    ISharedImage* Share() const override { return new CSharedImage(*this); }
    int GetReferenceCount() const override { return static_cast<int>(image_.use_count()); }
};

} // namespace Brisk::Graphics
