/*
 * Gives scripts a "file" type whose objects can open only paths that pass a check. Register
 * describes the type to the engine and binds most methods straight to the library's CScriptFile,
 * but routes "open" through this object. A script's call thus arrives in Open, which derives the
 * use from the mode, asks Find for the permitted path and opens that one. GetIncludePath stands
 * apart: it builds the path of an included script from the including one and does not call Find.
 */
#include "extensions/angelscript/ScriptFiles.h"

#include "core/system/ChosenFiles.h"
#include "core/system/FilePath.h"
#include "core/system/SpecialFolders.h"

#include <angelscript.h>
#include <angelscript/scriptfile.h>

namespace Brisk::AngelScriptEngine {

using namespace AngelScript;

std::string CScriptFiles::Find(const std::string& name, EUse use) const {
    System::CFilePath file(name.c_str());
    file.Normalize();
    if (HasFolder()) file.MakeAbsolute(folders_.GetFolder().c_str());
    // The tests below look at the resolved path, and the same string is returned, so a caller
    // should open the result and not the name it passed in.
    const std::string found = System::CFilePath::Resolve(file.GetString());
    const char* const path = found.c_str();
    const bool isInReach = use == EUse::Read ? folders_.MayRead(path) : folders_.IsOwn(path);
    // A choice by the user is a second way in, beside the skin's folders. The exclusion of the
    // application data folder limits this way alone: a path that isInReach accepts passes even
    // there.
    const System::CChosenFiles& chosen = System::CChosenFiles::OfThisSession();
    // Whoever chooses his home folder means nothing that programs keep there.
    const bool isChosen = (use == EUse::Read ? chosen.Has(path) : chosen.HasItself(path)) &&
                          !System::CFilePath::IsInside(path, System::GetUserAppDataFolder().c_str());
    if (!isInReach && !isChosen) return {};
    // A pipe or a device would keep the host waiting.
    return System::CFilePath::Exists(path) && !System::CFilePath::IsFile(path) ? "" : found;
}

std::string CScriptFiles::GetIncludePath(const char* script, const char* name) {
    System::CFilePath folder(script), path(name);
    folder.Normalize();
    folder.Adopt(folder.GetFolder());
    path.Normalize();
    // Nothing is put between the two parts, so the folder has to end with its separator:
    // "skins/a/" and "util.as" give "skins/a/util.as". An absolute name ignores the folder.
    return std::string(path.IsAbsolute() ? "" : folder.GetString()) + path.GetString();
}

// Only the exact mode "r" counts as reading; any other text is held to the stricter rule for
// writing.
int CScriptFiles::Open(CScriptFile& file, const std::string& path, const std::string& mode) {
    // The strings of scripts are aligned for them alone.
    const std::string found =
        Find(std::string(path.data(), path.size()), mode == "r" ? EUse::Read : EUse::Write);
    if (!found.empty()) return file.Open(found, mode);
    // As a file that is missing: the one before is closed.
    file.Close();
    return -1;
}

// As the library's add-on has it, but for "open".
bool CScriptFiles::Register(asIScriptEngine& engine) {
    constexpr const char* type = "file";
    // The declarations mention "string", so the engine must know that type before Register runs,
    // or these registrations fail.
    const struct {
        const char* declaration;
        asSFuncPtr function;
    } methods[] = {
        {"int close()", asMETHOD(CScriptFile, Close)},
        {"int getSize() const", asMETHOD(CScriptFile, GetSize)},
        {"bool isEndOfFile() const", asMETHOD(CScriptFile, IsEOF)},
        {"string readString(uint)", asMETHOD(CScriptFile, ReadString)},
        {"string readLine()", asMETHOD(CScriptFile, ReadLine)},
        {"int64 readInt(uint)", asMETHOD(CScriptFile, ReadInt)},
        {"uint64 readUInt(uint)", asMETHOD(CScriptFile, ReadUInt)},
        {"float readFloat()", asMETHOD(CScriptFile, ReadFloat)},
        {"double readDouble()", asMETHOD(CScriptFile, ReadDouble)},
        {"int writeString(const string &in)", asMETHOD(CScriptFile, WriteString)},
        {"int writeInt(int64, uint)", asMETHOD(CScriptFile, WriteInt)},
        {"int writeUInt(uint64, uint)", asMETHOD(CScriptFile, WriteUInt)},
        {"int writeFloat(float)", asMETHOD(CScriptFile, WriteFloat)},
        {"int writeDouble(double)", asMETHOD(CScriptFile, WriteDouble)},
        {"int getPos() const", asMETHOD(CScriptFile, GetPos)},
        {"int setPos(int)", asMETHOD(CScriptFile, SetPos)},
        {"int movePos(int)", asMETHOD(CScriptFile, MovePos)},
    };
    CScriptFile* (*const create)() = [] { return new CScriptFile; };
    // Comes first, because everything below attaches to the type by its name. In each later step
    // the call stands left of "&& ok", so it still runs after a failure, and one failure makes the
    // final result false.
    bool ok = engine.RegisterObjectType(type, 0, asOBJ_REF) >= 0;
    ok = engine.RegisterObjectBehaviour(type, asBEHAVE_FACTORY, "file @f()", asFunctionPtr(create),
                                        asCALL_CDECL) >= 0 &&
         ok;
    for (const auto& [behaviour, function] : {std::pair(asBEHAVE_ADDREF, asMETHOD(CScriptFile, AddRef)),
                                              std::pair(asBEHAVE_RELEASE, asMETHOD(CScriptFile, Release))})
        ok =
            engine.RegisterObjectBehaviour(type, behaviour, "void f()", function, asCALL_THISCALL) >= 0 && ok;
    // The engine calls Open on this object and passes the script's file as the first argument.
    ok = engine.RegisterObjectMethod(type, "int open(const string &in, const string &in)",
                                     asMETHOD(CScriptFiles, Open), asCALL_THISCALL_OBJFIRST, this) >= 0 &&
         ok;
    for (const auto& [declaration, function] : methods)
        ok = engine.RegisterObjectMethod(type, declaration, function, asCALL_THISCALL) >= 0 && ok;
    return engine.RegisterObjectProperty(type, "bool mostSignificantByteFirst",
                                         asOFFSET(CScriptFile, mostSignificantByteFirst)) >= 0 &&
           ok;
}

} // namespace Brisk::AngelScriptEngine
