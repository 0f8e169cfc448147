#include "gui/opengl/3DObjectViewer.h"

namespace Brisk::GUI::OpenGL {

CGUI3DObjectViewer::CGUI3DObjectViewer(I3DObject* root) : root_(root) {
    root_->GetChangeEvent().Connect(redrawCommand_);
}

CGUI3DObjectViewer::~CGUI3DObjectViewer() { root_->GetChangeEvent().DisconnectAll(&redrawCommand_); }

void CGUI3DObjectViewer::DrawScene() {
    if (root_->IsVisible()) root_->Draw();
}

} // namespace Brisk::GUI::OpenGL
