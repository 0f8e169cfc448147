#pragma once

#include "core/system/ThreadInvoker.h"

#include <functional>

namespace Brisk::System {

// Runs the call on the invoker's thread and waits for its end. False when that thread does not begin with it
// in good time, because it waits for the caller, say, or when there is none: the call will not run any more.
// A thread that is computing gets half a minute. Not for the invoker's thread.
//
// Also waits for the end of what the call has left to DestroyLater, but not for long: it may have run from
// within a dialog.
//
// Right after a thread that did not begin the next one gets hardly any time: a host that waits for one of its
// plug-ins to end waits for all of them, one after the other.
bool InvokePromptly(IThreadInvoker& invoker, const std::function<void()>& call);

} // namespace Brisk::System
