#include "skin/parser/TemplateParser.h"

#include "core/serialization/NamedAttributesSerializer.h"
#include "core/serialization/NamedValue.h"

#include <string>

namespace Brisk::AppEngine {
namespace {

std::string GetItemName(const char* prefix, int32_t index) { return prefix + std::to_string(index); }

} // namespace

// Walks a template's elements. It needs no stack of its own but the ends that are due, so templates may nest
// as deep as they like.
class CParsedTemplateRootNodeInstance : public virtual IParsedTemplateInstance {
public:
    CParsedTemplateRootNodeInstance(CTemplateRootNode& root, const Containers::IConstNamedAttributes& use,
                                    IParserElementHandler* handler)
        : root_(root), parameters_(root.parameters_), handler_(handler) {
        Containers::ForEachAttribute(
            use, [this](const char* name, const char* value) { parameters_.SetValue(name, value); });
    }

    bool Resume() override {
        // Both halves of a replay may use the template again.
        struct CInstantiation {
            explicit CInstantiation(int& counted) : count(counted) { ++count; }
            ~CInstantiation() { --count; }
            int& count;
        } const instantiation(root_.instantiationCount_);

        while (true) {
            while (!open_.empty() && open_.back()->end == next_) {
                handler_->EndElement(open_.back()->name.GetString());
                open_.pop_back();
            }
            if (next_ == root_.nodes_.size()) return true;
            const CTemplateNode& node = root_.nodes_[next_];
            if (node.isInnerContent) {
                next_ = node.end;
                return false;
            }
            ++next_;
            open_.push_back(&node);
            Containers::CNamedAttributes attributes(node.attributes);
            Containers::ReplaceAttributeReferencesInAll(parameters_, attributes, '$');
            handler_->SetPlace(node.file.GetString(), node.line);
            handler_->StartElement(node.name.GetString(), attributes);
        }
    }

private:
    CTemplateRootNode& root_;
    Containers::CNamedAttributes parameters_;
    IParserElementHandler* handler_;
    size_t next_ = 0;
    std::vector<const CTemplateNode*> open_;
};

CTemplateRootNode::CTemplateRootNode(const char* id, const Containers::IConstNamedAttributes& attributes)
    : id_(id), parameters_(attributes) {
    parameters_.RemoveValue("id");
}

IParsedTemplateInstance* CTemplateRootNode::Instantiate(const Containers::IConstNamedAttributes& parameters,
                                                        IParserElementHandler* handler) {
    auto instance = std::make_unique<CParsedTemplateRootNodeInstance>(*this, parameters, handler);
    return instance->Resume() ? nullptr : instance.release();
}

// The stored form is a tree: each object holds an element with its children. Here is the one of the element
// at an index, or of the whole template at -1.
class CTemplateRootNode::CNodeSerializer : public virtual Serialization::ISerializable {
public:
    static constexpr size_t Root = static_cast<size_t>(-1);
    // More than any parser records.
    static constexpr int MaxDepth = 1000;

    CNodeSerializer(CTemplateRootNode& root, size_t index, int depth)
        : root_(root), index_(index), depth_(depth) {}

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        const bool isRoot = index_ == Root;
        const auto& name = isRoot ? root_.id_ : root_.nodes_[index_].name;
        const auto& attributes = isRoot ? root_.parameters_ : root_.nodes_[index_].attributes;
        bool ok = stream.WriteString("name", name.GetString());
        ok = stream.WriteObject("attributes", Serialization::CNamedAttributesSerializer(&attributes)) && ok;
        int32_t count = 0;
        const size_t end = isRoot ? root_.nodes_.size() : root_.nodes_[index_].end;
        for (size_t child = index_ + 1; child < end; child = root_.nodes_[child].end)
            ok = stream.WriteObject(GetItemName("child", count++).c_str(),
                                    CNodeSerializer(root_, child, depth_ + 1)) &&
                 ok;
        return stream.WriteInt("childrenCount", count) && ok;
    }

    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        const bool isRoot = index_ == Root;
        if (!isRoot) root_.nodes_.emplace_back();
        auto& attributes = isRoot ? root_.parameters_ : root_.nodes_[index_].attributes;
        Serialization::CNamedAttributesDeSerializer reader(&attributes);
        int32_t count = 0;
        bool ok = Serialization::ReadValue(stream, "name", isRoot ? root_.id_ : root_.nodes_[index_].name) &&
                  stream.ReadObject("attributes", reader) && stream.ReadInt("childrenCount", count) &&
                  depth_ < MaxDepth;
        for (int32_t i = 0; ok && i < count; ++i) {
            CNodeSerializer child(root_, root_.nodes_.size(), depth_ + 1);
            ok = stream.ReadObject(GetItemName("child", i).c_str(), child);
        }
        if (!isRoot) root_.nodes_[index_].end = root_.nodes_.size();
        return ok;
    }

private:
    CTemplateRootNode& root_;
    size_t index_;
    int depth_;
};

bool CTemplateRootNode::Serialize(Serialization::IWriteDataStream& stream) const {
    return CNodeSerializer(const_cast<CTemplateRootNode&>(*this), CNodeSerializer::Root, 0).Serialize(stream);
}

bool CTemplateRootNode::DeSerialize(const Serialization::IReadDataStream& stream) {
    nodes_.clear();
    return CNodeSerializer(*this, CNodeSerializer::Root, 0).DeSerialize(stream);
}

IParsedTemplate* CTemplateParser::CTemplatesMap::Find(const char* id) {
    const auto found = byId.Find(id);
    return found == byId.end() ? nullptr : found->second.get();
}

IParsedTemplate* CTemplateParser::CTemplatesMap::Detach(const char* id) {
    const auto found = byId.Find(id);
    if (found == byId.end()) return nullptr;
    IParsedTemplate* const detached = found->second.release();
    byId.erase(found);
    return detached;
}

bool CTemplateParser::CTemplatesMap::Serialize(Serialization::IWriteDataStream& stream) const {
    bool ok = stream.WriteInt("itemsCount", static_cast<int32_t>(byId.size()));
    int32_t index = 0;
    for (const auto& [id, root] : byId) {
        const Serialization::TSerializableNamedPointer<CTemplateRootNode> item(id.GetString(), root.get());
        ok = stream.WriteObject(GetItemName("item", index++).c_str(), item) && ok;
    }
    return ok;
}

bool CTemplateParser::CTemplatesMap::DeSerialize(const Serialization::IReadDataStream& stream) {
    int32_t count = 0;
    if (!stream.ReadInt("itemsCount", count)) return false;
    for (int32_t i = 0; i < count; ++i) {
        auto root = std::make_unique<CTemplateRootNode>();
        Serialization::TSerializableNamedPointer<CTemplateRootNode> item(nullptr, root.get());
        if (!stream.ReadObject(GetItemName("item", i).c_str(), item)) return false;
        byId.emplace(item.name.GetString(), std::move(root));
    }
    return true;
}

bool CTemplateParser::BeginTemplate(const Containers::IConstNamedAttributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (id && CreateTemplate(id, attributes)) return true;
    if (log_) {
        const std::string message = id ? "'" + std::string(id) + "': template already defined."
                                       : "id attribute missing in template definition.";
        log_->AddMessage(0, message.c_str());
    }
    return !log_;
}

bool CTemplateParser::CreateTemplate(const char* id, const Containers::IConstNamedAttributes& attributes) {
    auto& root = templates_.byId[id];
    if (root) return false;
    root = std::make_unique<CTemplateRootNode>(id, attributes);
    recorded_ = root.get();
    return true;
}

bool CTemplateParser::EndTemplate() {
    for (const size_t node : openNodes_)
        recorded_->nodes_[node].end = recorded_->nodes_.size();
    recorded_ = nullptr;
    openNodes_.clear();
    innerContentSeen_ = false;
    directiveNesting_ = 0;
    return true;
}

void CTemplateParser::RecordStartElement(const char* name,
                                         const Containers::IConstNamedAttributes& attributes,
                                         const char* file, int line) {
    if (directive_ == name) ++directiveNesting_;
    if (!recorded_) return;
    const bool isMarker = !innerContent_.IsEmpty() && innerContent_ == name && directiveNesting_ == 0;
    if (isMarker && innerContentSeen_ && log_) {
        const std::string message = std::string(name) + ": cannot be used multiple times within a TEMPLATE";
        log_->AddMessage(1, message.c_str());
    }
    auto& nodes = recorded_->nodes_;
    openNodes_.push_back(nodes.size());
    nodes.push_back({name, attributes, isMarker && (!innerContentSeen_ || !log_), 0, file, line});
    innerContentSeen_ = innerContentSeen_ || isMarker;
}

bool CTemplateParser::RecordEndElement(const char* name) {
    if (directive_ == name) --directiveNesting_;
    if (openNodes_.empty()) return true;
    recorded_->nodes_[openNodes_.back()].end = recorded_->nodes_.size();
    openNodes_.pop_back();
    return true;
}

void CTemplateParser::Reset() {
    EndTemplate();
    templates_.byId.clear();
}

} // namespace Brisk::AppEngine
