#include "gui/core/Widget.h"

#include "gui/core/Native.h"
#include "gui/core/WidgetAdapter.h"
#include "platform/win32/gui/core/NativeWidget.h"

namespace Brisk::GUI {

using namespace Private;

CWidgetBase::CWidgetBase(std::shared_ptr<CNativeWidget> half)
    : half_(half ? std::move(half) : std::make_shared<CNativeWidget>()) {
    half_->SetOwner(*this);
}

CWidgetBase::~CWidgetBase() { half_->ForgetOwner(); }

bool CWidgetBase::HasFocus() const { return half_->hasFocus; }

void CWidgetBase::SetAlpha(float alpha) {
    // Children show it when they are drawn.
    if (native_ && !IsChildWindow(half_->GetWindow())) SetNativeWindowAlpha(native_, alpha);
    CWidgetRoot::SetAlpha(alpha);
}

void CWidgetBase::Invalidate(const Core::C2DRectangle& rectangle) { half_->Invalidate(&rectangle); }
void CWidgetBase::InvalidateAll() { half_->Invalidate(nullptr); }

bool CWidgetBase::IsKeyboardFocusable() const { return half_->IsTabStop(); }
void CWidgetBase::SetKeyboardFocusable(bool focusable) { half_->SetTabStop(focusable); }
void CWidgetBase::SetPaintBufferMode(int32_t mode) { half_->SetPaintBufferMode(mode); }
void CWidgetBase::SetRefreshPosting(bool posting) { half_->postsRefresh = posting; }

void CWidgetBase::Destroy() { half_->Destroy(); }
System::ITimerProvider& CWidgetBase::GetTimerProvider() const { return half_->timerProvider; }
System::IThreadInvoker& CWidgetBase::GetThreadInvoker() const { return half_->threadInvoker; }

void CWidgetBase::ProcessDefault(INativeEvent* event) {
    if (auto* const message = dynamic_cast<CWin32NativeEvent*>(event)) half_->ProcessDefault(*message);
}

CWidget::CWidget(std::shared_ptr<CNativeWidget> half) : CWidgetBase(std::move(half)) {
    const CCursor arrow(GetNativeStandardCursor(0));
    SetCursor(&arrow);
}

bool CWidget::CreateInNativeParent(NativeHandle parent, bool clipChildren, bool doubleClicks) {
    return half_->Create(ToWindow(parent), clipChildren,
                         doubleClicks ? CNativeWidget::EClass::DoubleClicks : CNativeWidget::EClass::Plain);
}

bool CWidget::IsTransparent() const {
    if (IsCreated() && !IsChildWindow(half_->GetWindow())) return false;
    if (GetAlpha() < 1) return true;
    const Graphics::I2DGraphics* const graphics = GetGraphics();
    return graphics ? graphics->IsTransparent() : !IsCreated();
}

CWidgetAdapter::CWidgetAdapter(NativeHandle view) : CWidgetBase(nullptr) {
    half_->Adopt(ToWindow(view));
    CPendingCommandList::GetInstance().Add(this);
}

CWidgetAdapter::~CWidgetAdapter() {
    CWidgetAdapter::DetachObject();
    CPendingCommandList::GetInstance().Remove(this);
}

void CWidgetAdapter::DetachObject() { half_->Unlink(); }

} // namespace Brisk::GUI
