/*
 * Builds models whose actions call OpenUrl and checks what reached the opener.
 */
#include "tests/SkinEngine/model/ModelBuilder.h"
#include "tests/support/posix/UrlOpener.h"

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class OpenUrl : public ModelBuilder {
protected:
    std::string Run(const char* id) {
        // The pointer is not tested, so the action must be exposed.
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
    // Its argument names nothing that exists, yet the build succeeds, as the action is not
    // exposed.
    EXPECT_FALSE(Find<IConstAction>("unused"));
    EXPECT_EQ(Run("string"), "<http://a>");
    // The address is read when the action runs, not when the model is built.
    Find<ICaptureString>("page")->SetValue("http://c");
    EXPECT_EQ(Run("string"), "<http://c>");
    EXPECT_EQ(Run("literal"), "<http://b>");
    // After this, neither kind of argument may open anything.
    model.Disconnect();
    EXPECT_EQ(Run("string"), "nothing");
    EXPECT_EQ(Run("literal"), "nothing");
}

} // namespace
} // namespace Brisk::AppEngine
