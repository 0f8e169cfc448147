/*
 * Turns a log into one report named after its gravest messages: errors first, then warnings if
 * wanted, then information if wanted. The prefixes of a CReportForm select which types are listed,
 * and WriteReport adds those in log order.
 */
#include "skin/parser/SkinParseReport.h"

namespace Brisk::AppEngine {
namespace {

using EKind = CSkinParseReport::EKind;

struct CReportForm {
    EKind kind;
    const char* title;
    const char* heading;
    // Of errors, warnings and information; null leaves the messages of that type out.
    const char* prefixes[3];
};

CSkinParseReport WriteReport(const CoreUtilities::CMemMessageLog& log, const CReportForm& form) {
    CSkinParseReport report{form.kind, form.title, form.heading};
    for (const auto& entry : log.GetEntries())
        if (entry.type < 3 && form.prefixes[entry.type])
            report.text.append("\n- ").append(form.prefixes[entry.type]).append(entry.message.GetString());
    return report;
}

} // namespace

CSkinParseReport BuildSkinParsingReport(CoreUtilities::CMemMessageLog& log, bool showWarnings,
                                        bool showInfo) {
    const char* const warning = showWarnings ? "warning: " : nullptr;
    const char* const info = showInfo ? "info: " : nullptr;
    if (log.GetCount(0) > 0)
        return WriteReport(log, {EKind::Error,
                                 "Skin Parsing Error",
                                 "There were errors while parsing the skin:",
                                 {"error: ", warning, info}});
    if (showWarnings && log.GetCount(1) > 0)
        return WriteReport(log, {EKind::Warning,
                                 "Skin Parsing Warning",
                                 "There were warnings while parsing the skin:",
                                 {nullptr, warning, info}});
    // Reached also when the log has warnings but showWarnings is off. The line is added before the
    // report is written, so that it appears there, and it goes into the log even without showInfo.
    log.AddMessage(2, "Skin parsing successful");
    if (!showInfo) return {};
    return WriteReport(log, {EKind::Info,
                             "Skin Parsing Info",
                             "Information logged during skin parsing:",
                             {nullptr, nullptr, ""}});
}

} // namespace Brisk::AppEngine
