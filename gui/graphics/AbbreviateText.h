#pragma once

#include "core/CharString.h"

namespace Brisk::Graphics {

// Shortens a text to at most `length` bytes so that it stays readable: spaces go first, then punctuation
// (when it may), vowels, doubled letters and other small letters. Characters are removed whole.
Core::CCharString AbbreviateText(const char* text, int length, bool removePunctuation);

} // namespace Brisk::Graphics
