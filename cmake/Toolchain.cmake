# Compiler settings shared by every folder.
set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
# Several modules share one host process: only entry points are exported.
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)

set(QUELL_SANITIZE "" CACHE STRING "Sanitizers to build with, as -fsanitize= takes them")
option(QUELL_BENCHMARKS "Build the benchmarks" OFF)
option(QUELL_FUZZ "Build the fuzzers; needs clang" OFF)

find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
endif()

# The order of single-precision steps is part of what the service reads: no fused multiply-add.
add_compile_options(-ffp-contract=off)
if(QUELL_SANITIZE)
  add_compile_options(-fsanitize=${QUELL_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${QUELL_SANITIZE})
endif()

# The folder of platform/ that implements the system services.
if(WIN32)
  set(QUELL_PLATFORM win32)
  set(QUELL_TEST_OPTIONS -include ${CMAKE_SOURCE_DIR}/tests/support/win32/Posix.h)
else()
  set(QUELL_PLATFORM posix)
endif()
