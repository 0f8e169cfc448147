#pragma once

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <string>

// Puts the process into a locale that writes 0,5, as a host may, for as long as it lives. The locale is made
// on the spot with `localedef`, so the machine need not have one.
class CommaLocale {
public:
    CommaLocale() {
        std::string folder = (std::filesystem::temp_directory_path() / "comma-locale-XXXXXX").string();
        if (!mkdtemp(folder.data())) throw std::runtime_error("no temporary folder");
        folder_ = folder;
        std::ofstream(folder_ / "source")
            << "comment_char %\nescape_char /\nLC_NUMERIC\ndecimal_point \",\"\n"
               "thousands_sep \".\"\ngrouping 3;3\nEND LC_NUMERIC\n";
        // It fails for the categories that are left out, and makes the locale all the same.
        const int result =
            std::system(("cd " + folder + " && localedef -c -i ./source ./comma >log 2>&1").c_str());
        setenv("LOCPATH", folder.c_str(), 1);
        if (std::setlocale(LC_NUMERIC, "comma")) return;
        Clean();
        throw std::runtime_error("localedef made no locale, result " + std::to_string(result));
    }
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;
    ~CommaLocale() { Clean(); }

private:
    void Clean() {
        std::setlocale(LC_NUMERIC, "C");
        unsetenv("LOCPATH");
        std::filesystem::remove_all(folder_);
    }

    std::filesystem::path folder_;
};
