#pragma once

#include <vector>

#include "exchange/api/next_file.h"
#include "exchange/fem/fem_database.h"

// Other programs have parts in pieces, with a node wherever others meet them: those that fill the line of a part which stands here become
// one member again, also where it has moved or got another section.
void fem_join_pieces(fem_database_c&, const std::vector<qzKnownLine_s>&);
