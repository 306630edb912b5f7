# How the rooms of the house are built: a function for each kind of target. CMakeLists.txt only lists them.

include(${CMAKE_CURRENT_LIST_DIR}/compiling.cmake)

# The sources below a folder, without the main.cpp of a program. A folder within that is a target of its own, declared
# before or after, keeps its sources to itself.
function(tovani_sources target folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp ${CMAKE_SOURCE_DIR}/${folder}/*.h
    ${CMAKE_SOURCE_DIR}/${folder}/*.qrc)
  list(FILTER sources EXCLUDE REGEX /main.cpp$)
  get_property(others GLOBAL PROPERTY tovani_targets)
  foreach(other ${others})
    get_target_property(its_folder ${other} tovani_folder)
    get_target_property(its_sources ${other} SOURCES)
    if(its_folder MATCHES "^${folder}/")
      list(REMOVE_ITEM sources ${its_sources})
    elseif(folder MATCHES "^${its_folder}/")
      list(REMOVE_ITEM its_sources ${sources})
      set_target_properties(${other} PROPERTIES SOURCES "${its_sources}")
    endif()
  endforeach()
  target_sources(${target} PRIVATE ${sources})
  set_target_properties(${target} PROPERTIES tovani_folder ${folder})
  set_property(GLOBAL APPEND PROPERTY tovani_targets ${target})
endfunction()

# tovani_room(platform/ui LIBRARIES...): the static library platform_ui of the sources below platform/ui.
# A room without Qt has two twins, such as classroom_net_thread and classroom_net_address, under the sanitizers. They
# are built only when a test asks for them.
function(tovani_room folder)
  string(REPLACE / _ name ${folder})
  add_library(${name} STATIC)
  tovani_sources(${name} ${folder})
  tovani_compile(${name} fast ${ARGN})
  get_target_property(ground ${name} tovani_ground)
  if(ground STREQUAL plain)
    foreach(sanitizer thread address)
      add_library(${name}_${sanitizer} STATIC EXCLUDE_FROM_ALL)
      tovani_sources(${name}_${sanitizer} ${folder})
      tovani_compile(${name}_${sanitizer} ${sanitizer} ${ARGN})
    endforeach()
  endif()
endfunction()

# tovani_module(platform/web platform_ui LIBRARIES...): the module libplatform_web.so, which platform_ui loads only when
# it is needed. Programs with platform_ui in them know where it is. A module's folder may lie within its user's.
function(tovani_module folder user)
  string(REPLACE / _ name ${folder})
  add_library(${name} MODULE)
  tovani_sources(${name} ${folder})
  tovani_compile(${name} fast ${ARGN})
  foreach(twin ${user} ${user}_thread ${user}_address)
    if(TARGET ${twin})
      add_dependencies(${twin} ${name})
      # The older kind of search path also serves a dlopen() that a sanitizer makes in the program's place.
      target_link_options(${twin} INTERFACE LINKER:--disable-new-dtags LINKER:-rpath,$<TARGET_FILE_DIR:${name}>)
    endif()
  endforeach()
endfunction()

# Everything below resources/ is part of the program, under the same path: ":/texts/common.json". It is small, so the
# start does not unpack it.
function(tovani_resources room)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/resources resources/*)
  list(TRANSFORM files PREPEND resources/)
  qt_add_resources(${room} resources PREFIX / BASE resources FILES ${files} OPTIONS --no-compress)
endfunction()

# tovani_program(tovani app): the program of the room app, from app/main.cpp. One that needs less names its libraries.
function(tovani_program name folder)
  string(REPLACE / _ libraries ${folder})
  if(ARGN)
    set(libraries ${ARGN})
  endif()
  add_executable(${name} ${CMAKE_SOURCE_DIR}/${folder}/main.cpp)
  tovani_compile(${name} fast ${libraries})
endfunction()

# tovani_test_library(secure_server SOURCES support/SecureServer.cpp LIBRARIES...): what several test programs share.
function(tovani_test_library name)
  cmake_parse_arguments(its "" "" "SOURCES;LIBRARIES" ${ARGN})
  add_library(${name} STATIC ${its_SOURCES})
  tovani_compile(${name} test ${its_LIBRARIES})
endfunction()

# tovani_tests(messaging LIBRARIES...): the test program messaging_tests of the sources below tests/messaging.
# Tests without Qt are built once, under ThreadSanitizer, on the twins of their rooms. ctest knows each test by its folder
# too, as app/chat/ChatRows.ALabelGoesWithItsLastMessage.
function(tovani_tests folder)
  string(REPLACE / _ name ${folder}_tests)
  add_executable(${name})
  tovani_sources(${name} tests/${folder})
  tovani_ground(ground ${ARGN})
  if(ground STREQUAL plain)
    tovani_compile(${name} thread_test ${ARGN})
  else()
    tovani_compile(${name} test ${ARGN})
  endif()
  gtest_discover_tests(${name} TEST_PREFIX ${folder}/ DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
    PROPERTIES TIMEOUT 300 ENVIRONMENT QT_QPA_PLATFORM=offscreen # a list would not survive the way to ctest
    ENVIRONMENT_MODIFICATION TOVANI_PICTURES=set:${CMAKE_SOURCE_DIR}/build/pictures)
endfunction()

# tovani_fuzz(classroom/fuzz LIBRARIES... [SOURCES messaging/xmpp/StanzaReader.cpp...]): the program classroom_fuzz of
# the decoders below tests/classroom/fuzz, under AddressSanitizer; tests/support/fuzzMain.cpp tells how to write one.
# A room with Qt has no twin: name the sources of its decoders, and these are compiled once more.
function(tovani_fuzz folder)
  cmake_parse_arguments(its "" "" SOURCES ${ARGN})
  string(REPLACE / _ name ${folder})
  list(TRANSFORM its_SOURCES PREPEND ${CMAKE_SOURCE_DIR}/)
  add_executable(${name} ${CMAKE_SOURCE_DIR}/tests/support/fuzzMain.cpp ${its_SOURCES})
  tovani_sources(${name} tests/${folder})
  tovani_compile(${name} address ${its_UNPARSED_ARGUMENTS})
  add_test(NAME ${name} COMMAND ${name})
  # These take longest, so they begin first.
  set_tests_properties(${name} PROPERTIES TIMEOUT 600 COST 1000 ENVIRONMENT QT_QPA_PLATFORM=offscreen)
endfunction()
