#pragma once

#include "core/system/AsyncCommand.h"
#include "datamodel/wrappers/CaptureValueWrapper.h"
#include "gui/core/Button.h"
#include "gui/core/DropDownList.h"
#include "gui/core/Window.h"
#include "gui/layout/GroupLayoutCell.h"
#include "hosting/ProcessorIOMap.h"

#include <memory>
#include <vector>

namespace Brisk::Audio::PluginHost {

// Where the user connects the inputs and outputs of a hosted plug-in to the channels of its slot. All changes
// go to the map at once: the caller gives a copy, and keeps it when the window was left with "Ok". The map
// and the processor outlive the window. GUI thread.
class CAudioPluginIOWindow : public GUI::CWindow, private GUI::CWidgetEventsTarget {
public:
    CAudioPluginIOWindow(DSP::CProcessorIOMap& map, Plugin::IAudioProcessor& processor, int32_t hostInputs,
                         int32_t hostOutputs);
    ~CAudioPluginIOWindow() override;

    bool Create(GUI::NativeHandle owner) override { return CreateDialogWindow(owner); }
    // Makes the window for an owner, or null, and returns when it has closed. True after "Ok".
    bool ShowModal(GUI::NativeHandle owner);
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

private:
    // The plug-in's inputs or its outputs.
    class CSide;

    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void ShowRows();
    void OnOk();
    void OnCancel() { Destroy(); }

    GUI::Widgets::CButton okButton_;
    GUI::Widgets::CButton cancelButton_;
    // The window may only go when its button has handled the click.
    System::TAsyncCommand<CAudioPluginIOWindow> okCommand_{&GetThreadInvoker(), this,
                                                           &CAudioPluginIOWindow::OnOk};
    System::TAsyncCommand<CAudioPluginIOWindow> cancelCommand_{&GetThreadInvoker(), this,
                                                               &CAudioPluginIOWindow::OnCancel};
    Core::TCommand<CAudioPluginIOWindow> countCommand_{this, &CAudioPluginIOWindow::ShowRows};
    const std::unique_ptr<CSide> inputs_;
    const std::unique_ptr<CSide> outputs_;
    std::unique_ptr<Layout::ILayoutCell> root_;
    bool isAccepted_ = false;
};

} // namespace Brisk::Audio::PluginHost
