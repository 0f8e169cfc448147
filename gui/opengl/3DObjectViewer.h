#pragma once

#include "core/EventListener.h"
#include "gui/opengl/3DObject.h"
#include "gui/opengl/OpenGLWidget.h"

namespace Brisk::GUI::OpenGL {

// Shows an object with everything in it, and takes it over.
class CGUI3DObjectViewer : public COpenGLWidget {
public:
    explicit CGUI3DObjectViewer(I3DObject* root) : root_(root) {}

    void DrawScene() override;

private:
    const std::unique_ptr<I3DObject> root_;
    Core::TEventListener<COpenGLWidget> rootListener_{this, &COpenGLWidget::Redraw, &root_->GetChangeEvent()};
};

} // namespace Brisk::GUI::OpenGL
