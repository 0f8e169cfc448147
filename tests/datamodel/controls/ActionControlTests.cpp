/*
 * Checks that a control passes on the events of its connected action, and that connecting reports
 * an enable change only when the new action's state differs from the old one's.
 */
#include "datamodel/controls/ActionControl.h"
#include "tests/datamodel/EventLog.h"

#include <gtest/gtest.h>

namespace Brisk::DataModel::Controls {
namespace {

TEST(ActionControl, FollowsTheConnectedAction) {
    Objects::CAction enabled(nullptr, false), alsoEnabled(nullptr, false), disabled(nullptr, false);
    disabled.Enable(false);
    CActionControl control(enabled);
    CEventLog log;
    log.Watch(control.GetActionChangedEvent(), 'a');
    log.Watch(control.GetEnableChangedEvent(), 'e');
    control.Connect(alsoEnabled);
    EXPECT_EQ(log.Take(), "a");
    control.Connect(disabled);
    EXPECT_EQ(log.Take(), "ae");
    EXPECT_FALSE(control.IsEnabled());
    // The control has left this action, so its changes must not be heard.
    enabled.Enable(false);
    EXPECT_EQ(log.Take(), "");
    disabled.Enable(true);
    EXPECT_EQ(log.Take(), "e");
}

} // namespace
} // namespace Brisk::DataModel::Controls
