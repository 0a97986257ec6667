find_package(PkgConfig REQUIRED)
pkg_check_modules(PIXELA REQUIRED gdk-pixbuf-2.0)
target_include_directories(${library} SYSTEM PRIVATE ${PIXELA_INCLUDE_DIRS})
target_link_libraries(${library} PRIVATE ${PIXELA_LIBRARIES} platform_os)
