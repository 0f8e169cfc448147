#pragma once

namespace Brisk::GUI {

// Tells code further up the stack that the object around it died meanwhile: a handler may destroy the widget
// that called it. Watches end in the reverse order of their beginning, as on the stack. One thread.
class CLifetime {
public:
    class CWatch {
    public:
        explicit CWatch(CLifetime& lifetime) : lifetime_(&lifetime), outer_(lifetime.watch_) {
            lifetime.watch_ = this;
        }
        CWatch(const CWatch&) = delete;
        CWatch& operator=(const CWatch&) = delete;
        ~CWatch() {
            if (lifetime_) lifetime_->watch_ = outer_;
        }

        bool IsOver() const { return !lifetime_; }

    private:
        friend class CLifetime;

        CLifetime* lifetime_;
        CWatch* outer_;
    };

    CLifetime() = default;
    CLifetime(const CLifetime&) = delete;
    CLifetime& operator=(const CLifetime&) = delete;
    ~CLifetime() {
        for (CWatch* watch = watch_; watch; watch = watch->outer_)
            watch->lifetime_ = nullptr;
    }

private:
    CWatch* watch_ = nullptr;
};

} // namespace Brisk::GUI
