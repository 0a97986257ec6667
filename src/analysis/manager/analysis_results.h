#pragma once

// Results of the active analysis model: into the building model, into views, and to whoever asks for those of a part.

#include <string>
#include <vector>

#include "calvix/records.h"
#include "calvix/results.h"
#include "corpa/records/object.h"

class LoadCombination_c;
namespace analysis {
class AnalysisModel_i;
}

void analysisFetchResults(bool selectedOnly);
int analysisNotifyObjects(const Ids_t&);                         // before a transfer; none: all parts of the active model. 1
Ids_t analysisSelectedPartIds();                                 // in the order of selection
bool analysisBeginResultTransfer();                              // ended by the library's CloseTransfer
void analysisTellOfColours();                                    // by utilisation: what is missing for them, in the status line
int analysisReportNoResults();                                   // tells the user when there are none. 1
int analysisResultViewCommand(const char* command);              // "PostProcessor", "hideresults", "MemberGraph_BendingY" … 0
void analysisExportModel(const char* format, const char* file);  // null: named after the model

// Between these the results of parts are asked for. At the end the user is told once if there were none. Answers what the model does.
bool analysisShowResults(bool on);
const char* analysisDoubtOfAskedResults();  // since then: the message that tells what is wrong with them; null: nothing

std::string analysisTextForSheets();  // the analysis model, whether its results are up to date, and of what they are the greatest

std::string analysisTextOfWeight(analysis::AnalysisModel_i*);  // of the parts: how much, and in which load group; empty: in none

std::string analysisFactorsOf(analysis::AnalysisModel_i&, const LoadCombination_c&);  // "1.35 Permanent + 1.5 Snow"

void analysisResultsAreAsked();  // by others than these
// False without a value
bool anaGetObjectUtilityRatio(int part, double& ratio);
bool analysisReinforcementArea(int part, double& area);
int anaGetObjectAnalysisValue(int part);  // how it is analysed; 0 it isn't
int analysisSecondListObjectItems(int load, Ids_t& items);

struct analysisInquiry_s {
    std::string model, designGroup;
    Ids_t members, nodes;
    std::vector<Vector_c> positions;  // of the nodes
    db_composite_s composite;
};
bool analysisInquirePart(int part, analysisInquiry_s&);
bool analysisInquireDesignParameter(int part, int group, int index, std::vector<std::pair<int, double>>&, std::string& name);
