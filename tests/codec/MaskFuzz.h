#pragma once

#include <cstddef>

// Decodes a short recording with any bytes as the mask. Null when all is well, else what went wrong.
const char* CheckMask(const char* data, std::size_t size);
