#pragma once

// Running macro files. Each runs as a fresh copy, so that it may be edited meanwhile.

int applRunMacros(const char* files, int wait);  // paths joined by ';'; 1, 0 for null
int applStartMacroAction(const char* file);      // 0
bool applGetMacroResult(int* code);              // true once a macro has ended
