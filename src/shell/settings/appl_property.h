#pragma once

// Which settings files are read when, and where changed settings are kept. See shell/startup/appl_settings_file.h for their form.

#include <string>

void applInitialiseOptions();
int applLoadLoginSettings();                                       // after QZ_ENVIRONMENT_INI and QZ_ROLE_INI have been set; 1
int applLoadModelSettings(const char* modelPath, bool firstPass);  // when a model is opened; 1
bool applResetModelSettings();                                     // when it was closed
std::string applLocateEnvironmentVariablesFile(int level);         // of the system (0), firm, project or model (3); empty: none
std::string applGetCurrentEnvironmentName();                       // the folder's

void applSaveUserSettings();
bool applCloseOptions();  // at exit
