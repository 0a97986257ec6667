#pragma once

#include <string>
#include <vector>

#include "corpa/model/conflicts.h"

bool shrShowConflicts(std::vector<model::Conflict_s>);  // in a list that stays in the model's folder; false: there are none
std::string shrDescribeConflicts(const std::vector<model::Conflict_s>&);  // a paragraph for each object, empty without any
