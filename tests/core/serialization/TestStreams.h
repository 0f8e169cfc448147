#pragma once

#include "core/serialization/MemDataObject.h"
#include "core/serialization/XmlDataObject.h"

#include <memory>
#include <stdexcept>
#include <string>

namespace Brisk::Serialization {

// A stream in memory that may hold only what changed.
class CTestStream : public CMemDataObject {
public:
    explicit CTestStream(bool incremental = false) : incremental_(incremental) {}
    bool IsIncremental() const override { return incremental_; }

private:
    bool incremental_;
};

// These throw when there is nothing to show.
inline std::string ToText(const CXmlDataObject& xml) {
    char* text = nullptr;
    if (!xml.SaveToText(text)) throw std::runtime_error("a document without a text");
    return std::unique_ptr<char[]>(text).get();
}
inline std::string ToText(const ISerialize& object) {
    CXmlDataObject xml("R", 0);
    if (!object.Serialize(xml)) throw std::runtime_error("an object that is not stored");
    return ToText(xml);
}

} // namespace Brisk::Serialization
