/*
 * Keeps a bank and a program for a later Take: a bank select parks its half and withdraws the
 * pending program, and the next program change joins the halves and makes the program pending
 * again.
 */
#include "audio/plugin/DeferredProgramChange.h"

#include "audio/midi/MIDIEventFields.h"

namespace Brisk::Audio::Plugin {

using namespace MIDI;

void CDeferredProgramChange::HandleEvent(const IConstMIDIEvent& event, int32_t channel) {
    if (channel < 0 || (channel != 0 && channel != GetMIDIEventChannel(event))) return;
    const EMIDIEventType type = GetMIDIEventType(event);
    if (type == EMIDIEventType::ProgramChange) SelectProgram(GetMIDIEventProgram(event));
    if (type != EMIDIEventType::ControlChange) return;

    const int32_t controller = GetMIDIEventData1(event);
    if (controller != 0 && controller != 32) return;
    programPending_ = false;
    (controller == 0 ? bankMSB_ : bankLSB_) = GetMIDIEventData2(event);
    bankPending_ = true;
}

void CDeferredProgramChange::SelectProgram(int32_t program) {
    program_ = program;
    if (bankPending_.exchange(false)) {
        const int32_t msb = bankMSB_.exchange(-1);
        const int32_t lsb = bankLSB_.exchange(-1);
        // Halves of 1 and 5 give 1 * 128 + 5 = 133; a lone half is the bank as it stands.
        bank_ = msb == -1 ? lsb : lsb == -1 ? msb : msb * 128 + lsb;
    }
    // Raised last, so that a Take that sees it finds bank and program stored.
    programPending_ = true;
}

bool CDeferredProgramChange::Take(Program& program) {
    if (!programPending_.exchange(false)) return false;
    program = {bank_, program_};
    return true;
}

} // namespace Brisk::Audio::Plugin
