/*
 * Places a widget in a window or on a light widget by finding the native parent and passing it to
 * Create. It also keeps a drawing's size in step before there is a view, and decides which points
 * take the mouse.
 */
#include "gui/core/Widget.h"

#include "gui/core/LightWidget.h"

namespace Brisk::GUI {

bool CWidget::CreateInWindow(IWindow& window) {
    IWidget* const parent = window.GetContentWidget();
    const bool created = parent && Create(*parent);
    // Done even when creation failed.
    window.SetContentWidget(this, 0);
    return created;
}

bool CWidget::CreateOnLightWidget(ILightWidget& parent) {
    IWidget* const host = parent.GetHostWidget();
    if (!host) return false;
    // Set before Create, so that the new view can start there.
    SetPosition(parent.GetPositionInHost());
    return Create(*host);
}

bool CWidget::CreateInParent(IWidget& parent, bool clipChildren, bool doubleClicks) {
    return CreateInNativeParent(parent.GetNativeHandle(), clipChildren, doubleClicks);
}

void CWidget::SetSize(Core::C2DSize size) {
    // Once there is a view the drawing follows the view.
    Graphics::I2DGraphics* const graphics = GetGraphics();
    if (!IsCreated() && graphics) graphics->SetSize(size);
    CWidgetBase::SetSize(size);
}

bool CWidget::IsPointInside(Core::C2DPoint point) const {
    if (!IsMouseSensitive()) return false;
    Graphics::I2DGraphics* const graphics = GetGraphics();
    // Just a transparent widget with a drawing asks the drawing; others take the mouse everywhere.
    return !graphics || !IsTransparent() || graphics->HitTest(point);
}

} // namespace Brisk::GUI
