#pragma once

#include <string>

void od_note_changed_attribute(int objectType, const std::string& name);  // the model stored a user attribute; views may have to follow
