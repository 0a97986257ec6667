#pragma once

// Components as a whole, for their regression tests.

// As if they had been changed: components are made anew. bySolver: only custom ones. 0
int qztTouchObjects(int unused, bool withParts, bool allTypes, bool selectedOnly, bool bySolver);
void qztEditCustomComponents(int selectedOnly);  // opens and closes the editor for each name
// Deletes the components outside others from this place on, by their identifiers. kind "joint" or "macro" with a number: only those. 0
int qztMinimizeModelComponents(int start, const char* kind, int number);
int qztWriteModelInfo(const char* file);    // 0
int qztExportModelState(const char* kind);  // "solids,file": see model_dump.h
