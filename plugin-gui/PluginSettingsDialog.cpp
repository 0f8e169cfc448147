/*
 * Shows the settings in a modal dialog of up to three tabs and reports whether they were accepted.
 * ShowModal runs the window, whose creation builds the tabs, buttons and layout. Close records the
 * answer and destroys the window, which clears the panes, and ShowModal then returns that answer.
 * The selected tab can be saved to a stream and restored from it.
 */
#include "plugin-gui/PluginSettingsDialog.h"

#include "gui/core/Cursor.h"
#include "gui/core/GUIUtils.h"
#include "gui/layout/WidgetLayoutCell.h"

#include <algorithm>

namespace Brisk::Audio::Plugin {

using Layout::ELayoutType;

namespace {

constexpr Core::C2DSize TabsSize(700, 540);
constexpr Core::C2DSize PaneSize(685, 510);
// For systems that leave it to the page.
constexpr Core::C2DPoint PanePosition(5, 24);
// What stands above and below the tabs, buttons included.
constexpr int FrameHeight = 100;

// Many parameters take their time.
class CBusyCursor {
public:
    // The members are initialized before this body runs, so `previous_` already holds the cursor
    // to return to.
    CBusyCursor() { GUI::GUIUtils::SetCurrentCursor(busy_.GetNativeHandle()); }
    CBusyCursor(const CBusyCursor&) = delete;
    CBusyCursor& operator=(const CBusyCursor&) = delete;
    // Runs before the members are destroyed, so the busy cursor is no longer the current one when
    // its object goes.
    ~CBusyCursor() { GUI::GUIUtils::SetCurrentCursor(previous_); }

private:
    const GUI::NativeHandle previous_ = GUI::GUIUtils::GetCurrentCursor();
    const GUI::CCursor busy_{GUI::GUIUtils::GetSystemCursor(11)};
};

} // namespace

CPluginSettingsDialog::CPluginSettingsDialog(
    const IConstMIDICCMessage& lastMessage, DataModel::CCaptureText& skinFile,
    const IConstCaptureParams& inputParams, IMIDICCSettings& inputSettings,
    const IConstCaptureParams& outputParams, IMIDICCSettings& outputSettings,
    Core::TValue<double>* refreshRate, Core::TValue<bool>* usesGlobalSkin,
    Core::TValue<bool>* usesInputDefaults, Core::TValue<bool>* usesOutputDefaults)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()),
      generalPane_(skinFile, usesGlobalSkin, refreshRate),
      inputPane_(lastMessage, inputParams, inputSettings, usesInputDefaults),
      outputPane_(lastMessage, outputParams, outputSettings, usesOutputDefaults),
      inputSettings_(inputSettings),
      outputSettings_(outputSettings) {
    // Has to happen before the pane is created, because its columns and channel range depend on
    // it. The input pane keeps the default.
    outputPane_.SetOutput(true);
    okButton_.SetText("Ok");
    cancelButton_.SetText("Cancel");
    SetCloseOnEscape(true);
}

bool CPluginSettingsDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    // Lives until the function returns, so the old cursor also comes back when creation fails.
    const CBusyCursor cursor;
    return CWidgetEventsTarget::OnCreate(event) && BuildContent();
}

void CPluginSettingsDialog::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    ClearContent();
}

bool CPluginSettingsDialog::BuildContent() {
    GUI::IWidget* const content = GetContentWidget();
    if (!content || !tabs_.Create(*content) || !okButton_.Create(*content) || !cancelButton_.Create(*content))
        return false;
    // The pages can be scrolled, the buttons can't.
    const int room = GUI::GUIUtils::GetLargestWindowSize().height - FrameHeight;
    // What the tabs must give up on a low screen. With 600 available, 500 are left, so 40 are
    // missing: the tabs become 500 high and the panes 470. With 900 nothing is missing, and the
    // maximum with 0 keeps the tabs from growing.
    const int missing = std::max(TabsSize.height - room, 0);
    tabs_.SetSize({TabsSize.width, TabsSize.height - missing});
    const auto addTab = [&](GUI::ICreatableWidget& pane, const char* title) {
        pane.SetSize({PaneSize.width, PaneSize.height - missing});
        pane.SetPosition(PanePosition);
        tabs_.AddTab(pane, title);
    };
    addTab(generalPane_, "General");
    // A direction without settings gets no tab, which moves the index of the tab after it.
    if (inputSettings_.GetCount() > 0) addTab(inputPane_, "Control Input");
    if (outputSettings_.GetCount() > 0) addTab(outputPane_, "Control Output");

    // The inner cells go before the groups that hold them.
    GUI::CWidgetLayoutCell root(*content, 4, 4, 4, ELayoutType::Vertical);
    Layout::CGroupLayoutCell buttons(0, 0, 2, 2, 5, ELayoutType::Horizontal);
    GUI::CWidgetLayoutCell tabs(tabs_, 0, 0, 0, ELayoutType::Vertical);
    GUI::CWidgetLayoutCell ok(okButton_, 0, 0, 0, ELayoutType::Vertical);
    GUI::CWidgetLayoutCell cancel(cancelButton_, 0, 0, 0, ELayoutType::Vertical);
    root.SetAutoSize(true);
    root.InsertCell(&tabs, {}, 0);
    root.InsertCell(&buttons, {}, 0)->SetHAlign(Core::Align::EHAlign::Right);
    buttons.InsertCell(&ok, {}, 0);
    buttons.InsertCell(&cancel, {}, 0);
    root.LayoutAt({});
    return true;
}

void CPluginSettingsDialog::ClearContent() {
    // The tabs let go of the panes before these are destroyed.
    tabs_.RemoveAllTabs();
    // Their values are complete when the dialog has closed.
    generalPane_.Destroy();
    inputPane_.Destroy();
    outputPane_.Destroy();
}

void CPluginSettingsDialog::Close(bool isAccepted) {
    // Stored before the window goes, since ShowModal reads it once the modal loop has ended.
    isAccepted_ = isAccepted;
    Destroy();
}

bool CPluginSettingsDialog::ShowModal() {
    RunModal();
    return isAccepted_;
}

bool CPluginSettingsDialog::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool ok = stream.WriteInt("v", 0);
    // The write stands before `ok`, so it is carried out even when the first one failed, and the
    // result still reports either failure.
    return stream.WriteInt("tab", tabs_.GetCurrentTab()) && ok;
}

// Selects the tab only after both values were read, so an incomplete stream leaves the current one
// as it is. The number counts the tabs that were added: without input settings, 1 means "Control
// Output".
bool CPluginSettingsDialog::DeSerialize(const Serialization::IReadDataStream& stream) {
    int32_t version = 0;
    int32_t tab = 0;
    if (!stream.ReadInt("v", version) || !stream.ReadInt("tab", tab)) return false;
    tabs_.SetCurrentTab(tab);
    return true;
}

} // namespace Brisk::Audio::Plugin
