target_link_libraries(${library} PRIVATE tinyxml2)
