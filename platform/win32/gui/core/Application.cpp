#include "platform/win32/gui/core/Application.h"

#include "platform/win32/gui/core/Menu.h"

#include <cctype>

namespace Brisk::GUI {

namespace {

constexpr int FirstIdentifier = 16200;

CApplication* theApplication = nullptr;

} // namespace

CApplication::CApplication() { theApplication = this; }

CApplication::~CApplication() {
    SetMainWindow(nullptr);
    if (table_) DestroyAcceleratorTable(table_);
    theApplication = nullptr;
}

CApplication* CApplication::Get() { return theApplication; }

HWND CApplication::GetMainWindow() const {
    return mainWindow_ ? static_cast<HWND>(mainWindow_->GetNativeHandle()) : nullptr;
}

void CApplication::SetMainWindow(IWindow* window) {
    if (mainWindow_) {
        mainWindow_->GetDestroyedEvent().DisconnectAll(&quitCommand_);
        mainWindow_->GetDeletedEvent().DisconnectAll(&forgetCommand_);
    }
    mainWindow_ = window;
    if (!window) return;
    if (quitOnClose_) window->GetDestroyedEvent().Connect(quitCommand_);
    window->GetDeletedEvent().Connect(forgetCommand_);
}

void CApplication::SetMenu(IMenu* menu) {
    menu_ = menu;
    if (const HWND window = GetMainWindow())
        ::SetMenu(window, menu ? static_cast<HMENU>(menu->GetNativeMenu()) : nullptr);
}

void CApplication::SetQuitOnMainWindowClose(bool quit) {
    quitOnClose_ = quit;
    SetMainWindow(mainWindow_);
}

void CApplication::Quit() {
    if (const HWND window = GetMainWindow()) ::SetMenu(window, nullptr);
    PostQuitMessage(0);
}

IMenu* CApplication::CreateMainMenu(Core::ICommand* about, Core::ICommand* preferences, bool owned) {
    if (owned) {
        delete about;
        delete preferences;
    }
    return new CMenu("MainMenu");
}

int CApplication::AddAccelerator(char key, Core::ICommand* command) {
    const auto character = static_cast<unsigned char>(key);
    const int lower = std::tolower(character);
    // Not every character has a key.
    const int virtualKey = VkKeyScanA(static_cast<char>(lower)) & 0xFF;
    const int identifier = FirstIdentifier + static_cast<int>(accelerators_.size());
    const ACCEL accelerator = {
        static_cast<BYTE>(FVIRTKEY | FCONTROL | (std::isupper(character) ? FSHIFT : 0)),
        static_cast<WORD>(virtualKey == 0xFF ? lower : virtualKey), static_cast<WORD>(identifier)};
    accelerators_.push_back({accelerator, command});
    UpdateTable();
    return identifier;
}

void CApplication::RemoveAccelerator(int identifier) {
    const auto index = static_cast<size_t>(identifier - FirstIdentifier);
    if (index >= accelerators_.size()) return;
    // The place stays, for the identifiers of the others.
    accelerators_[index].command = nullptr;
    UpdateTable();
}

void CApplication::UpdateTable() {
    if (table_) DestroyAcceleratorTable(table_);
    std::vector<ACCEL> keys;
    for (const CAccelerator& accelerator : accelerators_)
        if (accelerator.command) keys.push_back(accelerator.key);
    table_ = keys.empty() ? nullptr : CreateAcceleratorTableA(keys.data(), static_cast<int>(keys.size()));
}

bool CApplication::ExecuteAccelerator(int identifier) {
    const auto index = static_cast<size_t>(identifier - FirstIdentifier);
    if (index >= accelerators_.size() || !accelerators_[index].command) return false;
    accelerators_[index].command->Execute();
    return true;
}

bool CApplication::RunMessageLoop() {
    const HWND window = GetMainWindow();
    if (!window) return false;
    SetMenu(menu_);
    UpdateWindow(window);
    MSG message{};
    while (GetMessageA(&message, nullptr, 0, 0) > 0) {
        if (TranslateAcceleratorA(window, table_, &message)) continue;
        TranslateMessage(&message);
        if (!Private::HandleMenuCommand(message)) DispatchMessageA(&message);
    }
    return message.wParam == 0;
}

int RunApplication(IApplicationDelegate* (*create)(), void (*destroy)(IApplicationDelegate*)) {
    IApplicationDelegate* const delegate = create();
    if (!delegate) return 0;
    int exitCode;
    {
        CApplication application;
        if (delegate->OnStart(application)) application.RunMessageLoop();
        exitCode = delegate->GetExitCode();
    }
    destroy(delegate);
    return exitCode;
}

} // namespace Brisk::GUI
