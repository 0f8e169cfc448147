#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Brisk::Graphics {

// The lines of a text. With a width above 0, lines that are wider break between words; a word that is too
// wide by itself stays whole. `measure` tells how wide a line is.
std::vector<std::string> BreakLines(const char* text, int width,
                                    const std::function<int(const std::string&)>& measure);

} // namespace Brisk::Graphics
