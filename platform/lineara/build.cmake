find_package(PkgConfig REQUIRED)
pkg_check_modules(LINEARA REQUIRED cairo freetype2 fontconfig)
target_include_directories(${library} SYSTEM PUBLIC ${LINEARA_INCLUDE_DIRS})
target_link_libraries(${library} PUBLIC ${LINEARA_LIBRARIES})
