#include "gui/core/Cursor.h"

#include "gui/core/Native.h"

namespace Brisk::GUI {

void CCursor::SetNativeHandle(NativeHandle cursor) {
    cursor_ = cursor ? std::shared_ptr<void>(cursor, Private::ReleaseNativeCursor) : nullptr;
}

} // namespace Brisk::GUI
