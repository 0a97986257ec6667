#pragma once

// Programs beside this one.

#include <string>

int LaunchApplicationTool(const char* program, const std::string& parameters, bool expand);  // expand: %NAME%. 1 started
int LaunchDotNetTool(const char* program, const char* parameters, bool expand);              // one of the folder "model"
int StartTool(const char* program, const char* parameters, bool expand);                     // the same; tells the user when it is missing
int ShellOpen(const char* target);         // a file, folder or address; of several with '|' between them the first that opens. 1 opened
int OpenOrTell(const char* target);        // the same; tells the user when nothing opens
bool HasMiniToolbar();                     // it is a program of its own
int StartMiniToolbarProcess(int visible);  // 0 ends it
int cmdDrawingPdfPrinter();
int cmdOpenModelFolder();
int cmdExportToAnaform();  // these two by an extension; without it the user is told
int cmdImportFromAnaform();
