#pragma once

#include "tests/support/TemporaryFolder.h"

#include <cstdlib>

// An empty home for one test. A test that starts itself again as a second process (a "threadsafe" death test)
// finds the same one there.
class CUserFolders : public TemporaryFolder {
public:
    CUserFolders() : TemporaryFolder("user", std::getenv(Variable)) {
        setenv(Variable, path.string().c_str(), 1);
        Redirect();
    }
    ~CUserFolders() {
        Restore();
        if (isOwner_) unsetenv(Variable);
    }

    // What the user set for a product of the maker; replaces all other settings.
    void SetSetting(const std::string& maker, const std::string& product, const char* name,
                    const std::string& value) const;
    // From now on the user has no such folders.
    void TakeAway();

private:
    // What programs remember goes to "config" in it, what the user made to "data".
    void Redirect();
    void Restore();

    std::string home_ = std::getenv("HOME") ? std::getenv("HOME") : "";

    static constexpr const char* Variable = "TEST_USER_FOLDER";
};
