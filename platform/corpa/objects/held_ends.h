#pragma once

// Ends of bars, and what holds them while a user or a file moves, changes or deletes that.

#include <map>
#include <unordered_set>
#include <utility>

#include "corpa/objects/held_plates.h"
#include "corpa/objects/hung_posts.h"
#include "corpa/records/object.h"

namespace model::objects {

class HeldEnds_c {
public:
    explicit HeldEnds_c(const Ids_t& changing, bool withTheirOwn = false);  // by these; also theirs, by what stays
    HeldEnds_c(const Ids_t& originals, const Ids_t& copies);                // of posts, by concrete that has got no copy
    Ids_t Hanging() const;                                                  // bars and plates that nothing holds there any more

private:
    using End_t = std::pair<int, bool>;  // of that bar; whether it is the last
    struct Overhang_s {
        double length = 0;
        Ids_t by;  // what carries the bar where it begins
    };
    void noteOverhangs(int bar, const std::unordered_set<int>& changing);
    bool isLonger(const End_t&, const Overhang_s& was) const;

    std::map<End_t, Ids_t> ends;  // and who held it, or the original
    std::map<End_t, Overhang_s> overhangs;
    HeldPlates_c plates;
    HungPosts_c posts;
};

}  // namespace model::objects
