/*
 * Keeps named values in a tree of XML elements, in one of three layouts. A read looks its name up
 * among the attributes or children of the bound element and converts the text it finds. A write
 * removes the old value of that name, puts a new node behind the others and tells the lookup, so
 * lists and lookup must change together. A nested object gets its own data object, bound to a
 * child element. The document class parses a text, binds to its root, and prints through sinks
 * that measure, fill memory or write a file.
 */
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
#include <vector>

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
    // None for a node without a name.
    using GetName = std::optional<std::string_view> (*)(const typename Nodes::value_type&);
    explicit TNodeFinder(GetName getName) : getName_(getName) {}

    // The end of the nodes when there is none.
    Node Find(Nodes& nodes, std::string_view name) {
        // The index is built at the first search in a list of 32 or more nodes, and stays in use
        // even if removals make the list shorter.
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
            // The name is a view into the node, as is the key in the index. So the key goes first,
            // and the node is erased only after the search for its successor has used the name.
            // With nodes a, b, a, removing the first makes the index lead to the third.
            const std::string_view name = *getName_(*node);
            index_.erase(name);
            const Node next = unique_ ? nodes.end() : FindFrom(std::next(node), nodes.end(), name);
            if (next != nodes.end()) Add(next);
        }
        nodes.erase(node);
    }

private:
    static constexpr size_t Many = 32;

    Node FindFrom(Node node, Node end, std::string_view name) const {
        const auto isNamed = [&](const auto& candidate) { return getName_(candidate) == name; };
        return std::find_if(node, end, isNamed);
    }

    void BuildIndex(Nodes& nodes) {
        indexed_ = true;
        for (Node node = nodes.begin(); node != nodes.end(); ++node)
            Add(node);
    }

    void Add(Node node) {
        const std::optional<std::string_view> name = getName_(*node);
        // An existing key is left alone, so the first node of a name keeps its place. The
        // insertion stands before unique_ because the other order would skip it once a duplicate
        // was seen.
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

std::optional<std::string_view> GetAttributeName(const CXmlAttribute& attribute) { return attribute.name; }
std::optional<std::string_view> GetElementName(const CXmlElement& element) { return element.name; }
std::optional<std::string_view> GetNameAttribute(const CXmlElement& element) {
    for (const CXmlAttribute& attribute : element.attributes)
        if (attribute.name == "name") return attribute.value.GetText();
    return std::nullopt;
}

// Reads a text in place.
class CTextBuffer : public std::streambuf {
public:
    explicit CTextBuffer(std::string_view text) {
        char* const begin = const_cast<char*>(text.data());
        setg(begin, begin, begin + text.size());
    }
};

// Writes into a text that is long enough, or without one only measures.
class CTextSink : public IXmlSink {
public:
    explicit CTextSink(char* text) : text_(text) {}
    size_t GetLength() const { return length_; }

    void Write(const char* text, size_t length) override {
        if (text_) std::memcpy(text_ + length_, text, length);
        length_ += length;
    }
    void WriteBase64(const CXmlValue::CBytes& bytes) override {
        if (text_) Base64EncodeInto(text_ + length_, bytes.data.get(), bytes.size);
        length_ += static_cast<size_t>(Base64EncodedSize(bytes.size));
    }

private:
    char* text_;
    size_t length_ = 0;
};

class CFileSink : public IXmlSink {
public:
    explicit CFileSink(System::CFileWriter& file) : file_(file) {}

    void Write(const char* text, size_t length) override { file_.Write(text, length); }
    void WriteBase64(const CXmlValue::CBytes& bytes) override {
        // A multiple of three bytes, so that only the last piece can need padding and the pieces
        // join into one Base64 text. 49152 bytes make 65536 characters; a block of 100000 bytes
        // goes out as 49152, 49152 and 1696 bytes.
        constexpr uint64_t PieceSize = 3 << 14;
        std::vector<char> text(Base64EncodedSize(PieceSize));
        for (uint64_t done = 0; done < bytes.size; done += PieceSize) {
            const uint64_t size = std::min(PieceSize, bytes.size - done);
            Base64EncodeInto(text.data(), static_cast<const char*>(bytes.data.get()) + done, size);
            file_.Write(text.data(), static_cast<size_t>(Base64EncodedSize(size)));
        }
    }

private:
    System::CFileWriter& file_;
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
    // The lookup holds iterators and name views into the old element, so it is replaced along with
    // the pointer.
    element_ = element;
    *lookup_ = Lookup(mode_);
}

CXmlElement* CXmlBaseDataObject::FindChild(const char* name) const {
    if (!element_ || !name) return nullptr;
    const auto found = lookup_->children.Find(element_->children, name);
    return found == element_->children.end() ? nullptr : &*found;
}

std::optional<std::string_view> CXmlBaseDataObject::FindText(const char* name) const {
    if (!element_ || !name) return std::nullopt;
    if (mode_ == AttributeMode) {
        const auto found = lookup_->attributes.Find(element_->attributes, name);
        if (found == element_->attributes.end()) return std::nullopt;
        return found->value.GetText();
    }
    const CXmlElement* const child = FindChild(name);
    if (!child || !child->text) return std::nullopt;
    return *child->text;
}

template <class T>
bool CXmlBaseDataObject::ReadNumber(const char* name, T& value) const {
    const std::optional<std::string_view> text = FindText(name);
    if (!text) return false;
    CTextBuffer buffer(*text);
    std::istream in(&buffer);
    in.imbue(std::locale::classic());
    // A failed read writes a zero.
    T read{};
    // Leading blanks are skipped and what follows the number is ignored: "12px" reads as the
    // integer 12. A number too large for T fails, like "3000000000" for int32_t, and so does a
    // bool other than 0 or 1.
    if (in >> read) value = read;
    return true;
}

bool CXmlBaseDataObject::ReadBool(const char* name, bool& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadInt(const char* name, int32_t& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadInt64(const char* name, int64_t& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadFloat(const char* name, float& value) const { return ReadNumber(name, value); }
bool CXmlBaseDataObject::ReadDouble(const char* name, double& value) const { return ReadNumber(name, value); }

// A child without a text passes HasValue and reads as an empty string. The caller owns the new
// array and frees it with delete[]; the variable is set only on success.
bool CXmlBaseDataObject::ReadString(const char* name, char*& text) const {
    if (!HasValue(name)) return false;
    const std::string_view found = FindText(name).value_or("");
    char* const copy = new (std::nothrow) char[found.size() + 1];
    if (!copy) return false;
    copy[found.copy(copy, found.size())] = 0;
    text = copy;
    return true;
}

template <class Size>
bool CXmlBaseDataObject::ReadNewData(const char* name, char*& data, Size& size) const {
    if (!HasValue(name)) return false;
    const std::string_view text = FindText(name).value_or(std::string_view());
    data = Base64Decode(text.data(), text.size(), size);
    return true;
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint32_t& size) const {
    return ReadNewData(name, data, size);
}

bool CXmlBaseDataObject::ReadData(const char* name, char*& data, uint64_t& size) const {
    return ReadNewData(name, data, size);
}

bool CXmlBaseDataObject::ReadData(const char* name, void* buffer, uint64_t& size) const {
    if (!HasValue(name)) return false;
    const std::optional<std::string_view> text = FindText(name);
    if (!text) return true;
    // On entry size is the capacity of the buffer, from here on the size of the data. With a
    // capacity of 10 and a decoded size of 16, size becomes 16 and the call fails before anything
    // is written. A null buffer just asks for the size.
    const uint64_t capacity = std::exchange(size, Base64DecodedSize(text->data(), text->size()));
    if (!buffer) return true;
    if (size > capacity) return false;
    size = Base64DecodeInto(buffer, text->data(), text->size());
    return true;
}

bool CXmlBaseDataObject::ReadObject(const char* name, IDeSerialize& object) const {
    CXmlElement* const child = FindChild(name);
    return child && object.DeSerialize(CXmlBaseDataObject(child, mode_, depth_ + 1));
}

bool CXmlBaseDataObject::HasValue(const char* name) const {
    // In mode 0 nested objects are still child elements, so a name may be present in either list.
    return (mode_ == AttributeMode && FindText(name)) || FindChild(name);
}

bool CXmlBaseDataObject::CanWrite(const char* name) const {
    // In mode 2 the name is the value of an attribute, which need not be an XML name; in the
    // others it becomes the name of an attribute or element itself.
    return element_ && name && (mode_ == KindMode || IsXmlName(name));
}

CXmlElement* CXmlBaseDataObject::AppendChild(const char* name, const char* kind) {
    // Both tests come before Remove, so a refused write leaves the old value in place. The bound
    // element is at level depth_ and the new child one below: from 1099 it gets level 1100, the
    // last that the parser takes.
    if (!CanWrite(name) || depth_ >= MaxXmlDepth) return nullptr;
    Remove(name);
    CXmlElement& child = element_->children.emplace_back();
    child.name = mode_ == KindMode ? kind : name;
    if (mode_ == KindMode) child.attributes.push_back({"name", std::string(name)});
    // The finder reads the key from the node, so this must wait until the node is filled in. In
    // mode 2 a node without its name attribute would not enter the index at all.
    lookup_->children.Append(std::prev(element_->children.end()));
    return &child;
}

bool CXmlBaseDataObject::WriteText(const char* name, const char* kind, const char* text) {
    if (mode_ != AttributeMode) {
        CXmlElement* const child = AppendChild(name, kind);
        if (child) child->text = text;
        return child != nullptr;
    }
    return WriteAttribute(name, std::string(text));
}

bool CXmlBaseDataObject::WriteAttribute(const char* name, CXmlValue value) {
    if (!CanWrite(name)) return false;
    Remove(name);
    element_->attributes.push_back({name, std::move(value)});
    lookup_->attributes.Append(std::prev(element_->attributes.end()));
    return true;
}

template <class T>
bool CXmlBaseDataObject::WriteNumber(const char* name, const char* kind, T value) {
    std::ostringstream text;
    text.imbue(std::locale::classic());
    // digits10 is 6 for float and 15 for double, which gives 11 and 20 digits; 9 and 17 are enough
    // to read the same value back. 0.1f becomes 0.10000000149. Integers ignore the precision.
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

bool CXmlBaseDataObject::WriteSharedData(const char* name, std::shared_ptr<const void> data, uint64_t size) {
    // Child elements hold their text as a string, so there the bytes are encoded at once. An
    // attribute shares the bytes until it is printed or read, so they must not change after this
    // call.
    if (mode_ != AttributeMode) return WriteData(name, data.get(), size);
    return WriteAttribute(name, CXmlValue::CBytes{std::move(data), size});
}

bool CXmlBaseDataObject::WriteObject(const char* name, const ISerialize& object) {
    CXmlElement* const child = AppendChild(name, "OBJECT");
    if (!child) return false;
    // The nested object has its own lookup over the child's lists. The parent's lookup stays
    // right, for it depends only on the child's name or name attribute, which nested writes leave
    // alone.
    CXmlBaseDataObject nested(child, mode_, depth_ + 1);
    return object.Serialize(nested);
}

bool CXmlBaseDataObject::Remove(const char* name) {
    if (!element_) return false;
    if (!name) return true;
    const auto remove = [&](auto& finder, auto& nodes) {
        // One node per list goes. A loaded document may repeat a child name, and the next child of
        // that name is then found.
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
    // In the other modes the attributes stay. In mode 2 one of them is the element's own name, by
    // which the parent finds it, and a key of the parent's index may point into it.
    if (mode_ == AttributeMode) element_->attributes.clear();
}

CXmlDataObject::CXmlDataObject(const char* rootName, int mode) : CXmlBaseDataObject(nullptr, mode) {
    CXmlElement& root = document_.children.emplace_back();
    root.name = rootName;
    Bind(&root);
}

bool CXmlDataObject::LoadInPlace(std::string_view text) {
    // The old document is unbound before its elements are destroyed. A new one is bound only after
    // the parser succeeded, which guarantees at least one top element for front().
    Bind(nullptr);
    document_ = {};
    if (ParseXml(text, document_))
        Bind(&document_.children.front());
    else
        document_ = {};
    return GetElement() != nullptr;
}

bool CXmlDataObject::Parse(std::string text) {
    // Attributes of the old document may still view the old text, which is replaced here. Nothing
    // may read them until LoadInPlace has dropped them.
    text_ = std::move(text);
    return LoadInPlace(text_);
}

bool CXmlDataObject::LoadFile(const char* path) {
    std::string text;
    System::ReadFile(path, text);
    return Parse(std::move(text));
}

bool CXmlDataObject::LoadFromText(const char* text, size_t length) {
    // A null text is loaded as an empty one, which fails and drops the old document like any bad
    // text.
    if (!text) return Parse({});
    return Parse(length == static_cast<size_t>(-1) ? std::string(text) : std::string(text, length));
}

bool CXmlDataObject::SaveFile(const char* path) const {
    if (!GetElement()) return false;
    System::CFileWriter file(path);
    CFileSink sink(file);
    PrintXml(*GetElement(), false, sink);
    return file.Commit();
}

// Texts are measured first: a state may be large, and a growing text would hold it several times.
size_t CXmlDataObject::GetTextLength() const {
    CTextSink sink(nullptr);
    PrintXml(*GetElement(), true, sink);
    return sink.GetLength();
}

void CXmlDataObject::PrintText(char* text) const {
    CTextSink sink(text);
    // Must print with the same compact flag as GetTextLength, for the buffer was made for that
    // length; an indented print could run past its end.
    PrintXml(*GetElement(), true, sink);
    text[sink.GetLength()] = 0;
}

bool CXmlDataObject::SaveToText(char*& text) const {
    if (!GetElement()) return false;
    char* const begin = new (std::nothrow) char[GetTextLength() + 1];
    if (!begin) return false;
    PrintText(begin);
    text = begin;
    return true;
}

bool CXmlDataObject::SaveToText(Core::CCharString& text) const {
    // Counts the closing NUL, so a bound document gives at least 1 and 0 is left to mean no
    // element. The string takes its size as int32_t, hence the upper limit.
    const size_t size = GetElement() ? GetTextLength() + 1 : 0;
    if (size == 0 || size > static_cast<size_t>(std::numeric_limits<int32_t>::max())) return false;
    // Nothing of the old text is worth a copy.
    if (static_cast<size_t>(text.GetCapacity()) < size) text.Clear();
    text.SetSize(static_cast<int32_t>(size), true);
    PrintText(text.GetBuffer());
    return true;
}

} // namespace Brisk::Serialization
