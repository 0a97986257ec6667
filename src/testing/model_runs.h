#pragma once

int qztOpenModel(const char* folder);                 // 1 open
int qztOpenModelFromCommandLine(const char* folder);  // as if it had been named there; 0
int qztExitProgram(int save);
int qztSetActiveAnalysis(const char* name, int withDialog);
int qztSetActiveAnalysisModel(const char* name);  // in the open dialog
int qztClearDatabaseHistory();
int qztSetKeepDisabled(int isDisabled);
