#pragma once

#include "core/Geometry.h"
#include "platform/win32/WindowsApi.h"

namespace Brisk::Graphics {

// Fills a bitmap of ours with a part of another one, smoothly scaled; both have alpha. False when the system
// cannot do it, as on a thread without COM: then nothing is changed.
bool ScaleBitmap(HBITMAP source, const Core::C2DRectangle& part, HBITMAP target);

} // namespace Brisk::Graphics
