#pragma once

#include "sdk/aax/Interface.h"

// The plug-in's own: tells the host which effects the module has.
AAX_Result GetEffectDescriptions(AAX_ICollection* collection);
