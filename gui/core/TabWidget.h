#pragma once

#include "gui/core/Widget.h"

namespace Brisk::GUI::Widgets {

// The system's row of tabs, each with a page of which the selected one is shown. Tabs live in the system's
// control: they can be added once it is created.
class CTabWidget : public CWidget {
public:
    CTabWidget();
    ~CTabWidget() override;
    bool Create(IWidget& parent) override;

    // The first tab becomes the current one. The page is not owned; it is created in here if it has to be.
    // Whoever adds it gives it its size.
    void AddTab(ICreatableWidget& page, const char* title);
    void RemoveAllTabs();
    // An index without a tab selects nothing. Remembered until the control is created.
    void SetCurrentTab(int index);
    // -1 when there is none.
    int GetCurrentTab() const;
};

} // namespace Brisk::GUI::Widgets
