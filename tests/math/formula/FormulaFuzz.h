#pragma once

namespace Brisk::Math {

// Builds a formula of each kind from any text, and uses what comes of it: evaluates, copies, binds every
// name. Gives what contradicts itself, or null.
const char* CheckFormula(const char* text);

} // namespace Brisk::Math
