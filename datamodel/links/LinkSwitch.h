#pragma once

#include "core/Connect.h"
#include "core/Enable.h"

namespace Brisk::DataModel {

// Objects of a model that pass values on. While the model is disabled it pauses them; when it is taken down
// it disconnects them.
class IDisconnectAndPause : public virtual Core::IDisconnect {
public:
    // True stops the object, false lets it catch up and go on.
    virtual void Pause(bool pause) = 0;
};

// The two switches that all links have. A link starts disabled, and acts while it is enabled and not paused.
//
// Links in a ring end at the latest when each of them has had its turn, for no listener is entered twice.
// With a dozen that never agree there are more orders of turns than anybody can wait for, so that a link
// which gets thousands of them out of one change rests until that is over.
class CLinkSwitch : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    bool IsEnabled() const override { return enabled_; }
    Core::IEventProvider& GetEnableChangedEvent() const override { return enableChangedEvent_; }

    void Enable(bool enable) override {
        if (enabled_ == enable) return;
        enabled_ = enable;
        OnSwitched(enable);
        enableChangedEvent_.Notify();
    }
    void Pause(bool pause) override {
        if (paused_ == pause) return;
        paused_ = pause;
        if (!pause && enabled_) OnResumed();
    }

    // Runs when the link has to rest for the first time. Not owned; it outlives the link or is taken back.
    void SetRestlessCommand(Core::ICommand* command) { restlessCommand_ = command; }

private:
    // What is under way on a thread. What the message loop of a dialog runs is no part of the change that
    // opened the dialog.
    struct CChange {
        // 0 without one.
        unsigned number = 0;
        unsigned action = 0;
        // Of all links.
        int turns = 0;
    };
    static thread_local CChange current_;

protected:
    // Around what a link does about a change of an object that it follows.
    class CTurn {
    public:
        explicit CTurn(CLinkSwitch& link);
        CTurn(const CTurn&) = delete;
        CTurn& operator=(const CTurn&) = delete;
        ~CTurn();

    private:
        const CChange outer_;
        bool isOutermost_;
    };

    CLinkSwitch() = default;
    CLinkSwitch(const CLinkSwitch&) = delete;
    CLinkSwitch& operator=(const CLinkSwitch&) = delete;

    bool IsPaused() const { return paused_; }
    bool IsActive() const { return enabled_ && !paused_ && !IsResting(); }

    // Starts or stops the link; the flag is set already.
    virtual void OnSwitched(bool on) = 0;
    virtual void OnResumed() {
        Enable(false);
        Enable(true);
    }

private:
    // More than a collection has items, each of which may change a sum.
    static constexpr int MaxTurns = 5000;
    // Of all links, since new items may bring new links for ever.
    static constexpr int MaxTurnsOfAll = 250000;

    bool IsResting() const {
        return change_ == current_.number && (turns_ > MaxTurns || current_.turns > MaxTurnsOfAll);
    }

    bool enabled_ = false;
    bool paused_ = false;
    // Within that change.
    unsigned change_ = 0;
    int turns_ = 0;
    Core::ICommand* restlessCommand_ = nullptr;
    mutable Core::CEventProvider enableChangedEvent_;
};

} // namespace Brisk::DataModel
