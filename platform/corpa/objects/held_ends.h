#pragma once

// Ends of bars, and what holds them while a user or a file moves, changes or deletes that.

#include <map>
#include <utility>

#include "corpa/objects/held_plates.h"
#include "corpa/records/object.h"

namespace model::objects {

class HeldEnds_c {
public:
    explicit HeldEnds_c(const Ids_t& changing, bool withTheirOwn = false);  // by these; also theirs, by what stays
    HeldEnds_c(const Ids_t& originals, const Ids_t& copies);                // of posts, by concrete that has got no copy
    Ids_t Hanging() const;                                                  // bars and plates that nothing holds there any more

private:
    using End_t = std::pair<int, bool>;  // of that bar; whether it is the last
    std::map<End_t, Ids_t> ends;         // and who held it, or the original
    HeldPlates_c plates;
};

}  // namespace model::objects
