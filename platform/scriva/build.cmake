target_link_libraries(${library} PRIVATE lua5.4-c++)
