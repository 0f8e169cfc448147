#pragma once

#include "core/CharString.h"
#include "core/serialization/XmlDataObject.h"

namespace Brisk::Audio::Plugin {

// The state of a plug-in as all host formats and preset files store it.
class CStateDocument : public Serialization::CXmlDataObject {
public:
    CStateDocument() : CXmlDataObject("Preset", 0) {}

    bool SaveToText(Core::CCharString& text) const {
        char* saved = nullptr;
        if (!CXmlDataObject::SaveToText(saved)) return false;
        text.Adopt(saved);
        return true;
    }
};

} // namespace Brisk::Audio::Plugin
