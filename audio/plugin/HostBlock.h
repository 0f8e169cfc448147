#pragma once

#include "audio/plugin/AudioPluginInternals.h"

namespace Brisk::Audio::Plugin {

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

} // namespace Brisk::Audio::Plugin
