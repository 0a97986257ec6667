#pragma once

// Buttons of property dialogs that need objects of their kind to be selected: "Modify" any number, "Get" one.

#include <vector>

bool gr_w_group_set_attribute(const char* group, int attribute, int value);  // in the dialogs that are open; true: there was one
std::vector<const char*> gr_w_group_names(const char* dialog);               // the groups that a dialog's buttons follow
