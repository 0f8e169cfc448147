#pragma once

#include "audio/plugin/AudioPluginInternals.h"

namespace Brisk::Audio::Plugin {

// Ends the instance's work, even after a construction that failed: the last member of a wrapper, so that all
// that the instance uses is still there.
class CShutdown {
public:
    explicit CShutdown(CAudioPluginInternalsBase& internals) : internals_(internals) {}
    CShutdown(const CShutdown&) = delete;
    CShutdown& operator=(const CShutdown&) = delete;
    ~CShutdown() { internals_.Shutdown(); }

private:
    CAudioPluginInternalsBase& internals_;
};

// A call of the host, which keeps the instance from working by itself.
class CHostBlock {
public:
    explicit CHostBlock(CAudioPluginInternalsBase& internals) : internals_(internals) {
        internals_.BeginBlock();
    }
    CHostBlock(const CHostBlock&) = delete;
    CHostBlock& operator=(const CHostBlock&) = delete;
    ~CHostBlock() { internals_.FinishBlock(); }

private:
    CAudioPluginInternalsBase& internals_;
};

// The filter at work.
class CProcessing {
public:
    explicit CProcessing(CAudioPluginInternalsBase& internals) : internals_(internals) {
        internals_.LockProcessing();
    }
    CProcessing(const CProcessing&) = delete;
    CProcessing& operator=(const CProcessing&) = delete;
    ~CProcessing() { internals_.UnlockProcessing(); }

private:
    CAudioPluginInternalsBase& internals_;
};

// The events of one block, which go with it even when it fails.
template <class Events>
class TBlockEvents {
public:
    explicit TBlockEvents(Events& events) : events_(events) {}
    TBlockEvents(const TBlockEvents&) = delete;
    TBlockEvents& operator=(const TBlockEvents&) = delete;
    ~TBlockEvents() { events_.Clear(); }

private:
    Events& events_;
};

// Whether there are inputs, but no signal. Without any a filter plays by itself.
bool AreInputsSilent(const DSP::IConstAudioStreams& inputs);

// Runs the filter, or the way around it, for the block of a CHostBlock. The caller says whether the block is
// silent, for which the filter runs only until its tail has rung out. Variations in the context go before
// those of the instance.
void ProcessHostBlock(CAudioPluginInternalsBase& internals, DSP::CProcessContext context, bool isSilent);

// When outputs are due the filter gets them ready, and it is up to the caller to give them to the host and
// then call PublishOutputObjects.
bool UpdateDueOutputs(CAudioPluginInternalsBase& internals);

// Whether the user is at work on an output in the GUI.
bool IsOutputCaptured(const CAudioPluginInternalsBase& internals, int32_t output);

} // namespace Brisk::Audio::Plugin
