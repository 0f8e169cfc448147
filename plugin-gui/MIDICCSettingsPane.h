#pragma once

#include "audio/plugin/MIDIController.h"
#include "core/Value.h"
#include "gui/core/ScrollablePane.h"
#include "plugin-gui/MIDICCTable.h"

namespace Brisk::Audio::Plugin {

using IConstCaptureParams = Containers::IConstVector<DataModel::Objects::IConstCaptureParam>;

// The page of the settings dialog that binds parameters to controllers: one row for each, below a row that
// sets a field for all. The settings change as the user edits. All that the pane is given outlives it.
class CMIDICCSettingsPane : public GUI::Widgets::CScrollablePane, private GUI::CWidgetEventsTarget {
public:
    // Settings and parameters belong together by index. `usesDefaults` switches the page off while it is
    // true; null when there is no such choice.
    CMIDICCSettingsPane(const IConstMIDICCMessage& lastMessage, const IConstCaptureParams& params,
                        IMIDICCSettings& settings, Core::TValue<bool>* usesDefaults);
    ~CMIDICCSettingsPane() override;

    // Whether the parameters are outputs. Before the pane is created.
    void SetOutput(bool isOutput) { isOutput_ = isOutput; }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

    virtual bool BuildContent();
    virtual void ClearContent();

private:
    class CContent;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;

    const IConstMIDICCMessage& lastMessage_;
    const IConstCaptureParams& params_;
    IMIDICCSettings& settings_;
    Core::TValue<bool>* const usesDefaults_;
    bool isOutput_ = false;
    // What the controls work on, while there are any.
    std::unique_ptr<CContent> content_;
    CForm form_;
};

} // namespace Brisk::Audio::Plugin
