/*
 * Passes what the portable widget classes are asked on to a native half, which holds the view, the
 * focus flags, the timer provider and the thread invoker. The half is shared and may outlive the
 * widget, so it learns its owner at construction and must forget it at destruction. CWidget lets
 * the half create a view, while CWidgetAdapter makes it adopt one that exists already.
 */
#include "gui/core/Widget.h"

#include "gui/core/Cursor.h"
#include "gui/core/Native.h"
#include "gui/core/WidgetAdapter.h"
#include "platform/macos/gui/core/NativeWidget.h"

#include <algorithm>

namespace Brisk::GUI {

// Makes a plain half when none is given, so the other methods use half_ without a test.
CWidgetBase::CWidgetBase(std::shared_ptr<Private::CNativeWidget> half)
    : half_(half ? std::move(half) : std::make_shared<Private::CNativeWidget>()) {
    half_->SetOwner(*this);
}

CWidgetBase::~CWidgetBase() { half_->ForgetOwner(); }

bool CWidgetBase::HasFocus() const { return half_->hasFocus; }

void CWidgetBase::SetAlpha(float alpha) {
    Private::Send(half_->GetView(), "setAlphaValue:", std::max(0.0f, std::min(alpha, 1.0f)));
    CWidgetRoot::SetAlpha(alpha);
}

void CWidgetBase::Invalidate(const Core::C2DRectangle& rectangle) { half_->Invalidate(&rectangle); }
// A null rectangle stands for the whole view.
void CWidgetBase::InvalidateAll() { half_->Invalidate(nullptr); }

bool CWidgetBase::IsKeyboardFocusable() const { return half_->acceptsKeyView; }
void CWidgetBase::SetKeyboardFocusable(bool focusable) { half_->acceptsKeyView = focusable; }
void CWidgetBase::SetPaintBufferMode(int32_t mode) { half_->SetPaintBufferMode(mode); }
void CWidgetBase::SetRefreshPosting(bool posting) { half_->postsRefresh = posting; }

void CWidgetBase::Destroy() { half_->Destroy(); }
System::ITimerProvider& CWidgetBase::GetTimerProvider() const { return half_->timerProvider; }
System::IThreadInvoker& CWidgetBase::GetThreadInvoker() const { return half_->threadInvoker; }

// The cast gives null for a null event or one of another kind, which is then ignored.
void CWidgetBase::ProcessDefault(INativeEvent* event) {
    if (auto* const message = dynamic_cast<Private::CNativeMessage*>(event)) message->CallDefault();
}

CWidget::CWidget(std::shared_ptr<Private::CNativeWidget> half) : CWidgetBase(std::move(half)) {
    const CCursor arrow(Private::GetNativeStandardCursor(0));
    SetCursor(&arrow);
}

bool CWidget::CreateInNativeParent(NativeHandle parent, bool, bool) { return half_->Create(parent); }

// An alpha below 1 decides first, then the graphics if there are any, and only without them the
// default of the half.
bool CWidget::IsTransparent() const {
    if (GetAlpha() < 1) return true;
    const Graphics::I2DGraphics* const graphics = GetGraphics();
    return graphics ? graphics->IsTransparent() : !half_->IsOpaqueByDefault();
}

CWidgetAdapter::CWidgetAdapter(NativeHandle view) : CWidgetBase(nullptr) {
    half_->Adopt(static_cast<id>(view));
    CPendingCommandList::GetInstance().Add(this);
}

CWidgetAdapter::~CWidgetAdapter() {
    // Named with its class because a destructor no longer reaches overrides in derived classes.
    CWidgetAdapter::DetachObject();
    CPendingCommandList::GetInstance().Remove(this);
}

void CWidgetAdapter::DetachObject() { half_->Unlink(); }

} // namespace Brisk::GUI
