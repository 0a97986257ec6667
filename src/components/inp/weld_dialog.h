#pragma once

// The weld dialog of a component: two rows of fields for each "welding" line of its definition.

#include <string>

bool read_welding_line(int index);  // from 0; behind the bracket
bool read_welding_picture(std::string& name);
void add_weld_picture(std::string name);  // without a name the one of the component's number
void build_weld_dialog_frame();           // headings and buttons
