#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

// What may end while you call it
//
// Nearly everything. A button may remove the row that it is in, a script may load another skin, and while a
// dialog is open the host may close the editor or delete the plug-in. The callers are then still on the stack
// and go on in their objects. Four rules keep that sound:
//
// 1. Cut off, then destroy later. An object of a skin is first disconnected from all that lives on, and then
//    handed to DestroyLater, which destroys it when no call from outside runs any more on its thread.
// 2. Watch, call out, go on only if it still counts. What calls a listener, a script or a dialog takes a
//    CLifetime::CWatch of its widget, model or editor before, and does nothing more when that is over.
// 3. A posted call finds its owner gone. DataModel::TPostedCalls sees to that; a widget's own IThreadInvoker
//    drops what waits when the widget ends.
// 4. Skins set themselves off. An action that may make a skin ask for it again begins with TakeStep: a call
//    from outside has only so many steps for all that it brings about, posted commands included.
//
// Another thread destroys nothing that the thread of the interface may be at work with. When a host ends a
// plug-in there or within a call, CAudioPluginInternalsBase::End leaves it whole to the thread of its editor.
namespace Brisk::Core {

// An object of any class that dies with its holder.
using CAnyOwned = std::unique_ptr<void, void (*)(void*)>;

template <class T>
CAnyOwned HoldAny(T* object) {
    return {object, [](void* held) { delete static_cast<T*>(held); }};
}

// Stands on the stack at each entry into the framework from outside: an event of the system, a timer, a
// posted command, a call of the host. The outermost one of a thread destroys at its end what was handed over
// meanwhile; loops of dialogs and menus run inside of it.
//
// It also knows whether the user asked for what runs, with a mouse button, a key, or a choice in a menu or
// dialog: skins may do some things only then, such as opening pages and programs. What is posted as a part of
// that takes it along, for a few turns of the message loop, so that nobody can keep a click for ever:
//
//   posted.Post([turns = CCallFromOutside::GetUserTurns() - 1] {
//       const CCallFromOutside call(turns, CCallFromOutside::GetSteps());
//       ...
//   });
class CCallFromOutside {
public:
    static constexpr int ByUser = 4;
    static constexpr int ByItself = 0;
    // That are left: see TakeStep.
    using CSteps = std::shared_ptr<std::atomic<int>>;

    // A part of the call that runs already, if there is one.
    CCallFromOutside() noexcept;
    // One of its own, also inside of another: a dialog's message loop runs what has nothing to do with the
    // call that opened the dialog.
    explicit CCallFromOutside(int userTurns, CSteps steps = nullptr) noexcept;
    CCallFromOutside(const CCallFromOutside&) = delete;
    CCallFromOutside& operator=(const CCallFromOutside&) = delete;
    ~CCallFromOutside();

    static bool IsRunning() noexcept;
    static int GetUserTurns() noexcept;
    static bool IsByUser() noexcept { return GetUserTurns() > 0; }
    // Another one for each call of its own; 0 outside of all.
    static unsigned GetNumber() noexcept;
    // False when there were too many.
    static bool TakeStep();
    // For the call that runs what is posted now.
    static CSteps GetSteps();

    // Tells this thread from others that live. Never 0.
    static uintptr_t GetThread() noexcept;
    // Hands the object to the outermost call of a thread; false when there is none. Any thread.
    static bool Add(CAnyOwned& object, uintptr_t thread = GetThread());

private:
    void Begin() noexcept;

    CCallFromOutside* outer_;
    // The one of its own that this is a part of, or this, which alone has the next three.
    CCallFromOutside& own_;
    const int userTurns_ = ByItself;
    unsigned number_;
    CSteps steps_;

    // Only the outermost one has these: the thread, the outermost one of another, and what dies with this.
    const uintptr_t thread_ = GetThread();
    CCallFromOutside* next_ = nullptr;
    std::vector<CAnyOwned> objects_;
};

// Takes an owner of objects, such as a unique_ptr or a vector of them. They die in the order in which they
// were handed over; at once when no call from outside runs. On the thread that calls them.
template <class Owner>
void DestroyLater(Owner owner) {
    if (!CCallFromOutside::IsRunning()) return;
    CAnyOwned object = HoldAny(new Owner(std::move(owner)));
    CCallFromOutside::Add(object);
}

// Holds one object, which has been cut off when its owner lets go of it.
struct CLateDeleter {
    template <class T>
    void operator()(T* object) const {
        DestroyLater(std::unique_ptr<T>(object));
    }
};
template <class T>
using TLateOwner = std::unique_ptr<T, CLateDeleter>;

} // namespace Brisk::Core
