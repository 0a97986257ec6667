#pragma once

// The table of all analysis models, in the dialog that lists them. While that is closed nothing happens: it is filled anew when it opens.

#include <string>

#include "calvix/model.h"

constexpr char analysisModelsDialog[] = "diaAnalysisModels";

int analysisFillModelsTable();  // 1
void analysisModelsTableAddRow(int id);
int analysisModelsTableDeleteRow(int id);  // 1
void analysisModelsTableSelect(int id);    // only this one; 0 none
// recheck: whether the results still fit the model is found out, which takes time; otherwise the label tells it.
void analysisModelsTableRefreshRow(analysis::AnalysisModel_i*, bool recheck, const char* statusKey);
void analysisModelsTableFollowSurroundings();  // after an operation: catalogs, filters and options may have changed. Else nothing happens
int analysisModelsTableFollowModel();  // tells whether the results of the active one still fit, where that is quickly found out. 0
std::string analysisResultStateText(analysis::AnalysisModel_i&);  // whether its results still fit it
std::string analysisModelStatusText(analysis::AnalysisModel_i*, bool recheck, const char* statusKey);

void analysisUpdateModelsDialogEnables();
int analysisEnginesSupportImport();  // any of them
void analysisSetActiveModelByName(const char* name, bool showDialog);
void analysisSelectActiveModelByName(const char* name);  // as a user does in the table
