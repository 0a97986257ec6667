#pragma once

// Rows of what stands on, in or between parts: reinforcement, welds, connections, treatments, chamfers, cuts, loads, pours; and of grids,
// comments, tasks, hierarchies, histories, and objects that are alike. Null: none lists this keyword.

#include <memory>
#include <string_view>

#include "reports/creators/object_creator.h"

std::unique_ptr<tplObjectCreator_c> tplCreateOtherCreator(std::string_view keyword);
