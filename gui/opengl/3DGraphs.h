#pragma once

#include "datamodel/controls/GraphViewer.h"
#include "gui/graphics/HSVGradient.h"
#include "gui/opengl/3DObject.h"

// Objects of the data model in a 3D view, whose coordinates are the positions that the viewers give. The
// objects of the data model outlive these, or their viewers are connected to others first.
namespace Brisk::DataModel::GUIWidgets {

enum class E3DDrawStyle : uint32_t { Points, Wireframe, Solid };

// A surface, coloured by its height.
class C3DColorSurface : public GUI::OpenGL::C3DObjectBase {
public:
    explicit C3DColorSurface(const Objects::IConstCaptureSurface& surface);

    // Black and white at first.
    void SetLowColor(Graphics::CRGBColor color);
    void SetHighColor(Graphics::CRGBColor color);
    // Whatever is neither Points nor Wireframe is solid.
    void SetDrawStyle(E3DDrawStyle style) { SetAndNotify(drawStyle_, style); }
    E3DDrawStyle GetDrawStyle() const { return drawStyle_; }
    Controls::CSurfaceViewer& GetSurfaceViewer() { return viewer_; }

protected:
    void DrawContent() override;

private:
    struct CPoint;

    CPoint GetPoint(double x, double y) const;

    Controls::CSurfaceViewer viewer_;
    Graphics::CRGBColor lowColor_;
    Graphics::CRGBColor highColor_{255, 255, 255};
    E3DDrawStyle drawStyle_ = E3DDrawStyle::Solid;
    Graphics::CHSVGradient gradient_;
};

// Lines on the three planes that meet at the default values of three axes.
class C3DGrid : public GUI::OpenGL::C3DObjectBase {
public:
    C3DGrid(const Objects::IConstParamInfo& xInfo, const Objects::IConstParamInfo& yInfo,
            const Objects::IConstParamInfo& zInfo);

    Controls::CParamViewerConfig& GetXConfig() { return x_; }
    Controls::CParamViewerConfig& GetYConfig() { return y_; }
    Controls::CParamViewerConfig& GetZConfig() { return z_; }

protected:
    void DrawContent() override;

private:
    Controls::CParamViewerConfig x_;
    Controls::CParamViewerConfig y_;
    Controls::CParamViewerConfig z_;
};

// The path of two curves that are read at the same positions, which run along the Z axis: one curve gives x,
// the other y. A translucent ribbon joins it to the line of their default values.
class C3DXYZCurves : public GUI::OpenGL::C3DObjectBase {
public:
    C3DXYZCurves(const Objects::IConstCaptureCurve& xCurve, const Objects::IConstCaptureCurve& yCurve);

    void SetColor(Graphics::CRGBColor color) { SetAndNotify(color_, color); }
    // How many points the path has. Below 2 nothing is drawn.
    void SetSampleCount(int count) { SetAndNotify(sampleCount_, count); }
    int GetSampleCount() const { return sampleCount_; }
    Controls::CCurveViewer& GetXViewer() { return xViewer_; }
    Controls::CCurveViewer& GetYViewer() { return yViewer_; }

protected:
    void DrawContent() override;

private:
    Controls::CCurveViewer xViewer_;
    Controls::CCurveViewer yViewer_;
    Graphics::CRGBColor color_;
    int sampleCount_ = 1024;
};

} // namespace Brisk::DataModel::GUIWidgets
