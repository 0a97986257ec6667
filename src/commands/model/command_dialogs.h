#pragma once

int acmd_display_command_dialog(const char* command, const char* parameter);  // with the properties of what the command creates; 1
bool acmd_show_drawing_command_dialog(const char* command);                   // the same; false: it is no command of drawings
