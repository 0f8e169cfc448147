#pragma once

#include <memory>

namespace Brisk::Core {

// Tells code further up the stack that what it works on is over: a handler may destroy the widget that called
// it, or have its skin loaded or its children placed anew. Code that calls out takes a watch before, and goes
// on only while that is not over. One thread.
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

    // Begins anew, for what can do so within its owner's life. Ends all watches.
    void Renew() { life_ = std::make_shared<char>(); }

private:
    std::shared_ptr<void> life_ = std::make_shared<char>();
};

} // namespace Brisk::Core
