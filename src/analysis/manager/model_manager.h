#pragma once

// The active analysis model and the dialog that lists all of them.

#include "calvix/callbacks.h"

int analysisHideCurrentResults();  // 1
void analysisOnModelClosed();      // the building model

// What the analysis library reports and asks; see "calvix/callbacks.h"
analysis::AnalysisModel_i* analysisGetCurrentModel();  // null without one; not to be kept
int analysisGetCurrentModelId();
bool analysisSetCurrentModelId(int);
bool analysisOnModelCreated(analysis::AnalysisModel_i*);
bool analysisOnModelChanged(int);
bool analysisOnModelDeleted(int);
bool analysisAutoRefreshEnabled();
void analysisOnObjectCountChanged(int model, int count);
void analysisOnSecondListCountChanged(int model, int count);
void analysisOnWarningCountChanged(int model, int count);
Ids_t analysisListDisplayedModels();
bool analysisIsModelDisplayed(int);
void analysisSetModelDisplayed(int model, bool isDisplayed);
bool analysisGetGeometryDefaults(GeometryDefaults_s&);
void analysisManagerModelClosed();  // forgets which model was the active one
