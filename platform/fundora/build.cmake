find_package(ZLIB REQUIRED)
target_link_libraries(${library} PUBLIC ZLIB::ZLIB crypt)

# The build number counts the changes of the source, the revision date is that of the last one; both as they were when CMake ran.
set(build_number 0)
string(TIMESTAMP revision_date "%d.%m.%Y")
execute_process(COMMAND git rev-list --count HEAD WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} OUTPUT_VARIABLE changes OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
execute_process(COMMAND git log -1 --format=%cd --date=format:%d.%m.%Y WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
  OUTPUT_VARIABLE last_change OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
if(changes AND last_change)
  set(build_number ${changes})
  set(revision_date ${last_change})
endif()
set_source_files_properties(${CMAKE_CURRENT_SOURCE_DIR}/fundora/version.cpp PROPERTIES SKIP_PRECOMPILE_HEADERS ON
  COMPILE_DEFINITIONS "PRODUCT_VERSION=\"21.0\";BUILD_NUMBER=\"${build_number}\";REVISION_DATE=\"${revision_date}\"")
