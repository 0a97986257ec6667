#pragma once

// The active analysis model: at most one, and every command, dialog and export of analysis works on it.

#include "calvix/callbacks.h"

analysis::AnalysisModel_i* analysisGetCurrentModel();   // null without one; not to be kept
analysis::AnalysisModel_i* analysisGetReportedModel();  // the same, or else the only one that there is
int analysisActivateModel(int id);                      // in place of the one before. 1
void analysisActivateOnlyModel();                       // where none is active and there is no choice
int analysisDeactivateModel();                          // 0: there was none
int analysisHideCurrentResults();                       // 1
void analysisOnProgramEnds();                           // others may use the active model
void analysisOnModelClosed();                           // the building model
void analysisOnModelSavedAs();                          // in another folder, where this user works on it from now on
void analysisManagerModelClosed();                      // forgets which model was the active one
bool analysisManagerUsed();                             // since the building model was opened
int analysisSetManagerUsed();

// What the analysis library reports and asks; see "calvix/callbacks.h"
int analysisGetCurrentModelId();
bool analysisSetCurrentModelId(int);
bool analysisOnModelCreated(analysis::AnalysisModel_i*);
bool analysisOnModelChanged(int);
bool analysisOnModelDeleted(int);
void analysisOnObjectCountChanged(int model, int count);
void analysisOnSecondListCountChanged(int model, int count);
void analysisOnWarningCountChanged(int model, int count);
Ids_t analysisListDisplayedModels();
bool analysisIsModelDisplayed(int);
void analysisSetModelDisplayed(int model, bool isDisplayed);
bool analysisGetGeometryDefaults(GeometryDefaults_s&);
void analysisRegisterModelCallbacks();
