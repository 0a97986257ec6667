#pragma once

// Which settings files are read when, and where changed settings are kept. base/options/appl_settings_file.h tells the form of those that
// set NAME=VALUE line by line; options files (NAME=VALUE) are read by the option registry. A later file wins:
//   login   options.ail, environment, role, files of the command line, company.ini, user.ini,
//           options.ini of the system, firm and project, the user's own options file
//   model   its option databases, the program's settings file, the same again for model and drawings options,
//           and options.ini of the model before and after those of firm and project

#include <string>

#include "base/options/opt_tables.h"

class cmdSaveTransactions_c;

void applInitialiseOptions();
int applLoadLoginSettings();                                       // after QZ_ENVIRONMENT_INI and QZ_ROLE_INI have been set; 1
int applLoadModelSettings(const char* modelPath, bool firstPass);  // when a model is opened; 1
bool applResetModelSettings();                                     // when it was closed
std::string applLocateEnvironmentVariablesFile(int level);         // of the system (0), firm, project or model (3); empty: none
std::string applGetCurrentEnvironmentName();                       // the folder's

// In a save of the model. The files are written beside the old ones; the transactions put them in place when all of the save went well.
// False: nothing was added to them.
bool applSaveModelSettings(bool systemSave, cmdSaveTransactions_c&);
void applRemoveUserModelOptionFiles(const char* folder);  // this user's copies
bool applModelOptionsDatabaseExists();                    // in the folder of the open model
std::string applGetOptionsFileName(optLevel_e level);     // of user, model and drawings options; without a folder

void applSaveUserSettings();  // what the user has changed. After a failure it is tried again at exit
bool applCloseOptions();      // at exit
bool applDumpOptions(int system, int modelAndDrawings, int user, int, int, const char* file);  // see optOptions_c::DumpToFile
