#pragma once

#include <string>

struct drView_s;

// Files of one part of the settings of drawings and views: "steel.gdp" how parts look, "steel.wpm" their marks. This one changes the same
// part of the view's settings. -1: a file of another kind.
int gr_object_level_file_to_settings(const std::string& file, drView_s&);
