#include "corpa/objects/frames.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <string>
#include <tuple>
#include <unordered_set>
#include <utility>

#include "corpa/members/railings.h"
#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/alike_measures.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/bars_of_railings.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/locked_parts.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rails_at_stairs.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/load.h"
#include "indexa/catalogs.h"

using geometry::Dot, geometry::Extrema_c;

namespace model::objects {

namespace {

const Vector_c up{0, 0, 1};

bool isOpening(int id) { return typeOf(id) == DB_ANTIMATERIAL; }
int castOf(int id) { return isOpening(id) ? read<db_part_s>(id)->part : id; }

class Things_c {
public:
    Things_c(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s& plan, BayShift_c& shift, const Stairs_c& stairs)
        : all(all), direction(direction), plan(plan), shift(shift), stairs(stairs) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    ThingWays_s Ways() {
        for (const Reach_s& one : all)
            if (isBody(one) && !(isAcross(one) ? standsOnLines(one) : reachesLines(one))) loose.insert(one.id);
        for (const Reach_s& one : all)
            if (!loose.contains(one.id) && standsOnLoose(one)) loose.insert(one.id);
        for (bool isLonger = true; isLonger;) {
            isLonger = false;
            for (const Reach_s& one : all) {
                if (!goesOnToLine(one)) continue;
                loose.erase(one.id);
                isLonger = true;
            }
        }
        for (const Reach_s& one : all)
            if (loose.contains(one.id) && memberOf(one) && !isAcross(one) && !stairs.IsAlongFlight(one) && !standsAlongFooting(one) &&
                std::ranges::all_of(one.points, [&](const Vector_c& end) { return isAtFrame(end, one.id) && !liesOnLonger(one, end); }))
                loose.erase(one.id);
        for (const Reach_s& one : all)
            if (const Ids_t webs = loose.contains(one.id) ? websAbove(one) : Ids_t(); !webs.empty()) {
                loose.erase(one.id);
                for (const int id : webs) loose.erase(id);
            }
        for (const Reach_s& one : all)
            if (loose.contains(one.id) && isRailOfFrame(one)) handRails.insert(one.id);
        for (const int id : handRails) loose.erase(id);
        findPlatforms();
        findGates();
        findOpenings();
        findPads();
        findDoors();
        findRowsOfOpenings();
        findCores();
        for (const Ids_t& steps : stairs.Flights())
            for (const int step : steps) std::ranges::copy(steps, std::back_inserter(goesWith[step]));
        findPlanks();
        findRows();
        std::vector<Thing_s> things, whole;
        for (const Thing_s& one : thingsAmong(all | std::views::transform(&Reach_s::id)))
            std::ranges::move(partedAtRails(one), std::back_inserter(whole));
        for (const Thing_s& one : whole) {
            const bool isThrough = one.lines.size() > 1 || isPushedOut(one);
            if (!shareOut(one) && !isThrough) {
                things.push_back(one);
                continue;
            }
            if (const Ids_t landing = landingAtOtherLine(one); !landing.empty()) {
                for (const int id : landing) loose.erase(id);
                spanning.insert(landing.begin(), landing.end());
                std::ranges::copy(thingsAmong(one.parts), std::back_inserter(things));
                continue;
            }
            for (const int id : isThrough ? one.parts : Ids_t())  // each flight goes with its own line
                if (stairs.IsStep(id))
                    std::erase_if(goesWith[id], [&](int other) { return stairs.IsStep(other) && !stairs.AreOfOneFlight(id, other); });
            for (const int id : isThrough ? one.parts : Ids_t())  // what runs on to the lines, as roofs do, makes nothing one
                if (const Reach_s& part = *reaches.at(id); !stairs.IsStep(id) && (isSloping(part) || (!isAcross(part) && runsOn(part))))
                    loose.erase(id);
            std::ranges::copy(thingsAmong(one.parts), std::back_inserter(things));
        }
        for (const Thing_s& one : things)
            if (const std::optional<double> way = wayOf(one))
                for (const int id : one.parts) ways[id] = *way;
        for (const Thing_s& one : things) holdJoistsUnder(one);
        for (const Reach_s& one : all)
            if (read<db_load_s>(one.id)) keepLoad(one);
        ThingWays_s found{.whole = std::move(ways), .ofCorners = {}};
        for (const Reach_s& one : all)
            if (isBody(one) && !found.whole.contains(one.id) && (isFloor(one) || (between.contains(one.id) && !memberOf(one))))
                found.ofCorners.emplace(one.id, waysOfCorners(one, found.whole));
        for (const Reach_s& one : all)
            if (const auto host = isOpening(one.id) ? found.whole.find(castOf(one.id)) : found.whole.end(); host != found.whole.end())
                found.whole[one.id] = host->second;
        for (const int id : handRails)  // where one ends in a bay, it goes with that, whatever lines carry the girders
            if (const Reach_s& one = *reaches.at(id); goesOn(one))
                found.ofCorners.emplace(id, waysOfPoints(one, shift.Of(one.low, one.high).low, shift.Of(one.low, one.high).high));
        stretchBetween(found);
        meetInBays(found);
        SpreadUnderRails(reaches, found.whole);
        EndRailsAtStairs(reaches, stairs, found.whole);
        endBesidePosts(found);
        stayUnderWalls(found);
        followPosts(found);
        followStringers(found);
        meetOverPosts(found);
        SpreadBarsOfRailings(reaches, found.whole);
        return found;
    }

private:
    static constexpr double OnLine = 50, AtLine = 350, Narrow = 500, Before = 100;

    struct Thing_s {
        Ids_t parts;
        double low = geometry::Extrema_c::big, high = -geometry::Extrema_c::big;
        std::map<size_t, double> lines;     // at which it ends, and where
        std::optional<double> heldAt = {};  // the line where a wall ends that one of them touches
        bool IsNarrow() const { return high - low < Narrow; }
    };

    // A stair from line to line goes with that at which more of it ends, and the landing at the other one gets longer. Empty: a flight ends
    // there.
    Ids_t landingAtOtherLine(const Thing_s& stair) {
        std::map<size_t, Ids_t> ending;
        bool hasFlight = false;
        for (const int id : stair.parts) {
            const Reach_s& one = *reaches.at(id);
            if (!loose.contains(id) || isAcross(one) || stairs.IsStep(id)) continue;
            hasFlight |= stairs.IsAlongFlight(one);
            for (const auto& [line, at] : linesWhereEnds(one)) ending[line].push_back(id);
        }
        if (!hasFlight || ending.size() != 2) return {};
        const Ids_t &first = ending.begin()->second, &last = ending.rbegin()->second, &fewer = first.size() < last.size() ? first : last;
        return std::ranges::all_of(fewer, [this](int id) { return isLevel(*reaches.at(id)); }) ? fewer : Ids_t();
    }

    // What stands in a bay that keeps its width goes with that, whatever railing leads on from there: this gets longer or shorter.
    std::vector<Thing_s> partedAtRails(const Thing_s& thing) {
        const auto isHeld = [this](const Reach_s& rail, double end) { return postAt(rail, end) || !linesOf(end, end).empty(); };
        const auto leadsOn = [&](int id) {
            const Reach_s& one = *reaches.at(id);
            return !isAcross(one) && !shift.OfKeptBays(one.low, one.high) && isLevel(one) && isHeld(one, one.low) &&
                   isHeld(one, one.high) && BelongsToRailing(id);
        };
        const auto isOfKeptBay = [this](int id) { return shift.OfKeptBays(reaches.at(id)->low, reaches.at(id)->high).has_value(); };
        Ids_t rails;
        if (std::ranges::any_of(thing.parts, isOfKeptBay)) std::ranges::copy_if(thing.parts, std::back_inserter(rails), leadsOn);
        if (rails.empty()) return {thing};
        for (const int id : rails) loose.erase(id);
        std::unordered_map<int, std::optional<double>> kept;  // how far their bays go
        for (const Thing_s& piece : thingsAmong(thing.parts))
            for (const int id : piece.parts) kept.emplace(id, shift.OfKeptBays(piece.low, piece.high));
        for (const int id : rails) {
            std::set<std::optional<double>> joined;
            for (const Reach_s* const other : beside(*reaches.at(id)))
                if (const auto known = kept.find(other->id); known != kept.end()) joined.insert(known->second);
            if (joined.size() < 2) loose.insert(id);
        }
        return thingsAmong(thing.parts);
    }

    bool runsOn(const Reach_s& one) const {  // a stringer ends at its landing, whatever line is near
        return linesOf(one.low, one.high).size() > (stairs.IsAlongFlight(one) ? 1 : 0);
    }

    static bool isAcross(const Reach_s& one) { return one.high - one.low < PointTolerance; }
    static bool isBody(const Reach_s& one) {
        return !one.points.empty() && (typeOf(one.id) == DB_PART || isOpening(one.id) || IsComponentType(typeOf(one.id)));
    }

    bool isAtLineAlong(const Vector_c& p, double near) const {  // which runs in the direction of the change
        const size_t other = std::abs(geometry::TransformDirection(plan.axes.toLocal, direction).x) > 0.5 ? 1 : 0;
        const Vector_c own = geometry::TransformDirection(plan.axes.toLocal, p);
        return std::ranges::any_of(plan.at[other], [near, at = other ? own.y : own.x](double line) { return std::abs(line - at) < near; });
    }

    bool standsOnLines(const Reach_s& one) {  // columns and what leads from one to the other, or as far as wide footings meet there
        const Member_s* const member = memberOf(one);
        const double beside = std::max(500.0, member && !member->IsAlong(up) ? member->HalfDepth(direction) + Joint : 0);
        return shift.IsOnLine(one.low, OnLine) &&
               std::ranges::all_of(one.points, [&](const Vector_c& p) { return isAtLineAlong(p, beside); });
    }

    bool standsOnLoose(const Reach_s& one) {  // as a railing on a platform does, though it stands on a line
        const Member_s* const post = isAcross(one) ? memberOf(one) : nullptr;
        if (!post || !post->IsAlong(up)) return false;
        const std::vector<const Reach_s*> under = membersUnder(one);
        return !under.empty() && std::ranges::all_of(under, [this](const Reach_s* other) {
            return loose.contains(other->id) && isLevel(*other) && !isConcretePart(*read<db_part_s>(other->id));
        });
    }

    std::vector<const Reach_s*> membersUnder(const Reach_s& post) const {
        std::vector<const Reach_s*> under;
        for (const Member_s& member : MembersAt(std::ranges::min(post.points, {}, &Vector_c::z), reaches, post.id))
            under.push_back(member.reach);
        return under;
    }

    static bool isFloor(const Reach_s& one) {  // or an opening in one
        const db_part_s* const part = typeOf(one.id) == DB_PART || isOpening(one.id) ? read<db_part_s>(one.id) : nullptr;
        PlateFrame_s plate;
        return part && isPlate(*part) && PlacePlate(*part, plate) && std::abs(plate.normal.z) > 0.9999;
    }

    // Those that lie at a thing go with that.
    std::vector<double> waysOfCorners(const Reach_s& floor, const std::unordered_map<int, double>& known) {
        std::vector<BayShift_c::Way_s> ofEdges;
        const auto edgeAt = [&ofEdges](double at) {
            return std::ranges::find_if(ofEdges, [at](const BayShift_c::Way_s& edge) { return std::abs(edge.at - at) < PointTolerance; });
        };
        const auto note = [&](const Vector_c& from, const Vector_c& to, const auto& isHolding) {
            Extrema_c edge = BoxOf(floor.id);
            std::tie(edge.min.x, edge.max.x) = std::minmax(from.x, to.x);
            std::tie(edge.min.y, edge.max.y) = std::minmax(from.y, to.y);
            edge.Grow(Joint);
            const double at = Dot(from, direction);
            if (!shift.IsBetween(at) || edgeAt(at) != ofEdges.end()) return;
            const Ids_t there = Model_i::Get()->ObjectsInBox(edge);
            const auto holding = std::ranges::find_if(there, [&](int id) { return known.contains(id) && isHolding(id); });
            if (holding != there.end()) ofEdges.push_back({at, known.at(*holding)});
        };
        const auto noteEdges = [&](const auto& isHolding) {
            for (size_t i = 0; i < floor.points.size(); ++i) {
                const Vector_c &a = floor.points[i], &b = floor.points[(i + 1) % floor.points.size()];
                if (std::abs(Dot(b - a, direction)) < PointTolerance) note(a, b, isHolding);
            }
        };
        noteEdges([this](int id) { return rows.contains(id); });
        for (const Vector_c& p : floor.points) note(p, p, [](int id) { return read<db_part_s>(id) != nullptr; });
        noteEdges([this](int id) { return isWall(*reaches.at(id)); });
        std::vector<double> own;
        const BayShift_c::Ends_s ends = shift.Of(floor.low, floor.high);
        for (const Vector_c& p : floor.points) {
            const double at = Dot(p, direction);
            const bool isLow = at<floor.low + PointTolerance, isHigh = at> floor.high - PointTolerance;
            if (const auto edge = edgeAt(at); edge != ofEdges.end())
                own.push_back(edge->by);
            else
                own.push_back(shift.IsBetween(at) ? shift.Nearest(at) : isLow ? ends.low : isHigh ? ends.high : shift.At(at));
        }
        return own;
    }

    // Gratings and plates that meet between two lines go on doing so, also with no beam below.
    void meetInBays(ThingWays_s& found) {
        const auto isPlateOfSteel = [](const Reach_s& one) {
            return typeOf(one.id) == DB_PART && isFloor(one) && !isConcretePart(*read<db_part_s>(one.id));
        };
        const auto waysOf = [&found](const Reach_s& plate) {  // of its corners
            const auto whole = found.whole.find(plate.id);
            const auto own = found.ofCorners.find(plate.id);
            return whole != found.whole.end()     ? std::vector(plate.points.size(), whole->second)
                   : own != found.ofCorners.end() ? own->second
                                                  : std::vector<double>();
        };
        for (const Reach_s& one : all) {
            if (!shift.IsBetween(one.high) || !isPlateOfSteel(one)) continue;
            for (const Reach_s* const next : beside(one)) {
                if (std::abs(next->low - one.high) > Joint || !isPlateOfSteel(*next)) continue;
                const double way = shift.Evenly((one.high + next->low) / 2);
                std::vector<double> ofSeam;
                std::array<std::vector<double>, 2> ways{waysOf(one), waysOf(*next)};
                if (ways[0].empty() || ways[1].empty()) continue;
                const auto visit = [&](const auto& take) {
                    for (const auto& [plate, edge, own] : {std::tuple(&one, one.high, &ways[0]), {next, next->low, &ways[1]}})
                        for (size_t i = 0; i < own->size(); ++i)
                            if (std::abs(Dot(plate->points[i], direction) - edge) < PointTolerance) take((*own)[i]);
                };
                visit([&ofSeam](double by) { ofSeam.push_back(by); });
                if (ofSeam.empty() || std::ranges::max(ofSeam) - std::ranges::min(ofSeam) < 1) continue;
                visit([way](double& by) { by = way; });
                for (const auto& [id, own] : {std::pair(one.id, &ways[0]), {next->id, &ways[1]}}) {
                    found.whole.erase(id);
                    found.ofCorners[id] = *own;
                }
            }
        }
    }

    std::map<size_t, double> linesOf(double low, double high) const {
        std::map<size_t, double> lines;
        for (const double end : {low, high})
            if (const std::optional<size_t> line = shift.IsOnLine(end, AtLine) ? shift.LineNear(end) : std::nullopt)
                lines.emplace(*line, end);
        return lines;
    }

    bool isOpenBay(double from, double to) const { return linesOf(from, to).size() > 1; }  // and no gate or door

    // But not where the next piece of a rail goes on, unless the frame holds it there.
    std::map<size_t, double> linesWhereEnds(const Reach_s& one) {
        if (onPosts.contains(one.id)) return {};
        const Member_s* const own = memberOf(one);
        if (!own) return linesOf(one.low, one.high);
        std::map<size_t, double> lines;
        for (const Vector_c& p : one.points) {
            const double at = Dot(p, direction);
            std::map<size_t, double> here = linesOf(at, at);
            const std::vector<Member_s> there = here.empty() ? std::vector<Member_s>() : MembersAt(p, reaches, one.id);
            const auto goesOn = [&](const Member_s& other) { return other.IsAlong(own->axes.frame.x) && loose.contains(other.reach->id); };
            const auto isOfFrame = [&](const Member_s& other) { return !loose.contains(other.reach->id); };
            if (std::ranges::none_of(there, goesOn) || std::ranges::any_of(there, isOfFrame)) lines.merge(here);
        }
        return lines;
    }

    // From one to another, or over some that carry it.
    bool reachesLines(const Reach_s& one) { return linesReached(one) > 1; }

    size_t linesReached(const Reach_s& one) {
        const std::vector<BayShift_c::Way_s> passed = shift.LinesBetween(one.low, one.high);
        const std::map<size_t, double> ends = linesOf(one.low, one.high);
        const db_part_s* const part = memberOf(one) ? read<db_part_s>(one.id) : nullptr;
        if (ends.size() > 1) return ends.size();
        if (passed.size() > 1 && !(part && !isConcretePart(*part))) return passed.size();
        const auto isOutside = [this](double end) { return !shift.IsInBay(end) && !shift.IsOnLine(end, PointTolerance); };
        if (isOutside(one.low) || isOutside(one.high)) {  // it goes with the last line, as a flue over its bridge
            std::set<size_t> lines;
            for (const auto& [line, at] : ends) lines.insert(line);
            for (const BayShift_c::Way_s& line : passed) lines.insert(shift.LineNear(line.at).value_or(0));
            if (lines.size() > 1) return lines.size();
        }
        const auto footOf = [](const Reach_s& part) { return std::ranges::min(part.points, {}, &Vector_c::z).z; };
        const auto carries = [&](const Reach_s& other) {  // a post that stands on it doesn't
            const Member_s* const member = memberOf(other);
            return isAcross(other) && !(member && member->IsAlong(up) && footOf(other) > footOf(one) - Joint);
        };
        const auto isCarried = [&](const BayShift_c::Way_s& line) {
            if (ends.contains(shift.LineNear(line.at).value_or(0))) return false;
            const auto isThere = [&](const Reach_s* other) {
                return carries(*other) &&
                       std::abs(other->low - line.at) < (isWall(*other) ? Narrow : OnLine);  // outer walls stand beside it
            };
            return std::ranges::any_of(beside(one), isThere) || std::ranges::any_of(bearersUnder(one, line.at), isThere);
        };
        return ends.size() + size_t(std::ranges::count_if(passed, isCarried));
    }

    // From a splice in the bay, where one of the frame ends: they are as one piece.
    bool goesOnToLine(const Reach_s& one) {
        const Member_s* const own = !loose.contains(one.id) || isAcross(one) || isWall(one) ? nullptr : memberOf(one);
        if (!own || stairs.IsAlongFlight(one)) return false;
        const auto goesOnAt = [&](const Vector_c& end) {
            const double at = Dot(end, direction);
            if (!shift.IsBetween(at) || !linesOf(at, at).empty()) return false;
            return std::ranges::any_of(MembersAt(end, reaches, one.id), [&](const Member_s& other) {
                const auto endsThere = [&end](const Vector_c& p) { return geometry::Distance(p, end) < Joint; };
                return !loose.contains(other.reach->id) && other.IsAlong(own->axes.frame.x) &&
                       std::ranges::any_of(other.reach->points, endsThere);
            });
        };
        return std::ranges::any_of(one.points, goesOnAt) && linesReached(one) > 0;
    }

    // Concrete near this place on which a beam lies with a bearing plate and grout between them
    std::vector<const Reach_s*> bearersUnder(const Reach_s& beam, double at) {
        constexpr double thickest = 120;
        const Member_s* const member = memberOf(beam);
        std::vector<const Reach_s*> bearers;
        if (!member || isAcross(beam) || isConcretePart(*read<db_part_s>(beam.id))) return bearers;
        const Vector_c &from = member->axes.frame.start, way = member->axes.frame.end - from;
        const double share = std::clamp((at - Dot(from, direction)) / Dot(way, direction), 0.0, 1.0);
        const Vector_c underside = from + way * share - up * member->HalfDepth(up);
        Extrema_c under;
        for (const double aside : {-Narrow, Narrow}) under.Add(underside + direction * aside);
        under.min.z -= thickest;
        for (const int id : Model_i::Get()->ObjectsInBox(under)) {
            const auto found = id == beam.id ? reaches.end() : reaches.find(id);
            const db_part_s* const part = found == reaches.end() || typeOf(id) != DB_PART ? nullptr : read<db_part_s>(id);
            if (part && isConcretePart(*part) && BoxOf(id).max.z < under.max.z + Joint) bearers.push_back(found->second);
        }
        return bearers;
    }

    struct Run_s {
        const Reach_s *first, *last;
    };
    // With the pieces that go on in line with it, end to end
    const Run_s& runOf(const Reach_s& one) {
        if (const auto known = runs.find(one.id); known != runs.end()) return known->second;
        Run_s run{&one, &one};
        std::vector<const Reach_s*> pieces{&one};
        for (size_t i = 0; i < pieces.size(); ++i)
            for (const Vector_c& end : pieces[i]->points)
                for (const Member_s& next : MembersAt(end, reaches, pieces[i]->id)) {
                    const auto endsThere = [&end](const Vector_c& p) { return geometry::Distance(p, end) < Joint; };
                    if (!next.IsAlong(memberOf(one)->axes.frame.x) || std::ranges::none_of(next.reach->points, endsThere)) continue;
                    if (std::ranges::find(pieces, next.reach) != pieces.end()) continue;
                    if (next.reach->low < run.first->low) run.first = next.reach;
                    if (next.reach->high > run.last->high) run.last = next.reach;
                    pieces.push_back(next.reach);
                }
        for (const Reach_s* const piece : pieces) runs.emplace(piece->id, run);
        return runs.at(one.id);
    }

    bool goesOn(const Reach_s& one) {
        const Run_s& run = runOf(one);
        return run.last->high - run.first->low > one.high - one.low + Joint;
    }

    // A knee rail or a toe board passes posts of its railing that go on above it.
    std::vector<const Reach_s*> postsUnder(const Reach_s& rail) {
        std::vector<const Reach_s*> posts = beside(rail);
        std::erase_if(posts, [this](const Reach_s* other) {
            const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
            return !post || !post->IsAlong(up);
        });
        const auto isHigher = [&rail](const Reach_s* post) {
            return std::ranges::max(post->points, {}, &Vector_c::z).z > rail.points[0].z + Joint;
        };
        const bool passesAny = std::ranges::any_of(posts, [&](const Reach_s* post) {
            return isHigher(post) && post->low > rail.low + Joint && post->low < rail.high - Joint && BelongsToRailing(post->id);
        });
        std::erase_if(posts, [&](const Reach_s* post) { return isHigher(post) && !(passesAny && BelongsToRailing(post->id)); });
        return posts;
    }

    // A hand rail all along a bay, or past a line, as one does that ends at a stair: its posts stand on the frame and keep to their lines.
    bool isRailOfFrame(const Reach_s& one) {
        constexpr double highest = 1500;
        const Member_s* const rail = isAcross(one) ? nullptr : memberOf(one);
        if (!rail || std::abs(rail->axes.frame.x.z) > 1e-6) return false;
        const std::vector<const Reach_s*> posts = postsUnder(one);
        const auto isLow = [&](const Reach_s* post) {
            const Vector_c& foot = std::ranges::min(post->points, {}, &Vector_c::z);
            return one.points[0].z - foot.z < highest && isAtFrame(foot, post->id);
        };
        if (posts.empty() || !std::ranges::all_of(posts, isLow) || (posts.size() < 2 && !goesOn(one))) return false;
        std::map<size_t, double> lines;  // however short the bay
        const Run_s& run = runOf(one);
        for (const BayShift_c::Way_s& line : shift.LinesBetween(run.first->low - AtLine, run.last->high + AtLine))
            lines.emplace(*shift.LineNear(line.at), line.at);
        return lines.size() > 1;
    }

    static constexpr double Steep = 0.02, Falling = 0.004;
    bool isSloping(const Reach_s& one, double least = Steep) const {  // as rafters, arches and diagonals
        const db_part_s* const part = read<db_part_s>(one.id);
        if (!part || isPlate(*part) || isAcross(one) || stairs.IsAlongFlight(one)) return false;
        Extrema_c line;
        for (const Vector_c& p : part->radius != 0 ? MiddleOfCurve(*part) : one.points) line.Add(p);
        return line.max.z - line.min.z > least * (one.high - one.low);
    }

    bool isAtFrame(const Vector_c& p, int self) {  // or ends before it, as rails on a flange do
        const Member_s* const own = memberOf(*reaches.at(self));
        const double half = own ? std::min(own->axes.height, own->axes.width) / 2 : 0;
        return std::ranges::any_of(MembersAt(p, reaches, self, Joint + half),
                                   [&](const Member_s& one) { return !loose.contains(one.reach->id); });
    }

    // And on nothing else there, as an aisle step does on a row of seats: that holds none of its ends.
    bool liesOnLonger(const Reach_s& one, const Vector_c& end) {
        const Vector_c& x = memberOf(one)->axes.frame.x;
        const double half = std::min(memberOf(one)->axes.height, memberOf(one)->axes.width) / 2;
        return std::ranges::all_of(MembersAt(end, reaches, one.id, Joint + half), [&](const Member_s& other) {
            return loose.contains(other.reach->id) ||
                   (other.IsAlong(x) && other.reach->low < one.low - Joint && other.reach->high > one.high + Joint);
        });
    }

    // The bottom chord of a lattice purlin ends somewhere in the bay. It is as long as the diagonals need that hold it on the other chord,
    // which reaches the lines. Empty: it is no such chord.
    Ids_t websAbove(const Reach_s& chord) {
        const Member_s* const own = isAcross(chord) || stairs.IsAlongFlight(chord) ? nullptr : memberOf(chord);
        if (!own || isSloping(chord)) return {};
        const Vector_c& x = own->axes.frame.x;
        const auto isOfFrame = [&](const Member_s& other) {
            return other.reach->id != chord.id && !loose.contains(other.reach->id) && other.IsAlong(x);
        };
        Ids_t webs;
        Extrema_c reach;
        for (const Reach_s* const other : beside(chord)) {
            const Member_s* const web = isAcross(*other) || !isSloping(*other, 0.2) ? nullptr : memberOf(*other);
            const double half = web ? std::min(web->axes.height, web->axes.width) / 2 : 0;
            const bool isHeld = web && std::ranges::any_of(other->points, [&](const Vector_c& end) {
                                    return std::ranges::any_of(MembersAt(end, reaches, other->id, Joint + half), isOfFrame);
                                });
            if (!isHeld) continue;
            webs.push_back(other->id);
            reach.Add(Vector_c{other->low, 0, 0});
            reach.Add(Vector_c{other->high, 0, 0});
        }
        constexpr size_t fewest = 2;
        const bool isAllAlong = webs.size() >= fewest && reach.max.x - reach.min.x > (chord.high - chord.low) / 2;
        return isAllAlong ? webs : Ids_t();
    }

    bool standsAlongFooting(const Reach_s& wall) {  // which holds none of its ends, as precast panels show
        return isWall(wall) && std::ranges::any_of(beside(wall), [&](const Reach_s* other) {
                   const Member_s* const under =
                       other->low < wall.low + Joint && other->high > wall.high - Joint ? memberOf(*other) : nullptr;
                   return under && under->IsAlong(memberOf(wall)->axes.frame.x);
               });
    }

    const Member_s* memberOf(const Reach_s& one) {
        const auto [found, isNew] = members.try_emplace(one.id);
        if (isNew && !isOpening(one.id)) found->second = MemberOf(one);
        return found->second ? &*found->second : nullptr;
    }

    const std::vector<const Reach_s*>& beside(const Reach_s& one) {  // what touches it
        const auto [known, isNew] = neighbours.try_emplace(one.id);
        if (isNew) known->second = findBeside(one);
        return known->second;
    }

    std::vector<const Reach_s*> findBeside(const Reach_s& one) {
        Extrema_c box = BoxOf(one.id);
        box.Grow(memberOf(one) && memberOf(one)->IsAlong(up) ? Before : gapOf(one.id));
        std::vector<const Reach_s*> found;
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
            const auto reach = reaches.find(id);
            if (id == one.id || reach == reaches.end() || !isBody(*reach->second) || id == castOf(one.id) || castOf(id) == one.id) continue;
            if (touch(one, *reach->second)) found.push_back(reach->second);
        }
        return found;
    }

    static double gapOf(int id) {
        constexpr double nib = 150;
        return isOpening(id) ? nib : Joint;
    }

    bool touch(const Reach_s& one, const Reach_s& other) {
        if (const Member_s* a = memberOf(one), *b = memberOf(other); a && b) return a->Touches(*b) || hangsBefore(*a, *b);
        return std::ranges::any_of(piecesOf(one), [&, gap = std::max(gapOf(one.id), gapOf(other.id))](Extrema_c piece) {
            piece.Grow(gap);
            return std::ranges::any_of(piecesOf(other), [&piece](const Extrema_c& its) { return piece.Overlaps(its); });
        });
    }

    bool hangsBefore(const Member_s& a, const Member_s& b) {  // as the leaf of a gate before its post
        if (!a.IsAlong(up) || !b.IsAlong(up)) return false;
        Extrema_c around = piecesOf(*a.reach).front();
        around.min.y -= Before;
        around.max.y += Before;
        return around.Overlaps(piecesOf(*b.reach).front());
    }

    std::vector<const Reach_s*> postsNear(const Reach_s& one) {  // in the same wall
        Extrema_c box = BoxOf(one.id);
        box.Grow(AtLine);
        std::vector<const Reach_s*> found;
        for (const int id : box.IsEmpty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
            const Member_s* const post = rows.contains(id) ? memberOf(*reaches.at(id)) : nullptr;
            if (!post || !post->IsAlong(up)) continue;
            Extrema_c around = piecesOf(*post->reach).front();
            around.min.x -= AtLine;
            around.max.x += AtLine;
            const auto standsThere = [&](const Extrema_c& piece) { return piece.max.z - piece.min.z > Narrow && piece.Overlaps(around); };
            if (std::ranges::any_of(piecesOf(one), standsThere)) found.push_back(post->reach);
        }
        return found;
    }

    Vector_c ofGrid(const Vector_c& p) const { return {Dot(p, direction), direction.x * p.y - direction.y * p.x, p.z}; }

    const std::vector<Extrema_c>& piecesOf(const Reach_s& one) {  // boxes along the grid, of each leg
        const auto [found, isNew] = pieces.try_emplace(one.id);
        if (!isNew) return found->second;
        Extrema_c whole;
        for (const Vector_c& p : HullWithMembers(one.id)) whole.Add(ofGrid(p));
        PartAxes_s axes;
        const db_part_s* const part = read<db_part_s>(one.id);
        if (!part || isOpening(one.id) || !isPolybeam(*part) || !PlacePart(*part, axes)) return found->second = {whole};
        const double side = std::min(axes.height, axes.width);  // of its line, on which it may lie
        const Vector_c wide = (axes.height > axes.width ? axes.frame.y * axes.height : axes.frame.z * axes.width) / 2;
        const bool isFolded = std::abs(wide.z) < side;  // a plate, as the steps of a stair
        for (size_t i = 1; i < one.points.size(); ++i) {
            Extrema_c leg;
            for (const size_t end : {i - 1, i})
                for (const Vector_c& edge : isFolded ? std::vector{wide, -wide} : std::vector{Vector_c()})
                    leg.Add(ofGrid(one.points[end] + edge));
            leg.Grow(side);
            leg.min.z = whole.min.z;
            leg.max.z = whole.max.z;
            found->second.push_back(leg);
        }
        return found->second;
    }

    // What lies on posts of its own ends at these, though the next lines may be near, as long as nothing there holds it.
    void findPlatforms() {
        const auto isNear = [this](const Reach_s& one) {
            return isBody(one) && !loose.contains(one.id) && linesOf(one.low, one.high).size() > 1 && !shift.IsOnLine(one.low, OnLine) &&
                   !shift.IsOnLine(one.high, OnLine) && shift.LinesBetween(one.low, one.high).empty();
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
                   std::ranges::any_of(membersUnder(post),
                                       [&](const Reach_s* under) { return !loose.contains(under->id) && !isNear(*under); });
        };
        std::unordered_set<int> known;
        for (const Reach_s& first : all) {
            if (!isNear(first) || !known.insert(first.id).second) continue;
            Ids_t platform{first.id};
            bool isHeld = false, hasPosts = false;
            for (size_t i = 0; i < platform.size(); ++i)
                for (const Reach_s* const other : beside(*reaches.at(platform[i]))) {
                    const Member_s* const post = memberOf(*other);
                    hasPosts |= post && post->IsAlong(up) && loose.contains(other->id) && linesOf(other->low, other->low).empty();
                    isHeld |= post && post->IsAlong(up) && BelongsToRailing(other->id) && isOnFrame(*other);
                    if (!isNear(*other))
                        isHeld |= !loose.contains(other->id);
                    else if (known.insert(other->id).second)
                        platform.push_back(other->id);
                }
            if (hasPosts && !isHeld) onPosts.insert(platform.begin(), platform.end());
        }
        loose.insert(onPosts.begin(), onPosts.end());
    }

    // Two posts under a beam that goes on, or between two rails.
    void findGates() {
        constexpr double widest = 5500;
        std::map<int, std::vector<const Reach_s*>> posts;
        for (const int id : loose) {
            const Reach_s& one = *reaches.at(id);
            const Member_s* const post = memberOf(one);
            if (!post || !post->IsAlong(up)) continue;
            const auto [foot, head] = std::ranges::minmax(one.points, {}, &Vector_c::z);
            const auto isOfTruss = [this](const Member_s& other) { return isSloping(*other.reach); };
            if (isAtFrame(foot, id)) {
                if (std::ranges::any_of(MembersAt(foot, reaches, id), isOfTruss) ||
                    std::ranges::any_of(MembersAt(head, reaches, id), isOfTruss))
                    continue;
                ofWindows.insert(id);
            }
            for (const Member_s& beam : MembersAt(head, reaches, id))
                if (!loose.contains(beam.reach->id) && !beam.IsAcross() && !beam.IsAlong(up) && !handRails.contains(beam.reach->id))
                    posts[beam.reach->id].push_back(&one);
        }
        const auto isHeldByOthers = [this](int beam) {
            return std::ranges::any_of(beside(*reaches.at(beam)), [this](const Reach_s* other) { return !loose.contains(other->id); });
        };
        for (const auto& [beam, under] : posts) {
            if (under.size() != 2 || !(ofWindows.contains(under[0]->id) || isHeldByOthers(beam))) continue;
            if (std::abs(under[0]->low - under[1]->low) > widest || isOpenBay(under[0]->low, under[1]->low)) continue;
            goesWith[under[0]->id].push_back(under[1]->id);
            goesWith[under[1]->id].push_back(under[0]->id);
        }
    }

    // Two beams between the same two others, as round the hatch or the unit on a roof. Joists between two girders are none.
    void findOpenings() {
        constexpr double widest = 5500;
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
            const std::pair<int, int> bearers = std::minmax({bearerAt(one.points[0], one.id), bearerAt(one.points[1], one.id)});
            if (bearers.first && bearers.first != bearers.second) beams[bearers].push_back(&one);
        }
        for (auto& [bearers, row] : beams) {
            const Reach_s &first = *reaches.at(bearers.first), &second = *reaches.at(bearers.second);
            if (isAtLineAlong(first.points[0], AtLine) && isAtLineAlong(second.points[0], AtLine)) continue;
            const bool areHeaders = row.size() == 2 && loose.contains(first.id) && loose.contains(second.id);
            std::ranges::sort(row, {}, &Reach_s::low);
            for (size_t i = 1; i < row.size(); ++i) {
                const Reach_s &a = *row[i - 1], &b = *row[i];
                const double width = b.low - a.low, before = a.low - (i > 1 ? row[i - 2]->low : std::max(first.low, second.low)),
                             after = (i + 1 < row.size() ? row[i + 1]->low : std::min(first.high, second.high)) - b.low;
                if (width < Joint || width > widest || !loose.contains(a.id) || !loose.contains(b.id)) continue;
                if (!areHeaders && width > std::min(before, after) - 1) continue;
                goesWith[a.id].push_back(b.id);
                goesWith[b.id].push_back(a.id);
            }
        }
    }

    bool isOfWindow(int post) { return ofWindows.contains(post) && !goesWith[post].empty(); }

    // Between two pieces of one wall.
    void findDoors() {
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
                const bool isGate = width < widestGate && !linesOf(a.low, a.low).empty() && !linesOf(b.high, b.high).empty();
                const bool isBetweenPiers = !isGate && width > std::max({a.high - a.low, b.high - b.low, widestDoor});
                if (width < Joint || isBetweenPiers || isOpenBay(a.high, b.low)) continue;
                if (withDoors.empty() || withDoors.back().back() != &a) withDoors.push_back({&a});
                withDoors.back().push_back(&b);
                doors.emplace_back(a.id, b.id);
                goesWith[a.id].push_back(b.id);
                goesWith[b.id].push_back(a.id);
            }
        }
    }

    // Equal ones side by side, as for pipes, that lie closer to each other than to a line.
    void findRowsOfOpenings() {
        using Size_t = std::array<double, 5>;
        std::map<std::pair<int, Size_t>, std::vector<std::pair<double, int>>> rows;  // by what they are cut out of
        for (const Reach_s& one : all) {
            if (!isOpening(one.id)) continue;
            const Extrema_c& box = piecesOf(one).front();
            const Size_t size{alike(box.max.x - box.min.x), alike(box.min.y), alike(box.max.y), alike(box.min.z), alike(box.max.z)};
            rows[{castOf(one.id), size}].emplace_back(box.min.x, one.id);
        }
        for (auto& [size, row] : rows) {
            std::ranges::sort(row);
            const double width = size.second[0];
            for (size_t i = 1; i < row.size(); ++i) {
                const auto& [a, first] = row[i - 1];
                const auto& [b, second] = row[i];
                const double gap = std::max(b - a - width, AtLine);
                if (!shift.LinesBetween(a - gap, b + width + gap).empty()) continue;
                goesWith[first].push_back(second);
                goesWith[second].push_back(first);
            }
        }
    }

    bool isWall(const Reach_s& one) const {  // of concrete
        const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
        if (!part || !isConcretePart(*part) || stairs.IsAlongFlight(one)) return false;
        PlateFrame_s plate;
        return isPlate(*part) ? PlacePlate(*part, plate) && std::abs(plate.normal.z) < 1e-4 : IsUprightWall(one.id, up);
    }

    // At which a wall ends, or which it passes shortly before.
    std::optional<double> lineAtEnd(const Reach_s& wall, double end) const {
        if (!linesOf(end, end).empty()) return end;
        constexpr double projection = 1000;
        const bool isHigh = end > (wall.low + wall.high) / 2;
        const std::vector<BayShift_c::Way_s> passed = shift.LinesBetween(isHigh ? end - projection : end, isHigh ? end : end + projection);
        return passed.empty() ? std::nullopt : std::optional(isHigh ? passed.back().at : passed.front().at);
    }

    // The line where another wall ends, and this one begins.
    std::optional<double> lineBeside(const Reach_s& wall, const Reach_s& other) const {
        const bool isBelow = wall.low > other.high - AtLine;
        if (isAcross(other) || !isWall(other) || !(isBelow || wall.high < other.low + AtLine)) return std::nullopt;
        const double end = isBelow ? other.high : other.low;
        const bool isWhole = loose.contains(other.id) && !spanning.contains(other.id);
        return isWhole && linesOf(end, end).empty() ? std::nullopt : lineAtEnd(other, end);
    }

    struct Wall_s {
        const Reach_s* reach;
        Ids_t beside;
        std::set<size_t> lines;   // at which it stands
        bool canStretch = false;  // between what holds its ends
        bool isOfShaft = false;
    };
    std::map<int, Wall_s> looseWalls() {
        std::map<int, Wall_s> walls;
        for (const int id : loose) {
            const Reach_s& one = *reaches.at(id);
            if (!isWall(one)) continue;
            Wall_s& wall = walls.emplace(id, Wall_s{&one, goesWith[id], {}}).first->second;
            for (const Reach_s* const other : beside(one)) wall.beside.push_back(other->id);
            for (const auto& [line, at] : linesOf(one.low, one.high)) wall.lines.insert(line);
            for (const BayShift_c::Way_s& line : shift.LinesBetween(one.low, one.high)) wall.lines.insert(*shift.LineNear(line.at));
        }
        for (auto& [id, wall] : walls) {
            const Reach_s& one = *wall.reach;
            const auto isHeld = [&, &beside = wall.beside](double end, const auto& isThere) {
                return !linesOf(end, end).empty() || std::ranges::any_of(beside, [&](int other) { return isThere(*reaches.at(other)); });
            };
            wall.canStretch = isHeld(one.low, [&](const Reach_s& other) { return other.high < one.low + AtLine; }) &&
                              isHeld(one.high, [&](const Reach_s& other) { return other.low > one.high - AtLine; });
        }
        std::unordered_map<int, std::vector<const Reach_s*>> joined;  // by the walls across that they touch
        for (const auto& [id, wall] : walls)
            for (const int other : isAcross(*wall.reach) ? Ids_t() : wall.beside)
                if (isAcross(*reaches.at(other))) joined[other].push_back(wall.reach);
        for (const auto& [across, some] : joined)
            for (const Reach_s* const a : some)
                walls.at(a->id).isOfShaft |= std::ranges::any_of(some, [this, a](const Reach_s* b) {
                    const bool isAsLong = std::abs(a->low - b->low) < AtLine && std::abs(a->high - b->high) < AtLine;
                    return isAsLong && std::abs(ofGrid(a->points[0]).y - ofGrid(b->points[0]).y) > Narrow;
                });
        return walls;
    }

    // A wall that runs from line to line has its doors at a distance from the nearest line, with the pieces between and above them.
    void stretchBesideDoors(std::map<int, Wall_s>& walls) {
        for (const std::vector<const Reach_s*>& pieces : withDoors) {
            const Reach_s &first = *pieces.front(), &last = *pieces.back();
            const std::optional<double> from = lineAtEnd(first, first.low), to = lineAtEnd(last, last.high);
            const std::optional<double> way = shift.OfWhole(first.high, last.low);
            const auto isOfShaft = [&walls](const Reach_s* one) { return walls.contains(one->id) && walls.at(one->id).isOfShaft; };
            if (!from || !to || !way || shift.LineNear(*from) == shift.LineNear(*to) || std::ranges::any_of(pieces, isOfShaft)) continue;
            Ids_t whole;
            for (const Reach_s* const piece : pieces) {
                if (piece == &first || piece == &last)
                    spanning.insert(piece->id);
                else
                    whole.push_back(piece->id);
                for (const Reach_s* const other : beside(*piece)) {
                    const bool isBetween = other->low > first.high - Joint && other->high < last.low + Joint;
                    if (isBetween && !isAcross(*other) && memberOf(*other)) whole.push_back(other->id);
                }
            }
            for (const int id : whole) ways[id] = *way;
            for (const Reach_s* const piece : pieces) whole.push_back(piece->id);
            for (const int id : whole) {
                loose.erase(id);
                walls.erase(id);
            }
        }
    }

    // Walls that touch each other, or have a door between them, go in one piece, and neither floors nor beams hold one of them. Where they
    // would tie two lines together, the longest gets another length: rather one that runs on alone than one of two side by side, as a
    // shaft has them.
    void findCores() {
        std::map<int, Wall_s> walls = looseWalls();
        stretchBesideDoors(walls);
        std::vector<const Wall_s*> order;
        for (const auto& [id, wall] : walls) order.push_back(&wall);
        const auto isAlone = [](const Wall_s& one) { return !one.isOfShaft && !isAcross(*one.reach) && one.reach->points.size() == 2; };
        std::ranges::stable_sort(order, {}, [&](const Wall_s* one) {
            const bool isFree = one->lines.empty() && !isAlone(*one);
            return std::tuple(!isFree, one->canStretch, isAlone(*one), one->reach->high - one->reach->low);
        });
        struct Core_s {
            std::set<size_t> lines;
            bool isShaft;
            size_t of;  // itself, or a larger one
        };
        std::vector<Core_s> cores;
        std::unordered_map<int, size_t> coreOf;  // by the walls
        const auto whole = [&cores](size_t core) {
            while (cores[core].of != core) core = cores[core].of = cores[cores[core].of].of;
            return core;
        };
        constexpr size_t byItself = size_t(-1);  // a shaft between two lines needs none
        for (const Wall_s* const wall : order) {
            std::set<size_t> own = wall->lines, joined;
            for (const int id : wall->beside) {
                if (const auto core = coreOf.find(id); core != coreOf.end()) joined.insert(whole(core->second));
                if (const std::optional<double> line = lineBeside(*wall->reach, *reaches.at(id))) {
                    own.insert(*shift.LineNear(*line));
                    heldAt.emplace(wall->reach->id, *line);
                }
            }
            bool isShaft = wall->isOfShaft;
            for (const size_t core : joined) {
                own.insert(cores[core].lines.begin(), cores[core].lines.end());
                isShaft |= cores[core].isShaft;
                if (cores[core].isShaft && cores[core].lines.empty() && !wall->isOfShaft && !isAcross(*wall->reach)) own.insert(byItself);
            }
            if (own.size() > 1) {
                spanning.insert(wall->reach->id);
                continue;
            }
            for (const size_t core : joined) cores[core].of = cores.size();
            coreOf.emplace(wall->reach->id, cores.size());
            cores.push_back({std::move(own), isShaft, cores.size()});
        }
        for (const int id : loose) {
            const Reach_s& one = *reaches.at(id);
            if (coreOf.contains(id) || isAcross(one) || stairs.IsAlongFlight(one) || !(isFloor(one) || memberOf(one))) continue;
            if (linesOf(one.low, one.high).size() != 1) continue;
            const auto isCore = [&](const Reach_s* other) { return coreOf.contains(other->id) && endsAt(one, *other); };
            if (std::ranges::any_of(beside(one), isCore) || postAtEnd(one)) spanning.insert(id);
        }
        for (const int id : spanning) loose.erase(id);
    }

    // Beside another line, on which a beam ends that comes from a line. Null: on none, or the beam is part of a platform.
    const Reach_s* postAtEnd(const Reach_s& beam) {
        constexpr double besideLine = 500;
        if (!memberOf(beam)) return nullptr;
        std::vector<const Reach_s*> posts;
        for (const Reach_s* const other : beside(beam)) {
            const Member_s* const post = isAcross(*other) && linesOf(other->low, other->low).empty() ? memberOf(*other) : nullptr;
            const auto [foot, head] = std::ranges::minmax(other->points, {}, &Vector_c::z);
            if (post && post->IsAlong(up) && foot.z < beam.points[0].z - Narrow && head.z < beam.points[0].z + Joint)
                posts.push_back(other);
        }
        const bool isThere = posts.size() == 1 && shift.IsOnLine(posts[0]->low, besideLine) && endsAt(beam, *posts[0]);
        return isThere ? posts[0] : nullptr;
    }

    // Where this wall or post begins.
    bool endsAt(const Reach_s& one, const Reach_s& wall) const { return isLowAt(one, wall) || isHighAt(one, wall); }
    bool isLowAt(const Reach_s& one, const Reach_s& other) const {
        return linesOf(one.low, one.low).empty() && other.high < one.low + AtLine;
    }
    bool isHighAt(const Reach_s& one, const Reach_s& other) const {
        return linesOf(one.high, one.high).empty() && other.low > one.high - AtLine;
    }

    BayShift_c::Ends_s waysOfEnds(const Reach_s& one, const std::unordered_map<int, double>& known) {
        BayShift_c::Ends_s by = shift.Of(one.low, one.high);
        if (!spanning.contains(one.id)) return by;
        const Reach_s* const post = postAtEnd(one);
        for (const Reach_s* const other : beside(one)) {
            const bool isHolding = isWall(*other) || stairs.IsAlongFlight(*other);
            if (other != post && !(isHolding && endsAt(one, *other))) continue;
            const auto whole = known.find(other->id);
            const BayShift_c::Ends_s its =
                whole == known.end() ? shift.Of(other->low, other->high) : BayShift_c::Ends_s{whole->second, whole->second};
            if (isLowAt(one, *other)) by.low = its.high;
            if (isHighAt(one, *other)) by.high = its.low;
        }
        return by;
    }

    std::vector<double> waysOfPoints(const Reach_s& one, double low, double high) const {
        const bool isForward = Dot(one.points.front(), direction) < Dot(one.points.back(), direction);
        return isForward ? std::vector{low, high} : std::vector{high, low};
    }

    // What runs from a line to a core, and the pieces beside a door, which keeps its width.
    void stretchBetween(ThingWays_s& found) {
        std::unordered_map<int, BayShift_c::Ends_s> ends;
        const auto endsOf = [&](const Reach_s& one) -> BayShift_c::Ends_s& {
            return ends.try_emplace(one.id, waysOfEnds(one, found.whole)).first->second;
        };
        for (const int id : spanning) endsOf(*reaches.at(id));
        for (const auto& [low, high] : doors) {
            const Reach_s &a = *reaches.at(low), &b = *reaches.at(high);
            const auto wholeA = found.whole.find(low), wholeB = found.whole.find(high);
            const std::optional<double> lineOfA = lineAtEnd(a, a.high), line = lineOfA ? lineOfA : lineAtEnd(b, b.low);
            double way = line ? shift.Nearest(*line) : wayOfPlace(a.high, b.low);
            if (wholeA != found.whole.end() || wholeB != found.whole.end()) way = (wholeA != found.whole.end() ? wholeA : wholeB)->second;
            endsOf(a).high = endsOf(b).low = way;
        }
        for (const auto& [id, by] : ends) {
            const Reach_s& one = *reaches.at(id);
            if (found.whole.contains(id) || one.high + by.high - one.low - by.low < Joint || isFloor(one)) continue;
            found.ofCorners[id] = waysOfPoints(one, by.low, by.high);
        }
    }

    bool isLevel(const Reach_s& one) { return memberOf(one) && std::abs(memberOf(one)->axes.frame.x.z) < 1e-6; }

    const Reach_s* postAt(const Reach_s& rail, double end) {  // or with the end on its flange
        const Reach_s* nearest = nullptr;
        double least = Joint;
        for (const Reach_s* const other : beside(rail)) {
            const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
            const double away = post && post->IsAlong(up) ? std::abs(other->low - end) - post->HalfDepth(direction) : least;
            if (away >= least) continue;
            least = away;
            nearest = other;
        }
        return nearest;
    }

    const Reach_s* padAt(const Reach_s& beam, double end) {  // or a wide footing, pier or beam, on a line farther away than others reach
        for (const Reach_s* const other : beside(beam)) {
            const Member_s* const pad = isAcross(*other) && !loose.contains(other->id) ? memberOf(*other) : nullptr;
            if (pad && shift.IsOnLine(other->low, OnLine) && std::abs(std::abs(other->low - end) - pad->HalfDepth(direction)) < Joint)
                return other;
        }
        return nullptr;
    }

    // Rails from post to post, or from a line to a post, end there whatever ways these go. So do footings from pad to pad, and walls from
    // pier to pier.
    void followPosts(ThingWays_s& found) {
        for (const Reach_s& one : all) {
            const bool isOnLines = shift.IsOnLine(one.low, OnLine) && shift.IsOnLine(one.high, OnLine);
            if (isOnLines || !isBody(one) || isAcross(one) || !isLevel(one) || IsLocked(one.id)) continue;
            if (isWall(one) && !(padAt(one, one.low) && padAt(one, one.high))) continue;
            const BayShift_c::Ends_s ofLines = shift.Of(one.low, one.high);
            bool hasPost = false;
            const auto wayOfEnd = [&](double end, double ofLine) {
                const Reach_s* const post = postAt(one, end);
                const auto way = post ? found.whole.find(post->id) : found.whole.end();
                hasPost |= way != found.whole.end();
                if (way != found.whole.end()) return std::optional(way->second);
                if (!linesOf(end, end).empty()) return std::optional(ofLine);
                const Reach_s* const pad = padAt(one, end);
                hasPost |= pad != nullptr;
                return pad ? std::optional(shift.At(pad->low)) : std::nullopt;
            };
            const std::optional<double> low = wayOfEnd(one.low, ofLines.low), high = wayOfEnd(one.high, ofLines.high);
            if (!hasPost || !low || !high || one.high + *high - one.low - *low < Joint) continue;
            found.whole.erase(one.id);
            found.ofCorners[one.id] = waysOfPoints(one, *low, *high);
        }
    }

    // A strip footing stays under its wall, also with a floor between them.
    void stayUnderWalls(ThingWays_s& found) {
        constexpr double thickestFloor = 500;
        const auto wayOf = [&](const Reach_s& wall) {
            const auto own = found.whole.find(wall.id);
            return own == found.whole.end() ? shift.At(wall.low) : own->second;
        };
        for (const Reach_s& one : all) {
            const Member_s* const strip = isAcross(one) ? memberOf(one) : nullptr;
            if (!strip || !isStripFooting(one) || IsLocked(one.id)) continue;
            Extrema_c over = BoxOf(one.id);
            over.min.z = over.max.z;
            over.max.z += thickestFloor;
            const auto isOnIt = [&](const Reach_s& wall) {
                return isAcross(wall) && isWall(wall) && std::abs(wall.low - one.low) < strip->HalfDepth(direction) + Joint;
            };
            std::set<double> ofWalls;
            for (const int id : Model_i::Get()->ObjectsInBox(over))
                if (const auto wall = reaches.find(id); wall != reaches.end() && isOnIt(*wall->second))
                    ofWalls.insert(alike(wayOf(*wall->second)));
            if (ofWalls.size() == 1) found.whole[one.id] = *ofWalls.begin();
        }
    }
    static bool isStripFooting(const Reach_s& one) {
        constexpr int stripFooting = 4;  // the tens of its kind
        const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
        return part && part->kind / 10 == stripFooting;
    }

    // A hand rail that ends between two lines reaches as far past its last post as before.
    void endBesidePosts(ThingWays_s& found) {
        for (const int id : handRails) {
            const Reach_s& one = *reaches.at(id);
            const std::vector<const Reach_s*> posts = postsUnder(one);
            const auto [first, last] = std::ranges::minmax(posts, {}, &Reach_s::low);
            const Run_s& run = runOf(one);
            BayShift_c::Ends_s by = shift.Of(one.low, one.high);
            const auto wayOf = [&found](const Reach_s& post) {
                const auto own = found.whole.find(post.id);
                return own == found.whole.end() ? post.shift->At(post.low) : own->second;
            };
            const auto isFree = [this](double end, double ofRun) { return std::abs(end - ofRun) < Joint && linesOf(end, end).empty(); };
            const bool isLowFree = isFree(one.low, run.first->low), isHighFree = isFree(one.high, run.last->high);
            if (isLowFree) by.low = wayOf(*first);
            if (isHighFree) by.high = wayOf(*last);
            if (isLowFree || isHighFree) found.ofCorners[id] = waysOfPoints(one, by.low, by.high);
        }
    }

    // Two lengths of a railing still meet: over their post, else where the one ends that keeps its length.
    void meetOverPosts(ThingWays_s& found) {
        const auto waysOf = [&](const Reach_s& rail) {
            if (const auto whole = found.whole.find(rail.id); whole != found.whole.end())
                return BayShift_c::Ends_s{whole->second, whole->second};
            const auto own = found.ofCorners.find(rail.id);
            if (own == found.ofCorners.end()) return rail.shift->Of(rail.low, rail.high);
            const bool isForward = Dot(rail.points.front(), direction) < Dot(rail.points.back(), direction);
            return isForward ? BayShift_c::Ends_s{own->second.front(), own->second.back()}
                             : BayShift_c::Ends_s{own->second.back(), own->second.front()};
        };
        constexpr double widest = 150;
        const auto isRail = [this](const Reach_s& one) {
            return isBody(one) && !isAcross(one) && isLevel(one) && memberOf(one)->axes.height < widest && !IsLocked(one.id);
        };
        for (const Reach_s& one : all) {
            if (!isRail(one) || !shift.IsBetween(one.high)) continue;
            for (const Reach_s* const next : beside(one)) {
                if (std::abs(next->low - one.high) > 1 || !isRail(*next)) continue;
                BayShift_c::Ends_s own = waysOf(one), its = waysOf(*next);
                const Reach_s* const post = postAt(one, one.high);
                const auto ofPost = post ? found.whole.find(post->id) : found.whole.end();
                const double way = ofPost != found.whole.end()      ? ofPost->second
                                   : post                           ? post->shift->At(post->low)
                                   : found.whole.contains(next->id) ? its.low
                                                                    : own.high;
                const bool isThere = std::max(std::abs(own.high - way), std::abs(its.low - way)) < 1;
                if (isThere || !BelongsToRailing(one.id) || !BelongsToRailing(next->id)) continue;
                own.high = its.low = way;
                for (const auto& [rail, by] : {std::pair(&one, own), {next, its}}) {
                    found.whole.erase(rail->id);
                    found.ofCorners[rail->id] = waysOfPoints(*rail, by.low, by.high);
                }
            }
        }
    }

    // Along a flight that gets longer its steps stay even, and so do the posts and rails on it.
    void followStringers(ThingWays_s& found) {
        const auto stretchedAmong = [&](const std::vector<const Reach_s*>& there) -> const Reach_s* {
            const auto isStretched = [&](const Reach_s* one) {
                const bool isFree = !isAcross(*one) && !isLevel(*one) && !found.whole.contains(one->id);  // beams of landings are level
                return isFree && memberOf(*one) && stairs.IsAlongFlight(*one);
            };
            const auto stringer = std::ranges::find_if(there, isStretched);
            return stringer == there.end() ? nullptr : *stringer;
        };
        std::unordered_map<int, const Reach_s*> posts;
        for (const Reach_s& one : all)
            if (isAcross(one) && memberOf(one) && memberOf(one)->IsAlong(up))
                if (const Reach_s* const stringer = stretchedAmong(membersUnder(one))) posts.emplace(one.id, stringer);
        const auto stringerOf = [&](const Reach_s& one) -> const Reach_s* {
            if (stairs.IsStep(one.id)) return stretchedAmong(beside(one));
            if (const auto post = posts.find(one.id); post != posts.end()) return post->second;
            if (posts.empty() || isAcross(one) || !memberOf(one) || !stairs.IsAlongFlight(one)) return nullptr;
            for (const Reach_s* const other : beside(one))
                if (const auto post = posts.find(other->id); post != posts.end()) return post->second;
            return nullptr;
        };
        for (const Reach_s& one : all) {
            const Reach_s* const stringer = isBody(one) && !IsLocked(one.id) ? stringerOf(one) : nullptr;
            if (!stringer) continue;
            const BayShift_c::Ends_s by = shift.Of(stringer->low, stringer->high);
            const auto wayAt = [&](double at) {
                return std::lerp(by.low, by.high, (at - stringer->low) / (stringer->high - stringer->low));
            };
            if (isAcross(one) || stairs.IsStep(one.id)) {
                found.whole[one.id] = wayAt((one.low + one.high) / 2);
            } else {
                found.whole.erase(one.id);
                found.ofCorners[one.id] = waysOfPoints(one, wayAt(one.low), wayAt(one.high));
            }
        }
    }

    void findPads() {
        std::unordered_map<int, Ids_t> on;
        for (const int id : Ids_t(loose.begin(), loose.end())) {
            const Member_s* const post = memberOf(*reaches.at(id));
            const bool isStringer = post && stairs.IsAlongFlight(*post->reach);
            if (!post || !(post->IsAlong(up) || isStringer)) continue;
            Vector_c foot = std::ranges::min(post->reach->points, {}, &Vector_c::z);
            if (isStringer) foot.z = BoxOf(id).min.z;
            for (const int pad : under(foot, id)) {
                goesWith[id].push_back(pad);
                goesWith[pad].push_back(id);
                on[pad].push_back(id);
            }
        }
        for (const auto& [pad, posts] : on)
            if (posts.size() == 1 && isConcretePart(*read<db_part_s>(castOf(pad)))) footingOf.emplace(pad, posts[0]);
    }

    // Pads and posts some grout below the foot of a post, or below the floor on which that stands.
    Ids_t under(Vector_c foot, int self) {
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

    std::vector<Thing_s> thingsAmong(const auto& ids) {
        std::vector<Thing_s> things;
        std::unordered_set<int> known;
        for (const int first : ids) {
            if (!loose.contains(first) || !known.insert(first).second) continue;
            Thing_s& thing = things.emplace_back(Thing_s{.parts = {first}, .lines = {}});
            for (size_t i = 0; i < thing.parts.size(); ++i) {
                const Reach_s& one = *reaches.at(thing.parts[i]);
                thing.low = std::min(thing.low, one.low);
                thing.high = std::max(thing.high, one.high);
                if (!isAcross(one) && !stairs.IsAlongFlight(one)) thing.lines.merge(linesWhereEnds(one));
                if (const auto line = heldAt.find(one.id); line != heldAt.end()) thing.heldAt = line->second;
                Ids_t others = goesWith[one.id];
                for (const Reach_s* const other : beside(one))
                    if (!(stairs.IsStep(one.id) && isOnStringer(*other)) && !(stairs.IsStep(other->id) && isOnStringer(one)))
                        others.push_back(other->id);
                for (const int other : others)
                    if (loose.contains(other) && known.insert(other).second) thing.parts.push_back(other);
            }
            const bool isOnPosts = std::ranges::any_of(thing.parts, [this](int id) { return onPosts.contains(id); });
            if (thing.lines.empty() && !isOnPosts) thing.lines = linesOf(thing.low, thing.high);
        }
        return things;
    }

    bool isPlank(const Reach_s& one) const {  // that lies across
        Extrema_c reach;
        for (const Vector_c& p : one.points) reach.Add(ofGrid(p));
        return isFloor(one) && one.high - one.low < reach.max.y - reach.min.y + Joint && linesOf(one.low, one.high).size() < 2;
    }

    // Neither steel nor concrete, such as solar modules: they come in one size.
    bool isBoughtPlate(const Reach_s& one, const db_part_s& part) const {
        constexpr int miscellaneous = 6;
        int type = 0;
        return isPlate(part) && ::catalogs::MaterialCatalog_i::Get()->GetMaterialType(part.material, type) && type == miscellaneous &&
               linesOf(one.low, one.high).size() < 2;
    }

    // Of precast floors, and plates that are bought: they stay as wide as they are made, each with the nearest line, as far as the next one
    // and its openings.
    void findPlanks() {
        constexpr double widest = 3000;
        std::map<int, double> widths;
        for (const Reach_s& one : all) {
            const db_part_s* const part = typeOf(one.id) == DB_PART ? read<db_part_s>(one.id) : nullptr;
            const bool isBought = part && isBoughtPlate(one, *part),
                       isPrecast = part && isConcretePart(*part) && Model_i::Get()->GetAssemblyKind(part->assembly) == ASSEMBLY_PRECAST;
            if (!isBought && !isPrecast) continue;
            const Member_s* const member = isAcross(one) ? memberOf(one) : nullptr;
            const bool isFlat = member && member->HalfDepth(direction) > member->HalfDepth(up);
            const double width = isFlat ? 2 * member->HalfDepth(direction) : isBought || isPlank(one) ? one.high - one.low : 0;
            if (width > Joint && width < widest) widths.emplace(one.id, width);
        }
        std::unordered_set<int> planks;
        for (const auto& [id, width] : widths) {
            const Reach_s& one = *reaches.at(id);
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
            ways[one.id] = shift.Nearest((its.low + its.high) / 2 - notHalfway);
            loose.erase(one.id);
        }
    }

    using Place_t = std::tuple<std::string, double, double>;  // of what is alike, in height and along the axis
    Place_t placeOf(const Reach_s& one) {
        const db_part_s* const part = read<db_part_s>(one.id);
        const auto [foot, head] = std::ranges::minmax(one.points, {}, &Vector_c::z);
        const bool isByHead = part && isPlate(*part);  // counterforts may stand on a floor that falls
        return {part ? part->profile : "", alike(isByHead ? head.z : foot.z), alike(one.low)};
    }

    bool isPostOfStair(const Reach_s& one) {  // also where its railing goes on round a gallery
        const auto isFlight = [this](const Reach_s* other) { return memberOf(*other) && stairs.IsAlongFlight(*other); };
        return memberOf(one) && memberOf(one)->IsAlong(up) && std::ranges::any_of(beside(one), isFlight);
    }

    // A railing on a stringer that keeps to its line: it doesn't go with the steps that end close beside it.
    bool isOnStringer(const Reach_s& one) {
        const auto isStringer = [this](const Reach_s* other) {
            return !loose.contains(other->id) && isAcross(*other) && stairs.IsAlongFlight(*other);
        };
        const auto isPostThere = [&](const Reach_s* other) {
            const Member_s* const post = isAcross(*other) ? memberOf(*other) : nullptr;
            return post && post->IsAlong(up) && std::ranges::any_of(membersUnder(*other), isStringer);
        };
        return isPostThere(&one) || (isAcross(one) && stairs.IsAlongFlight(one) && std::ranges::any_of(beside(one), isPostThere));
    }

    bool isWallOfCore(const Reach_s& one) {  // with others to one side of it
        if (!isWall(one)) return false;
        const auto goesOn = [&](double side) {
            return std::ranges::any_of(beside(one), [&](const Reach_s* other) {
                return isWall(*other) && !isAcross(*other) && (side < 0 ? one.low - other->low : other->high - one.high) > Narrow;
            });
        };
        return goesOn(-1) != goesOn(1);
    }

    // Beams, posts and cross walls in a row at equal distances go on dividing their bay.
    void findRows() {
        struct Row_s {
            const BayShift_c* lines = nullptr;
            std::vector<double> places = {};
            std::vector<const Reach_s*> parts = {};
        };
        std::map<std::tuple<std::string, double, double, double>, Row_s> rows;
        for (const int id : loose) {
            const Reach_s& one = *reaches.at(id);
            const bool isBent = typeOf(id) == DB_PART && isPolybeam(*read<db_part_s>(id));  // as bicycle stands are
            if (!isAcross(one) || !(memberOf(one) || isBent || isWall(one)) || stairs.IsStep(id) || isPostOfStair(one) || isWallOfCore(one))
                continue;
            Extrema_c part;
            for (const Vector_c& p : one.points) part.Add(ofGrid(p));
            const auto& [profile, height, at] = placeOf(one);
            Row_s& row = rows[{profile, height, alike(part.min.y), alike(part.max.y)}];
            row.places.push_back(one.low);
            row.parts.push_back(&one);
            if (!row.lines) row.lines = linesOfRoof(one, false);
        }
        for (const auto& [row, beams] : rows)
            for (const auto& [at, share] : (beams.lines ? *beams.lines : shift).EvenAmong(beams.places)) {
                even.insert({std::get<0>(row), std::get<1>(row), alike(at)});
                if (share != at) asideOf.emplace(alike(at), share);
            }
        findPurlins();
        for (auto& [row, beams] : rows) keepTogether(beams.parts);
    }

    // Of those that don't divide their bay, two keep their distance if they take up to half of it, and more if it is always the same.
    void keepTogether(std::vector<const Reach_s*>& row) {
        std::erase_if(row, [this](const Reach_s* one) { return !shift.IsBetween(one->low) || even.contains(placeOf(*one)); });
        std::ranges::sort(row, {}, &Reach_s::low);
        for (size_t first = 0, next = 1; first < row.size(); first = next++) {
            const size_t bay = shift.BayOf(row[first]->low);
            while (next < row.size() && shift.BayOf(row[next]->low) == bay) ++next;
            const std::span group(row.data() + first, next - first);
            const double gap = group.size() > 1 ? group[1]->low - group[0]->low : 0;
            bool areTogether = gap > Joint && (group.size() > 2 || gap < shift.WidthOf(bay) / 2 + 1);
            for (size_t i = 1; i < group.size(); ++i) areTogether &= std::abs(group[i]->low - group[i - 1]->low - gap) < 1;
            if (!areTogether || std::ranges::any_of(group, [this](const Reach_s* one) { return isSetOut(one->id); })) continue;
            for (size_t i = 1; i < group.size(); ++i) {
                goesWith[group[i]->id].push_back(group[i - 1]->id);
                goesWith[group[i - 1]->id].push_back(group[i]->id);
            }
        }
    }

    // With others that go their own ways: those that divide a bay, and flights
    bool isSetOut(int id) {
        if (!setOut.contains(id)) {
            const Ids_t parts = thingsAmong(Ids_t{id}).front().parts;
            const bool areSetOut = std::ranges::any_of(parts, [this](int part) {
                const Reach_s& one = *reaches.at(part);
                return even.contains(placeOf(one)) || stairs.IsAlongFlight(one);
            });
            for (const int part : parts) setOut.emplace(part, areSetOut);
        }
        return setOut.at(id);
    }

    // Beams that all do keep to their lines, even where nothing there carries the girders between them.
    bool lieOnLines(const auto& places) const {
        return std::ranges::all_of(places, [this](double at) { return !shift.LinesBetween(at - OnLine, at + OnLine).empty(); });
    }

    using Row_t = std::map<double, std::vector<const Reach_s*>>;  // by their place along the axis: those in line with each other

    // They share the bay at whatever distances they lie, also when something touches them. Two may be the headers of a roof light.
    void findPurlins() {
        constexpr size_t fewest = 3;
        struct OnGirders_s {
            const Reach_s* first = nullptr;
            Row_t row = {};
        };
        std::map<std::tuple<std::string, double, double>, std::vector<const Reach_s*>> roofs;  // by the girders between which they lie
        std::map<std::tuple<std::string, double, double>, OnGirders_s> onGirders;              // that reach as far
        std::map<Place_t, size_t> inLine;
        for (const Reach_s& one : all) {
            const Member_s* const member = isAcross(one) ? memberOf(one) : nullptr;
            if (!member || member->IsAlong(up) || !(loose.contains(one.id) || shift.IsOnLine(one.low, OnLine))) continue;
            const Place_t place = placeOf(one);
            const std::string& profile = std::get<0>(place);
            const BayShift_c* const lines = linesOfRoof(one);
            const auto [from, to] = std::minmax({ofGrid(one.points[0]).y, ofGrid(one.points[1]).y});
            if (lines && lines->IsBetween(one.low)) roofs[{profile, alike(from), alike(to)}].push_back(&one);
            ++inLine[place];
            const Reach_s* const girder = girderUnder(one);
            if (!girder) continue;
            OnGirders_s& there = onGirders[{profile, alike(girder->low), alike(girder->high)}];
            there.first = girder;
            there.row[alike(one.low)].push_back(&one);
        }
        for (const auto& [place, row] : roofs)
            if (row.size() >= fewest && !lieOnLines(row | std::views::transform(&Reach_s::low)))
                std::ranges::for_each(row, [this](const Reach_s* one) { addPurlin(*one); });
        for (const auto& [reach, there] : onGirders) {  // in line with each other they go alike, whatever girder is under some
            const auto isWhole = [&](const Row_t::value_type& line) { return inLine.at(placeOf(*line.second[0])) == line.second.size(); };
            if (std::ranges::all_of(there.row, isWhole)) keepDistances(*there.first, there.row);
        }
    }

    void addPurlin(const Reach_s& one) {
        even.insert(placeOf(one));
        purlins.insert(one.id);
        loose.insert(one.id);
    }

    bool isSplicedInBay(const Reach_s& girder) {
        const Run_s& run = runOf(girder);
        return (run.first->low < girder.low - Joint && !shift.IsOnLine(girder.low, Narrow)) ||
               (run.last->high > girder.high + Joint && !shift.IsOnLine(girder.high, Narrow));
    }

    const Reach_s* girderUnder(const Reach_s& purlin) {  // null: none that slopes, or passes a line
        const std::vector<const Reach_s*>& there = beside(purlin);
        const auto isGirder = [&](const Reach_s* other) {
            if (isAcross(*other) || loose.contains(other->id) || isWall(*other)) return false;
            return isSloping(*other, Falling) ||
                   (memberOf(*other) && !isSplicedInBay(*other) && !shift.LinesBetween(other->low + OnLine, other->high - OnLine).empty());
        };
        const auto girder = std::ranges::find_if(there, isGirder);
        return girder == there.end() ? nullptr : *girder;
    }

    // Those at equal distances keep to that where none lies on a line between them, and the outermost stay as far from the ends of their
    // girder.
    void keepDistances(const Reach_s& girder, const Row_t& purlinsThere) {
        const std::vector<Row_t::value_type> row(purlinsThere.begin(), purlinsThere.end());
        const auto isTaken = [&row](const BayShift_c::Way_s& line) {
            return std::ranges::any_of(row, [&line](const auto& one) { return std::abs(one.first - line.at) < OnLine; });
        };
        const bool areSetOutByLines =
            !isSloping(girder, Falling) && std::ranges::all_of(shift.LinesBetween(girder.low + OnLine, girder.high - OnLine), isTaken);
        const BayShift_c& lines = areSetOutByLines ? shift : *girder.shift;  // whatever the girder lies on
        const BayShift_c::Ends_s by = girder.shift->Of(girder.low, girder.high);
        const std::vector<BayShift_c::Way_s> passed = lines.LinesBetween(girder.low + OnLine, girder.high - OnLine);
        const auto isOnLine = [&](double at) {
            return std::ranges::any_of(passed, [at](const BayShift_c::Way_s& line) { return std::abs(line.at - at) < OnLine; });
        };
        const auto wayOfEnd = [&](double at, double other) {
            if (isOnLine(at) || (areSetOutByLines && lines.IsOnLine(at, OnLine))) return lines.At(at);
            if (isSplicedInBay(girder)) return evenly(lines, at);  // as the posts of a lattice girder do
            if (at < girder.low + Narrow) return by.low;
            if (at > girder.high - Narrow) return by.high;
            return isOnLine(other) ? evenly(lines, at) : std::lerp(by.low, by.high, (at - girder.low) / (girder.high - girder.low));
        };
        const auto gapBefore = [&row](size_t i) { return row[i].first - row[i - 1].first; };
        for (size_t first = 0, last = 1; last < row.size(); first = last++) {
            while (last + 1 < row.size() && !isOnLine(row[last].first) && std::abs(gapBefore(last + 1) - gapBefore(last)) < 1) ++last;
            const double from = row[first].first, to = row[last].first;
            if (lieOnLines(std::span(row).subspan(first + 1, last - first - 1) | std::views::keys)) continue;
            for (size_t i = first; i <= last && last - first > 1; ++i)
                for (const Reach_s* const one : row[i].second) {
                    if (!isOnLine(one->low)) addPurlin(*one);
                    ofRow[one->id] = std::lerp(wayOfEnd(from, to), wayOfEnd(to, from), (row[i].first - from) / (to - from));
                }
        }
    }

    // Null: it doesn't lie on a slope of the frame, nor on a girder that passes some. Not `isOfFrame`: on any slope.
    const BayShift_c* linesOfRoof(const Reach_s& one, bool isOfFrame = true) {
        if (isWall(one)) return nullptr;  // outer walls pass lines, too
        const std::vector<const Reach_s*>& there = beside(one);
        const bool isPost = memberOf(one) && memberOf(one)->IsAlong(up);
        const double least = isPost ? Steep : Falling;  // joists of a flat roof share it, too
        const auto isBearer = [&](const Reach_s* other) {
            if (isAcross(*other) || (isOfFrame && loose.contains(other->id))) return false;
            return isSloping(*other, least) || (isOfFrame && other->shift != &shift);
        };
        const auto rafter = std::ranges::find_if(there, isBearer);
        return rafter == there.end() ? nullptr : (*rafter)->shift;
    }

    bool isHeld(int id) {  // by the frame: a beam at both ends, a post at its head
        const Reach_s& one = *reaches.at(id);
        if (purlins.contains(id)) return true;
        const double top = std::ranges::max(one.points, {}, &Vector_c::z).z;
        return std::ranges::all_of(one.points,
                                   [&](const Vector_c& end) { return end.z < top - Narrow || isAtFrame(end, id) || isAtWall(end, one); });
    }

    bool isAtWall(const Vector_c& end, const Reach_s& beam) {  // along which it may lie elsewhere, as on that of a shaft
        if (!memberOf(beam) || memberOf(beam)->IsAlong(up)) return false;
        return std::ranges::any_of(MembersAt(end, reaches, beam.id, AtLine), [&](const Member_s& other) {
            return !other.IsAcross() && isWall(*other.reach) && beam.low > other.reach->low + AtLine &&
                   beam.low < other.reach->high - AtLine;
        });
    }

    // Or on a line, as chequer plates and wall panels do.
    bool endsOnRow(const Reach_s& plate, double edge, const std::unordered_set<int>& row) {
        return !linesOf(edge, edge).empty() || std::ranges::any_of(beside(plate), [&](const Reach_s* other) {
            const Member_s* const beam = row.contains(other->id) ? memberOf(*other) : nullptr;
            return beam && std::abs(Dot(beam->axes.frame.start, direction) - edge) < beam->HalfDepth(direction) + Joint;
        });
    }

    double evenly(const BayShift_c& lines, double at) {
        const auto aside = asideOf.find(alike(at));
        return lines.Evenly(aside == asideOf.end() ? at : aside->second);
    }

    bool isHeldAtEnds(const Reach_s& one) {  // by lines or the frame; of several lengths only the outer ends are
        const auto placeOf = [this](const Vector_c& p) { return Dot(p, direction); };
        const auto isHeldAt = [&](const Reach_s& length, bool isHigh) {
            const Vector_c& end = isHigh ? std::ranges::max(length.points, {}, placeOf) : std::ranges::min(length.points, {}, placeOf);
            return !linesOf(placeOf(end), placeOf(end)).empty() || isAtFrame(end, length.id);
        };
        return (isHeldAt(one, false) || isHeldAt(*runOf(one).first, false)) && (isHeldAt(one, true) || isHeldAt(*runOf(one).last, true));
    }

    // Also when they are joined by pieces between them, as wind posts by rails. False: they belong to something else, as to a stair.
    bool shareOut(const Thing_s& thing) {
        Ids_t row, others, footings;
        for (const int id : thing.parts) {
            const Reach_s& one = *reaches.at(id);
            const bool isOfRow = isAcross(one) && !isOfWindow(id) && even.contains(placeOf(one));
            (footingOf.contains(id) ? footings : isOfRow ? row : others).push_back(id);
        }
        const bool isAtOpening = std::ranges::any_of(others, isOpening);  // of which a single beam may be the header
        const bool areHeld =
            std::ranges::all_of(row, [&](int id) { return isHeld(id) && !(isAtOpening && shift.IsInMiddle(reaches.at(id)->low)); });
        for (const int id : row) loose.erase(id);
        const std::unordered_set<int> inRow(row.begin(), row.end());
        const auto isBetween = [&](int id) {
            const Reach_s& one = *reaches.at(id);
            if (typeOf(id) == DB_PART && isPlate(*read<db_part_s>(id)))
                return endsOnRow(one, one.low, inRow) && endsOnRow(one, one.high, inRow);
            return memberOf(one) && !isAcross(one) && isHeldAtEnds(one);
        };
        const bool isFrameOfItsOwn = thing.lines.empty() && !others.empty();  // as of a door
        if (row.empty() || (thing.lines.size() < 2 && !areHeld && (isFrameOfItsOwn || !std::ranges::all_of(others, isBetween)))) {
            loose.insert(row.begin(), row.end());
            return false;
        }
        for (const int id : row) {
            const double at = reaches.at(id)->low;
            const BayShift_c* const roof = linesOfRoof(*reaches.at(id), purlins.contains(id));
            const BayShift_c& lines = roof ? *roof : shift;
            const auto own = ofRow.find(id);
            ways[id] = own != ofRow.end() ? own->second : lines.IsBetween(at) ? evenly(lines, at) : lines.At(at);
            rows.insert(id);
        }
        for (const int id : footings)
            if (const auto post = ways.find(footingOf.at(id)); post != ways.end()) {
                ways[id] = post->second;
                loose.erase(id);
            }
        const auto runsToPost = [&](int id) {  // from one that divides the bay, as the rail over a door does
            const Reach_s& one = *reaches.at(id);
            if (isAcross(one) || !isLevel(one) || isWall(one)) return false;
            const Reach_s *const low = postAt(one, one.low), *const high = postAt(one, one.high);
            return low && high && (inRow.contains(low->id) || inRow.contains(high->id));
        };
        std::erase_if(others, [&](int id) { return !isBetween(id) && !runsToPost(id); });
        for (const int id : others) loose.erase(id);
        between.insert(others.begin(), others.end());
        return true;
    }

    // What touches beams or posts that divide a bay, or a piece between them, goes with the nearest of those. So does what stands close
    // beside such a post, as beside a line.
    std::optional<double> wayOfRowAt(const Thing_s& thing) {
        std::map<double, double> found;  // by distance
        std::set<double> under;          // ways of those that it passes, as a truss under purlins does
        const bool isCore = std::ranges::any_of(thing.parts, [this](int id) { return isWall(*reaches.at(id)); });  // beams end there
        const bool isKept = shift.OfKeptBays(thing.low, thing.high).has_value();  // then only purlins may share out more than that bay
        const auto note = [&](const Reach_s& one) {
            if (!rows.contains(one.id) || (isCore && memberOf(one) && !memberOf(one)->IsAlong(up))) return;
            if (isKept && !purlins.contains(one.id)) return;
            const double away = std::max(thing.low - one.low, one.low - thing.high);
            found.emplace(std::max(away, 0.0), ways.at(one.id));
            if (away < -Joint) under.insert(alike(ways.at(one.id)));
        };
        for (const int id : thing.parts)
            for (const Reach_s* const other : beside(*reaches.at(id))) {
                note(*other);
                if (!between.contains(other->id)) continue;
                for (const Reach_s* const end : beside(*other)) note(*end);
                for (const auto& [line, at] : isKept ? std::map<size_t, double>() : linesOf(other->low, other->high))
                    found.emplace(std::max({thing.low - at, at - thing.high, 0.0}), shift.Nearest(at));
            }
        for (const int id : thing.parts)
            for (const Reach_s* const post : found.empty() ? postsNear(*reaches.at(id)) : std::vector<const Reach_s*>()) note(*post);
        return found.empty() || under.size() > 1 ? std::nullopt : std::optional(found.begin()->second);
    }

    // The frame of a chimney or a unit on a roof stays as wide as it is. So the joists on which it stands keep their distance, and with
    // them those that go on behind a girder.
    void holdJoistsUnder(const Thing_s& frame) {
        std::unordered_map<int, double> wayOfJoist;
        Ids_t joists;
        const auto add = [&](const Reach_s& joist, double way) {
            if (rows.contains(joist.id) && isLevel(joist) && !IsLocked(joist.id) && wayOfJoist.emplace(joist.id, way).second)
                joists.push_back(joist.id);
        };
        for (const int id : frame.IsNarrow() ? Ids_t() : frame.parts) {
            const Member_s* const post = isAcross(*reaches.at(id)) ? memberOf(*reaches.at(id)) : nullptr;
            for (const Reach_s* const under : post && post->IsAlong(up) ? membersUnder(*post->reach) : std::vector<const Reach_s*>())
                add(*under, ways.at(id));
        }
        if (joists.size() < 2) return;
        for (size_t i = 0; i < joists.size(); ++i)
            for (const Reach_s* const next : beside(*reaches.at(joists[i])))
                if (std::abs(next->low - reaches.at(joists[i])->low) < PointTolerance) add(*next, wayOfJoist.at(joists[i]));
        for (const auto& [id, way] : wayOfJoist) ways[id] = way;
    }

    const BayShift_c* linesOfRoof(const Thing_s& one) {  // of purlins, and posts between chords; null: it is none
        for (const int id : one.IsNarrow() ? one.parts : Ids_t()) {
            const Reach_s& part = *reaches.at(id);
            const Member_s* const member = memberOf(part);
            if (!member || (member->IsAlong(up) && !isAtFrame(*std::ranges::min_element(part.points, {}, &Vector_c::z), id))) continue;
            const auto isRafter = [this](const Reach_s* other) { return !loose.contains(other->id) && isSloping(*other); };
            if (std::ranges::any_of(beside(part), isRafter)) return linesOfRoof(part);
            for (const Reach_s* const chord : beside(part))
                if (const BayShift_c* const lines = loose.contains(chord->id) ? nullptr : linesOfNode(*chord, part.low)) return lines;
        }
        return nullptr;
    }

    const BayShift_c* linesOfNode(const Reach_s& chord, double at) {  // of a truss; null: no diagonal ends there
        for (const Reach_s* const other : isAcross(chord) || !memberOf(chord) ? std::vector<const Reach_s*>() : beside(chord)) {
            const bool isDiagonal = !loose.contains(other->id) && isSloping(*other) && memberOf(*other);
            const auto isThere = [&](const Vector_c& end) {
                return std::abs(Dot(end, direction) - at) < AtLine && memberOf(chord)->DistanceTo(end) < Joint;
            };
            if (isDiagonal && std::ranges::any_of(other->points, isThere)) return other->shift;
        }
        return nullptr;
    }

    std::optional<double> wayOf(const Thing_s& one) {
        if (std::ranges::any_of(one.parts, IsLocked)) return 0;
        if (one.heldAt) return shift.Nearest(*one.heldAt);
        const double middle = (one.low + one.high) / 2;
        if (const BayShift_c* const roof = linesOfRoof(one); roof && !roof->IsOnLine(middle, AtLine)) return evenly(*roof, middle);
        const bool isInMiddle = !one.IsNarrow() && shift.IsInMiddle(middle);  // and stays there, as a truss under purlins does
        if (const std::optional<double> way = one.lines.empty() && !isInMiddle ? wayOfRowAt(one) : std::nullopt) return way;
        return shift.OfWhole(one.low, one.high).value_or(shift.Nearest(one.lines.empty() ? middle : one.lines.begin()->second));
    }

    double wayOfPlace(double low, double high) const { return shift.OfWhole(low, high).value_or(shift.Nearest((low + high) / 2)); }

    // Over the line at its other end, where the bay has got too narrow for it.
    bool isPushedOut(const Thing_s& one) {
        if (one.lines.empty() || one.IsNarrow()) return false;
        if (std::ranges::any_of(one.parts, [this](int id) { return stairs.IsAlongFlight(*reaches.at(id)); })) return false;
        const double way = wayOf(one).value_or(0);
        constexpr double everywhere = Extrema_c::big;
        return std::ranges::any_of(shift.LinesBetween(-everywhere, everywhere), [&](const BayShift_c::Way_s& line) {
            return (line.at < one.low - Joint && line.at + line.by > one.low + way + Joint) ||
                   (line.at > one.high + Joint && line.at + line.by < one.high + way - Joint);
        });
    }

    // Loads lie on what carries them. One that ends at nothing within its bay, as drifted snow and stored goods do, keeps its size.
    void keepLoad(const Reach_s& load) {
        std::optional<double> way;
        bool isCarried = true, endsAtParts = false;
        for (const Vector_c& p : load.points) {
            const double at = Dot(p, direction);
            const auto endsHere = [at](const Reach_s& one) { return std::min(std::abs(one.low - at), std::abs(one.high - at)) < Joint; };
            const Ids_t there = partsAt(p);
            endsAtParts |= shift.IsBetween(at) &&
                           (shift.IsInMiddle(at) || std::ranges::any_of(there, [&](int id) { return endsHere(*reaches.at(id)); }));
            const auto riding = std::ranges::find_if(there, [this](int id) { return ways.contains(id); });
            isCarried &= riding != there.end() && (!way || *way == ways.at(*riding));
            if (isCarried) way = ways.at(*riding);
        }
        if (!isCarried) way = endsAtParts ? std::nullopt : shift.OfWhole(load.low, load.high);
        if (way) ways[load.id] = *way;
    }

    Ids_t partsAt(const Vector_c& p) const {
        Extrema_c box;
        box.Add(p);
        box.Grow(Joint);
        Ids_t there = Model_i::Get()->ObjectsInBox(box);
        std::erase_if(there, [this](int id) { return !reaches.contains(id) || read<db_load_s>(id); });
        return there;
    }

    const std::vector<Reach_s>& all;
    const Vector_c direction;
    const GridPlan_s& plan;
    BayShift_c& shift;
    const Stairs_c& stairs;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<Member_s>> members;
    std::unordered_map<int, std::vector<Extrema_c>> pieces;
    std::unordered_map<int, Run_s> runs;
    std::unordered_map<int, bool> setOut;
    std::unordered_map<int, std::vector<const Reach_s*>> neighbours;
    std::unordered_set<int> loose;      // what doesn't run from line to line
    std::unordered_set<int> onPosts;    // of these, what ends near two lines
    std::unordered_set<int> handRails;  // along the frame, on posts that stand on it
    std::unordered_set<int> ofWindows;
    std::unordered_map<int, Ids_t> goesWith;
    std::unordered_map<int, int> footingOf;              // the post that stands on it alone
    std::vector<std::pair<int, int>> doors;              // the pieces of wall beside them
    std::vector<std::vector<const Reach_s*>> withDoors;  // walls, in their pieces
    std::unordered_map<int, double> heldAt;              // walls: the line where another one ends that they touch
    std::set<int> spanning;                              // from a line to a core
    AlikeMeasures_c alike;
    std::set<Place_t> even;
    std::map<double, double> asideOf;  // where they would be even: what else stands there goes along
    std::unordered_set<int> purlins;
    std::unordered_map<int, double> ofRow;  // the way of purlins at equal distances
    std::unordered_set<int> rows, between;  // what divides a bay evenly, and the pieces that end there
    std::unordered_map<int, double> ways;
};

}  // namespace

ThingWays_s WaysOfThings(const std::vector<Reach_s>& all, const Vector_c& direction, const GridPlan_s& plan, BayShift_c& shift,
                         const Stairs_c& stairs) {
    return Things_c(all, direction, plan, shift, stairs).Ways();
}

}  // namespace model::objects
