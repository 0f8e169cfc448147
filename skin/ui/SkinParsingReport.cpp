#include "skin/ui/SkinParsingReport.h"

#include "gui/core/GUIUtils.h"
#include "gui/core/Object.h"
#include "skin/parser/SkinParseReport.h"

namespace Brisk::AppEngine {

void ShowSkinParsingReport(CoreUtilities::CMemMessageLog& log, GUI::IWidget* parent, bool showWarnings,
                           bool showInfo) {
    using namespace GUI::GUIUtils;
    // By kind; the first shows nothing.
    static constexpr decltype(&ShowInfoMessage) Boxes[] = {nullptr, ShowInfoMessage, ShowWarningMessage,
                                                           ShowErrorMessage};
    const CSkinParseReport report = BuildSkinParsingReport(log, showWarnings, showInfo);
    if (const auto show = Boxes[static_cast<int>(report.kind)])
        show(parent ? parent->GetNativeHandle() : nullptr, report.text.c_str(), report.title);
}

} // namespace Brisk::AppEngine
