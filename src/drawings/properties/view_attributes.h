#pragma once

#include <string>

class grclaView_c;

// Attribute sets and files of the view dialog, put into views. 1 done.
int gr_view_attrib_to_view(grclaView_c&, const void* set, int storeStyle, int withPlace);  // with its label marks
int gr_view_file_to_view(const std::string& file, grclaView_c&);
int gr_object_level_file_to_view(const std::string& file, int viewId);
std::string gr_view_file_dimensioning_plugins(const std::string& file);
