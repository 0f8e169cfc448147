#pragma once

#include "platform/macos/gui/core/ObjectiveC.h"

namespace Brisk::Graphics {
class IFontDescription;
}

namespace Brisk::GUI::Private {

// An NSFont for the controls of the system; the system's own when it has none like that.
CRetained MakeNSFont(const Graphics::IFontDescription& description);

} // namespace Brisk::GUI::Private
