#pragma once

// The dialog that starts a plot run.

#include <cstdint>
#include <string>
#include <vector>

constexpr const char* plotDialog = "Plot";

void plotdip_update_print_selection();                // its button and label follow the drawing list
bool plotdip_is_of_list();                            // it was opened there, and prints what is selected there
void plotdip_refill_devices();                        // the printer catalog has changed
int32_t plotdip_print_to_file_choice();               // the user's, for printers; also while a CAD file is selected
std::vector<std::string> plotdip_selected_devices();  // none: after a message
