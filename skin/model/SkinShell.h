#pragma once

#include <string>

// What skins open with other programs. They come from anywhere, so it takes a click or key of the user, and
// no target may be a program itself.
namespace Brisk::AppEngine {

// What to open for a web page, a mail, a folder or a document: of the latter two the place behind all links.
// Empty for everything else.
std::string FindHarmlessTarget(const std::string& target);

// These do nothing unless the user asked for it just now and the target is harmless.
void OpenForUser(const std::string& target);
// In its folder, which the application shows: the system's file manager.
void ShowForUser(const std::string& target, const std::string& application);

} // namespace Brisk::AppEngine
