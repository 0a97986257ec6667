#pragma once

// Starting component applications, the symbol editor and the template editor. Nobody waits for their end.

#include <string>

struct ShellHandle_t;

// 1: it runs and has its connection. A bare folder is one of the applications folder; a program with a folder is taken as it is.
int LaunchComponentApplication(const std::string& folder, const std::string& program, ShellHandle_t* process = nullptr);

// Null: a new one. Names that begin with a full stop are taken from the project folder.
void LaunchSymbolEditor(const char* file);
void LaunchTemplateEditor(const char* file, const char* folder);
