#pragma once

#include "core/Command.h"
#include "gui/core/Menu.h"
#include "gui/core/Object.h"
#include "platform/win32/WindowsApi.h"

#include <vector>

namespace Brisk::GUI {

// What a program of its own, not a plug-in, has besides its windows. Owns neither window nor menu.
class IApplication {
public:
    virtual ~IApplication() = default;
    virtual void SetMainWindow(IWindow* window) = 0;
    // The menu bar of the main window.
    virtual void SetMenu(IMenu* menu) = 0;
    // On at first: the program ends with its main window.
    virtual void SetQuitOnMainWindowClose(bool quit) = 0;
    virtual void Quit() = 0;
    // The commands have no place in the menus of Windows. With `owned` they are destroyed. The caller owns
    // the menu.
    virtual IMenu* CreateMainMenu(Core::ICommand* about, Core::ICommand* preferences, bool owned) = 0;
};

// What the program does.
class IApplicationDelegate {
public:
    virtual ~IApplicationDelegate() = default;
    // False ends the program at once.
    virtual bool OnStart(IApplication& application) = 0;
    virtual int GetExitCode() = 0;
};

class CApplication : public virtual IApplication {
public:
    CApplication();
    ~CApplication() override;
    CApplication(const CApplication&) = delete;
    CApplication& operator=(const CApplication&) = delete;

    // The one of the process; null in a plug-in.
    static CApplication* Get();

    void SetMainWindow(IWindow* window) override;
    void SetMenu(IMenu* menu) override;
    void SetQuitOnMainWindowClose(bool quit) override;
    void Quit() override;
    IMenu* CreateMainMenu(Core::ICommand* about, Core::ICommand* preferences, bool owned) override;

    // Runs the command when the key is pressed with Control, and with Shift for an upper-case letter. The
    // command is not owned. The identifier stays the same until it is removed.
    int AddAccelerator(char key, Core::ICommand* command);
    void RemoveAccelerator(int identifier);
    // False for an identifier that is none of ours.
    bool ExecuteAccelerator(int identifier);

    // Until the program is to quit. False without a main window, or when it quits for a failure.
    bool RunMessageLoop();

private:
    struct CAccelerator {
        ACCEL key;
        Core::ICommand* command;
    };

    HWND GetMainWindow() const;
    void ForgetMainWindow() { SetMainWindow(nullptr); }
    void UpdateTable();

    IWindow* mainWindow_ = nullptr;
    IMenu* menu_ = nullptr;
    bool quitOnClose_ = true;
    Core::TCommand<CApplication> quitCommand_{this, &CApplication::Quit};
    Core::TCommand<CApplication> forgetCommand_{this, &CApplication::ForgetMainWindow};
    std::vector<CAccelerator> accelerators_;
    HACCEL table_ = nullptr;
};

// The whole life of a program; returns its exit code.
int RunApplication(IApplicationDelegate* (*create)(), void (*destroy)(IApplicationDelegate*));

} // namespace Brisk::GUI
