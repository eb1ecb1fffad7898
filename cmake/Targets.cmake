# Sources are found by folder, so that people who build different tools never edit the same file.

# Everything that sees Qt shares one precompiled header, and so one set of flags.
add_library(zelk_qt INTERFACE)
target_link_libraries(zelk_qt INTERFACE Qt6::Widgets Qt6::Network Qt6::PrintSupport Qt6::Svg)
target_compile_options(zelk_qt INTERFACE -pthread)  # libcdr asks for it on Debian 13
target_compile_definitions(zelk_qt INTERFACE QT_NO_KEYWORDS)  # "slots" and "emit" are words of ours too
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/Precompiled.cpp CONTENT "")
add_library(zelk_precompiled OBJECT ${CMAKE_BINARY_DIR}/Precompiled.cpp)
target_link_libraries(zelk_precompiled PRIVATE zelk_qt)
target_precompile_headers(zelk_precompiled PRIVATE
  <algorithm> <cmath> <functional> <memory> <optional> <string> <vector>
  <QApplication> <QComboBox> <QLabel> <QLineEdit> <QMouseEvent> <QPainter> <QPainterPath>
  <QPushButton> <QVBoxLayout>)

# zelk_objects(NAME QT|PLAIN sources...): compiled once, linked where it is named.
function(zelk_objects name kind)
  set(pictures ${ARGN})
  list(FILTER pictures INCLUDE REGEX "\\.qrc$")
  qt_add_resources(resources ${pictures})  # AUTORCC fails in a folder named "zelk (copy)".
  add_library(${name} OBJECT ${ARGN} ${resources})
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  if(kind STREQUAL QT)
    target_link_libraries(${name} PUBLIC zelk_qt)
    target_precompile_headers(${name} REUSE_FROM zelk_precompiled)
    set_target_properties(${name} PROPERTIES AUTOMOC ON)
  endif()
endfunction()

# The trades whose work other trades call: centre lines; circle fill and corner processing.
set(zelk_services centerline_work effects_work)

# Some thirty programs are linked after a change to the core. A quick linker is used where there is one.
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
