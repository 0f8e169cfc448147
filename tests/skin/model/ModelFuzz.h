#pragma once

#include <string>

namespace Brisk::AppEngine {

// Builds a model from any text, in the folder, and lets it run: ticks, changes every value, saves and
// restores the state, takes it down. What goes wrong shows in the sanitizers. With `preParse` it only builds
// the objects that somebody needs.
void RunModel(const std::string& folder, const std::string& text, bool preParse);

} // namespace Brisk::AppEngine
