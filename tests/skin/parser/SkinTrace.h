#pragma once

#include "skin/parser/SkinParser.h"

#include <map>
#include <string>

namespace Brisk::AppEngine {

// A parser whose handlers write down what reaches them: "<ROW w=1><TEXT></TEXT></ROW>". Known are SKIN, ROW,
// TEXT, FAIL, whose begin handler returns false, and RECORD, whose content is kept and replayed twice, with
// $item$ as 0 and 1.
class CSkinTrace {
public:
    CSkinTrace();

    bool Parse(const std::string& path);

    CoreUtilities::CMemMessageLog log;
    CSkinParser parser{&log};
    std::string trace;
    // Elements that were begun and not ended.
    int open = 0;

    // The messages of one type, each with a new line behind.
    std::string GetMessages(uint32_t type) const;

private:
    class CBegin;
    class CEnd;
};

// Reads any text as a skin in the folder. Null, or what went wrong: a parse must end, leave nothing open when
// it succeeds, and leave nothing behind for the next skin.
const char* CheckSkin(const std::string& folder, const std::string& text);

} // namespace Brisk::AppEngine
