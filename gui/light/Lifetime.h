#pragma once

#include <memory>

namespace Brisk::GUI {

// Tells code further up the stack that the object around it died meanwhile: a handler may destroy the widget
// that called it. One thread.
class CLifetime {
public:
    class CWatch {
    public:
        explicit CWatch(const CLifetime& lifetime) : life_(lifetime.life_) {}
        bool IsOver() const { return life_.expired(); }

    private:
        const std::weak_ptr<void> life_;
    };

    CLifetime() = default;
    CLifetime(const CLifetime&) = delete;
    CLifetime& operator=(const CLifetime&) = delete;

private:
    const std::shared_ptr<void> life_ = std::make_shared<char>();
};

} // namespace Brisk::GUI
