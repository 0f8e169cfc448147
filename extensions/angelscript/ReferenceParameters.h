#pragma once

#include <string>
#include <string_view>

namespace AngelScript {
class asIScriptEngine;
}

namespace Brisk::AngelScriptEngine {

// Scripts get no references that could outlive what they refer to. Many write "const string& text" all the
// same and mean "const string &in text": returns the code with that instead. The rows stay the same.
std::string ReadConstReferencesAsInput(const AngelScript::asIScriptEngine& engine, std::string_view code);

} // namespace Brisk::AngelScriptEngine
