#pragma once

#include "core/DynamicVector.h"

namespace Brisk::Core {

// The framework's string: a vector of char that holds the text with its terminating NUL, so its size is the
// length plus one. The text it hands out is never null and stays owned by the string. Where an operation
// takes `shrink`, true lets it give memory back. Null texts read as empty. One thread at a time.
class CCharString : public TDynamicVector<char> {
public:
    CCharString() = default;
    CCharString(const char* text);
    // Adopting takes over an array made with new[]; otherwise the text is copied.
    CCharString(char* text, bool adopt);
    CCharString(const CCharString& other);
    CCharString(CCharString&& other) noexcept = default;

    CCharString& operator=(const CCharString& other);
    CCharString& operator=(CCharString&& other) noexcept = default;
    CCharString& operator=(const char* text);

    void SetString(const char* text, bool shrink = true);
    void SetString(const CCharString& other, bool shrink = true) { SetString(other.GetString(), shrink); }

    // Takes over an array made with new[].
    void Adopt(char* text);
    // Hands the buffer to the caller, who frees it with delete[]; null when there is none.
    char* Detach();
    // A new copy that the caller frees with delete[]; never null.
    char* CreateCopy() const;
    // Makes room for `count` characters and keeps the text.
    void Reserve(int count, bool shrink = false);
    void Clear(bool shrink = true);
    void Truncate(int length, bool shrink = false);

    const char* GetString() const { return GetSize() > 1 ? GetData() : ""; }
    operator const char*() const { return GetString(); }
    // The writable buffer, which may be null.
    char* GetBuffer() { return GetData(); }
    int GetLength() const { return GetSize() > 0 ? GetSize() - 1 : 0; }
    bool IsEmpty() const { return GetLength() == 0; }
    // The character at `index`, the closing NUL included; null outside.
    const char* GetAt(int index) const;

    // True when at least one character was converted; otherwise the value becomes 0.
    bool ToInt(int* value, int base = 10) const;
    bool ToDouble(double* value) const;

    void Append(const char* text, bool shrink = false);
    void Append(const CCharString& other, bool shrink = false);
    void Append(const char* data, int count, bool shrink = false);
    void Insert(const char* text, int position);
    void SetLeft(const CCharString& source, int count, bool shrink = false);
    // Characters first..last, both included; a last of -1 or beyond the text means to its end.
    void SetMid(const CCharString& source, int first, int last, bool shrink = false);
    void GetSubString(int first, int last, CCharString& target) const {
        target.SetMid(*this, first, last, false);
    }
    // printf into the room there is; longer output is cut. Callers reserve first.
    void Format(const char* format, ...) __attribute__((format(printf, 2, 3)));
    // Replaces every occurrence and returns their number.
    int Replace(const char* from, const char* to);
    void ToLower();

    // Indices start at 0; -1 means not found. `start` is where the search begins.
    int Find(char c, int start = 0) const;
    int Find(const char* text, int start = 0) const;
    int ReverseFind(char c, int start = -1) const;
    int Count(const char* text) const;

    static int SafeLength(const char* s);
    static bool SafeEquals(const char* a, const char* b);
    static int FindChar(const char* s, char c, int start);
    static int ReverseFindChar(const char* s, char c, int start);
    // Characters from `start` up to the first one of `set`, or to the end.
    static int FindAnyOf(const char* s, const char* set, int start);
    // Both return the number of characters read. Without a number the value becomes 0; only a null text
    // leaves it alone. '.' is the decimal point in every locale.
    static int ParseInt(const char* s, int* value, int base = 10);
    static int ParseDouble(const char* s, double* value);
    static void ToUpper(char* s);
    static void ToUpperFirst(char* s);
    static bool HasWildcard(const char* s);
    // '*' matches any run of characters. Both texts end at their NUL or at `terminator`.
    static bool MatchWildcard(const char* text, const char* pattern, bool caseSensitive = true,
                              char terminator = 0);

private:
    // Both take texts that lie in this string, too.
    void Assign(const char* data, int count, bool shrink);
    bool Holds(const char* data) const;
};

bool operator==(const CCharString& a, const CCharString& b);
bool operator==(const CCharString& a, const char* b);
bool operator==(const char* a, const CCharString& b);
bool operator!=(const CCharString& a, const CCharString& b);
bool operator!=(const CCharString& a, const char* b);
bool operator!=(const char* a, const CCharString& b);
bool operator<(const CCharString& a, const CCharString& b);

} // namespace Brisk::Core
