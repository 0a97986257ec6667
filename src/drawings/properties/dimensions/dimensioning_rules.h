#pragma once

// Tables of rules that say how views are dimensioned: for the views of an object, and for groups of parts in general arrangement drawings.

#include <span>

#include "fenestra/binding.h"

std::span<const da_field_t> grat_view_rule_columns();  // of table_RuleTable
std::span<const da_field_t> gr_group_rule_columns();   // of table_PartFilter
