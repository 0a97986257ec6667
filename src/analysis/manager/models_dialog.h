#pragma once

// The dialog that lists all analysis models. Its commands also work while it is closed.

void analysisShowModelsDialog(const char* unused);
bool analysisCloseModelsDialog();
bool analysisAutoRefreshEnabled();  // models are computed anew when they are shown
bool analysisAutorunEnabled();      // runs begin with questions
int diaAnalysisModelsCB(const char* dialog, const char* field, int reason, const char* action);  // "run", "fetchresults", "new" … 0
