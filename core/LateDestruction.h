#pragma once

#include <memory>
#include <utility>
#include <vector>

// Nothing dies while it is being called.
//
// A button may remove the row that it is in; while a message box is open, the host may close the editor or
// delete the plug-in. The callers of the box are then still on the stack and go on in their objects. So
// objects of a skin end in two steps: they are cut off from everything that lives on, and then handed to
// DestroyLater, which destroys them when no call from outside runs any more.
namespace Brisk::Core {

// An object of any class that dies with its holder.
using CAnyOwned = std::unique_ptr<void, void (*)(void*)>;

template <class T>
CAnyOwned HoldAny(T* object) {
    return {object, [](void* held) { delete static_cast<T*>(held); }};
}

// Stands on the stack of whoever calls into the framework from outside: an event of the system, a timer, a
// posted command, a call of the host. The outermost one of a thread destroys at its end what was handed over
// meanwhile; loops of dialogs and menus run inside of it.
class CCallFromOutside {
public:
    CCallFromOutside() noexcept;
    CCallFromOutside(const CCallFromOutside&) = delete;
    CCallFromOutside& operator=(const CCallFromOutside&) = delete;
    ~CCallFromOutside();

    // The outermost one of this thread, or null.
    static CCallFromOutside* Find() noexcept;
    void Add(CAnyOwned object) { objects_.push_back(std::move(object)); }

private:
    std::vector<CAnyOwned> objects_;
};

// Takes an owner of objects, such as a unique_ptr or a vector of them. They die in the order in which they
// were handed over; at once when no call from outside runs. On the thread that calls them.
template <class Owner>
void DestroyLater(Owner owner) {
    if (CCallFromOutside* const call = CCallFromOutside::Find())
        call->Add(HoldAny(new Owner(std::move(owner))));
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
