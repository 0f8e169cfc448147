/*
 * Builds the compound drawing and the text measuring of a surface out of a few primitives that
 * derived classes supply. Polylines, point lists and outlines are reduced to DrawLine and
 * DrawPoint, while text sizes come from GetRawTextSize. The font set last decides the path for
 * texts: with an angle the text is one line whose box is turned, otherwise it may be broken into
 * lines that are stacked.
 */
#include "gui/graphics/DrawSurfaceBase.h"

#include "gui/graphics/Font.h"
#include "gui/graphics/TextLayout.h"

#include <algorithm>
#include <cmath>

namespace Brisk::Graphics {

CDrawSurfaceBase::CDrawSurfaceBase() = default;
CDrawSurfaceBase::~CDrawSurfaceBase() = default;

// Fewer than two points draw nothing.
void CDrawSurfaceBase::DrawPolyline(const Core::C2DPoint* points, int count) {
    for (int i = 1; i < count; ++i)
        DrawLine(points[i - 1], points[i]);
}

void CDrawSurfaceBase::DrawPolyline(const Core::C2DFloatPoint* points, int count) {
    for (int i = 1; i < count; ++i)
        DrawLine(points[i - 1], points[i]);
}

void CDrawSurfaceBase::DrawPoints(const Core::C2DPoint* points, int count) {
    for (int i = 0; i < count; ++i)
        DrawPoint(points[i]);
}

void CDrawSurfaceBase::DrawPoints(const Core::C2DFloatPoint* points, int count) {
    for (int i = 0; i < count; ++i)
        DrawPoint(points[i]);
}

void CDrawSurfaceBase::DrawRect(const Core::C2DRectangle& r) {
    // Without this an empty rectangle would still draw: at x = 5 with width 0, right would be 4.
    if (r.size.width == 0 || r.size.height == 0) return;
    // The last pixel inside: x = 5 with width 10 ends at 14.
    const int right = r.origin.x + r.size.width - 1;
    const int bottom = r.origin.y + r.size.height - 1;
    const Core::C2DPoint corners[] = {r.origin, {right, r.origin.y}, {right, bottom}, {r.origin.x, bottom}};
    for (int i = 0; i < 4; ++i)
        DrawLine(corners[i], corners[(i + 1) % 4]);
}

void CDrawSurfaceBase::SetFont(const IFont& font) {
    // Renewed before it is cloned: the argument may be the font held.
    font.GetNativeFont();
    // The clone exists before reset deletes the font held until now.
    font_.reset(font.Clone());
}

bool CDrawSurfaceBase::IsTurned() const { return font_ && font_->GetEscapement() != 0; }

std::vector<std::string> CDrawSurfaceBase::GetLines(const char* text, const CTextFormat& format,
                                                    int width) const {
    // Without WordBreak the limit is 0, whatever width the caller gave.
    return BreakLines(text, format.flags & CTextFormat::WordBreak ? width : 0,
                      [this](const std::string& line) { return GetRawTextSize(line.c_str()).width; });
}

Core::C2DSize CDrawSurfaceBase::GetTextSize(const char* text) const {
    const Core::C2DSize raw = GetRawTextSize(text);
    if (!IsTurned()) return raw;
    constexpr double pi = 3.14159265358979323846;
    // The box around the turned text. A raw size of 100 x 20 becomes 20 x 100 at 90 degrees and 85
    // x 85 at 45; the absolute values make it work in all four quadrants.
    const double angle = font_->GetEscapement() / 180 * pi;
    const double c = std::abs(std::cos(angle));
    const double s = std::abs(std::sin(angle));
    return {static_cast<int>(raw.height * s + raw.width * c + 0.5),
            static_cast<int>(raw.height * c + raw.width * s + 0.5)};
}

Core::C2DSize CDrawSurfaceBase::GetTextSizeInRect(const char* text, const CTextFormat& format,
                                                  int width) const {
    if (!text || format.flags & CTextFormat::SingleLine || IsTurned()) return GetTextSize(text);
    int widest = 0;
    const std::vector<std::string> lines = GetLines(text, format, width);
    for (const std::string& line : lines)
        widest = std::max(widest, GetRawTextSize(line.c_str()).width);
    // An empty line gives the height for each line, so 3 lines of 16 pixels make 48. Computed in
    // double and capped, because the product could overflow an int.
    const double height = static_cast<double>(lines.size()) * GetRawTextSize("").height;
    return {widest, static_cast<int>(std::min(height, 1e9))};
}

} // namespace Brisk::Graphics
