#include "core/serialization/XmlDataObject.h"

#include "core/serialization/Base64.h"
#include "core/system/FileWriter.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <locale>
#include <new>
#include <sstream>
#include <streambuf>
#include <string_view>
#include <tinyxml2.h>
#include <unordered_map>
#include <utility>

namespace Brisk::Serialization {
namespace {

using tinyxml2::XMLAttribute;
using tinyxml2::XMLElement;

constexpr int AttributeMode = 0;
constexpr int KindMode = 2;

// The document and a text inside the element count as levels for the parser.
constexpr int MaxDepth = TINYXML2_MAX_ELEMENT_DEPTH - 2;

const XMLAttribute* GetNext(const XMLAttribute* attribute) { return attribute->Next(); }
XMLElement* GetNext(XMLElement* element) { return element->NextSiblingElement(); }

// Finds the first node of a name. Few nodes are compared one by one; from `Many` on their names are indexed,
// so that reading a long list takes no quadratic time.
template <class Node>
class TNodeFinder {
public:
    using GetName = const char* (*)(const Node*);
    explicit TNodeFinder(GetName getName) : getName_(getName) {}

    Node* Find(Node* first, const char* name) {
        int passed = 0;
        for (Node* node = first; node && index_.empty(); node = GetNext(node)) {
            const char* const own = getName_(node);
            if (own && std::strcmp(own, name) == 0) return node;
            if (++passed == Many) BuildIndex(first);
        }
        const auto found = index_.find(name);
        return found == index_.end() ? nullptr : found->second;
    }

    // Keeps up with a node that was put behind all others.
    void Append(Node* node) {
        if (index_.empty()) return;
        unique_ = index_.emplace(getName_(node), node).second && unique_;
    }

    // Keeps up with the removal of a node that Find gave. Another one of that name is only found by a new
    // index.
    void Remove(const char* name) {
        if (unique_)
            index_.erase(name);
        else
            Clear();
    }

    void Clear() { index_.clear(); }

private:
    static constexpr int Many = 32;

    void BuildIndex(Node* first) {
        unique_ = true;
        for (Node* node = first; node; node = GetNext(node)) {
            const char* const own = getName_(node);
            if (own) unique_ = index_.emplace(own, node).second && unique_;
        }
    }

    GetName getName_;
    std::unordered_map<std::string_view, Node*> index_;
    bool unique_ = true;
};

const char* GetAttributeName(const XMLAttribute* attribute) { return attribute->Name(); }
const char* GetElementName(const XMLElement* element) { return element->Name(); }
const char* GetNameAttribute(const XMLElement* element) { return element->Attribute("name"); }

int GetDepth(const tinyxml2::XMLNode* node) {
    int depth = 0;
    for (; node->Parent(); node = node->Parent())
        ++depth;
    return depth;
}

// A name that the parser reads back.
bool IsXmlName(const char* name) {
    const auto isStart = [](unsigned char c) {
        return c >= 128 || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == ':';
    };
    const auto isInner = [&](unsigned char c) {
        return isStart(c) || (c >= '0' && c <= '9') || c == '.' || c == '-';
    };
    return isStart(static_cast<unsigned char>(*name)) && std::all_of(name, name + std::strlen(name), isInner);
}

// Reads a text in place.
class CTextBuffer : public std::streambuf {
public:
    explicit CTextBuffer(const char* text) {
        char* const begin = const_cast<char*>(text);
        setg(begin, begin, begin + std::strlen(text));
    }
};

// Prints a document so that it reads back as it is. The parser turns a carriage return into a line feed and
// skips text that is all white space; both keep as character references.
template <class Sink>
class TPrinter : public tinyxml2::XMLPrinter {
public:
    TPrinter(Sink& sink, bool compact) : XMLPrinter(nullptr, compact), sink_(sink) {}

    bool Visit(const tinyxml2::XMLText& text) override {
        const char* const value = text.Value();
        if (!text.CData() && *value && value[std::strspn(value, " \t\n\v\f\r")] == 0) {
            SealElementIfJustOpened();
            blank_ = true;
        }
        return XMLPrinter::Visit(text);
    }

protected:
    using XMLPrinter::Write;

    void Write(const char* data, size_t size) override {
        const char* const end = data + size;
        if (size > 0 && std::exchange(blank_, false)) WriteReference(*data++);
        while (const void* found =
                   data == end ? nullptr : std::memchr(data, '\r', static_cast<size_t>(end - data))) {
            const char* const control = static_cast<const char*>(found);
            sink_.Write(data, static_cast<size_t>(control - data));
            WriteReference(*control);
            data = control + 1;
        }
        sink_.Write(data, static_cast<size_t>(end - data));
    }

    void Putc(char c) override { sink_.Write(&c, 1); }

private:
    void WriteReference(char c) {
        const std::string reference = "&#" + std::to_string(int{c}) + ";";
        sink_.Write(reference.data(), reference.size());
    }

    Sink& sink_;
    bool blank_ = false;
};

struct CTextCounter {
    void Write(const char*, size_t size) { count += size; }
    size_t count = 0;
};

struct CTextFiller {
    void Write(const char* data, size_t size) {
        std::memcpy(end, data, size);
        end += size;
    }
    char* end;
};

template <class Sink>
void Print(const tinyxml2::XMLDocument& document, Sink& sink, bool compact) {
    TPrinter<Sink> printer(sink, compact);
    document.Accept(&printer);
}

} // namespace

struct CXmlBaseDataObject::Lookup {
    explicit Lookup(int mode) : children(mode == KindMode ? GetNameAttribute : GetElementName) {}

    TNodeFinder<const XMLAttribute> attributes{GetAttributeName};
    TNodeFinder<XMLElement> children;
};

CXmlBaseDataObject::CXmlBaseDataObject(XMLElement* element, int mode)
    : element_(element), mode_(mode), lookup_(std::make_unique<Lookup>(mode)) {}

CXmlBaseDataObject::~CXmlBaseDataObject() = default;

void CXmlBaseDataObject::Bind(XMLElement* element) {
    element_ = element;
    *lookup_ = Lookup(mode_);
}

XMLElement* CXmlBaseDataObject::FindChild(const char* name) const {
    if (!element_ || !name) return nullptr;
    return lookup_->children.Find(element_->FirstChildElement(), name);
}

const char* CXmlBaseDataObject::FindAttribute(const char* name) const {
    if (!element_ || !name || mode_ != AttributeMode) return nullptr;
    const XMLAttribute* const found = lookup_->attributes.Find(element_->FirstAttribute(), name);
    return found ? found->Value() : nullptr;
}

const char* CXmlBaseDataObject::FindText(const char* name) const {
    if (mode_ == AttributeMode) return FindAttribute(name);
    const XMLElement* const child = FindChild(name);
    return child ? child->GetText() : nullptr;
}

template <class T>
bool CXmlBaseDataObject::ReadNumber(const char* name, T& value) const {
    const char* const text = FindText(name);
    if (!text) return false;
    CTextBuffer buffer(text);
    std::istream in(&buffer);
    in.imbue(std::locale::classic());
    // A failed read writes a zero.
    T read{};
    if (in >> read) value = read;
    return true;
}

bool CXmlBaseDataObject::ReadBool(const char* name, bool& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadInt(const char* name, int32_t& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadInt64(const char* name, int64_t& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadFloat(const char* name, float& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadDouble(const char* name, double& value) const { return ReadNumber(name, value); }

bool CXmlBaseDataObject::ReadString(const char* name, char*& text) const {
    if (!HasValue(name)) return false;
    const char* const found = FindText(name);
    const size_t size = found ? std::strlen(found) + 1 : 1;
    char* const copy = new (std::nothrow) char[size];
    if (!copy) return false;
    std::memcpy(copy, found ? found : "", size);
    text = copy;
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint32_t& size) const {
    if (!HasValue(name)) return false;
    data = Base64Decode(FindText(name), size);
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint64_t& size) const {
    if (!HasValue(name)) return false;
    data = Base64Decode(FindText(name), size);
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, void* buffer, uint64_t& size) const {
    if (!HasValue(name)) return false;
    const char* const text = FindText(name);
    if (!text) return true;
    const uint64_t capacity = std::exchange(size, Base64DecodedSize(text, std::strlen(text)));
    if (!buffer) return true;
    if (size > capacity) return false;
    size = Base64DecodeInto(buffer, text);
    return true;
}

bool CXmlBaseDataObject::ReadObject(const char* name, IDeSerialize& object) const {
    XMLElement* const child = FindChild(name);
    return child && object.DeSerialize(CXmlBaseDataObject(child, mode_));
}

bool CXmlBaseDataObject::HasValue(const char* name) const { return FindAttribute(name) || FindChild(name); }

bool CXmlBaseDataObject::CanWrite(const char* name) const {
    return element_ && name && (mode_ == KindMode || IsXmlName(name));
}

XMLElement* CXmlBaseDataObject::AppendChild(const char* name, const char* kind) {
    if (!CanWrite(name) || GetDepth(element_) >= MaxDepth) return nullptr;
    Remove(name);
    XMLElement* const child = element_->InsertNewChildElement(mode_ == KindMode ? kind : name);
    if (mode_ == KindMode) child->SetAttribute("name", name);
    lookup_->children.Append(child);
    return child;
}

bool CXmlBaseDataObject::WriteText(const char* name, const char* kind, const char* text) {
    if (mode_ != AttributeMode) {
        XMLElement* const child = AppendChild(name, kind);
        if (child) child->SetText(text);
        return child != nullptr;
    }
    if (!CanWrite(name)) return false;
    Remove(name);
    element_->SetAttribute(name, text);
    return true;
}

template <class T>
bool CXmlBaseDataObject::WriteNumber(const char* name, const char* kind, T value) {
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text.precision(std::numeric_limits<T>::digits10 + 5);
    text << value;
    return text && WriteText(name, kind, text.str().c_str());
}

bool CXmlBaseDataObject::WriteBool(const char* name, const bool& value) {
    return WriteNumber(name, "BOOL", value);
}
bool CXmlBaseDataObject::WriteInt(const char* name, const int32_t& value) {
    return WriteNumber(name, "INTEGER", value);
}
bool CXmlBaseDataObject::WriteInt64(const char* name, const int64_t& value) {
    return WriteNumber(name, "INTEGER64", value);
}
bool CXmlBaseDataObject::WriteFloat(const char* name, const float& value) {
    return WriteNumber(name, "FLOAT", value);
}
bool CXmlBaseDataObject::WriteDouble(const char* name, const double& value) {
    return WriteNumber(name, "DOUBLE", value);
}

bool CXmlBaseDataObject::WriteString(const char* name, const char* text) {
    return WriteText(name, "STRING", text ? text : "");
}

bool CXmlBaseDataObject::WriteData(const char* name, const void* data, uint64_t size) {
    if (!CanWrite(name)) return false;
    const std::unique_ptr<char[]> text(Base64Encode(data, size));
    return text && WriteText(name, "DATA", text.get());
}

bool CXmlBaseDataObject::WriteObject(const char* name, const ISerialize& object) {
    XMLElement* const child = AppendChild(name, "OBJECT");
    if (!child) return false;
    CXmlBaseDataObject nested(child, mode_);
    return object.Serialize(nested);
}

bool CXmlBaseDataObject::Remove(const char* name) {
    if (!element_) return false;
    if (!name) return true;
    if (mode_ == AttributeMode) {
        lookup_->attributes.Clear();
        element_->DeleteAttribute(name);
    }
    if (XMLElement* const child = FindChild(name)) {
        lookup_->children.Remove(name);
        element_->DeleteChild(child);
    }
    return true;
}

void CXmlBaseDataObject::Clear() {
    if (!element_) return;
    *lookup_ = Lookup(mode_);
    element_->DeleteChildren();
    while (mode_ == AttributeMode && element_->FirstAttribute())
        element_->DeleteAttribute(element_->FirstAttribute()->Name());
}

CXmlDocHolder::CXmlDocHolder() : document_(std::make_unique<tinyxml2::XMLDocument>()) {}

CXmlDocHolder::~CXmlDocHolder() = default;

CXmlDataObject::CXmlDataObject(const char* rootName, int mode) : CXmlBaseDataObject(nullptr, mode) {
    document_->InsertEndChild(document_->NewDeclaration());
    XMLElement* const root = document_->NewElement(rootName);
    document_->InsertEndChild(root);
    Bind(root);
}

bool CXmlDataObject::BindRoot(bool loaded) {
    if (!loaded) document_->Clear();
    // The parser lets stray text around the root pass, but not always what is printed of it.
    for (tinyxml2::XMLNode* node = document_->FirstChild(); node;) {
        tinyxml2::XMLNode* const next = node->NextSibling();
        if (node->ToText()) document_->DeleteChild(node);
        node = next;
    }
    Bind(document_->RootElement());
    return IsBound();
}

bool CXmlDataObject::LoadFile(const char* path) {
    return BindRoot(path && document_->LoadFile(path) == tinyxml2::XML_SUCCESS);
}

bool CXmlDataObject::LoadFromText(const char* text, size_t length) {
    return BindRoot(text && document_->Parse(text, length) == tinyxml2::XML_SUCCESS);
}

bool CXmlDataObject::SaveFile(const char* path) const {
    if (!IsBound()) return false;
    System::CFileWriter file(path);
    Print(*document_, file, false);
    return file.Commit();
}

bool CXmlDataObject::SaveToText(char*& text) const {
    if (!IsBound()) return false;
    // Measured first: a state may be large, and a growing text would hold it several times.
    CTextCounter counter;
    Print(*document_, counter, true);
    char* const begin = new (std::nothrow) char[counter.count + 1];
    if (!begin) return false;
    CTextFiller filler{begin};
    Print(*document_, filler, true);
    *filler.end = 0;
    text = begin;
    return true;
}

} // namespace Brisk::Serialization
