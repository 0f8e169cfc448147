#pragma once

#include "gui/core/Widget.h"

namespace Brisk::GUI {

class IButton : public virtual IWidget {
public:
    // The default button of a window is drawn as such and pressed by the Return key. False does nothing on a
    // button that is not the default.
    virtual void SetDefault(bool isDefault) = 0;
    // As if the user had pressed it.
    virtual void Click() = 0;
};

class IButtonEventsHandler {
public:
    virtual ~IButtonEventsHandler() = default;
    virtual void OnClick() = 0;
};

namespace Widgets {

// The system's push button.
class CButton : public CWidget, public virtual IButton {
public:
    CButton();
    bool Create(IWidget& parent) override;

    void SetText(const char* text);
    const char* GetText() const;
    // Once for every click.
    Core::IEventProvider& GetClickEvent() const;

    void SetDefault(bool isDefault) override;
    void Click() override;
};

// The system's check box.
class CCheckBoxBase : public CWidget {
public:
    CCheckBoxBase();
    bool Create(IWidget& parent) override;

    void SetText(const char* text);
    const char* GetText() const;
    // Looks like a button that stays down while checked.
    void SetPushButtonStyle(bool push);

    bool IsChecked() const;
    // Notifies nobody.
    void SetChecked(bool checked);
    // After a click of the user and after the handler; both see the new state.
    Core::IEventProvider& GetValueChangedEvent() const;

    virtual IButtonEventsHandler& GetEventsHandler() = 0;
};

} // namespace Widgets

} // namespace Brisk::GUI
