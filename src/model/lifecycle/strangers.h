#pragma once

#include <string>

// A model may come from somebody who laid links into its folder that lead elsewhere. They are not followed: whoever opens the model is
// told, and may go on without them. False: the model is not to be opened.
bool cmdTakeOutStrangers(const std::string& database);
