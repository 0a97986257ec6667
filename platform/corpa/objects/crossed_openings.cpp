/*
 * Finds beams that run through an opening of a floor, and reports those pairs that didn't do so
 * before. A floor's solid is reduced to its upright sides in plan, each with the cut that made it,
 * and points along the beam's axis are tested against them. CrossedBy judges the model as it
 * stands and then again with the former rows, so the first judgement has to be done before those
 * are put in place; CrossedAnew compares with parts recorded earlier.
 */
#include "corpa/objects/crossed_openings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <unordered_map>

#include "corpa/members/axes.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/former_members.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"
#include "corpa/store/former_rows.h"
#include "geometry/vector_math.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Side_s {  // of a floor, in plan
    Vector_c a, b, out;
    std::string cut;  // that has made it
};

// Each loop of an upright face becomes one line between its outermost vertices in plan, whatever
// its height. A face name such as c12x gives the cut c12; faces that no cut has made get no name.
std::vector<Side_s> sidesOf(const solids::Like_s& floor) {  // empty: it has no openings
    std::vector<Side_s> sides;
    bool hasOpenings = false;
    for (const solids::Loop_s& loop : floor.solid ? floor.solid->loops : std::vector<solids::Loop_s>()) {
        const solids::Face_s& face = floor.solid->faces[size_t(loop.face)];
        constexpr double upright = 0.1;
        if (std::abs(face.normal.z) > upright) continue;
        const Vector_c out = geometry::Normalised({face.normal.x, face.normal.y, 0}), along{-out.y, out.x, 0};
        const auto place = [&](int vertex) { return Dot(floor.solid->vertices[size_t(vertex)], along); };
        const auto [first, last] = std::ranges::minmax(loop.vertices, {}, place);
        const bool isCut = face.name.starts_with('c');
        hasOpenings |= isCut;
        sides.push_back({floor.solid->vertices[size_t(first)] + floor.by, floor.solid->vertices[size_t(last)] + floor.by, out,
                         isCut ? face.name.substr(0, face.name.find_first_not_of("0123456789", 1)) : ""});
    }
    return hasOpenings ? sides : std::vector<Side_s>();
}

// Where one cut is on three sides, with nothing of the floor between: an opening may be open to the edge. What lies along an edge isn't
// in it.
bool isInOpening(const Vector_c& p, double atEdge, const std::vector<Side_s>& sides) {
    std::map<std::string, int> met;
    // Looks from p along both axes in both directions and keeps the nearest side met each way.
    for (const Vector_c& way : {Vector_c{1, 0, 0}, Vector_c{-1, 0, 0}, Vector_c{0, 1, 0}, Vector_c{0, -1, 0}}) {
        const Side_s* nearest = nullptr;
        double least = 1e300;
        for (const Side_s& side : sides) {
            // How far along this way the side's line lies, below 0 if behind. A side parallel to
            // the way is put out of reach.
            const double slope = Dot(way, side.out), away = std::abs(slope) > 1e-6 ? Dot(side.a - p, side.out) / slope : 1e300;
            const Vector_c along{side.b.x - side.a.x, side.b.y - side.a.y, 0};
            const double share = Dot(p + way * away - side.a, along);
            if (away <= -atEdge || away >= least || share < 0 || share > Dot(along, along)) continue;
            if (away < atEdge) return false;
            least = away;
            nearest = &side;
        }
        if (!nearest) continue;
        // The side faces the same way as the look, so p lies in the floor's own material.
        if (Dot(way, nearest->out) > 0) return false;  // from within
        ++met[nearest->cut];
    }
    // A rectangular opening is met four times by the same cut, and one that is open to the edge
    // three times.
    return std::ranges::any_of(met, [](const auto& cut) { return !cut.first.empty() && cut.second > 2; });
}

bool isLevel(const std::vector<Vector_c>& line) {
    return line.size() == 2 && std::abs(line[0].z - line[1].z) < 1 && geometry::Distance(line[0], line[1]) > 1;
}

bool crosses(const std::vector<Vector_c>& beam, double atEdge, const std::vector<Side_s>& sides) {
    constexpr double step = 250;  // it may end in a notch around its column
    const double length = geometry::Distance(beam[0], beam[1]);
    int inside = 0;
    // Two samples running have to be inside, so a stretch in the opening shorter than 250 isn't
    // reported. A beam of 600 is tested at 0, 250 and 500.
    for (double at = 0; at <= length && inside < 2; at += step)
        inside = isInOpening(beam[0] + (beam[1] - beam[0]) * (at / length), atEdge, sides) ? inside + 1 : 0;
    return inside > 1;
}

using Pair_t = std::pair<int, int>;  // a beam and a floor
constexpr double under = 100, sameLine = 1, touching = 1;

bool isFloor(int id) {
    const auto* const part = find(id) && !find(id)->father ? read<db_part_s>(id) : nullptr;
    return part && PointsThatLie(id).size() > 2 && !db().Referrers(id, DB_ANTIMATERIAL).empty();
}
bool isBeam(int id, PartAxes_s& axes) { return IsBar(id, axes) && isLevel({axes.frame.start, axes.frame.end}); }

class Crossings_c {  // as the model stands while this lives
public:
    bool Has(const Pair_t& pair) {
        const auto& [beam, floor] = pair;
        PartAxes_s axes;
        if (!isBeam(beam, axes) || !isFloor(floor)) return false;
        const auto [known, isNew] = sides.try_emplace(floor);
        if (isNew) known->second = sidesOf(solids::FindLike(floor));
        // A flange that reaches under an edge carries it, and an opening may have been cut round a wall.
        const Vector_c side{-axes.frame.x.y, axes.frame.x.x, 0};
        return !known->second.empty() && crosses({axes.frame.start, axes.frame.end}, HalfDepth(axes, side) + Joint, known->second);
    }

private:
    // Worked out once for a floor and kept, also where there are none, so one object must not be
    // used across a change of the model.
    std::unordered_map<int, std::vector<Side_s>> sides;
};

// A changed opening counts for the part it cuts, and a moved point for the parts of the openings
// that refer to it. A deleted row has nothing left to read here.
std::set<int> changedBy(std::span<const store::Change_s> changes) {
    const Ids_t members = MembersChangedBy(changes);
    std::set<int> changed(members.begin(), members.end());
    const auto addOpened = [&changed](int cut) {
        if (const auto* const opening = read<db_part_s>(cut)) changed.insert(opening->part);
    };
    for (const store::Change_s& change : changes) {
        if (change.db != store::DB_MODEL || change.kind == store::Change_s::Deleted) continue;
        if (change.type == DB_ANTIMATERIAL) addOpened(change.id);
        if (change.type == DB_POINT && change.kind == store::Change_s::Updated)
            std::ranges::for_each(db().Referrers(change.id, DB_ANTIMATERIAL), addOpened);
    }
    return changed;
}

}  // namespace

std::vector<Pair_t> CrossedBy(std::span<const store::Change_s> changes) {
    Crossings_c now;
    std::vector<Pair_t> crossed;
    for (const int id : changedBy(changes)) {
        const bool isOpened = isFloor(id);
        PartAxes_s axes;
        geometry::Extrema_c box;
        // The box is stretched by 100 towards the other partner and drawn in by 1 on the far side:
        // a floor from 3000 to 3200 looks from 2900 to 3199, a beam from 2700 to 3000 looks from
        // 2701 to 3100.
        if ((!isOpened && !isBeam(id, axes)) || !Model_i::Get()->GetExtrema(id, GlobalBox, box)) continue;
        (isOpened ? box.min.z : box.max.z) += isOpened ? -under : under;
        (isOpened ? box.max.z : box.min.z) += isOpened ? -touching : touching;  // toe boards stand on the floor
        for (const int other : Model_i::Get()->ObjectsInBox(box))
            if (const Pair_t pair = isOpened ? Pair_t(other, id) : Pair_t(id, other); now.Has(pair)) crossed.push_back(pair);
    }
    if (crossed.empty()) return {};
    // From here on the reads see the rows as they were, which is why a second Crossings_c is
    // needed: the first has kept the present sides.
    const store::FormerRows_c former(db(), changes);
    Crossings_c then;
    // Also dropped where the beam or the floor didn't exist before.
    std::erase_if(crossed, [&then](const Pair_t& pair) { return !find(pair.first) || !find(pair.second) || then.Has(pair); });
    return crossed;
}

bool IsCrossed(const Pair_t& pair) { return Crossings_c().Has(pair); }

std::vector<std::pair<int, int>> CrossedAnew(const std::vector<StandingPart_s>& then) {
    std::unordered_map<int, const StandingPart_s*> beams;
    for (const StandingPart_s& part : then)
        if (!part.component && isLevel(part.points)) beams.emplace(part.id, &part);
    std::vector<std::pair<int, int>> found;
    for (const StandingPart_s& floor : then) {
        const bool isFloor = !floor.component && floor.points.size() > 2 && find(floor.id);
        // A floor without openings at that time gives no sides and is passed over.
        const std::vector<Side_s> before = isFloor ? sidesOf(floor.solid) : std::vector<Side_s>();
        if (before.empty()) continue;
        const solids::Like_s now = solids::FindLike(floor.id);
        const std::vector<Side_s> sides = sidesOf(now);
        geometry::Extrema_c box;
        for (const Side_s& side : sides)
            for (const Vector_c& p : {side.a, side.b}) box.Add(p);
        if (box.IsEmpty()) continue;
        box.min.z -= under;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto beam = beams.find(id);
            // Just those that were level beams at that time are looked at; the rest get an empty
            // line, which isLevel refuses.
            const std::vector<Vector_c> line = beam == beams.end() ? std::vector<Vector_c>() : PointsThatLie(id);
            if (isLevel(line) && crosses(line, sameLine, sides) && !crosses(beam->second->points, sameLine, before))
                found.emplace_back(id, floor.id);
        }
    }
    return found;
}

}  // namespace model::objects
