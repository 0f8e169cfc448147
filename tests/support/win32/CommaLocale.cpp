/*
 * Gives numbers a decimal comma while the object lives, then restores "C".
 */
#include "tests/support/CommaLocale.h"

#include <clocale>
#include <stdexcept>

CommaLocale::CommaLocale() {
    if (!std::setlocale(LC_NUMERIC, "German")) throw std::runtime_error("no German locale");
}

CommaLocale::~CommaLocale() { std::setlocale(LC_NUMERIC, "C"); }
