#pragma once

#include "core/Ownership.h"
#include "gui/core/LightWidget.h"
#include "gui/core/Widget.h"

namespace Brisk::GUI {

// The native widget that a tree of light widgets lives in. It draws the tree, has the size of the root, and
// hands each input event to one widget of the tree, in that widget's coordinates:
//
//   mouse   the topmost enabled and sensitive widget whose drawing is hit; while a button is held, the one
//           that was pressed
//   wheel, keys   the widget with the focus, which a press gives
class CLightWidgetAdapter : public CWidget, protected CWidgetEventsTarget {
public:
    // With mode 1 the root dies with the adapter.
    CLightWidgetAdapter(ILightWidget* root, int ownershipMode);
    ~CLightWidgetAdapter() override;

    bool Create(IWidget& parent) override { return CreateInParent(parent, true, true); }

    // These are those of the light widgets.
    void Enable(bool enable) override;
    void SetMouseSensitive(bool sensitive) override;
    void SetCursor(const ICursor* cursor) override;
    ICursor* GetCursor() const override;

    bool IsPointInside(Core::C2DPoint point) const override;
    Graphics::I2DGraphics* GetGraphics() const override;
    IWidgetEventsTarget& GetEventsTarget() override { return *this; }
    IMouseTarget& GetMouseTarget() override;
    IKeyboardTarget& GetKeyboardTarget() override;

    // The root; null once it was destroyed or moved to another tree.
    virtual ILightWidget* GetLightWidget() const { return root_.Get(); }
    // Empties the root, which stays.
    void DetachLightWidget();

private:
    class CInput;

    void OnSize(const ISizeEvent& event) override;
    void OnEnable(const IEnableEvent& event) override;
    void OnDestroy(const IEvent& event) override;

    void OnRootSizeChanged() { SetSize(root_.Get()->GetSize()); }
    void OnRootEnableChanged() { Enable(root_.Get()->IsEnabled()); }
    // The root stops being the adapter's.
    ILightWidget* ReleaseRoot();

    Core::TOwnership<ILightWidget> root_;
    const std::unique_ptr<CInput> input_;
    Core::TCommand<CLightWidgetAdapter> sizeCommand_{this, &CLightWidgetAdapter::OnRootSizeChanged};
    Core::TCommand<CLightWidgetAdapter> enableCommand_{this, &CLightWidgetAdapter::OnRootEnableChanged};
};

} // namespace Brisk::GUI
