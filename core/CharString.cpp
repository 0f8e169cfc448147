#include "core/CharString.h"

#include <cctype>
#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <locale>
#include <sstream>
#include <string>

namespace Brisk::Core {

namespace {

const char* Safe(const char* text) { return text ? text : ""; }

int Length(const char* text) { return static_cast<int>(std::strlen(text)); }

// The cast is needed because toupper and tolower are undefined for negative values other than EOF.
// Both follow the C locale, while LowerAscii changes nothing but A to Z.
char Upper(char c) { return static_cast<char>(std::toupper(static_cast<unsigned char>(c))); }
char Lower(char c) { return static_cast<char>(std::tolower(static_cast<unsigned char>(c))); }
char LowerAscii(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

char* NewCopy(const char* text) {
    const size_t size = std::strlen(text) + 1;
    return static_cast<char*>(std::memcpy(new char[size], text, size));
}

// Reads s[start] first, so start may be the index of the NUL but not beyond it. Running below 0
// gives the -1 for not found.
int FindBackwards(const char* s, char c, int start) {
    while (start >= 0 && s[start] != c)
        --start;
    return start;
}

// The value of a well-formed number that does not fit: infinite or, when it is too small, 0.
double GetOutOfRangeValue(const std::string& number) {
    std::istringstream stream(number);
    stream.imbue(std::locale::classic());
    double value = 0;
    stream >> value;
    // On overflow the stream stores the largest finite double, so a magnitude of 1 or more becomes
    // infinite with its sign kept: 1e999 gives infinity, 1e-999 gives 0.
    return std::fabs(value) < 1 ? value : std::copysign(HUGE_VAL, value);
}

} // namespace

CCharString::CCharString(const char* text) {
    if (text) Assign(text, Length(text), false);
}

CCharString::CCharString(char* text, bool adopt) {
    if (adopt)
        Adopt(text);
    else
        SetString(text);
}

CCharString::CCharString(const CCharString& other) : TDynamicVector<char>() { SetString(other); }

CCharString& CCharString::operator=(const CCharString& other) {
    SetString(other);
    return *this;
}

CCharString& CCharString::operator=(const char* text) {
    SetString(text);
    return *this;
}

void CCharString::SetString(const char* text, bool shrink) {
    // A null text drops to size 0 and ignores `shrink`; an empty one goes through Assign and
    // leaves size 1, a lone NUL.
    if (!text) return Clear(true);
    Assign(text, Length(text), shrink);
}

// The size comes from the text's length, so the array must end in a NUL.
void CCharString::Adopt(char* text) { AdoptArray(text, text ? Length(text) + 1 : 0); }

char* CCharString::Detach() { return DetachArray(); }

char* CCharString::CreateCopy() const { return NewCopy(GetString()); }

void CCharString::Reserve(int count, bool shrink) {
    const int length = GetLength();
    // Growing first and then setting the size back without shrinking turns the extra room into
    // capacity. Reserve(10) on "abc" sets size 11, then 4. A string without a buffer ends with
    // size 1, which is why the NUL is written afterwards.
    SetSize(std::max(count, length) + 1, shrink);
    SetSize(length + 1, false);
    GetData()[length] = 0;
}

void CCharString::Clear(bool shrink) { SetSize(0, shrink); }

void CCharString::Truncate(int length, bool shrink) {
    length = std::max(length, 0);
    // Returning here also keeps the write below away from a string without a buffer, whose length
    // is 0.
    if (length >= GetLength()) return;
    SetSize(length + 1, shrink);
    GetData()[length] = 0;
}

const char* CCharString::GetAt(int index) const {
    return index < 0 || index > GetLength() ? nullptr : GetString() + index;
}

bool CCharString::ToInt(int* value, int base) const { return ParseInt(GetString(), value, base) > 0; }

bool CCharString::ToDouble(double* value) const { return ParseDouble(GetString(), value) > 0; }

void CCharString::Append(const char* text, bool shrink) {
    if (text && *text) Append(text, Length(text), shrink);
}

void CCharString::Append(const CCharString& other, bool shrink) {
    Append(other.GetString(), other.GetLength(), shrink);
}

void CCharString::Append(const char* data, int count, bool shrink) {
    if (!data || count < 0) return;
    const int length = GetLength();
    // SetSize may move the buffer, so a source inside it is remembered as an offset and its
    // pointer is rebuilt afterwards. This is what lets a string be appended to itself.
    const std::ptrdiff_t ownOffset = Holds(data) ? data - GetData() : -1;
    SetSize(length + count + 1, shrink);
    char* const end = GetData() + length;
    std::memmove(end, ownOffset < 0 ? data : GetData() + ownOffset, static_cast<size_t>(count));
    end[count] = 0;
}

void CCharString::Insert(const char* text, int position) {
    const int length = GetLength();
    if (!text || position < 0 || position > length) return;
    // Opening the gap would shift a source that lies in this string, so it is copied out first.
    // Otherwise `own` stays at size 0 and the text is used directly.
    const CCharString own(Holds(text) ? text : nullptr);
    const char* const source = own.GetSize() > 0 ? own.GetString() : text;
    const int count = Length(source);
    SetSize(length + count + 1, false);
    char* const target = GetData() + position;
    // The tail moves before the gap is filled. Inserting "XY" at 1 into "abc" moves "bc" from 1 to
    // 3, then writes at 1, giving "aXYbc".
    std::memmove(target + count, target, static_cast<size_t>(length - position));
    std::memcpy(target, source, static_cast<size_t>(count));
    GetData()[length + count] = 0;
}

void CCharString::SetLeft(const CCharString& source, int count, bool shrink) {
    Assign(source.GetString(), std::clamp(count, 0, source.GetLength()), shrink);
}

void CCharString::SetMid(const CCharString& source, int first, int last, bool shrink) {
    const int length = source.GetLength();
    // Clamping keeps the source pointer within the text or on its NUL. On "hello", 1..3 copies
    // three characters, "ell"; a first behind last gives an empty text.
    first = std::clamp(first, 0, length);
    if (last == -1 || last >= length) last = length - 1;
    Assign(source.GetString() + first, std::max(last - first + 1, 0), shrink);
}

void CCharString::Format(const char* format, ...) {
    // Without a buffer there is no room to print into, and the string stays as it is.
    if (!GetData()) return;
    va_list arguments;
    va_start(arguments, format);
    const int written = std::vsnprintf(GetData(), static_cast<size_t>(GetCapacity()), format, arguments);
    va_end(arguments);
    if (written < 0) *GetData() = 0;
    // The length is measured again because vsnprintf returns what the whole output would have
    // needed, not what fitted. A capacity of 8 keeps at most 7 characters.
    SetSize(Length(GetData()) + 1, false);
}

int CCharString::Replace(const char* from, const char* to) {
    // Count gives 0 for a null or empty `from`, so the loop below does not search for an empty
    // text, which would match forever.
    const int count = Count(from);
    if (count == 0) return 0;
    to = Safe(to);
    const int fromLength = Length(from);
    const int toLength = Length(to);
    // Three matches of "a" in "banana" replaced by "xyz" give 6 + (3 - 1) * 3 = 12.
    const int newLength = GetLength() + (toLength - fromLength) * count;
    if (newLength == 0) {
        Clear(true);
        return count;
    }
    // The result is built in a separate array, so `from` and `to` may lie in this string: the old
    // buffer stays intact until AdoptArray. Count and the loop both resume behind a match, so they
    // see the same matches and the array is filled exactly.
    std::unique_ptr<char[]> result(new char[static_cast<size_t>(newLength) + 1]);
    char* target = result.get();
    const char* rest = GetString();
    while (const char* match = std::strstr(rest, from)) {
        target = std::copy(rest, match, target);
        target = std::copy_n(to, toLength, target);
        rest = match + fromLength;
    }
    std::strcpy(target, rest);
    AdoptArray(result.release(), newLength + 1);
    return count;
}

void CCharString::ToLower() { std::transform(GetData(), GetData() + GetLength(), GetData(), Lower); }

int CCharString::Find(char c, int start) const { return FindChar(GetString(), c, start); }

int CCharString::Find(const char* text, int start) const {
    // Unlike the char overload, a start on the closing NUL finds nothing, so an empty string gives
    // -1 even for an empty text.
    if (!text || start < 0 || start >= GetLength()) return -1;
    const char* const match = std::strstr(GetString() + start, text);
    return match ? static_cast<int>(match - GetString()) : -1;
}

int CCharString::ReverseFind(char c, int start) const {
    // A start out of range means the NUL. Here 0 examines just the first character, whereas
    // ReverseFindChar takes 0 to mean the end.
    return FindBackwards(GetString(), c, start < 0 || start > GetLength() ? GetLength() : start);
}

int CCharString::Count(const char* text) const {
    if (!text || !*text) return 0;
    int count = 0;
    const char* rest = GetString();
    for (; (rest = std::strstr(rest, text)); rest += std::strlen(text))
        ++count;
    return count;
}

int CCharString::SafeLength(const char* s) { return Length(Safe(s)); }

bool CCharString::SafeEquals(const char* a, const char* b) {
    // Two nulls are equal, but null and "" are not; operator== treats those two as the same.
    return a && b ? std::strcmp(a, b) == 0 : a == b;
}

int CCharString::FindChar(const char* s, char c, int start) {
    // A start equal to the length is allowed, and searching for the NUL character finds the
    // terminator.
    if (!s || start < 0 || start > Length(s)) return -1;
    const char* const match = std::strchr(s + start, c);
    return match ? static_cast<int>(match - s) : -1;
}

int CCharString::ReverseFindChar(const char* s, char c, int start) {
    if (!s) return -1;
    const int length = Length(s);
    return FindBackwards(s, c, start < 1 || start > length ? length : start);
}

int CCharString::FindAnyOf(const char* s, const char* set, int start) {
    if (start < 0 || start >= SafeLength(s)) return -1;
    // The result counts from `start` and is not an index into s: "key=val;" with the set "=;" and
    // start 4 gives 3.
    return static_cast<int>(std::strcspn(s + start, Safe(set)));
}

int CCharString::ParseInt(const char* s, int* value, int base) {
    if (!s) return 0;
    char* end = nullptr;
    // Colours such as ffffffff use all 32 bits, so the value wraps; `long` has no more on some systems.
    *value = static_cast<int>(std::strtoll(s, &end, base));
    // The count includes leading spaces and the sign, so " 42x" gives 42 and 3. Without digits
    // strtoll sets end back to s, which makes it 0.
    return static_cast<int>(end - s);
}

int CCharString::ParseDouble(const char* s, double* value) {
    if (!s) return 0;
    *value = 0;
    const char* first = s;
    // from_chars accepts neither leading spaces nor a '+', so both are consumed here.
    while (std::isspace(static_cast<unsigned char>(*first)))
        ++first;
    const bool negative = *first == '-';
    if (negative || *first == '+') ++first;
    // from_chars would take a minus of its own, so "--5" and "+-5" must be turned down first.
    if (*first == '-') return 0;

    const char* const end = first + std::strlen(first);
    double parsed = 0;
    std::from_chars_result result{first, std::errc::invalid_argument};
    // from_chars does not know the 0x prefix, so it is skipped by hand; the check for '-' keeps
    // "0x-1" from being read as a negative hex number.
    if (first[0] == '0' && LowerAscii(first[1]) == 'x' && first[2] != '-')
        result = std::from_chars(first + 2, end, parsed, std::chars_format::hex);
    // Also runs when no hex digit followed the prefix: "0xz" then reads its 0 and returns 1.
    if (result.ec == std::errc::invalid_argument) result = std::from_chars(first, end, parsed);
    if (result.ec == std::errc::invalid_argument) return 0;
    // from_chars leaves `parsed` unchanged when the number is out of range, so the value is worked
    // out from the matched characters.
    if (result.ec == std::errc::result_out_of_range) parsed = GetOutOfRangeValue({first, result.ptr});
    *value = negative ? -parsed : parsed;
    return static_cast<int>(result.ptr - s);
}

void CCharString::ToUpper(char* s) {
    for (; s && *s; ++s)
        *s = Upper(*s);
}

void CCharString::ToUpperFirst(char* s) {
    if (s) *s = Upper(*s);
}

bool CCharString::HasWildcard(const char* s) { return s && std::strchr(s, '*'); }

bool CCharString::MatchWildcard(const char* text, const char* pattern, bool caseSensitive, char terminator) {
    text = Safe(text);
    pattern = Safe(pattern);
    const auto isEnd = [terminator](char c) { return c == 0 || c == terminator; };
    const auto equal = [caseSensitive](char a, char b) {
        return caseSensitive ? a == b : LowerAscii(a) == LowerAscii(b);
    };
    // Only the last '*' ever needs to take another character: what stood before it matched as early as it
    // can.
    const char* afterStar = nullptr;
    const char* starText = nullptr;
    while (!isEnd(*text)) {
        // The star is tested before equality, so a '*' in the text cannot use it up as a plain
        // character.
        if (*pattern == '*' && !isEnd(*pattern)) {
            afterStar = ++pattern;
            starText = text;
        } else if (!isEnd(*pattern) && equal(*text, *pattern)) {
            ++text;
            ++pattern;
        } else if (afterStar) {
            // Gives the last star one more character and retries. For "abcbd" and "a*bd" the star
            // first takes nothing, fails at c against d, and ends up holding "bc".
            pattern = afterStar;
            text = ++starText;
        } else {
            return false;
        }
    }
    // Stars left over match an empty run, so "a**" accepts "a".
    while (*pattern == '*' && !isEnd(*pattern))
        ++pattern;
    return isEnd(*pattern);
}

void CCharString::Assign(const char* data, int count, bool shrink) {
    if (Holds(data)) {
        // The characters move to the front before the resize, which might cut off or move the
        // place they lie in. The ranges can overlap, hence memmove.
        std::memmove(GetData(), data, static_cast<size_t>(count));
        SetSize(count + 1, shrink);
    } else {
        // The old characters need not survive.
        TNCDynamicVector<char>::SetSize(count + 1, shrink);
        std::copy_n(data, count, GetData());
    }
    GetData()[count] = 0;
}

bool CCharString::Holds(const char* data) const {
    // std::less orders unrelated pointers, where a bare < is unspecified. The range runs to the
    // capacity, not just the size.
    return GetData() && !std::less<>()(data, GetData()) && std::less<>()(data, GetData() + GetCapacity());
}

bool operator==(const CCharString& a, const CCharString& b) { return a == b.GetString(); }
bool operator==(const CCharString& a, const char* b) { return std::strcmp(a.GetString(), Safe(b)) == 0; }
bool operator==(const char* a, const CCharString& b) { return b == a; }
bool operator!=(const CCharString& a, const CCharString& b) { return !(a == b); }
bool operator!=(const CCharString& a, const char* b) { return !(a == b); }
bool operator!=(const char* a, const CCharString& b) { return !(a == b); }
bool operator<(const CCharString& a, const CCharString& b) {
    return std::strcmp(a.GetString(), b.GetString()) < 0;
}

} // namespace Brisk::Core
