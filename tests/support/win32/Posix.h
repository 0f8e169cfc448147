#pragma once

// What the tests use of POSIX and the compiler for Windows lacks. The build includes this in every test
// there.

#include <direct.h>
#include <io.h>
#include <process.h>
#include <stdlib.h>

#include <string>

// An empty value removes the variable. The folder for short-lived files has another name there.
inline int setenv(const std::string& name, const char* value, int) {
    return _putenv_s(name == "TMPDIR" ? "TMP" : name.c_str(), value);
}
inline int unsetenv(const std::string& name) { return setenv(name, "", 1); }

inline char* mkdtemp(char* path) { return _mktemp(path) && _mkdir(path) == 0 ? path : nullptr; }
