#pragma once

#include "exchange/fem/fem_database.h"

// Makes parts of the members, in the current plane; how many. `failed`: members that it could not make.
int fem_create_parts(int macro, fem_database_c&, int& failed);      // those that stand here in one piece, or are to be combined, become one
int fem_create_each_part(int macro, fem_database_c&, int& failed);  // one of each
int fem_combine_members(int macro, fem_database_c&);  // that continue each other and are alike, up to "combine_max_length"; how many went
