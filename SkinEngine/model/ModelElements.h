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

// Elements join the model factory where their handlers are:
//
//   const CModelElements elements{{"PARAM", ParseParam, PreParseParam}, {"CURVE", ParseCurve,
//   PreParseCurve}};
//
// Every such object lives as long as the module.
class CModelElements {
public:
    CModelElements(std::initializer_list<CModelElement> elements) : elements_(elements), next_(first_) {
        first_ = this;
    }
    CModelElements(const CModelElements&) = delete;
    CModelElements& operator=(const CModelElements&) = delete;

    template <class Function>
    static void ForEach(Function function) {
        for (const CModelElements* some = first_; some; some = some->next_)
            for (const CModelElement& element : some->elements_)
                function(element);
    }

private:
    static inline const CModelElements* first_ = nullptr;

    std::vector<CModelElement> elements_;
    const CModelElements* next_;
};

} // namespace Brisk::AppEngine
