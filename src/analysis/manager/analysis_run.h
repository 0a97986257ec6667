#pragma once

// Running the analysis of the active model.

void analysisRun();                   // as the models dialog is set: with all questions, or at once
void analysisRunModel(int runFlag);   // asks before it runs; 0 automatic, 1 by the user
void analysisRunTrackedModel();       // at once
void analysisTellWhyItFailed();       // the last run of the active model, unless the user has cancelled it
bool analysisCheckEngineSelected();   // else the user is told
int analysisCheckEngineNotRunning();  // 0: the user doesn't want to go on while the program of the engine runs already
bool analysisIsProcessRunning(const char* program, bool shortWait);
void analysisStartLog();
bool analysisAreViewsColoured();  // by results
