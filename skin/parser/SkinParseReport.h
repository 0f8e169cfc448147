#pragma once

#include "core/MessageLog.h"

#include <string>

namespace Brisk::AppEngine {

// What the user is told after a skin was read.
struct CSkinParseReport {
    enum class EKind { None, Info, Warning, Error };

    // None: nothing to show.
    EKind kind = EKind::None;
    const char* title = "";
    std::string text;
};

// Errors always show; warnings and information when asked for. Notes the success in the log when there is
// neither an error nor a warning to show.
CSkinParseReport BuildSkinParsingReport(CoreUtilities::CMemMessageLog& log, bool showWarnings, bool showInfo);

} // namespace Brisk::AppEngine
