/*
 * Stores a drawer's size before announcing the change, so listeners already read the new extents,
 * and picks the rectangle that drawing must cover.
 */
#include "gui/graphics/2DGraphics.h"

#include "gui/graphics/Region.h"

#include <algorithm>

namespace Brisk::Graphics {

void C2DGraphicsBase::SetSize(Core::C2DSize size) {
    if (size == size_) return;
    size_ = {std::max(size.width, 0), std::max(size.height, 0)};
    sizeChangedEvent_.Notify();
}

Core::C2DRectangle C2DGraphicsBase::GetDrawArea(const ISimple2DRegion* region) const {
    return region ? region->GetBounds() : GetArea();
}

} // namespace Brisk::Graphics
