#pragma once

// The window of results: reactions, ways of the nodes, and the extremes of each member, for one load case at a time.

#include "calvix/model.h"

bool analysisShowResultView(analysis::AnalysisModel_i*, bool selectedOnly);  // false without results
bool analysisShowResultsOfParts(analysis::AnalysisModel_i&, const Ids_t&);   // none: of all
void analysisRefreshResultView();                                            // after a calculation, if it is open
void analysisShowResultState(const std::string& state);                      // whether the results still fit the model
void analysisCloseResultView();
void analysisMarkResultsOf(const Ids_t& parts);  // selects the rows of their members, if it is open
