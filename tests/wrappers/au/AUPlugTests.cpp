#include "wrappers/au/AUPlug.h"
