target_link_libraries(${library} PUBLIC sqlite3 tinyxml2)
