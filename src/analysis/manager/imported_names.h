#pragma once

// Profiles and grades that another program has changed in an analysis model, once it has come back. Other spellings are no changes, and
// neither is what was changed here since the other program got the model.

#include <string>

#include "corpa/records/object.h"

namespace analysis {
class AnalysisModel_i;
}

// Proposes them for the user to take: for the parts that have changed alone, but for the design groups that the user has made, which keep
// one profile. `scope`: the parts that were asked for; none: all. How many parts have another one
size_t analysisProposeImportedProfiles(analysis::AnalysisModel_i&, const Ids_t& scope);
// A line for each change, with its parts: grades aren't taken over. Empty: there is none
std::string analysisListImportedGrades(analysis::AnalysisModel_i&);
