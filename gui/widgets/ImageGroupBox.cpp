/*
 * Puts a frame together from nine image drawers. SetSize gives each part its place and size from
 * the image sizes at that moment; Draw, HitTest and IsTransparent then go through the parts and
 * rely on that layout. Coordinates of the box are shifted by the position of a part before they
 * reach its drawer.
 */
#include "gui/widgets/ImageGroupBox.h"

#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Region.h"

#include <algorithm>
#include <optional>

namespace Brisk::DataModel::GUIWidgets {

namespace {

// The values are indices into the parts and follow the row by row numbering that callers of
// SetPartImage use, so the order must stay.
enum EPart { TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight };

// Nothing is drawn for such a part, so what lies behind the box shows there.
bool IsEmpty(const Graphics::CImageGraphics& drawer) {
    const Core::C2DSize size = drawer.GetImageSize();
    return size.width == 0 || size.height == 0;
}

} // namespace

CImageGroupBoxGraphics::CImageGroupBoxGraphics() { SetFillMode(Graphics::CImageGraphics::Repeat); }

void CImageGroupBoxGraphics::SetPartImage(int part, const Graphics::ISharedImage& image,
                                          const Graphics::ISharedBitmap* mouseMask) {
    // Numbers out of range are ignored, as they would index past the array.
    if (part < 0 || part >= PartCount) return;
    parts_[static_cast<size_t>(part)].drawer.SetImage(image, mouseMask);
    Invalidate();
}

void CImageGroupBoxGraphics::SetPartAlphaImage(int part, const Graphics::ISharedImage& image,
                                               const Graphics::ISharedBitmap* mouseMask, int opacity) {
    if (part < 0 || part >= PartCount) return;
    parts_[static_cast<size_t>(part)].drawer.SetAlphaImage(image, mouseMask, opacity);
    Invalidate();
}

// Corners are left out because they are always laid out at the size of their image.
void CImageGroupBoxGraphics::SetFillMode(unsigned mode) {
    for (const EPart part : {Top, Bottom, Left, Right, Centre})
        parts_[part].drawer.SetDrawMode(mode);
    SetAndInvalidate(fillMode_, mode);
}

void CImageGroupBoxGraphics::SetSize(Core::C2DSize size) {
    C2DGraphicsBase::SetSize(size);
    const auto [width, height] = GetSize();

    std::array<Core::C2DSize, PartCount> s;
    for (size_t i = 0; i < s.size(); ++i)
        s[i] = parts_[i].drawer.GetImageSize();
    // Positions are relative to the box. In a box 100 wide with top corners 10 and 20 wide, the
    // top edge starts at 10 and is 70 wide.
    const auto place = [this](EPart part, int x, int y, int partWidth, int partHeight) {
        parts_[part].position = {x, y};
        parts_[part].drawer.SetSize({partWidth, partHeight});
    };
    const auto placeCorner = [&](EPart part, int x, int y) {
        place(part, x, y, s[part].width, s[part].height);
    };

    // Each edge runs between its own two corners, which may differ in size.
    placeCorner(TopLeft, 0, 0);
    placeCorner(TopRight, width - s[TopRight].width, 0);
    placeCorner(BottomLeft, 0, height - s[BottomLeft].height);
    placeCorner(BottomRight, width - s[BottomRight].width, height - s[BottomRight].height);
    place(Top, s[TopLeft].width, 0, width - s[TopLeft].width - s[TopRight].width, s[Top].height);
    place(Bottom, s[BottomLeft].width, height - s[Bottom].height,
          width - s[BottomLeft].width - s[BottomRight].width, s[Bottom].height);
    place(Left, 0, s[TopLeft].height, s[Left].width, height - s[TopLeft].height - s[BottomLeft].height);
    place(Right, width - s[Right].width, s[TopRight].height, s[Right].width,
          height - s[TopRight].height - s[BottomRight].height);
    // The centre is bounded by the thickness of the edges, not by the corners: with left and right
    // edges 5 wide in a box of 100 it starts at 5 and is 90 wide, even if the corners are wider.
    place(Centre, s[Left].width, s[Top].height, width - s[Left].width - s[Right].width,
          height - s[Top].height - s[Bottom].height);
}

void CImageGroupBoxGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) {
    // Holds the region that the pointer refers to when the caller gives none; it must live as long
    // as the loop.
    std::optional<Graphics::CSimple2DRegion> whole;
    if (!region) region = &whole.emplace(GetArea());
    for (CPart& part : parts_) {
        const Core::C2DVector offset = part.position - Core::C2DPoint();
        Core::C2DRectangle area = region->GetIntersectionBounds({part.position, part.drawer.GetSize()});
        if (area.IsEmpty()) continue;
        // From the box to the part: for a part at x 10, an area starting at x 15 starts at 5.
        area.Offset(-offset);
        const Graphics::CSimple2DRegion partRegion(area);
        surface.OffsetOrigin(offset);
        part.drawer.Draw(surface, &partRegion);
        // Moved back, since the next part counts its offset from the origin of the box again.
        surface.OffsetOrigin(-offset);
    }
}

bool CImageGroupBoxGraphics::HitTest(Core::C2DPoint point) const {
    return std::any_of(parts_.begin(), parts_.end(), [point](const CPart& part) {
        // Images that fill their place say nothing about what lies around it.
        const Core::C2DRectangle area(part.position, part.drawer.GetSize());
        return area.Contains(point) && part.drawer.HitTest(point + (Core::C2DPoint() - part.position));
    });
}

// A single part that lets the background through is enough, for the whole box then needs it
// painted first.
bool CImageGroupBoxGraphics::IsTransparent() const {
    return std::any_of(parts_.begin(), parts_.end(),
                       [](const CPart& part) { return part.drawer.IsTransparent() || IsEmpty(part.drawer); });
}

CGUIImageGroupBox::CGUIImageGroupBox() {
    SetMouseSensitive(false);
    ConnectGraphics();
}

} // namespace Brisk::DataModel::GUIWidgets
