/*
 * Turns bitmaps into rows of letters and back, so that tests can state and compare pictures as
 * text. Draw runs a drawing function on a new bitmap and returns its rows; MakeBitmap and
 * MakeImage go the other way. Both directions use the same table of paints. For output that
 * depends on fonts, CountInk counts lit pixels instead, and CWatcher records the notifications of
 * a drawer.
 */
#pragma once

#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/Bitmap.h"
#include "gui/graphics/DrawSurface.h"
#include "gui/graphics/Image.h"

#include <gmock/gmock.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

// Small pictures as text: a letter for each pixel.
namespace Brisk::Graphics {

using CRows = std::vector<std::string>;

struct CPaint {
    char letter;
    CRGBColor color;
};

// Each colour must be here once: ToRows lets the last match win, GetPaint the first.
inline constexpr CPaint Paints[] = {{'.', {0, 0, 0}},   {'r', {255, 0, 0}},     {'g', {0, 255, 0}},
                                    {'b', {0, 0, 255}}, {'w', {255, 255, 255}}, {'y', {255, 255, 0}}};

inline CRGBColor GetPaint(char letter) {
    for (const CPaint& paint : Paints)
        if (paint.letter == letter) return paint.color;
    // An unknown letter gives the same black as '.'.
    return {};
}

// '?' stands for any other colour.
inline CRows ToRows(const IBitmap& bitmap) {
    const Core::C2DSize size = bitmap.GetSize();
    CRows rows;
    for (int y = 0; y < size.height; ++y) {
        // Starts as unknown, and a matching paint overwrites the mark below.
        std::string& row = rows.emplace_back(static_cast<size_t>(size.width), '?');
        for (int x = 0; x < size.width; ++x)
            for (const CPaint& paint : Paints)
                if (GetBitmapPixel(bitmap, {x, y}) == paint.color) row[static_cast<size_t>(x)] = paint.letter;
    }
    return rows;
}

// Pixels that are '.' are transparent.
inline std::unique_ptr<CDIBBitmap> MakeBitmap(const CRows& rows) {
    // There must be at least one row, and no row may be shorter than the first, which sets the
    // width.
    const int width = static_cast<int>(rows.front().size());
    auto bitmap = std::make_unique<CDIBBitmap>(Core::C2DSize(width, static_cast<int>(rows.size())));
    const std::unique_ptr<IRGBPixelAccess> access(bitmap->CreatePixelAccess());
    for (int y = 0; y < static_cast<int>(rows.size()); ++y)
        for (int x = 0; x < width; ++x)
            if (const char letter = rows[static_cast<size_t>(y)][static_cast<size_t>(x)]; letter != '.')
                access->SetPixel({x, y}, GetPaint(letter));
    return bitmap;
}

inline std::unique_ptr<ISharedImage> MakeImage(const CRows& rows) {
    // The bitmap dies at the end of this statement, so the image has to live on without it.
    return std::unique_ptr<ISharedImage>(MakeBitmap(rows)->CreateImage());
}

// Pixels that the function leaves alone come out as '.', since a new bitmap is black.
inline CRows Draw(Core::C2DSize size, const std::function<void(IDrawSurface&)>& draw) {
    const CDIBBitmap bitmap(size);
    const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
    draw(*surface);
    return ToRows(bitmap);
}

// How many pixels of the bitmap are not black, inside and outside a rectangle.
struct CInk {
    int inside = 0;
    int outside = 0;
};

// The whole bitmap is searched, so drawing that leaves the area is found as long as it lands on
// the bitmap.
inline CInk CountInk(const IBitmap& bitmap, const Core::C2DRectangle& area) {
    CInk ink;
    for (int y = 0; y < bitmap.GetSize().height; ++y)
        for (int x = 0; x < bitmap.GetSize().width; ++x)
            if (GetBitmapPixel(bitmap, {x, y}) != CRGBColor())
                ++(area.Contains({x, y}) ? ink.inside : ink.outside);
    return ink;
}

// Writes down what a drawer notifies.
class CWatcher {
public:
    // Keeps a reference, so the drawer must outlive the watcher.
    explicit CWatcher(const I2DGraphics& drawer) : drawer_(drawer) {
        drawer.GetSizeChangedEvent().Connect(resize_);
        drawer.GetInvalidateEvent().Connect(invalidate_);
    }
    // The drawer lives on after the watcher, and its events would otherwise still point to the
    // dead commands.
    ~CWatcher() {
        drawer_.GetSizeChangedEvent().DisconnectAll(&resize_);
        drawer_.GetInvalidateEvent().DisconnectAll(&invalidate_);
    }

    int resizes = 0;
    std::vector<Core::C2DRectangle> invalid;

private:
    void OnResize() { ++resizes; }
    void OnInvalidate(const Core::C2DRectangle& rectangle) { invalid.push_back(rectangle); }

    const I2DGraphics& drawer_;
    Core::TCommand<CWatcher> resize_{this, &CWatcher::OnResize};
    Core::TArgCommand<CWatcher, const Core::C2DRectangle&> invalidate_{this, &CWatcher::OnInvalidate};
};

} // namespace Brisk::Graphics
