#pragma once

#include "datamodel/controls/StringViewer.h"
#include "gui/graphics/TextDrawer.h"
#include "gui/widgets/FineEdit.h"
#include "gui/widgets/ViewerWidget.h"

// Show the text of a string object, which outlives them unless they are connected to another one first.
namespace Brisk::DataModel::GUIWidgets {

class CGUIStringViewer : public TViewerWidget<Controls::CStringViewer, Graphics::CTextDrawer> {
public:
    CGUIStringViewer(const Objects::IConstCaptureString& string, bool transparentBackground);
};

// A click opens a dialog to change the text, the right button brings back the default. What it shows may be
// another object than the one that it changes.
class CGUIStringEditableViewer : public GUI::CLightWidget {
public:
    CGUIStringEditableViewer(Objects::ICaptureString& string, bool transparentBackground);
    ~CGUIStringEditableViewer() override { DisconnectGraphics(); }

    Controls::CStringControl& GetStringControl() { return control_; }
    Controls::CStringViewer& GetViewer() { return viewer_; }
    using CLightWidget::GetGraphics;
    Graphics::CTextDrawer& GetGraphics() override { return drawer_; }
    GUI::IMouseTarget& GetMouseTarget() override { return mouseEvents_; }

private:
    class CMouseEvents : public GUI::CMouseTarget {
    public:
        CMouseEvents(GUI::IMouseTarget& next, CGUIStringEditableViewer& widget)
            : CMouseTarget(next), widget_(widget) {}

        void OnLeftClick(const GUI::IMouseEvent& event) override;
        void OnRightButtonDown(const GUI::IMouseEvent& event) override;

    private:
        CGUIStringEditableViewer& widget_;
        CFineEdit fineEdit_;
    };

    Controls::CStringControl control_;
    Controls::CStringViewer viewer_;
    Graphics::CTextDrawer drawer_{viewer_};
    CMouseEvents mouseEvents_{CLightWidget::GetMouseTarget(), *this};
};

} // namespace Brisk::DataModel::GUIWidgets
