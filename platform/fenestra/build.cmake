# The kit is exported from whatever library holds it: a presenter, which is loaded later, must meet this kit and not a second, empty one.
set_target_properties(${library} PROPERTIES CXX_VISIBILITY_PRESET default)
target_compile_options(${library} PRIVATE -fno-semantic-interposition)
find_package(PkgConfig REQUIRED)
pkg_check_modules(CAIRO REQUIRED cairo)
target_include_directories(${library} SYSTEM PRIVATE ${CAIRO_INCLUDE_DIRS})
