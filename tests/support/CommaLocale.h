#pragma once

// Puts the process into a locale that writes 0,5, as a host may, for as long as it lives.
class CommaLocale {
public:
    CommaLocale();
    CommaLocale(const CommaLocale&) = delete;
    CommaLocale& operator=(const CommaLocale&) = delete;
    ~CommaLocale();
};
