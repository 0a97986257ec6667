/*
 * Finds out for each member which levels of a building count for it when these get new heights,
 * and gives it a shift made of those alone. Rooms_c divides the plan into bays between grid lines
 * and notes which level has a floor in which bay. groupsOf joins members that have to go together.
 * GiveOwnLevels asks the rooms for the levels around each group, turns them into one flag per
 * level for each member, corrects these for special cases, and shares one shift among members with
 * equal flags. The notes build on one another, so their order matters: brackets, floors, roofs,
 * arms.
 */
#include "corpa/objects/own_levels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <string>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "corpa/members/axes.h"
#include "corpa/members/bracing.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/in_ground.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "geometry/vector_math.h"

namespace model::objects {

namespace {

using Room_t = std::pair<size_t, size_t>;  // a bay of each direction, seen from above; also before the first line, and beyond the last
using Group_t = std::vector<const Reach_s*>;
using Floors_t = std::map<size_t, geometry::Extrema_c>;  // by their level

constexpr double UnderLevel = 130;    // ends a slab on which a screed lies
constexpr double Construction = 350;  // of a floor

// Close to a line it stands in both.
std::vector<size_t> baysOf(const std::vector<double>& lines, double low, double high) {
    // Bay 0 lies before the first line, bay i between lines i - 1 and i, and the last one beyond
    // them all. With lines at 0, 6000 and 12000, a beam from 5800 to 9000 has just 200 in bay 1,
    // which isn't over 500, and so stands in bay 2 alone.
    constexpr double beside = 500;
    const auto baysWithin = [&lines](double low, double high, double least) {
        std::vector<size_t> bays;
        for (size_t i = 0; i <= lines.size(); ++i) {
            const double from = i ? std::max(lines[i - 1], low) : low, to = i < lines.size() ? std::min(lines[i], high) : high;
            if (to - from > least) bays.push_back(i);
        }
        return bays;
    };
    // For a column or a short piece no overlap is wide enough. Then it is widened by 500 each way,
    // and any overlap counts: a column at 6000 reaches from 5500 to 6500 and stands in bays 1 and
    // 2, while one at 3000 stands in bay 1 alone.
    const std::vector<size_t> wide = baysWithin(low, high, beside);
    return wide.empty() ? baysWithin(low - beside, high + beside, 0) : wide;
}

bool isAbove(const Reach_s& one, const BayShift_c& levels) {  // the topmost level
    return levels.BayOf(one.high) == levels.Count() && !levels.IsOnLine(one.high, PointTolerance);
}

// `floors` holds the levels of each bay, with a box of what lies there; withoutFloor marks those
// among them that rest on single members. What LevelsAround and LevelsPassed answer is built on
// both, so the Note methods have to run before.
class Rooms_c {
public:
    // The plan is copied and its lines are sorted, as baysOf and the tests for the outermost lines
    // take them in order. The levels are kept by reference and have to outlive this.
    Rooms_c(const GridPlan_s& plan, const BayShift_c& levels) : plan(plan), levels(levels) {
        for (std::vector<double>* const lines : {&this->plan.at[0], &this->plan.at[1]}) std::ranges::sort(*lines);
    }

    // The inner beam of a walkway outside belongs to that, though it lies close to the last line.
    void NoteBrackets(const std::vector<Reach_s>& all) {
        // First come the members wholly outside, then the level ones that touch an outer bay and
        // have one of those at both ends. From then on roomsOf leaves these their outer bays
        // alone. Hence this has to run before the other notes, which all ask roomsOf.
        std::unordered_map<int, const Reach_s*> outside;
        for (const Reach_s& one : all)
            if (typeOf(one.id) == DB_PART && one.points.size() == 2 && IsOutside(one)) outside.emplace(one.id, &one);
        const auto endsThere = [&outside](const Vector_c& end) {
            const auto carries = [&end](const Member_s& other) {  // posts of a railing stand on it
                return !other.IsAlong({0, 0, 1}) || other.reach->low < end.z - Joint;
            };
            return std::ranges::any_of(MembersAt(end, outside), carries);
        };
        for (const Reach_s& one : all) {
            if (outside.contains(one.id) || typeOf(one.id) != DB_PART || one.points.size() != 2 || !isLevel(one)) continue;
            const bool isAtLastLine = std::ranges::any_of(roomsOf(one), [this](const Room_t& room) { return isOutside(room); });
            if (isAtLastLine && std::ranges::all_of(one.points, endsThere)) onBrackets.insert(one.id);
        }
    }

    void NoteFloors(const std::vector<Reach_s>& all) {
        // Two passes: first whole floors, made of members at one height in both directions; then
        // single members, girders and brackets, which count only where the first pass has left
        // their bays without that level. Single ones are gathered first and entered afterwards, so
        // that the order in `all` doesn't decide.
        constexpr double smallest = 1500, shortest = 2500;  // landings, and what carries them
        struct Lying_s {
            geometry::Extrema_c box;
            bool isAlongX = false, isAlongY = false;
            std::set<std::pair<int, bool>> walls;  // outer ones with rails there
            bool isInside = false;
            // Rails on some walls make no floor: that has joists, or edge beams all around.
            bool IsFloor() const { return isAlongX && isAlongY && (isInside || walls.size() == 4); }
        };
        std::map<std::tuple<Room_t, size_t, double>, Lying_s> there;  // at one height, near a level
        AlikeMeasures_c alike(5);
        for (const Reach_s& one : all)
            for (const double end : endsOf(one))
                if (const std::optional<size_t> level = IsFloorOfLevel(end) ? levels.LineNear(end) : std::nullopt)
                    for (const Room_t& room : roomsOf(one, end)) {
                        // Members share an entry if bay, level and height agree. A joist of 5000
                        // along x inside the building and a beam of 4000 along y at the same
                        // height make a floor. A joist alone has one direction, and two rails
                        // along outer lines that meet at a corner have nothing inside, so neither
                        // makes one.
                        Lying_s& lying = there[{room, *level, alike(end)}];
                        const geometry::Extrema_c box = boxOf(one, end);
                        lying.box.Add(box);
                        const bool isAlongX = box.max.x - box.min.x > smallest, isAlongY = box.max.y - box.min.y > smallest;
                        lying.isAlongX |= isAlongX;
                        lying.isAlongY |= isAlongY;
                        if (const auto wall = wallOf(box))
                            lying.walls.insert(*wall);
                        else
                            lying.isInside |= isAlongX || isAlongY;
                    }
        for (const auto& [where, lying] : there)
            if (lying.IsFloor()) floors[std::get<0>(where)][std::get<1>(where)].Add(lying.box);
        // A single beam or column counts, too; but not on the line towards a room that has its floor there. Brackets, and girders
        // that hang under a level, count where nothing else lies at that.
        std::map<Room_t, Floors_t> single, ofOthers;
        for (const Reach_s& one : all) {
            const geometry::Extrema_c whole = boxOf(one);
            const Vector_c size = whole.max - whole.min;
            const double near = one.points.size() > 2 ? UnderLevel : PointTolerance;  // channels and wet rooms have a fall
            const bool isStand = standsOnLevel(one), isSloping = size.z > near && std::hypot(size.x, size.y) > PointTolerance;
            if (isSloping && !isStand) continue;
            for (const double end : endsOf(one)) {
                const std::optional<size_t> above = levelOverGirder(one);
                const std::optional<size_t> level = above ? above : levels.IsOnLine(end, near) ? levels.LineNear(end) : std::nullopt;
                const std::vector<Room_t> rooms = roomsOf(one, end);
                // Noted before the test below, so that a girder under a floor already known is
                // there, too, for spreadAlongGirders to start from.
                if (above) noteGirder(one, *above, rooms);
                if (!level || std::ranges::any_of(rooms, [&](const Room_t& room) { return floors[room].contains(*level); })) continue;
                const bool isSingle = isStand || (!above && geometry::Length(size) >= shortest);
                for (const Room_t& room : rooms) (isSingle ? single : ofOthers)[room][*level].Add(isStand ? whole : boxOf(one, end));
            }
        }
        for (const auto& [room, own] : single)
            for (const auto& [level, box] : own)
                if (floors[room].emplace(level, box).second) withoutFloor.emplace(room, level);
        spreadAlongGirders();
        std::set<size_t> known;
        for (const auto& [room, own] : floors)
            for (const auto& [level, box] : own) {
                known.insert(level);
                if (!isOutside(room)) highest = std::max(highest, level);
            }
        for (const auto& [room, own] : ofOthers)
            for (const auto& [level, box] : own)
                if (!known.contains(level) && !floors[room].empty()) floors[room].emplace(level, box);  // else all levels count there
    }

    // A roof lies on the level at which it begins, however high it rises above that. A piece of it may be level, as between two slopes.
    void NoteRoofs(const std::vector<Reach_s>& all) {
        // Pieces count as roof up to a rise of 0.6 of their length, so one that is 5000 long has
        // to rise by less than 3000. Level pieces count as well, unless they lie on a level.
        constexpr double steepest = 0.6, under = 500;
        std::unordered_map<int, const Reach_s*> columns, pieces;
        for (const Reach_s& one : all) {
            if (typeOf(one.id) != DB_PART || one.points.size() != 2) continue;
            const double run = geometry::Distance(one.points[0], one.points[1]), rise = one.high - one.low;
            if (rise > run - PointTolerance) columns.emplace(one.id, &one);
            if (rise < steepest * run && !(isLevel(one) && levels.IsOnLine(one.low, PointTolerance))) pieces.emplace(one.id, &one);
        }
        const auto isAtColumn = [&columns](const Vector_c& end) {  // that goes on above
            return std::ranges::any_of(MembersAt(end, columns), [&end](const Member_s& one) { return one.reach->high > end.z + under; });
        };
        const auto isOnGround = [&](const Reach_s* one) { return levels.IsOnLine(one->low, under) && levels.LineNear(one->low) == 0; };
        std::erase_if(pieces, [&](const auto& piece) {  // braces of a wall
            const auto& [id, one] = piece;
            return (IsOfBracing(id) || IsTube(id)) && (isOnGround(one) || isAtColumn(std::ranges::min(one->points, {}, &Vector_c::z)));
        });
        const auto goOn = [&](const Member_s& a, const Member_s& b, const Vector_c& end) {
            const Vector_c &x = a.axes.frame.x, &other = b.axes.frame.x;
            return std::abs(x.x * other.y - x.y * other.x) < 0.01 && !isAtColumn(end);
        };
        std::unordered_map<int, Group_t> joined;
        for (const auto& [id, one] : pieces) {
            // The search starts from sloping pieces alone. A level one is joined to these only
            // where it runs on in the same direction, seen from above, and no column goes on
            // there. Both sides are noted, so the walk below can come from either.
            const std::optional<Member_s> piece = isLevel(*one) ? std::nullopt : MemberOf(*one);
            for (const Vector_c& end : piece ? one->points : std::vector<Vector_c>())
                for (const Member_s& other : MembersAt(end, pieces, id)) {
                    if (isLevel(*other.reach) && !goOn(*piece, other, end)) continue;
                    joined[id].push_back(other.reach);
                    joined[other.reach->id].push_back(one);
                }
        }
        std::set<int> known;
        for (const auto& [id, first] : pieces) {
            Group_t roof = known.insert(id).second ? Group_t{first} : Group_t();
            std::set<size_t> eaves;
            // Walked by index, as the list grows meanwhile; `known` keeps a piece from entering
            // twice. Each level on which an end of any piece lies becomes one of the whole roof,
            // so a rafter that touches no level itself gets that of its neighbour at the eaves.
            // One piece that begins on the ground rules out the lot.
            for (size_t i = 0; i < roof.size(); ++i) {
                for (const double end : {roof[i]->low, roof[i]->high})
                    if (levels.IsOnLine(end, PointTolerance)) eaves.insert(*levels.LineNear(end));
                for (const Reach_s* const next : joined[roof[i]->id])
                    if (known.insert(next->id).second) roof.push_back(next);
            }
            if (std::ranges::any_of(roof, isOnGround)) continue;  // a stair or a ramp
            for (const Reach_s* const one : roof)
                for (const Room_t& room : roomsOf(*one))
                    for (const size_t level : eaves) floors[room][level].Add(boxOf(*one));
        }
    }

    bool IsOutside(const Reach_s& one) const {  // beyond the outermost lines
        return std::ranges::all_of(roomsOf(one), [this](const Room_t& room) { return isOutside(room); });
    }

    // The level close above the lintel of a gate is none of its own: it joins two posts that go on above it, between the lines, and carries
    // nothing.
    std::optional<size_t> LevelOverLintel(const Reach_s& one, const std::unordered_map<int, const Reach_s*>& parts) const {
        // With levels at 0 and 3000, a lintel at 2700 has one level below it, so BayOf gives 1,
        // and that is also the number of the nearest level: this is the candidate. Below the
        // lowest level BayOf gives 0, and nothing is returned. If the nearest one lies underneath,
        // the numbers differ, and nothing is returned either.
        constexpr double beside = 500, above = 200;
        if (!parts.contains(one.id) || one.points.size() != 2 || !isLevel(one) || levels.IsOnLine(one.low, PointTolerance)) return {};
        const size_t level = levels.BayOf(one.low);
        if (levels.LineNear(one.low) != level || !level) return {};
        const geometry::Extrema_c place = boxOf(one);
        const bool isAlongX = place.max.x - place.min.x > place.max.y - place.min.y;
        // In its own direction both ends have to keep 500 or more from each grid line, or it is
        // taken for a beam between columns.
        for (const double end : isAlongX ? std::array{place.min.x, place.max.x} : std::array{place.min.y, place.max.y})
            for (const double line : plan.at[isAlongX ? 0 : 1])
                if (std::abs(end - line) < beside) return {};
        geometry::Extrema_c box = BoxOf(one.id);
        box.Grow(Joint);
        int posts = 0;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto other = id == one.id ? parts.end() : parts.find(id);
            // Any other part that touches it has to be an upright post that goes on at least 200
            // above it. One that isn't ends the search, as it may rest on the lintel. In the end
            // there have to be exactly two.
            if (other == parts.end()) continue;
            const std::optional<Member_s> post = MemberOf(*other->second);
            if (!post || !post->IsAlong({0, 0, 1}) || other->second->high < one.high + above) return {};
            ++posts;
        }
        return posts == 2 ? std::optional(level) : std::nullopt;
    }

    // Levels without a floor that the posts at both ends of all beams of the group pass, with nothing near these: the header of a door
    // stands on the ground with its posts, though the walls on other sides end at a level between.
    std::set<size_t> LevelsPassed(const Group_t& group, const std::unordered_map<int, const Reach_s*>& parts) const {
        // Looks at the levels from Construction below the first beam downwards. One is passed if
        // each beam has a bay with just a single member there, no bay with a floor, and a free
        // post at both ends. A beam that fails keeps the level for the whole group, and the lowest
        // level never counts as passed.
        std::set<size_t> passed;
        Group_t beams;
        std::ranges::copy_if(group, std::back_inserter(beams),
                             [&parts](const Reach_s* one) { return parts.contains(one->id) && one->points.size() == 2 && isLevel(*one); });
        if (beams.empty()) return passed;
        for (const BayShift_c::Way_s& level : levels.LinesBetween(-geometry::Extrema_c::big, beams.front()->low - Construction)) {
            const size_t which = levels.LineNear(level.at).value_or(0);
            const auto isPassed = [&, at = level.at](const Reach_s* beam) {
                const auto isWithout = [&](const Room_t& room) { return withoutFloor.contains({room, which}); };
                const auto hasFloor = [&](const Room_t& room) {
                    // `floors` also holds the levels that rest on single members, so these have to
                    // be taken out to leave true floors.
                    const auto own = floors.find(room);
                    return own != floors.end() && own->second.contains(which) && !isWithout(room);
                };
                const std::vector<Room_t> rooms = roomsOf(*beam);
                return std::ranges::any_of(rooms, isWithout) && std::ranges::none_of(rooms, hasFloor) &&
                       std::ranges::all_of(beam->points, [&](const Vector_c& end) { return hasFreePost(end, at, beam->id, parts); });
            };
            if (which && std::ranges::all_of(beams, isPassed)) passed.insert(which);
        }
        return passed;
    }

    // Arms that reach from columns into a bay where nothing is built belong to the storeys on the other side of these, as they do beyond
    // the last line, and so does what hangs together with them.
    void NoteArms(const std::vector<Reach_s>& all) {
        constexpr double near = 500;
        std::unordered_map<int, const Reach_s*> columns;
        for (const Reach_s& one : all)
            if (typeOf(one.id) == DB_PART && one.points.size() == 2 && !isLevel(one) && isUpright(one)) columns.emplace(one.id, &one);
        for (const Reach_s& one : all) {
            if (typeOf(one.id) != DB_PART || one.points.size() != 2 || !isLevel(one)) continue;
            const std::vector<Room_t> rooms = roomsOf(one);
            if (std::ranges::none_of(rooms, [this](const Room_t& room) { return isEmpty(room); })) continue;
            const bool isFirst = !MembersAt(one.points[0], columns).empty();
            // Exactly one end has to be at a column: with both it is a beam between columns, and
            // with none it has no foot from which to tell the other side.
            if (isFirst == !MembersAt(one.points[1], columns).empty()) continue;
            const Vector_c foot = geometry::TransformDirection(plan.axes.toLocal, one.points[isFirst ? 0 : 1]),
                           tip = geometry::TransformDirection(plan.axes.toLocal, one.points[isFirst ? 1 : 0]);
            const bool isAlongX = std::abs(tip.x - foot.x) > std::abs(tip.y - foot.y);
            const double at = isAlongX ? foot.x : foot.y;
            const std::vector<double>& lines = plan.at[isAlongX ? 0 : 1];
            const auto line = std::ranges::find_if(lines, [at](double other) { return std::abs(other - at) < near; });
            if (line == lines.end()) continue;
            const size_t inner = line - lines.begin() + ((isAlongX ? tip.x : tip.y) > at ? 0 : 1);
            for (const Room_t& room : rooms) {
                const Room_t other = isAlongX ? Room_t(inner, room.second) : Room_t(room.first, inner);
                // Asks what has been built in both bays, so floors and roofs have to be noted by
                // then. Between two empty bays, or two that are in use, the arm keeps its own.
                if (!isEmpty(room) || isEmpty(other)) continue;
                behindArms[one.id].emplace(room, other);
                ofArms.insert(room);
            }
        }
    }

    bool IsAmongArms(const Reach_s& one) const {
        return std::ranges::all_of(roomsOf(one), [this](const Room_t& room) { return isOutside(room) || ofArms.contains(room); });
    }

    using Behind_t = std::map<Room_t, Room_t>;  // the bay on the other side of the columns
    Behind_t BehindArms(const Group_t& group) const {
        Behind_t behind;
        for (const Reach_s* const one : group)
            if (const auto known = behindArms.find(one->id); known != behindArms.end())
                behind.insert(known->second.begin(), known->second.end());
        return behind;
    }

    using Levels_t = std::set<std::set<size_t>>;  // of the bays along it
    // `reached`: levels that it reaches with all that hangs together with it.
    Levels_t LevelsAround(const Reach_s& one, double foot, const std::set<size_t>& reached, const Behind_t& behind) const {
        // Takes the bays of the member, and for one outside also those of the building beside
        // them; then the levels there that concern it; then drops bays by the foot of the group;
        // and at last makes one set of levels for each bay along it. The sets stay apart because
        // LevelsOf tells levels that are in all of them from those in some.
        constexpr double beside = 1000, outside = 1800, near = 500;  // the second one as far as an escape stair reaches
        const geometry::Extrema_c place = boxOf(one);
        std::vector<Room_t> rooms = roomsOf(one);
        const size_t lastX = plan.at[0].size(), lastY = plan.at[1].size();
        const bool isOutside =
            std::ranges::all_of(rooms, [&](const Room_t& room) { return this->isOutside(room) || behind.contains(room); });
        // A rail along a gable of which a gallery takes a part doesn't have that all along.
        const bool isAlongX = place.max.x - place.min.x > place.max.y - place.min.y;
        const std::vector<double>&lines = plan.at[isAlongX ? 0 : 1], &across = plan.at[isAlongX ? 1 : 0];
        const double aside = isAlongX ? place.min.y : place.min.x;
        const bool isAtWall = !across.empty() && (aside < across.front() + near || aside > across.back() - near);
        const Vector_c size = place.max - place.min;
        const bool isBracket = std::max(size.x, size.y) < beside;
        const bool isRail = isAtWall && !isBracket && size.z < PointTolerance && !levels.IsOnLine(one.low, PointTolerance);
        const auto isAllAlong = [&](const Room_t& room, const geometry::Extrema_c& floor) {
            const size_t bay = isAlongX ? room.first : room.second;
            const auto reach = [isAlongX](const geometry::Extrema_c& box) {
                return isAlongX ? std::pair(box.min.x, box.max.x) : std::pair(box.min.y, box.max.y);
            };
            const auto [low, high] = reach(place);
            const auto [from, to] = reach(floor);
            // The floor may stop short of the rail's stretch in that bay by less than 1000 at
            // either end. For a rail from 0 to 6000 in a bay as wide as that, a gallery from 500
            // to 5500 is enough, and one from 0 to 4000 isn't.
            return !isRail || (from - beside < (bay ? std::max(low, lines[bay - 1]) : low) &&
                               to + beside > (bay < lines.size() ? std::min(high, lines[bay]) : high));
        };
        // What reaches above a floor, or stands outside, stands there only where it is.
        const auto concerns = [&](size_t level, geometry::Extrema_c floor) {
            // Inside, a member that reaches less than 500 above the floor is concerned wherever it
            // stands in the bay; a higher one has to come within 1000 of the floor in plan.
            // Outside, `top` is so low that the plan decides each time, within 1800, or within 500
            // for an upper level that lies below the member and that its group doesn't reach. The
            // floor takes on the member's heights, so that the overlap tests the plan alone.
            const double top = isOutside ? -geometry::Extrema_c::big : floor.max.z;
            const bool isOver = isOutside && level && level < levels.BayOf(one.low) && !reached.contains(level);
            floor.Grow(!isOutside ? beside : isOver ? near : outside);  // no canopy belongs to a platform behind its wall
            floor.min.z = place.min.z;
            floor.max.z = place.max.z;
            return place.max.z < top + near || floor.Overlaps(place);
        };
        const auto besideIt = [&](Room_t room) {  // in the building
            // Outer bays go to the nearest one in the building: with three lines, bay 0 becomes 1
            // and bay 3 becomes 2. With a single line in one direction there is no bay between
            // lines, and the room stays as it is.
            if (isOutside && lastX > 1 && lastY > 1)
                room = {std::clamp(room.first, size_t(1), lastX - 1), std::clamp(room.second, size_t(1), lastY - 1)};
            const auto other = isOutside ? behind.find(room) : behind.end();
            return other == behind.end() ? room : other->second;
        };
        for (size_t i = isOutside ? rooms.size() : 0; i-- > 0;) rooms.push_back(besideIt(rooms[i]));
        const std::optional<size_t> ownLevel =
            isLevel(one) && levels.IsOnLine(one.low, PointTolerance) ? levels.LineNear(one.low) : std::nullopt;
        const bool isEdgeOutside = !isOutside && ownLevel && std::ranges::any_of(rooms, [&](const Room_t& room) {  // of a platform there
            const auto known = this->isOutside(room) ? floors.find(room) : floors.end();
            return known != floors.end() && known->second.contains(*ownLevel);
        });
        if (!isOutside) std::erase_if(rooms, [this](const Room_t& room) { return this->isOutside(room); });  // a footing reaches out there
        std::map<Room_t, std::set<size_t>> own;
        for (const Room_t& room : rooms)
            if (const auto known = floors.find(room); known != floors.end())
                for (const auto& [level, box] : known->second)
                    if (concerns(level, box)) {
                        // The entry is made before the tests below, so that a bay whose floor is
                        // too short for a rail remains as an empty set, and LevelsOf doesn't find
                        // that level all along. An outer bay shares the entry of the one beside it
                        // in the building.
                        std::set<size_t>& here = own[besideIt(room)];
                        const size_t next = levels.BayOf(one.low);  // above that rail
                        const bool isOfNext = isRail && level && level + 1 < next && withoutFloor.contains({room, level});
                        if (level && !isAllAlong(room, box)) continue;
                        here.insert(level);  // which counts for the lower rails on the same post
                        if (isOfNext) here.insert(next - 1);
                    }
        if (isEdgeOutside)
            for (auto& [room, here] : own) here.insert(*ownLevel);
        const std::optional<size_t> level = levels.LineNear(foot);
        const auto isOnFloor = [&level](const auto& room) { return level && (!*level || room.second.contains(*level)); };  // or the ground
        // If the group stands on a level that some of the bays have, those without it are dropped.
        // For the lowest level none are, as the ground is everywhere.
        if (std::ranges::any_of(own, isOnFloor)) std::erase_if(own, std::not_fn(isOnFloor));
        // A column or bracket stands at one spot, so all its bays make one set: {0, 1} and {0, 2}
        // give {0, 1, 2}. A longer member gets a set for each bay in its direction, in which the
        // bays on either side of it are merged.
        std::map<size_t, std::set<size_t>> bays;
        for (const auto& [room, here] : own)
            bays[isBracket ? 0 : size.x > size.y ? room.first : room.second].insert(here.begin(), here.end());
        const auto found = bays | std::views::values;
        return {found.begin(), found.end()};
    }

    std::set<size_t> LevelsReached(const Group_t& group) const {
        constexpr double onGirders = 450;  // lies the floor of a platform
        std::set<size_t> reached;
        for (const Reach_s* const one : group)
            for (const double end : {one->low, one->high}) {
                if (IsFloorOfLevel(end)) reached.insert(levels.LineNear(end).value_or(0));
                for (const BayShift_c::Way_s& level : levels.LinesBetween(end - onGirders, end))
                    if (!IsOutside(*one)) reached.insert(*levels.LineNear(level.at));
            }
        return reached;
    }

    // For a level at 3000 with no other one near, 2900 lies within UnderLevel and 2700 within
    // Construction below it, so both count; 2500 doesn't.
    bool IsFloorOfLevel(double at) const {  // on it, or hanging under it
        return levels.IsOnLine(at, UnderLevel) || !levels.LinesBetween(at, at + Construction).empty();
    }

    // A level counts for what ends at it, for what has it all along, and the topmost one for what hangs below it, stands on it with a roof,
    // or reaches above it in the building.
    std::vector<bool> LevelsOf(const Reach_s& one, const Levels_t& ofAll, bool isOnTop) const {
        // A level counts if it is in every set of `ofAll`; one that is in some of them counts for
        // a member that ends there, or as the topmost one. With {0, 1} and {0, 1, 2} below a level
        // 3, level 1 counts for the whole group, but level 2 just for what ends at it. Where
        // nothing is known around the member, and above the highest level in use, all count.
        std::vector<bool> count(levels.Count());
        for (size_t level = 0; level < count.size(); ++level) {
            const auto isThere = [level](const std::set<size_t>& here) { return here.contains(level); };
            const double near = one.points.size() > 2 ? UnderLevel : PointTolerance;
            const auto endsHere = [&](double end) { return levels.IsOnLine(end, near) && levels.LineNear(end) == level; };
            const bool isTop = level + 1 == count.size() && (isOnTop || levels.BayOf(one.low) <= level);
            const bool isUnderHead = level + 1 == count.size() && isAbove(one, levels) && !IsOutside(one);
            count[level] = ofAll.empty() || level > highest || isUnderHead || std::ranges::all_of(ofAll, isThere) ||
                           (isTop && endsHere(one.high)) ||
                           ((isTop || endsHere(one.low) || endsHere(one.high)) && std::ranges::any_of(ofAll, isThere));
        }
        count.front() = true;  // all stands on the ground
        const std::optional<size_t> above = levels.IsBetween(one.low) ? levelOverGirder(one) : std::nullopt;
        // levelOverGirder is asked only between the levels, since below the lowest one `above`
        // would be 0 and there is no flag before that. A girder 250 under level 2 goes with level
        // 2 if that counts, and loses level 1, which would otherwise hold it at its height over
        // the lower floor.
        if (above && count[*above]) count[*above - 1] = false;  // though that lies close under it
        const size_t ground = groundUnder(one, ofAll);
        // Looks at the flags from 1 to `ground`. With `ground` 0 there are none to look at, so the
        // lowest level counts again even if a girder has just lost it. Otherwise the level on
        // which the bay's floors begin steps in if none up to it counts.
        if (!std::ranges::count(count | std::views::take(ground + 1) | std::views::drop(1), true)) count[ground] = true;
        return count;
    }

private:
    static bool hasFreePost(Vector_c end, double level, int beam, const std::unordered_map<int, const Reach_s*>& parts) {
        // The post has to go on for more than Construction on both sides of the level. Then any
        // other part within 500 of the point where it passes the level makes it one that isn't
        // free.
        constexpr double beside = 500;
        const std::vector<Member_s> there = MembersAt(end, parts, beam);
        const auto isPassing = [level](const Member_s& post) {
            return post.IsAlong({0, 0, 1}) && post.reach->low < level - Construction && post.reach->high > level + Construction;
        };
        const auto post = std::ranges::find_if(there, isPassing);
        if (post == there.end()) return false;
        end.z = level;
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(beside);
        return std::ranges::none_of(Model_i::Get()->ObjectsInBox(box), [&](int id) { return id != post->reach->id && parts.contains(id); });
    }

    std::optional<size_t> levelOverGirder(const Reach_s& one) const {  // none: it hangs under no floor, or lies on its level
        if (typeOf(one.id) != DB_PART || one.points.size() != 2 || !isLevel(one) || levels.IsOnLine(one.low, PointTolerance)) return {};
        const size_t above = levels.BayOf(one.low);
        const bool isUnder =
            !levels.LinesBetween(one.low, one.low + Construction).empty() && levels.LineNear(one.low).value_or(above) == above;
        return isUnder && !IsUprightWall(one.id, {0, 0, 1}) ? std::optional(above) : std::nullopt;
    }

    void noteGirder(const Reach_s& one, size_t level, const std::vector<Room_t>& rooms) {
        const geometry::Extrema_c box = boxOf(one);
        const bool isAlongX = box.max.x - box.min.x > box.max.y - box.min.y;
        const auto [from, to, aside] = isAlongX ? std::tuple(box.min.x, box.max.x, box.min.y) : std::tuple(box.min.y, box.max.y, box.min.x);
        if (baysOf(plan.at[isAlongX ? 0 : 1], from, to).size() > 1) return;  // a rail that runs on past a gallery
        const db_part_s* const part = read<db_part_s>(one.id);
        const double height = alike(one.low), start = alike(from), end = alike(to);
        // Equal girders share a key of level, direction, profile, height and both ends. The inner
        // map sorts them by their place across, so that neighbours in the building follow each
        // other in it. Of two at the same place the first stays.
        girders[{level, isAlongX, part->profile, {height, start, end}}].emplace(aside, Girder_s{rooms, box});
    }

    // Equal girders side by side carry one floor, though only a part of it is drawn yet.
    void spreadAlongGirders() {
        // Goes along each row both ways. As `floors` changes meanwhile, a level handed to one
        // girder's bays can go on from there to the next, and the box grows with each step.
        // Nothing goes out from a girder along an outermost line, nor into a bay that the two
        // don't share.
        for (const auto& [kind, row] : girders) {
            const size_t level = std::get<0>(kind);
            const auto spread = [&](const Girder_s& from, const Girder_s& to) {
                const auto hasLevel = [&](const Room_t& room) { return floors[room].contains(level); };
                if (wallOf(from.box) || std::ranges::none_of(from.rooms, hasLevel)) return;
                geometry::Extrema_c both = from.box;
                both.Add(to.box);
                for (const Room_t& room : to.rooms)
                    if (std::ranges::count(from.rooms, room)) floors[room][level].Add(both);
            };
            for (auto next = row.begin(); next != row.end(); ++next)
                if (next != row.begin()) spread(std::prev(next)->second, next->second);
            for (auto next = row.rbegin(); next != row.rend(); ++next)
                if (next != row.rbegin()) spread(std::prev(next)->second, next->second);
        }
    }

    // The lowest level, unless only a cellar under some of its bays gets deeper or higher.
    size_t groundUnder(const Reach_s& one, const Levels_t& ofAll) const {
        const std::vector<BayShift_c::Way_s> all = levels.LinesBetween(-geometry::Extrema_c::big, geometry::Extrema_c::big);
        size_t ground = 0;
        // Applies only if the lowest level itself moves, and if the list holds all levels, so that
        // its indices are their numbers. With sets {0, 1} and {1, 2} and a member above level 1,
        // the second set begins at 1 and `ground` becomes 1: there the member stands on that level
        // and doesn't go along with the cellar's floor.
        if (all.size() == levels.Count() && std::abs(all[0].by) > PointTolerance)
            for (const std::set<size_t>& here : ofAll)
                if (!here.empty() && all[*here.begin()].at < one.low + PointTolerance) ground = std::max(ground, *here.begin());
        return ground;
    }

    bool isEmpty(const Room_t& room) const {  // above the ground
        const auto own = floors.find(room);
        return own == floors.end() || std::ranges::none_of(own->second | std::views::keys, [](size_t level) { return level > 0; });
    }

    bool isOutside(const Room_t& room) const {
        const auto isBeyond = [](size_t bay, const std::vector<double>& lines) {  // a flat frame stands on a single line
            return lines.size() > 1 && (!bay || bay == lines.size());
        };
        return isBeyond(room.first, plan.at[0]) || isBeyond(room.second, plan.at[1]);
    }

    // The outer one along which it lies: the direction across it, and whether it is the last one there.
    std::optional<std::pair<int, bool>> wallOf(const geometry::Extrema_c& box) const {
        constexpr double beside = 500;
        for (const int across : {0, 1}) {
            const std::vector<double>& lines = plan.at[across];
            const double low = across ? box.min.y : box.min.x, high = across ? box.max.y : box.max.x;
            if (lines.size() < 2 || high - low > beside) continue;
            // What lies outside beyond the line counts as well. With the first line at 0, a strip
            // from -100 to 200 lies along that wall, and so does one from -2000 to -1800.
            if (high < lines.front() + beside) return std::pair(across, false);
            if (low > lines.back() - beside) return std::pair(across, true);
        }
        return std::nullopt;
    }

    // An upright outline of concrete with its underside there, as a raking beam has it that carries the steps of a stand.
    bool standsOnLevel(const Reach_s& one) const {
        const db_part_s* const part = typeOf(one.id) == DB_PART && one.points.size() > 2 ? read<db_part_s>(one.id) : nullptr;
        PlateFrame_s plate;
        if (!part || !isConcretePart(*part) || !PlacePlate(*part, plate) || std::abs(plate.normal.z) > 0.01) return false;
        const geometry::Extrema_c foot = boxOf(one, one.low);
        const bool isOnGround = levels.LineNear(one.low) == size_t(0);  // which counts for all
        return levels.IsOnLine(one.low, PointTolerance) && !isOnGround && geometry::Distance(foot.min, foot.max) > PointTolerance;
    }

    static bool isUpright(const Reach_s& one) {
        return std::hypot(one.points[1].x - one.points[0].x, one.points[1].y - one.points[0].y) < PointTolerance;
    }

    static bool isLevel(const Reach_s& one) { return one.high - one.low < PointTolerance; }

    static std::vector<double> endsOf(const Reach_s& one) {
        if (typeOf(one.id) != DB_PART) return {};
        // An upright wall may be drawn as a level line, so its underside and top come from its
        // body. Of other level members the height of the line is all that counts.
        if (one.high - one.low > PointTolerance) return {one.low, one.high};
        if (!IsUprightWall(one.id, {0, 0, 1})) return {one.low};
        const geometry::Extrema_c wall = BoxOf(one.id);
        return {wall.min.z, wall.max.z};
    }

    geometry::Extrema_c boxOf(const Reach_s& one, std::optional<double> height = {}) const {  // along the grid
        geometry::Extrema_c box;
        // With a height, the box holds just the points there, and stays empty if there are none. A
        // level member gives all its points whatever height is asked for, since endsOf may name
        // the top of a wall, at which none of them lies.
        for (const Vector_c& p : one.points)
            if (!height || one.high - one.low < PointTolerance || std::abs(p.z - *height) < PointTolerance)
                box.Add(geometry::TransformDirection(plan.axes.toLocal, p));
        return box;
    }

    std::vector<Room_t> roomsOf(const Reach_s& one, std::optional<double> height = {}) const {
        const geometry::Extrema_c box = boxOf(one, height);
        std::vector<Room_t> rooms;
        for (const size_t x : baysOf(plan.at[0], box.min.x, box.max.x))
            for (const size_t y : baysOf(plan.at[1], box.min.y, box.max.y)) rooms.emplace_back(x, y);
        if (onBrackets.contains(one.id)) std::erase_if(rooms, [this](const Room_t& room) { return !isOutside(room); });
        return rooms;
    }

    GridPlan_s plan;
    const BayShift_c& levels;
    std::map<Room_t, Floors_t> floors;
    std::set<int> onBrackets;
    std::unordered_map<int, std::map<Room_t, Room_t>> behindArms;
    std::set<Room_t> ofArms;  // with nothing else above the ground
    struct Girder_s {
        std::vector<Room_t> rooms;
        geometry::Extrema_c box;
    };
    AlikeMeasures_c alike;
    std::map<std::tuple<size_t, bool, std::string, std::array<double, 3>>, std::map<double, Girder_s>> girders;  // equal ones, side by side
    std::set<std::pair<Room_t, size_t>> withoutFloor;  // levels on which lie single beams: rails above go with the next one below them
    size_t highest = 0;                                // on which anything lies in the building: those above it are still to be built
};

// Columns in pieces, braces that meet between two levels and rails in a row go by the same ones, or they would part there.
std::vector<Group_t> groupsOf(const std::vector<Reach_s>& all, const BayShift_c& levels, const Rooms_c& rooms) {
    using Place_t = std::array<double, 4>;
    // Three things join members: ends that meet between levels, rails in one line at one height,
    // and touching. The walk at the end follows all three and puts each id into exactly one group.
    // GiveOwnLevels relies on that, as it later looks up flags for every member.
    std::map<Place_t, Group_t> meeting, rows;
    AlikeMeasures_c alike, alikeAngles(0.0005);
    const auto placeOf = [&alike](const Vector_c& p) {
        const double x = alike(p.x), y = alike(p.y), z = alike(p.z);
        return Place_t{x, y, z, 0};
    };
    const auto rowOf = [&](const Reach_s& one) {  // none: it slopes
        Vector_c way = geometry::Normalised(one.points[1] - one.points[0]);
        // Turned to one sense, so that a rail gets the same key whichever end was drawn first.
        // Along x at y = 4000 the angle is 0 and `aside` is 4000, the distance of its line from
        // the origin.
        if (way.x < -1e-6 || (way.x < 1e-6 && way.y < 0)) way = -way;
        const double angle = alikeAngles(std::atan2(way.y, way.x)), height = alike(one.low),
                     aside = alike(way.x * one.points[0].y - way.y * one.points[0].x);
        return Place_t{angle, aside, height, 0};
    };
    const auto isMember = [](const Reach_s& one) { return typeOf(one.id) == DB_PART && one.points.size() == 2; };
    std::unordered_map<int, std::vector<Place_t>> places;
    for (const Reach_s& one : all) {
        if (!isMember(one)) continue;
        // Ends on a level are no meeting places, or a whole frame would hang together through its
        // floors.
        for (const Vector_c& end : one.points)
            if (!levels.IsOnLine(end.z, PointTolerance)) places[one.id].push_back(placeOf(end));
        for (const auto& place : places[one.id]) meeting[place].push_back(&one);
        if (one.high - one.low < PointTolerance && !levels.IsOnLine(one.low, PointTolerance)) rows[rowOf(one)].push_back(&one);
    }
    for (auto& [line, row] : rows) {  // as high in the same line stands the next building, too
        constexpr double widestGate = 5500;
        const auto reach = [angle = line[0]](const Reach_s* one) {
            const auto along = [angle](const Vector_c& p) { return p.x * std::cos(angle) + p.y * std::sin(angle); };
            const auto [from, to] = std::ranges::minmax({along(one->points[0]), along(one->points[1])});
            return std::pair(from, to);
        };
        std::ranges::sort(row, {}, reach);
        Place_t piece = line;
        for (double end = -geometry::Extrema_c::big; const Reach_s* const one : row) {
            const auto [from, to] = reach(one);
            // Rails from 0 to 6000 and from 10000 to 12000 stay together, with 4000 between them;
            // the next one, from 18000, is 6000 away and begins a new piece. The first rail
            // already raises the fourth number to 1, so a row never shares a key with a meeting of
            // ends, which has 0 there.
            if (from > end + widestGate) ++piece[3];
            end = std::max(end, to);
            places[one->id].push_back(piece);
            meeting[piece].push_back(one);
        }
    }
    std::unordered_map<int, const Reach_s*> hanging;  // between two levels
    for (const Reach_s& one : all)
        if (isMember(one) && levels.IsBetween(one.low) && levels.IsBetween(one.high)) hanging.emplace(one.id, &one);
    constexpr double near = 150;  // purlins lie on their rafters
    std::unordered_map<int, Group_t> touching;
    for (const auto& [id, one] : hanging)
        for (const Vector_c& end : one->points)
            for (const Member_s& other : MembersAt(end, hanging, id, near)) {
                touching[id].push_back(other.reach);
                touching[other.reach->id].push_back(one);
            }
    std::unordered_map<int, const Reach_s*> outside;
    for (const Reach_s& one : all)
        if (typeOf(one.id) == DB_PART && rooms.IsAmongArms(one)) outside.emplace(one.id, &one);
    for (const auto& [id, one] : outside) {
        geometry::Extrema_c box = BoxOf(id);
        if (box.IsEmpty()) continue;
        box.Grow(Joint);
        for (const int other : Model_i::Get()->ObjectsInBox(box))
            if (const auto beside = outside.find(other); beside != outside.end() && other != id) touching[id].push_back(beside->second);
    }
    const auto isColumn = [](const Reach_s* one) {
        return std::hypot(one->points[1].x - one->points[0].x, one->points[1].y - one->points[0].y) < PointTolerance;
    };
    for (auto& [place, there] : meeting)  // roofs begin on the head of a column
        if (std::ranges::any_of(there, isColumn)) std::erase_if(there, std::not_fn(isColumn));
    std::vector<Group_t> groups;
    std::set<int> known;
    for (const Reach_s& first : all) {
        if (!known.insert(first.id).second) continue;
        Group_t& group = groups.emplace_back(Group_t{&first});
        for (size_t i = 0; i < group.size(); ++i) {
            for (const Reach_s* const next : touching[group[i]->id])
                if (known.insert(next->id).second) group.push_back(next);
            for (const auto& place : places[group[i]->id]) {
                Group_t& there = meeting[place];
                // A member that was taken out of a place above, as a rafter at the head of a
                // column, still has it in `places`, but mustn't fetch the columns there. The
                // exchange empties the place, so that it is walked just once.
                if (!std::ranges::count(there, group[i])) continue;
                for (const Reach_s* const next : std::exchange(there, {}))
                    if (known.insert(next->id).second) group.push_back(next);
            }
        }
    }
    return groups;
}

// Concrete under the feet of all else, however deep it reaches into the ground.
Group_t footingsOf(const Group_t& group) {
    const auto isConcrete = [](const Reach_s* one) { return typeOf(one->id) == DB_PART && isConcretePart(*read<db_part_s>(one->id)); };
    Group_t footings;
    double foot = geometry::Extrema_c::big;
    // `foot` is the lowest point of all that isn't concrete. If any concrete part of the group
    // reaches higher than that, by Joint or more, the group has no footings. Nor has one of
    // concrete alone, as nothing stands on it.
    for (const Reach_s* const one : group) isConcrete(one) ? footings.push_back(one) : void(foot = std::min(foot, one->low));
    const auto isUnder = [foot](const Reach_s* one) { return BoxOf(one->id).max.z < foot + Joint; };
    return footings.size() < group.size() && std::ranges::all_of(footings, isUnder) ? footings : Group_t();
}

bool isOutside(const Group_t& group, const Rooms_c& rooms) {
    return std::ranges::all_of(group, [&rooms](const Reach_s* one) { return typeOf(one->id) == DB_PART && rooms.IsOutside(*one); });
}

// Beside a cellar, on ground that is closer to the level above, or on footings of its own above the cellar's floor: an outside stair, a
// canopy on its posts.
bool standsOnGround(const Group_t& group, const BayShift_c& levels, const Rooms_c& rooms) {
    // If this holds, GiveOwnLevels ties the group to level 1 instead of level 0. The group has to
    // lie outside the building, with its foot between these two levels, and neither its footings
    // nor its lowest points may touch a part that isn't of the group.
    constexpr double aboveFloor = 500;
    const Group_t footings = footingsOf(group);
    const auto isHeld = [&group](const geometry::Extrema_c& foot) {  // by something else
        return std::ranges::any_of(Model_i::Get()->ObjectsInBox(foot),
                                   [&group](int id) { return typeOf(id) == DB_PART && !std::ranges::count(group, id, &Reach_s::id); });
    };
    const auto isOnCellar = [&](const Reach_s* footing) {
        geometry::Extrema_c box = BoxOf(footing->id);
        box.Grow(Joint);
        return isHeld(box);
    };
    const auto isAbutment = [&levels](const Reach_s* footing) {  // from the lowest level up
        const double foot = BoxOf(footing->id).min.z;
        return levels.IsOnLine(foot, Joint) && levels.LineNear(foot) == size_t(0);
    };
    if (std::ranges::any_of(footings, isOnCellar) || std::ranges::any_of(footings, isAbutment)) return false;
    Group_t standing = group;
    std::erase_if(standing, [&footings](const Reach_s* one) { return std::ranges::count(footings, one) != 0; });
    const Reach_s& lowest = **std::ranges::min_element(standing, {}, &Reach_s::low);
    const std::vector<BayShift_c::Way_s> all = levels.LinesBetween(-geometry::Extrema_c::big, geometry::Extrema_c::big);
    const double foot = lowest.low;
    if (all.size() < 2 || !levels.IsBetween(foot) || levels.BayOf(foot) != 1) return false;
    // With levels at 0 and 3000, a group without footings has to begin at 1500 or higher, one with
    // footings at 500 or higher.
    if (foot < (footings.empty() ? (all[0].at + all[1].at) / 2 : all[0].at + aboveFloor)) return false;
    if (lowest.high - foot < PointTolerance || !isOutside(group, rooms)) return false;
    geometry::Extrema_c box;
    for (const Vector_c& p : lowest.points)
        if (p.z < foot + PointTolerance) box.Add(p);
    box.Grow(Joint);
    return !isHeld(box);
}

// The stringers of a stair lead to the floor on whose beam they end, though that lies in the next bay.
std::set<size_t> levelsReached(const Group_t& group, const std::unordered_map<int, const Reach_s*>& beams, const BayShift_c& levels) {
    constexpr double flattest = 0.34, steepest = 0.77;
    std::set<size_t> reached;
    for (const Reach_s* const one : group) {
        if (typeOf(one->id) != DB_PART || one->points.size() != 2) continue;
        const double rise = one->high - one->low, length = geometry::Distance(one->points[0], one->points[1]);
        // Rise over length is a sine, so this takes slopes of about 20 to 50 degrees; a stringer
        // of 5000 that rises by 3000 has 0.6. Below, LineNear can be used unasked, as `beams`
        // holds just members for which it has given a level.
        if (rise <= 0 || rise < flattest * length || rise > steepest * length) continue;
        for (const Vector_c& end : one->points)
            for (const Member_s& beam : MembersAt(end, beams, one->id)) reached.insert(*levels.LineNear(beam.reach->low));
    }
    return reached;
}

void lowerAgain(Reach_s& one, const BayShift_c& levels) {  // to where it was before it has gone to the new levels
    for (const BayShift_c::Way_s& level : levels.LinesBetween(-geometry::Extrema_c::big, geometry::Extrema_c::big)) {
        // With a level at 3000 that is raised by 200, a beam found at 3200 goes back to 3000. A
        // member whose lowest and highest points lie on different levels stays as it is. The
        // return keeps one from being lowered twice.
        const auto isThere = [&level](double z) { return std::abs(z - level.at - level.by) < PointTolerance; };
        if (isThere(one.low) && isThere(one.high)) {
            for (Vector_c& p : one.points) p.z -= level.by;
            one.low -= level.by;
            one.high -= level.by;
            return;
        }
    }
}

}  // namespace

// The members in `all` point into the deque that comes back, so the caller has to keep it as long
// as their shifts are used. `settled` is taken by value, since its parts are put back to their
// former heights here just for the notes. They help to tell where floors are, but get no shift
// themselves.
std::deque<BayShift_c> GiveOwnLevels(std::vector<Reach_s>& all, std::vector<Reach_s> settled, const GridPlan_s& plan,
                                     const BayShift_c& levels) {
    Rooms_c rooms(plan, levels);
    rooms.NoteBrackets(all);
    if (settled.empty()) {
        rooms.NoteFloors(all);
    } else {
        for (Reach_s& one : settled) lowerAgain(one, levels);
        settled.insert(settled.end(), all.begin(), all.end());
        rooms.NoteFloors(settled);
    }
    std::unordered_map<int, std::vector<bool>> countOf;
    rooms.NoteRoofs(all);
    rooms.NoteArms(all);
    std::unordered_map<int, const Reach_s*> beams;  // of floors
    for (const Reach_s& one : all)
        if (typeOf(one.id) == DB_PART && one.points.size() == 2 && one.high - one.low < PointTolerance && rooms.IsFloorOfLevel(one.low) &&
            levels.LineNear(one.low))
            beams.emplace(one.id, &one);
    std::unordered_map<int, const Reach_s*> parts;
    for (const Reach_s& one : all)
        if (typeOf(one.id) == DB_PART) parts.emplace(one.id, &one);
    InGround_c inGround(levels);
    for (const Group_t& group : groupsOf(all, levels, rooms)) {
        const double foot = std::ranges::min(group | std::views::transform(&Reach_s::low));
        Rooms_c::Levels_t ofAll;
        const std::set<size_t> ends = rooms.LevelsReached(group);
        const Rooms_c::Behind_t behind = rooms.BehindArms(group);
        // Equal sets fall together, so `ofAll` holds the different answers of the whole group, and
        // each member is judged by the bays of all the others as well.
        for (const Reach_s* const one : group) ofAll.merge(rooms.LevelsAround(*one, foot, ends, behind));
        // A footing under a trestle parts no gangway from its storey
        if (ofAll.size() > 1 && !footingsOf(group).empty() && isOutside(group, rooms))
            if (const std::optional<size_t> ground = levels.LineNear(foot)) ofAll.erase(std::set<size_t>{*ground});
        const bool isOnTop = std::ranges::any_of(group, [&](const Reach_s* one) {
            return isAbove(*one, levels) && levels.IsOnLine(one->low, PointTolerance) && levels.LineNear(one->low) == levels.Count() - 1;
        });
        const bool isOnGround = standsOnGround(group, levels, rooms);
        const std::set<size_t> reached = levelsReached(group, beams, levels), passed = rooms.LevelsPassed(group, parts);
        for (const Reach_s* const one : group) {
            // Later lines override earlier ones. A level to which stringers lead counts whatever
            // the bays say; one that is passed, or that lies over a lintel, doesn't even then; and
            // standing on the ground outside has the last word. Flag 1 exists there, as
            // standsOnGround asks for two levels.
            std::vector<bool>& count = countOf[one->id] = rooms.LevelsOf(*one, ofAll, isOnTop);
            for (const size_t level : reached) count[level] = true;
            for (const size_t level : passed) count[level] = false;
            if (const auto level = rooms.LevelOverLintel(*one, parts)) count[*level] = false;
            if (inGround.Has(one->id)) inGround.Count(count);
            if (!isOnGround) continue;
            count[0] = false;
            count[1] = true;
        }
    }
    std::deque<BayShift_c> shifts;
    std::map<std::vector<bool>, const BayShift_c*> known;
    for (Reach_s& one : all) {
        const BayShift_c*& shift = known[countOf.at(one.id)];
        // A deque leaves its elements where they are when more are added at the end, and also when
        // it is moved out on return. So the pointers in `known` and in the members stay good,
        // which those into a growing vector wouldn't.
        if (!shift) shift = &shifts.emplace_back(levels.With(countOf.at(one.id)));
        one.shift = shift;
    }
    return shifts;
}

}  // namespace model::objects
