# One target for each folder, found by its name: adding a source file or a folder edits no list.

# The precompiled standard headers, built once and shared by all targets.
file(WRITE ${CMAKE_BINARY_DIR}/standard.cpp "")
add_library(standard_headers OBJECT ${CMAKE_BINARY_DIR}/standard.cpp)
target_precompile_headers(standard_headers PRIVATE ${CMAKE_SOURCE_DIR}/tools/cmake/standard.h)

# folder_sources(OUT FOLDER): the C++ sources below FOLDER
function(folder_sources out folder)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*.cpp)
  set(${out} ${found} PARENT_SCOPE)
endfunction()

# folder_subfolders(OUT FOLDER): the names of the folders in FOLDER
function(folder_subfolders out folder)
  file(GLOB found RELATIVE ${folder} CONFIGURE_DEPENDS ${folder}/*)
  set(names "")
  foreach(name ${found})
    if(IS_DIRECTORY ${folder}/${name})
      list(APPEND names ${name})
    endif()
  endforeach()
  set(${out} ${names} PARENT_SCOPE)
endfunction()

# folder_target(NAME): the settings that all our targets share
function(folder_target name)
  target_precompile_headers(${name} REUSE_FROM standard_headers)
endfunction()
