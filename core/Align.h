/*
 * Names horizontal and vertical alignments as 32-bit values counted from 0.
 */
#pragma once

#include <cstdint>

namespace Brisk::Core::Align {

enum class EHAlign : int32_t { Left, Center, Right };
enum class EVAlign : int32_t { Top, Center, Bottom };

} // namespace Brisk::Core::Align
