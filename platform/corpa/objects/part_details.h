#pragma once

// Cuts, holes, bars and whatever else belongs to a part were made for the place and the size that it had. Where it has got others behind
// their back, as by the work of somebody else that is read in, they follow it as if it had been changed under them.

#include <functional>
#include <memory>
#include <optional>
#include <set>

#include "corpa/records/part.h"
#include "corpa/store/store.h"

namespace model::objects {

struct PartThen_s {  // with the places of its definition points
    std::shared_ptr<const db_part_s> part;
    Vector_c start, end;
    bool isMirrored = false;  // an odd number of times since it was made
};
// Of the definition points of a part that was mirrored: most sections are their own image, so that nothing else tells.
constexpr const char* mirroredPointAttribute = "__mirror_image";
void NoteMirrored(int part);
bool WasMirrored(const store::Attributes_t* ofItsStart);
using PartsThen_t = std::function<std::optional<PartThen_s>(int part)>;  // nothing: it stands as it did

Ids_t DetailsOf(int part);  // that a user has put on it. Connections of several parts are none: they are built anew
Ids_t PartsUnder(int detail);
std::set<int> WithTheirPoints(const Ids_t& details);  // and with what is on them in turn
bool StandsAs(const PartThen_s&, const PartThen_s& now);
std::optional<PartThen_s> PartNow(int part);

struct Way_s {
    geoMatrix4x3_t by;
    bool isWhole = true;  // it has only moved
};
// The movement that brings most of its corners to where they are now: the others were moved by themselves.
Way_s WayOf(const PartThen_s& before, const PartThen_s& now);
PartThen_s Moved(const PartThen_s&, const geoMatrix4x3_t& by);
bool LiesAs(const PartThen_s&, const PartThen_s&);  // whatever its section

// Of a part that one has moved or turned as a whole, and the other one shaped: both. Nothing where they have done anything else.
std::optional<PartThen_s> MovedAndShaped(const PartThen_s& before, const PartThen_s& ours, const PartThen_s& theirs);

// Answers those that stay where they are, since the parts that they join have gone apart.
Ids_t FollowParts(const Ids_t& details, const PartsThen_t& then);

}  // namespace model::objects
