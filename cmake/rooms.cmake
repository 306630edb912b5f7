# How the rooms of the house are built: what every target shares, and a function for each kind of target.

# Log lines and failed checks name files from the root of the tree, also where ccache makes their paths relative.
file(RELATIVE_PATH up ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(-Wall -Wextra -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/= -fmacro-prefix-map=${up}=)
add_compile_definitions(QT_MESSAGELOGCONTEXT)

find_program(ccache ccache)
if(ccache)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_NOHASHDIR=1 CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} ${ccache})
  set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()

# tovani_room(platform/ui LIBRARIES...): the static library platform_ui of every source below platform/ui,
# except the main.cpp of its program.
function(tovani_room folder)
  string(REPLACE / _ name ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} INTERFACE ${ARGN})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# tovani_module(platform/web platform_ui LIBRARIES...): the module libplatform_web.so, which platform_ui loads only when
# it is needed. Programs with platform_ui in them know where it is. A module's folder may lie within its user's.
function(tovani_module folder user)
  string(REPLACE / _ name ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
  add_library(${name} MODULE ${sources})
  get_target_property(others ${user} SOURCES)
  list(REMOVE_ITEM others ${sources})
  set_target_properties(${user} PROPERTIES SOURCES "${others}")
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PRIVATE ${ARGN})
  add_dependencies(${user} ${name})
  target_link_options(${user} INTERFACE LINKER:-rpath,$<TARGET_FILE_DIR:${name}>)
endfunction()

# Everything below resources/ is part of the program, under the same path: ":/texts/common.json".
function(tovani_resources room)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/resources resources/*)
  list(TRANSFORM files PREPEND resources/)
  qt_add_resources(${room} resources PREFIX / BASE resources FILES ${files})
endfunction()

# tovani_program(tovani app): the program of the room app, from app/main.cpp.
function(tovani_program name room)
  add_executable(${name} ${CMAKE_SOURCE_DIR}/${room}/main.cpp)
  target_link_libraries(${name} PRIVATE ${room})
endfunction()

# tovani_tests(messaging LIBRARIES...): the test program messaging_tests of every source below tests/messaging.
function(tovani_tests folder)
  string(REPLACE / _ name ${folder})
  set(name ${name}_tests)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp
    ${CMAKE_SOURCE_DIR}/tests/${folder}/*.qrc)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARGN})
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
    PROPERTIES TIMEOUT 120 ENVIRONMENT QT_QPA_PLATFORM=offscreen # a list would not survive the way to ctest
    ENVIRONMENT_MODIFICATION TOVANI_PICTURES=set:${CMAKE_SOURCE_DIR}/build/pictures)
endfunction()

# tovani_sanitized(classroom_fuzz address,undefined SOURCES...): a test program of the sources and of the classroom
# engine, built once more with these sanitizers. The first finding ends it.
function(tovani_sanitized name sanitizers)
  file(GLOB_RECURSE engine CONFIGURE_DEPENDS
    ${CMAKE_SOURCE_DIR}/classroom/base/*.cpp ${CMAKE_SOURCE_DIR}/classroom/net/*.cpp)
  add_executable(${name} ${engine} ${ARGN})
  set_target_properties(${name} PROPERTIES AUTOMOC OFF)
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR})
  target_compile_options(${name} PRIVATE -fsanitize=${sanitizers} -fno-sanitize-recover=all -O1 -g1)
  target_link_options(${name} PRIVATE -fsanitize=${sanitizers})
  target_link_libraries(${name} PRIVATE OpenSSL::SSL ZLIB::ZLIB Threads::Threads)
endfunction()
