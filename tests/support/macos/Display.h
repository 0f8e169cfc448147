#pragma once

// A display for this process alone, which ends with it. Nobody else's windows take the focus there, however
// many tests run at once. Does nothing after the first call.
void StartDisplay();
