#pragma once

#include "audio/midi/MIDICCSetting.h"
#include "core/containers/InterfaceVector.h"

namespace Brisk::Audio::Plugin {

// By the index of the parameter.
using IMIDICCSettings = Containers::IVector<IMIDICCSetting>;
using IConstMIDICCSettings = Containers::IConstVector<IMIDICCSetting>;

// Copies the settings of parameters that both have. Each setting notifies what changes.
void CopyMIDICCSettings(const IConstMIDICCSettings& source, IMIDICCSettings& target);

// How a plug-in's parameters are bound to MIDI. The settings and the message may be used on any thread.
class IMIDIController {
public:
    virtual ~IMIDIController() = default;
    virtual IMIDICCSettings& GetInputCCSettings() = 0;
    virtual const IConstMIDICCSettings& GetInputCCSettings() const = 0;
    virtual IMIDICCSettings& GetOutputCCSettings() = 0;
    virtual const IConstMIDICCSettings& GetOutputCCSettings() const = 0;
    // The last control change that came in.
    virtual IConstMIDICCMessage& GetLastCCMessage() = 0;
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

class CMIDIController : public virtual IMIDIController {
public:
    template <class Setting>
    using TSettings = CoreUtilities::TDynamicCollection<Setting, IMIDICCSetting>;

    // One setting for each parameter that the host sees.
    CMIDIController(int32_t inputCount, int32_t outputCount) {
        inputs_.SetSize(inputCount);
        outputs_.SetSize(outputCount);
    }

    TSettings<CInputMIDICCSetting>& GetInputCCSettings() override { return inputs_; }
    const TSettings<CInputMIDICCSetting>& GetInputCCSettings() const override { return inputs_; }
    TSettings<CMIDICCSetting>& GetOutputCCSettings() override { return outputs_; }
    const TSettings<CMIDICCSetting>& GetOutputCCSettings() const override { return outputs_; }
    CMIDICCMessage& GetLastCCMessage() override { return lastMessage_; }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }

private:
    TSettings<CInputMIDICCSetting> inputs_;
    TSettings<CMIDICCSetting> outputs_;
    CMIDICCMessage lastMessage_;
    mutable Core::CEventProvider changeEvent_;
};

} // namespace Brisk::Audio::Plugin
