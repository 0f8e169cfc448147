#include "tests/SkinEngine/model/ModelBuilder.h"

#include <cstdlib>

namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;

class OpenUrl : public ModelBuilder {
protected:
    OpenUrl() {
        const std::string opener = folder.path / "xdg-open";
        TemporaryFolder::Write(opener, "#!/bin/sh\nprintf '<%s>' \"$1\" >'" + opened + "'\n");
        std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
        setenv("PATH", (folder.path.string() + ":" + searched).c_str(), 1);
    }
    ~OpenUrl() override { setenv("PATH", searched.c_str(), 1); }
    std::string Run(const char* id) {
        std::filesystem::remove(opened);
        Find<IConstAction>(id)->Execute();
        return std::filesystem::exists(opened) ? TemporaryFolder::Read(opened) : "nothing";
    }

    const std::string opened = folder.path / "opened";
    const std::string searched = std::getenv("PATH");
};

TEST_F(OpenUrl, OpensTheTextOfTheMoment) {
    const std::string action = "<FUNCTION_INVOKE_ACTION function='OpenUrl' id=";
    ASSERT_TRUE(Build("<STRING id='page' default='http://a'/>" + action + "'string' arg_url='page'/>" +
                          action + "'literal' arg_url=\"'http://b'\"/>" + action + "'unused' arg_url='x'/>" +
                          "<EXPOSED_OBJECTS object_ids='string;literal'/>",
                      true))
        << GetFaults();
    EXPECT_FALSE(Find<IConstAction>("unused"));
    EXPECT_EQ(Run("string"), "<http://a>");
    Find<ICaptureString>("page")->SetValue("http://c");
    EXPECT_EQ(Run("string"), "<http://c>");
    EXPECT_EQ(Run("literal"), "<http://b>");
    model.Disconnect();
    EXPECT_EQ(Run("string"), "nothing");
    EXPECT_EQ(Run("literal"), "nothing");
}

} // namespace
} // namespace Brisk::AppEngine
