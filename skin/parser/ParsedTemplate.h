#pragma once

#include "core/serialization/DataStream.h"
#include "skin/parser/ParserElementHandler.h"

namespace Brisk::AppEngine {

// A replay that stopped where the template wants the content of the element that uses it.
class IParsedTemplateInstance {
public:
    virtual ~IParsedTemplateInstance() = default;
    // Goes on behind that place; true when the replay is complete.
    virtual bool Resume() = 0;
};

// Recorded elements that can be replayed any number of times.
class IParsedTemplate {
public:
    virtual ~IParsedTemplate() = default;
    // Sends the elements to the handler, with the values of the parameters in place of $name$. Null when the
    // replay is complete; otherwise the caller delivers the inner content, resumes what it got and destroys
    // it.
    virtual IParsedTemplateInstance* Instantiate(const Containers::IConstNamedAttributes& parameters,
                                                 IParserElementHandler* handler) = 0;
    // How many replays of this template are running inside each other.
    virtual int GetInstantiationCount() const = 0;
};

// The templates of a recorder by id.
class IParsedTemplatesMap : public virtual Serialization::ISerializable {
public:
    // Stays with the map; null when there is none.
    virtual IParsedTemplate* Find(const char* id) = 0;
    // Now the caller's.
    virtual IParsedTemplate* Detach(const char* id) = 0;
};

} // namespace Brisk::AppEngine
