#pragma once

#include "core/MessageLog.h"

namespace Brisk::GUI {
class IWidget;
}

namespace Brisk::AppEngine {

// Tells the user how the reading of a skin went, in a box that waits for an answer, if there is anything to
// tell. The parent may be null. Messages are served meanwhile, so anything may be gone afterwards.
void ShowSkinParsingReport(CoreUtilities::CMemMessageLog& log, GUI::IWidget* parent, bool showWarnings,
                           bool showInfo);

} // namespace Brisk::AppEngine
