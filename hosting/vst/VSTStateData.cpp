/*
 * Gathers the stored state of an absent plug-in in memory, value by value, until a plug-in reads
 * it through GetData. A complete stream starts from nothing, while a difference is laid over what
 * is held and always succeeds. The plug-in's data comes as one chunk or, without that, as numbered
 * parameters.
 */
#include "hosting/vst/VSTStateData.h"

#include "core/serialization/NamedValue.h"
#include "hosting/StoredValues.h"

#include <string>

namespace Brisk::Audio::VSTHost {

using namespace PluginHost;
using Serialization::CMemDataObject;
using Serialization::IReadDataStream;

namespace {

// So many absent parameters in a row end the search. With p0 to p9 held, it tries p10 to p73 and
// stops.
constexpr int32_t LongestGap = 64;

bool CopyDouble(const IReadDataStream& from, CMemDataObject& to, const char* name) {
    double value = 0;
    return Serialization::ReadValue(from, name, value) && to.WriteDouble(name, value);
}

bool CopyString(const IReadDataStream& from, CMemDataObject& to, const char* name) {
    char* text = nullptr;
    const bool read = from.ReadString(name, text);
    // Frees the text on every path, but only after WriteString has used it.
    const std::unique_ptr<char[]> owner(text);
    return read && to.WriteString(name, text);
}

} // namespace

bool CVSTStateData::DeSerialize(const IReadDataStream& stream) {
    // A complete state replaces all that is held.
    const bool incremental = stream.IsIncremental();
    if (!incremental) data_.Clear();

    // Not counted in complete, as version 1 has no such entry.
    CopyInt(stream, data_, "version");
    bool complete = CopyBool(stream, data_, "bypassed");
    // The operator does not short-circuit, so each value is copied even after an earlier one was
    // missing.
    complete &= CopyInt(stream, data_, "uniqueID");
    const bool hasChunk = CopyData(stream, data_, "chunk");
    int32_t version = 1;
    // Asked of the held data, not the stream: a difference may leave out a version that did not
    // change.
    data_.ReadInt("version", version);
    if (version >= Version) {
        complete &= CopyInt(stream, data_, "programNumber");
        complete &= CopyString(stream, data_, "programName");
    }
    if (hasChunk) return complete || incremental;
    // Nothing says how many there are. One that cannot be read does not end them, and a difference leaves out
    // those that stayed.
    for (int32_t i = 0, missing = 0; missing < LongestGap; ++i) {
        const std::string name = "p" + std::to_string(i);
        const bool isHeld = CopyDouble(stream, data_, name.c_str()) || data_.HasValue(name.c_str());
        missing = isHeld ? 0 : missing + 1;
    }
    return complete || incremental;
}

} // namespace Brisk::Audio::VSTHost
