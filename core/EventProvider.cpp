#include "core/EventProvider.h"
