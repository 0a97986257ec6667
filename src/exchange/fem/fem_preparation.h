#pragma once

#include "corpa/records/object.h"
#include "exchange/fem/fem_database.h"

// Fills the analysis model from the selected parts, and splits members when the parameter "split_members" says so. How many there are.
int fem_prepare_export(int macro, fem_database_c&, int& shapes);          // counts items and slabs, which no frame can have
int fem_split_members(fem_database_c&);                                   // where the ends of others lie on them; how many new ones
int fem_combine_segmented_members(fem_database_c&, bool acrossSections);  // those that continue each other get one number
Ids_t fem_loose_parts(const fem_database_c&);  // that share no node with others, or hang beside the frame that stands there
