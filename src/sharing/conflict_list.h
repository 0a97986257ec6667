#pragma once

#include <string>
#include <vector>

#include "corpa/model/conflicts.h"

std::string shrDescribeConflicts(const std::vector<model::Conflict_s>&);  // a paragraph for each object, empty without any
