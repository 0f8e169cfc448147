#pragma once

namespace AngelScript {
class asIScriptEngine;
}

namespace Brisk::AngelScriptEngine {

// Lets scripts draw: the constants of OpenGL 1.1, and its functions as far as they take and return only
// numbers. They act on the context that is current. Once for an engine.
void RegisterOpenGLApi(AngelScript::asIScriptEngine& engine);

} // namespace Brisk::AngelScriptEngine
