#pragma once

#include "datamodel/ObjectInfo.h"

#include <memory>
#include <type_traits>

namespace Brisk::Graphics {
class I2DGraphics;
}

namespace Brisk::DataModel::Objects {

class IConstActionInfo : public virtual IConstObjectInfo {
public:
    // Null when the action has none.
    virtual const Graphics::I2DGraphics* GetImage() const = 0;
};

class IActionInfo : public virtual IConstActionInfo, public virtual IObjectInfo {
public:
    // An owned image dies with the info or when another replaces it. The class of images is known to the
    // caller only, so the caller's code brings the way to destroy it.
    template <class Image = Graphics::I2DGraphics>
    void SetImage(const std::enable_if_t<true, Image>* image, bool owned) {
        DestroyImage destroy = [](const Graphics::I2DGraphics*) {};
        if (owned) destroy = [](const Image* old) { delete old; };
        HoldImage(image, destroy);
    }

protected:
    using DestroyImage = void (*)(const Graphics::I2DGraphics*);
    virtual void HoldImage(const Graphics::I2DGraphics* image, DestroyImage destroy) = 0;
};

class CActionInfo : public CObjectInfo, public virtual IActionInfo {
public:
    explicit CActionInfo(const char* name = nullptr, const char* comment = nullptr)
        : CObjectInfo(name, comment) {}
    template <class Image = Graphics::I2DGraphics>
    CActionInfo(const char* name, const char* comment, const std::enable_if_t<true, Image>* image, bool owned)
        : CObjectInfo(name, comment) {
        SetImage<Image>(image, owned);
    }

    const Graphics::I2DGraphics* GetImage() const override { return image_.get(); }

protected:
    void HoldImage(const Graphics::I2DGraphics* image, DestroyImage destroy) override;

private:
    std::unique_ptr<const Graphics::I2DGraphics, DestroyImage> image_{nullptr, nullptr};
};

} // namespace Brisk::DataModel::Objects
