/*
 * Creates a plain OpenGL widget, prints what its driver reports, and saves a picture before and
 * after a drag.
 */
#include "gui/opengl/3DGraphs.h"
#include "gui/opengl/3DObjectViewer.h"
#include "datamodel/CaptureValues.h"
#include "math/Function.h"
#include "tests/support/Gui.h"
#include <gtest/gtest.h>
#include <cmath>
using namespace Brisk;
using namespace Brisk::DataModel;
TEST(Preview, Demo) {
    CGui gui({400, 300});
    GUI::OpenGL::COpenGLWidget w;
    w.SetTranslationZ(-7);
    w.SetSize({400, 300});
    ASSERT_TRUE(w.Create(gui.GetParent()));
    gui.Run();
    std::printf("%s | %s | %s\n", w.GetVendor(), w.GetRenderer(), w.GetVersion());
    EXPECT_TRUE(gui.SavePicture(w, "/tmp/demo.png"));
    gui.Press(w, {200, 150});
    // Moves 60 pixels to the right and 30 up. The angles that result are printed, not checked.
    gui.Drag(w, {260, 120});
    gui.Release(w, {260, 120});
    std::printf("%g %g %g\n", w.GetRotationX(), w.GetRotationY(), w.GetRotationZ());
    EXPECT_TRUE(gui.SavePicture(w, "/tmp/demo2.png"));
}
