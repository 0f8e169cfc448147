/*
 * Compiles the input as a whole script file, then runs the same text as loose statements in a new
 * module, with a limit on the run time against endless loops.
 */
#include "extensions/angelscript/ASEngine.h"

#include <cstdint>
#include <string>

extern "C" __attribute__((visibility("default"))) int LLVMFuzzerTestOneInput(const uint8_t* data,
                                                                             size_t size) {
    using Brisk::AngelScriptEngine::CASEngine;
    const std::string code(reinterpret_cast<const char*>(data), size);
    CASEngine engine;
    if (!engine.Init()) return 0;
    engine.SetMaxRunTime(100);
    if (engine.AddScriptSection("file", code.c_str())) engine.Build();
    engine.StartNewModule("");
    engine.ExecuteString(code.c_str());
    return 0;
}
