#pragma once

#include "core/Command.h"
#include "core/system/SkinFolders.h"
#include "skin/parser/CheckedAttributes.h"
#include "skin/parser/DefineParser.h"
#include "skin/parser/SkinMessageLog.h"
#include "skin/parser/TemplateParser.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Brisk::AppEngine {

// Reads skin files ("SKIN") and model files ("MODEL"): carries out the directives INCLUDE, INCLUDE_ONCE,
// DEFINE, UNDEFINE, TEMPLATE, VARIABLE, LOCAL_VARIABLE and REPEAT, and hands all other elements to the
// handlers registered for their names.
//
// Before each pass over a file: ResetElementHandlers, SetRootElementName, the handlers, SetVariable, Parse.
//
// Skins come from anywhere. Whatever a file holds, a parse ends: what nests too deeply or grows without end
// stops it with an error. One thread at a time; several parsers may run at once.
//
// SkinParser.cpp has the way of an element, SkinParserDirectives.cpp the directives, SkinParserReader.cpp
// the reading of files, and SkinParserFiles.cpp the search for those that attributes name.
class CSkinParser : public virtual IParserElementHandler {
public:
    using BeginHandler = Core::TIArgReturnCommand<bool, const Containers::IConstNamedAttributes&>;
    using EndHandler = Core::TIReturnCommand<bool>;

    // The log, which may be null, stays with the caller. A CSkinMessageLog is told the place of each element.
    explicit CSkinParser(Core::IMessageLog* log);
    CSkinParser(const CSkinParser&) = delete;
    CSkinParser& operator=(const CSkinParser&) = delete;
    ~CSkinParser() override;

    // The parser takes over the command and destroys an earlier one of that name; false for a null name. An
    // end handler runs for each element that was dispatched, also after its begin handler returned false. A
    // handler that returns false makes the parse fail; the rest of the file is read all the same.
    bool RegisterElementBeginHandler(const char* name, BeginHandler* command);
    bool RegisterElementEndHandler(const char* name, EndHandler* command);
    // Leaves the directives only.
    void ResetElementHandlers();

    // The name of the first element of a file; the empty text allows any.
    void SetRootElementName(const char* name) { rootElement_ = name; }
    // Whether unknown elements and values that nobody understands are warnings. Only those who handle all
    // elements of a skin can tell; others skip them.
    void SetWarnOfSlips(bool warn) { warnsOfSlips_ = warn; }
    // Puts a value in place of $name$ in the attributes. Variables last until the end of the next Parse.
    void SetVariable(const char* name, const char* value) { variables_.SetValue(name, value); }

    // True when everything succeeded.
    bool Parse(const char* path);

    // The element read last from a file, for messages. Replayed elements do not count.
    const char* GetCurrentElementName() const { return currentElement_.GetString(); }
    // Where the element that starts is written, with the attribute that an id is from (CCheckedAttributes'
    // FindName). Only with a log that wants to know.
    CSkinPlace GetPlace(const char* id) const;
    // The folder of the file given to Parse, with a separator at its end; empty outside a parse.
    const char* GetRootFolder() const { return folders_.GetFolder().c_str(); }
    // Root folder and current file. Another parser that takes this state finds the same files.
    Serialization::ISerializable& GetPublicState() { return publicState_; }

    // From the begin handler of an element: keeps what is inside of it instead of handling it. The owner,
    // which is not touched, comes back with the content. Ignored while a recording runs.
    void BeginContentRecording(void* owner);
    // From the end handler of that element. The caller owns the content; null when no recording runs.
    IParsedTemplate* EndContentRecording(void** owner);

    // Asks the system once for each path until the cache is cleared.
    bool FileExists(const char* path);
    void ClearFileCache() { fileCache_.clear(); }

    // Attributes that name files. Relative paths start at the root folder, whichever file the element is in.
    // The results are new texts that the caller frees with delete[], null when nothing was found, empty
    // for a file that the skin may not read.

    // The attribute `name` + `suffix`; without it, `fallback` put before the extension of the attribute
    // `name`.
    char* GetFileAttribute(const Containers::IConstNamedAttributes& attributes, const char* name,
                           const char* suffix, const char* fallback) const;
    // The attribute named by all parts together. Without it the existing file that fits best: ever fewer
    // parts name the attribute and the others stand before the extension, then the last part is dropped, and
    // so on.
    char* FindFileAttribute(const Containers::IConstNamedAttributes& attributes,
                            const std::vector<const char*>& parts);
    // The same with parts of a suffix behind, whose last one is never dropped.
    char* FindFileAttribute(const Containers::IConstNamedAttributes& attributes,
                            const std::vector<const char*>& baseParts,
                            const std::vector<const char*>& suffixParts);

    void SetPlace(const char* file, int line) override;
    bool StartElement(const char* name, const Containers::IConstNamedAttributes& attributes) override;
    bool EndElement(const char* name) override;

private:
    class CFileReader;

    static constexpr const char* NoAccess = ": skins may not read this file";
    static constexpr const char* NoLetters =
        ": Windows can't open a file of this name; rename it in plain letters";

    class CPublicState : public virtual Serialization::ISerializable {
    public:
        explicit CPublicState(CSkinParser& parser) : parser_(parser) {}
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    private:
        CSkinParser& parser_;
    };

    // What is done with the elements inside a directive.
    enum class EMode { Dispatch, Define, Undefine, RecordTemplate, RecordRepeat };

    // What the start of an element did, so that its end undoes just that.
    struct COpenElement {
        enum class EKind { Ignored, Recorded, ContentRecorded, TemplateUse, Dispatched };

        Core::CCharString name;
        EKind kind = EKind::Ignored;
        CTemplateParser* recorder = nullptr;
        std::unique_ptr<IParsedTemplateInstance> instance;
    };

    struct CLocalVariable {
        int depth;
        Core::CCharString name;
    };

    struct CRepeat {
        int count = 0;
        int start = 0;
        Core::CCharString indexList;
        Core::CCharString indexName;
    };

    void ResetParse();
    void SetPredefinedVariables();
    bool Include(const char* path);
    bool ParseFile(const char* path);
    bool ReadFile(const char* path);
    void SetCurrentFile(const char* path);
    int GetCurrentLine() const;

    bool Dispatch(const char* name, CCheckedAttributes& attributes);
    bool Start(COpenElement& element, CCheckedAttributes& attributes);
    bool Handle(const char* name, const CCheckedAttributes& attributes);
    void WarnOfSlips(const char* element, const CCheckedAttributes& attributes);
    bool StartInDirective(COpenElement& element, Containers::CNamedAttributes& attributes);
    bool Record(COpenElement& element, CTemplateParser& recorder,
                const Containers::IConstNamedAttributes& attributes);
    bool CheckRoot(const char* name);
    bool ExpandDefinitions(COpenElement& element, Containers::CNamedAttributes& attributes);
    bool UseTemplate(COpenElement& element, IParsedTemplate& used,
                     const Containers::IConstNamedAttributes& attributes);
    bool RunReplay(const std::string& name, const std::function<void()>& replay);
    void EndLocalVariables();

    void Log(uint32_t type, const std::string& message) const;
    bool Fail(const std::string& message);
    bool Stop(const std::string& message);
    bool Spend(const char* name, size_t characters);
    bool SpendOnElement(const char* name, const Containers::IConstNamedAttributes& attributes);

    bool OnIncludeBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnIncludeOnceBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnDefineBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnDefineEnd();
    bool OnUndefineBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnTemplateBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnTemplateEnd();
    bool OnVariableBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnLocalVariableBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnRepeatBegin(const Containers::IConstNamedAttributes& attributes);
    bool OnRepeatEnd();
    bool ReadIntAttribute(const Containers::IConstNamedAttributes& attributes, const char* name, int& value);

    // As the function of Containers, from the root folder.
    char* GetPathAttribute(const Containers::IConstNamedAttributes& attributes, const char* name) const {
        return Containers::GetPathAttribute(attributes, name, GetRootFolder());
    }
    char* FindExistingFile(const Containers::IConstNamedAttributes& attributes,
                           const std::vector<const char*>& parts);

    Core::IMessageLog* log_;
    // The same, if it wants to know places.
    CSkinMessageLog* placedLog_;
    bool warnsOfSlips_ = false;
    Containers::TStringMap<bool> fileCache_;
    Containers::TStringMap<std::unique_ptr<BeginHandler>> beginHandlers_;
    Containers::TStringMap<std::unique_ptr<EndHandler>> endHandlers_;
    CPublicState publicState_{*this};
    Core::CCharString currentElement_;
    Core::CCharString rootElement_;
    // The root folder, and what else the skin may read.
    System::CSkinFolders folders_;
    Core::CCharString currentFile_;
    // Relative to the root folder.
    Core::CCharString currentFileName_;
    // Where the element that starts is written.
    CSkinPlace place_;
    // Of the element whose handler is running.
    const CCheckedAttributes* handled_ = nullptr;
    Containers::CNamedAttributes variables_;

    // All that follows belongs to one parse.
    CDefineParser definitions_;
    CTemplateParser templates_;
    CTemplateParser repeats_;
    std::unique_ptr<CTemplateParser> content_;
    void* contentOwner_ = nullptr;
    CRepeat repeat_;
    EMode mode_ = EMode::Dispatch;
    std::vector<COpenElement> openElements_;
    std::vector<CLocalVariable> localVariables_;
    std::set<Core::CCharString> includedOnce_;
    // The reader of the innermost file.
    const CFileReader* reader_ = nullptr;
    // Dispatched elements and replays around the current element, which local variables live by.
    int depth_ = 0;
    // Files and replays being worked on inside each other; they take space on the stack.
    int includeDepth_ = 0;
    int replayDepth_ = 0;
    size_t work_ = 0;
    bool isRootSeen_ = false;
    bool isSuccessful_ = true;
    // Set when the parse went beyond a limit: all that follows is ignored.
    bool isStopped_ = false;
};

} // namespace Brisk::AppEngine
