#pragma once

#include <xercesc/util/PlatformUtils.hpp>

namespace Brisk::AppEngine {

// Each parse starts the XML library and ends it, which takes longer than a small skin. Once somebody keeps
// it, it runs until the program ends.
inline void KeepXmlLibrary() {
    static const bool isKept = (xercesc::XMLPlatformUtils::Initialize("en_US"), true);
    static_cast<void>(isKept);
}

} // namespace Brisk::AppEngine
