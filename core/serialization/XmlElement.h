#pragma once

#include <cstddef>
#include <functional>
#include <list>
#include <optional>
#include <string>
#include <string_view>

namespace Brisk::Serialization {

struct CXmlAttribute {
    std::string name;
    std::string value;
};

// An element of an XML document, as data objects use it: its text is the one before the first child element.
// Comments and the like are not kept.
//
// The XML library takes quadratic time for an element with many attributes, and for a text with many broken
// character references. A saved curve can be the one and a damaged preset the other, so the documents are
// held and parsed here, in linear time. The library still prints them.
struct CXmlElement {
    std::string name;
    std::optional<std::string> text;
    std::list<CXmlAttribute> attributes;
    std::list<CXmlElement> children;
};

// The root is level 1. The deepest function objects of formulas fit in; the stack that reading nested objects
// takes stays bounded.
constexpr size_t MaxXmlDepth = 1100;

// True for a name that the parser reads back.
bool IsXmlName(std::string_view name);

// Reads a text up to its end or first NUL. The document takes the root as its first child; after a failure it
// holds anything.
bool ParseXml(std::string_view text, CXmlElement& document);

// Prints the declaration and the root, in one line or indented, in pieces.
void PrintXml(const CXmlElement& root, bool compact, const std::function<void(const char*, size_t)>& write);

} // namespace Brisk::Serialization
