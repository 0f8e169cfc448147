/*
 * Runs a command through a static function that gets the thread object as its argument.
 */
#include "core/system/Thread.h"

namespace Brisk::System {

CCommandThread::CCommandThread(Core::ICommand* command, int ownershipMode, bool startNow)
    : CThread(&CCommandThread::Run, this, false), command_(command, ownershipMode) {
    // By now command_, which Run reads, is built; the base constructor is therefore told to start
    // nothing.
    if (startNow) Start();
}

bool CCommandThread::Run(void* thread) {
    // The command may destroy the thread object.
    if (Core::ICommand* const command = static_cast<CCommandThread*>(thread)->command_.Get())
        command->Execute();
    return true;
}

} // namespace Brisk::System
