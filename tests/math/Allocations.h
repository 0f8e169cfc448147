#pragma once

namespace Brisk::Math {

// How often this thread has allocated memory with new.
int CountAllocations();

} // namespace Brisk::Math
