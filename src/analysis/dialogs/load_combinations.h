#pragma once

// The table of the load combinations of the current analysis model, and their files, ".lco".

#include <string>
#include <vector>

#include "calvix/loads.h"

int diaOpenCombinationsDialog();               // 8: not shown, others 0
bool diaReadCombinationsIntoTable(bool keep);  // when it is displayed; keep: Cancel brings back what is there now

struct diaCombinedGroup_s {
    int id;
    LoadGroup_s group;
};
std::vector<diaCombinedGroup_s> diaListCombinedGroups();  // of the current analysis model, in the order of the columns

// A cell: "1.00x1.50", with a reliability factor "1.10x1.00x1.50"; one number is a partial safety factor.
std::string diaCombinationFactorText(const CombinationEntry_s&);
bool diaParseCombinationFactors(const std::string& text, CombinationEntry_s&);  // two decimals. False, with a line in the log: refused

bool diaCheckCombinationName(int id, const std::string& name);  // else the user is told
bool diaInsertNewCombination(const LoadCombination_c&);         // the same
void diaSortListField(const char* dialog, const char* list);

// Named sets. Not 0 when it was done.
int diaLoadCombinationAttributes(const char* set);
int diaSaveCombinationAttributes(const char* set);
void diaRefreshCombinationFileMenu();
void diaResetCombinationRecords();  // what is kept of the model that is closed
