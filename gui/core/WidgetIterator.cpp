#include "gui/core/WidgetIterator.h"

#include "gui/core/Native.h"

namespace Brisk::GUI {

void CWidgetIterator::Last() { MoveTo(Private::GetNativeChildrenCount(parent_.GetNativeHandle()) - 1); }

void CWidgetIterator::MoveTo(int index) {
    // One step before the first child is as far as it goes: from there Next finds the first one.
    index_ = index < 0 ? -1 : index;
    current_ = index < 0
                   ? nullptr
                   : Private::GetOrCreateWidgetFor(Private::GetNativeChild(parent_.GetNativeHandle(), index));
}

} // namespace Brisk::GUI
