#pragma once

#include <string>

bool gr_plot_file_name_cb(int drawing, const std::string& name, std::string& file, bool withFolder);  // false: it has none
