/*
 * Gives the portable window classes their system windows through a shared native half. The half
 * may outlive the window object, so the constructor makes the object its owner and the destructor
 * takes that back. The Create methods differ only in the system class and the style bits that they
 * hand to the half.
 */
#include "gui/core/Window.h"

#include "platform/macos/gui/core/NativeWindow.h"
#include "platform/macos/gui/core/Views.h"

namespace Brisk::GUI {
namespace {

using namespace Private;

// Bits of the system's window styles.
constexpr long Titled = 1;
constexpr long Closable = 2;
// Meant for panels, which is why CreatePanel asks for an NSPanel.
constexpr long Utility = 16;

// Numbers of the system's title bar buttons, not style bits.
constexpr int MinimizeButton = 1;
constexpr int ZoomButton = 2;

bool CreatePanel(CNativeWindow& half, NativeHandle owner, long style) {
    if (!half.Create(AsWindow(owner), "NSPanel", style)) return false;
    // A title bar shows these two greyed out when the style lacks them, so they are hidden.
    for (const int button : {MinimizeButton, ZoomButton})
        Send(Send<id>(half.GetWindow(), "standardWindowButton:", button), "setHidden:", true);
    return true;
}

} // namespace

CWindowBase::CWindowBase() : half_(std::make_shared<CNativeWindow>()) { half_->SetOwner(*this); }
CWindowBase::~CWindowBase() { half_->ForgetOwner(); }

void CWindowBase::SetOwnerWindow(NativeHandle owner) { half_->SetParent(AsWindow(owner)); }
void CWindowBase::Destroy() { half_->Destroy(); }
System::ITimerProvider& CWindowBase::GetTimerProvider() const { return half_->timerProvider; }
System::IThreadInvoker& CWindowBase::GetThreadInvoker() const { return half_->threadInvoker; }

void CWindowBase::ProcessDefault(INativeEvent* event) {
    if (auto* const message = dynamic_cast<CNativeMessage*>(event)) message->CallDefault();
}

bool CWindow::CreateTitledWindow(NativeHandle owner) {
    return half_->Create(AsWindow(owner), "NSWindow", Titled | Closable);
}

bool CWindow::CreateDialogWindow(NativeHandle owner) { return CreateTitledWindow(owner); }

bool CWindow::CreateUtilityDialog(NativeHandle owner) {
    return CreatePanel(*half_, owner, Titled | Closable | Utility);
}

// Without the Closable bit the style is 1 + 16 = 17, against 19 above.
bool CWindow::CreateUtilityDialogWithoutClose(NativeHandle owner) {
    return CreatePanel(*half_, owner, Titled | Utility);
}

void CWindow::RunModal() { half_->RunModal(); }
void CWindow::CenterOnScreen() { Send(half_->GetWindow(), "center"); }

} // namespace Brisk::GUI
