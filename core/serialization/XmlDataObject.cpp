#include "core/serialization/XmlDataObject.h"

#include "core/serialization/Base64.h"
#include "core/system/FileReader.h"
#include "core/system/FileWriter.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <limits>
#include <locale>
#include <map>
#include <new>
#include <sstream>
#include <streambuf>
#include <utility>

namespace Brisk::Serialization {
namespace {

constexpr int AttributeMode = 0;
constexpr int KindMode = 2;

// Finds the first node of a name. Few nodes are compared one by one; longer lists get an index. It is sorted,
// not hashed, for names may be made to collide.
template <class Nodes>
class TNodeFinder {
public:
    using Node = typename Nodes::iterator;
    // Null for a node without a name.
    using GetName = const std::string* (*)(const typename Nodes::value_type&);
    explicit TNodeFinder(GetName getName) : getName_(getName) {}

    // The end of the nodes when there is none.
    Node Find(Nodes& nodes, std::string_view name) {
        if (!indexed_ && nodes.size() < Many) return FindFrom(nodes.begin(), nodes.end(), name);
        if (!indexed_) BuildIndex(nodes);
        const auto found = index_.find(name);
        return found == index_.end() ? nodes.end() : found->second;
    }

    // Keeps up with a node that was put behind all others.
    void Append(Node node) {
        if (indexed_) Add(node);
    }

    // Removes a node that Find gave; the next one of its name is then the first.
    void Remove(Nodes& nodes, Node node) {
        if (indexed_) {
            const std::string& name = *getName_(*node);
            index_.erase(name);
            const Node next = unique_ ? nodes.end() : FindFrom(std::next(node), nodes.end(), name);
            if (next != nodes.end()) Add(next);
        }
        nodes.erase(node);
    }

private:
    static constexpr size_t Many = 32;

    Node FindFrom(Node node, Node end, std::string_view name) const {
        const auto isNamed = [&](const auto& candidate) {
            const std::string* const own = getName_(candidate);
            return own && *own == name;
        };
        return std::find_if(node, end, isNamed);
    }

    void BuildIndex(Nodes& nodes) {
        indexed_ = true;
        for (Node node = nodes.begin(); node != nodes.end(); ++node)
            Add(node);
    }

    void Add(Node node) {
        const std::string* const name = getName_(*node);
        if (name) unique_ = index_.emplace(*name, node).second && unique_;
    }

    GetName getName_;
    // The keys lie in the nodes.
    std::map<std::string_view, Node> index_;
    bool indexed_ = false;
    bool unique_ = true;
};

using Attributes = std::list<CXmlAttribute>;
using Children = std::list<CXmlElement>;

const std::string* GetAttributeName(const CXmlAttribute& attribute) { return &attribute.name; }
const std::string* GetElementName(const CXmlElement& element) { return &element.name; }
const std::string* GetNameAttribute(const CXmlElement& element) {
    for (const CXmlAttribute& attribute : element.attributes)
        if (attribute.name == "name") return &attribute.value;
    return nullptr;
}

// Reads a text in place.
class CTextBuffer : public std::streambuf {
public:
    explicit CTextBuffer(const std::string& text) {
        char* const begin = const_cast<char*>(text.data());
        setg(begin, begin, begin + text.size());
    }
};

} // namespace

struct CXmlBaseDataObject::Lookup {
    explicit Lookup(int mode) : children(mode == KindMode ? GetNameAttribute : GetElementName) {}

    TNodeFinder<Attributes> attributes{GetAttributeName};
    TNodeFinder<Children> children;
};

CXmlBaseDataObject::CXmlBaseDataObject(CXmlElement* element, int mode, size_t depth)
    : element_(element), mode_(mode), depth_(depth), lookup_(std::make_unique<Lookup>(mode)) {}

CXmlBaseDataObject::~CXmlBaseDataObject() = default;

void CXmlBaseDataObject::Bind(CXmlElement* element) {
    element_ = element;
    *lookup_ = Lookup(mode_);
}

CXmlElement* CXmlBaseDataObject::FindChild(const char* name) const {
    if (!element_ || !name) return nullptr;
    const auto found = lookup_->children.Find(element_->children, name);
    return found == element_->children.end() ? nullptr : &*found;
}

const std::string* CXmlBaseDataObject::FindText(const char* name) const {
    if (!element_ || !name) return nullptr;
    if (mode_ == AttributeMode) {
        const auto found = lookup_->attributes.Find(element_->attributes, name);
        return found == element_->attributes.end() ? nullptr : &found->value;
    }
    const CXmlElement* const child = FindChild(name);
    return child && child->text ? &*child->text : nullptr;
}

template <class T>
bool CXmlBaseDataObject::ReadNumber(const char* name, T& value) const {
    const std::string* const text = FindText(name);
    if (!text) return false;
    CTextBuffer buffer(*text);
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
    const std::string* const found = FindText(name);
    const size_t size = found ? found->size() + 1 : 1;
    char* const copy = new (std::nothrow) char[size];
    if (!copy) return false;
    std::memcpy(copy, found ? found->c_str() : "", size);
    text = copy;
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint32_t& size) const {
    if (!HasValue(name)) return false;
    const std::string* const text = FindText(name);
    data = Base64Decode(text ? text->c_str() : nullptr, size);
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint64_t& size) const {
    if (!HasValue(name)) return false;
    const std::string* const text = FindText(name);
    data = Base64Decode(text ? text->c_str() : nullptr, size);
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, void* buffer, uint64_t& size) const {
    if (!HasValue(name)) return false;
    const std::string* const text = FindText(name);
    if (!text) return true;
    const uint64_t capacity = std::exchange(size, Base64DecodedSize(text->data(), text->size()));
    if (!buffer) return true;
    if (size > capacity) return false;
    size = Base64DecodeInto(buffer, text->c_str());
    return true;
}

bool CXmlBaseDataObject::ReadObject(const char* name, IDeSerialize& object) const {
    CXmlElement* const child = FindChild(name);
    return child && object.DeSerialize(CXmlBaseDataObject(child, mode_, depth_ + 1));
}

bool CXmlBaseDataObject::HasValue(const char* name) const {
    return (mode_ == AttributeMode && FindText(name)) || FindChild(name);
}

bool CXmlBaseDataObject::CanWrite(const char* name) const {
    return element_ && name && (mode_ == KindMode || IsXmlName(name));
}

CXmlElement* CXmlBaseDataObject::AppendChild(const char* name, const char* kind) {
    if (!CanWrite(name) || depth_ >= MaxXmlDepth) return nullptr;
    Remove(name);
    CXmlElement& child = element_->children.emplace_back();
    child.name = mode_ == KindMode ? kind : name;
    if (mode_ == KindMode) child.attributes.push_back({"name", name});
    lookup_->children.Append(std::prev(element_->children.end()));
    return &child;
}

bool CXmlBaseDataObject::WriteText(const char* name, const char* kind, const char* text) {
    if (mode_ != AttributeMode) {
        CXmlElement* const child = AppendChild(name, kind);
        if (child) child->text = text;
        return child != nullptr;
    }
    if (!CanWrite(name)) return false;
    Remove(name);
    element_->attributes.push_back({name, text});
    lookup_->attributes.Append(std::prev(element_->attributes.end()));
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
    CXmlElement* const child = AppendChild(name, "OBJECT");
    if (!child) return false;
    CXmlBaseDataObject nested(child, mode_, depth_ + 1);
    return object.Serialize(nested);
}

bool CXmlBaseDataObject::Remove(const char* name) {
    if (!element_) return false;
    if (!name) return true;
    const auto remove = [&](auto& finder, auto& nodes) {
        const auto found = finder.Find(nodes, name);
        if (found != nodes.end()) finder.Remove(nodes, found);
    };
    if (mode_ == AttributeMode) remove(lookup_->attributes, element_->attributes);
    remove(lookup_->children, element_->children);
    return true;
}

void CXmlBaseDataObject::Clear() {
    if (!element_) return;
    *lookup_ = Lookup(mode_);
    element_->text.reset();
    element_->children.clear();
    if (mode_ == AttributeMode) element_->attributes.clear();
}

CXmlDataObject::CXmlDataObject(const char* rootName, int mode) : CXmlBaseDataObject(nullptr, mode) {
    CXmlElement& root = document_.children.emplace_back();
    root.name = rootName;
    Bind(&root);
}

bool CXmlDataObject::Parse(std::string_view text) {
    Bind(nullptr);
    document_ = {};
    if (ParseXml(text, document_))
        Bind(&document_.children.front());
    else
        document_ = {};
    return GetElement() != nullptr;
}

bool CXmlDataObject::LoadFile(const char* path) {
    std::string text;
    System::ReadFile(path, text);
    return Parse(text);
}

bool CXmlDataObject::LoadFromText(const char* text, size_t length) {
    if (!text) return Parse({});
    return Parse(length == static_cast<size_t>(-1) ? std::string_view(text) : std::string_view(text, length));
}

bool CXmlDataObject::SaveFile(const char* path) const {
    if (!GetElement()) return false;
    System::CFileWriter file(path);
    PrintXml(*GetElement(), false, [&](const char* data, size_t size) { file.Write(data, size); });
    return file.Commit();
}

bool CXmlDataObject::SaveToText(char*& text) const {
    if (!GetElement()) return false;
    // Measured first: a state may be large, and a growing text would hold it several times.
    size_t length = 0;
    PrintXml(*GetElement(), true, [&](const char*, size_t size) { length += size; });
    char* const begin = new (std::nothrow) char[length + 1];
    if (!begin) return false;
    char* end = begin;
    PrintXml(*GetElement(), true, [&](const char* data, size_t size) {
        std::memcpy(end, data, size);
        end += size;
    });
    *end = 0;
    text = begin;
    return true;
}

} // namespace Brisk::Serialization
