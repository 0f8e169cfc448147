#pragma once

#include "core/MessageLog.h"

#include <string>

// What skins open with other programs. They come from anywhere, so it takes a click or key of the user, and
// no target may be a program itself.
namespace Brisk::AppEngine {

struct CShellTarget {
    // What to open: a page, a mail, or the place of a folder or document behind all links. Empty for
    // everything else.
    std::string found;
    // Why there is nothing to open.
    std::string refusal;
};

// The target is an address or a path.
CShellTarget FindHarmlessTarget(const std::string& target);
// The path that a file:// address stands for; other texts stay as they are.
std::string GetPathOfAddress(const std::string& address);

// These do nothing unless the user asked for it just now and the target is harmless.
void OpenForUser(const std::string& target);
// In its folder, which the application shows: the system's file manager.
void ShowForUser(const std::string& target, const std::string& application);

// Says why an element of a skin opens nothing: to its author in the report, and once to the user who clicks.
class CRefusedTargets {
public:
    // The log may be null.
    static void Report(const std::string& target, Core::IMessageLog* log);
    // The skin may end while the user reads.
    void Tell(const std::string& target);

private:
    std::string told_;
};

} // namespace Brisk::AppEngine
