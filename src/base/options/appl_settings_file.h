#pragma once

// Settings files: VorskGirdex.ini, the files of language, fonts, environment, role, company and user. One statement a line, keywords in any
// case:
//   set NAME=VALUE      call FILE      and at pass 0 only: path …, copy FROM TO, if EXIST FILE statement, if NOT EXIST FILE statement
// Everything else is passed over, so that a file may also be a script of a command interpreter. %NAME% is an option, else an environment
// variable, else the name; %% is %. A condition that does not hold counts as a failed line. No text ever reaches a shell.
//
// Pass 0 is start and login: it sets system and user options. Passes 1 and 2 open a model: they set model and drawings options.

#include <string>
#include <string_view>

bool applReadSettingsFile(std::string_view path, int pass);  // false when it can't be read or a line failed; the log tells. Others count
bool applProcessSettingsLine(std::string_view fileName, std::string_view line, int pass);
void applAssignSetting(std::string_view assignment, int pass);  // "NAME=VALUE"
bool applIsEnvironmentImperial();  // what these files want for new models: feet and inches. Others keep their units
bool applSetOptionFromText(std::string_view name, const std::string& value);  // true, yes and 1 in any case are true; false: no such option
bool applAnyFileMatches(std::string_view path);                               // the last part may hold wildcards
char* applLookupSettingsVariable(const char* name);                           // what stands for %NAME%: a heap text

std::string applProductSettingsFilePath();  // beside the host program, with its name
void applReadProductSettingsFile();
