#include "tests/support/macos/Display.h"

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include <fcntl.h>
#include <unistd.h>

namespace {

struct Pipe {
    Pipe() {
        if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
    }
    int ends[2];
};

} // namespace

// The script ends its display when the command in it does, and that waits for the end of this process.
void StartDisplay() {
    static const bool isStarted = [] {
        const Pipe life, settings;
        if (fork() == 0) {
            dup2(life.ends[0], 0);
            dup2(settings.ends[1], 1);
            execl(WITH_DISPLAY, "with-display", "sh", "-c", "env -0; printf '\\0'; cat", nullptr);
            _exit(127);
        }
        close(life.ends[0]);
        close(settings.ends[1]);
        FILE* const input = fdopen(settings.ends[0], "r");
        char* line = nullptr;
        size_t size = 0;
        // An empty one is the last.
        while (getdelim(&line, &size, 0, input) > 1) {
            const std::string setting = line;
            const size_t equals = setting.find('=');
            setenv(setting.substr(0, equals).c_str(), setting.c_str() + equals + 1, 1);
        }
        std::free(line);
        fclose(input);
        return true;
    }();
    if (!isStarted || !std::getenv("DISPLAY")) throw std::runtime_error("no display");
}
