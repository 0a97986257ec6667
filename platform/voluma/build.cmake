target_link_libraries(${library} PRIVATE polyclipping xxhash)
