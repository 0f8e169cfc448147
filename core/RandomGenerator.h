#pragma once

#include <cstdint>
#include <ctime>
#include <random>

namespace Brisk::Core {

// Pseudo-random numbers, the same ones for all generators made within one second.
class CRandomGenerator {
public:
    uint32_t NextUInt32() { return static_cast<uint32_t>(twister_()); }
    // From a to b, both included.
    double NextUniform(double a, double b) { return NextUInt32() * (1 / 4294967295.0) * (b - a) + a; }

private:
    std::mt19937 twister_{static_cast<uint32_t>(std::time(nullptr))};
};

} // namespace Brisk::Core
