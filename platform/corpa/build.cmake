find_package(Eigen3 REQUIRED)
target_link_libraries(${library} PUBLIC sqlite3 xxhash zip PRIVATE Eigen3::Eigen)
