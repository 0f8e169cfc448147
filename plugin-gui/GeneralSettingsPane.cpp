/*
 * Lays out a page with the path of a skin file, a button to browse for it and, where their values
 * exist, a check box for the global skin and a field for the refresh rate. The controls work
 * directly on the values given to the constructor. OnCreate builds the content and OnDestroy takes
 * it down. While the global skin is on, the path and the button are disabled.
 */
#include "plugin-gui/GeneralSettingsPane.h"

#include "core/system/FilePath.h"
#include "gui/core/FileDialog.h"
#include "gui/layout/WidgetLayoutCell.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

using DataModel::Objects::EParamType;
using Layout::CGroupLayoutCell;
using Layout::ELayoutType;

namespace {

constexpr Core::C2DSize SkinFileSize(450, 20);
constexpr Core::C2DSize RefreshRateSize(35, 20);
constexpr int Margin = 15;
constexpr int ButtonDistance = 10;

// A missing value gives a null parameter, which BuildContent takes as the sign to leave out the
// row.
template <class T>
std::unique_ptr<IWrappedParam> Wrap(Core::TValue<T>* value, const DataModel::Objects::CParamInfo& info) {
    if (!value) return nullptr;
    return WrapParam(*value, &Core::TValue<T>::GetValue, &Core::TValue<T>::SetValue, info);
}

CGroupLayoutCell* MakeRow(int spacing, std::initializer_list<Layout::ILayoutCell*> cells) {
    auto* const row = new CGroupLayoutCell(0, 0, 0, 0, spacing, ELayoutType::Horizontal);
    for (Layout::ILayoutCell* const cell : cells)
        row->InsertCell(cell, {}, 1);
    return row;
}

Layout::ILayoutCell* MakeCell(GUI::IWidget& widget) {
    return new GUI::CWidgetLayoutCell(widget, 0, 0, 0, ELayoutType::Vertical);
}

} // namespace

CGeneralSettingsPane::CGeneralSettingsPane(DataModel::CCaptureText& skinFile,
                                           Core::TValue<bool>* usesGlobalSkin,
                                           Core::TValue<double>* refreshRate)
    : CWidgetEventsTarget(CScrollablePane::GetEventsTarget()),
      skinFile_(skinFile),
      usesGlobalSkin_(Wrap(usesGlobalSkin, MakeSwitchInfo())),
      refreshRate_(Wrap(refreshRate, MakeParamInfo(EParamType::Real, 1, 500, 20))) {
    skinFileBox_.SetSize(SkinFileSize);
    browseButton_.SetText("Browse...");
}

bool CGeneralSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    return CWidgetEventsTarget::OnCreate(event) && BuildContent();
}

void CGeneralSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    ClearContent();
}

bool CGeneralSettingsPane::BuildContent() {
    // The form comes first, being the parent of the other two. If one of them can't be created,
    // OnCreate fails.
    if (!form_.Create(*this) || !skinFileBox_.Create(form_) || !browseButton_.Create(form_)) return false;
    CForm::FitToFont(skinFileBox_);
    // The button beside it stays in sight.
    const Core::C2DSize box = skinFileBox_.GetSize();
    // Worked out after FitToFont, which may widen the box. In a pane 500 wide with a button of 75,
    // the room is 500 - 30 - 10 - 75 = 385, so a box of 450 shrinks to 385. With more room than it
    // needs, the box keeps its width.
    const int room = GetSize().width - 2 * Margin - ButtonDistance - browseButton_.GetSize().width;
    skinFileBox_.SetSize({std::min(box.width, room), box.height});
    SetContent(&form_, 0);

    CGroupLayoutCell root(0, 0, Margin, 5, 5, ELayoutType::Vertical);
    const auto add = [&](Layout::ILayoutCell* cell) {
        root.InsertCell(cell, {}, 1)->SetHAlign(Core::Align::EHAlign::Left);
    };
    if (usesGlobalSkin_)
        add(MakeRow(5, {form_.AddCheckBox(*usesGlobalSkin_).cell, form_.AddText("Use global skin")}));
    add(MakeRow(0, {}));
    add(form_.AddText("Skin file path:"));
    add(MakeRow(ButtonDistance, {MakeCell(skinFileBox_), MakeCell(browseButton_)}));
    if (refreshRate_)
        add(MakeRow(5, {form_.AddText("Output data refresh rate:"),
                        form_.AddNumberField(*refreshRate_, RefreshRateSize).cell, form_.AddText("Hz")}));
    root.LayoutAt({});
    // The extent of the content is known only after the layout. The pane scrolls the form, so the
    // form has to span all of it.
    form_.SetSize(root.GetSize());

    if (usesGlobalSkin_) {
        // Made once both widgets have their windows. The switch comes last, so that a parameter
        // which is already on disables them right away.
        globalSkinLink_.emplace();
        globalSkinLink_->AddWidget(skinFileBox_);
        globalSkinLink_->AddWidget(browseButton_);
        globalSkinLink_->SetSwitch(*usesGlobalSkin_);
    }
    return true;
}

void CGeneralSettingsPane::ClearContent() {
    // Ends first, so that the switch no longer acts on the widgets while the content is taken
    // down.
    globalSkinLink_.reset();
    SetContent(nullptr, 0);
    form_.Clear();
}

void CGeneralSettingsPane::Browse() {
    GUI::Dialogs::CFileOpenDialog dialog;
    dialog.AddFileType("Skin Files (*.xml)", "*.xml");
    const char* const current = skinFile_.GetValue();
    // With a null path, or one that doesn't exist, the dialog opens without a default name.
    if (current && System::CFilePath::Exists(current)) dialog.SetDefaultFileName(current);
    Core::CCharString path;
    // Cancelling leaves the path as it was. The box edits the same text object, so it isn't set
    // separately.
    if (dialog.Show(this, path)) skinFile_.SetValue(path);
}

} // namespace Brisk::Audio::Plugin
