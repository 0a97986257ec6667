# The system finds this library by name at run time and shares only its headers.
target_link_libraries(${library} PUBLIC epoxy)
file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/lumora.cpp "")
add_library(lumora-200 SHARED ${CMAKE_CURRENT_BINARY_DIR}/lumora.cpp)
target_link_libraries(lumora-200 PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,${library}> platform_pixela platform_os)
set_target_properties(lumora-200 PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${RUN_FOLDER}/bin)
