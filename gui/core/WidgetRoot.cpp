/*
 * Answers for a native widget through the functions of Native.h. Questions of place and size fall
 * back on the stored position_ and size_ while native_ is null. Parents and children are looked up
 * in the system at each call, not kept here.
 */
#include "gui/core/WidgetRoot.h"

#include "gui/core/Native.h"
#include "gui/core/WidgetIterator.h"

#include <utility>

namespace Brisk::GUI {

// The braces null the whole table first: a function added to CNativeCalls but not set here stays
// null, and calling it would crash.
const CObjectRoot::CNativeCalls CWidgetRoot::NativeCalls = [] {
    CNativeCalls calls{};
    calls.getWindow = Private::GetNativeWidgetWindow;
    calls.enable = Private::SetNativeWidgetEnabled;
    calls.setVisible = Private::SetNativeWidgetVisible;
    calls.isShown = Private::IsNativeWidgetShown;
    calls.bringToFront = Private::BringNativeWidgetToFront;
    calls.setFocus = Private::SetNativeWidgetFocus;
    calls.hasFocus = Private::NativeWidgetHasFocus;
    calls.setPosition = Private::SetNativeWidgetPosition;
    calls.offset = Private::OffsetNativeWidget;
    calls.getPosition = Private::GetNativeWidgetPosition;
    calls.setSize = Private::SetNativeWidgetSize;
    calls.getSize = Private::GetNativeWidgetSize;
    return calls;
}();

CWidgetRoot::CWidgetRoot() : CObjectRoot(NativeCalls) {}
// Derived parts are gone by now, so listeners can reach the state kept here and in CObjectRoot but
// no override of a derived class.
CWidgetRoot::~CWidgetRoot() { deletedEvent_.Notify(); }

bool CWidgetRoot::IsTransparent() const { return !Private::IsNativeWidgetOpaque(native_); }
bool CWidgetRoot::HitTest(Core::C2DPoint point) const { return Private::NativeWidgetHitTest(native_, point); }

void CWidgetRoot::InvalidateAll() {
    if (native_ && IsShown()) Invalidate(GetClientRect());
}

// Keeps a clone, so the caller's cursor may end earlier. Null drops the present one.
void CWidgetRoot::SetCursor(const ICursor* cursor) { cursor_.reset(cursor ? cursor->Clone() : nullptr); }

IWidget* CWidgetRoot::GetParent() const {
    return Private::GetOrCreateWidgetFor(Private::GetNativeParentView(native_));
}

void CWidgetRoot::SetParent(IWidget& parent) {
    Private::SetNativeWidgetParent(native_, parent.GetNativeHandle());
}

// The caller deletes the iterator, and must call First before GetCurrent: it starts without a
// child.
Containers::IIterator<IWidget>* CWidgetRoot::GetChildren() const { return new CWidgetIterator(*this); }

void CWidgetRoot::MoveAbove(IWidget& sibling) {
    Private::PlaceNativeWidgetAbove(native_, sibling.GetNativeHandle());
}

Core::C2DPoint CWidgetRoot::GetNativePosition() const {
    return native_ ? Private::GetNativeWidgetPosition(native_) : GetScreenPosition();
}

Core::C2DPoint CWidgetRoot::GetScreenPosition() const {
    return native_ ? Private::GetNativeWidgetScreenPosition(native_) : position_;
}

// native_ is null before the system begins, so whatever calls back meanwhile finds IsCreated false
// and gets stored values.
void CWidgetRoot::Destroy() { Private::DestroyNativeWidget(std::exchange(native_, nullptr)); }

Core::C2DSize CWidgetRoot::GetClientSize() const {
    return native_ ? Private::GetNativeWidgetClientSize(native_) : size_;
}

Core::C2DRectangle CWidgetRoot::GetClientRect() const {
    return native_ ? Private::GetNativeWidgetClientRect(native_) : Core::C2DRectangle({}, size_);
}

} // namespace Brisk::GUI
