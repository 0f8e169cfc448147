#pragma once

#include "skin/model/ModelElements.h"

namespace Brisk::AppEngine {

class CSkinUIElementsHandler;
class ICustomActionFactory;

// How an element of a skin is handled. Around each element the handler keeps what elements inside of it build
// on (CElementState): `begin` changes that for its content, and the end of the element brings back what was
// there before. So most elements have a begin only. A begin that returns false makes the skin fail, after it
// built what it could; it has told the log why.
struct CUIElement {
    using Begin = bool (*)(CSkinUIElementsHandler& ui, const Containers::IConstNamedAttributes& attributes);
    using End = bool (*)(CSkinUIElementsHandler& ui);

    // Whether the element and its content are written in the font and colour that its attributes name.
    enum EText { OwnText, OuterText };

    const char* name;
    // Null for an element of the model that only gets another end.
    Begin begin;
    // The attributes that hold ids of model objects, separated by ';'. A pass before the building reads them,
    // so that the model makes just the objects that somebody needs.
    const char* references = "";
    EText text = OwnText;
    // Runs in that first pass, for references that are not simply there.
    Begin preParse = nullptr;
    // Still sees the state that the begin left.
    End end = nullptr;
};

// Elements join the handler where their functions are:
//
//   const CUIElements elements{{"ROW", BeginRow}, {"IMAGE_PARAM_KNOB", BeginKnob, "param_id"}};
using CUIElements = TElements<CUIElement>;

// The types of ACTION elements that every skin has; registered in the same way.
struct CBuiltInActionType {
    const char* name;
    // A new factory.
    ICustomActionFactory* (*createFactory)();
};
using CBuiltInActionTypes = TElements<CBuiltInActionType>;

} // namespace Brisk::AppEngine
