#include "gui/core/Window.h"

#include "gui/core/Native.h"
#include "platform/win32/gui/core/NativeWindow.h"

#include <algorithm>

namespace Brisk::GUI {

using namespace Private;

namespace {

constexpr char FrameClass[] = "::_Brisk_GUI_FrameWindowClass_";
constexpr char DialogClass[] = "::_Brisk_GUI_DialogWindowClass64_";

} // namespace

CWindowBase::CWindowBase() : half_(std::make_shared<CNativeWindow>()) { half_->SetOwner(*this); }
CWindowBase::~CWindowBase() { half_->ForgetOwner(); }

void CWindowBase::SetOwnerWindow(NativeHandle owner) {
    if (native_) SetWindowLongPtrA(half_->GetWindow(), GWLP_HWNDPARENT, reinterpret_cast<LONG_PTR>(owner));
}

void CWindowBase::Destroy() { half_->Destroy(); }
System::ITimerProvider& CWindowBase::GetTimerProvider() const { return half_->timerProvider; }
System::IThreadInvoker& CWindowBase::GetThreadInvoker() const { return half_->threadInvoker; }

void CWindowBase::ProcessDefault(INativeEvent* event) {
    if (auto* const message = dynamic_cast<CWin32NativeEvent*>(event)) half_->ProcessDefault(*message);
}

bool CWindow::CreateTitledWindow(NativeHandle owner) {
    return half_->Create(ToWindow(owner), {FrameClass, COLOR_WINDOW, 0});
}

bool CWindow::CreateDialogWindow(NativeHandle owner) {
    return half_->Create(ToWindow(owner), {DialogClass, COLOR_BTNFACE, WS_EX_TOOLWINDOW});
}

bool CWindow::CreateUtilityDialog(NativeHandle owner) {
    return half_->Create(ToWindow(owner), {FrameClass, COLOR_WINDOW, WS_EX_TOOLWINDOW});
}

bool CWindow::CreateUtilityDialogWithoutClose(NativeHandle owner) { return CreateUtilityDialog(owner); }

void CWindow::RunModal() { half_->RunModal(); }

void CWindow::CenterOnScreen() {
    const NativeHandle owner = GetNativeWindow();
    const Core::C2DRectangle around =
        owner ? Core::C2DRectangle(GetNativeWindowPosition(owner), GetNativeWindowSize(owner))
              : Core::C2DRectangle(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    const Core::C2DSize size = GetSize();
    SetPosition({std::max(around.origin.x + (around.size.width - size.width) / 2, 0),
                 std::max(around.origin.y + (around.size.height - size.height) / 2, 0)});
}

} // namespace Brisk::GUI
