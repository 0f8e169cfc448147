#pragma once

#include "platform/macos/gui/core/ObjectiveC.h"

#include <string>

namespace Brisk::GUI::Private {

// An NSString of a UTF-8 text; empty for null.
inline CRetained MakeNSString(const char* text) {
    return Make("NSString", "initWithUTF8String:", text ? text : "");
}

// The UTF-8 text of an NSString; empty for anything else.
inline std::string GetText(id text) {
    if (!Send<bool>(text, "isKindOfClass:", objc_getClass("NSString"))) return {};
    const CAutoreleasePool pool;
    const char* const characters = Send<const char*>(text, "UTF8String");
    return characters ? characters : "";
}

} // namespace Brisk::GUI::Private
