/*
 * Draws three kinds of OpenGL objects: a coloured surface, a grid through the axis origins, and a
 * curve in space with a half transparent wall. Each connects its viewers or axes to
 * changedCommand_ in the constructor and reads them afresh in DrawContent, so no geometry is kept
 * between drawings. Counts are limited before the loops, and what has fewer than two positions is
 * left out before glBegin, which keeps glBegin and glEnd paired.
 */
#include "gui/opengl/3DGraphs.h"

#include "datamodel/controls/AxisOrigin.h"

#include <algorithm>
#include <cmath>

#include "gui/opengl/OpenGL.h"

namespace Brisk::DataModel::GUIWidgets {

using Controls::IParamViewerConfig;

namespace {

void SetDrawingColor(Graphics::CRGBColor color, float opacity) {
    constexpr float scale = 1 / 255.0f;
    glColor4f(color.red * scale, color.green * scale, color.blue * scale, opacity);
}

// Nobody can tell more positions of an axis apart. A parameter may have any number, and a view any zoom.
constexpr int MaxCount = 2048;

double GetLength(const IParamViewerConfig& axis) {
    return axis.GetMaxPosition(false) - axis.GetMinPosition(false);
}

// From one of `count` positions to the next.
double GetStep(const IParamViewerConfig& axis, int count) {
    // The visible positions span a length of 1, so 5 of them lie 0.25 apart. With one or none
    // visible the count takes over, which callers have checked to be at least 2.
    const double visible = axis.GetVisiblePositionsCount();
    return 1 / ((visible > 1 ? visible : count) - 1);
}

// Returns the step that goes with the new count.
double LimitCount(const IParamViewerConfig& axis, int& count) {
    if (count <= MaxCount) return GetStep(axis, count);
    count = MaxCount;
    // The remaining points are spread over the whole axis: 5000 positions on a length of 1 become
    // 2048, 1/2047 apart.
    return GetLength(axis) / (count - 1);
}

int GetCount(const IParamViewerConfig& axis, int countOfContinuous) {
    const int count = axis.GetZoomedPositionsCount();
    // -1 marks an axis without positions of its own; the caller's number decides how finely it is
    // divided.
    return count == -1 ? countOfContinuous : count;
}

} // namespace

struct C3DColorSurface::CPoint {
    void Send(float opacity) const {
        glColor4d(color[0], color[1], color[2], opacity);
        glVertex3d(x, y, z);
    }

    double x;
    double y;
    double z;
    double color[3];
};

C3DColorSurface::C3DColorSurface(const Objects::IConstCaptureSurface& surface) : viewer_(surface) {
    viewer_.GetUpdateEvent().Connect(changedCommand_);
}

void C3DColorSurface::SetLowColor(Graphics::CRGBColor color) {
    // The gradient comes before the notification, so that a listener that draws at once sees the
    // new colour.
    gradient_.SetStartColor(color);
    SetAndNotify(lowColor_, color);
}

void C3DColorSurface::SetHighColor(Graphics::CRGBColor color) {
    gradient_.SetEndColor(color);
    SetAndNotify(highColor_, color);
}

C3DColorSurface::CPoint C3DColorSurface::GetPoint(double x, double y) const {
    // The height stays as it is and just the colour is limited: a z of 1.3 is drawn at 1.3 in the
    // high colour.
    CPoint point{x, y, viewer_.GetSurfacePosition(x, y, false), {}};
    // No number counts as low.
    gradient_.GetNormalizedColor(point.color[0], point.color[1], point.color[2],
                                 std::fmin(std::fmax(point.z, 0), 1));
    return point;
}

void C3DColorSurface::DrawContent() {
    constexpr int countOfContinuous = 128;
    const IParamViewerConfig &xAxis = viewer_.GetXAxisConfig(), &yAxis = viewer_.GetYAxisConfig();
    int columns = GetCount(xAxis, countOfContinuous), rows = GetCount(yAxis, countOfContinuous);
    if (columns < 2 || rows < 2) return;
    const double xStep = LimitCount(xAxis, columns), yStep = LimitCount(yAxis, rows);
    const double xMin = xAxis.GetMinPosition(false), yMin = yAxis.GetMinPosition(false);

    const bool isSolid = drawStyle_ != E3DDrawStyle::Points && drawStyle_ != E3DDrawStyle::Wireframe;
    glPolygonMode(GL_FRONT_AND_BACK, isSolid                                 ? GL_FILL
                                     : drawStyle_ == E3DDrawStyle::Wireframe ? GL_LINE
                                                                             : GL_POINT);
    glBegin(GL_QUADS);
    // Holds the points of the previous column, so that neighbouring quads share them. A surface of
    // 3 by 3 positions takes 9 calls of GetPoint for its 4 quads, not 16.
    std::vector<CPoint> column;
    for (int row = 0; row < rows; ++row)
        column.push_back(GetPoint(xMin, yMin + row * yStep));
    for (int i = 1; i < columns; ++i) {
        const double x = xMin + i * xStep;
        CPoint lower = GetPoint(x, yMin);
        for (int row = 1; row < rows; ++row) {
            const CPoint upper = GetPoint(x, yMin + row * yStep);
            // The corners go round the quad; another order would make its sides cross.
            for (const CPoint& corner : {column[row - 1], lower, upper, column[row]})
                corner.Send(GetOpacity());
            // This old point has served its last quad and gives way to the new column. The one at
            // row is still the old one, which the next quad needs.
            column[row - 1] = lower;
            lower = upper;
        }
        // The loop stores each point one row late, so the topmost is left over.
        column.back() = lower;
    }
    glEnd();
    // The other objects are solid.
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
}

C3DGrid::C3DGrid(const Objects::IConstParamInfo& xInfo, const Objects::IConstParamInfo& yInfo,
                 const Objects::IConstParamInfo& zInfo)
    : x_(xInfo), y_(yInfo), z_(zInfo) {
    for (IParamViewerConfig* const axis : {&x_, &y_, &z_})
        axis->GetConfigChangedEvent().Connect(changedCommand_);
}

void C3DGrid::DrawContent() {
    constexpr int countOfContinuous = 11;
    constexpr Graphics::CRGBColor color(225, 225, 225);
    struct CAxis {
        double origin;
        double min;
        double max;
        double step;
    };
    CAxis axes[3];
    const IParamViewerConfig* const configs[] = {&x_, &y_, &z_};
    for (int i = 0; i < 3; ++i) {
        const IParamViewerConfig& config = *configs[i];
        const int count = GetCount(config, countOfContinuous);
        // One axis that cannot be divided leaves out the whole grid, as the lines of each axis run
        // along the other two.
        if (count < 2) return;
        // The lower limit of the step keeps a strongly zoomed axis to about MaxCount lines.
        axes[i] = {GetAxisOrigin(config), config.GetMinPosition(false), config.GetMaxPosition(false),
                   std::max(GetStep(config, count), GetLength(config) / MaxCount)};
    }

    SetDrawingColor(color, GetOpacity());
    glBegin(GL_LINES);
    for (int i = 0; i < 3; ++i) {
        // The quarter of a step keeps the lines at both ends despite rounding. With origin 0.5,
        // range 0 to 1 and step 0.25, first is -2: the lines run from 0 to 1, and 1.25 lies beyond
        // the limit of 1.0625.
        const auto& [origin, min, max, step] = axes[i];
        // A line at the origin and at every step from there, as far as the axis goes.
        const double first = std::floor((min - step / 4 - origin) / step) + 1;
        // Counted apart: far from the origin the next number may be the same.
        for (int line = 0; line <= MaxCount + 1; ++line) {
            const double position = origin + (first + line) * step;
            // Written as a negation so that a position that is not a number ends the loop too.
            if (!(position < max + step / 4)) break;
            // Along each of the other axes, through the origin of the third.
            for (int along = 0; along < 3; ++along) {
                if (along == i) continue;
                double point[3] = {axes[0].origin, axes[1].origin, axes[2].origin};
                point[i] = position;
                for (const double end : {axes[along].min, axes[along].max}) {
                    point[along] = end;
                    glVertex3dv(point);
                }
            }
        }
    }
    glEnd();
}

C3DXYZCurves::C3DXYZCurves(const Objects::IConstCaptureCurve& xCurve,
                           const Objects::IConstCaptureCurve& yCurve)
    : xViewer_(xCurve), yViewer_(yCurve) {
    for (Controls::CCurveViewer* const viewer : {&xViewer_, &yViewer_})
        viewer->GetUpdateEvent().Connect(changedCommand_);
}

void C3DXYZCurves::DrawContent() {
    // Nobody can tell more of them apart, and users may ask for any number.
    constexpr int maxCount = 1 << 20;
    const int count = std::min(sampleCount_, maxCount);
    if (count < 2) return;
    // Three floats in a row, as glVertex3fv reads them from the address of x.
    struct CPoint {
        float x;
        float y;
        float z;
    };
    std::vector<CPoint> points(count);
    const auto getPosition = [=](const Controls::CCurveViewer& viewer, int i) {
        const double min = viewer.GetXAxisConfig().GetMinPosition(false);
        const double max = viewer.GetXAxisConfig().GetMaxPosition(false);
        // Both ends are included: 5 samples from 0 to 1 lie at 0, 0.25, 0.5, 0.75 and 1. The
        // division needs the check for two samples above.
        return min + i * ((max - min) / (count - 1));
    };
    for (int i = 0; i < count; ++i) {
        const double x = getPosition(xViewer_, i), y = getPosition(yViewer_, i);
        // Each curve is sampled over its own range, so the two may differ in x; the height is the
        // mean of both positions.
        points[i] = {static_cast<float>(xViewer_.GetCurvePosition(x, false)),
                     static_cast<float>(yViewer_.GetCurvePosition(y, false)),
                     static_cast<float>((x + y) * 0.5)};
    }

    SetDrawingColor(color_, GetOpacity());
    glBegin(GL_LINE_STRIP);
    for (const CPoint& point : points)
        glVertex3fv(&point.x);
    glEnd();

    // The wall stands on the line where both value axes have their origin.
    const double baseX = GetAxisOrigin(xViewer_.GetYAxisConfig()),
                 baseY = GetAxisOrigin(yViewer_.GetYAxisConfig());
    SetDrawingColor(color_, GetOpacity() * 0.5f);
    glBegin(GL_QUAD_STRIP);
    // Each pair is a point of that line and the curve point at the same height; two neighbouring
    // pairs make one quad.
    for (const CPoint& point : points) {
        glVertex3d(baseX, baseY, point.z);
        glVertex3fv(&point.x);
    }
    glEnd();
}

} // namespace Brisk::DataModel::GUIWidgets
