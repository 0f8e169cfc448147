#pragma once

#include <cstddef>
#include <cstdint>
#include <list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace Brisk::Serialization {

// The text of an attribute. It may stand for minutes of audio, so it can also lie elsewhere, or be made of
// such data only where it is needed.
class CXmlValue {
public:
    struct CBytes {
        std::shared_ptr<const void> data;
        uint64_t size;
    };

    CXmlValue(std::string text) : value_(std::move(text)) {}
    // Must outlive the value.
    CXmlValue(std::string_view text) : value_(text) {}
    // Their Base64 text.
    CXmlValue(CBytes bytes) : value_(std::move(bytes)) {}

    std::string_view GetText() const;
    // Null for a text that lies elsewhere.
    const std::string* GetOwnText() const { return std::get_if<std::string>(&value_); }
    // Null for a value that is a text by now.
    const CBytes* GetBytes() const { return std::get_if<CBytes>(&value_); }

private:
    // Bytes become a text when somebody reads it.
    mutable std::variant<std::string, std::string_view, CBytes> value_;
};

struct CXmlAttribute {
    std::string name;
    CXmlValue value;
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
// holds anything. Attributes stay in the text, which must outlive them.
bool ParseXml(std::string_view text, CXmlElement& document);

// Takes a printed document in pieces.
class IXmlSink {
public:
    virtual ~IXmlSink() = default;
    virtual void Write(const char* text, size_t length) = 0;
    // Their Base64 text comes next.
    virtual void WriteBase64(const CXmlValue::CBytes& bytes) = 0;
};

// Prints the declaration and the root, in one line or indented.
void PrintXml(const CXmlElement& root, bool compact, IXmlSink& sink);

} // namespace Brisk::Serialization
