#pragma once

#include "audio/BufferMIDITarget.h"
#include "core/Lock.h"
#include "core/system/CriticalSection.h"

namespace Brisk::Audio::MIDI {

// Where a hosted plug-in's MIDI events go: during a block to the host, else into a buffer, until the next
// block whose host takes events. Any thread; the lock is never held while the plug-in processes.
class CPluginMIDIOutput {
public:
    // Exists during a block. A target of null takes nothing.
    class CBlock {
    public:
        CBlock(CPluginMIDIOutput& output, IMIDITarget* target) : output_(output) {
            const Core::CAutoLock lock(output_.lock_);
            output_.target_ = target;
            CBufferMIDITarget& waiting = output_.waiting_;
            if (!target || waiting.GetEvents().GetCount() == 0) return;
            target->SendEvents(waiting.GetEvents());
            waiting.Clear();
        }
        CBlock(const CBlock&) = delete;
        CBlock& operator=(const CBlock&) = delete;
        ~CBlock() {
            const Core::CAutoLock lock(output_.lock_);
            output_.target_ = nullptr;
        }

    private:
        CPluginMIDIOutput& output_;
    };

    // In events that can wait.
    explicit CPluginMIDIOutput(int32_t capacity) : waiting_(capacity) {}

    // Calls the function with the present target.
    template <class Function>
    void Send(Function function) {
        const Core::CAutoLock lock(lock_);
        function(target_ ? *target_ : waiting_);
    }

private:
    System::CCriticalSection lock_;
    // Both under the lock.
    IMIDITarget* target_ = nullptr;
    CBufferMIDITarget waiting_;
};

} // namespace Brisk::Audio::MIDI
