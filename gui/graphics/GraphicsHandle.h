#pragma once

namespace Brisk::Graphics {

// An object of the system's graphics: a CGContextRef, CGImageRef, CTFontRef or HIShapeRef on macOS, an HDC,
// HBITMAP, HFONT or HRGN on Windows. Null where there is none.
using NativeHandle = void*;

} // namespace Brisk::Graphics
