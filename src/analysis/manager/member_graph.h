#pragma once

// Forces of a part drawn along it in the 3-D views, with their extreme.

#include "calvix/model.h"

void analysisDrawMemberGraph(analysis::AnalysisModel_i&, int part, int kind);  // what the model has computed last; kinds as it counts them
