#pragma once

#include "core/Capture.h"
#include "gui/core/Window.h"
#include "plugin-gui/MIDICCTable.h"
#include "skin/model/SkinModel.h"

namespace Brisk::Audio::Plugin {

// The window in which the user binds one parameter to a controller. Every edit reaches the setting at once,
// and counts as a gesture of the skin. May be closed and created again. Whatever it is given outlives it, or
// it is disconnected first, which also closes it.
class CGUIControlSetupDialog : public GUI::CWindow,
                               public virtual Core::IDisconnect,
                               private GUI::CWidgetEventsTarget {
public:
    CGUIControlSetupDialog(IMIDICCSetting& setting, const IConstMIDICCMessage& lastMessage,
                           const DataModel::Objects::IConstParamInfo& param, Core::ICapture& skinCapture,
                           bool isOutput);
    ~CGUIControlSetupDialog() override;

    bool Create(GUI::NativeHandle owner) override { return CreateUtilityDialog(owner); }
    void Disconnect() override;
    // The user begins to change something.
    Core::IEventProvider& GetChangedEvent() const { return changedEvent_; }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

private:
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void AddParams(IMIDICCSetting& setting);
    void Watch(const Core::IConstCapture& gestures);
    void ClearContent();

    const DataModel::Objects::IConstParamInfo& param_;
    Core::ICapture& skinCapture_;
    const bool isOutput_;
    // Works while the window is open, and not with the learner of the menu.
    CMIDILearner learner_;
    // The fields of the setting as parameters.
    AppEngine::CSkinModel model_{&GetTimerProvider(), &GetThreadInvoker(), nullptr};
    CForm form_;
    std::vector<const Core::IConstCapture*> gestures_;
    mutable Core::CEventProvider changedEvent_;
    Core::TCommand<Core::ICapture> beginCommand_{&skinCapture_, &Core::ICapture::BeginCapture};
    Core::TCommand<Core::ICapture> endCommand_{&skinCapture_, &Core::ICapture::EndCapture};
    Core::TCommand<Core::CEventProvider> changedCommand_{&changedEvent_, &Core::CEventProvider::Notify};
};

} // namespace Brisk::Audio::Plugin
