#pragma once

// Which commands can be used at the moment.

int gr_set_counter(int kind, int value);  // 32 a window of the view was shown, 33 deleted
int gr_update_selection_dependent_commands(int force);
void gr_init_command_groups();  // decides it for all commands
void gr_counters_reset();
const char* gr_get_model_popup_menu_name();  // the one for what is selected in the model
