#pragma once

#include <CoreFoundation/CoreFoundation.h>

#include <memory>
#include <type_traits>

namespace Brisk {

struct CReleaser {
    void operator()(CFTypeRef object) const { CFRelease(object); }
};

// Holds an object that a function named Create or Copy gave, and releases it: TReleased<CFStringRef>.
template <class Ref>
using TReleased = std::unique_ptr<std::remove_pointer_t<Ref>, CReleaser>;

} // namespace Brisk
