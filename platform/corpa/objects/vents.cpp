/*
 * Lists the tubes that are to be galvanised but are shut at both ends by welded parts and have no
 * hole. ClosedTubesToGalvanise screens all parts by shape, finish and holes, then gathers what is
 * welded to each remaining tube and sends lines through both ends to see whether they are blocked.
 */
#include "corpa/objects/vents.h"

#include <algorithm>
#include <cctype>
#include <string>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"

namespace model::objects {

namespace {

// Looks for the names anywhere in the text, in either case, so "HDG 85" counts. The cast matters,
// as tolower is undefined for negative characters.
bool isGalvanised(std::string finish) {
    constexpr const char* names[] = {"galv", "hdg", "zinc", "zink", "fvz", "tzn", "1461", "a123"};
    std::ranges::transform(finish, finish.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return std::ranges::any_of(names, [&](const char* name) { return finish.find(name) != std::string::npos; });
}

bool hangsInZinc(const db_part_s& part) {  // an assembly does as a whole, by the finish of its main part
    const db_part_s* main = read<db_part_s>(Model_i::Get()->GetMainPart(Model_i::Get()->GetAssemblyOf(part.id)));
    return isGalvanised(part.finish) || (main && isGalvanised(main->finish));
}

// Does a part that is welded on stand before the whole end? The slot of a lug leaves it open.
bool isClosed(const PartAxes_s& tube, const Vector_c& outwards, const Ids_t& welded) {
    // Four lines start from the middle of the tube, each at a quarter of its height and width off
    // the axis. Every one must meet a welded part, though not the same one; a single free line
    // means open.
    const Vector_c middle = (tube.frame.start + tube.frame.end) * 0.5, up = tube.frame.y * (tube.height / 4),
                   aside = tube.frame.z * (tube.width / 4);
    // Reaches past the end by the height and width: a tube 2000 long and 100 square is searched to
    // 1200 from its middle, 200 beyond the end.
    const double length = geometry::Distance(tube.frame.start, tube.frame.end), farthest = length / 2 + tube.height + tube.width;
    for (const Vector_c& beside : {up + aside, up - aside, -up + aside, -up - aside}) {
        const bool isMet = std::ranges::any_of(welded, [&](int part) {
            std::vector<Vector_c> met;
            Model_i::Get()->IntersectLine(part, middle + beside, middle + beside + outwards * farthest, met);
            return !met.empty();
        });
        if (!isMet) return false;
    }
    return true;
}

bool hasHole(int tube) {  // for bolts or vents, or cut by hand
    const auto isByHand = [](int id) { return find(id)->father == 0; };
    const auto isDrilled = [tube](int group) {
        const Ids_t& parts = read<db_bolt_s>(group)->parts;
        // The flags of a stack follow the order of the parts in the group, so the position of the
        // tube there picks its own flag.
        const auto at = size_t(std::ranges::find(parts, tube) - parts.begin());
        return std::ranges::any_of(StacksOf(group),
                                   [at](const BoltStack_s& one) { return at < one.isThrough.size() && one.isThrough[at]; });
    };
    return std::ranges::any_of(db().Referrers(tube, DB_SCREW), isDrilled) ||
           std::ranges::any_of(db().Referrers(tube, DB_ANTIMATERIAL), isByHand);
}

}  // namespace

Ids_t ClosedTubesToGalvanise() {
    // Holds one coordinate system for the whole search, so that the axes and the lines cut with
    // the parts agree.
    const geometry::SystemScope global{geoTransformation_t()};
    Ids_t closed;
    for (const int id : db().Ids(DB_PART)) {
        PartAxes_s axes;
        const db_part_s* part = read<db_part_s>(id);
        // PlacePart also fills the axes that isClosed needs, so it has to succeed before that is
        // called.
        if (!part || !IsTube(id) || !hangsInZinc(*part) || !PlacePart(*part, axes) || hasHole(id)) continue;
        Ids_t welded;
        for (const int weld : db().Referrers(id, DB_WELDING))
            for (const int other : Model_i::Get()->GetConnection(weld).parts)
                if (other != id) addOnce(welded, other);
        // The same welded parts serve for both ends; the direction decides which end is tested.
        if (isClosed(axes, axes.frame.x, welded) && isClosed(axes, -axes.frame.x, welded)) closed.push_back(id);
    }
    return closed;
}

}  // namespace model::objects
