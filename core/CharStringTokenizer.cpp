/*
 * Moves a pair of bounds over the text: each step derives the next field from begin_ and end_, and
 * SetField copies it into the token. Running off either end clears the token, and First or Last
 * must then start again.
 */
#include "core/CharStringTokenizer.h"

namespace Brisk::Core {

void CCharStringTokenizer::First() {
    if (source_->IsEmpty()) return Finish();
    SetField(0, source_->Find(separator_));
}

void CCharStringTokenizer::Next() {
    // "a," still has an empty last field: end_ is 1, below the length of 2.
    if (done_ || end_ >= source_->GetLength()) return Finish();
    SetField(end_ + 1, source_->Find(separator_, end_ + 1));
}

void CCharStringTokenizer::Last() {
    const int length = source_->GetLength();
    if (length == 0) return Finish();
    SetField(source_->ReverseFind(separator_, length - 1) + 1, length);
}

void CCharStringTokenizer::Previous() {
    if (done_ || begin_ == 0) return Finish();
    const int end = begin_ - 1;
    // An end of 0 means an empty first field; passing -1 on would search from the text's end.
    SetField(end == 0 ? 0 : source_->ReverseFind(separator_, end - 1) + 1, end);
}

void CCharStringTokenizer::SetField(int begin, int end) {
    done_ = false;
    begin_ = begin;
    end_ = end < 0 ? source_->GetLength() : end;
    field_.SetString("", false);
    field_.Append(source_->GetString() + begin_, end_ - begin_);
}

void CCharStringTokenizer::Finish() {
    done_ = true;
    field_.Clear();
}

} // namespace Brisk::Core
