#pragma once

// The rules by which an analysis model joins its parts: as the dialog holds them, and their files (.adrules).

#include <string>
#include <vector>

#include "base/attributes/attribute_resources.h"
#include "calvix/settings.h"

struct adPriorityRule_t {  // whose axes stay when parts meet. -1: as usual
    char group[60] = "";   // a selection filter
    int priority = -1, keepaxis = -1;
    double mergedistance = 0;
    int exactconnectivity = -1;
};
struct adConnectivityRule_t {
    char group1[60] = "", group2[60] = "";
    int status = -1;
    double magneticdistance = 0;
    int linkage1 = -1, linkage2 = -1;
};
using adPriorityRules_t = std::vector<adPriorityRule_t>;
using adConnectivityRules_t = std::vector<adConnectivityRule_t>;

std::vector<ConnectivityRule_s> adRulesForLibrary(const adConnectivityRules_t&);
adConnectivityRules_t adRulesFromLibrary(const std::vector<ConnectivityRule_s>&);
std::vector<PriorityRule_s> adPrioritiesForLibrary(const adPriorityRules_t&);
adPriorityRules_t adPrioritiesFromLibrary(const std::vector<PriorityRule_s>&);

// Files of the attribute folders. Reading that fails leaves the rules; writing goes behind what the file holds of the dialog's own fields.
bool adReadModelRulesFile(const std::string& set, adPriorityRules_t&, adConnectivityRules_t&);
bool adAppendModelRules(const std::string& set, const adPriorityRules_t&, const adConnectivityRules_t&);

// What was last confirmed in the dialog. The dialogs of analysis models give it to the model that they make or change.
bool adRulesStored();
void adSetRulesStored(bool);
void adStoreRules(adPriorityRules_t, adConnectivityRules_t);
const adPriorityRules_t& adGetStoredPriorityRules();
const adConnectivityRules_t& adGetStoredConnectivityRules();

void* adGetModelRulesDialogRecord();
gr_resource_t adModelRulesLayout();
