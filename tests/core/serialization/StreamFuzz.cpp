/*
 * Checks that whatever was read from a text as XML stays the same once it has been saved, in modes
 * 0 to 2. Three things built from the text are compared: the printed document, a CState and a
 * CMemDataObject. Both sides of a comparison are our own output, since the first load may drop
 * part of the input.
 */
#include "tests/core/serialization/StreamFuzz.h"

#include "tests/core/serialization/SampleState.h"
#include "tests/core/serialization/TestStreams.h"

#include <string>

namespace Brisk::Sample {
namespace {

using Serialization::CXmlDataObject;

std::string Save(const Serialization::ISerialize& object, int mode) {
    CXmlDataObject xml("Preset", mode);
    object.Serialize(xml);
    return ToText(xml);
}

// Loads what was saved, and saves it again.
template <class Object>
std::string SaveAgain(const std::string& text, int mode) {
    CXmlDataObject xml("Preset", mode);
    Object object;
    if (xml.LoadFromText(text.data(), text.size())) object.DeSerialize(xml);
    return Save(object, mode);
}

} // namespace

// A text that does not load gives null, as there is nothing to compare.
const char* CheckText(const char* text, size_t size) {
    for (int mode = 0; mode < 3; ++mode) {
        CXmlDataObject xml("Preset", mode);
        if (!xml.LoadFromText(text, size)) return nullptr;

        const std::string printed = ToText(xml);
        CXmlDataObject again("Preset", mode);
        if (!again.LoadFromText(printed.data(), printed.size())) return "a printed document does not load";
        if (ToText(again) != printed) return "a printed document changed";

        CState state;
        // The result is ignored: a state read only in part must survive saving too.
        state.DeSerialize(xml);
        const std::string saved = Save(state, mode);
        if (SaveAgain<CState>(saved, mode) != saved) return "a saved state changed";

        Serialization::CMemDataObject memory;
        memory.DeSerialize(xml);
        const std::string stored = Save(memory, mode);
        if (SaveAgain<Serialization::CMemDataObject>(stored, mode) != stored)
            return "a memory object changed";
    }
    return nullptr;
}

} // namespace Brisk::Sample
