# Builds programs for 64-bit Windows on Debian; scripts/windows-setup provides what this needs.
# QUELL_WINDOWS_LIBRARIES is the folder with the libraries built for Windows.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)
set(CMAKE_TRY_COMPILE_PLATFORM_VARIABLES QUELL_WINDOWS_LIBRARIES)

set(triple x86_64-w64-mingw32)
set(CMAKE_C_COMPILER ${triple}-gcc-posix)
set(CMAKE_CXX_COMPILER ${triple}-g++-posix)
set(CMAKE_RC_COMPILER ${triple}-windres)

set(CMAKE_FIND_ROOT_PATH ${QUELL_WINDOWS_LIBRARIES} /usr/${triple})
set(CMAKE_PREFIX_PATH ${QUELL_WINDOWS_LIBRARIES})
set(CMAKE_FIND_ROOT_PATH_MODE_PROGRAM NEVER)
set(CMAKE_FIND_ROOT_PATH_MODE_LIBRARY ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_INCLUDE ONLY)
set(CMAKE_FIND_ROOT_PATH_MODE_PACKAGE ONLY)
set(ENV{PKG_CONFIG_LIBDIR} ${QUELL_WINDOWS_LIBRARIES}/lib/pkgconfig)

# Windows 7 and later. The libraries' headers are found like those of the system.
set(flags "-D_WIN32_WINNT=0x0601 -DNOMINMAX -D_USE_MATH_DEFINES -isystem ${QUELL_WINDOWS_LIBRARIES}/include")
set(CMAKE_C_FLAGS_INIT "${flags}")
# Objects full of templates have more sections than the plain format counts.
set(CMAKE_CXX_FLAGS_INIT "${flags} -Wa,-mbig-obj")
# The compiler's own libraries go into each program, so that it needs no DLL but those of Windows.
foreach(kind EXE SHARED MODULE)
  set(CMAKE_${kind}_LINKER_FLAGS_INIT "-static")
endforeach()
# Whatever the static libraries ask of Windows; unused ones leave no trace.
set(system_libraries "-lws2_32 -lcrypt32 -lbcrypt -lgdi32 -lshell32 -lole32 -luuid -ladvapi32 -luser32 -lkernel32")
set(CMAKE_C_STANDARD_LIBRARIES "${system_libraries}" CACHE STRING "")
set(CMAKE_CXX_STANDARD_LIBRARIES "${system_libraries}" CACHE STRING "")

set(CMAKE_CROSSCOMPILING_EMULATOR "${CMAKE_CURRENT_LIST_DIR}/run-wine")
set(CMAKE_GTEST_DISCOVER_TESTS_DISCOVERY_MODE PRE_TEST)
