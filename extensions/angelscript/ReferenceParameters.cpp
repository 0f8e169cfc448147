/*
 * Rewrites script text token by token so that constant references to value types become input
 * references. The constructor cuts up the code with the engine's tokenizer and notes enumeration
 * and typedef names. Translate then walks the tokens, keeps a stack of open parentheses to know
 * where the current parameter starts, and hands each "&" inside them to TakeReference. Text
 * reaches the result strictly from front to back, with done_ marking how far.
 */
#include "extensions/angelscript/ReferenceParameters.h"

#include <angelscript.h>

#include <algorithm>
#include <set>
#include <vector>

namespace Brisk::AngelScriptEngine {

using namespace AngelScript;

namespace {

// The tokens are views into the code, and GetStart relies on their addresses, so the code must
// outlive the object. Translate works once, as it uses up done_ and result_.
class CParameters {
public:
    CParameters(const asIScriptEngine& engine, std::string_view code) : engine_(engine), code_(code) {
        asUINT length = 1;
        for (size_t i = 0; i < code_.size(); i += length) {
            const asETokenClass kind = engine_.ParseToken(code_.data() + i, code_.size() - i, &length);
            if (kind == asTC_WHITESPACE || kind == asTC_COMMENT) continue;
            tokens_.push_back(code_.substr(i, length));
            // Finds "Color" in "enum Color" and "real" in "typedef float real". This is complete
            // before Translate starts, so a parameter may use a type declared further down.
            if (IsPreceded(1, "enum") || IsPreceded(2, "typedef")) values_.insert(tokens_.back());
        }
    }

    std::string Translate() {
        for (size_t i = 0; i < tokens_.size(); ++i) {
            const std::string_view token = tokens_[i];
            if (token == "(")
                lists_.push_back({i + 1, i > 0 && tokens_[i - 1] == "function"});
            else if (token == ")" && !lists_.empty())
                lists_.pop_back();
            else if (token == "," && !lists_.empty())
                lists_.back().parameter = i + 1;
            else if (token == "&" && !lists_.empty() && i + 1 < tokens_.size())
                TakeReference(i);
        }
        return result_.append(code_.substr(done_));
    }

private:
    struct CList {
        // The first token of the current one.
        size_t parameter;
        // Of a function without a name.
        bool isAnonymous;
    };

    // Looks from the last token back.
    bool IsPreceded(size_t distance, std::string_view token) const {
        return tokens_.size() > distance && tokens_[tokens_.size() - 1 - distance] == token;
    }
    size_t GetStart(size_t token) const { return static_cast<size_t>(tokens_[token].data() - code_.data()); }

    void TakeReference(size_t mark) {
        const auto& [first, isAnonymous] = lists_.back();
        const bool isDirected = IsDirection(tokens_[mark + 1]);
        const size_t start = GetStart(first), name = mark + 1 + isDirected;
        if (isAnonymous) {
            // There the language takes no "&in", but it finds the type by itself.
            if (name == tokens_.size() || tokens_[name] == "," || tokens_[name] == ")") return;
            // Blanks out the type and direction but keeps the name: "function(const string &in a)"
            // retains only "a" between its parentheses. One blank per character keeps the columns
            // too.
            CopyUntil(start);
            for (; done_ < GetStart(name); ++done_)
                result_ += code_[done_] == '\n' ? '\n' : ' ';
        } else if (tokens_[first] == "const" && !isDirected && IsValue(first + 1, mark)) {
            // In "const string& text" the blank after "&" already separates "in" from the name; in
            // "const string &text" the name starts right at done_, so a blank must be added.
            CopyUntil(GetStart(mark) + 1);
            result_ += GetStart(name) == done_ ? "in " : "in";
        }
    }

    void CopyUntil(size_t end) {
        result_.append(code_.substr(done_, end - done_));
        done_ = end;
    }

    static bool IsDirection(std::string_view token) {
        return token == "in" || token == "out" || token == "inout";
    }

    // The language has safe references to all other types.
    bool IsValue(size_t first, size_t end) const {
        if (values_.count(tokens_[end - 1])) return true;
        std::string type;
        for (size_t i = first; i < end; ++i)
            type += tokens_[i];
        // A negative id means the engine does not know the type, and the parameter then stays as
        // written. Numbers have an id but no type info, so a null info counts as a value.
        const int id = engine_.GetTypeIdByDecl(type.c_str());
        const asITypeInfo* const info = id >= 0 ? engine_.GetTypeInfoById(id) : nullptr;
        return id >= 0 && !(id & asTYPEID_OBJHANDLE) && (!info || !(info->GetFlags() & asOBJ_REF));
    }

    const asIScriptEngine& engine_;
    const std::string_view code_;
    std::vector<std::string_view> tokens_;
    // The names of the code's own types that are numbers: enumerations, and other names of numbers.
    std::set<std::string_view> values_;
    std::vector<CList> lists_;
    std::string result_;
    // What of the code is in the result.
    size_t done_ = 0;
};

} // namespace

std::string ReadConstReferencesAsInput(const asIScriptEngine& engine, std::string_view code) {
    return CParameters(engine, code).Translate();
}

} // namespace Brisk::AngelScriptEngine
