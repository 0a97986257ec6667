#pragma once

#include "exchange/fem/fem_database.h"

// Makes a part of each member, in the current plane; how many. `failed`: members that it could not make.
int fem_create_parts(int macro, fem_database_c&, int& failed);
int fem_combine_members(int macro, fem_database_c&);  // that continue each other and are alike, up to "combine_max_length"; how many went
