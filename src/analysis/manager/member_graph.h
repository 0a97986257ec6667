#pragma once

// Forces of a part drawn along it in the 3-D views, with their extreme.

#include "calvix/model.h"

bool analysisShowMemberGraph(analysis::AnalysisModel_i&, int part, int kind);  // kinds as the model counts them. False without results
// The one that is shown, after a change of the model, its results or the chosen load case. Where it would take too long to find out whether
// the results still fit it goes.
void analysisRefreshMemberGraph(bool isQuick = true);
void analysisForgetMemberGraph();  // the views show none any more
