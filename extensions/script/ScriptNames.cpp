#include "extensions/script/ScriptNames.h"

#include "core/system/FileReader.h"
#include "extensions/angelscript/ScriptFiles.h"

#include <cctype>
#include <set>
#include <string_view>
#include <vector>

namespace Brisk::AppEngineAngelScript {
namespace {

// Far beyond any id.
constexpr size_t MaxLength = 1000;

bool IsPartOfWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Calls the function with the text of each #include.
template <class Function>
void ForEachInclude(const std::string& code, Function function) {
    constexpr std::string_view directive = "#include";
    for (size_t i = 0; (i = code.find(directive, i)) != std::string::npos;) {
        i += directive.size();
        const size_t start = code.find_first_not_of(" \t", i);
        if (start == std::string::npos || (code[start] != '"' && code[start] != '\'')) continue;
        const size_t end = code.find(code[start], start + 1);
        if (end != std::string::npos) function(code.substr(start + 1, end - start - 1));
    }
}

} // namespace

// "list[i].value" needs the value in all items of the list, and what it is in.
void ExposeNames(const std::string& code, AppEngine::ISkinModelExposure& exposure) {
    std::string id;
    bool isMember = false;
    // What stands before the brackets that are open.
    std::vector<std::string> lists;
    for (size_t i = 0; i < code.size(); ++i) {
        const char c = code[i];
        if (IsPartOfWord(c)) {
            const size_t start = i;
            while (i + 1 < code.size() && IsPartOfWord(code[i + 1]))
                ++i;
            const std::string word = code.substr(start, i + 1 - start);
            if (!isMember || id.size() + word.size() > MaxLength) id.clear();
            if (!id.empty()) id += '.';
            id += word == "defaultValue" ? "default" : word;
            exposure.AddExposed(id.c_str());
            isMember = false;
        } else if (c == '.') {
            isMember = true;
        } else if (c == '[') {
            lists.push_back(std::exchange(id, ""));
        } else if (c == ']' && !lists.empty()) {
            id = std::move(lists.back());
            lists.pop_back();
            if (!id.empty()) exposure.AddExposed((id += "[*]").c_str());
        } else if (!std::isspace(static_cast<unsigned char>(c))) {
            id.clear();
        }
    }
}

void ExposeNamesInFile(const std::string& path, const std::string& folder,
                       AppEngine::ISkinModelExposure& exposure) {
    AngelScriptEngine::CScriptFiles files;
    files.SetFolder(folder);
    std::set<std::string> known;
    std::vector<std::string> waiting{path};
    while (!waiting.empty()) {
        const std::string file = files.Find(waiting.back(), AngelScriptEngine::CScriptFiles::EUse::Read);
        waiting.pop_back();
        std::string code;
        if (file.empty() || !known.insert(file).second || !System::ReadFile(file.c_str(), code)) continue;
        ExposeNames(code, exposure);
        ForEachInclude(code, [&](const std::string& name) {
            waiting.push_back(files.GetIncludePath(file.c_str(), name.c_str()));
        });
    }
}

} // namespace Brisk::AppEngineAngelScript
