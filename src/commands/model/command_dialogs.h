#pragma once

int acmd_display_command_dialog(const char* command, const char* parameter);  // with the properties of what the command creates
