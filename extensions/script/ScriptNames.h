#pragma once

#include "skin/model/SkinModelExposure.h"

#include <string>

// A skin's objects are only made when somebody needs them, and it takes the objects to compile its scripts.
// So this looks for names before, and rather finds some that are none: in texts and comments, too.
namespace Brisk::AppEngineAngelScript {

void ExposeNames(const std::string& code, AppEngine::ISkinModelExposure& exposure);
// With the files that it includes, as far as the skin in that folder can reach them.
void ExposeNamesInFile(const std::string& path, const std::string& folder,
                       AppEngine::ISkinModelExposure& exposure);

} // namespace Brisk::AppEngineAngelScript
