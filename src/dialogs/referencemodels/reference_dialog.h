#pragma once

// The properties of reference models.

#include <string>

int dia_show_reference_object_dialog_for(int id);             // with the values of that one; 1 when they are shown
int dia_check_reference_file(const char* file);               // 0, and the user hears why: it can't be used
std::string diaExpandReferenceFile(const std::string& file);  // with the values of options and of the environment for their %NAMES%
std::string dia_reference_relative_path(const std::string& path, const std::string& modelFolder);  // ".\house.ifc" inside of it

void diaUseOwnReferenceDialog();  // for a double click and for the properties of what is selected; until a panel registers itself
