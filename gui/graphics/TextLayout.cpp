#include "gui/graphics/TextLayout.h"

#include <sstream>

namespace Brisk::Graphics {

std::vector<std::string> BreakLines(const char* text, int width,
                                    const std::function<int(const std::string&)>& measure) {
    std::vector<std::string> lines;
    std::istringstream source(text);
    for (std::string paragraph; std::getline(source, paragraph);) {
        if (!paragraph.empty() && paragraph.back() == '\r') paragraph.pop_back();
        // Words are added to the line as long as they fit; the space before a break disappears.
        size_t start = 0;
        size_t end = std::string::npos;
        if (width > 0) end = paragraph.find(' ');
        while (end != std::string::npos) {
            const size_t next = paragraph.find(' ', end + 1);
            const bool fits = measure(paragraph.substr(start, next - start)) <= width;
            if (!fits) {
                lines.push_back(paragraph.substr(start, end - start));
                start = end + 1;
            }
            end = next;
        }
        lines.push_back(paragraph.substr(start));
    }
    return lines;
}

} // namespace Brisk::Graphics
