#pragma once

// Which analysis commands of menus and toolbars can be used.

int acmdAnalysisUpdateActionStates(int reason);  // 0 no building model is open, 1 one is, 2 something of analysis has changed. 1
int analysisFreezeResults(const char* state);    // "on", "off"; 0 for others, and without an active analysis model
int analysisResultConfiguration();               // 0: there is nothing to set
