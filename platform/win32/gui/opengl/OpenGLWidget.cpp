/*
 * Runs OpenGL widgets on Windows: COpenGLWidgetBase hands its work to a CNativeOpenGLWidget, which
 * owns the CContext of the window. Creation first asks the driver through a hidden window, keeps
 * its texts and a multisample format, and only then makes the real window, whose WM_CREATE builds
 * the context with that format. Painting and resizing make the context current, call Render or
 * Reshape, and clear it again. WM_DESTROY and the widget's destructor both delete the context, so
 * deleting has to bear repetition.
 */
#include "gui/core/OpenGLWidgetBase.h"

#include "platform/win32/gui/core/NativeWidget.h"

#include <GL/gl.h>
#include <GL/wglext.h>

#include <cstring>
#include <string>

namespace Brisk::GUI::OpenGL {

using namespace Private;

namespace {

// A window's context and, while it is current, the device that it draws on.
class CContext {
public:
    CContext() = default;
    ~CContext() { Delete(); }
    // A copy would delete the same context twice.
    CContext(const CContext&) = delete;
    CContext& operator=(const CContext&) = delete;

    // With format 0 the one that the system finds best. A window keeps its first format for good.
    void Create(HWND window, int format) {
        PIXELFORMATDESCRIPTOR description{};
        description.nSize = sizeof description;
        description.nVersion = 1;
        description.dwFlags = PFD_DRAW_TO_WINDOW | PFD_SUPPORT_OPENGL | PFD_DOUBLEBUFFER;
        description.iPixelType = PFD_TYPE_RGBA;
        description.cColorBits = 32;
        description.cDepthBits = 32;
        // Comes before window_ changes, as a device still held has to be released to the old
        // window.
        Delete();
        window_ = window;
        const HDC device = GetDC(window);
        if (format == 0) format = ChoosePixelFormat(device, &description);
        // When the format is refused, context_ stays null and the object tests false.
        if (SetPixelFormat(device, format, &description)) context_ = wglCreateContext(device);
        ReleaseDC(window, device);
    }
    void Delete() {
        ClearCurrent();
        // The exchange leaves null behind, so a second call finds nothing to delete.
        if (const HGLRC context = std::exchange(context_, nullptr)) wglDeleteContext(context);
    }
    explicit operator bool() const { return context_; }

    // Null when it cannot be: then nothing can be drawn.
    HDC MakeCurrent() {
        // A device that is already held is used again, so repeated calls take no second one.
        if (!device_ && context_) device_ = GetDC(window_);
        // On failure ClearCurrent gives the device back and empties device_, so that null is
        // returned.
        if (device_ && !wglMakeCurrent(device_, context_)) ClearCurrent();
        return device_;
    }
    void ClearCurrent() {
        if (!device_) return;
        wglMakeCurrent(nullptr, nullptr);
        ReleaseDC(window_, std::exchange(device_, nullptr));
    }

private:
    HWND window_ = nullptr;
    HGLRC context_ = nullptr;
    HDC device_ = nullptr;
};

std::string ReadText(GLenum name) {
    // Without a current context glGetString gives null, which must not reach std::string.
    const auto* const text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

// The best format with several samples for each pixel, or 0. Only the driver of a current context tells.
int ChooseSmoothFormat(HDC device) {
    const auto choose = reinterpret_cast<PFNWGLCHOOSEPIXELFORMATARBPROC>(
        reinterpret_cast<void*>(wglGetProcAddress("wglChoosePixelFormatARB")));
    // The answer 0 makes CContext::Create fall back on ChoosePixelFormat.
    if (!choose || ReadText(GL_EXTENSIONS).find("GL_ARB_multisample") == std::string::npos) return 0;
    // Four samples are tried first, then two. The attributes are pairs of name and value, ended by
    // a 0.
    for (const int samples : {4, 2}) {
        const int attributes[] = {WGL_DRAW_TO_WINDOW_ARB,
                                  1,
                                  WGL_SUPPORT_OPENGL_ARB,
                                  1,
                                  WGL_ACCELERATION_ARB,
                                  WGL_FULL_ACCELERATION_ARB,
                                  WGL_COLOR_BITS_ARB,
                                  24,
                                  WGL_ALPHA_BITS_ARB,
                                  8,
                                  WGL_DEPTH_BITS_ARB,
                                  16,
                                  WGL_STENCIL_BITS_ARB,
                                  0,
                                  WGL_DOUBLE_BUFFER_ARB,
                                  1,
                                  WGL_SAMPLE_BUFFERS_ARB,
                                  1,
                                  WGL_SAMPLES_ARB,
                                  samples,
                                  0};
        const float noAttributes[] = {0};
        int format = 0;
        UINT count = 0;
        // The call can succeed without a match, so the count is tested too.
        if (choose(device, attributes, noAttributes, 1, &format, &count) && count > 0) return format;
    }
    return 0;
}

class CNativeOpenGLWidget : public CNativeWidget {
public:
    // Asks the driver through a window that nobody sees: the widget's own keeps its first format.
    void ReadDriver() {
        // Done once for each widget, even if the probe gets no context; then the texts stay empty
        // and the format 0.
        if (std::exchange(isDriverRead_, true)) return;
        const HWND window =
            CreateWindowExA(0, "Static", "", WS_POPUP, 0, 0, 1, 1, nullptr, nullptr, nullptr, nullptr);
        CContext probe;
        probe.Create(window, 0);
        if (const HDC device = probe.MakeCurrent()) {
            vendor = ReadText(GL_VENDOR);
            renderer = ReadText(GL_RENDERER);
            version = ReadText(GL_VERSION);
            format_ = ChooseSmoothFormat(device);
        }
        // The context and its device must go while the probe window still exists.
        probe.Delete();
        DestroyWindow(window);
    }

    std::string vendor, renderer, version;
    CContext context;

private:
    COpenGLWidgetBase* GetGLWidget() const { return static_cast<COpenGLWidgetBase*>(GetOwner()); }

    void HandleEvent(CWin32NativeEvent& event) override {
        switch (event.message) {
        case WM_CREATE:
            context.Create(event.window, format_);
            break;
        case WM_DESTROY:
            context.Delete();
            break;
        case WM_PAINT:
            // Without BeginPaint the window must be marked valid by hand, or Windows keeps sending
            // WM_PAINT.
            ValidateRect(event.window, nullptr);
            return Draw(&COpenGLWidgetBase::Render, true);
        default:
            break;
        }
        CNativeWidget::HandleEvent(event);
        // Reshape follows the base class's own handling of the size; it shows nothing, so no
        // buffers are swapped.
        if (event.message == WM_SIZE) Draw(&COpenGLWidgetBase::Reshape, false);
    }

    void Draw(void (COpenGLWidgetBase::*draw)(), bool show) {
        const HDC device = GetOwner() ? context.MakeCurrent() : nullptr;
        if (!device) return;
        (GetGLWidget()->*draw)();
        // Unless the widget has ended meanwhile.
        if (show && context) SwapBuffers(device);
        // Does nothing if the context was deleted during the drawing, as device_ is null by then.
        context.ClearCurrent();
    }

    bool isDriverRead_ = false;
    int format_ = 0;
};

CNativeOpenGLWidget& GetGL(const std::shared_ptr<CNativeWidget>& half) {
    // The cast holds because the constructor below makes the half a CNativeOpenGLWidget.
    return static_cast<CNativeOpenGLWidget&>(*half);
}

} // namespace

COpenGLWidgetBase::COpenGLWidgetBase() : CWidget(std::make_shared<CNativeOpenGLWidget>()) {}
// The window goes without a word.
COpenGLWidgetBase::~COpenGLWidgetBase() { GetGL(half_).context.Delete(); }

bool COpenGLWidgetBase::Create(IWidget& parent) {
    // Must come before the window is made, since WM_CREATE uses the format found here.
    GetGL(half_).ReadDriver();
    return half_->Create(ToWindow(parent.GetNativeHandle()), false, CNativeWidget::EClass::OwnDevice);
}

void COpenGLWidgetBase::MakeCurrent() { GetGL(half_).context.MakeCurrent(); }
void COpenGLWidgetBase::ClearCurrent() { GetGL(half_).context.ClearCurrent(); }
// Empty until Create has read the driver; the pointer is good only as long as the native half
// lives.
const char* COpenGLWidgetBase::GetVendor() const { return GetGL(half_).vendor.c_str(); }
const char* COpenGLWidgetBase::GetRenderer() const { return GetGL(half_).renderer.c_str(); }
const char* COpenGLWidgetBase::GetVersion() const { return GetGL(half_).version.c_str(); }

} // namespace Brisk::GUI::OpenGL
