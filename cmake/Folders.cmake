# One target a folder, named after its path ("core/system" is core_system), from all sources in it.
# Object libraries, because objects register their class ids when the module loads and a static library would
# drop those registrations.
#
#   quell_folder([USES folders...] [LINKS libraries...] [SOURCES generated files...])
#
# Tests in tests/<folder> become <folder>_tests, benchmarks in bench/<folder> become <folder>_bench. What can only
# be tested on one system lies in tests/<folder>/posix or tests/<folder>/win32.
include(GoogleTest)
find_package(Boost REQUIRED)
find_package(GTest REQUIRED)
find_package(Threads REQUIRED)
if(QUELL_BENCHMARKS)
  find_package(benchmark REQUIRED)
endif()

set(QUELL_WARNINGS -Wall -Wextra -Werror -Wno-unused-parameter)

function(quell_folder)
  cmake_parse_arguments(ARG "" "" "USES;LINKS;SOURCES" ${ARGN})
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  string(REPLACE "/" "_" name ${folder})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)

  set(objects)
  foreach(used ${ARG_USES})
    string(REPLACE "/" "_" target ${used})
    list(APPEND objects ${target})
    get_target_property(inherited ${target} QUELL_OBJECTS)
    if(inherited)
      list(APPEND objects ${inherited})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES objects)

  if(sources OR ARG_SOURCES)
    add_library(${name} OBJECT ${sources} ${ARG_SOURCES})
    target_compile_options(${name} PRIVATE $<$<COMPILE_LANGUAGE:CXX>:${QUELL_WARNINGS}>)
    set(scope PUBLIC)
  else()
    add_library(${name} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name} ${scope} ${CMAKE_SOURCE_DIR})
  # An object library passes on what it needs to compile; whoever links a binary names all objects (quell_link).
  target_link_libraries(${name} ${scope} Threads::Threads ${objects} ${ARG_LINKS})
  set_target_properties(${name} PROPERTIES QUELL_OBJECTS "${objects}")

  set(tests_folder ${CMAKE_SOURCE_DIR}/tests/${folder})
  file(GLOB tests CONFIGURE_DEPENDS ${tests_folder}/*.cpp ${tests_folder}/${QUELL_PLATFORM}/*.cpp)
  if(tests)
    add_executable(${name}_tests ${tests})
    quell_link(${name}_tests ${folder})
    target_compile_options(${name}_tests PRIVATE ${QUELL_WARNINGS} ${QUELL_TEST_OPTIONS})
    target_link_libraries(${name}_tests PRIVATE test_support GTest::gtest_main GTest::gmock)
    set(properties TIMEOUT 300)
    if("gui_core" IN_LIST objects OR name STREQUAL gui_core)
      list(APPEND properties ${QUELL_GUI_TEST_PROPERTIES})
    endif()
    gtest_discover_tests(${name}_tests DISCOVERY_TIMEOUT 60 PROPERTIES ${properties})
  endif()

  file(GLOB benchmarks CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${folder}/*.cpp)
  if(QUELL_BENCHMARKS AND benchmarks)
    add_executable(${name}_bench ${benchmarks})
    quell_link(${name}_bench ${folder})
    target_link_libraries(${name}_bench PRIVATE test_support benchmark::benchmark_main)
  endif()
endfunction()

# Links folders with everything they use into a program or module: quell_link(target folders...)
function(quell_link target)
  set(all)
  foreach(folder ${ARGN})
    string(REPLACE "/" "_" name ${folder})
    get_target_property(objects ${name} QUELL_OBJECTS)
    list(APPEND all ${name} ${objects})
  endforeach()
  list(REMOVE_DUPLICATES all)
  list(REMOVE_ITEM all objects-NOTFOUND)
  target_link_libraries(${target} PRIVATE ${all})
  get_target_property(type ${target} TYPE)
  if(type STREQUAL EXECUTABLE AND QUELL_SANITIZE)
    target_sources(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/SanitizerOptions.cpp)
  endif()
endfunction()

# What hosts load: quell_module(target name folder entry). The folder `entry` has the module's sources and the list of
# what it exports. The finished module lands in dist/ as <name>-win or <name>-mac, with resources/ beside it in the
# folder "<module> data", where it looks for its skins.
function(quell_module target name folder entry)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${entry}/*.cpp)
  add_library(${target} MODULE ${sources})
  set_source_files_properties(${sources} PROPERTIES COMPILE_OPTIONS -fvisibility=default)
  quell_link(${target} ${folder} ${QUELL_MODULE_EXTENSIONS})
  set_target_properties(${target} PROPERTIES PREFIX "" OUTPUT_NAME ${name}-$<IF:$<BOOL:${WIN32}>,win,mac>)
  # It shares its process with others: it shows nothing but its entry points, and brings along what hosts may have in
  # another version.
  if(WIN32)
    # By hand: the options for our own code mean nothing to the compiler of resources.
    set(resource ${CMAKE_CURRENT_BINARY_DIR}/${target}.res.obj)
    set(manifest ${CMAKE_SOURCE_DIR}/platform/win32/Module)
    add_custom_command(OUTPUT ${resource} VERBATIM DEPENDS ${manifest}.rc ${manifest}.manifest
      COMMAND ${CMAKE_RC_COMPILER} -I ${CMAKE_SOURCE_DIR}/platform/win32 -O coff ${manifest}.rc ${resource})
    target_sources(${target} PRIVATE ${CMAKE_SOURCE_DIR}/${entry}/exports.def ${resource})
  else()
    set(exports ${CMAKE_SOURCE_DIR}/${entry}/exports.map)
    target_link_options(${target} PRIVATE -Wl,--version-script=${exports})
    set_target_properties(${target} PROPERTIES LINK_DEPENDS ${exports})
  endif()
  if(NOT QUELL_SANITIZE)
    target_link_options(${target} PRIVATE -static-libstdc++ -static-libgcc)
    target_sources(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/OwnCppLibrary.cpp)
    set_target_properties(${target} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_SOURCE_DIR}/dist)
  endif()
  file(GLOB_RECURSE resources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/*)
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${resources})
  set(data "$<TARGET_FILE_DIR:${target}>/$<TARGET_FILE_BASE_NAME:${target}> data")
  add_custom_command(TARGET ${target} POST_BUILD VERBATIM
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${data}
    COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_SOURCE_DIR}/resources ${data})
endfunction()

# A plug-in in small for the tests of a folder to load and unload, from tests/<folder>/<system>/module if there is
# one. They find it at the path in the definition: quell_test_module(folder definition)
function(quell_test_module folder definition)
  string(REPLACE "/" "_" name ${folder})
  set(module_folder ${CMAKE_SOURCE_DIR}/tests/${folder}/${QUELL_PLATFORM}/module)
  file(GLOB module CONFIGURE_DEPENDS ${module_folder}/*.cpp)
  if(module)
    add_library(${name}_test_module MODULE ${module})
    quell_link(${name}_test_module ${folder})
    target_link_libraries(${name}_test_module PRIVATE test_support)
    target_link_options(${name}_test_module PRIVATE -Wl,--version-script=${module_folder}/exports.map)
    target_compile_definitions(${name}_tests PRIVATE ${definition}="$<TARGET_FILE:${name}_test_module>")
    add_dependencies(${name}_tests ${name}_test_module)
  endif()
endfunction()
