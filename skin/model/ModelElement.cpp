/*
 * Handles the elements that steer the building of a model instead of adding objects to it. MODEL
 * brackets the rest: its start prepares the factory, and its end compiles what the elements
 * between have gathered. The lists and scripts use the first pass to note the ids they need, so
 * that those objects can be reached by name in the second.
 */
#include "core/system/FilePath.h"
#include "skin/model/ModelElements.h"
#include "skin/model/SkinModelFactory.h"

// The elements that are not objects: MODEL itself, the lists of saved and exposed objects, and scripts.
namespace Brisk::AppEngine {
namespace {

using Attributes = Containers::IConstNamedAttributes;

bool BeginModel(CSkinModelFactory& factory, const Attributes& attributes) {
    return factory.OnModelBegin(attributes);
}

bool EndModel(CSkinModelFactory& factory) { return factory.Compile(false); }

bool ParsePersistent(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const ids = attributes.GetValue("param_ids");
    // Only one attribute counts, and "param_ids" goes first. The first pass notes the ids of both.
    factory.AddPersistentObject(ids ? ids : attributes.GetValue("object_ids"));
    return true;
}

bool ParseExposed(CSkinModelFactory& factory, const Attributes& attributes) {
    factory.AddExposedObject(attributes.GetValue("object_ids"));
    return true;
}

bool PreParseIds(CSkinModelFactory& factory, const Attributes& attributes) {
    factory.ExposeIdList(attributes.GetValue("object_ids"));
    factory.ExposeIdList(attributes.GetValue("param_ids"));
    return true;
}

// Relative to the skin, whichever file the element is in.
std::string GetScriptPath(const CSkinModelFactory& factory, const char* source) {
    // With the root folder "skins/dark" and the source "main.js" the script is "main.js" in that
    // folder, even if the element is in a file of a subfolder.
    System::CFilePath path(factory.GetParser().GetRootFolder());
    path.Append(source);
    return path.GetString();
}

bool PreParseScript(CSkinModelFactory& factory, const Attributes& attributes) {
    const char* const source = attributes.GetValue("src");
    const IAppScriptEngineFactory* const scripts = CSkinModelFactory::GetExtensions().scriptEngineFactory;
    // Without a script engine there is nothing to expose, and ParseScript gives the warning later.
    if (source && scripts)
        scripts->ExposeObjectsOfFile(GetScriptPath(factory, source).c_str(),
                                     factory.GetParser().GetRootFolder(), factory.GetExposure());
    return true;
}

bool ParseScript(CSkinModelFactory& factory, const Attributes& attributes) {
    // An outer model means that this is an item of a collection.
    if (factory.GetOuterModel()) {
        factory.Warn("cannot use SCRIPT tag inside of a collection.");
        return false;
    }
    const char* const source = attributes.GetValue("src");
    if (!source) return factory.Fail("SCRIPT: missing mandatory src attribute.");
    IAppScriptEngine* const engine = factory.GetScriptEngine();
    if (!engine) {
        factory.Warn("SCRIPT: current engine does not supports scripts.");
        // A skin with scripts still loads without an engine, so this is no failure, unlike a
        // missing "src".
        return true;
    }
    return engine->LoadScript(GetScriptPath(factory, source).c_str(), factory.GetMessageLog());
}

// After the name come the functions for the second pass, the first pass and the closing tag. Only
// MODEL needs the last.
const CModelElements elements{
    {"MODEL", BeginModel, nullptr, EndModel},
    {"PERSISTENT_PARAMS", ParsePersistent, PreParseIds},
    {"PERSISTENT_OBJECTS", ParsePersistent, PreParseIds},
    {"EXPOSED_OBJECTS", ParseExposed, PreParseIds},
    {"SCRIPT", ParseScript, PreParseScript},
};

} // namespace
} // namespace Brisk::AppEngine
