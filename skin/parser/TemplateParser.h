#pragma once

#include "core/MessageLog.h"
#include "skin/parser/ParsedTemplate.h"

#include <deque>
#include <memory>
#include <vector>

namespace Brisk::AppEngine {

// A recorded element, with its attributes as they were written.
struct CTemplateNode {
    Core::CCharString name;
    Containers::CNamedAttributes attributes;
    // Marks the place for the content of the element that uses the template.
    bool isInnerContent = false;
    // The index behind the last element inside this one.
    size_t end = 0;
    // Where it is written; not stored.
    Core::CCharString file;
    int line = 0;
};

// A template: the recorded elements in document order.
class CTemplateRootNode : public virtual IParsedTemplate, public virtual Serialization::ISerializable {
public:
    CTemplateRootNode() = default;
    // The attributes but for the id are what parameters stand for when a use does not give them.
    CTemplateRootNode(const char* id, const Containers::IConstNamedAttributes& attributes);

    IParsedTemplateInstance* Instantiate(const Containers::IConstNamedAttributes& parameters,
                                         IParserElementHandler* handler) override;
    int GetInstantiationCount() const override { return instantiationCount_; }

    // Inner content comes back as an ordinary element.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    friend class CTemplateParser;
    friend class CParsedTemplateRootNodeInstance;
    class CNodeSerializer;

    Core::CCharString id_;
    Containers::CNamedAttributes parameters_;
    std::deque<CTemplateNode> nodes_;
    int instantiationCount_ = 0;
};

// Records elements as templates.
class CTemplateParser {
public:
    // The directive is the element whose content is recorded; inside another one of its kind the marker for
    // inner content belongs to that one. All three may be null.
    CTemplateParser(const char* directive, const char* innerContent, Core::IMessageLog* log)
        : log_(log), directive_(directive), innerContent_(innerContent) {}

    // Begins the template that the attribute "id" names. After false nothing is recorded until the next one.
    bool BeginTemplate(const Containers::IConstNamedAttributes& attributes);
    bool CreateTemplate(const char* id, const Containers::IConstNamedAttributes& attributes);
    bool EndTemplate();
    void RecordStartElement(const char* name, const Containers::IConstNamedAttributes& attributes,
                            const char* file = "", int line = 0);
    bool RecordEndElement(const char* name);

    // Destroys the templates, too.
    void Reset();
    IParsedTemplatesMap& GetTemplatesMap() { return templates_; }

private:
    class CTemplatesMap : public virtual IParsedTemplatesMap {
    public:
        IParsedTemplate* Find(const char* id) override;
        IParsedTemplate* Detach(const char* id) override;
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

        Containers::TStringMap<std::unique_ptr<CTemplateRootNode>> byId;
    };

    CTemplatesMap templates_;
    Core::IMessageLog* log_;
    Core::CCharString directive_;
    Core::CCharString innerContent_;
    // The template being recorded, and the indices of its open elements.
    CTemplateRootNode* recorded_ = nullptr;
    std::vector<size_t> openNodes_;
    bool innerContentSeen_ = false;
    int directiveNesting_ = 0;
};

} // namespace Brisk::AppEngine
