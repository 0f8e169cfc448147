#pragma once

#include "gui/core/Widget.h"

namespace Brisk::Graphics {
class IFont;
}

namespace Brisk::GUI {

// Hears what the user picks, in this order. Not every system tells the end of every choice.
class IDropDownListEventsHandler {
public:
    virtual ~IDropDownListEventsHandler() = default;
    virtual void OnBeginSelect() = 0;
    virtual void OnSelect(int index) = 0;
    virtual void OnEndSelect() = 0;
};

namespace Widgets {

// The system's drop-down list. Its items live in the system's control: they can be added once it is created.
class CDropDownListWidgetBase : public CWidget {
public:
    CDropDownListWidgetBase();
    bool Create(IWidget& parent) override;

    // Room for a long list, with the length of all its texts.
    void ReserveItems(int count, int textBytes);
    // Returns the index of the new item, -1 when there is none.
    int AddItem(const char* text) { return InsertItem(-1, text); }
    // The same before another item; -1 for the end.
    int InsertItem(int index, const char* text);
    // Nothing is selected any more when that was the selected one.
    void RemoveItem(int index);
    void RemoveAllItems();
    int GetItemsCount() const;
    // Notifies nobody.
    void SetSelectedIndex(int index);
    // -1 when nothing is selected.
    int GetSelectedIndex() const;
    // Keeps a font of its own.
    void SetFont(const Graphics::IFont& font);
    // What it writes in, chosen or not.
    const Graphics::IFont& GetFont() const;

    // Called after the list shows the new choice.
    virtual IDropDownListEventsHandler& GetEventsHandler() = 0;
};

// A drop-down list with an event for every choice of the user.
class CDropDownList : public CDropDownListWidgetBase {
public:
    Core::IEventProvider& GetEventProvider() const { return eventsHandler_.selected; }
    IDropDownListEventsHandler& GetEventsHandler() override { return eventsHandler_; }

private:
    struct CDropDownListEventsHandler : IDropDownListEventsHandler {
        void OnBeginSelect() override {}
        void OnSelect(int) override { selected.Notify(); }
        void OnEndSelect() override {}

        mutable Core::CEventProvider selected;
    };

    CDropDownListEventsHandler eventsHandler_;
};

} // namespace Widgets

} // namespace Brisk::GUI
