#pragma once

#include "gui/core/WidgetRoot.h"

#include <memory>

namespace Brisk::GUI {

namespace Private {
class CNativeWidget;
}

// A native widget with its view, or without one yet. Native.h tells how the two halves work together.
class CWidgetBase : public CWidgetRoot {
public:
    ~CWidgetBase() override;

    bool HasFocus() const override;
    void SetAlpha(float alpha) override;
    void Invalidate(const Core::C2DRectangle& rectangle) override;
    void InvalidateAll() override;
    bool IsKeyboardFocusable() const override;
    void SetKeyboardFocusable(bool focusable) override;
    void SetPaintBufferMode(int32_t mode) override;
    void SetRefreshPosting(bool posting) override;

    void Destroy() override;
    System::ITimerProvider& GetTimerProvider() const override;
    System::IThreadInvoker& GetThreadInvoker() const override;
    // Any thread. False without a view.
    bool IsInvokerThread() const { return GetThreadInvoker().IsInvokerThread(); }

protected:
    friend class Private::CNativeWidget;

    // A class with a view of its own kind brings its own half.
    explicit CWidgetBase(std::shared_ptr<Private::CNativeWidget> half);

    void ProcessDefault(INativeEvent* event) override;

    const std::shared_ptr<Private::CNativeWidget> half_;
};

} // namespace Brisk::GUI
