/*
 * Shortens text in passes that share one budget of bytes to remove. When spaces alone suffice,
 * only as many go as needed. Otherwise the text is split at its spaces, the words are thinned out
 * in place from the last to the first, joined, and cut if they are still too long.
 */
#include "gui/graphics/AbbreviateText.h"

#include "gui/graphics/Utf8.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

namespace Brisk::Graphics {

namespace {

// Only ASCII counts, in every locale.
bool IsSmallLetter(char c) { return c >= 'a' && c <= 'z'; }
// The test for 0 is needed because strchr also finds the terminator.
bool IsVowel(char c) { return c && std::strchr("aeiouy", c); }
bool IsPunctuation(char c) {
    const bool letterOrDigit = IsSmallLetter(c) || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9');
    // Bytes of multi-byte UTF-8 characters fail this range whether char is signed or not, so they
    // never count as punctuation.
    return c > ' ' && c < 127 && !letterOrDigit && c != '(' && c != ')';
}

std::vector<std::string> Split(const std::string& text) {
    std::vector<std::string> words(1);
    for (const char c : text) {
        if (c == ' ')
            words.emplace_back();
        else
            words.back() += c;
    }
    return words;
}

// Takes up to `excess` spaces out, from the end.
std::string RemoveSpaces(std::string text, size_t excess) {
    // Going backwards, an erase moves only characters already looked at. With 2 to remove, "read
    // the big file" becomes "read thebigfile".
    for (size_t i = text.size(); i-- > 0 && excess > 0;) {
        if (text[i] != ' ') continue;
        text.erase(i, 1);
        --excess;
    }
    return text;
}

// Removes characters from words, the last ones first, as long as the budget lasts.
class CCharacterRemover {
public:
    CCharacterRemover(std::vector<std::string>& words, size_t budget) : words_(words), budget_(budget) {}

    // Down to the character at `first` of each word.
    template <class Test>
    void Remove(size_t first, Test test) {
        ForEachWord([&](std::string& word) {
            for (size_t i = word.size(); i-- > first;)
                RemoveAt(word, i, test);
        });
    }

    // Keeps the first and, as long as possible, the last character of each word.
    template <class Test>
    void RemoveInner(Test test) {
        ForEachWord([&](std::string& word) {
            // A single character would be removed as the last one, and for an empty word size() -
            // 1 would wrap around.
            if (word.size() < 2) return;
            for (size_t i = word.size() - 1; i-- > 1;)
                RemoveAt(word, i, test);
            RemoveAt(word, word.size() - 1, test);
        });
    }

private:
    template <class Function>
    void ForEachWord(Function function) {
        std::for_each(words_.rbegin(), words_.rend(), function);
    }

    template <class Test>
    void RemoveAt(std::string& word, size_t i, Test test) {
        if (budget_ == 0 || !test(word, i)) return;
        word.erase(i, 1);
        --budget_;
    }

    std::vector<std::string>& words_;
    size_t budget_;
};

} // namespace

Core::CCharString AbbreviateText(const char* text, int length, bool removePunctuation) {
    const std::string source = text ? text : "";
    const size_t target = static_cast<size_t>(std::max(length, 0));
    if (source.size() <= target) return source.c_str();

    const size_t excess = source.size() - target;
    const auto spaces = static_cast<size_t>(std::count(source.begin(), source.end(), ' '));
    if (excess <= spaces) return RemoveSpaces(source, excess).c_str();

    std::vector<std::string> words = Split(source);
    // Joining the words drops every space, so only the rest is left to remove. For "Open large
    // file" in 8 bytes the excess is 15 - 8 = 7, less 2 spaces makes 5; the vowels use that up and
    // leave "Opnlrgfl".
    CCharacterRemover remover(words, excess - spaces);
    const auto isMinor = [=](char c) { return IsSmallLetter(c) || (removePunctuation && IsPunctuation(c)); };
    if (removePunctuation)
        remover.Remove(0, [](const std::string& word, size_t i) { return IsPunctuation(word[i]); });
    remover.Remove(1, [](const std::string& word, size_t i) { return IsVowel(word[i]); });
    // Starting at 1 keeps word[i - 1] valid. Doubled digits and capitals stay.
    remover.Remove(
        1, [&](const std::string& word, size_t i) { return word[i] == word[i - 1] && isMinor(word[i]); });
    remover.RemoveInner([&](const std::string& word, size_t i) { return isMinor(word[i]); });

    std::string result;
    for (const std::string& word : words)
        result += word;
    result.resize(GetWholeCharacters(result, target));
    return result.c_str();
}

} // namespace Brisk::Graphics
