#pragma once

#include "gui/graphics/Bitmap.h"
#include "gui/graphics/Image.h"
#include "gui/widgets/StateGraphics.h"

#include <memory>

namespace Brisk::AppEngine {

// An image of a skin as drawers take it.
struct CSkinImage {
    explicit operator bool() const { return image != nullptr; }

    // Gives the image to a drawer that has one, or several that are told apart by an index; `set` takes an
    // opaque image, `setAlpha` one with an opacity. Without an image the drawer keeps what it has.
    template <class Drawer, class Set, class SetAlpha, class... Index>
    void ShowIn(Drawer& drawer, Set set, SetAlpha setAlpha, Index... index) const {
        if (!image) return;
        if (hasAlpha)
            (drawer.*setAlpha)(index..., *image, mouseMask.get(), 255);
        else
            (drawer.*set)(index..., *image, mouseMask.get());
    }

    std::unique_ptr<Graphics::ISharedImage> image;
    // Where the image takes the mouse; null for everywhere.
    std::unique_ptr<Graphics::ISharedBitmap> mouseMask;
    bool hasAlpha = false;
};

// The image that a drawer shows in a state.

template <class Drawer>
void ShowStateImage(const CSkinImage& image, Drawer& drawer, int state) {
    image.ShowIn(drawer, &Drawer::SetImage, &Drawer::SetAlphaImage, state);
}

template <class State, int Count>
void ShowStateImage(const CSkinImage& image,
                    DataModel::GUIWidgets::TParamFilmStripGraphics<State, Count>& drawer, int state) {
    using Drawer = DataModel::GUIWidgets::TParamFilmStripGraphics<State, Count>;
    image.ShowIn(drawer, &Drawer::SetStateImage, &Drawer::SetStateAlphaImage, state);
}

} // namespace Brisk::AppEngine
