#pragma once

void gr_drawing_list_update_command_states();  // which commands can be used depends on what is selected in the list
