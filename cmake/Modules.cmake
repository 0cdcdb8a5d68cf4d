# How a module of the house becomes a library, a plug-in or a program, and its tests.
#
#   velmora_module(NAME KIND LIBRARY|PLUGIN|PROGRAM
#                  [FOLDERS ...]      # topic folders; without: the whole folder
#                  [EXCEPT ...]       # folders left out
#                  [LINKS ...]        # libraries it needs; handed on to its users when a LIBRARY
#                  [EXPORT_ALL]       # everything is visible from outside (platform and outside modules)
#                  [WINDOW_TESTS]     # its tests open windows: the display runs on the first thread
#                  [TEST_PARTS N])    # its tests run in N parts side by side
#
# Sources are all *.cpp of the folder; those in tests/ make the program NAMETests.
# Both come from the same objects. A PLUGIN or LIBRARY is named NAME.so, without "lib".
# ${NAME}_EXPORTS (upper case) is defined while its own sources compile.

set(VELMORA_INSTALLATION ${CMAKE_BINARY_DIR}/Velmora)
set(VELMORA_BIN ${VELMORA_INSTALLATION}/bin)

# Where tests find files. In the compiler's command they would keep a clone from finding the tests compiled.
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/BuildFolders.h CONTENT "#pragma once

#define VELMORA_SOURCE_DIR \"@CMAKE_SOURCE_DIR@\"
#define VELMORA_INSTALLATION \"@VELMORA_INSTALLATION@\"
" @ONLY)

find_package(GTest REQUIRED)
find_package(Threads REQUIRED)

# Tests run briefly: optimising them well costs more than it wins.
set(VELMORA_TEST_OPTIONS -O1)

# Reading the standard library took most of the build's time: its headers are compiled once for all modules, and once
# more for all tests, whose code is made for programs. Named here and not in a header of ours, whose path would keep a
# clone in another folder from finding them compiled. Sources include what they use all the same.
set(VELMORA_STANDARD_HEADERS
  <algorithm> <array> <atomic> <charconv> <chrono> <cmath> <condition_variable> <cstdint> <cstdio> <cstdlib>
  <cstring> <deque> <filesystem> <fstream> <functional> <future> <iterator> <map> <memory> <mutex> <optional>
  <random> <set> <sstream> <stdexcept> <string> <string_view> <thread> <unordered_map> <utility> <vector>)
file(WRITE ${CMAKE_BINARY_DIR}/Empty.cpp "")
add_library(StandardHeaders OBJECT ${CMAKE_BINARY_DIR}/Empty.cpp)
target_precompile_headers(StandardHeaders PRIVATE ${VELMORA_STANDARD_HEADERS})
add_library(TestHeaders OBJECT ${CMAKE_BINARY_DIR}/Empty.cpp)
target_link_libraries(TestHeaders PRIVATE GTest::gmock)
target_compile_options(TestHeaders PRIVATE -fPIE ${VELMORA_TEST_OPTIONS})
set_target_properties(TestHeaders PROPERTIES POSITION_INDEPENDENT_CODE OFF)
target_precompile_headers(TestHeaders PRIVATE <gmock/gmock.h> <gtest/gtest.h> ${VELMORA_STANDARD_HEADERS})

function(velmora_sources result)
  cmake_parse_arguments(ARG "" "" "FOLDERS;EXCEPT" ${ARGN})
  if(NOT ARG_FOLDERS)
    set(ARG_FOLDERS .)
  endif()
  set(found)
  foreach(folder ${ARG_FOLDERS})
    file(GLOB_RECURSE here CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/*.cpp)
    list(APPEND found ${here})
  endforeach()
  list(FILTER found EXCLUDE REGEX "/tests/")
  foreach(folder ${ARG_EXCEPT})
    list(FILTER found EXCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/${folder}/")
  endforeach()
  set(${result} ${found} PARENT_SCOPE)
endfunction()

function(velmora_module name)
  cmake_parse_arguments(ARG "EXPORT_ALL;WINDOW_TESTS" "KIND;TEST_PARTS" "FOLDERS;EXCEPT;LINKS;SOURCES" ${ARGN})
  velmora_sources(sources FOLDERS ${ARG_FOLDERS} EXCEPT ${ARG_EXCEPT})
  list(APPEND sources ${ARG_SOURCES})
  string(TOUPPER ${name} upper)
  set(mains)
  if(ARG_KIND STREQUAL "PROGRAM")
    set(mains ${sources})
    list(FILTER mains INCLUDE REGEX "/[Mm]ain\\.cpp$")
    list(FILTER sources EXCLUDE REGEX "/[Mm]ain\\.cpp$")
  endif()

  if(NOT sources)
    file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/${name}Empty.cpp "")
    set(sources ${CMAKE_CURRENT_BINARY_DIR}/${name}Empty.cpp)
  endif()
  add_library(${name}Objects OBJECT ${sources})
  target_include_directories(${name}Objects PUBLIC ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
  target_precompile_headers(${name}Objects REUSE_FROM StandardHeaders)
  target_compile_definitions(${name}Objects PRIVATE ${upper}_EXPORTS)
  target_link_libraries(${name}Objects PUBLIC ${ARG_LINKS} Threads::Threads)
  if(ARG_EXPORT_ALL)
    set_target_properties(${name}Objects PROPERTIES CXX_VISIBILITY_PRESET default VISIBILITY_INLINES_HIDDEN OFF)
  endif()

  if(ARG_KIND STREQUAL "PROGRAM")
    add_executable(${name} ${mains} $<TARGET_OBJECTS:${name}Objects>)
    target_compile_definitions(${name} PRIVATE ${upper}_EXPORTS)
    target_link_libraries(${name} PRIVATE ${name}Objects)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${VELMORA_BIN} ENABLE_EXPORTS ON)
  else()
    add_library(${name} SHARED $<TARGET_OBJECTS:${name}Objects>)
    target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
    target_link_libraries(${name} PUBLIC ${ARG_LINKS} Threads::Threads)
    set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${VELMORA_BIN})
  endif()
  set_target_properties(${name} PROPERTIES BUILD_RPATH "\$ORIGIN" BUILD_RPATH_USE_ORIGIN ON)
  set_property(GLOBAL APPEND PROPERTY VELMORA_PROGRAMS ${name})

  file(GLOB_RECURSE tests CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  list(FILTER tests INCLUDE REGEX "/tests/")
  if(ARG_FOLDERS)
    set(kept)
    foreach(folder ${ARG_FOLDERS})
      set(these ${tests})
      list(FILTER these INCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/${folder}/")
      list(APPEND kept ${these})
    endforeach()
    set(tests ${kept})
  endif()
  foreach(folder ${ARG_EXCEPT})
    list(FILTER tests EXCLUDE REGEX "^${CMAKE_CURRENT_SOURCE_DIR}/${folder}/")
  endforeach()
  if(tests)
    set(windows)
    if(ARG_WINDOW_TESTS)
      set(windows WINDOWS)
    endif()
    velmora_tests(${name}Tests ${windows} PARTS ${ARG_TEST_PARTS} SOURCES ${tests})
    target_compile_definitions(${name}Tests PRIVATE ${upper}_EXPORTS)
    if(ARG_EXPORT_ALL)
      target_link_libraries(${name}Tests PRIVATE ${name})
    else()
      target_sources(${name}Tests PRIVATE $<TARGET_OBJECTS:${name}Objects>)
      target_link_libraries(${name}Tests PRIVATE ${name}Objects)
    endif()
  endif()
endfunction()

# For a source that takes in files by .incbin. The compiler's cache does not see them: their sum tells it of a change.
function(velmora_embeds source)
  set(sums)
  foreach(file ${ARGN})
    file(MD5 ${file} sum)
    list(APPEND sums ${sum})
  endforeach()
  string(MD5 sum "${sums}")
  set_property(SOURCE ${source} APPEND PROPERTY OBJECT_DEPENDS ${ARGN})
  set_property(SOURCE ${source} APPEND PROPERTY COMPILE_DEFINITIONS EMBEDDED_SUM=${sum})
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${ARGN})
endfunction()

# A test program in out/<preset>/tests, known to ctest. WINDOWS: its first thread shows windows. PARTS: so many tests of
# ctest share its cases; for a program that waits through real pauses.
function(velmora_tests name)
  cmake_parse_arguments(ARG "WINDOWS" "PARTS" "SOURCES;LINKS" ${ARGN})
  add_executable(${name} ${ARG_SOURCES})
  target_precompile_headers(${name} REUSE_FROM TestHeaders)
  target_compile_options(${name} PRIVATE ${VELMORA_TEST_OPTIONS})
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
  if(ARG_WINDOWS)
    target_link_libraries(${name} PRIVATE WindowTestMain GTest::gmock ${ARG_LINKS})
  else()
    target_link_libraries(${name} PRIVATE TestMain GTest::gmock ${ARG_LINKS})
  endif()
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests
                        BUILD_RPATH "${VELMORA_BIN}")
  set(environment "QT_QPA_PLATFORM=offscreen;VELMORA_BIN=${VELMORA_BIN}")
  if(NOT ARG_PARTS)
    add_test(NAME ${name} COMMAND ${name} WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
    set_tests_properties(${name} PROPERTIES TIMEOUT 900 ENVIRONMENT "${environment}")
    return()
  endif()
  foreach(part RANGE 1 ${ARG_PARTS})
    math(EXPR index "${part} - 1")
    add_test(NAME ${name}.${part} COMMAND ${name} WORKING_DIRECTORY ${CMAKE_BINARY_DIR}/tests)
    set_tests_properties(${name}.${part} PROPERTIES TIMEOUT 900 COST 100  # started first
      ENVIRONMENT "${environment};GTEST_TOTAL_SHARDS=${ARG_PARTS};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

# A small program that tries one module without the client, in out/<preset>/drivers.
function(velmora_driver name)
  cmake_parse_arguments(ARG "" "" "SOURCES;LINKS" ${ARGN})
  add_executable(${name}-driver ${ARG_SOURCES})
  target_include_directories(${name}-driver PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
  target_link_libraries(${name}-driver PRIVATE ${ARG_LINKS})
  set_property(GLOBAL APPEND PROPERTY VELMORA_PROGRAMS ${name}-driver)
  set_target_properties(${name}-driver PROPERTIES OUTPUT_NAME ${name} BUILD_RPATH "${VELMORA_BIN}"
                        RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/drivers)
endfunction()

# Copies the files of an installation; what the user changed or added there stays.
function(velmora_install_folder folder)
  add_custom_target(Installation ALL VERBATIM
    COMMAND cp -r --preserve=timestamps ${CMAKE_SOURCE_DIR}/${folder}/. ${VELMORA_INSTALLATION}
    COMMENT "Files of the installation")
endfunction()
