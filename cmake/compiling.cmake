# What keeps the build short. A target stands on one of three grounds (plain C++, Qt without widgets, Qt with widgets)
# and is compiled in one manner (fast, as a test, under a sanitizer). All targets of one ground and manner share one
# precompiled header.

# Log lines and failed checks name files from the root of the tree, also where ccache makes their paths relative.
file(RELATIVE_PATH up ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(-Wall -Wextra -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/= -fmacro-prefix-map=${up}=)
add_compile_options(-fPIC -fno-semantic-interposition -pthread) # the same for all, as a shared header demands
add_compile_definitions(QT_MESSAGELOGCONTEXT)
set(CMAKE_CXX_FLAGS_RELEASE -DNDEBUG)
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB) # without the tree's own path

find_program(ccache ccache)
if(ccache)
  set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_NOHASHDIR=1 CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_DEPEND=1
    CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${ccache})
endif()

find_program(mold mold)
if(mold)
  add_link_options(-fuse-ld=mold)
endif()

if(CMAKE_BUILD_TYPE STREQUAL Debug)
  set(manner_fast -O0)
else()
  set(manner_fast -O2)
endif()
set(manner_test -O0)
set(manner_thread -O1 -g1 -fsanitize=thread)
set(manner_thread_test -O0 -g1 -fsanitize=thread)
set(manner_address -O1 -g1 -fsanitize=address,undefined -fno-sanitize-recover=all)

set(headers_plain algorithm array atomic chrono condition_variable deque filesystem functional map memory mutex optional
  set span sstream string string_view thread tuple unordered_map variant vector)
set(headers_core ${headers_plain} QCoreApplication QDateTime QDebug QDir QFile QFuture QHash QJsonArray QJsonDocument
  QJsonObject QMap QPointer QRegularExpression QSet QThread QTimer QUrl QUuid QVariant)
set(headers_widgets ${headers_core} QAbstractButton QApplication QBoxLayout QLineEdit QMouseEvent QPainter QPainterPath
  QVariantAnimation QWidget)
set(libraries_core Qt6::Core)
set(libraries_widgets Qt6::Widgets)

# The ground of whatever uses these libraries.
function(tovani_ground result)
  set(grounds "")
  foreach(library ${ARGN})
    if(library MATCHES "^Qt6::.*Widgets$")
      list(APPEND grounds widgets)
    elseif(library MATCHES "^Qt6::")
      list(APPEND grounds core)
    elseif(TARGET ${library})
      get_target_property(ground ${library} tovani_ground)
      list(APPEND grounds ${ground})
    endif()
  endforeach()
  foreach(ground widgets core plain)
    if(ground IN_LIST grounds OR ground STREQUAL plain)
      set(${result} ${ground} PARENT_SCOPE)
      return()
    endif()
  endforeach()
endfunction()

# The target that holds the header of a ground and manner, and hands their options and libraries to its users.
function(tovani_header name ground manner)
  set(headers ${headers_${ground}})
  set(libraries ${libraries_${ground}})
  if(manner MATCHES test)
    list(APPEND headers gmock/gmock.h)
    list(APPEND libraries GTest::gmock)
    if(NOT ground STREQUAL plain)
      list(APPEND headers QSignalSpy QTemporaryDir QTest)
      list(APPEND libraries Qt6::Test Qt6::Gui Qt6::Network) # QTest looks whether these are there
    endif()
  endif()
  list(TRANSFORM headers REPLACE ".+" "<\\0>")
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")
  add_library(${name} STATIC EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/empty.cpp)
  set_target_properties(${name} PROPERTIES AUTOMOC OFF)
  target_precompile_headers(${name} PRIVATE ${headers})
  target_compile_options(${name} PRIVATE ${manner_${manner}})
  target_link_libraries(${name} PUBLIC ${libraries})
endfunction()

# tovani_compile(TARGET MANNER LIBRARIES...): links the libraries, their twins where the manner has a sanitizer.
function(tovani_compile target manner)
  tovani_ground(ground ${ARGN})
  set(header header_${ground}_${manner})
  if(NOT TARGET ${header})
    tovani_header(${header} ${ground} ${manner})
  endif()
  string(REGEX REPLACE _test$ "" sanitizer ${manner})
  foreach(library ${ARGN})
    if(TARGET ${library}_${sanitizer})
      set(library ${library}_${sanitizer})
    endif()
    target_link_libraries(${target} PUBLIC ${library})
  endforeach()
  target_link_libraries(${target} PRIVATE ${header})
  target_precompile_headers(${target} REUSE_FROM ${header})
  target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR})
  target_compile_options(${target} PRIVATE ${manner_${manner}})
  target_link_options(${target} PRIVATE ${manner_${manner}})
  set_target_properties(${target} PROPERTIES tovani_ground ${ground})
  if(ground STREQUAL plain)
    set_target_properties(${target} PROPERTIES AUTOMOC OFF)
  endif()
endfunction()
