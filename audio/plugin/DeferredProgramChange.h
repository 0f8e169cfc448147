#pragma once

#include "audio/MIDIEvent.h"

#include <atomic>

namespace Brisk::Audio::Plugin {

// Collects bank selects and program changes on the thread that brings MIDI, until another thread has time to
// load the program.
class CDeferredProgramChange {
public:
    struct Program {
        int32_t bank;
        int32_t program;
    };

    // Audio thread. `channel` is the one to listen to: 0 for all, -1 for none.
    void HandleEvent(const MIDI::IConstMIDIEvent& event, int32_t channel);
    // The bank of program changes without a bank select.
    void SetBank(int32_t bank) { bank_ = bank; }
    // True once for the last program change, unless a bank select came after it.
    bool Take(Program& program);

private:
    void SelectProgram(int32_t program);

    std::atomic<int32_t> bank_{0};
    std::atomic<int32_t> program_{-1};
    std::atomic<bool> programPending_{false};
    // What came since the last program change; -1 for nothing.
    std::atomic<int32_t> bankMSB_{-1};
    std::atomic<int32_t> bankLSB_{-1};
    std::atomic<bool> bankPending_{false};
};

} // namespace Brisk::Audio::Plugin
