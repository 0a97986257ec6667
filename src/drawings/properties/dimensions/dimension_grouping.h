#pragma once

// Things that are alike are dimensioned in a line of their own. Which kinds, from how many on, and what they must have in common is told in
// the dimensioning dialogs of parts, assemblies and cast units.

#include <span>

#include "fenestra/binding.h"

std::span<const da_field_t> gr_dimension_grouping_columns();       // of grTableDimensionGrouping
bool gr_dim_grouping_select_number(const char* dialog, int kind);  // 0 parts, 1 bolts, 2 components, 3 cuts; false: no such row
int gr_dim_grouping_get_number(const char* dialog, int ifNone);    // of the selected row
