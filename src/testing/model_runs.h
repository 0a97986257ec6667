#pragma once

// The model as a whole: open, save, leave, number; and components by a short name. A client can't leave a model, for another one or to exit,
// in which the user has unsaved work.

#include <span>
#include <string>

int qztOpenModel(const char* folder);                 // or its database. 1 it is open
int qztOpenModelFromCommandLine(const char* folder);  // as if it had been named there; 0
int qztSaveModel();
int qztExitProgram(int save);                 // 0: it could not be saved, or others would lose work, and the program stays
int qztUndo();                                // 0: there was nothing to undo
int qztNumbering(int full, int renumberAll);  // 0: some objects have no right number

int qztSetActiveAnalysis(const char* name, int withDialog);  // 1: there is one of that name
int qztSetActiveAnalysisModel(const char* name);             // in the open dialog
int qztClearDatabaseHistory();
int qztSetKeepDisabled(int isDisabled);

// By the first letter of the name:
//   "144"  or "c144"       this connection, of the main object and the others
//   "c1000123"             this macro component, from all of them
//   "m1000123/file"        the same from the others alone, with the values of an attribute file
//   "nName", "N/a/b.lua"   starts a macro: of the macro folders, or a file
//   "p", "a", "W"          qztRunParametricMacro, qztSetActiveAnalysis, qztMacroRunning of the rest
// The new component, else 1 when it was done. 0: nothing was done.
int qztCreateConnection(const char* name, int main, std::span<const int> others);
int qztCreateComponentByNumber(int number, int main, std::span<const int> others);
int qztCreateMacroComponent(int number, const std::string& attributeFile, std::span<const int> inputs);
