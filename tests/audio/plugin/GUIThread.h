#pragma once

#include "core/LateDestruction.h"
#include "core/system/Event.h"
#include "core/system/MessageLoop.h"
#include "tests/audio/plugin/TestGUI.h"
#include "tests/core/system/Fakes.h"

#include <functional>
#include <memory>
#include <string>

namespace Brisk::Audio::Plugin {

// A thread that is at work with the open GUI of a plug-in while the host ends that plug-in elsewhere:
//
//     CGUIThread thread;
//     info.gui = thread.MakeGUI();
//     ...
//     thread.BeginWork();
//     plugin.reset();
//     EXPECT_EQ(thread.FinishWork(), CGUIThread::EndsThere);
//
// The host does not wait for this thread, which may wait for the host.
class CGUIThread : public System::CMessageLoop {
public:
    // Nothing happened while it was at work. Then a part of the GUI ended, which uses the rest to its end,
    // and on this thread the GUI was disconnected and destroyed.
    static constexpr const char* EndsThere = "finish part disconnect+ destroy+ ";

    CGUIThread() {
        Start();
        Run([&] { id_ = Core::CCallFromOutside::GetThread(); });
    }

    // For one plug-in, which owns it.
    IPluginGUI* MakeGUI() { return new CGUI(*this); }
    void BeginWork() {
        const auto work = [this] {
            isBusy_.Set();
            isOver_.Wait(-1);
            Core::DestroyLater(std::shared_ptr<void>(nullptr, [this](void*) { log_ += "part "; }));
        };
        Post(new System::CCall(work), true);
        isBusy_.Wait(-1);
    }
    std::string FinishWork() {
        log_ += "finish ";
        isOver_.Set();
        // After all that may be left there.
        Run([] {});
        return log_;
    }

    uintptr_t GetThreadId() const override { return id_; }
    bool Post(Core::ICommand* command, bool destroyAfter) override {
        if (isOpen) return CMessageLoop::Post(command, destroyAfter);
        if (destroyAfter) delete command;
        return false;
    }

    // False as with a closed window.
    bool isOpen = true;

private:
    class CGUI : public CTestGUI {
    public:
        explicit CGUI(CGUIThread& thread) : thread_(thread) { invoker = &thread; }
        ~CGUI() override { thread_.Log("destroy"); }
        void SetConnections(const CGUIConnections* given) override {
            CTestGUI::SetConnections(given);
            if (!given) thread_.Log("disconnect");
        }

    private:
        CGUIThread& thread_;
    };

    void Run(std::function<void()> work) {
        System::CCall call(std::move(work));
        Invoke(&call, false);
    }
    void Log(const char* step) { (log_ += step) += IsInvokerThread() ? "+ " : "- "; }

    uintptr_t id_ = 0;
    std::string log_;
    System::CEvent isBusy_{false}, isOver_{false};
};

} // namespace Brisk::Audio::Plugin
