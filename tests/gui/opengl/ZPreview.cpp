/*
 * Redraws an OpenGL widget several times, printing one pixel, the viewport and the error state
 * with each Render, and saves a picture.
 */
#include "gui/opengl/OpenGLWidget.h"
#include "tests/support/Gui.h"
#include "gui/opengl/OpenGL.h"
#include <windows.h>
#include <gtest/gtest.h>
using namespace Brisk; using namespace Brisk::GUI;
struct V : OpenGL::COpenGLWidget { void Render() override { COpenGLWidget::Render(); unsigned p=0; glReadPixels(150,90,1,1,GL_RGBA,GL_UNSIGNED_BYTE,&p); GLint vp[4]; glGetIntegerv(GL_VIEWPORT,vp); printf("pixel %x vp %d %d err %x\n",p,vp[2],vp[3],glGetError()); } };
TEST(ZPreview, All) {
    CGui gui({500, 400});
    V w; w.SetSize({300,200}); w.SetTranslationZ(-7); w.SetPosition({20,20}); w.Create(gui.GetParent());
    gui.Run();
    for (int i=0;i<10;++i) { w.Redraw(); Sleep(50); gui.Run(); }
    gui.SavePicture(w, "Z:\\tmp\\win2\\gl.png");
    FILE* f=fopen("Z:\\tmp\\win2\\ready","w"); fclose(f);
    // Keeps the view alive and served for at least 20 * 50 ms, one second.
    for (int i=0;i<20;++i) {  Sleep(50); gui.Run(); }
}
