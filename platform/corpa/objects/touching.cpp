/*
 * Corrects how far the low and the high end of each object go when a model is shifted bay by bay
 * along one direction, so that parts which met before still meet. KeepTouching builds one worker
 * over the caller's ways and fixed ids and runs its passes in an order that matters: level beams,
 * slopes, the ends that follow these, locked parts, and loads last. The passes hand results on
 * through these two and through the sets of hanging, whole and held parts. Objects whose points go
 * different ways come back as the result, beside the changed ways.
 */
#include "corpa/objects/touching.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <ranges>
#include <utility>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/between_slopes.h"
#include "corpa/objects/hanging_together.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/hung_concrete.h"
#include "corpa/objects/hung_steel.h"
#include "corpa/objects/kept_slopes.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "corpa/objects/turning_chords.h"
#include "corpa/records/assembly.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot;

namespace model::objects {

namespace {

constexpr double Deepest = 1200;  // of beams: what is deeper is a wall, with other parts beside it

// Keeps references to the caller's ways, reaches and fixed ids, so these have to outlive it.
// Passes read ways with at, which throws for an unknown id, so the objects in the list need an
// entry there beforehand.
class Touching_c {
public:
    Touching_c(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction, std::unordered_set<int>& fixed)
        : ways(ways), all(all), direction(direction), fixed(fixed) {
        // These point into the caller's list, which must not grow or move while the passes run.
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    // Works in rounds on level beams that lie between two lines or are fixed. Those whose top is
    // near a line go with it, fixed ones that were not taken then drop out, and the rest go with
    // what lies on them or hangs at their ends. Beams between two slopes are left to
    // StayBetweenSlopes.
    void HangUnderLevels() {
        constexpr double slab = 350;
        std::vector<Member_s> between;
        for (const Reach_s& one : all) {
            const bool isBetween = one.shift->IsBetween(one.low), isFixed = fixed.contains(one.id);
            if (one.high - one.low > PointTolerance || !(isBetween || isFixed)) continue;
            if ((isFixed && IsUprightWall(one.id, direction)) || one.shift->IsShared(one.low))
                continue;  // each has its own share of the storey
            const std::optional<Member_s> member = MemberOf(one);
            if (!member || 2 * member->HalfDepth(direction) > Deepest || (isFixed && !(isFloorBeam(*member) && !isOfGate(*member))))
                continue;
            if (!SlopesAtEnds(*member, reaches)) between.push_back(*member);
        }
        std::erase_if(between, [this](const Member_s& beam) {
            // The upper face counts, not the line on which the beam is drawn. The test has an
            // effect: take moves the beam while it is erased from the list, and erase_if asks once
            // for each beam.
            const double top = beam.reach->low + topOver(beam);
            const BayShift_c& shift = *beam.reach->shift;
            return shift.IsOnLine(top, slab) && !shift.IsBetween(top) && take(beam, shift.At(top));
        });
        std::erase_if(between, [this](const Member_s& beam) { return fixed.contains(beam.reach->id); });
        // What lies across the beam counts first, then a sloping girder on it, then hanging parts
        // at both of its ends. A later search runs only if the earlier ones found nothing.
        const auto isCarrying = [this](const Member_s& beam) {
            const std::optional<double> ofLevel = wayOfCarried(beam), ofCarried = ofLevel ? ofLevel : wayOfSlopeOn(beam),
                                        way = ofCarried ? ofCarried : wayOfHangingAt(beam);
            return way && take(beam, *way);
        };
        // A beam just taken may carry the next one below, so the round repeats until it takes
        // none. Each further round has removed at least one beam, so this ends.
        while (std::erase_if(between, isCarrying)) {
        }
    }

    // Beams between columns that carry nothing but the landing of a stair go with that, and so does all of the frame that they make there.
    void CarryLandings() {
        std::vector<Bearer_s> bearers;
        std::unordered_map<int, size_t> places;
        for (const Reach_s& one : all) {
            const bool isBetween = !fixed.contains(one.id) && isLevel(one) && one.shift->IsBetween(one.low);
            const std::optional<Member_s> beam = isBetween ? MemberOf(one) : std::nullopt;
            if (!beam || isConcretePart(*read<db_part_s>(one.id))) continue;
            places.emplace(one.id, bearers.size());
            bearers.push_back({.beam = *beam});
        }
        // Neighbours are noted for all beams before a frame is settled. goWithLanding adds to
        // fixed, and a frame fixed early would count as a landing for the next one.
        for (Bearer_s& one : bearers) lookAround(one, places);
        const auto eachNext = [&](size_t one, const auto& reach) { std::ranges::for_each(bearers[one].next, reach); };
        std::map<size_t, std::vector<const Bearer_s*>> frames;
        const std::vector<size_t> firsts = HangingTogether(bearers.size(), eachNext);
        // The frames point into bearers, which must not grow from here on.
        for (size_t i = 0; i < bearers.size(); ++i) frames[firsts[i]].push_back(&bearers[i]);
        for (const auto& [first, frame] : frames) goWithLanding(frame);
    }

    // A fixed post that hangs from a beam of a level is released first, so that the call below
    // finds it free and with the way of its own bay.
    void HangSteel() {
        for (const Reach_s& one : all) {
            const std::optional<Member_s> post = fixed.contains(one.id) ? MemberOf(one) : std::nullopt;
            if (post && hangs(*post)) release(*post);
        }
        objects::HangSteel(ways, all, hanging, fixed);
    }

    // Chords that turn are put into fixed before the call below, which is given that set. Their
    // ways by point are kept for wayOn and Turned. The parts that the call returns are left as
    // they are by EndAtOthers and KeepLoadsOnMembers.
    void KeepSlopes() {
        turning = TurnChords(ways, all, fixed);
        for (const auto& [id, own] : turning) fixed.insert(id);
        inOnePiece = objects::KeepSlopes(ways, all, direction, fixed, hanging);
    }

    // The workshop makes a truss as one piece. It belongs to the level that its rafters reach, though its main part may be the tie below.
    void LiftWithRafters() {
        // For a tie 10000 long a rafter has to be longer than 4000 and rise by less than 0.9 of
        // its own length, which leaves out posts and short struts. One of 5200 that rises 1500
        // passes.
        constexpr double leastShare = 0.4, steepest = 0.9;
        const auto lengthOf = [](const Reach_s& one) { return one.points.size() == 2 ? Distance(one.points[0], one.points[1]) : 0; };
        for (const auto& [id, reach] : reaches) {
            const db_part_s* const part = read<db_part_s>(id);
            const db_assembly_s* const assembly = part ? read<db_assembly_s>(part->assembly) : nullptr;
            const auto main = assembly && assembly->mainObject != id ? reaches.find(assembly->mainObject) : reaches.end();
            if (main == reaches.end() || main->second->high - main->second->low > PointTolerance ||
                !main->second->shift->IsBetween(main->second->low))
                continue;
            const BayShift_c::Ends_s& by = ways.at(id);
            const bool isRafter =
                lengthOf(*reach) > leastShare * lengthOf(*main->second) && reach->high - reach->low < steepest * lengthOf(*reach);
            // The rafter has to start above the tie and at a line, and to go equally far at both
            // ends. Otherwise there would be no single way for the tie to take over.
            if (isRafter && !reach->shift->IsBetween(reach->low) && reach->low > main->second->low &&
                std::abs(by.low - by.high) < PointTolerance)
                ways.at(main->first) = by;
        }
    }

    // Two chords that go on as each other between two lines still meet.
    void MeetEndToEnd() {
        struct End_s {
            // Refers into ways, so that setting it moves the chord. Nothing may be erased from
            // ways while these are in use.
            double& way;
            double nearest;
        };
        std::map<std::array<double, 3>, std::vector<End_s>> meeting;
        AlikeMeasures_c alike;
        for (const Reach_s& one : all) {
            if (one.points.size() != 2 || one.high - one.low < PointTolerance || fixed.contains(one.id) || !read<db_part_s>(one.id))
                continue;
            BayShift_c::Ends_s& by = ways.at(one.id);
            for (const Vector_c& p : one.points) {
                const double at = Dot(p, direction);
                if (!one.shift->IsBetween(at)) continue;  // each ends with its own bay
                double& way = at < (one.low + one.high) / 2 ? by.low : by.high;
                meeting[{alike(p.x), alike(p.y), alike(p.z)}].push_back({way, one.shift->Nearest(at)});
            }
        }
        for (const auto& [place, ends] : meeting) {
            const bool isTorn =
                std::ranges::any_of(ends, [&](const End_s& end) { return std::abs(end.way - ends[0].way) > PointTolerance; });
            // The choice copies the list, but the copies refer to the same ways, so the ends do
            // change. All of them take one value, from the first. An end that is alone at its
            // place is never torn and stays.
            for (const End_s& end : isTorn ? ends : std::vector<End_s>()) end.way = ends[0].nearest;
        }
    }

    // Over a floor a column is spliced. It goes on being so where a storey is put in above that.
    void KeepSplicesOverFloors() {
        constexpr double highest = 2000;
        const auto spliceAt = [&](const Reach_s& one, double end) -> std::optional<double> {  // how far it goes
            if (one.points.size() != 2 || !one.shift->IsBetween(end) || fixed.contains(one.id)) return std::nullopt;
            // A column that ends at 3900 over a floor at 3000 finds that line between 1900 and
            // 3900 and goes as far as it does. Without a line there the end keeps its way.
            const std::vector<BayShift_c::Way_s> floors = one.shift->LinesBetween(end - highest, end);
            const std::optional<Member_s> own = floors.empty() ? std::nullopt : MemberOf(one);
            if (!own || !own->IsAlong(direction)) return std::nullopt;
            const Vector_c& joint = std::abs(one.points[0].z - end) < PointTolerance ? one.points[0] : one.points[1];
            // The other member has to have a point of its own at the joint. One that merely passes
            // there makes no splice.
            const auto goesOn = [&](const Member_s& other) {
                return other.IsAlong(direction) &&
                       std::ranges::any_of(other.reach->points, [&](const Vector_c& p) { return Distance(p, joint) < Joint; });
            };
            return std::ranges::any_of(MembersAt(joint, reaches, one.id), goesOn) ? std::optional(floors.back().by) : std::nullopt;
        };
        for (const Reach_s& one : all) {
            if (one.high - one.low < highest) continue;
            BayShift_c::Ends_s& by = ways.at(one.id);
            by = {spliceAt(one, one.low).value_or(by.low), spliceAt(one, one.high).value_or(by.high)};
        }
    }

    // Struts between columns that end there go with their heads, however deep the girder is that lies on these, or the knee above bracing.
    void HangUnderHeads() {
        std::vector<Member_s> hung;
        for (const Reach_s& one : all) {
            const std::optional<Member_s> strut = mayHangUnderHeads(one) ? MemberOf(one) : std::nullopt;
            if (strut && isLintel(*strut)) continue;
            const double under = strut ? underKneeOver(*strut) : 0;
            const std::optional<double> a = strut ? wayOfHeadAt(strut->axes.a, one.id, under) : std::nullopt,
                                        b = a ? wayOfHeadAt(strut->axes.b, one.id, under) : std::nullopt;
            // A missing strut, a lack of a head at the first end and a lack at the second all stop
            // here, since each leaves b empty. Heads that go 0 and 300 would tilt the strut, so it
            // keeps its way.
            if (!b || std::abs(*a - *b) > 1) continue;
            ways.at(one.id) = {*a, *a};
            hung.push_back(*strut);
        }
        keepRows(std::move(hung));
    }

    // Each end that lies between two lines looks for what it touches and goes as far as that,
    // while an end at a line mostly keeps its way. It relies on the hanging beams and whole roofs
    // that the earlier passes have noted, and on the ways that they have set.
    void EndAtOthers() {
        for (const Reach_s& one : all) {
            const bool isLowBetween = one.shift->IsBetween(one.low), isHighBetween = one.shift->IsBetween(one.high);
            if (one.high - one.low < PointTolerance || !(isLowBetween || isHighBetween) || inOnePiece.contains(one.id)) continue;
            const std::optional<Member_s> member = MemberOf(one);
            if (!member || fixed.contains(one.id)) continue;
            const bool isForward = Dot(one.points[0], direction) < Dot(one.points[1], direction);
            const solids::PartFrame_s& frame = member->axes.frame;
            const auto endAt = [&](const Vector_c& end, const Vector_c& drawn) {  // rails before a post may touch it only with the latter
                return isUpright() || !isFree(end, one.id) ? end : drawn;
            };
            const Vector_c start = endAt(frame.start, member->axes.a), end = endAt(frame.end, member->axes.b);
            // Foot and head are the low and the high end along the direction, whichever way the
            // part was drawn. They have to stay references to start and end, because wayOfEnd
            // tells the two apart by address.
            const Vector_c &foot = isForward ? start : end, &head = isForward ? end : start;
            const auto wayOfEnd = [&](const Vector_c& there) {
                // In the upright direction a touched member is the one source here. Otherwise a
                // large body, a girder on a raking leg and at last an upright post are tried in
                // turn, each only if nothing was found before.
                const std::optional<double> ofMember = wayAt(there, one.id),
                                            ofBody = ofMember || isUpright() ? ofMember : wayOfBodyAt(there, *member),
                                            way = ofBody || isUpright() ? ofBody : wayOfGirderOnLeg(there, *member);
                if (way || isUpright()) return way;  // else the next rail goes on there, before the same post
                const std::optional<Member_s> post = touchedAt(&there == &start ? member->axes.a : member->axes.b, one.id);
                return post && post->IsAlong({0, 0, 1}) ? std::optional(ways.at(post->reach->id).low) : std::nullopt;
            };
            BayShift_c::Ends_s& by = ways.at(one.id);
            const auto isAtBlade = [&](const Vector_c& there) {  // which shares the storey with others, however close to a level
                const std::optional<Member_s> other = isUpright() ? touchedAt(there, one.id) : std::nullopt;
                return other && other->reach->shift->IsShared(other->reach->low);
            };
            std::optional<double> low = isLowBetween || isAtBlade(foot) ? wayOfEnd(foot) : by.low;
            std::optional<double> high = isHighBetween || isAtBlade(head) ? wayOfEnd(head) : by.high;
            // A column looks for a beam a little below its head, a sloping brace for one above its
            // end, or else for the head of its column.
            if (!high && isUpright()) high = member->IsAlong(direction) ? wayThroughBeam(head, one.id) : wayOfNext(head, one);
            const std::vector<BayShift_c::Way_s> passed = one.shift->LinesBetween(one.low, one.high);
            const auto isOverhang = [&](const Vector_c& p) {
                return !isUpright() && !passed.empty() && (isFree(p, one.id) || standsOnFloor(p, one));
            };
            // A rail from 1000 to 7000, with both ends free and between lines, that passes a
            // single line at 6000 goes with that line at both ends and so keeps its length.
            if (!low && isLowBetween && isOverhang(foot)) low = passed.front().by;
            if (!high && isHighBetween && isOverhang(head)) high = passed.back().by;
            by = {low.value_or(by.low), high.value_or(by.high)};
            // A hanging post with nothing at its foot goes as a whole with its head. Without this
            // the foot would keep the way of its bay and the post would change its length.
            if (!low && high && isHighBetween && hangs(*member) && isFree(foot, one.id)) by.low = *high;
        }
    }

    // Runs after EndAtOthers and overrules it: an end for which the trusses know a way takes that,
    // and other ends keep theirs. The middle between low and high tells which of its ends a point
    // is.
    void EndAtNodes(const Trusses_c& trusses) {
        const auto isWhole = [this](int chord) {
            return fixed.contains(chord) && std::abs(ways.at(chord).low - ways.at(chord).high) < PointTolerance;
        };
        for (const Reach_s& one : all) {
            if (isLevel(one) || one.points.size() != 2 || typeOf(one.id) != DB_PART || fixed.contains(one.id)) continue;
            BayShift_c::Ends_s& by = ways.at(one.id);
            for (const Vector_c& end : one.points)
                if (const std::optional<double> way = trusses.WayOfEnd(end, one.id, isWhole))
                    (Dot(end, direction) < (one.low + one.high) / 2 ? by.low : by.high) = *way;
        }
    }

    // If the slopes carry the two ends equally far, to less than 1, the beam goes with them.
    // Otherwise it keeps its way, as one way for the whole beam could not meet both.
    void StayBetweenSlopes() {
        for (const Reach_s& one : all) {
            const std::optional<Member_s> beam =
                isLevel(one) && !fixed.contains(one.id) && typeOf(one.id) == DB_PART ? MemberOf(one) : std::nullopt;
            const auto slopes = beam ? SlopesAtEnds(*beam, reaches) : std::nullopt;
            if (!slopes) continue;
            const double a = wayOn(*slopes->at(0), one.points[0]), b = wayOn(*slopes->at(1), one.points[1]);
            if (std::abs(a - b) < 1) ways.at(one.id) = {a, a};
        }
    }

    // Wind on columns and walls ends where these do, loads on beams likewise.
    void KeepLoadsOnMembers() {
        for (const Reach_s& one : all) {
            if (one.high - one.low < PointTolerance || inOnePiece.contains(one.id) || !read<db_load_s>(one.id)) continue;
            for (const Vector_c& p : one.points) {
                for (const Member_s& member : MembersAt(p, reaches)) {
                    if (!member.IsAlong(direction)) continue;
                    const Reach_s& reach = *member.reach;
                    const BayShift_c::Ends_s& its = ways.at(reach.id);
                    const double at = Dot(p, direction);
                    // A point of the load near an end of the member takes the way of that end, if
                    // it is also the lowest or highest of the load. On a column from 0 to 3000
                    // whose head goes 300, a load of full height gets 300 at its top, while one
                    // that stops halfway up keeps its upper way.
                    for (const auto& [end, way] : {std::pair(reach.low, its.low), std::pair(reach.high, its.high)}) {
                        if (std::abs(at - end) > Joint) continue;
                        if (at - one.low < PointTolerance) ways.at(one.id).low = way;
                        if (one.high - at < PointTolerance) ways.at(one.id).high = way;
                    }
                }
            }
        }
    }

    // Between a column and the beam that it carries: they keep their size and go with that corner.
    void KeepKneeBraces() {
        constexpr double longest = 3000, most = 0.45;
        const Vector_c up{0, 0, 1};
        for (const Reach_s& one : all) {
            if (one.high - one.low < PointTolerance || one.high - one.low > longest || fixed.contains(one.id)) continue;
            const std::optional<Member_s> brace = MemberOf(one);
            if (!brace || brace->IsAlong(up) || std::abs(brace->axes.frame.x.z) < 0.2) continue;
            // A brace 1000 long whose axis has an upward share of 0.6 rises 600 over a run of 800.
            const double rise = std::abs(brace->axes.frame.x.z) * brace->length,
                         run = std::sqrt(brace->length * brace->length - rise * rise);
            if (std::max(rise, run) > longest) continue;
            const auto endAt = [&](const Vector_c& end, const Vector_c& drawn) {  // it may lie beside the line on which it was drawn
                return MembersAt(end, reaches, one.id).empty() ? drawn : end;
            };
            const Vector_c start = endAt(brace->axes.frame.start, brace->axes.a), end = endAt(brace->axes.frame.end, brace->axes.b);
            const std::optional<Member_s> a = heldAt(start, end, one.id), b = heldAt(end, start, one.id);
            // One end has to be held by an upright member and the other by one that is not. Two of
            // the same kind make no corner with which the brace could go.
            if (!a || !b || a->IsAlong(up) == b->IsAlong(up)) continue;
            const Member_s &column = a->IsAlong(up) ? *a : *b, &beam = a->IsAlong(up) ? *b : *a;
            const bool isShort = direction.z > 0.5 && brace->length < longest;
            // The height of the beam's line where the column stands. On a column 4000 long the
            // brace may meet it up to 1800 below that, or rise by less than 1800.
            const double corner = HeightOn(beam.axes.frame.start, beam.axes.frame.end, column.axes.frame.start);
            const double below = std::abs(corner - (a->IsAlong(up) ? start : end).z);  // less than it rises, where a rafter does so, too
            // In the upright direction a short brace need not be short against its beam, too.
            const bool isNearCorner = std::min(rise, below) < most * column.length && (isShort || run < most * beam.length);
            if (!isNearCorner || !column.Touches(beam)) continue;
            const double way = wayOfCorner(column, beam);
            // One way for both ends moves the brace without changing its size, and the plates
            // behind it get the same.
            ways[one.id] = {way, way};
            for (const int web : websBehind(*brace, beam)) ways[web] = {way, way};
        }
    }

    // What ends at locked columns and steel. A beam stays level, and a column as high as it has to be for it.
    void StayAtLocked() {
        // First gathers what is locked and everything beside it, and judges the neighbours
        // afterwards, since isHeldAt needs to know all that is held.
        std::unordered_set<int> beside;
        for (const Reach_s& one : all) {
            const std::optional<Member_s> member = IsLocked(one.id) ? MemberOf(one) : std::nullopt;
            if (!member || !(member->IsAlong({0, 0, 1}) || !isConcretePart(*read<db_part_s>(one.id)))) continue;
            held.insert(one.id);
            addBeside(one.id, beside);
        }
        // Posts between locked beams join held now, before the other neighbours ask what holds
        // them.
        if (!isUpright()) keepPosts(beside);
        std::vector<Member_s> level;
        for (const int id : beside) {
            const std::optional<Member_s> member = held.contains(id) ? std::nullopt : MemberOf(*reaches.at(id));
            if (!member) continue;
            const bool staysA = isHeldAt(member->axes.a, *member), staysB = isHeldAt(member->axes.b, *member);
            BayShift_c::Ends_s& by = ways.at(id);
            const bool isStaying = std::max(std::abs(by.low), std::abs(by.high)) < PointTolerance;
            // A part that stays anyway needs nothing more. Level beams in the upright direction
            // are the exception: stayLevel also has to stop the heads of their columns from
            // sinking and to go on to the beams between them.
            if (!(staysA || staysB) || (isStaying && !(isUpright() && member->IsAcross()))) continue;
            const bool isForward = Dot(member->axes.a, direction) < Dot(member->axes.b, direction);
            // What runs along the direction gets 0 at the held end and keeps its way at the other,
            // so it changes its length. What lies across it is turned, as its ends go different
            // ways at the same place along the direction.
            if (!member->IsAcross())
                by = {(isForward ? staysA : staysB) ? 0 : by.low, (isForward ? staysB : staysA) ? 0 : by.high};
            else if (isUpright())
                level.push_back(*member);
            else if (member->IsAlong({0, 0, 1}))
                by = {};
            else
                turned.emplace(id, std::vector{staysA ? 0 : by.low, staysB ? 0 : by.low});
        }
        // keepOn writes the ways of loads into turned, which may rearrange it, so the loop goes
        // over a copy. That holds beams alone, each with two ways, such as 0 and 500 for one held
        // at its first end.
        const std::unordered_map<int, std::vector<double>> beams = turned;
        for (const auto& [id, ends] : beams) keepOn(*MemberOf(*reaches.at(id)), ends[0], ends[1]);
        // Waits until the loop is done, since stayLevel adds to held and the outcome would
        // otherwise depend on the order of the set.
        for (const Member_s& beam : level) stayLevel(beam);
    }

    // The way of each point: of beams that stay at locked parts, of loads on these, and of trusses
    std::unordered_map<int, std::vector<double>> Turned() {
        // The ways by point hold only while low and high still match the least and greatest of
        // them. A chord with 0 and 400 that was later set to 0 and 0 is left out, and its entry in
        // ways counts. One that already has an entry in turned keeps that.
        for (auto& [id, own] : turning) {
            const auto [least, most] = std::ranges::minmax(own);
            const auto [low, high] = std::minmax({ways.at(id).low, ways.at(id).high});
            if (low == least && high == most) turned.emplace(id, std::move(own));  // else something locked holds it
        }
        // This gives the map away, so it has to be the last call on the object.
        return std::move(turned);
    }

private:
    struct Bearer_s {  // a level beam between two levels
        Member_s beam;
        std::vector<size_t> next{};        // others that it touches
        std::vector<double> ofLandings{};  // how far those go that it carries
        // Something neither fixed nor a bearer itself. One such beam is enough to leave its whole
        // frame where it is.
        bool carriesOthers = false;
    };

    // Without extent along the direction. With a horizontal direction an upright post is level in
    // this sense, too.
    static bool isLevel(const Reach_s& one) { return one.high - one.low < PointTolerance; }

    void lookAround(Bearer_s& one, const std::unordered_map<int, size_t>& places) const {
        const int own = one.beam.reach->id;
        std::unordered_set<int> beside;
        addBeside(own, beside);
        for (const int id : beside) {
            const std::optional<Member_s> other = id == own ? std::nullopt : MemberOf(*reaches.at(id));
            // Columns and parts that come near without touching are passed over. A fixed neighbour
            // that slopes counts neither as a landing nor as something else that is carried.
            if (!other || other->IsAlong(direction) || !other->Touches(one.beam)) continue;
            const auto place = places.find(id);
            if (place != places.end())
                one.next.push_back(place->second);
            else if (!fixed.contains(id))
                one.carriesOthers = true;
            else if (isLevel(*other->reach))
                one.ofLandings.push_back(ways.at(id).low);
        }
    }

    // The frame moves as a whole or not at all. It stays if a beam carries something else, if
    // there is no landing, if landings differ by 1 or more, or if several beams fill a box with a
    // diagonal above 12000. A beam on its own has no such limit.
    bool goWithLanding(const std::vector<const Bearer_s*>& frame) {
        constexpr double largest = 12000;  // no tower of a stair is larger, but floors are
        geometry::Extrema_c around;
        std::vector<double> ofLandings;
        for (const Bearer_s* const one : frame) {
            if (one->carriesOthers) return false;
            ofLandings.insert(ofLandings.end(), one->ofLandings.begin(), one->ofLandings.end());
            for (const Vector_c& p : one->beam.reach->points) around.Add(p);
        }
        if (ofLandings.empty() || (frame.size() > 1 && Distance(around.min, around.max) > largest)) return false;
        const auto [least, most] = std::ranges::minmax(ofLandings);
        if (most - least >= 1) return false;
        for (const Bearer_s* const one : frame) {
            ways.at(one->beam.reach->id) = {least, least};
            fixed.insert(one->beam.reach->id);
        }
        return true;
    }

    bool isUpright() const { return std::abs(direction.z) > 0.99; }

    // Turning chords have their ways by point, other slopes by low and high, so the latter are put
    // into the order of the points. With 0 at the first point and 600 at the second, a place a
    // quarter along goes 150.
    double wayOn(const Reach_s& slope, const Vector_c& p) const {
        const auto own = turning.find(slope.id);
        const BayShift_c::Ends_s& by = ways.at(slope.id);
        const bool isForward = Dot(slope.points[0], direction) < Dot(slope.points[1], direction);
        const double from = own != turning.end() ? own->second[0]
                            : isForward          ? by.low
                                                 : by.high,
                     to = own != turning.end() ? own->second[1]
                          : isForward          ? by.high
                                               : by.low;
        return std::lerp(from, to, geometry::PlaceOnSegment(p, slope.points[0], slope.points[1]));
    }

    // The set can include the object itself and others that merely come near its box, so callers
    // have to sort these out. An object without extrema adds nothing.
    void addBeside(int id, std::unordered_set<int>& beside) const {
        geometry::Extrema_c box;
        if (!Model_i::Get()->GetExtrema(id, GlobalBox, box)) return;
        box.Grow(Joint);
        for (const int there : Model_i::Get()->ObjectsInBox(box))
            if (reaches.contains(there)) beside.insert(there);
    }

    // Locked columns hold whatever ends there, other parts only beams that no free column carries, and that neither meet them at a corner
    // nor lie beside them.
    bool isHeldAt(const Vector_c& end, const Member_s& self) const {
        const Vector_c up{0, 0, 1}, &otherEnd = Distance(end, self.axes.a) < PointTolerance ? self.axes.b : self.axes.a;
        bool isAtBeam = false, isAtFreeColumn = false;
        for (const Member_s& there : MembersAt(end, reaches, self.reach->id)) {
            const bool isHeld = held.contains(there.reach->id), isColumn = there.IsAlong(up);
            if (isHeld && isColumn) return true;
            const bool isCorner = std::min(Distance(end, there.axes.a), Distance(end, there.axes.b)) < Joint;
            // A parallel part does not hold this one if the other end lies on it as well, since
            // the two then run side by side. With any other part, a meeting near the end of that
            // part is a corner.
            const bool isApart = self.IsAlong(there.axes.frame.x) ? there.DistanceTo(otherEnd) < Joint : isCorner;
            isAtBeam |= isHeld && !isApart;
            // Held columns have returned already, so a column that gets here is free.
            isAtFreeColumn |= isColumn;
        }
        return isAtBeam && !isAtFreeColumn && !self.IsAlong(up);
    }

    // Between locked beams, as in a lattice girder.
    void keepPosts(const std::unordered_set<int>& beside) {
        // Both ends have to lie at held members that are not upright. Posts added here therefore
        // hold no further posts, and the order of the set makes no difference.
        for (const int id : beside) {
            const std::optional<Member_s> post = held.contains(id) ? std::nullopt : MemberOf(*reaches.at(id));
            const auto isHeld = [&](const Vector_c& end) {
                return std::ranges::any_of(MembersAt(end, reaches, id), [this](const Member_s& other) {
                    return held.contains(other.reach->id) && !other.IsAlong({0, 0, 1});
                });
            };
            if (!post || !post->IsAlong({0, 0, 1}) || !isHeld(post->axes.frame.start) || !isHeld(post->axes.frame.end)) continue;
            ways.at(id) = {};
            held.insert(id);
        }
    }

    // Loads on a beam whose ends go so far stay on it, and what ends at its side goes on ending there.
    void keepOn(const Member_s& beam, double a, double b) {
        const auto isOn = [&](const Vector_c& p) { return beam.DistanceTo(p) < Joint; };
        const auto wayOf = [&](const Vector_c& p) {
            // Runs evenly from a to b and stays at these beyond the ends. With 0 and 600 on a beam
            // 6000 long, a point at 1500 goes 150.
            return std::lerp(a, b, std::clamp(Dot(p - beam.axes.a, beam.axes.frame.x) / beam.length, 0.0, 1.0));
        };
        std::unordered_set<int> beside;
        addBeside(beam.reach->id, beside);
        for (const int id : beside) {
            const Reach_s& one = *reaches.at(id);
            if (read<db_load_s>(id)) {
                // A load with a point off the beam is not tied to it and keeps its way.
                if (!std::ranges::all_of(one.points, isOn)) continue;
                // Emptied first, so that a second call replaces the values instead of adding to
                // them. There has to be one for each point, in the order of the points.
                std::vector<double>& own = turned[id] = {};
                std::ranges::transform(one.points, std::back_inserter(own), wayOf);
            } else if (!isUpright() && !held.contains(id) && one.high - one.low > PointTolerance && MemberOf(one)) {
                // Only the end that lies on the beam follows it. The other one keeps its way, so
                // the part may change its length.
                for (const Vector_c& p : one.points)
                    if (isOn(p)) (Dot(p, direction) < (one.low + one.high) / 2 ? ways.at(id).low : ways.at(id).high) = wayOf(p);
            }
        }
    }

    void stayLevel(const Member_s& beam) {
        // The insert also ends the recursion: a beam that is held already returns at once, so
        // neighbours that lead back to each other do not go on for ever.
        if (!held.insert(beam.reach->id).second) return;
        ways.at(beam.reach->id) = {};
        for (const Vector_c& end : {beam.axes.a, beam.axes.b})
            for (const Member_s& column : MembersAt(end, reaches, beam.reach->id)) {
                BayShift_c::Ends_s& by = ways.at(column.reach->id);
                // A head may sink to the beam's line and no further. With the head at 3000 and the
                // beam at 2900, -300 becomes -100. A column that grows is not touched.
                const double head = column.reach->high, least = std::min(head, Dot(end, direction)) - head;
                if (by.high < 0 && column.IsAlong(direction)) by.high = std::max(by.high, least);
            }
        std::unordered_set<int> beside;
        addBeside(beam.reach->id, beside);
        for (const int id : beside) {  // between two that stay
            const std::optional<Member_s> other = held.contains(id) ? std::nullopt : MemberOf(*reaches.at(id));
            if (other && other->IsAcross() && isHeldAt(other->axes.a, *other) && isHeldAt(other->axes.b, *other)) stayLevel(*other);
        }
        // With 0 at both ends, loads that lie wholly on the beam stay with it.
        keepOn(beam, 0, 0);
    }

    // Plates between the flange of a haunch and its beam.
    Ids_t websBehind(const Member_s& flange, const Member_s& beam) const {
        // The space over the flange is measured in plan, along and across it. An upright flange
        // would have no length there to divide by, but KeepKneeBraces leaves those out before it
        // calls this.
        const Vector_c up{0, 0, 1}, &start = flange.axes.frame.start, &end = flange.axes.frame.end;
        const Vector_c along = geometry::Normalised(Vector_c{end.x - start.x, end.y - start.y, 0}), across = geometry::Cross(up, along);
        const double length = Dot(end - start, along), reach = flange.HalfDepth(across) + Joint;
        geometry::Extrema_c box;
        box.Add(start);
        box.Add(end);
        box.Grow(Joint);
        Ids_t webs;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = fixed.contains(id) ? reaches.end() : reaches.find(id);
            const db_part_s* const part = known == reaches.end() ? nullptr : read<db_part_s>(id);
            const auto isBehind = [&](const Vector_c& p) {
                const Vector_c out = p - start;
                // Height over the line of the flange. With a rise of 600 over a run of 800 that
                // line is 300 up at 400, so a point 350 up lies 50 above it.
                const double at = Dot(out, along), above = out.z - (end - start).z * at / length;
                return std::abs(Dot(out, across)) < reach && at > -Joint && at < length + Joint && above > -Joint &&
                       p.z < std::max(start.z, end.z) + 2 * beam.HalfDepth(up);
            };
            if (part && isPlate(*part) && std::ranges::all_of(known->second->points, isBehind)) webs.push_back(id);
        }
        return webs;
    }

    // The only member at this end of a brace; none: it is a node of braces or of a truss. Beams that lie beside its panel don't count, as
    // those that come to its column from outside.
    std::optional<Member_s> heldAt(const Vector_c& end, const Vector_c& other, int self) const {
        constexpr double level = 0.1, askew = 0.5;
        const Vector_c inwards = geometry::Normalised(Vector_c{other.x - end.x, other.y - end.y, 0});
        const auto isBeside = [&](const Member_s& member) {
            // Compares the way towards the other end of the brace with the distance in plan, so a
            // point more than 60 degrees off that way runs aside. At right angles the way is 0,
            // while a beam straight over the brace gives its full length and counts as part of the
            // panel.
            const auto runsAway = [&](const Vector_c& p) {
                const double way = Dot(p - end, inwards);
                return way < std::max(Joint, askew * std::hypot(p.x - end.x, p.y - end.y));
            };
            return std::abs(member.axes.frame.x.z) < level && runsAway(member.axes.frame.start) && runsAway(member.axes.frame.end);
        };
        std::vector<Member_s> there = MembersAt(end, reaches, self);
        // A member that is alone here is kept even if it lies beside the panel. Among several,
        // exactly one has to be left.
        if (there.size() > 1) std::erase_if(there, isBeside);
        return there.size() == 1 ? std::optional(there.front()) : std::nullopt;
    }

    double wayOfCorner(const Member_s& column, const Member_s& beam) const {
        if (direction.z < 0.5) return ways.at(column.reach->id).low;
        const BayShift_c::Ends_s& by = ways.at(beam.reach->id);
        const Vector_c &from = beam.axes.frame.start, &x = beam.axes.frame.x, &post = column.axes.frame.start;
        // The place along a sloping beam is longer than its plan. With an axis of 0.8 sideways and
        // 0.6 up, a post 4000 away in plan lies 4000 * 0.8 / 0.64 = 5000 along. A beam drawn
        // downwards starts at its high end, hence the two cases below.
        const double run = std::hypot(x.x, x.y), along = ((post.x - from.x) * x.x + (post.y - from.y) * x.y) / (run * run);
        const double share = std::clamp(along / beam.length, 0.0, 1.0);
        return x.z < 0 ? by.high + (by.low - by.high) * share : by.low + (by.high - by.low) * share;
    }

    // Measures from the height at which the beam is drawn up to its upper face. Drawn at 2950 with
    // its axis at 2800 and half a depth of 200 it gives 50, which puts the face at 3000.
    double topOver(const Member_s& beam) const {  // its definition line
        return Dot(beam.axes.frame.start, direction) - beam.reach->low + beam.HalfDepth(direction);
    }

    bool isFloorBeam(const Member_s& beam) const {  // no step or rail
        // Here longest is the limit for steps and rails, which a floor beam has to exceed.
        constexpr double deep = 200, wide = 60, longest = 2000;
        return beam.length > longest && 2 * beam.HalfDepth(direction) > deep && std::min(beam.axes.height, beam.axes.width) > wide;
    }

    bool isOfGate(const Member_s& header) const {  // whose posts keep their height, too
        constexpr double railing = 1400;
        const Vector_c &a = header.axes.frame.start, &b = header.axes.frame.end;
        geometry::Extrema_c box;
        box.Add(a);
        box.Add(b);
        box.Grow(header.HalfDepth(direction) + Joint);
        // Takes at least two fixed posts longer than 1400 that touch the header. HangUnderLevels
        // then leaves the header fixed, so that it stays with them.
        return std::ranges::count_if(Model_i::Get()->ObjectsInBox(box), [&](int id) {
                   const auto reach = fixed.contains(id) ? reaches.find(id) : reaches.end();
                   const std::optional<Member_s> post = reach == reaches.end() ? std::nullopt : MemberOf(*reach->second);
                   return post && post->length > railing && post->IsAlong(direction) && post->Touches(header);
               }) > 1;
    }

    // Moves the beam as one piece and turns it from fixed to hanging, so that wayOfCarried can
    // pass its way on to beams below. It returns true in every case, so that callers can end a
    // condition with it.
    bool take(const Member_s& beam, double way) {
        ways[beam.reach->id] = {way, way};
        hanging.insert(beam.reach->id);
        fixed.erase(beam.reach->id);
        return true;
    }

    bool hangs(const Member_s& post) const {  // from a beam that goes with its level
        const solids::PartFrame_s& frame = post.axes.frame;
        if (direction.z < 0.99 || std::abs(frame.x.z) < 0.99 || !post.reach->shift->IsBetween(post.reach->low)) return false;
        // The upper end is the end or the start of the axis, depending on how the post was drawn.
        // The member there must not be fixed, and has to hang itself or lie at a line.
        const std::optional<Member_s> above = touchedAt(frame.x.z > 0 ? frame.end : frame.start, post.reach->id);
        if (!above || fixed.contains(above->reach->id)) return false;
        return hanging.contains(above->reach->id) || !above->reach->shift->IsBetween(above->reach->low);
    }

    // Whatever is among the reaches counts, loads too, and the search box decides without a
    // measured distance.
    bool isFree(const Vector_c& end, int self) const {  // no other part goes on there, as columns do above their splice
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(Joint);
        return std::ranges::none_of(Model_i::Get()->ObjectsInBox(box), [&](int id) { return id != self && reaches.contains(id); });
    }

    bool standsOnFloor(const Vector_c& foot, const Reach_s& one) const {  // as a stringer without its steps does, and nowhere else
        // A member without slope has no foot, and of a sloping one only the end in its lower half
        // can be it. The parts there all have to be level concrete plates, so a single beam or
        // wall beside the floor rules it out.
        const auto [low, high] = std::ranges::minmax(one.points | std::views::transform(&Vector_c::z));
        if (high - low < PointTolerance || foot.z > (low + high) / 2) return false;
        geometry::Extrema_c box;
        box.Add(foot);
        box.Grow(Joint);
        return std::ranges::none_of(Model_i::Get()->ObjectsInBox(box), [&](int id) {
            const db_part_s* const part = id == one.id || !reaches.contains(id) ? nullptr : read<db_part_s>(id);
            PlateFrame_s plate;
            return part && !(isConcretePart(*part) && isPlate(*part) && PlacePlate(*part, plate) && std::abs(plate.normal.z) > 0.99);
        });
    }

    void release(const Member_s& post) {  // it is no post of a railing
        // Takes the way anew from its own low and high, as a fixed post may have been given
        // another.
        ways[post.reach->id] = post.reach->shift->Of(post.reach->low, post.reach->high);
        fixed.erase(post.reach->id);
    }

    // Finds the member with the lowest rank below the limit, and the first of equals. A rank at
    // the limit refuses a member, which is how the callers' tests say no. Sloping members count
    // only as parts of a roof or truss in one piece.
    template <class Test>
    std::optional<Member_s> bestOf(const geometry::Extrema_c& box, int self, Test rank, double least = Joint) const {
        std::optional<Member_s> best;
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = id == self ? reaches.end() : reaches.find(id);
            const std::optional<Member_s> other = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
            if (!other || !(other->IsAcross() || inOnePiece.contains(id)) || 2 * other->HalfDepth(direction) > Deepest) continue;
            if (const double distance = rank(*other); distance < least) {
                least = distance;
                best = other;
            }
        }
        return best;
    }

    std::optional<Member_s> touchedAt(const Vector_c& end, int self) const {
        // Where walls meet, one may end at the side of the other.
        const db_part_s& part = *read<db_part_s>(self);
        // In a horizontal direction a concrete part searches further by half of its smaller side:
        // a wall 240 thick looks 120 beyond Joint. The id has to be that of a part, as its record
        // is read without a test.
        const std::optional<Member_s> own = isConcretePart(part) && direction.z < 0.5 ? MemberOf(*reaches.at(self)) : std::nullopt;
        const double reach = own ? Joint + std::min(own->axes.height, own->axes.width) / 2 : Joint;
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(reach);
        return bestOf(
            box, self, [&](const Member_s& one) { return one.DistanceTo(end); }, reach);
    }

    std::optional<double> wayAt(const Vector_c& end, int self) const {
        const std::optional<Member_s> other = touchedAt(end, self);
        return other ? std::optional(ways.at(other->reach->id).low) : std::nullopt;
    }

    // Of what stands there as a whole and is larger than any beam, such as a boiler: this ends at its side.
    // On legs that rake a platform may lie that keeps its size.
    std::optional<double> wayOfGirderOnLeg(const Vector_c& end, const Member_s& leg) const {
        constexpr double level = 0.01;
        if (!IsLeg(leg.reach->id, leg.axes.frame.x)) return std::nullopt;
        for (const Member_s& girder : MembersAt(end, reaches, leg.reach->id)) {
            const BayShift_c::Ends_s& by = ways.at(girder.reach->id);
            // Only a girder whose two ends go equally far can give the leg a single way.
            const bool isWhole = fixed.contains(girder.reach->id) && std::abs(by.low - by.high) < PointTolerance;
            if (isWhole && std::abs(girder.axes.frame.x.z) < level) return by.low;
        }
        return std::nullopt;
    }
    std::optional<double> wayOfBodyAt(const Vector_c& end, const Member_s& own) const {
        // This is called for horizontal directions alone. With an upright one the cross product
        // would be zero and leave no sideways axis.
        const Vector_c up{0, 0, 1}, aside = geometry::Cross(up, direction);
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(Joint);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = id == own.reach->id || typeOf(id) != DB_PART ? ways.end() : ways.find(id);
            if (known == ways.end() || std::abs(known->second.low - known->second.high) > PointTolerance) continue;
            const std::vector<Vector_c> hull = HullWithMembers(id);
            const auto reachAlong = [&hull](const Vector_c& axis) {
                return std::ranges::minmax(hull | std::views::transform([&axis](const Vector_c& p) { return Dot(p, axis); }));
            };
            const auto isWithin = [&](const Vector_c& axis) {
                const auto [low, high] = reachAlong(axis);
                const double at = Dot(end, axis), half = own.HalfDepth(axis) + Joint;
                return at - half > low && at + half < high;
            };
            const auto [low, high] = reachAlong(direction);
            const double at = Dot(end, direction);
            // The end has to lie at one of the two faces along the direction, with the whole
            // section of the member inside the outline, in height and sideways. With an outline
            // from 0 to 3000 and half a width of 100, the end keeps more than 100 and Joint from
            // either edge.
            if (std::min(std::abs(at - low), std::abs(at - high)) < Joint && isWithin(up) && isWithin(aside)) return known->second.low;
        }
        return std::nullopt;
    }

    std::optional<double> wayThroughBeam(const Vector_c& head, int column) const {
        constexpr double deepest = 100;  // a column may be as high as its end plate needs it
        // Looks 100 inside the column, and so finds a beam that the head rises past.
        return wayAt(head - direction * deepest, column);
    }

    // How far above an end a head or beam may lie, and how far beside it a column may stand, to
    // count as belonging to it.
    static constexpr double UnderHead = 500, BesideColumn = 150;

    // Of a column that ends shortly above
    std::optional<double> wayOfHeadAt(const Vector_c& end, int self, double under = UnderHead) const {
        // The first column that fits decides. Fixed columns are passed over, and so are those
        // whose head is too far up: from an end at 2800 the usual 500 reaches heads up to 3300.
        for (const Member_s& column : MembersAt(end, reaches, self, BesideColumn)) {
            const Reach_s& reach = *column.reach;
            if (!column.IsAlong(direction) || reach.high > end.z + under || fixed.contains(reach.id)) continue;
            if (!reach.shift->IsBetween(reach.high)) return ways.at(reach.id).high;
            const Vector_c head = std::ranges::max(reach.points, {}, &Vector_c::z);
            const std::optional<double> ofBeam = wayAt(head, reach.id);
            // While HangUnderHeads runs, EndAtOthers has yet to give such a column its upper way.
            // So the beam at the head is asked, then one just below it, and the column's own entry
            // is the last resort.
            return (ofBeam ? ofBeam : wayThroughBeam(head, reach.id)).value_or(ways.at(reach.id).high);
        }
        return std::nullopt;
    }

    bool mayHangUnderHeads(const Reach_s& one) const {
        // What lies at a line or shares its storey has its way already, and so has what an earlier
        // pass has hung, fixed or moved as one piece.
        const bool isFree = one.high - one.low < PointTolerance && !one.shift->LineNear(one.low) && !one.shift->IsShared(one.low);
        return isFree && !fixed.contains(one.id) && !hanging.contains(one.id) && !inOnePiece.contains(one.id);
    }

    // The rails of a wall that go on in line with these struts go as far, though there is no bracing in their bays; but none whose own
    // columns end close above it and go another way.
    void keepRows(std::vector<Member_s> struts) {
        // An end without a column head has nothing to object and counts as going the same way.
        const auto endsUnderOther = [this](const Member_s& rail, double way) {
            return std::ranges::any_of(std::array{rail.axes.a, rail.axes.b}, [&](const Vector_c& end) {
                return std::abs(wayOfHeadAt(end, rail.reach->id).value_or(way) - way) > 1;
            });
        };
        std::unordered_set<int> known;
        for (const Member_s& strut : struts) known.insert(strut.reach->id);
        for (size_t i = 0; i < struts.size(); ++i) {
            // This has to be a copy, since push_back below may move the whole list. For the same
            // reason the loop goes by index, which also makes it reach the rails that are added.
            const Member_s strut = struts[i];
            for (const Vector_c& end : {strut.axes.a, strut.axes.b})
                for (const Member_s& next : MembersAt(end, reaches, strut.reach->id, BesideColumn)) {
                    const bool isOfRow = next.IsAlong(strut.axes.frame.x) && std::abs(next.reach->low - strut.reach->low) < PointTolerance;
                    const BayShift_c::Ends_s& by = ways.at(strut.reach->id);
                    if (!isOfRow || !mayHangUnderHeads(*next.reach) || endsUnderOther(next, by.low)) continue;
                    // Each rail enters the list once, so rails that lead back to each other do not
                    // keep the loop going.
                    if (!known.insert(next.reach->id).second) continue;
                    ways.at(next.reach->id) = by;
                    struts.push_back(next);
                }
        }
    }

    // Close under a girder that runs on past both of its posts
    bool isLintel(const Member_s& strut) const {
        constexpr double past = 100;
        const Vector_c &x = strut.axes.frame.x, middle = (strut.axes.a + strut.axes.b) / 2;
        const double half = Distance(strut.axes.a, strut.axes.b) / 2;
        const auto runsPast = [&](const Member_s& girder) {
            // Places along the strut are counted from its middle. Over a strut 6000 long the
            // girder has to reach from below -3100 to above 3100.
            const auto [from, to] = std::minmax({Dot(girder.axes.a - middle, x), Dot(girder.axes.b - middle, x)});
            return girder.IsAlong(x) && from < -half - past && to > half + past;
        };
        // The point is 250 above the upper face, with a margin of 250 around it, so the search
        // covers what lies up to 500 over the strut.
        const Vector_c over = middle + direction * (topOver(strut) + UnderHead / 2);
        return std::ranges::any_of(MembersAt(over, reaches, strut.reach->id, UnderHead / 2), runsPast);
    }

    static double underKnee(const Reach_s& brace) {
        constexpr double deepest = 1200;  // of a portal frame, with its haunch
        // A rise of 600 gives 500, one of 1600 gives 800 and one of 3000 gives 1200.
        return std::clamp((brace.high - brace.low) / 2, UnderHead, deepest);
    }

    // Over the bracing that ends at a strut on which no floor lies
    double underKneeOver(const Member_s& strut) const {
        double under = UnderHead;
        std::unordered_set<int> beside;
        addBeside(strut.reach->id, beside);
        for (const int id : beside) {
            const std::optional<Member_s> other = id == strut.reach->id ? std::nullopt : MemberOf(*reaches.at(id));
            if (!other || other->IsAlong(direction) || !other->Touches(strut)) continue;
            const bool isAtEnd = std::min(other->DistanceTo(strut.axes.a), other->DistanceTo(strut.axes.b)) < BesideColumn;
            // A level member that touches the strut away from its ends means that it carries
            // something, so the short distance applies at once, whatever bracing was found before.
            if (other->IsAcross() && !isAtEnd) return UnderHead;
            // Only bracing that ends at the strut or below it extends the search, by the largest
            // knee among it.
            if (!other->IsAcross() && other->reach->high < strut.reach->high + Joint) under = std::max(under, underKnee(*other->reach));
        }
        return under;
    }

    // Of the beam of a level under which a brace ends, however deep that is, or of the head of its column
    std::optional<double> wayOfNext(const Vector_c& end, const Reach_s& brace) const {
        if (brace.shift->IsShared(brace.high)) return std::nullopt;
        geometry::Extrema_c box;
        box.Add(end);
        box.Add(end + direction * UnderHead);
        box.Grow(BesideColumn);
        // Gives the clear height between the end and the underside of the beam: an axis 400 up
        // with half a depth of 250 leaves 150. The value UnderHead is the limit of the search
        // below and so refuses the beam.
        const auto gapTo = [&](const Member_s& beam) {
            const double up = Dot(beam.axes.frame.start - end, direction), gap = up - beam.HalfDepth(direction);
            const bool isOfLevel = !beam.reach->shift->IsBetween(beam.reach->low) || hanging.contains(beam.reach->id);
            return isOfLevel && up > 0 && beam.DistanceTo(end + direction * up) < BesideColumn ? gap : UnderHead;
        };
        const std::optional<Member_s> beam = bestOf(box, brace.id, gapTo, UnderHead);
        return beam ? std::optional(ways.at(beam->reach->id).low) : wayOfHeadAt(end, brace.id, underKnee(brace));
    }

    // Of a beam that lies across this one, and goes with its level. Corbels and pads carry those that lie along them, too.
    std::optional<double> wayOfCarried(const Member_s& beam) const {
        constexpr double longestCorbel = 1000;
        const solids::PartFrame_s& frame = beam.axes.frame;
        const Vector_c up = direction * beam.HalfDepth(direction);
        geometry::Extrema_c box;
        box.Add(frame.start + up);
        box.Add(frame.end + up);
        box.Grow(Joint);
        const auto gapTo = [&](const Member_s& one) {
            const Vector_c across = one.axes.frame.x, out = one.axes.frame.start - frame.start;
            const bool isCrossing = std::abs(Dot(across, frame.x)) < 0.9 || (beam.length < longestCorbel && one.length > beam.length);
            // A beam above that is neither at a line nor hanging yet is refused by the value
            // Joint. It may be accepted in a later round of HangUnderLevels, once it has been
            // taken itself.
            if (!isCrossing || (one.reach->shift->IsBetween(one.reach->low) && !hanging.contains(one.reach->id))) return Joint;
            // The distance of the axes less both half depths is the gap between the faces: axes
            // 250 apart with halves of 100 and 150 touch, and give 0.
            return std::abs(Dot(out, direction) - one.HalfDepth(direction) - beam.HalfDepth(direction));
        };
        const std::optional<Member_s> carried = bestOf(box, beam.reach->id, gapTo);
        return carried ? std::optional(ways.at(carried->reach->id).low) : std::nullopt;
    }

    // Of a girder that lies on it and falls a little, both ends of it near one level, as the first length of a gangway does.
    std::optional<double> wayOfSlopeOn(const Member_s& beam) const {
        const Vector_c &x = beam.axes.frame.x, middle = (beam.axes.frame.start + beam.axes.frame.end) / 2;
        geometry::Extrema_c box;
        for (const Vector_c& end : {beam.axes.frame.start, beam.axes.frame.end}) box.Add(end + direction * beam.HalfDepth(direction));
        box.Grow(Joint);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const auto known = id == beam.reach->id ? reaches.end() : reaches.find(id);
            const std::optional<Member_s> one = known == reaches.end() ? std::nullopt : MemberOf(*known->second);
            if (!one || one->IsAcross() || one->IsAlong(direction) || std::abs(Dot(one->axes.frame.x, x)) > 0.9) continue;
            const Reach_s& reach = *one->reach;
            const BayShift_c::Ends_s& by = ways.at(id);
            // Both ends of the girder have to lie at lines and go equally far, to 1, since the
            // beam below takes a single way from it.
            if (reach.shift->IsBetween(reach.low) || reach.shift->IsBetween(reach.high) || std::abs(by.low - by.high) > 1) continue;
            // As the girder falls, its height is taken over the middle of this beam and not at its
            // own start.
            const double above = HeightOn(one->axes.frame.start, one->axes.frame.end, middle) - middle.z;
            if (std::abs(above - one->HalfDepth(direction) - beam.HalfDepth(direction)) < Joint) return by.low;
        }
        return std::nullopt;
    }

    // Of those at both of its ends, as the edge of a canopy has them.
    std::optional<double> wayOfHangingAt(const Member_s& beam) const {
        std::vector<double> found;
        for (const Vector_c& end : {beam.axes.frame.start, beam.axes.frame.end})
            for (const Member_s& other : MembersAt(end, reaches, beam.reach->id)) {
                if (!hanging.contains(other.reach->id)) continue;
                found.push_back(ways.at(other.reach->id).low);
                // One hanging part for each end is enough. Without this stop two at the same end
                // would pass for one at both.
                break;
            }
        return found.size() == 2 && std::abs(found[0] - found[1]) < 1 ? std::optional(found[0]) : std::nullopt;
    }

    Ways_t& ways;
    const std::vector<Reach_s>& all;
    const Vector_c direction;
    std::unordered_set<int>& fixed;  // they know their way already
    // Finds the reach of an object by its id. What the model finds nearby but is missing here
    // takes no part in the shift.
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_set<int> hanging;     // under a level, though far from it
    std::unordered_set<int> inOnePiece;  // roofs and trusses
    std::unordered_set<int> held;        // locked, or level beams that stay at these
    // Ways by point for single objects. The first map collects what Turned gives back, the second
    // holds the chords that TurnChords has found.
    std::unordered_map<int, std::vector<double>> turned, turning;
};

}  // namespace

// Changes ways and fixed in place and returns the ways by point of what turns. Landings, hung
// beams, slopes and heads are handled for the upward direction alone, chords that meet and nodes
// of trusses for directions far from upright, and the remaining passes for all.
std::unordered_map<int, std::vector<double>> KeepTouching(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& direction,
                                                          const Trusses_c& trusses, std::unordered_set<int>& fixed) {
    Touching_c touching(ways, all, direction, fixed);
    if (direction.z > 1 - 1e-9) {
        // Comes first, so that HangUnderLevels can still take a floor beam fixed here if its top
        // is close to a line.
        touching.CarryLandings();
        touching.HangUnderLevels();
        HangConcrete(ways, all, fixed);
        touching.HangSteel();
        // Needs the hanging beams that the calls above have noted, and has to come before
        // LiftWithRafters, which reads the ways of the rafters.
        touching.KeepSlopes();
        touching.LiftWithRafters();
    }
    if (direction.z < 0.5) touching.MeetEndToEnd();
    if (direction.z > 1 - 1e-9) touching.HangUnderHeads();
    touching.EndAtOthers();
    if (direction.z < 0.5) touching.EndAtNodes(trusses);
    if (direction.z > 1 - 1e-9) touching.KeepSplicesOverFloors();
    if (direction.z > 1 - 1e-9) touching.StayBetweenSlopes();
    touching.KeepKneeBraces();
    // Comes after the passes that move ends, so that what is locked has the last word over them.
    touching.StayAtLocked();
    // Loads copy the ways that the members have by now, so a pass that still moves members has to
    // go before this.
    touching.KeepLoadsOnMembers();
    return touching.Turned();
}

}  // namespace model::objects
