#include "skin/model/ActionTrigger.h"
#include "skin/model/AppEngineTimer.h"
#include "skin/model/CustomActionType.h"
#include "skin/model/FormulaNames.h"
#include "skin/model/ModelElements.h"
#include "skin/model/SkinShell.h"

// Elements that do something: actions, what sets them off, and timers.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

// Opens the web address in a string as it is at that moment.
class COpenUrlFunctionWrapperCommand : public virtual Core::ICommand,
                                       public virtual Core::IDisconnect,
                                       public virtual Core::TIConnect<const IConstCaptureString> {
public:
    void Connect(const IConstCaptureString& url) override { url_ = &url; }
    void Disconnect() override { url_ = nullptr; }
    void Execute() override {
        if (!url_) return;
        const char* const text = url_->GetValue();
        const std::string url = text ? text : "";
        OpenForUser(url);
        refused_.Tell(url);
    }

private:
    const IConstCaptureString* url_ = nullptr;
    CRefusedTargets refused_;
};

// The text inside of 'single quotes'. Without them the attribute is an id.
bool ReadLiteral(const std::string& attribute, std::string& text) {
    if (attribute.size() < 2 || attribute.front() != '\'' || attribute.back() != '\'') return false;
    text = attribute.substr(1, attribute.size() - 2);
    return true;
}

bool ParseFunctionAction(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return factory.Fail("Cannot create action, id field is empty.");
    if (factory.GetExposure().GetStringFlags(id) == 0) return true;
    const char* const function = attributes.GetValue("function");
    if (!function || !*function) return factory.Fail("Cannot create action, 'function' field is empty.");
    if (std::string(function) != "OpenUrl") return factory.Fail(std::string(function) + ": unkown function");
    const char* const url = attributes.GetValue("arg_url");
    if (!url) return factory.Fail("Cannot create action, 'arg_url' field is empty.");

    ISkinModel& model = factory.GetModel();
    auto* const command = new COpenUrlFunctionWrapperCommand;
    model.AddDisconnect(command, 0);
    std::string literal;
    if (ReadLiteral(url, literal)) {
        CRefusedTargets::Report(literal, factory.GetMessageLog());
        auto* const text = new CConstCaptureString(literal.c_str());
        model.AddToDestroyList(new CoreUtilities::TDestroyAdapter<CConstCaptureString>(text));
        command->Connect(*text);
    } else {
        factory.Connect(command, &COpenUrlFunctionWrapperCommand::Connect, url);
    }
    // As a plain action: one that the model disconnects would destroy the command, which the model
    // disconnects itself.
    model.AddAction(id, static_cast<IConstAction*>(new CAction(command, true)), 1);
    return true;
}

bool PreParseFunctionAction(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const url = attributes.GetValue("arg_url");
    std::string literal;
    if (url && Containers::AttributeEquals(attributes, "function", "OpenUrl") && !ReadLiteral(url, literal))
        factory.GetExposure().AddExposed(url);
    return true;
}

// Null, and a message, in modules without scripts.
IAppScriptEngine* GetScriptEngine(CSkinModelFactory& factory) {
    IAppScriptEngine* const engine = factory.GetScriptEngine();
    if (!engine) factory.Fail("no script engine available, cannot use script actions.");
    return engine;
}

bool ParseScriptAction(CSkinModelFactory& factory, const Attributes& attributes) {
    if (!GetScriptEngine(factory)) return false;
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return factory.Fail("cannot create script action, id field is empty");
    const uint32_t flags = factory.GetExposure().GetObjectFlags(id);
    if (flags == 0) return true;

    auto* const action = new CAction(factory.AddScript(attributes.GetValue("script"), id, id), false);
    CSkinModelFactory::ReadNameAndComment(action->GetInfo(), attributes, nullptr);
    if (!factory.GetModel().AddAction(id, action, flags, 1)) return true;
    factory.CreateEnabledParam(*action, attributes, nullptr);
    factory.ReadPersistentAndExposed(id, attributes);
    return true;
}

// Null, and a message, when the application knows no such type.
CCustomActionType* FindCustomType(const CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const name = attributes.GetValue("type");
    CCustomActionType* const type = factory.FindCustomActionType(name);
    if (!type) factory.Fail(std::string(name ? name : "") + ": unkown action type");
    return type;
}

bool ParseAction(CSkinModelFactory& factory, const Attributes& attributes) {
    if (Containers::AttributeEquals(attributes, "type", "script"))
        return ParseScriptAction(factory, attributes);
    const CCustomActionType* const type = FindCustomType(factory, attributes);
    return type && type->CreateAction(attributes);
}

bool PreParseAction(CSkinModelFactory& factory, const Attributes& attributes) {
    bool ok = true;
    if (Containers::AttributeEquals(attributes, "type", "script")) {
        factory.ExposeIdList(attributes.GetValue("requires"));
        factory.ExposeObjectsOfScript(attributes.GetValue("script"), attributes.GetValue("id"));
    } else {
        const CCustomActionType* const type = FindCustomType(factory, attributes);
        ok = type && type->PreParse(attributes);
    }
    return factory.ExposeIfPersistentOrExposed(attributes) && ok;
}

bool ReadCondition(CSkinModelFactory& factory, const Attributes& attributes, CActionTrigger& trigger) {
    const char* const text = attributes.GetValue("condition_formula");
    if (!text) return true;
    auto* const formula = Math::CFormulaFactory().CreateParametrizedConstant(text);
    if (!formula) return factory.Fail("Cannot create action trigger, invalid condition formula.");
    auto condition = std::make_unique<CFormulaParam>(formula);
    ConnectFormulaNames(factory, nullptr, condition.get(), *formula);
    trigger.SetCondition(std::move(condition));
    return true;
}

bool ParseTrigger(CSkinModelFactory& factory, const Attributes& attributes) {
    ISkinModel& model = factory.GetModel();
    const bool isAsync = Containers::AttributeEquals(attributes, "async", "true");
    auto* const trigger = new CActionTrigger(isAsync ? model.GetThreadInvoker() : nullptr);
    model.AddTrigger(trigger, 1);
    if (ISkinModel* const outer = factory.GetOuterModel()) trigger->SetOuterModel(*outer);

    const char* const actionId = attributes.GetValue("action_id");
    const char* const eventId = attributes.GetValue("event_id");
    if (const char* const script = attributes.GetValue("script")) {
        if (GetScriptEngine(factory)) {
            auto* const action = new CAction(factory.AddScript(script, nullptr, eventId), false);
            model.AddDisconnect(action, 1);
            trigger->SetAction(action);
        }
    } else if (actionId) {
        factory.Connect(trigger, &CActionTrigger::SetAction, actionId);
    } else {
        return factory.Fail("Cannot create action trigger: action_id field is empty.");
    }

    if (!eventId) return factory.Fail("Cannot create action trigger: event_id field is empty.");
    const bool ok = ReadCondition(factory, attributes, *trigger);
    factory.Connect(trigger, &CActionTrigger::SetEvent, eventId);
    return ok;
}

bool PreParseTrigger(CSkinModelFactory& factory, const Attributes& attributes) {
    factory.ExposeReferencedObject(attributes, "action_id");
    factory.ExposeReferencedObject(attributes, "event_id");
    factory.ExposeObjectsOfScript(attributes.GetValue("script"), nullptr);
    const char* const condition = attributes.GetValue("condition_formula");
    return !condition || ExposeFormulaNames(factory, "ACTION_TRIGGER",
                                            Math::CFormulaFactory().CreateParametrizedConstant(condition));
}

bool ParseTimer(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return factory.Fail("Cannot create timer, id field is empty.");
    ISkinModel& model = factory.GetModel();
    auto* const timer = new CAppEngineTimer(model.GetTimerProvider());
    model.AddDisconnect(timer, 1);
    factory.CreateEnabledParam(*timer, attributes, nullptr);
    factory.CreateRefreshTimeParam(*timer, attributes, nullptr);
    model.AddEvent((id + std::string(".elapsed")).c_str(), &timer->GetElapsedEvent(), 0);
    return true;
}

const CModelElements elements{
    {"FUNCTION_INVOKE_ACTION", ParseFunctionAction, PreParseFunctionAction},
    {"ACTION", ParseAction, PreParseAction},
    {"ACTION_TRIGGER", ParseTrigger, PreParseTrigger},
    {"TIMER", ParseTimer},
};

} // namespace
} // namespace Brisk::AppEngine
