#pragma once

#include "gui/core/Widget.h"

namespace Brisk::Graphics {
class IImage;
}

namespace Brisk::GUI::Widgets {

// The system's row of tabs, each with a page of which the selected one is shown. Tabs live in the system's
// control: they can be added once it is created.
class CTabWidget : public CWidget {
public:
    CTabWidget();
    ~CTabWidget() override;
    bool Create(IWidget& parent) override;

    // The first tab becomes the current one. The page is created in here if it has to be; with mode 1 it ends
    // with its tab, at once when there is none. Whoever adds it gives it its size, of which the headers take
    // what they need. The image becomes a small one beside the title; macOS shows none.
    void AddTab(ICreatableWidget& page, const char* title, int ownershipMode = 0,
                const Graphics::IImage* image = nullptr);
    void RemoveAllTabs();
    // An index without a tab selects nothing. Remembered until the control is created.
    void SetCurrentTab(int index);
    // -1 when there is none.
    int GetCurrentTab() const;
    // Whether tabs that find no room make another row. macOS never does.
    bool IsMultiline() const;
};

} // namespace Brisk::GUI::Widgets
