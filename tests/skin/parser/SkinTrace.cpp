/*
 * Parses skin text with a real parser whose handlers append the elements they get to one string,
 * so that parses can be compared as text. The begin and end handlers work on the trace, the open
 * count and the parser of their common owner. RECORD starts a recording when it begins; when it
 * ends, the content is replayed into the same parser. CheckSkin reads any text first and a fixed
 * skin after it with the same parser, so that state left behind by the first shows in the second.
 */
#include "tests/skin/parser/SkinTrace.h"

#include "skin/parser/SkinLoad.h"
#include "tests/skin/parser/XmlLibrary.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <memory>
#include <optional>

namespace Brisk::AppEngine {

class CSkinTrace::CBegin : public CSkinParser::BeginHandler {
public:
    CBegin(CSkinTrace& owner, const char* name) : owner_(owner), name_(name) {}

    bool Execute(const Containers::IConstNamedAttributes& attributes) override {
        // Sorted by name, so that the trace does not depend on the order in which the parser
        // delivers attributes.
        std::map<std::string, std::string> sorted;
        Containers::ForEachAttribute(attributes,
                                     [&](const char* name, const char* value) { sorted[name] = value; });
        owner_.trace += "<" + name_;
        for (const auto& [name, value] : sorted)
            owner_.trace += " " + name + "=" + value;
        owner_.trace += ">";
        ++owner_.open;
        // The owner's address marks the recording; the end handler expects to get the same address
        // back.
        if (name_ == "RECORD") owner_.parser.BeginContentRecording(&owner_);
        return name_ != "FAIL";
    }

private:
    CSkinTrace& owner_;
    std::string name_;
};

class CSkinTrace::CEnd : public CSkinParser::EndHandler {
public:
    CEnd(CSkinTrace& owner, const char* name) : owner_(owner), name_(name) {}

    bool Execute() override {
        if (name_ == "RECORD") {
            void* recorder = nullptr;
            // The recorded content belongs to the caller from here on, as does each instance that
            // Instantiate returns below.
            const std::unique_ptr<IParsedTemplate> content(owner_.parser.EndContentRecording(&recorder));
            if (recorder != &owner_) owner_.trace += "(not mine)";
            for (const char* item : {"0", "1"}) {
                Containers::CNamedAttributes parameters;
                parameters.SetValue("item", item);
                if (content) delete content->Instantiate(parameters, &owner_.parser);
            }
        }
        // Written after the replay, so the copies stand inside RECORD in the trace.
        owner_.trace += "</" + name_ + ">";
        --owner_.open;
        return true;
    }

private:
    CSkinTrace& owner_;
    std::string name_;
};

// The handlers keep a reference to this object, so it must stay where it was constructed.
CSkinTrace::CSkinTrace() {
    for (const char* name : {"SKIN", "ROW", "TEXT", "FAIL", "RECORD"}) {
        parser.RegisterElementBeginHandler(name, new CBegin(*this, name));
        parser.RegisterElementEndHandler(name, new CEnd(*this, name));
    }
    parser.SetRootElementName("SKIN");
}

bool CSkinTrace::Parse(const std::string& path) {
    log.Clear();
    trace.clear();
    open = 0;
    return parser.Parse(path.c_str());
}

std::string CSkinTrace::GetMessages(uint32_t type) const {
    std::string text;
    for (const auto& entry : log.GetEntries())
        if (entry.type == type) text.append(entry.message.GetString()).append("\n");
    return text;
}

const char* CheckSkin(const std::string& folder, const std::string& text) {
    KeepXmlLibrary();
    const std::string path = folder + "/skin.xml";
    const std::string good = folder + "/good.xml";
    // The temporary stream closes at the end of the statement, so the file is complete before it
    // is parsed.
    std::ofstream(path, std::ios::binary) << text;
    if (!std::filesystem::exists(good))
        std::ofstream(good) << "<SKIN><ROW a='$item$$x$'/><RECORD><TEXT/></RECORD></SKIN>";

    CSkinTrace skin;
    // A skin that grows must not keep the fuzzer from trying the next.
    auto load = std::make_optional<CSkinLoad>(nullptr, 1 << 18);
    const bool ok = skin.Parse(path);
    if (ok && skin.open != 0) return "a successful parse left elements open";
    // A text that mentions DEFINE anywhere may log errors and still succeed.
    if (ok && skin.log.GetCount(0) > 0 && text.find("DEFINE") == std::string::npos)
        return "a successful parse logged an error";
    // The limit ends here, so it does not apply to the good skin.
    load.reset();
    if (!skin.Parse(good)) return "a good skin fails after this one";
    // $item$ stays as it is in ROW, which is outside RECORD; TEXT comes twice, for the items 0 and
    // 1.
    if (skin.trace != "<SKIN><ROW a=$item$$x$></ROW><RECORD><TEXT></TEXT><TEXT></TEXT></RECORD></SKIN>")
        return "a good skin reads differently after this one";
    return nullptr;
}

} // namespace Brisk::AppEngine
