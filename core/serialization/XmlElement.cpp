/*
 * Turns XML text into a tree of elements in one pass, and prints such a tree with the printer of
 * tinyxml2. The parser cuts tokens off the front of the remaining text and keeps a stack of open
 * elements; a new element goes under the top one. Attribute values that need no decoding stay
 * views into the text. The printer sends its output to a sink and writes as references what the
 * parser would change or skip, so both sides must agree on blanks and line ends. Binary values are
 * encoded only when printed or read.
 */
#include "core/serialization/XmlElement.h"

#include "core/serialization/Base64.h"

#include <algorithm>
#include <charconv>
#include <tinyxml2.h>
#include <utility>
#include <vector>

namespace Brisk::Serialization {
namespace {

constexpr std::string_view Blanks = " \t\n\v\f\r";

bool IsNameStart(char c) {
    // Every byte from 128 up passes, so the letters of UTF-8 names need no decoding. The cast
    // matters where char is signed and such bytes would be negative.
    return static_cast<unsigned char>(c) >= 128 || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') ||
           c == '_' || c == ':';
}

bool IsNameInner(char c) { return IsNameStart(c) || (c >= '0' && c <= '9') || c == '.' || c == '-'; }

bool IsBlank(std::string_view text) { return text.find_first_not_of(Blanks) == std::string_view::npos; }

bool TakeToken(std::string_view& rest, std::string_view token) {
    if (rest.substr(0, token.size()) != token) return false;
    rest.remove_prefix(token.size());
    return true;
}

// Takes "&#10;" or "&#xA;".
bool TakeCharacter(std::string_view& rest, std::string& text) {
    // Works on a copy, so a failure leaves rest untouched for the next attempt. The semicolon must
    // stand right behind the digits and is not searched for, so many broken references do not each
    // scan the whole rest. In "&#xA;B" the number is A, and five characters are taken.
    std::string_view digits = rest;
    if (!TakeToken(digits, "&#")) return false;
    const int base = TakeToken(digits, "x") ? 16 : 10;
    const char* const end = digits.data() + digits.size();
    unsigned long code = 0;
    const auto parsed = std::from_chars(digits.data(), end, code, base);
    if (parsed.ec != std::errc() || parsed.ptr == end || *parsed.ptr != ';') return false;
    if (code == 0 || code > 0x10ffff) return false;
    char bytes[5];
    int length = 0;
    tinyxml2::XMLUtil::ConvertUTF32ToUTF8(code, bytes, &length);
    text.append(bytes, static_cast<size_t>(length));
    rest.remove_prefix(static_cast<size_t>(parsed.ptr + 1 - rest.data()));
    return true;
}

bool TakeEntity(std::string_view& rest, std::string& text) {
    constexpr std::pair<std::string_view, char> entities[] = {
        {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}};
    for (const auto& [entity, character] : entities) {
        if (!TakeToken(rest, entity)) continue;
        text += character;
        return true;
    }
    return false;
}

// Puts characters in the place of references, and line feeds in that of other line ends. An ampersand that
// begins no reference stands for itself.
std::string Decode(std::string_view rest) {
    std::string text;
    for (;;) {
        const auto special =
            std::find_if(rest.begin(), rest.end(), [](char c) { return c == '&' || c == '\r'; });
        const auto plain = static_cast<size_t>(special - rest.begin());
        text.append(rest.data(), plain);
        rest.remove_prefix(plain);
        if (rest.empty()) return text;
        // The pair is tried first, or it would give two line feeds. Decoded characters go to text
        // and are not looked at again: "&amp;lt;" becomes "&lt;".
        if (TakeToken(rest, "\r\n") || TakeToken(rest, "\r"))
            text += '\n';
        else if (!TakeCharacter(rest, text) && !TakeEntity(rest, text) && TakeToken(rest, "&"))
            text += '&';
    }
}

class CParser {
public:
    CParser(std::string_view text, CXmlElement& document) : rest_(text), open_{&document} {}

    bool Parse() {
        TakeToken(rest_, "\xEF\xBB\xBF");
        for (;;) {
            const size_t length = rest_.find('<');
            const std::string_view text = rest_.substr(0, length);
            // The end of the text is only good when every element is closed, so that just the
            // document is left on the stack, and when the document has a child.
            if (length == std::string_view::npos)
                return open_.size() == 1 && !open_.front()->children.empty() && IsBlank(text);
            // Drops the indentation between elements. The test sees the text before decoding, so a
            // blank written as "&#32;" counts as text and is kept; CPrinter relies on this.
            if (!IsBlank(text)) AddText(Decode(text));
            rest_.remove_prefix(length);
            if (!ParseMarkup()) return false;
        }
    }

private:
    bool ParseMarkup() {
        std::string_view content;
        // Comments and CDATA are tested before the general declaration form, whose opening they
        // share; it would end them at the first closing angle bracket.
        if (TakeToken(rest_, "<!--")) return TakeUntil("-->", content);
        if (TakeToken(rest_, "<![CDATA[")) {
            if (!TakeUntil("]]>", content)) return false;
            AddText(std::string(content));
            return true;
        }
        if (TakeToken(rest_, "<?")) return TakeUntil("?>", content);
        if (TakeToken(rest_, "<!")) return TakeUntil(">", content);
        return TakeToken(rest_, "</") ? CloseElement() : OpenElement();
    }

    void AddText(std::string text) {
        CXmlElement& element = *open_.back();
        // Only the first text counts, and only in front of the children: with text x, child b and
        // text y the element gets x.
        if (!element.text && element.children.empty()) element.text = std::move(text);
    }

    bool CloseElement() {
        // The size test goes first. The document at the bottom has no name, which a missing name
        // would equal, and popping it would empty the stack.
        if (open_.size() == 1 || TakeName() != open_.back()->name) return false;
        open_.pop_back();
        SkipBlanks();
        return TakeToken(rest_, ">");
    }

    bool OpenElement() {
        TakeToken(rest_, "<");
        const std::string_view name = TakeName();
        // The stack holds the document too, so its size is the level of the new element: 1 for the
        // root. Level 1100 is taken, 1101 is not.
        if (name.empty() || open_.size() > MaxXmlDepth) return false;
        CXmlElement& element = open_.back()->children.emplace_back();
        element.name = name;
        for (;;) {
            SkipBlanks();
            const bool isEmpty = TakeToken(rest_, "/>");
            if (isEmpty || TakeToken(rest_, ">")) {
                if (!isEmpty) open_.push_back(&element);
                return HasUniqueNames(element.attributes);
            }
            if (!ParseAttribute(element.attributes)) return false;
        }
    }

    bool ParseAttribute(std::list<CXmlAttribute>& attributes) {
        const std::string_view name = TakeName();
        SkipBlanks();
        if (name.empty() || !TakeToken(rest_, "=")) return false;
        SkipBlanks();
        // At the end of the text this is empty and fails the test, so nothing is removed from an
        // empty view.
        const std::string_view quote = rest_.substr(0, 1);
        if (quote != "\"" && quote != "'") return false;
        rest_.remove_prefix(1);
        std::string_view value;
        if (!TakeUntil(quote, value)) return false;
        const bool isPlain =
            value.find('&') == std::string_view::npos && value.find('\r') == std::string_view::npos;
        attributes.push_back({std::string(name), isPlain ? CXmlValue(value) : CXmlValue(Decode(value))});
        return true;
    }

    bool HasUniqueNames(const std::list<CXmlAttribute>& attributes) {
        names_.clear();
        for (const CXmlAttribute& attribute : attributes)
            names_.push_back(attribute.name);
        std::sort(names_.begin(), names_.end());
        return std::adjacent_find(names_.begin(), names_.end()) == names_.end();
    }

    std::string_view TakeName() {
        if (rest_.empty() || !IsNameStart(rest_.front())) return {};
        const auto end = std::find_if_not(rest_.begin(), rest_.end(), IsNameInner);
        const std::string_view name = rest_.substr(0, static_cast<size_t>(end - rest_.begin()));
        rest_.remove_prefix(name.size());
        return name;
    }

    bool TakeUntil(std::string_view end, std::string_view& content) {
        const size_t length = rest_.find(end);
        if (length == std::string_view::npos) return false;
        content = rest_.substr(0, length);
        rest_.remove_prefix(length + end.size());
        return true;
    }

    void SkipBlanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(Blanks), rest_.size())); }

    std::string_view rest_;
    // The document, then the elements around the current place.
    std::vector<CXmlElement*> open_;
    std::vector<std::string_view> names_;
};

// Prints a document so that it reads back as it is. Parsers turn a carriage return into a line feed and skip
// text that is all white space; both keep as character references.
class CPrinter : public tinyxml2::XMLPrinter {
public:
    CPrinter(IXmlSink& sink, bool compact) : XMLPrinter(nullptr, compact), sink_(sink), compact_(compact) {}

    void PrintElement(const CXmlElement& element) {
        OpenElement(element.name.c_str(), compact_);
        for (const CXmlAttribute& attribute : element.attributes)
            PrintAttribute(attribute);
        if (element.text) PrintText(*element.text);
        for (const CXmlElement& child : element.children)
            PrintElement(child);
        CloseElement(compact_);
    }

protected:
    using XMLPrinter::Write;

    void Write(const char* data, size_t size) override {
        std::string_view rest(data, size);
        // blank_ is set only for a text of white space and used up by its first piece. Two spaces
        // become "&#32; ", for one reference is enough to make the parser keep the text.
        if (!rest.empty() && std::exchange(blank_, false)) WriteReference(rest);
        for (;;) {
            const std::string_view plain = rest.substr(0, rest.find('\r'));
            sink_.Write(plain.data(), plain.size());
            rest.remove_prefix(plain.size());
            if (rest.empty()) return;
            WriteReference(rest);
        }
    }

    void Putc(char c) override { sink_.Write(&c, 1); }

private:
    void PrintAttribute(const CXmlAttribute& attribute) {
        const CXmlValue& value = attribute.value;
        if (const std::string* const text = value.GetOwnText())
            return PushAttribute(attribute.name.c_str(), text->c_str());
        const CXmlValue::CBytes* const bytes = value.GetBytes();
        if (!bytes) return PushAttribute(attribute.name.c_str(), std::string(value.GetText()).c_str());
        // Written by hand in the form of PushAttribute, so that the sink can encode the bytes in
        // pieces. Base64 has no character that needs escaping.
        Write((' ' + attribute.name + "=\"").c_str());
        sink_.WriteBase64(*bytes);
        Putc('"');
    }

    void PrintText(const std::string& text) {
        // The start tag is closed first, so that the next piece to reach Write is the text. An
        // empty text leaves blank_ off, or the flag would wait for some later output.
        SealElementIfJustOpened();
        blank_ = !text.empty() && IsBlank(text);
        PushText(text.c_str());
    }

    // Takes the first character.
    void WriteReference(std::string_view& rest) {
        const std::string reference = "&#" + std::to_string(int{rest.front()}) + ";";
        sink_.Write(reference.data(), reference.size());
        rest.remove_prefix(1);
    }

    IXmlSink& sink_;
    bool compact_;
    bool blank_ = false;
};

} // namespace

std::string_view CXmlValue::GetText() const {
    if (const CBytes* const bytes = GetBytes()) {
        std::string text(static_cast<size_t>(Base64EncodedSize(bytes->size)), 0);
        Base64EncodeInto(text.data(), bytes->data.get(), bytes->size);
        // The text replaces the bytes, so later reads and the printer use it, and this value gives
        // up its share of the data. The returned view lasts until the value is changed or
        // destroyed.
        value_ = std::move(text);
    }
    const std::string* const own = GetOwnText();
    return own ? std::string_view(*own) : std::get<std::string_view>(value_);
}

bool IsXmlName(std::string_view name) {
    // These are the character tests of TakeName, so the parser takes such a name back whole.
    return !name.empty() && IsNameStart(name.front()) && std::all_of(name.begin(), name.end(), IsNameInner);
}

bool ParseXml(std::string_view text, CXmlElement& document) {
    return CParser(text.substr(0, text.find('\0')), document).Parse();
}

void PrintXml(const CXmlElement& root, bool compact, IXmlSink& sink) {
    CPrinter printer(sink, compact);
    printer.PushDeclaration("xml version=\"1.0\" encoding=\"UTF-8\"");
    printer.PrintElement(root);
}

} // namespace Brisk::Serialization
