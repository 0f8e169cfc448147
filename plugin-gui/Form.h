#pragma once

#include "datamodel/links/MultipleCaptureLinks.h"
#include "gui/core/TextEditBox.h"
#include "gui/graphics/Font.h"
#include "gui/layout/LayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"
#include "plugin-gui/WrappedParams.h"

#include <vector>

namespace Brisk::Audio::Plugin {

// The content of a window or page that is made in code: controls on parameters, and texts between them. Once
// the form has its view, the Add functions make widgets and return cells for them, which go into groups that
// own them. All is placed once; the cells may go afterwards.
class CForm : public GUI::CLightWidgetAdapter {
public:
    struct CControl {
        Layout::ILayoutCell* cell;
        Core::IEnable* widget;
        const Core::IConstCapture* gestures;
    };

    CForm();
    ~CForm() override { Clear(); }

    // What texts are written in.
    static Graphics::CSharedFont GetFont();
    // Makes a field, once it is created, as high as the system's font needs it, and wider alike. The least
    // size suits a small one.
    static void FitToFont(GUI::Widgets::CTextEditBoxBase& field);

    Layout::ILayoutCell* AddText(const char* text) { return AddText(text, GetFont()); }
    Layout::ILayoutCell* AddText(const char* text, const Graphics::IFont& font);

    // The parameters outlive the controls.
    CControl AddCheckBox(DataModel::Objects::ICaptureParam& param);
    // A button that stays down while the parameter is on.
    CControl AddSwitch(DataModel::Objects::ICaptureParam& param, const char* text);
    // For whole numbers.
    CControl AddNumberField(DataModel::Objects::ICaptureParam& param, Core::C2DSize size);
    // The items divide the range of the parameter evenly.
    CControl AddList(DataModel::Objects::ICaptureParam& param, const std::vector<const char*>& items);
    // Shows the value in the parameter's own format. Dragging it up and down changes it.
    CControl AddValue(DataModel::Objects::ICaptureParam& param);

    // Ends the editing, so that the parameters have what was typed. The controls stay as objects.
    void CloseControls();
    // Destroys all that was added.
    void Clear();

private:
    template <class Control, class Gestures>
    CControl AddNative(std::unique_ptr<Control> control, const Gestures& gestures);

    std::vector<std::unique_ptr<GUI::CWidget>> controls_;
};

// Disables widgets while a parameter is on.
class CDisablingLink {
public:
    CDisablingLink();

    // The widgets and the parameter outlive the link. All widgets first: the parameter acts on them at once.
    void AddWidget(Core::IEnable& widget);
    void SetSwitch(const DataModel::Objects::IConstCaptureParam& param) { link_.AddLinkedObject(&param); }

private:
    std::vector<std::unique_ptr<IWrappedParam>> states_;
    DataModel::Objects::CMultipleCaptureParamLink link_;
};

} // namespace Brisk::Audio::Plugin
