#pragma once

#include "gui/graphics/Font.h"

#include <ApplicationServices/ApplicationServices.h>

namespace Brisk::Graphics {

// In points, within what the system can draw.
double GetNativeFontSize(const IFontDescription& description);
// The caller releases the font. Null when the face name is no text that the system understands.
CTFontRef CreateNativeFont(const IFontDescription& description);
void ReadNativeFontDescription(CTFontRef font, IFontDescription& description);

inline CTFontRef ToFont(NativeHandle handle) { return static_cast<CTFontRef>(handle); }

} // namespace Brisk::Graphics
