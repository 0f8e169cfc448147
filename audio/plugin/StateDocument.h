#pragma once

#include "core/serialization/XmlDataObject.h"

namespace Brisk::Audio::Plugin {

// The state of a plug-in as all host formats and preset files store it.
class CStateDocument : public Serialization::CXmlDataObject {
public:
    CStateDocument() : CXmlDataObject("Preset", 0) {}
};

} // namespace Brisk::Audio::Plugin
