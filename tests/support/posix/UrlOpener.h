#pragma once

#include "tests/support/TemporaryFolder.h"

#include <cstdlib>
#include <poll.h>
#include <string>
#include <unistd.h>

// Stands in for the program with which the system opens files and pages, and remembers what it was given.
class UrlOpener {
public:
    UrlOpener() {
        const std::string program = folder_.path / "xdg-open";
        TemporaryFolder::Write(program, "#!/bin/sh\nprintf '<%s>' \"$1\" >'" + opened_ + "'\n");
        std::filesystem::permissions(program, std::filesystem::perms::owner_all);
        setenv("PATH", (folder_.path.string() + ":" + searched_).c_str(), 1);
        OpenPipe();
    }
    UrlOpener(const UrlOpener&) = delete;
    UrlOpener& operator=(const UrlOpener&) = delete;
    ~UrlOpener() {
        AwaitPrograms();
        setenv("PATH", searched_.c_str(), 1);
    }

    // What was opened since the last time.
    std::string Take() const {
        AwaitPrograms();
        OpenPipe();
        if (!std::filesystem::exists(opened_)) return "nothing";
        const std::string target = TemporaryFolder::Read(opened_);
        std::filesystem::remove(opened_);
        return target;
    }

private:
    // Nobody waits for the program but this: it inherits one end of a pipe, which closes when it ends.
    void OpenPipe() const {
        if (pipe(pipe_) != 0) std::abort();
    }
    void AwaitPrograms() const {
        close(pipe_[1]);
        pollfd end{pipe_[0], POLLIN, 0};
        poll(&end, 1, 20000);
        close(pipe_[0]);
    }

    const TemporaryFolder folder_;
    const std::string opened_ = folder_.path / "opened";
    mutable int pipe_[2] = {};
    const std::string searched_ = std::getenv("PATH");
};
