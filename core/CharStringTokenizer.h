#pragma once

#include "core/CharString.h"

namespace Brisk::Core {

// Walks the fields of a text between separators, in both directions, from First or Last on.
// Empty fields count, but an empty text has none. The text is not owned and must not change meanwhile.
class CCharStringTokenizer {
public:
    CCharStringTokenizer(const CCharString* source, char separator)
        : source_(source), separator_(separator) {}

    void First();
    void Next();
    void Last();
    void Previous();
    bool IsDone() const { return done_; }
    const CCharString& GetToken() const { return field_; }

private:
    void SetField(int begin, int end);
    void Finish();

    CCharString field_;
    const CCharString* source_;
    char separator_;
    bool done_ = false;
    // The field's first character and the separator or NUL behind it.
    int begin_ = 0;
    int end_ = 0;
};

} // namespace Brisk::Core
