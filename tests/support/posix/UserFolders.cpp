#include "tests/support/UserFolders.h"

void CUserFolders::Redirect() {
    setenv("XDG_CONFIG_HOME", (path / "config").c_str(), 1);
    setenv("XDG_DATA_HOME", (path / "data").c_str(), 1);
}

void CUserFolders::Restore() {
    unsetenv("XDG_CONFIG_HOME");
    unsetenv("XDG_DATA_HOME");
}
