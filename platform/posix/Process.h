#pragma once

#include <cerrno>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <vector>

extern char** environ;

namespace Brisk::System {

// A program, found as a command shell finds it, and its arguments. They go to the program as they are.
class CProgramCall {
public:
    explicit CProgramCall(std::vector<std::string> texts) : texts_(std::move(texts)) {
        for (std::string& text : texts_)
            arguments_.push_back(text.data());
        arguments_.push_back(nullptr);
    }
    CProgramCall(const CProgramCall&) = delete;
    CProgramCall& operator=(const CProgramCall&) = delete;

    // The process, or -1 when there is no such program. Takes no memory.
    pid_t Start() const {
        pid_t process;
        return posix_spawnp(&process, arguments_[0], nullptr, nullptr, arguments_.data(), environ) == 0
                   ? process
                   : -1;
    }

private:
    std::vector<std::string> texts_;
    std::vector<char*> arguments_;
};

// Whether a child process ends with success. False when there is none.
inline bool WaitForSuccess(pid_t process) {
    int status = 0;
    while (process > 0 && waitpid(process, &status, 0) < 0) {
        if (errno != EINTR) return false;
    }
    return process > 0 && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

// A file that is named like an option stays a file.
inline std::string ToOperand(const std::string& target) { return (target[0] == '-' ? "./" : "") + target; }

} // namespace Brisk::System
