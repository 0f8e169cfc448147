/*
 * Takes each element from its start to its end, whether it is read from a file or replayed.
 * Dispatch and Start decide by the current mode what becomes of it: it is recorded, turned into a
 * definition, used to replay a template, or given to the begin handler of its name. The outcome
 * goes on the stack openElements_, where EndElement finds what to undo. Replays feed their
 * elements into this same parser, so these share its variables, depth counters and work budget.
 */
#include "skin/parser/SkinParser.h"

#include "core/serialization/NamedValue.h"
#include "core/system/FilePath.h"
#include "skin/parser/SkinLoad.h"

#include <string>

namespace Brisk::AppEngine {
namespace {

// Far beyond any skin, and far from the end of the stack.
constexpr int MaxReplayDepth = 256;
constexpr size_t MaxElementDepth = 512;
// The work of one parse, in characters: text has its length, an element this much on top.
constexpr size_t MaxWork = 128 << 20;
// Makes elements without attributes count too: 128 << 20 is 134217728 characters, which 262144 of
// them use up.
constexpr size_t ElementWork = 512;

constexpr const char* RecordedContent = "RecordedContent";

} // namespace

CSkinParser::CSkinParser(Core::IMessageLog* log)
    : log_(log),
      placedLog_(dynamic_cast<CSkinMessageLog*>(log)),
      definitions_(log),
      templates_("TEMPLATE", "TEMPLATE_INNER_CONTENT", log),
      repeats_("REPEAT", nullptr, log) {
    ResetElementHandlers();
}

CSkinParser::~CSkinParser() = default;

void CSkinParser::ResetElementHandlers() {
    using Begin = bool (CSkinParser::*)(const Containers::IConstNamedAttributes&);
    using End = bool (CSkinParser::*)();
    // A null end marks a directive with nothing to close; EndElement takes a missing end handler
    // as success. UNDEFINE shares the end of DEFINE, since both only switch the mode back.
    static constexpr struct {
        const char* name;
        Begin begin;
        End end;
    } Directives[] = {
        {"INCLUDE", &CSkinParser::OnIncludeBegin, nullptr},
        {"INCLUDE_ONCE", &CSkinParser::OnIncludeOnceBegin, nullptr},
        {"DEFINE", &CSkinParser::OnDefineBegin, &CSkinParser::OnDefineEnd},
        {"UNDEFINE", &CSkinParser::OnUndefineBegin, &CSkinParser::OnDefineEnd},
        {"TEMPLATE", &CSkinParser::OnTemplateBegin, &CSkinParser::OnTemplateEnd},
        {"VARIABLE", &CSkinParser::OnVariableBegin, nullptr},
        {"LOCAL_VARIABLE", &CSkinParser::OnLocalVariableBegin, nullptr},
        {"REPEAT", &CSkinParser::OnRepeatBegin, &CSkinParser::OnRepeatEnd},
    };
    using BeginCommand = Core::TArgReturnCommand<CSkinParser, bool, const Containers::IConstNamedAttributes&>;

    beginHandlers_.clear();
    endHandlers_.clear();
    for (const auto& directive : Directives) {
        RegisterElementBeginHandler(directive.name, new BeginCommand(this, directive.begin));
        if (directive.end)
            RegisterElementEndHandler(directive.name,
                                      new Core::TReturnCommand<CSkinParser, bool>(this, directive.end));
    }
}

bool CSkinParser::RegisterElementBeginHandler(const char* name, BeginHandler* command) {
    std::unique_ptr<BeginHandler> owned(command);
    if (name) beginHandlers_[name] = std::move(owned);
    return name != nullptr;
}

bool CSkinParser::RegisterElementEndHandler(const char* name, EndHandler* command) {
    std::unique_ptr<EndHandler> owned(command);
    if (name) endHandlers_[name] = std::move(owned);
    return name != nullptr;
}

void CSkinParser::ResetParse() {
    definitions_.Clear();
    openElements_.clear();
    templates_.Reset();
    repeats_.Reset();
    content_.reset();
    contentOwner_ = nullptr;
    repeat_ = {};
    mode_ = EMode::Dispatch;
    localVariables_.clear();
    includedOnce_.clear();
    folders_ = System::CSkinFolders();
    depth_ = includeDepth_ = replayDepth_ = 0;
    work_ = 0;
    isRootSeen_ = isStopped_ = false;
}

// While content_ exists, Start records elements instead of calling their handlers. Definitions,
// variables and templates are applied before that, so the content holds their results, but a
// REPEAT or INCLUDE inside is stored and not carried out.
void CSkinParser::BeginContentRecording(void* owner) {
    if (content_) return;
    content_ = std::make_unique<CTemplateParser>(nullptr, nullptr, nullptr);
    content_->CreateTemplate(RecordedContent, Containers::CNamedAttributes());
    contentOwner_ = owner;
}

IParsedTemplate* CSkinParser::EndContentRecording(void** owner) {
    if (owner) *owner = content_ ? contentOwner_ : nullptr;
    contentOwner_ = nullptr;
    const std::unique_ptr<CTemplateParser> recorder = std::move(content_);
    if (!recorder) return nullptr;
    recorder->EndTemplate();
    return recorder->GetTemplatesMap().Detach(RecordedContent);
}

bool CSkinParser::StartElement(const char* name, const Containers::IConstNamedAttributes& attributes) {
    CCheckedAttributes own(attributes);
    return Dispatch(name, own);
}

void CSkinParser::SetPlace(const char* file, int line) {
    place_.file = file;
    place_.line = line;
}

// An element is pushed even when its start failed, so that its end finds a partner. Once the parse
// is stopped, later starts push nothing and EndElement pops nothing.
bool CSkinParser::Dispatch(const char* name, CCheckedAttributes& attributes) {
    if (isStopped_) return false;
    COpenElement element;
    element.name = name;
    place_.element = name;
    const CSkinPlaceSwitch place(placedLog_, placedLog_ ? place_ : CSkinPlace());
    const bool result =
        openElements_.size() < MaxElementDepth
            ? Start(element, attributes)
            : Stop(element.name.GetString() + std::string(": too many elements inside each other"));
    isSuccessful_ = isSuccessful_ && result;
    // Only now: what a template leaves open lies around the content of this element.
    openElements_.push_back(std::move(element));
    return result;
}

bool CSkinParser::Start(COpenElement& element, CCheckedAttributes& attributes) {
    if (mode_ != EMode::Dispatch) return StartInDirective(element, attributes);
    if (!CheckRoot(element.name.GetString()) || !ExpandDefinitions(element, attributes)) return false;

    // After the definitions, since expanding one may change the attributes; before the template
    // and the handler, which get the finished values.
    Containers::ReplaceAttributeReferencesInAll(variables_, attributes, '$');
    const char* const name = element.name.GetString();
    // Templates are looked up before handlers, so one named like a registered element takes its
    // place.
    if (IParsedTemplate* const used = templates_.GetTemplatesMap().Find(name))
        return UseTemplate(element, *used, attributes);
    if (content_) {
        // Record notes a pointer to the recorder, but content_ may be gone when the end comes. The
        // separate kind makes EndElement go through content_ instead.
        const bool result = Record(element, *content_, attributes);
        element.kind = COpenElement::EKind::ContentRecorded;
        return result;
    }

    if (!SpendOnElement(name, attributes)) return false;
    // Kind and depth are set before the handler runs: the end handler is due even if it fails, and
    // LOCAL_VARIABLE relies on depth_ counting its own element.
    element.kind = COpenElement::EKind::Dispatched;
    ++depth_;
    return Handle(name, attributes);
}

bool CSkinParser::Handle(const char* name, const CCheckedAttributes& attributes) {
    const auto handler = beginHandlers_.Find(name);
    if (handler == beginHandlers_.end()) {
        Log(warnsOfSlips_ ? 1 : 2, "Skipping '" + std::string(name) + "': unknown tag");
        return true;
    }
    const CCheckedAttributes* const outer = std::exchange(handled_, &attributes);
    const bool result = handler->second->Execute(attributes);
    handled_ = outer;
    if (warnsOfSlips_) WarnOfSlips(name, attributes);
    return result;
}

CSkinPlace CSkinParser::GetPlace(const char* id) const {
    if (!placedLog_) return {};
    CSkinPlace place = placedLog_->GetPlace();
    if (handled_) place.attribute = handled_->FindName(id).c_str();
    return place;
}

void CSkinParser::WarnOfSlips(const char* element, const CCheckedAttributes& attributes) {
    attributes.ForEachSlip([&](const char* attribute, const char* value) {
        Log(1, std::string(element) + ": '" + value + "' is an unknown value of " + attribute + ", ignored");
    });
}

// Elements inside DEFINE and UNDEFINE stay Ignored, so their ends do nothing. Inside TEMPLATE and
// REPEAT even nested directives are only recorded; their ends go to the recorder by kind, so just
// the end of the outer directive closes the recording.
bool CSkinParser::StartInDirective(COpenElement& element, Containers::CNamedAttributes& attributes) {
    const char* const name = element.name.GetString();
    switch (mode_) {
    case EMode::RecordRepeat:
        return Record(element, repeats_, attributes);
    case EMode::RecordTemplate:
        return Record(element, templates_, attributes);
    case EMode::Undefine:
        definitions_.Undefine(name);
        return true;
    default:
        if (beginHandlers_.Find(name) != beginHandlers_.end())
            return Fail(std::string(name) +
                        ": you cannot redefine reserved elements. Please choose another name "
                        "for your definition");
        // A definition keeps the values of its moment: $w$ with w at 5 is stored as 5 and stays so
        // when w later becomes 7. Templates and repeats record the reference itself.
        Containers::ReplaceAttributeReferencesInAll(variables_, attributes, '$');
        if (!SpendOnElement(name, attributes)) return false;
        definitions_.Define(name, attributes);
        return true;
    }
}

bool CSkinParser::Record(COpenElement& element, CTemplateParser& recorder,
                         const Containers::IConstNamedAttributes& attributes) {
    if (!SpendOnElement(element.name.GetString(), attributes)) return false;
    recorder.RecordStartElement(element.name.GetString(), attributes, place_.file.GetString(), place_.line);
    element.kind = COpenElement::EKind::Recorded;
    element.recorder = &recorder;
    return true;
}

bool CSkinParser::CheckRoot(const char* name) {
    if (rootElement_.IsEmpty()) return true;
    const bool isFirst = !isRootSeen_;
    isRootSeen_ = true;
    // With root SKIN, a first SKIN (true == true) and a later BUTTON (false == false) pass; a
    // first BUTTON or a later SKIN is an error.
    if (isFirst == (rootElement_ == name)) return true;
    const std::string root = rootElement_.GetString();
    return Fail(isFirst ? "Invalid file: root element must be '" + root + "'"
                        : "Invalid file: '" + root + "' is reserved for root element");
}

// Follows a chain of definitions: if A is based on B and B on BUTTON, two rounds rename the
// element and the third finds no definition and succeeds. A chain that has not ended after 256
// rounds counts as circular.
bool CSkinParser::ExpandDefinitions(COpenElement& element, Containers::CNamedAttributes& attributes) {
    const Core::CCharString used(element.name);
    for (int depth = 0; depth < MaxReplayDepth; ++depth) {
        const char* const base = definitions_.Expand(element.name.GetString(), attributes);
        if (!base) return true;
        element.name = base;
        if (!CheckRoot(base)) return false;
    }
    return Fail(used.GetString() + std::string(": the definition is based on itself"));
}

bool CSkinParser::UseTemplate(COpenElement& element, IParsedTemplate& used,
                              const Containers::IConstNamedAttributes& attributes) {
    const std::string name = element.name.GetString();
    if (used.GetInstantiationCount() > 127) {
        // The kind stays Ignored, so the end of the element neither resumes a template nor lowers
        // depth_. The parse fails but goes on, unlike after Stop.
        Log(1, "Recursion detected: '" + name + " has been recursively instantiated more than 128 times.");
        return false;
    }
    if (!SpendOnElement(name.c_str(), attributes)) return false;
    element.kind = COpenElement::EKind::TemplateUse;
    // Until the end of this element, so that local variables of the template live on around its content.
    ++depth_;
    return RunReplay(name, [&] { element.instance.reset(used.Instantiate(attributes, this)); });
}

// The name passed in is not used, as a definition may have renamed the element at its start.
bool CSkinParser::EndElement(const char*) {
    if (isStopped_ || openElements_.empty()) return !isStopped_;
    // Taken off the stack before anything runs: Resume ends the elements that the template left
    // open, which lie below this one, and a replay may push new elements into the vector.
    const COpenElement element = std::move(openElements_.back());
    openElements_.pop_back();
    const char* const name = element.name.GetString();

    switch (element.kind) {
    case COpenElement::EKind::Ignored:
        return true;
    case COpenElement::EKind::Recorded:
        return element.recorder->RecordEndElement(name);
    case COpenElement::EKind::ContentRecorded:
        return !content_ || content_->RecordEndElement(name);
    case COpenElement::EKind::TemplateUse: {
        const bool result = !element.instance || RunReplay(name, [&] { element.instance->Resume(); });
        --depth_;
        EndLocalVariables();
        return result;
    }
    case COpenElement::EKind::Dispatched:
        break;
    }
    const auto handler = endHandlers_.Find(name);
    // The handler runs before depth_ falls, so the local variables of its element are still there.
    const bool result = handler == endHandlers_.end() || handler->second->Execute();
    --depth_;
    EndLocalVariables();
    isSuccessful_ = isSuccessful_ && result;
    return result;
}

bool CSkinParser::RunReplay(const std::string& name, const std::function<void()>& replay) {
    if (replayDepth_ == MaxReplayDepth)
        return Stop(name + ": too many templates and repeats inside each other");
    ++replayDepth_;
    replay();
    --replayDepth_;
    return true;
}

// Entries lie in order of depth, so the loop can stop at the first that stays. A LOCAL_VARIABLE
// directly inside an element of depth 3 is stored with 3; it survives while depth_ is 3 and goes
// when the end of that element makes it 2.
void CSkinParser::EndLocalVariables() {
    for (; !localVariables_.empty() && localVariables_.back().depth > depth_; localVariables_.pop_back())
        variables_.RemoveValue(localVariables_.back().name.GetString());
}

void CSkinParser::Log(uint32_t type, const std::string& message) const {
    if (log_) log_->AddMessage(type, message.c_str());
}

bool CSkinParser::Fail(const std::string& message) {
    Log(0, message);
    isSuccessful_ = false;
    return false;
}

// Fail alone lets the parse go on. After Stop, starts and ends are refused and no end handler
// runs, even for elements still open.
bool CSkinParser::Stop(const std::string& message) {
    isStopped_ = true;
    return Fail(message);
}

// The work counts against this parse and against CSkinLoad. When the latter refuses, the parse
// stops without a message from here; the limit of this parse is reported once, since a stopped
// parse returns early.
bool CSkinParser::Spend(const char* name, size_t characters) {
    if (isStopped_) return false;
    work_ += characters;
    if (!CSkinLoad::Spend(characters)) isStopped_ = true;
    return !isStopped_ && (work_ <= MaxWork || Stop(name + std::string(": the skin grows too large")));
}

// Dispatched elements are charged after variables were put in, so text that grows through them
// counts at full length: one character doubled at each step passes MaxWork within 27 steps. An
// attribute id with the value ab costs 512 + 2 + 2 = 516.
bool CSkinParser::SpendOnElement(const char* name, const Containers::IConstNamedAttributes& attributes) {
    size_t characters = ElementWork;
    Containers::ForEachAttribute(attributes, [&](const char* attribute, const char* value) {
        characters += std::strlen(attribute) + std::strlen(value);
    });
    return Spend(name, characters);
}

bool CSkinParser::CPublicState::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool ok = stream.WriteString("rootFilePath", parser_.GetRootFolder());
    return stream.WriteString("currentFile", parser_.currentFile_.GetString()) && ok;
}

bool CSkinParser::CPublicState::DeSerialize(const Serialization::IReadDataStream& stream) {
    Core::CCharString folder(parser_.GetRootFolder());
    const bool ok = Serialization::ReadValue(stream, "rootFilePath", folder);
    parser_.folders_ = System::CSkinFolders(folder.GetString());
    // ReadValue stands first so that currentFile is read even when the folder was not. An
    // incremental stream succeeds even if a value could not be read.
    return (Serialization::ReadValue(stream, "currentFile", parser_.currentFile_) && ok) ||
           stream.IsIncremental();
}

} // namespace Brisk::AppEngine
