#pragma once

#include "core/containers/NamedAttributes.h"

namespace Brisk::AppEngine {

// Takes the elements of a skin in document order, whether they come from a file or from recorded content.
// Every started element is ended.
class IParserElementHandler {
public:
    virtual ~IParserElementHandler() = default;
    // Before an element: where it is written, for messages.
    virtual void SetPlace(const char* /*file*/, int /*line*/) {}
    virtual bool StartElement(const char* name, const Containers::IConstNamedAttributes& attributes) = 0;
    virtual bool EndElement(const char* name) = 0;
};

} // namespace Brisk::AppEngine
