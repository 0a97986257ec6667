#pragma once

// The dialog that lists all analysis models. Its commands also work while it is closed.

void analysisShowModelsDialog(const char* unused);
int diaAnalysisModelsCB(const char* dialog, const char* field, int reason, const char* action);  // "run", "fetchresults", "new" … 0
