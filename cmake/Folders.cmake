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
    gtest_discover_tests(${name}_tests DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 300)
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
endfunction()
