#pragma once

#include "gui/core/Widget.h"

namespace Brisk::GUI::OpenGL {

// A widget that OpenGL draws. The context is current only while Reshape and Render run, and between
// MakeCurrent and ClearCurrent.
class COpenGLWidgetBase : public CWidget {
public:
    ~COpenGLWidgetBase() override;
    bool Create(IWidget& parent) override;

    void MakeCurrent();
    void ClearCurrent();

    // Of the driver; may be empty until the widget was drawn.
    const char* GetVendor() const;
    const char* GetRenderer() const;
    const char* GetVersion() const;

    // Sets up viewport and projection, before the first Render and after every change of the size.
    virtual void Reshape() = 0;
    virtual void Render() = 0;

protected:
    COpenGLWidgetBase();
};

} // namespace Brisk::GUI::OpenGL
