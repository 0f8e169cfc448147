#pragma once

#include "core/containers/NamedAttributes.h"

#include <initializer_list>
#include <vector>

namespace Brisk::AppEngine {

class CSkinModelFactory;

// How an element of a MODEL is handled. The first pass over a file notes what the elements refer to, the
// second builds what somebody needs. A handler that returns false makes its pass fail; it has told the log
// why.
struct CModelElement {
    using Begin = bool (*)(CSkinModelFactory& factory, const Containers::IConstNamedAttributes& attributes);
    using End = bool (*)(CSkinModelFactory& factory);

    const char* name;
    Begin parse = nullptr;
    Begin preParse = nullptr;
    End parseEnd = nullptr;
    End preParseEnd = nullptr;
};

// Elements join those who handle them where their handlers are:
//
//   const CModelElements elements{{"PARAM", ParseParam, PreParseParam}, {"CURVE", ParseCurve,
//   PreParseCurve}};
//
// Every such object lives as long as the module.
template <class Element>
class TElements {
public:
    TElements(std::initializer_list<Element> elements) : elements_(elements), next_(first_) { first_ = this; }
    TElements(const TElements&) = delete;
    TElements& operator=(const TElements&) = delete;

    template <class Function>
    static void ForEach(Function function) {
        for (const TElements* some = first_; some; some = some->next_)
            for (const Element& element : some->elements_)
                function(element);
    }

private:
    static inline const TElements* first_ = nullptr;

    std::vector<Element> elements_;
    const TElements* next_;
};

using CModelElements = TElements<CModelElement>;

} // namespace Brisk::AppEngine
