#pragma once

// What a calculation knew of each part, load and load group. Kept beside its results, it tells later why they are out of date.
// For the library's own sources.

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "calvix/frame.h"
#include "calvix/results.h"

namespace analysis {

enum Status_e {
    EMPTY = 1,
    UP_TO_DATE,
    OUT_OF_DATE,
    NOT_CALCULATED,
    CALCULATED,
    MODIFIED,
    NOT_DEFINED,
    DEFINED,
    NOT_EXISTING,
    NOT_INCLUDED
};

std::string digestOf(std::string_view);

void rememberCalculated(const std::string& folder, const db_analysis_model_s&, const Frame_s&, const Ids_t& loadGroups,
                        const std::string& combinations);  // a digest of them

std::map<int, int> calculatedNumbers(const std::string& folder);  // of nodes, bars, members and areas, by identifier

// Only what differs; nothing where no calculation was remembered.
std::vector<StatusEntry_s> changedParts(const std::string& folder, const db_analysis_model_s&, const Frame_s&);
std::vector<StatusEntry_s> changedLoads(const std::string& folder, const db_analysis_model_s&);
std::vector<StatusEntry_s> changedLoadGroups(const std::string& folder, const Ids_t& loadGroups);
bool areSettingsChanged(const std::string& folder, const db_analysis_model_s&);
bool areCombinationsChanged(const std::string& folder, const std::string& combinations);

}  // namespace analysis
