/*
 * Finds objects that belong together, such as gate posts, door jambs, trimmers of openings, and
 * posts with their pads, and enters each pair in goesWith in both directions. Other passes change
 * what is loose: platforms standing only on loose posts return to it, while rows of equal planks
 * leave it with a way of their own. Most tests read loose, so the order of the passes matters.
 * Rows of walls with doors are kept in withDoors as pointers to the entries of all, which must
 * therefore stay in place.
 */
#include "corpa/objects/things.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/storey_walls.h"
#include "indexa/catalogs.h"

using geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

}  // namespace

void Things_c::findPlatforms() {
    // Near means reaching almost from line to line: linesOf finds two or more, yet neither end is
    // on a line within OnLine and none lies between the ends.
    const auto isNear = [this](const Reach_s& one) {
        return isBody(one) && !loose.contains(one.id) && linesOf(one.low, one.high).size() > 1 && !shift.IsOnLine(one.low, OnLine) &&
               !shift.IsOnLine(one.high, OnLine) && shift.LinesBetween(one.low, one.high).empty();
    };
    const auto isOfFrame = [&](const Reach_s* one) { return !loose.contains(one->id) && !isNear(*one); };
    const auto isCarried = [&](const Reach_s& beam) {  // or of the frame: joists lie on that, though they divide their bay
        return isOfFrame(&beam) || (isAcross(beam) && std::ranges::any_of(beside(beam), isOfFrame));
    };
    const auto hangsOver = [&](const Reach_s& hanger, const Reach_s& platform) {  // from the frame, and holds it
        const auto [foot, head] = std::ranges::minmax(hanger.points, {}, &Vector_c::z);
        const auto isBearer = [&](const Member_s& over) { return !over.IsAlong(up) && isCarried(*over.reach); };
        return foot.z > BoxOf(platform.id).min.z - Joint && std::ranges::any_of(MembersAt(head, reaches, hanger.id), isBearer);
    };
    const auto isOnFrame = [&](const Reach_s& post) {  // or on its floor, not on a platform
        Extrema_c foot;
        foot.Add(std::ranges::min(post.points, {}, &Vector_c::z));
        foot.Grow(Joint);
        const auto isFloorThere = [&](int id) {
            const auto floor = reaches.find(id);
            return floor != reaches.end() && isFloor(*floor->second) && !loose.contains(id) && !isNear(*floor->second);
        };
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(foot), isFloorThere) ||
               std::ranges::any_of(membersUnder(post), [&](const Reach_s* under) { return isCarried(*under); });
    };
    std::unordered_set<int> known;
    for (const Reach_s& first : all) {
        if (!isNear(first) || !known.insert(first.id).second) continue;
        Ids_t platform{first.id};
        bool isHeld = false, hasPosts = false;
        // The platform grows while it is walked, so that near neighbours of neighbours are found
        // too. The index stays valid when push_back moves the entries, which an iterator would
        // not.
        for (size_t i = 0; i < platform.size(); ++i)
            for (const Reach_s* const other : beside(*reaches.at(platform[i]))) {
                const Member_s* const post = memberOf(*other);
                hasPosts |= post && post->IsAlong(up) && loose.contains(other->id) && linesOf(other->low, other->low).empty();
                // A railing post holds the platform only if it stands on the frame, while an
                // upright member may also hold it by hanging from the frame. A neighbour that is
                // neither near nor loose holds it as well.
                isHeld |= post && post->IsAlong(up) &&
                          ((BelongsToRailing(other->id) && isOnFrame(*other)) || hangsOver(*other, *reaches.at(platform[i])));
                if (!isNear(*other))
                    isHeld |= !loose.contains(other->id);
                else if (known.insert(other->id).second)
                    platform.push_back(other->id);
            }
        if (hasPosts && !isHeld) onPosts.insert(platform.begin(), platform.end());
    }
    // This waits until all platforms are judged, because isNear and isOfFrame read loose; adding
    // entries earlier would make the result depend on the order of the objects.
    loose.insert(onPosts.begin(), onPosts.end());
}

void Things_c::findGates() {
    constexpr double widest = 5500;
    std::map<int, std::vector<const Reach_s*>> posts;
    for (const int id : loose) {
        const Reach_s& one = *reaches.at(id);
        const Member_s* const post = memberOf(one);
        if (!post || !post->IsAlong(up)) continue;
        const auto [foot, head] = std::ranges::minmax(one.points, {}, &Vector_c::z);
        const auto isOfTruss = [this](const Member_s& other) { return isSloping(*other.reach); };
        if (isAtFrame(foot, id)) {
            // Posts between sloping members belong to a truss and are left out altogether, neither
            // marked as of a window nor listed under a beam.
            if (std::ranges::any_of(MembersAt(foot, reaches, id), isOfTruss) ||
                std::ranges::any_of(MembersAt(head, reaches, id), isOfTruss))
                continue;
            ofWindows.insert(id);
        }
        for (const Member_s& beam : MembersAt(head, reaches, id))
            if (!loose.contains(beam.reach->id) && !beam.IsAcross() && !beam.IsAlong(up) && !handRails.contains(beam.reach->id))
                posts[beam.reach->id].push_back(&one);
    }
    // Members in the same run as the beam do not count, since they only continue it.
    const auto isHeldByOthers = [this](int beam) {
        const Run_s run = runOf(*reaches.at(beam));
        return std::ranges::any_of(beside(*reaches.at(beam)), [&](const Reach_s* other) {
            return !loose.contains(other->id) && !(memberOf(*other) && runOf(*other).first == run.first);
        });
    };
    for (const auto& [beam, under] : posts) {
        // Only a pair is a gate: a third post under the same beam rules it out. Posts at 1000 and
        // 4500 are 3500 apart and are linked, unless that is an open bay; above 5500 they stay
        // separate.
        if (under.size() != 2 || !(ofWindows.contains(under[0]->id) || isHeldByOthers(beam))) continue;
        if (std::abs(under[0]->low - under[1]->low) > widest || isOpenBay(under[0]->low, under[1]->low)) continue;
        goesWith[under[0]->id].push_back(under[1]->id);
        goesWith[under[1]->id].push_back(under[0]->id);
    }
}

void Things_c::findDoorways() {
    constexpr double widest = 5500;
    const auto levelBeside = [this](const Reach_s& post) {
        std::vector<const Reach_s*> found = beside(post);
        std::erase_if(found, [this](const Reach_s* other) { return isAcross(*other) || !isLevel(*other) || isWall(*other); });
        return found;
    };
    for (const int id : Ids_t(loose.begin(), loose.end())) {
        const Reach_s& header = *reaches.at(id);
        if (isAcross(header) || !isLevel(header) || isWall(header) || header.high - header.low > widest) continue;
        const Reach_s *const a = postAt(header, header.low), *const b = postAt(header, header.high);
        const auto isJamb = [this](const Reach_s* post) {
            return post && loose.contains(post->id) && linesOf(post->low, post->low).empty();
        };
        // Both jambs must be loose, off the lines, distinct and of the same profile. The checks
        // below also want their feet level to within Narrow and the header higher than that above
        // them.
        if (!isJamb(a) || !isJamb(b) || a == b || read<db_part_s>(a->id)->profile != read<db_part_s>(b->id)->profile) continue;
        const double top = header.points[0].z, foot = std::ranges::min(a->points, {}, &Vector_c::z).z;
        if (std::abs(std::ranges::min(b->points, {}, &Vector_c::z).z - foot) > Narrow || top - foot < Narrow) continue;
        bool isOpen = true, endsBelow = false;
        // Outside means before the low jamb or after the high one. A level member at or below the
        // header that is not outside runs into the opening and rules it out. At least one outside
        // must end at a jamb below the header, which shows that something is interrupted by the
        // doorway.
        for (const auto& [post, isLow] : {std::pair(a, true), {b, false}})
            for (const Reach_s* const rail : levelBeside(*post)) {
                const double at = rail->points[0].z;
                const bool isOutside = isLow ? rail->high < post->low + AtLine : rail->low > post->low - AtLine;
                if (rail == &header || at > top + Joint) continue;
                if (!isOutside) isOpen = false;
                endsBelow |= isOutside && at < top - Joint;
            }
        if (!isOpen || !endsBelow) continue;
        jambs.insert({a->id, b->id});
        goesWith[a->id].push_back(b->id);
        goesWith[b->id].push_back(a->id);
    }
}

void Things_c::findOpenings() {
    constexpr double widest = 5500;
    // Gives the first member at this end that can carry a beam, or 0 if there is none.
    const auto bearerAt = [this](const Vector_c& end, int self) {
        for (const Member_s& other : MembersAt(end, reaches, self))
            if (!other.IsAcross() && !other.IsAlong(up) && !isWall(*other.reach) && !stairs.IsAlongFlight(*other.reach))
                return other.reach->id;
        return 0;
    };
    std::map<std::pair<int, int>, std::vector<const Reach_s*>> beams;  // by what carries their ends
    for (const Reach_s& one : all) {
        const Member_s* const beam = isBody(one) && isAcross(one) ? memberOf(one) : nullptr;
        if (!beam || beam->IsAlong(up) || stairs.IsStep(one.id)) continue;
        // Sorting the two bearers gives beams drawn in opposite directions the same key. It also
        // puts a missing bearer, which is 0, first, so testing the first one below covers both
        // ends.
        const std::pair<int, int> bearers = std::minmax({bearerAt(one.points[0], one.id), bearerAt(one.points[1], one.id)});
        if (bearers.first && bearers.first != bearers.second) beams[bearers].push_back(&one);
    }
    for (auto& [bearers, row] : beams) {
        const Reach_s &first = *reaches.at(bearers.first), &second = *reaches.at(bearers.second);
        // Beams between two bearers that both follow lines are ordinary framing and not the edges
        // of an opening.
        if (isAtLineAlong(first.points[0], AtLine) && isAtLineAlong(second.points[0], AtLine)) continue;
        const bool areHeaders = row.size() == 2 && loose.contains(first.id) && loose.contains(second.id);
        std::ranges::sort(row, {}, &Reach_s::low);
        for (size_t i = 1; i < row.size(); ++i) {
            const Reach_s &a = *row[i - 1], &b = *row[i];
            const double width = b.low - a.low, before = a.low - (i > 1 ? row[i - 2]->low : std::max(first.low, second.low)),
                         after = (i + 1 < row.size() ? row[i + 1]->low : std::min(first.high, second.high)) - b.low;
            if (width < Joint || width > widest || !loose.contains(a.id) || !loose.contains(b.id)) continue;
            // An opening must be narrower than the spaces on both sides. With bearers from 0 to
            // 6000 and beams at 2000 and 3000, the width 1000 is below 2000 and 3000, so the two
            // are linked. Joists 600 apart fail, as 600 exceeds 600 - 1. A lone pair between loose
            // bearers is exempt.
            if (!areHeaders && width > std::min(before, after) - 1) continue;
            goesWith[a.id].push_back(b.id);
            goesWith[b.id].push_back(a.id);
        }
    }
}

// Needs findGates to have run. The test of ofWindows comes first so that goesWith, which adds an
// entry when asked for a missing one, is not filled for other posts.
bool Things_c::isOfWindow(int post) { return ofWindows.contains(post) && !goesWith[post].empty(); }

void Things_c::findPads() {
    std::unordered_map<int, Ids_t> on;
    for (const int id : Ids_t(loose.begin(), loose.end())) {
        const Member_s* const post = memberOf(*reaches.at(id));
        const bool isStringer = post && stairs.IsAlongFlight(*post->reach);
        constexpr double leastRaked = 0.8;  // as the legs of a trestle
        if (!post || !(std::abs(post->axes.frame.x.z) > leastRaked || isStringer)) continue;
        Vector_c foot = std::ranges::min(post->reach->points, {}, &Vector_c::z);
        // For a stringer the search starts at the bottom of its box, as the lowest point of its
        // axis may lie higher.
        if (isStringer) foot.z = BoxOf(id).min.z;
        for (const int pad : under(foot, id)) {
            goesWith[id].push_back(pad);
            goesWith[pad].push_back(id);
            on[pad].push_back(id);
        }
    }
    // A pad under two or more posts is linked to each of them but is the footing of none.
    for (const auto& [pad, posts] : on)
        if (posts.size() == 1 && isConcretePart(*read<db_part_s>(castOf(pad)))) footingOf.emplace(pad, posts[0]);
}

// Searches from 1 above the foot to 101 below it and, if that finds nothing, goes on from the
// underside of a concrete floor there. From a foot at 0 on a floor 300 thick, the second search
// covers -299 to -401. Each new start must be more than 2 lower, so the loop ends.
Ids_t Things_c::under(Vector_c foot, int self) {
    constexpr double mostGrout = 100;
    Ids_t found;
    for (std::optional<double> floor = foot.z; found.empty() && floor;) {
        foot.z = *std::exchange(floor, std::nullopt);
        const auto below = [](const Vector_c& p) {
            Extrema_c box;
            box.Add(p);
            box.Grow(1);
            box.min.z -= mostGrout;
            return box;
        };
        // The box search is coarse; the pieces themselves are then compared in the coordinates of
        // the grid.
        const auto carries = [there = below(ofGrid(foot))](const Extrema_c& leg) { return leg.Overlaps(there); };
        for (const int id : Model_i::Get()->ObjectsInBox(below(foot))) {
            const auto reach = id == self ? reaches.end() : reaches.find(id);
            const db_part_s* const part = reach == reaches.end() ? nullptr : read<db_part_s>(castOf(id));
            if (!part || std::ranges::none_of(piecesOf(*reach->second), carries)) continue;
            const Member_s* const post = memberOf(*reach->second);
            const double bottom = BoxOf(id).min.z;
            if (loose.contains(id) && (isConcretePart(*part) || (post && post->IsAlong(up))))
                found.push_back(id);
            else if (isConcretePart(*part) && isFloor(*reach->second) && bottom < foot.z - 2)
                floor = std::min(floor.value_or(bottom), bottom);
        }
    }
    return found;
}

void Things_c::findDoors() {
    constexpr double widestDoor = 2500, widestGate = 5500;
    std::map<std::pair<double, double>, std::vector<const Reach_s*>> rows;  // by their place and height
    for (const Reach_s& one : all)
        if (!isAcross(one) && memberOf(one) && IsUprightWall(one.id, up) && isBody(one))
            rows[{alike(ofGrid(one.points[0]).y), alike(one.points[0].z)}].push_back(&one);
    for (auto& [place, pieces] : rows) {
        std::ranges::sort(pieces, {}, &Reach_s::low);
        for (size_t i = 1; i < pieces.size(); ++i) {
            const Reach_s &a = *pieces[i - 1], &b = *pieces[i];
            const double width = b.low - a.high;
            // A wide gap still passes if the two pieces start and end on lines, since they then
            // fill the bay together.
            const bool isGate = width < widestGate && !linesOf(a.low, a.low).empty() && !linesOf(b.high, b.high).empty();
            // Otherwise a gap wider than both pieces and 2500 separates piers. Pieces from 0 to
            // 1500 and 2400 to 6000 leave 900, which is a door; two pieces 400 long and 4000 apart
            // are piers.
            const bool isBetweenPiers = !isGate && width > std::max({a.high - a.low, b.high - b.low, widestDoor});
            if (width < Joint || isBetweenPiers || isOpenBay(a.high, b.low)) continue;
            // A row is continued only if its last piece is the one before this gap, so three
            // pieces with two doors make one row, and a rejected gap starts another.
            if (withDoors.empty() || withDoors.back().back() != &a) withDoors.push_back({&a});
            withDoors.back().push_back(&b);
            doors.emplace_back(a.id, b.id);
            goesWith[a.id].push_back(b.id);
            goesWith[b.id].push_back(a.id);
        }
    }
}

void Things_c::findRowsOfOpenings() {
    using Size_t = std::array<double, 5>;
    std::map<std::pair<int, Size_t>, std::vector<std::pair<double, int>>> rows;  // by what they are cut out of
    for (const Reach_s& one : all) {
        if (!isOpening(one.id)) continue;
        const Extrema_c& box = piecesOf(one).front();
        // Openings share a row only if they are cut out of the same object with the same width,
        // depth and height. The sizes pass through alike because map keys are compared exactly.
        const Size_t size{alike(box.max.x - box.min.x), alike(box.min.y), alike(box.max.y), alike(box.min.z), alike(box.max.z)};
        rows[{castOf(one.id), size}].emplace_back(box.min.x, one.id);
    }
    for (auto& [size, row] : rows) {
        std::ranges::sort(row);
        const double width = size.second[0];
        for (size_t i = 1; i < row.size(); ++i) {
            const auto& [a, first] = row[i - 1];
            const auto& [b, second] = row[i];
            // The space between two openings is also kept clear of lines on their outer sides.
            // Openings 900 wide at 1000 and 2200 have a gap of 300, so no line may lie between 700
            // and 3400. Touching or overlapping ones use AtLine instead.
            const double gap = std::max(b - a - width, AtLine);
            if (!shift.LinesBetween(a - gap, b + width + gap).empty()) continue;
            goesWith[first].push_back(second);
            goesWith[second].push_back(first);
        }
    }
}

// A plank is a floor no longer this way than the other, with Joint to spare for square ones, and
// touches at most one line.
bool Things_c::isPlank(const Reach_s& one) const {
    Extrema_c reach;
    for (const Vector_c& p : one.points) reach.Add(ofGrid(p));
    return isFloor(one) && one.high - one.low < reach.max.y - reach.min.y + Joint && linesOf(one.low, one.high).size() < 2;
}

bool Things_c::isBoughtPlate(const Reach_s& one, const db_part_s& part) const {
    constexpr int miscellaneous = 6;
    int type = 0;
    // The catalog is asked only for plates, and a failed lookup means that the plate does not
    // qualify.
    return isPlate(part) && ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part.material, type) && type == miscellaneous &&
           linesOf(one.low, one.high).size() < 2;
}

void Things_c::findPlanks() {
    constexpr double widest = 3000;
    std::map<int, double> widths;
    for (const Reach_s& one : all) {
        const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
        const bool isBought = part && isBoughtPlate(one, *part),
                   isPrecast = part && isConcretePart(*part) && Model_i::Get()->GetAssemblyKind(part->assembly) == ASSEMBLY_PRECAST;
        if (!isBought && !isPrecast) continue;
        const Member_s* const member = isAcross(one) ? memberOf(one) : nullptr;
        const bool isFlat = member && member->HalfDepth(direction) > member->HalfDepth(up);
        // A member across that lies flat is measured by its depth in this direction, other planks
        // by their extent. What fits neither gets 0, which the next test drops.
        const double width = isFlat ? 2 * member->HalfDepth(direction) : isBought || isPlank(one) ? one.high - one.low : 0;
        if (width > Joint && width < widest) widths.emplace(one.id, width);
    }
    std::unordered_set<int> planks;
    for (const auto& [id, width] : widths) {
        const Reach_s& one = *reaches.at(id);
        // Neighbours in a row have equal widths and centres one width apart: 0 to 1200 and 1200 to
        // 2400 have centres at 600 and 1800. Stacked planks have centres 0 apart and fail, as does
        // the plank itself, because its width exceeds Joint.
        const auto isNext = [&, width = width](int other) {
            const auto its = widths.find(other);
            if (its == widths.end() || std::abs(its->second - width) > 1) return false;
            const double away = std::abs(reaches.at(other)->low + reaches.at(other)->high - one.low - one.high) / 2;
            return std::abs(away - width) < Joint;
        };
        Extrema_c box = BoxOf(id);
        box.Grow(Joint);
        if (std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), isNext)) planks.insert(id);
    }
    constexpr double notHalfway = 5;
    for (const Reach_s& one : all) {
        const auto plank = isBody(one) ? planks.find(castOf(one.id)) : planks.end();
        if (plank == planks.end()) continue;
        const Reach_s& its = *reaches.at(*plank);
        // The way comes from the plank that the body was cast in, so that all its bodies move
        // alike. Taking 5 off the centre settles ties: between lines at 0 and 6000, a centre at
        // 3000 becomes 2995 and goes with the line at 0.
        ways[one.id] = shift.Nearest((its.low + its.high) / 2 - notHalfway);
        loose.erase(one.id);
    }
}

}  // namespace model::objects
