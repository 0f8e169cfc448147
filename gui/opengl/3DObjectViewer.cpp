/*
 * Draws the tree from its root, unless that is hidden.
 */
#include "gui/opengl/3DObjectViewer.h"

namespace Brisk::GUI::OpenGL {

void CGUI3DObjectViewer::DrawScene() {
    if (root_->IsVisible()) root_->Draw();
}

} // namespace Brisk::GUI::OpenGL
