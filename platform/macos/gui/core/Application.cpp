#include "platform/macos/gui/core/Application.h"

#include <dlfcn.h>

#include <atomic>
#include <iterator>

namespace Brisk::GUI::Private {
namespace {

// Opened by the host, and held for ever: the classes of this module derive from the library's.
void* GetLibrary() {
    // Any thread may be the first to ask.
    static std::atomic<void*> library{nullptr};
    const void* const application = objc_getClass("NSApplication");
    Dl_info info;
    if (!library && application && dladdr(application, &info)) library = dlopen(info.dli_fname, RTLD_LAZY);
    return library;
}

id GetVariable(const char* name) {
    void* const library = GetLibrary();
    const auto* const variable = library ? static_cast<const id*>(dlsym(library, name)) : nullptr;
    return variable ? *variable : nullptr;
}

} // namespace

id GetApplication() {
    if (const id application = GetVariable("NSApp")) return application;
    // The system's own way into hosts that are older than the library.
    void* const library = GetLibrary();
    const auto load = library ? reinterpret_cast<BOOL (*)()>(dlsym(library, "NSApplicationLoad")) : nullptr;
    return load && load() ? GetVariable("NSApp") : nullptr;
}

id GetSystemText(const char* name) { return GetApplication() ? GetVariable(name) : nullptr; }

id GetRunLoopModes() {
    const id modes[] = {GetSystemText("NSDefaultRunLoopMode"), GetSystemText("NSModalPanelRunLoopMode"),
                        GetSystemText("NSEventTrackingRunLoopMode")};
    return SendClass("NSArray", "arrayWithObjects:count:", &modes[0], std::size(modes));
}

} // namespace Brisk::GUI::Private
