#include "tests/support/CommaLocale.h"
#include "tests/support/TemporaryFolder.h"

#include <clocale>
#include <cstdlib>
#include <stdexcept>
#include <string>

// The locale is made on the spot with `localedef`, so the machine need not have one.
CommaLocale::CommaLocale() {
    const TemporaryFolder temporary("locale");
    const std::string folder = temporary.path;
    TemporaryFolder::Write(temporary.path / "source",
                           "comment_char %\nescape_char /\nLC_NUMERIC\ndecimal_point \",\"\n"
                           "thousands_sep \".\"\ngrouping 3;3\nEND LC_NUMERIC\n");
    // It fails for the categories that are left out, and makes the locale all the same.
    const int result =
        std::system(("cd " + folder + " && localedef -c -i ./source ./comma >log 2>&1").c_str());
    setenv("LOCPATH", folder.c_str(), 1);
    const bool isSet = std::setlocale(LC_NUMERIC, "comma") != nullptr;
    unsetenv("LOCPATH");
    if (!isSet) throw std::runtime_error("localedef made no locale, result " + std::to_string(result));
}

CommaLocale::~CommaLocale() { std::setlocale(LC_NUMERIC, "C"); }
