#pragma once

#include "gui/graphics/2DGraphics.h"
#include "gui/graphics/Bitmap.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <memory>

namespace Brisk::GUI::Private {

// Draws what the system wants to see again of the view; call it from the view's drawRect:. The drawing goes
// to a bitmap first, so that it looks the same on every system. With a buffer that bitmap stays there for the
// next time.
void DrawOnView(id view, Graphics::I2DGraphics& graphics, const NSRect& rectangle, bool isTransparent,
                std::unique_ptr<Graphics::CDIBBitmap>* buffer);

} // namespace Brisk::GUI::Private
