#pragma once

// What a user has bolted or welded together himself, and not by a connection, keeps its joint when a grid takes it along: members go on
// ending at their gussets, and bolts keep their distances from the end and the edges of a member that is longer or steeper now.

#include <functional>
#include <optional>
#include <unordered_set>
#include <vector>

#include "corpa/objects/stairs.h"
#include "corpa/objects/touching.h"
#include "corpa/records/connectors.h"
#include "voluma/frame.h"

namespace model::objects {

// Ends of members go as far as the plates on which they lie, and together where two are lapped. `fixed`: they know their way already.
void EndAtOwnPlates(Ways_t&, const std::vector<Reach_s>& all, const Vector_c& direction,
                    const std::function<BayShift_c::Ends_s(int)>& wayOf, const std::unordered_set<int>& fixed);

// Plates that users have welded to a rafter or chord stay on it where that gets another slope, or where they have gone along it. So do the
// ends of members on them. Treads, and what was drawn level or plumb on a stringer, don't turn with it. `before`: as all stood then.
void StayOnSlopes(const std::vector<Reach_s>& before, const Stairs_c&, const std::unordered_set<int>& moving);

class OwnBolts_c {  // as they are before their parts move
public:
    OwnBolts_c(const std::vector<Reach_s>& all, const std::function<BayShift_c::Ends_s(int)>& wayOf);
    void TurnWithMembers() const;

private:
    struct Part_s {
        int id = 0;
        std::vector<Vector_c> points;
        std::optional<solids::PartFrame_s> line;  // of a straight member
    };
    struct Group_s {
        db_bolt_s bolts;
        Vector_c start, end, first;
        std::vector<Part_s> parts;
    };
    static std::optional<geoMatrix4x3_t> wayOf(const Group_s&);

    std::vector<Group_s> groups;
};

// Of groups that miss one now, or come too near to its edge, and didn't when they were last asked for
std::vector<Ids_t> PartsOfMisplacedBolts();

}  // namespace model::objects
