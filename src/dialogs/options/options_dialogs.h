#pragma once

int diaDisplayOptionSettingsDialog(const char* command);  // "CMD_DISPLAY_LOAD_MODELLING_CONTAINER": one of its pages
void diaGreyOptionFields();  // those that the chosen units or the system have no use for, while the options are the current dialog
bool diaDisplayEnvironmentVariablesDialog();
