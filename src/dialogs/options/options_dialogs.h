#pragma once

int diaDisplayOptionSettingsDialog(const char* command);  // "CMD_DISPLAY_LOAD_MODELLING_CONTAINER": one of its pages
bool diaDisplayEnvironmentVariablesDialog();
