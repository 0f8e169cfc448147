#pragma once

#include "audio/plugin/GUIConnections.h"
#include "skin/model/SkinModel.h"

namespace Brisk::AppEngine {

// Who hears of changes of a plug-in's values. Each may be null. They are run on the model's thread, are not
// owned, and outlive the model's objects.
struct CPluginListeners {
    // Every input and every MIDI setting.
    Core::ICommand* inputs = nullptr;
    // The same without input parameters of type TwoState.
    Core::ICommand* filteredInputs = nullptr;
    Core::ICommand* inputMIDISettings = nullptr;
    Core::ICommand* outputMIDISettings = nullptr;
};

// Gives a skin the values of a plug-in instance, which live on the host's threads, as objects of its model:
//
//   dsp.sample_rate, dsp.max_block_size, dsp.connected_inputs_count, dsp.connected_outputs_count,
//   dsp.input_busses_count, dsp.output_busses_count
//   dsp.input0, dsp.output0, dsp.private_output0, and so on
//   dsp.input_curve0, dsp.output_curve0, and likewise _string, _surface and _property
//   each of the numbered ones with .paused, which stops its updates
//   midi.last_message with .channel and .cc
//   midi.input0 and midi.output0, and so on, with .channel, .cc, .min, .max and .enabled
//
// Of these it builds what the exposure knows; all without one. Proxies on the model's timer carry the values.
// With `pollValues` those of parameters look at every tick and notify real changes only.
//
// On the model's thread. The model owns all objects; the plug-in outlives them.
void ExposePluginModel(const Audio::Plugin::IPluginGUIConnections& connections, ISkinModel& model,
                       const ISkinModelExposure* exposure, const CPluginListeners& listeners,
                       bool pollValues);

} // namespace Brisk::AppEngine
