#include "skin/parser/SkinParser.h"

#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "core/system/SpecialFolders.h"
#include "core/system/SystemInfo.h"
#include "skin/parser/SkinLoad.h"

#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax/Locator.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/XMLUni.hpp>

#include <mutex>

namespace Brisk::AppEngine {
namespace {

// A file that includes itself comes here soon.
constexpr int MaxIncludeDepth = 32;
// What opening a file costs, in the characters of the parse's work.
constexpr size_t IncludeWork = 16 << 10;
// Entities made of entities grow without end.
constexpr XMLSize_t MaxEntities = 1000;

std::string GetText(const XMLCh* text) {
    static_assert(sizeof(XMLCh) == sizeof(char16_t));
    return text ? System::GetNarrowText(reinterpret_cast<const char16_t*>(text)) : std::string();
}

// The XML library, for the time of a parse. It counts its users, but not safely between threads.
class CXmlPlatform {
public:
    CXmlPlatform() {
        const std::lock_guard<std::mutex> lock(mutex_);
        try {
            xercesc::XMLPlatformUtils::Initialize("en_US");
            isReady_ = true;
        } catch (const xercesc::XMLException&) {
            // The caller asks for it.
        }
    }
    CXmlPlatform(const CXmlPlatform&) = delete;
    CXmlPlatform& operator=(const CXmlPlatform&) = delete;
    ~CXmlPlatform() {
        const std::lock_guard<std::mutex> lock(mutex_);
        if (isReady_) xercesc::XMLPlatformUtils::Terminate();
    }
    bool IsReady() const { return isReady_; }

private:
    static inline std::mutex mutex_;
    bool isReady_ = false;
};

} // namespace

// Hands the events of one file to the parser.
class CSkinParser::CFileReader : private xercesc::DefaultHandler {
public:
    explicit CFileReader(CSkinParser& parser) : parser_(parser), outer_(parser.reader_) {
        parser_.reader_ = this;
    }
    CFileReader(const CFileReader&) = delete;
    CFileReader& operator=(const CFileReader&) = delete;
    ~CFileReader() override { parser_.reader_ = outer_; }

    void Read(const std::string& content) {
        xercesc::SecurityManager limits;
        limits.setEntityExpansionLimit(MaxEntities);
        const std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader());
        reader->setFeature(xercesc::XMLUni::fgSAX2CoreValidation, false);
        reader->setFeature(xercesc::XMLUni::fgXercesLoadExternalDTD, false);
        reader->setProperty(xercesc::XMLUni::fgXercesSecurityManager, &limits);
        reader->setContentHandler(this);
        reader->setErrorHandler(this);
        reader->setEntityResolver(this);
        reader->parse(xercesc::MemBufInputSource(reinterpret_cast<const XMLByte*>(content.data()),
                                                 content.size(), "skin"));
    }

    int GetLine() const { return locator_ ? static_cast<int>(locator_->getLineNumber()) : 0; }

private:
    void setDocumentLocator(const xercesc::Locator* locator) override { locator_ = locator; }

    void startElement(const XMLCh*, const XMLCh*, const XMLCh* name,
                      const xercesc::Attributes& attributes) override {
        CCheckedAttributes texts;
        for (XMLSize_t i = 0; i < attributes.getLength(); ++i)
            texts.SetValue(GetText(attributes.getQName(i)).c_str(), GetText(attributes.getValue(i)).c_str());
        parser_.currentElement_ = GetText(name).c_str();
        parser_.SetPlace(parser_.currentFileName_.GetString(), GetLine());
        parser_.Dispatch(parser_.GetCurrentElementName(), texts);
    }

    void endElement(const XMLCh*, const XMLCh*, const XMLCh* name) override {
        parser_.EndElement(GetText(name).c_str());
    }

    // A skin is all that it needs: nothing that a document type refers to is fetched.
    xercesc::InputSource* resolveEntity(const XMLCh*, const XMLCh*) override {
        return new xercesc::MemBufInputSource(nullptr, 0, "entity");
    }

    void warning(const xercesc::SAXParseException& fault) override { parser_.Log(1, Describe("", fault)); }
    void error(const xercesc::SAXParseException& fault) override { parser_.Fail(Describe("line ", fault)); }
    void fatalError(const xercesc::SAXParseException& fault) override {
        parser_.Fail(Describe("Fatal error line ", fault));
    }

    std::string Describe(const char* prefix, const xercesc::SAXParseException& fault) const {
        return prefix + std::to_string(fault.getLineNumber()) + ": " + GetText(fault.getMessage()) + " (" +
               parser_.currentFileName_.GetString() + ")";
    }

    CSkinParser& parser_;
    const CFileReader* outer_;
    const xercesc::Locator* locator_ = nullptr;
};

int CSkinParser::GetCurrentLine() const { return reader_ ? reader_->GetLine() : 0; }

bool CSkinParser::Parse(const char* path) {
    const CXmlPlatform platform;
    const CSkinLoad load(log_);
    ResetParse();
    isSuccessful_ = true;
    SetPredefinedVariables();

    bool result = false;
    if (platform.IsReady()) {
        System::CFilePath root(path);
        root.Normalize();
        const Core::CCharString folder(root.GetFolder(), true);
        folders_ = System::CSkinFolders(folder.GetString());
        result = ParseFile(path) && CSkinLoad::Spend(0);
    } else {
        Log(0, "Unknown internal error");
    }
    ResetParse();
    variables_.Clear();
    return result;
}

void CSkinParser::SetPredefinedVariables() {
    SetVariable("_SYSTEM_TYPE_", System::GetInterfaceFamily());
    SetVariable("_PROCESSOR_ARCHITECTURE_", "x64");
    SetVariable("_PROGRAM_FILES_PATH_", System::GetProgramFilesFolder().c_str());
    SetVariable("_PROGRAM_FILES_PATH_X86_", System::GetProgramFiles32Folder().c_str());
    SetVariable("_PROGRAM_FILES_PATH_X64_", System::GetProgramFiles64Folder().c_str());
}

void CSkinParser::SetCurrentFile(const char* path) {
    System::CFilePath file(path);
    const Core::CCharString folder(file.GetFolder(), true);
    currentFile_ = path;
    file.MakeRelative(GetRootFolder());
    currentFileName_ = file.GetString();
    SetVariable("_FILE_", path);
    SetVariable("_DIR_", folder.GetString());
}

bool CSkinParser::ParseFile(const char* path) {
    if (includeDepth_ == MaxIncludeDepth)
        return Stop(path + std::string(": too many files included inside each other"));
    ++includeDepth_;
    const Core::CCharString outer(currentFile_);
    System::CFilePath file(path);
    file.Normalize();
    SetCurrentFile(file.GetString());
    const bool result = FileExists(path) ? ReadFile(path) : Fail(path + std::string(": file does not exist"));
    SetCurrentFile(outer.GetString());
    --includeDepth_;
    return result;
}

// The reader gives up at a fatal error. Elements that a broken file left open must not swallow the rest of
// what is around it.
bool CSkinParser::Include(const char* path) {
    // Templates can make elements of any XML file.
    if (*path && !folders_.MayRead(path)) return Fail(path + std::string(NoAccess));
    const size_t openElements = openElements_.size();
    const int depth = depth_;
    const int replayDepth = replayDepth_;
    ParseFile(path);
    replayDepth_ = replayDepth;
    while (!isStopped_ && openElements_.size() > openElements)
        EndElement(nullptr);
    depth_ = depth;
    return isSuccessful_;
}

bool CSkinParser::ReadFile(const char* path) {
    // Recorded content may include files long after the parse.
    const CXmlPlatform platform;
    const char* fault = nullptr;
    try {
        std::string content;
        if (!platform.IsReady() || !System::ReadFile(path, content))
            fault = "Internal error";
        else if (Spend(path, IncludeWork + content.size()))
            CFileReader(*this).Read(content);
    } catch (const xercesc::OutOfMemoryException&) {
        fault = "Out of memory";
    } catch (const std::bad_alloc&) {
        fault = "Out of memory";
    } catch (...) {
        fault = "Internal error";
    }
    if (fault) Fail(fault);
    return isSuccessful_;
}

} // namespace Brisk::AppEngine
