#pragma once

#include <string>

#include "calvix/model.h"

// The static system as a text, with tabs between its columns: who it was made for and when, the method, nodes with their supports, members
// with their releases, rigid links, sections and materials. By it a checker can follow the results, and calculate them anew.
std::string analysisTextOfSystem(analysis::AnalysisModel_i&);
