#pragma once

// The load groups of the model: records that loads refer to.

#include <optional>
#include <string>
#include <vector>

#include "corpa/records/load.h"

struct loadmGroup_s {
    int id;
    std::string name;
    bool operator==(const loadmGroup_s&) const = default;
};
std::vector<loadmGroup_s> loadmListGroups();  // by identifier
std::optional<db_loadgroup_s> loadmReadGroup(int id);
int loadmInsertGroup(db_loadgroup_s);  // its identifier. The first group of a model becomes the current one
bool loadmModifyGroup(const db_loadgroup_s&);
std::vector<int> loadmAreasLoadedBy(int id);  // analysis parts that the group loads as a whole
bool loadmDeleteGroup(int id);                // with its loads

std::string loadmDirectionText(int direction);        // 1 to 6: "x" "y" "z" "-x" "-y" "-z"
int loadmDirectionFromText(const std::string& text);  // 0 unknown
