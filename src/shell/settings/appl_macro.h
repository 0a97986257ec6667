#pragma once

// Running macro files. Each runs as a fresh copy, so that it may be edited meanwhile.

int applRunMacros(const char* files, int wait);  // paths joined by ';', without waiting for their end or with; 1, 0 for null
inline int applRunMacroByName(const char* files, int wait) { return applRunMacros(files, wait); }
int applStartMacroAction(const char* file);  // 0
bool applGetMacroResult(int* code);          // of the macro started last, with QZT_MACRO_RUN_NEW; true once it has ended
