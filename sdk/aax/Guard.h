#pragma once

#include "sdk/aax/Interface.h"

// Runs a call of the host. Whatever it throws ends here, as the other side may be no C++.
template <class Call>
AAX_Result AAX_Guard(Call call) noexcept {
    try {
        return call();
    } catch (...) {
        return AAX_Failed;
    }
}
