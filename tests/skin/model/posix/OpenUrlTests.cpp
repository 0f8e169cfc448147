/*
 * Runs actions that open an address and checks what arrives at the UrlOpener, whose Take gives the
 * address in angle brackets, or "nothing". An action opens something only if a click of the user
 * is behind it, which Run imitates with a CCallFromOutside object around the call. The tests cover
 * texts that change, addresses that are refused, and actions set off by events, directly or
 * through the queue of the invoker.
 */
#include "core/LateDestruction.h"
#include "tests/skin/model/ModelBuilder.h"
#include "tests/support/posix/UrlOpener.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class OpenUrl : public ModelBuilder {
protected:
    // As a click does it.
    std::string Run(const char* id) {
        // The object has to exist while the action runs, since it marks the call as coming from
        // the user.
        const Core::CCallFromOutside click(Core::CCallFromOutside::ByUser);
        Find<IConstAction>(id)->Execute();
        return opener.Take();
    }

    const UrlOpener opener;
};

TEST_F(OpenUrl, OpensTheTextOfTheMoment) {
    const std::string action = "<FUNCTION_INVOKE_ACTION function='OpenUrl' id=";
    ASSERT_TRUE(Build("<STRING id='page' default='http://a'/>" + action + "'string' arg_url='page'/>" +
                          action + "'literal' arg_url=\"'http://b'\"/>" + action + "'unused' arg_url='x'/>" +
                          "<EXPOSED_OBJECTS object_ids='string;literal'/>",
                      true))
        << GetFaults();
    // Only the ids listed in EXPOSED_OBJECTS can be found from outside, and this one is not among
    // them.
    EXPECT_FALSE(Find<IConstAction>("unused"));
    EXPECT_EQ(Run("string"), "<http://a>");
    Find<ICaptureString>("page")->SetValue("http://c");
    EXPECT_EQ(Run("string"), "<http://c>");
    EXPECT_EQ(Run("literal"), "<http://b>");
    // After this neither action opens anything, not even the one whose address is a literal and
    // needs no object of the model.
    model.Disconnect();
    EXPECT_EQ(Run("string"), "nothing");
    EXPECT_EQ(Run("literal"), "nothing");
}

TEST_F(OpenUrl, TheReportSaysWhatIsNotOpened) {
    ASSERT_TRUE(Build("<FUNCTION_INVOKE_ACTION function='OpenUrl' id='a' arg_url=\"'/bin/sh'\"/>"));
    EXPECT_EQ(GetFaults(), "'/bin/sh' cannot be opened: it may be a program.\n");
    EXPECT_EQ(Run("a"), "nothing");
}

// Whatever else runs it: a timer, a value that a preset brings.
TEST_F(OpenUrl, TakesAClick) {
    const auto build = [&](const std::string& async) {
        model.Clear();
        return Build("<PARAM id='a' max='9'/><FUNCTION_INVOKE_ACTION function='OpenUrl' id='open' "
                     "arg_url=\"'http://a'\"/><ACTION_TRIGGER event_id='a.value_changed' action_id='open' " +
                     async + "/>");
    };
    ASSERT_TRUE(build("")) << GetFaults();
    SetParam("a", 1);
    EXPECT_EQ(opener.Take(), "nothing");
    ASSERT_TRUE(build("async='true'")) << GetFaults();
    SetParam("a", 1);
    invoker.RunAll();
    EXPECT_EQ(opener.Take(), "nothing");
    {
        // The click is over before RunAll is called, yet the action opens the address. The queued
        // call therefore carries the click with it.
        const Core::CCallFromOutside click(Core::CCallFromOutside::ByUser);
        SetParam("a", 2);
    }
    EXPECT_EQ(opener.Take(), "nothing") << "later";
    invoker.RunAll();
    EXPECT_EQ(opener.Take(), "<http://a>");

    // One click is not there for ever.
    System::CCall again([&] { SetParam("a", GetParam("a") == 3 ? 4 : 3); });
    Find<ICaptureParam>("a")->GetValueChangedEvent().Connect(again);
    {
        const Core::CCallFromOutside click(Core::CCallFromOutside::ByUser);
        SetParam("a", 5);
    }
    Find<ICaptureParam>("a")->GetValueChangedEvent().DisconnectAll(&again);
    invoker.RunAll();
    // Discards what the click has opened, so the last check sees only the change to 6, which no
    // click stands behind.
    opener.Take();
    SetParam("a", 6);
    invoker.RunAll();
    EXPECT_EQ(opener.Take(), "nothing");
}

} // namespace
} // namespace Brisk::AppEngine
