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

if(WIN32)
  set(QUELL_PLATFORM win32)
  # The folders of platform/ that make up this system. Of two files with one name and folder the first one's counts.
  set(QUELL_SYSTEMS win32)
  set(QUELL_GUI_PLATFORM win32)
  set(QUELL_GUI_LIBRARIES msimg32 comctl32)
  # The formats of other plug-ins that slots can hold.
  set(QUELL_HOSTING_FOLDERS hosting/vst)
  # What skins can do only here: the modules have it because they link it.
  set(QUELL_MODULE_EXTENSIONS extensions/dsp extensions/script extensions/objects)
  # All share one desktop, where only one window has the focus.
  set(QUELL_GUI_TEST_PROPERTIES RESOURCE_LOCK desktop)
  set(QUELL_TEST_OPTIONS -include ${CMAKE_SOURCE_DIR}/tests/support/win32/Posix.h)
else()
  set(QUELL_PLATFORM posix)
  if(APPLE)
    set(QUELL_SYSTEMS macos posix)
  else()
    # Its interface is that of macOS.
    set(QUELL_SYSTEMS linux posix macos)
  endif()
  set(QUELL_GUI_PLATFORM macos)
  # What the macOS side needs of its system, where there is no Mac.
  set(QUELL_GUI_COMPAT platform/macos/compat)
  set(QUELL_TESTED_PLATFORM_FOLDERS platform/macos/core/system)
  set(QUELL_HOSTING_FOLDERS hosting/vst sdk/au hosting/au)
  # The format that only this system has.
  set(QUELL_AU_FOLDERS wrappers/au)
  # The object runtime alone: the module finds the interface library of its host while it runs.
  set(QUELL_GUI_LIBRARIES objc)
  if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    # The runtime's headers lie among those of GCC.
    execute_process(COMMAND gcc -print-file-name=include OUTPUT_VARIABLE headers OUTPUT_STRIP_TRAILING_WHITESPACE)
    add_compile_options(-idirafter ${headers})
  endif()
endif()
