#pragma once

// For sources only, and after all other headers: some systems add macros of their own.
#include <GL/gl.h>
#include <GL/glext.h>
#include <GL/glu.h>
