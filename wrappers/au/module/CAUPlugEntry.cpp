/*
 * Exports the entry point that receives the host's component requests and passes them to the
 * product's own unit class. Requests that may come on the audio thread skip the autorelease pool
 * that surrounds the others.
 */
#include "platform/macos/gui/core/ObjectiveC.h"
#include "sdk/au/ComponentEntryPoint.h"
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/au/AUPlug.h"

#include <algorithm>
#include <optional>

namespace {

using namespace Brisk;

class CProductPlug : public BriskExt::AUPlugin::CAUPlug {
public:
    // Hands over the function itself, not its result, so the base class decides when to call it.
    explicit CProductPlug(AudioUnit instance) : CAUPlug(instance, &Audio::Plugin::GetPluginCreationInfo) {}
};

// Requests that may come on the audio thread, which must not allocate. They make no objects of the interface.
bool IsForAudioThread(SInt16 request) {
    static constexpr SInt16 requests[] = {kAudioUnitRenderSelect,       kAudioUnitGetParameterSelect,
                                          kAudioUnitSetParameterSelect, kAudioUnitScheduleParametersSelect,
                                          kMusicDeviceMIDIEventSelect,  kMusicDeviceSysExSelect};
    return std::find(std::begin(requests), std::end(requests), request) != std::end(requests);
}

} // namespace

extern "C" OSStatus CAUPlugEntry(ComponentParameters* request, void* storage) {
    // Declared ahead of the dispatch, so that a pool is emptied after it, on every way out.
    std::optional<GUI::Private::CAutoreleasePool> pool;
    if (!IsForAudioThread(request->what)) pool.emplace();
    if (request->what == kComponentOpenSelect && !Audio::Plugin::CanCreatePlugin()) return -1;
    return DispatchComponentRequest<CProductPlug>(request, storage);
}
