#pragma once

int qztTouchObjects(int unused, bool withParts, bool allTypes, bool selectedOnly, bool bySolver);  // as if they had been changed
void qztEditCustomComponents(int selectedOnly);                                                    // opens and closes the editor for each
int qztMinimizeModelComponents(int start, const char* kind, int number);                           // deletes others
int qztWriteModelInfo(const char* file);
int qztExportModelState(const char* kind);  // "solids,file"
