#pragma once

#include "tests/support/TemporaryFolder.h"

#include <cstdlib>
#include <string>

// Stands in for the program with which the system opens files and pages, and remembers what it was given.
class UrlOpener {
public:
    UrlOpener() {
        const std::string program = folder_.path / "xdg-open";
        TemporaryFolder::Write(program, "#!/bin/sh\nprintf '<%s>' \"$1\" >'" + opened_ + "'\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (folder_.path.string() + ":" + searched_).c_str(), 1);
    }
    UrlOpener(const UrlOpener&) = delete;
    UrlOpener& operator=(const UrlOpener&) = delete;
    ~UrlOpener() { setenv("PATH", searched_.c_str(), 1); }

    // What was opened since the last time.
    std::string Take() const {
        if (!std::filesystem::exists(opened_)) return "nothing";
        const std::string target = TemporaryFolder::Read(opened_);
        std::filesystem::remove(opened_);
        return target;
    }

private:
    const TemporaryFolder folder_;
    const std::string opened_ = folder_.path / "opened";
    const std::string searched_ = std::getenv("PATH");
};
