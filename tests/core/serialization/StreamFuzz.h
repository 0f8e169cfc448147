#pragma once

#include <cstddef>

namespace Brisk::Sample {

// Loads a text as an XML data object and reads a state from it, in every mode. Whatever was read must survive
// being saved and loaded again. Null when all is well, else what went wrong.
const char* CheckText(const char* text, size_t size);

} // namespace Brisk::Sample
