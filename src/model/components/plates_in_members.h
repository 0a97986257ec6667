#pragma once

// Plates that were drawn up to a member, such as the treads between the stringers of a stair or the gussets on a chord, stay as they are
// when that gets another profile. Those that stand in it then are named, and so is steel in thicker concrete, as the girders under a slab.

#include <map>
#include <utility>

#include "corpa/records/object.h"

class cmdPlatesInMembers_c {
public:
    explicit cmdPlatesInMembers_c(const Ids_t& members);  // before they change
    void Tell() const;

private:
    std::map<std::pair<int, int>, double> before;  // how deep a plate stands in a member beside it
};
