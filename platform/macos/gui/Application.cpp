/*
 * Finds the library that defines NSApplication while the program runs, and reads its variables by
 * name. GetApplication, GetSystemText and GetRunLoopModes all go through GetVariable, which gives
 * null as long as the library or the variable is not found.
 */
#include "platform/macos/gui/Application.h"

#include <dlfcn.h>

#include <iterator>

namespace Brisk::GUI::Private {
namespace {

// Opened by the host, and held for ever: the classes of this module derive from the library's.
void* GetLibrary() {
    static void* library = nullptr;
    const void* const application = objc_getClass("NSApplication");
    Dl_info info;
    // Tried again at each call until it succeeds, as the host may load the library later.
    if (!library && application && dladdr(application, &info)) library = dlopen(info.dli_fname, RTLD_LAZY);
    return library;
}

id GetVariable(const char* name) {
    void* const library = GetLibrary();
    const auto* const variable = library ? static_cast<const id*>(dlsym(library, name)) : nullptr;
    return variable ? *variable : nullptr;
}

} // namespace

id GetApplication() { return GetVariable("NSApp"); }

id GetSystemText(const char* name) { return GetApplication() ? GetVariable(name) : nullptr; }

id GetRunLoopModes() {
    const id modes[] = {GetSystemText("NSDefaultRunLoopMode"), GetSystemText("NSModalPanelRunLoopMode"),
                        GetSystemText("NSEventTrackingRunLoopMode")};
    return SendClass("NSArray", "arrayWithObjects:count:", &modes[0], std::size(modes));
}

} // namespace Brisk::GUI::Private
