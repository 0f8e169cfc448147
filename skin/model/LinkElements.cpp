/*
 * Builds the links and connections that carry values from one object of a model to another. A
 * first pass only notes the ids at both ends as needed. The second creates the link, gives it to
 * the model and leaves its ends null; the factory fills them in through member functions once the
 * objects exist. Most ends are registered together with a kind of dependency, which says how the
 * target's content is made from the source's. The table at the end ties each element name to its
 * functions for the two passes.
 */
#include "datamodel/links/CaptureParamConnection.h"
#include "datamodel/links/CaptureParamLink.h"
#include "datamodel/links/CaptureParamTimeLink.h"
#include "datamodel/links/MultipleCaptureLinks.h"
#include "math/formula/FormulaFactory.h"
#include "skin/model/AttributeKeywords.h"
#include "skin/model/IdList.h"
#include "skin/model/ModelElements.h"
#include "skin/model/SkinModelFactory.h"

#include <cstring>
#include <set>
#include <string>

// Elements that keep objects in step. A link has no name; what a skin can reach of it are the switches that
// are named after the element's id.
namespace Brisk::AppEngine {
namespace {

using namespace DataModel::Objects;
using Attributes = Containers::IConstNamedAttributes;

// The ids, or lists of ids, that an element ties together.
struct SEnds {
    // Serves twice in ReadEnds: for the names of the two attributes and for the values found under
    // them. It only points to the texts and owns nothing.
    const char* first;
    const char* second;
};

// False when one is missing, and then a message. The first pass has none, since the second finds the same.
bool ReadEnds(const CSkinModelFactory& factory, const Attributes& attributes, const char* kind,
              const SEnds& names, SEnds& ends, bool preParse) {
    const auto read = [&](const char* name) {
        const char* const id = attributes.GetValue(name);
        // An empty attribute counts as a missing one.
        return id && *id ? id : nullptr;
    };
    ends = {read(names.first), read(names.second)};
    if (ends.first && ends.second) return true;
    if (preParse) return false;
    // Names one attribute even if both are missing, and then the second: an element with neither
    // "from" nor "to" is told that "to" is missing.
    return factory.Fail(std::string(factory.GetParser().GetCurrentElementName()) + ": invalid " + kind +
                        ", missing " + (ends.second ? names.first : names.second) + " attribute.");
}

bool ReadLinkEnds(const CSkinModelFactory& factory, const Attributes& attributes, SEnds& ends,
                  bool preParse = false) {
    return ReadEnds(factory, attributes, "link", {"from", "to"}, ends, preParse);
}

bool ReadConnectionEnds(const CSkinModelFactory& factory, const Attributes& attributes, SEnds& ends,
                        bool preParse = false) {
    return ReadEnds(factory, attributes, "connection", {"id1", "id2"}, ends, preParse);
}

// The first pass needs both ends.
template <bool (*Read)(const CSkinModelFactory&, const Attributes&, SEnds&, bool)>
bool PreParseEnds(CSkinModelFactory& factory, const Attributes& attributes) {
    SEnds ends;
    // True even so: a missing end must not stop the first pass, as the message comes from the
    // second.
    if (!Read(factory, attributes, ends, true)) return true;
    factory.GetExposure().AddExposed(ends.first);
    factory.GetExposure().AddExposed(ends.second);
    return true;
}

bool PreParseMultiLink(CSkinModelFactory& factory, const Attributes& attributes) {
    SEnds ends;
    if (!ReadLinkEnds(factory, attributes, ends, true)) return true;
    // Each end may be a list such as "a;b", whose ids are needed one by one. AddExposed would take
    // the whole text for a single name.
    factory.ExposeIdList(ends.first);
    factory.ExposeIdList(ends.second);
    return true;
}

bool IsTriggerOnModify(const Attributes& attributes) {
    return Containers::AttributeEquals(attributes, "trigger_condition", "modify");
}

// Whether an element would set one of its own switches: each turn would set it off again. The log is warned.
bool IsOwnSwitch(const CSkinModelFactory& factory, const Attributes& attributes, const char* target) {
    // The switches are named after the id: an element "fade" may not set "fade.enabled", but may
    // well set "other.enabled". Without an id it has no named switches, so there is nothing to
    // compare.
    const char* const id = attributes.GetValue("id");
    if (!id || !*id) return false;
    for (const char* const name : {".enabled", ".reverse", ".mode"}) {
        if (id + std::string(name) != target) continue;
        factory.Warn(std::string(target) + ": '" + id + "' cannot set its own switch. Connection left out.");
        return true;
    }
    return false;
}

// Numbers do not grow on their way round.
template <class Link>
constexpr unsigned GetKinds(unsigned kinds) {
    // With 0 the objects are still connected; only the kind of dependency is dropped. Other types
    // of links keep the kinds they were given.
    return std::is_base_of_v<CParamMapping, Link> || std::is_same_v<Link, CCaptureParamTimeLink> ? 0 : kinds;
}

// A link between two objects, which it gets when all objects exist. Null when the element does not name both.
template <class Link, class... Arguments>
Link* CreateLink(CSkinModelFactory& factory, const Attributes& attributes, Arguments... arguments) {
    // Leading arguments go to the constructor ahead of the two ends, such as the timer of an
    // animated link. Nothing is created before both ids are known. A target that is the link's own
    // switch is left unconnected, yet the link is returned and gets its remaining settings.
    SEnds ends;
    if (!ReadLinkEnds(factory, attributes, ends)) return nullptr;
    auto* const link = new Link(arguments..., nullptr, nullptr);
    factory.GetModel().AddPausable(link, 1);
    factory.Connect(link, &Link::SetLinkedObject, ends.first);
    if (!IsOwnSwitch(factory, attributes, ends.second))
        factory.ConnectTaker({ends.second}, {ends.first}, GetKinds<Link>(CDependencies::Copy), link,
                             &Link::SetTargetObject, ends.second);
    link->SetTriggerOnModify(IsTriggerOnModify(attributes));
    return link;
}

template <class Link>
bool ParseLink(CSkinModelFactory& factory, const Attributes& attributes) {
    Link* const link = CreateLink<Link>(factory, attributes);
    return link && factory.CreateEnabledParam(*link, attributes, nullptr);
}

// What links and connections of parameters share. The last of the switches only comes when all else went
// well.
template <class Link>
bool ReadTransfer(CSkinModelFactory& factory, const Attributes& attributes, Link& link, bool ok) {
    link.SetRelative(Containers::AttributeEquals(attributes, "mode", "diff"));
    // The call stands to the left of ok, so it is made even after an earlier failure. The other
    // way round && would skip it, and the switch would be missing.
    ok = factory.CreateReverseParam(link, attributes, nullptr) && ok;
    ok = factory.CreateEnabledParam(link, attributes, nullptr) && ok;
    link.SetNormalized(Containers::AttributeEquals(attributes, "normalized", "true"));
    return ok && factory.AddSwitchParam(attributes.GetValue("id"), "mode", "normal;diff", &link,
                                        &Link::IsRelative, &Link::SetRelative);
}

// A formula takes precedence, and "response_curve" is then not looked at. The formula is written
// in "x" unless "variable" names another letter or word. An invalid one leaves the link with the
// function it was made with and gives false.
bool ReadTransferFunction(const CSkinModelFactory& factory, const Attributes& attributes,
                          CCaptureParamLink& link) {
    const char* const formula = attributes.GetValue("formula");
    if (!formula) {
        link.SetResponseCurve(ReadResponseCurve(attributes, "response_curve"));
        return true;
    }
    const char* const variable = attributes.GetValue("variable");
    const Math::IFunction* const function =
        Math::CFormulaFactory().CreateFunction(formula, variable ? variable : "x");
    if (!function) return factory.Fail("Cannot create curve for link, invalid formula.");
    link.SetFunction(function, 1);
    return true;
}

bool ParseParamLink(CSkinModelFactory& factory, const Attributes& attributes) {
    auto* const link = CreateLink<CCaptureParamLink>(factory, attributes);
    // The function is read before ReadTransfer starts. If that fails, the switches for reverse and
    // enabled are still added, but the one for the mode is not.
    return link && ReadTransfer(factory, attributes, *link, ReadTransferFunction(factory, attributes, *link));
}

// The text may show the name and the unit of the parameter, which are texts that others set.
bool ParseParamToStringLink(CSkinModelFactory& factory, const Attributes& attributes) {
    SEnds ends;
    if (!ReadLinkEnds(factory, attributes, ends)) return false;
    auto* const link = new CCaptureParamToStringLink(nullptr, nullptr);
    factory.GetModel().AddPausable(link, 1);
    const char* const content = attributes.GetValue("content");
    const auto connect = [&](auto member, const char* id, const char* placeholder, const char* shown) {
        // Content "{name}" alone makes the text a copy of the name, "{name}: {value}" makes the
        // name a part of it, and content without the placeholder makes no dependency. Only such
        // texts can pass on their growth; the number itself cannot.
        unsigned kinds = 0;
        if (content && std::strstr(content, placeholder))
            kinds = std::strcmp(content, placeholder) == 0 ? CDependencies::Copy : CDependencies::Part;
        factory.ConnectTaker({ends.second}, {ends.first + std::string(shown)}, kinds, link, member, id);
    };
    // Each call does two unrelated things: it connects one end of the link and notes one
    // dependency. So "{unit}" stands for the unit of the source, although that call connects the
    // target. In both, the text at "to" is the taker.
    connect(&CCaptureParamToStringLink::SetLinkedObject, ends.first, "{name}", ".name");
    connect(&CCaptureParamToStringLink::SetTargetObject, ends.second, "{unit}", ".unit");
    link->SetTriggerOnModify(IsTriggerOnModify(attributes));
    const bool ok = factory.CreateEnabledParam(*link, attributes, nullptr);
    return factory.ReadValueFormat(link->GetDataToText(), attributes) && ok;
}

bool ParseAnimatedLink(CSkinModelFactory& factory, const Attributes& attributes) {
    auto* const link =
        CreateLink<CCaptureParamTimeLink>(factory, attributes, factory.GetModel().GetTimerProvider());
    if (!link) return false;
    const bool ok = factory.CreateRefreshTimeParam(*link, attributes, nullptr);
    // Here -1 means that there is no attribute, and the link keeps its own duration. Writing -1 in
    // the skin has the same effect.
    const int duration = Containers::GetIntAttribute(attributes, "duration_ms", -1);
    if (duration != -1) link->SetDuration(duration);
    return factory.CreateEnabledParam(*link, attributes, nullptr) && ok;
}

bool ParseConnection(CSkinModelFactory& factory, const Attributes& attributes) {
    SEnds ends;
    if (!ReadConnectionEnds(factory, attributes, ends)) return false;
    auto* const connection = new CCaptureParamConnection(nullptr, nullptr);
    factory.GetModel().AddPausable(connection, 1);
    // Both ends are checked, whereas a link only checks its target. An end that is refused stays
    // null while the other is still connected. No kind of dependency is given for either.
    if (!IsOwnSwitch(factory, attributes, ends.first))
        factory.Connect(connection, &CCaptureParamConnection::SetParam1, ends.first);
    if (!IsOwnSwitch(factory, attributes, ends.second))
        factory.Connect(connection, &CCaptureParamConnection::SetParam2, ends.second);
    connection->SetResponseCurve(ReadResponseCurve(attributes, "response_curve"));
    // On unless the attribute is "false". Nothing so far could fail, so ReadTransfer starts with
    // true.
    connection->SetConstraint(!Containers::AttributeEquals(attributes, "constraint", "false"));
    return ReadTransfer(factory, attributes, *connection, true);
}

// A link between any number of objects.
template <class Link>
bool ReadMultiLink(CSkinModelFactory& factory, const Attributes& attributes, Link& link) {
    // Comes first, before the ends are read: the callers go on using the link after a false
    // result, so by then it must belong to the model.
    factory.GetModel().AddPausable(&link, 1);
    link.SetTriggerOnModify(IsTriggerOnModify(attributes));
    SEnds ends;
    if (!ReadLinkEnds(factory, attributes, ends)) return false;
    // The link has no name, so its address identifies it. Dependencies run through it in two
    // steps, from each source to the link and from the link to each target.
    const CDependencies::CNode node{"", &link};
    // From a single source the result is a copy; from "a;b" each source is only a part of it.
    const unsigned kinds = std::strchr(ends.first, ';') ? CDependencies::Part : CDependencies::Copy;
    // Both lists are gathered before anything is connected, because the kind for a source depends
    // on the targets too. From "a;b" to "b;c", b is on both sides and gets Part and Both as a
    // source, Copy and Both as a target, while a gets just Part and c just Copy.
    std::set<std::string> sources, targets;
    ForEachId(ends.first, [&](const char* id) { sources.emplace(id); });
    ForEachId(ends.second, [&](const char* id) { targets.emplace(id); });
    const auto getKinds = [](unsigned own, const std::set<std::string>& others, const char* id) {
        return GetKinds<Link>(others.count(id) ? own | CDependencies::Both : own);
    };
    ForEachId(ends.first, [&](const char* id) {
        factory.ConnectTaker(node, {id}, getKinds(kinds, targets, id), &link, &Link::AddLinkedObject, id);
    });
    ForEachId(ends.second, [&](const char* id) {
        // Only the offending id of the list is skipped; the other targets are connected.
        if (!IsOwnSwitch(factory, attributes, id))
            factory.ConnectTaker({id}, node, getKinds(CDependencies::Copy, sources, id), &link,
                                 &Link::AddTargetObject, id);
    });
    return factory.CreateEnabledParam(link, attributes, nullptr);
}

bool ParseParamMultiLink(CSkinModelFactory& factory, const Attributes& attributes) {
    // ReadMultiLink gives it to the model at once, so there is nothing to delete here, whatever
    // the result.
    auto& link = *new CMultipleCaptureParamLink;
    const bool ok = ReadMultiLink(factory, attributes, link);
    link.SetMuxFunction(CSkinModelFactory::GetParamMuxFunction(attributes));
    link.SetNormalized(Containers::AttributeEquals(attributes, "normalized", "true"));
    // The presence of the attribute switches the limit on, not its value, so a limit of 0 can be
    // asked for. The same holds for the maximum.
    if (attributes.GetValue("trigger_min")) {
        link.SetTriggerMin(Containers::GetFloatAttribute(attributes, "trigger_min", 0));
        link.SetTriggerMinEnabled(true);
    }
    if (attributes.GetValue("trigger_max")) {
        link.SetTriggerMax(Containers::GetFloatAttribute(attributes, "trigger_max", 0));
        link.SetTriggerMaxEnabled(true);
    }
    return factory.CreateReverseParam(link, attributes, nullptr) && ok;
}

bool ParseCurveMultiLink(CSkinModelFactory& factory, const Attributes& attributes) {
    auto& link = *new CMultipleCaptureCurveLink;
    const bool ok = ReadMultiLink(factory, attributes, link);
    // Null if "mux_function" is missing or unknown, and then the link keeps the combination it
    // has. The pointer owns the function and destroys it on return.
    const std::unique_ptr<CMultipleCaptureCurveLink::CCombination> combination(
        CSkinModelFactory::CreateCurveMuxFunction(attributes));
    if (combination) link.SetCombination(*combination);
    return ok;
}

bool ParseStringMultiLink(CSkinModelFactory& factory, const Attributes& attributes) {
    auto& link = *new CMultipleCaptureStringLink;
    const bool ok = ReadMultiLink(factory, attributes, link);
    link.SetSeparator(attributes.GetValue("separator"));
    return ok;
}

// Each entry has the element's name, the function of the second pass and that of the first. An
// entry must pair functions that read the same attributes: "from" and "to" for links, "id1" and
// "id2" for connections, and lists of ids for the multi links.
const CModelElements elements{
    {"PARAM_LINK", ParseParamLink, PreParseEnds<ReadLinkEnds>},
    {"PARAM_TO_STRING_LINK", ParseParamToStringLink, PreParseEnds<ReadLinkEnds>},
    {"PARAM_ANIMATED_LINK", ParseAnimatedLink, PreParseEnds<ReadLinkEnds>},
    {"CURVE_LINK", ParseLink<CCaptureCurveLink>, PreParseEnds<ReadLinkEnds>},
    {"STRING_LINK", ParseLink<CCaptureStringLink>, PreParseEnds<ReadLinkEnds>},
    {"PROPERTY_LINK", ParseLink<CCaptureCustomPropertyLink>, PreParseEnds<ReadLinkEnds>},
    {"PARAM_CONNECTION", ParseConnection, PreParseEnds<ReadConnectionEnds>},
    {"PARAM_MULTI_LINK", ParseParamMultiLink, PreParseMultiLink},
    {"CURVE_MULTI_LINK", ParseCurveMultiLink, PreParseMultiLink},
    {"STRING_MULTI_LINK", ParseStringMultiLink, PreParseMultiLink},
};

} // namespace
} // namespace Brisk::AppEngine
