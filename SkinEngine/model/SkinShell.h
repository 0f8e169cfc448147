#pragma once

#include <string>

// What skins open with other programs. They come from anywhere, so it takes a click or key of the user, and
// no target may be a program itself.
namespace Brisk::AppEngine {

// A web page, a mail, a folder or a document.
bool IsHarmlessTarget(const std::string& target);

// Does nothing unless the user asked for it just now and the target is harmless.
void OpenForUser(const std::string& target);

} // namespace Brisk::AppEngine
