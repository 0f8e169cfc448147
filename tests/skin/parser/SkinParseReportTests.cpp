/*
 * Fills a log with messages of mixed types, builds a report from it and checks its kind, its text
 * and what was added to the log. Errors are shown whatever the switches say and decide the kind;
 * otherwise warnings come first, then information, each only if asked for.
 */
#include "skin/parser/SkinParseReport.h"

#include <gtest/gtest.h>

namespace Brisk::AppEngine {
namespace {

using EKind = CSkinParseReport::EKind;

TEST(SkinParseReport, ShowsWhatIsAskedFor) {
    const std::string errors = "There were errors while parsing the skin:";
    const std::string warnings = "There were warnings while parsing the skin:";
    const std::string info = "Information logged during skin parsing:";
    // With types 1, 2, 1 and warnings hidden, the same log that gave a warning report counts as a
    // success. Whether parsing succeeded thus depends on what is shown, too.
    const struct {
        // Types of the logged messages, which are "m0", "m1", ...
        std::vector<uint32_t> logged;
        bool showWarnings, showInfo;
        EKind kind;
        std::string text;
        bool isSuccess;
    } cases[] = {
        {{1, 2, 1},
         true,
         true,
         EKind::Warning,
         warnings + "\n- warning: m0\n- info: m1\n- warning: m2",
         false},
        {{1, 2, 1}, true, false, EKind::Warning, warnings + "\n- warning: m0\n- warning: m2", false},
        {{1, 2, 1}, false, true, EKind::Info, info + "\n- m1\n- Skin parsing successful", true},
        {{1, 2, 1}, false, false, EKind::None, "", true},
        {{1, 0, 2}, false, false, EKind::Error, errors + "\n- error: m1", false},
        {{1, 0, 2}, true, true, EKind::Error, errors + "\n- warning: m0\n- error: m1\n- info: m2", false},
        {{}, true, true, EKind::Info, info + "\n- Skin parsing successful", true},
    };
    for (const auto& c : cases) {
        CoreUtilities::CMemMessageLog log;
        // The count before adding numbers the messages m0, m1 and so on.
        for (const uint32_t type : c.logged)
            log.AddMessage(type, ("m" + std::to_string(log.GetCount())).c_str());
        const CSkinParseReport report = BuildSkinParsingReport(log, c.showWarnings, c.showInfo);
        EXPECT_EQ(report.kind, c.kind);
        EXPECT_EQ(report.text, c.text);
        // A successful report adds one message of its own to the log, so three logged messages
        // become four. The bool counts as 0 or 1 in the sum.
        EXPECT_EQ(log.GetCount(), static_cast<int>(c.logged.size()) + c.isSuccess);
    }
}

} // namespace
} // namespace Brisk::AppEngine
