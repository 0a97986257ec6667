#pragma once

// Checks, repairs and dumps of the open model.

#include "base/tools/dstring.h"
#include "model/lifecycle/maintenance.h"  // cmdFixIdGaps

int cmdCheckDatabase(const char* argument);  // "1" or …CORRECT… repairs it as well. 0
void cmdWriteModelDump();
int cmdReadModelDump();  // 1
int cmdClearUndoLog();   // and says so. 1

// Into the fixed texts of older records; cut and always terminated. 0; 1 when it was cut
int CopyStringTo1024(char* to, const DString_c& text);
int CopyDStringTo128(char* to, const DString_c& text);
