#pragma once

#include "core/EventListener.h"
#include "core/serialization/DataStream.h"
#include "gui/core/TabWidget.h"
#include "gui/core/Window.h"
#include "plugin-gui/GeneralSettingsPane.h"
#include "plugin-gui/MIDICCSettingsPane.h"

namespace Brisk::Audio::Plugin {

// Edits the settings of a preset, or those of all instances. It changes what it is given while the user
// edits; whoever shows it hands over copies and takes them when the dialog was accepted. What is stored of
// the dialog itself is the selected page.
//
//   CPluginSettingsDialog dialog(...);
//   dialog.SetVisible(false);
//   dialog.CreateOnParent(editor);
//   dialog.DeSerialize(state);
//   dialog.SetVisible(true);
//   if (dialog.ShowModal()) ...
class CPluginSettingsDialog : public virtual Serialization::ISerializable,
                              public GUI::CWindow,
                              private GUI::CWidgetEventsTarget {
public:
    // All outlives the dialog, or at least its window: the destructor of a closed dialog uses nothing of it.
    // The last four may be null, when there is no such choice.
    CPluginSettingsDialog(const IConstMIDICCMessage& lastMessage, DataModel::CCaptureText& skinFile,
                          const IConstCaptureParams& inputParams, IMIDICCSettings& inputSettings,
                          const IConstCaptureParams& outputParams, IMIDICCSettings& outputSettings,
                          Core::TValue<double>* refreshRate, Core::TValue<bool>* usesGlobalSkin,
                          Core::TValue<bool>* usesInputDefaults, Core::TValue<bool>* usesOutputDefaults);
    ~CPluginSettingsDialog() override { Destroy(); }

    bool Create(GUI::NativeHandle owner) override { return CreateTitledWindow(owner); }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

    // Returns when the dialog has closed; true when "Ok" did it.
    virtual bool ShowModal();
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;
    virtual bool BuildContent();
    virtual void ClearContent();

private:
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnOk() { Close(true); }
    void OnCancel() { Close(false); }
    void Close(bool isAccepted);

    GUI::Widgets::CTabWidget tabs_;
    CGeneralSettingsPane generalPane_;
    CMIDICCSettingsPane inputPane_;
    CMIDICCSettingsPane outputPane_;
    const IMIDICCSettings& inputSettings_;
    const IMIDICCSettings& outputSettings_;
    GUI::Widgets::CButton okButton_;
    GUI::Widgets::CButton cancelButton_;
    bool isAccepted_ = false;
    Core::TEventListener<CPluginSettingsDialog> okListener_{this, &CPluginSettingsDialog::OnOk,
                                                            &okButton_.GetClickEvent()};
    Core::TEventListener<CPluginSettingsDialog> cancelListener_{this, &CPluginSettingsDialog::OnCancel,
                                                                &cancelButton_.GetClickEvent()};
};

} // namespace Brisk::Audio::Plugin
