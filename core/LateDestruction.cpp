#include "core/LateDestruction.h"

namespace Brisk::Core {
namespace {

// Without a destructor of its own, which would keep the module loaded.
thread_local CCallFromOutside* outermost = nullptr;

} // namespace

CCallFromOutside::CCallFromOutside() noexcept {
    if (!outermost) outermost = this;
}

CCallFromOutside::~CCallFromOutside() {
    if (outermost != this) return;
    // What calls into the framework from here on has a scope of its own.
    outermost = nullptr;
    for (CAnyOwned& object : objects_)
        object.reset();
}

CCallFromOutside* CCallFromOutside::Find() noexcept { return outermost; }

} // namespace Brisk::Core
