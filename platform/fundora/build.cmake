find_package(ZLIB REQUIRED)
target_link_libraries(${library} PUBLIC ZLIB::ZLIB)
