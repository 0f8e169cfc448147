#pragma once

#include "core/MessageLog.h"

#include <cstddef>

namespace Brisk::AppEngine {

// Items of a collection are read by parsers of their own, and may hold collections again. What one thread
// works at inside of such a load shares its limits, so that it ends whatever the skin holds.
class CSkinLoad {
public:
    // Some times what a single parser may do. Work is counted in characters.
    static constexpr size_t MaxWork = 512 << 20;

    // Joins the load that is under way on this thread, or begins one. Its log, which may be null, hears when
    // a limit is reached: once.
    explicit CSkinLoad(Core::IMessageLog* log, size_t maxWork = MaxWork);
    CSkinLoad(const CSkinLoad&) = delete;
    CSkinLoad& operator=(const CSkinLoad&) = delete;
    ~CSkinLoad();

    // Before an item is made. Like the other one it is false when the rest is to be left out.
    bool BeginItem() const;
    static bool Spend(size_t work);

private:
    void Stop(const char* fault);

    static thread_local CSkinLoad* current_;

    CSkinLoad* const outer_;
    // The first one has the counters.
    CSkinLoad& whole_;
    Core::IMessageLog* log_;
    int depth_;
    // What may still be done.
    size_t work_;
    bool isStopped_ = false;
};

} // namespace Brisk::AppEngine
