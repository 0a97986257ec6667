#pragma once

// Links and studs that go with their column, as those against punching, may come to the edge of their slab or to an opening. Those that
// would have no concrete around them there are left out of their row, and whoever moved the column is told.

#include <set>
#include <vector>

#include "corpa/objects/part_shapes.h"
#include "corpa/records/rebar.h"

namespace model::objects {

// `moved`: a row as it goes with its column, out of which those are taken. False: none of them has room there, so that it can't go.
bool LeaveOutLinks(db_rebar_s& moved, const db_rebar_s& drawn, const Change_s& slab, const std::vector<Change_s>& openings);

struct CrampedLinks_s {
    std::set<int> fewer, left;  // rows with fewer links, and those that couldn't go
};
CrampedLinks_s TakeCrampedLinks();  // since the last time
void ForgetCrampedLinks();          // of another model

}  // namespace model::objects
