# CUPS is loaded at run time; only its header is needed here.
find_package(Freetype REQUIRED)
find_package(Fontconfig REQUIRED)
target_link_libraries(${library} PUBLIC Freetype::Freetype Fontconfig::Fontconfig ${CMAKE_DL_LIBS})
