/*
 * Lets a widget draw with OpenGL on an NSView, whose context is driven through Objective-C
 * messages. OnCreate makes the context, and Connect attaches it as soon as the view is in a
 * window, then reads the driver's names and has the widget shape itself. OnDraw checks the
 * connection, renders, shows the buffer and clears the current context again. Internal work is
 * bracketed in this way, so that no context stays current between events, whereas a caller of the
 * public MakeCurrent has to call ClearCurrent.
 */
#include "gui/core/OpenGLWidgetBase.h"

#include "platform/macos/gui/core/NativeWidget.h"

#include <GL/gl.h>

#include <string>

namespace Brisk::GUI::OpenGL {

using namespace Private;

namespace {

// Attributes of the system's pixel formats.
enum EAttribute : unsigned {
    DoubleBuffer = 5,
    DepthSize = 12,
    SampleBuffers = 55,
    Samples = 56,
    NoRecovery = 72,
    Accelerated = 73
};

// The best first.
constexpr unsigned Formats[][10] = {
    {Accelerated, DoubleBuffer, NoRecovery, DepthSize, 32, SampleBuffers, 1, Samples, 4, 0},
    {Accelerated, DoubleBuffer, NoRecovery, DepthSize, 32, SampleBuffers, 1, Samples, 2, 0},
    {Accelerated, DoubleBuffer, DepthSize, 32, 0},
};

void ClearCurrentContext() { SendClass<void>("NSOpenGLContext", "clearCurrentContext"); }

class CNativeOpenGLWidget : public CNativeWidget {
public:
    CNativeOpenGLWidget() : CNativeWidget("NSView", "COpenGLWidgetBase") {}
    // Detaches the context while the base part, which has charge of the view, still exists.
    ~CNativeOpenGLWidget() override { Send(context_.Get(), "clearDrawable"); }

    // Some systems throw when there is nothing to draw on yet.
    void MakeCurrent() {
        if (Send<id>(context_.Get(), "view")) Send(context_.Get(), "makeCurrentContext");
    }

    // Empty until ReadDriver has run on a connected context. The public getters return pointers
    // into these strings, so a later connection can make such pointers invalid.
    std::string vendor, renderer, version;

private:
    // The cast holds because only the constructor of COpenGLWidgetBase creates this class.
    COpenGLWidgetBase* GetGLWidget() const { return static_cast<COpenGLWidgetBase*>(GetOwner()); }

    bool OnCreate() override {
        CRetained format;
        // Asks for 4 samples, then 2, then none, and stops at the first format the system grants.
        // The list ends at its zero; the shorter third row is filled up with zeros.
        for (const auto& attributes : Formats) {
            format = Make("NSOpenGLPixelFormat", "initWithAttributes:", &attributes[0]);
            if (format.Get()) break;
        }
        // An earlier context must let go of the view before it is replaced. At the first creation
        // this is a message to null, which does nothing.
        Send(context_.Get(), "clearDrawable");
        context_ = Make("NSOpenGLContext", "initWithFormat:shareContext:", format.Get(), nullptr);
        Connect();
        return CNativeWidget::OnCreate();
    }

    void OnDraw(CNativeMessage&, const NSRect&) override {
        if (!context_.Get()) return;
        Connect();
        MakeCurrent();
        GetGLWidget()->Render();
        Send(context_.Get(), "flushBuffer");
        ClearCurrentContext();
    }

    void OnFrameChanged() override {
        CNativeWidget::OnFrameChanged();
        // Without a view the context has nothing to adapt; Connect will call Reshape later.
        if (!GetOwner() || !Send<id>(context_.Get(), "view")) return;
        // The widget is asked to reshape only when its size differs from the last one. A mere move
        // ends in the update below.
        if (GetOwner()->GetSize() != shapedSize_) return Reshape();
        // It only follows the view.
        Send(context_.Get(), "update");
    }

    void OnMovedToWindow() override {
        CNativeWidget::OnMovedToWindow();
        Connect();
    }

    void OnUnlink() override { Send(context_.Get(), "clearDrawable"); }

    // As soon as there is a window to draw on.
    void Connect() {
        if (!context_.Get()) return;
        // Detaching also makes the context forget its view, so the next window takes the full path
        // below, with ReadDriver and Reshape.
        if (!Send<id>(GetView(), "window")) return Send(context_.Get(), "clearDrawable");
        if (Send<id>(context_.Get(), "view") == GetView()) return Send(context_.Get(), "update");
        // Must come before ReadDriver and Reshape, as MakeCurrent does nothing while the context
        // has no view.
        Send(context_.Get(), "setView:", GetView());
        ReadDriver();
        Reshape();
    }

    void Reshape() {
        // Noted before the widget's own Reshape runs, so that a frame change of the same size
        // arising there does not lead back here.
        shapedSize_ = GetOwner()->GetSize();
        Send(context_.Get(), "update");
        MakeCurrent();
        GetGLWidget()->Reshape();
        ClearCurrentContext();
    }

    void ReadDriver() {
        MakeCurrent();
        const auto read = [](GLenum name) {
            // The result is null when no context is current, and a std::string must not be built
            // from null.
            const auto* const text = reinterpret_cast<const char*>(glGetString(name));
            return std::string(text ? text : "");
        };
        vendor = read(GL_VENDOR);
        renderer = read(GL_RENDERER);
        version = read(GL_VERSION);
        ClearCurrentContext();
    }

    CRetained context_;
    Core::C2DSize shapedSize_;
};

CNativeOpenGLWidget& GetGL(const std::shared_ptr<CNativeWidget>& half) {
    return static_cast<CNativeOpenGLWidget&>(*half);
}

} // namespace

COpenGLWidgetBase::COpenGLWidgetBase() : CWidget(std::make_shared<CNativeOpenGLWidget>()) {}
COpenGLWidgetBase::~COpenGLWidgetBase() = default;

bool COpenGLWidgetBase::Create(IWidget& parent) { return half_->Create(parent.GetNativeHandle()); }

// Has no effect until the context is attached to a view. Render and Reshape are called with the
// context already current.
void COpenGLWidgetBase::MakeCurrent() { GetGL(half_).MakeCurrent(); }
void COpenGLWidgetBase::ClearCurrent() { ClearCurrentContext(); }
const char* COpenGLWidgetBase::GetVendor() const { return GetGL(half_).vendor.c_str(); }
const char* COpenGLWidgetBase::GetRenderer() const { return GetGL(half_).renderer.c_str(); }
const char* COpenGLWidgetBase::GetVersion() const { return GetGL(half_).version.c_str(); }

} // namespace Brisk::GUI::OpenGL
