#pragma once

#include "core/CharStringTokenizer.h"

namespace Brisk::AppEngine {

// Calls function(id) for each id of a list such as "a;b;c". Null and the empty text hold none; an empty field
// counts.
template <class Function>
void ForEachId(const Core::CCharString& ids, Function function) {
    Core::CCharStringTokenizer tokens(&ids, ';');
    for (tokens.First(); !tokens.IsDone(); tokens.Next())
        function(tokens.GetToken().GetString());
}

} // namespace Brisk::AppEngine
