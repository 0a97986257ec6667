#pragma once

#include <string>

// Where the component of the current object dialog has its help, without language and ending. False: its definition names none.
bool inp_get_current_application_help(std::string& folder, std::string& name);
