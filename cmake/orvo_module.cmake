# orvo_module(NAME [QML] [OWN_HEADERS] [TESTS_TOGETHER] [DEPENDS target...])
#
# One folder is one library: every .cpp, .h and .qml below it belongs to it, every *_test.cpp to its test
# program and every *_bench.cpp to its benchmark. With QML the views and the C++ types marked QML_ELEMENT
# form the module Orvo.NAME. OWN_HEADERS leaves the precompiled headers out, for code that must not see Qt.
# TESTS_TOGETHER is for many short tests, none of which needs a process of its own: most of their time would go into
# starting one for each.
# A sub-folder with a CMakeLists.txt of its own is a module of its own and left out here. What lies in a folder
# named testing is for tests, also for those of other modules, and no part of the library.
function(orvo_module NAME)
  cmake_parse_arguments(ARG "QML;OWN_HEADERS;TESTS_TOGETHER" "" "DEPENDS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.cpp *.h)
  file(GLOB_RECURSE nested CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
  set(inner "")
  foreach(file ${nested})
    get_filename_component(folder ${file} DIRECTORY)
    list(APPEND inner ${folder})
    list(FILTER sources EXCLUDE REGEX "^${folder}/")
  endforeach()
  set(tests ${sources})
  set(benches ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  list(FILTER benches INCLUDE REGEX "_bench\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_(test|bench)\\.cpp$|(^|/)testing/")

  add_library(${NAME} STATIC)
  target_include_directories(${NAME} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${NAME} PUBLIC ${ARG_DEPENDS})
  set(headers ${ORVO_COMMON_HEADERS})
  set(test_headers ${ORVO_TEST_HEADERS})
  if(ARG_OWN_HEADERS)
    set(headers "")
    set(test_headers "")
  endif()
  target_compile_options(${NAME} PRIVATE ${headers})

  # The QML modules that a program with this library needs: those below it, and itself.
  set(modules "")
  foreach(dependency ${ARG_DEPENDS})
    get_property(below GLOBAL PROPERTY ORVO_QML_MODULES_${dependency})
    list(APPEND modules ${below})
  endforeach()

  if(ARG_QML)
    file(GLOB_RECURSE views CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *.qml)
    foreach(folder ${inner})
      list(FILTER views EXCLUDE REGEX "^${folder}/")
    endforeach()
    foreach(view ${views})
      get_filename_component(file ${view} NAME)
      set_source_files_properties(${view} PROPERTIES QT_RESOURCE_ALIAS ${file})
    endforeach()
    # NO_CACHEGEN: compiled views cost a C++ file each, are all rebuilt when any C++ type changes,
    # and fail on enum properties of value types (Qt 6.4). The engine keeps its own cache on disk.
    set(uris ${modules})  # C++ types here may hand out value types of the modules below.
    list(REMOVE_DUPLICATES uris)
    list(TRANSFORM uris PREPEND Orvo.)
    qt_add_qml_module(${NAME} URI Orvo.${NAME} VERSION 1.0 RESOURCE_PREFIX /qt/qml DEPENDENCIES QtQuick ${uris}
      IMPORT_PATH ${QT_QML_OUTPUT_DIRECTORY} NO_CACHEGEN QML_FILES ${views} SOURCES ${sources}
      OUTPUT_TARGETS generated)
    # Resources and the plugin's registration have nothing for moc, which would add a step and a file to each.
    set_target_properties(${generated} PROPERTIES AUTOMOC OFF)
    foreach(target ${NAME}plugin ${NAME}plugin_init)
      target_compile_options(${target} PRIVATE ${ORVO_COMMON_HEADERS})
    endforeach()
    target_link_libraries(${NAME} PUBLIC Qt6::Quick)
    # The generated registration of QML types includes their headers by bare file name. These folders are
    # searched last, so that a header of ours named time.h hides no other.
    foreach(source ${sources})
      get_filename_component(folder ${CMAKE_CURRENT_SOURCE_DIR}/${source} DIRECTORY)
      list(APPEND folders ${folder})
    endforeach()
    list(REMOVE_DUPLICATES folders)
    foreach(folder ${folders})
      target_compile_options(${NAME} PRIVATE "SHELL:-idirafter ${folder}")
    endforeach()
    list(APPEND modules ${NAME})
  else()
    target_sources(${NAME} PRIVATE ${sources})
  endif()
  list(REMOVE_DUPLICATES modules)
  set_property(GLOBAL PROPERTY ORVO_QML_MODULES_${NAME} "${modules}")

  # AUTOMOC runs again only when a file that it already knows changes: without this, a new header gets no moc.
  set(list ${CMAKE_CURRENT_BINARY_DIR}/${NAME}_sources.txt)
  set(known "")
  if(EXISTS ${list})
    file(READ ${list} known)
  endif()
  if(NOT known STREQUAL "${sources}")
    file(WRITE ${list} "${sources}")
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${NAME}_autogen/timestamp)
  endif()

  if(tests)
    add_executable(${NAME}_test ${tests})
    target_link_libraries(${NAME}_test PRIVATE testing)
    target_compile_options(${NAME}_test PRIVATE ${test_headers})
    orvo_use(${NAME}_test ${NAME})
    # The labels are for the presets: "dev" runs each test by itself, "together" what can share a process in one.
    set(label "")
    if(ARG_TESTS_TOGETHER)
      add_test(NAME ${NAME}_test COMMAND ${NAME}_test)
      set_tests_properties(${NAME}_test PROPERTIES LABELS together)
      set(label PROPERTIES LABELS "each of ${NAME}_test")
    endif()
    gtest_discover_tests(${NAME}_test DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 ${label})
  endif()
  if(benches)
    add_executable(${NAME}_bench ${benches})
    target_link_libraries(${NAME}_bench PRIVATE benchmark::benchmark_main built_files)
    target_compile_options(${NAME}_bench PRIVATE ${headers})
    orvo_use(${NAME}_bench ${NAME})
  endif()
endfunction()

# Links a module into a program, with every QML module that it needs, registered at the program's start.
function(orvo_use PROGRAM MODULE)
  target_link_libraries(${PROGRAM} PRIVATE ${MODULE})
  get_property(modules GLOBAL PROPERTY ORVO_QML_MODULES_${MODULE})
  if(NOT modules)
    return()
  endif()
  set(code "#include <QQmlExtensionPlugin>\n#include <QtPlugin>\n")
  foreach(module ${modules})
    string(APPEND code "Q_IMPORT_QML_PLUGIN(Orvo_${module}Plugin)\n")
    target_link_libraries(${PROGRAM} PRIVATE ${module}plugin)
  endforeach()
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${PROGRAM}_qml.cpp CONTENT "${code}")
  target_sources(${PROGRAM} PRIVATE ${CMAKE_CURRENT_BINARY_DIR}/${PROGRAM}_qml.cpp)
endfunction()
