#pragma once

#include "core/CharString.h"
#include "core/Ownership.h"
#include "gui/core/DefaultButtonManager.h"
#include "gui/core/ObjectRoot.h"

namespace Brisk::GUI {

// The half of every top-level window that is the same on all systems. Positions are on the screen.
class CWindowRoot : public CObjectRoot, public virtual IWindow {
public:
    CWindowRoot();
    ~CWindowRoot() override;

    bool IsTransparent() const override;

    NativeHandle GetNativeHandle() const override { return native_; }
    void ShowOnTop() override;
    Core::IEventProvider& GetClosedByUserEvent() const override { return closedByUserEvent_; }
    Core::IEventProvider& GetMovedEvent() const override { return movedEvent_; }
    void SetTitle(const char* title) override;
    const char* GetTitle() const override;
    IWidget* GetContentWidget() const override;
    void SetContentWidget(IWidget* widget, int ownershipMode) override;
    CDefaultButtonManager& GetDefaultButtonManager() override { return defaultButtons_; }
    void SetCloseOnEscape(bool close) override { closeOnEscape_ = close; }

    // (0, 0) while there is no window of the system; the same holds for the client area.
    Core::C2DSize GetSize() const override;
    void Destroy() override;
    Core::C2DSize GetClientSize() const override;
    Core::C2DRectangle GetClientRect() const override;

    // Makes the client area as large as the content.
    void FitToContent();

protected:
    void ShowAlpha() override;

    mutable Core::CEventProvider closedByUserEvent_;
    mutable Core::CEventProvider movedEvent_;
    mutable Core::CCharString title_;
    bool closeOnEscape_ = false;

private:
    static const CNativeCalls NativeCalls;

    void ReleaseContent();
    void OnContentDeleted();

    Core::TOwnership<IWidget> content_;
    Core::TCommand<CWindowRoot> fitCommand_{this, &CWindowRoot::FitToContent};
    Core::TCommand<CWindowRoot> contentDeletedCommand_{this, &CWindowRoot::OnContentDeleted};
    CDefaultButtonManager defaultButtons_;
};

} // namespace Brisk::GUI
