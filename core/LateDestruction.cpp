#include "core/LateDestruction.h"

#include <mutex>

namespace Brisk::Core {
namespace {

// Without destructors, which would keep the module loaded, or come before the last call.
thread_local CCallFromOutside* innermost = nullptr;
thread_local CCallFromOutside* outermost = nullptr;
thread_local unsigned lastNumber = 0;
// Only then do others find its calls: most threads have nothing that is left to them.
thread_local bool isThreadNamed = false;
std::mutex lock;
CCallFromOutside* listed = nullptr;

uintptr_t GetId() { return reinterpret_cast<uintptr_t>(&innermost); }

} // namespace

CCallFromOutside::CCallFromOutside() noexcept : own_(innermost ? innermost->own_ : *this), thread_(GetId()) {
    Begin();
}

CCallFromOutside::CCallFromOutside(int userTurns, CSteps steps) noexcept
    : own_(*this), userTurns_(userTurns), steps_(std::move(steps)), thread_(GetId()) {
    Begin();
}

void CCallFromOutside::Begin() noexcept {
    outer_ = std::exchange(innermost, this);
    number_ = ++lastNumber;
    if (outer_) return;
    outermost = this;
    if (!isThreadNamed) return;
    const std::lock_guard guard(lock);
    next_ = std::exchange(listed, this);
}

CCallFromOutside::~CCallFromOutside() {
    // What calls into the framework from here on has a scope of its own.
    innermost = outer_;
    if (outer_) return;
    outermost = nullptr;
    // Nothing was handed over either.
    if (!isThreadNamed) return;
    // What comes while these die does so after them.
    for (;;) {
        std::vector<CAnyOwned> objects;
        {
            const std::lock_guard guard(lock);
            objects.swap(objects_);
            if (objects.empty()) {
                CCallFromOutside** place = &listed;
                while (*place && *place != this)
                    place = &(*place)->next_;
                if (*place) *place = next_;
                return;
            }
        }
        for (CAnyOwned& object : objects)
            object.reset();
    }
}

bool CCallFromOutside::IsRunning() noexcept { return innermost; }
int CCallFromOutside::GetUserTurns() noexcept { return innermost ? innermost->own_.userTurns_ : 0; }
unsigned CCallFromOutside::GetNumber() noexcept { return innermost ? innermost->own_.number_ : 0; }

CCallFromOutside::CSteps CCallFromOutside::GetSteps() {
    // A skin may pass over some states, but not go on for ever: the user would never have his turn.
    constexpr int MaxSteps = 16;
    if (!innermost) return nullptr;
    CSteps& steps = innermost->own_.steps_;
    if (!steps) steps = std::make_shared<std::atomic<int>>(MaxSteps);
    return steps;
}

bool CCallFromOutside::TakeStep() {
    const CSteps steps = GetSteps();
    return !steps || (*steps)-- > 0;
}

uintptr_t CCallFromOutside::GetThread() noexcept {
    if (!std::exchange(isThreadNamed, true) && outermost) {
        const std::lock_guard guard(lock);
        outermost->next_ = std::exchange(listed, outermost);
    }
    return GetId();
}

bool CCallFromOutside::Add(CAnyOwned& object, uintptr_t thread) {
    const std::lock_guard guard(lock);
    CCallFromOutside* found = thread == GetId() ? outermost : nullptr;
    // The first that began: there are several while its objects die.
    for (CCallFromOutside* call = found ? nullptr : listed; call; call = call->next_)
        if (call->thread_ == thread) found = call;
    if (found) found->objects_.push_back(std::move(object));
    return found;
}

} // namespace Brisk::Core
