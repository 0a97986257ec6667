# The system finds this library by name at run time and shares only its header.
file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/quillet.cpp "")
add_library(quillet-105 SHARED ${CMAKE_CURRENT_BINARY_DIR}/quillet.cpp)
target_link_libraries(quillet-105 PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${library}> platform_intakor platform_lineara platform_os platform_fundora)
set_target_properties(quillet-105 PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${RUN_FOLDER}/bin)
# What the libraries in it keep for good would be lost when it is unloaded.
target_link_options(quillet-105 PRIVATE -Wl,-z,nodelete)
