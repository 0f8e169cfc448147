#pragma once

#include <MacTypes.h>

// On the clock of the time stamps. Any thread.
UInt64 AudioGetCurrentHostTime();
