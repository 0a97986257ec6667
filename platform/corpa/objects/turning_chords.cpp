/*
 * Keeps sloping chords straight, and what they carry in line with them, when their ends go
 * unequally far. TurningChords_c joins sloping members into chords of one or more pieces, gathers
 * chords into trusses through their webs, and finds what rests on them. TurnChords uses it for
 * movement upwards and gives each point of what turns a way interpolated along the leading chord.
 * OnRamps_c uses it for movement in plan and notes each ramp with what it carries; KeepHeights
 * later compares that with the model and drags carried parts back to their height over the ramp.
 * Both need an entry in `ways` for each piece of a chord.
 */
#include "corpa/objects/turning_chords.h"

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
#include "corpa/objects/braces_of_walls.h"
#include "corpa/objects/grid_bays.h"
#include "corpa/objects/hanging_together.h"
#include "corpa/objects/points_that_lie.h"
#include "corpa/objects/straight_member.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Chord_s {  // of one piece or several, end to end
    std::vector<Member_s> pieces;
    Vector_c low, high, run;  // its ends, and the way from the one to the other, seen from above
    bool isKnown = false;
    std::map<double, double> ways = {};  // by the share of the run

    // 0 at the low end, 1 at the high one, and less or more outside these: 1500 along a run of
    // 6000 is 0.25. `run` must not be zero, so steep members are kept out of the chords.
    double ShareOf(const Vector_c& p) const { return Dot(p - low, run) / Dot(run, run); }
    // Needs at least two entries, which findWays ensures for a chord that leads. Between two it
    // interpolates, past the ends it goes on in the same line: with 0 at share 0 and 600 at share
    // 1, share 0.25 gives 150 and share 1.1 gives 660.
    double WayAt(const Vector_c& p) const {
        const double share = ShareOf(p);
        auto to = ways.lower_bound(share);
        if (to == ways.begin()) ++to;
        if (to == ways.end()) --to;
        const auto from = std::prev(to);
        return std::lerp(from->second, to->second, (share - from->first) / (to->first - from->first));
    }
    double HeightOver(const Vector_c& p) const { return p.z - std::lerp(low.z, high.z, ShareOf(p)); }
};

bool isEndOnLevel(const Reach_s& piece, double at) { return !piece.shift->IsBetween(at); }

double riseOf(const Reach_s& one) {
    const auto [low, high] = std::ranges::minmax(one.points | std::views::transform(&Vector_c::z));
    return high - low;
}

// Built for one run of either Turn or RampsThatGetLonger, as both mark chords as known and fill
// `trusses` and `taken`. Pointers to elements of `chords` are kept, so none may be added after the
// constructor. The reaches belong to the caller and have to outlive this.
class TurningChords_c {
public:
    enum Direction_e { Upwards, InPlan };
    TurningChords_c(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& fixed, Direction_e direction)
        : ways(ways), isUpright(direction == Upwards) {
        constexpr double flattest = 0.01;
        AlikeMeasures_c alike;
        std::map<std::array<double, 3>, std::vector<size_t>> meeting;
        // Must be complete before the next loop, where isBraceOfTower looks for legs in it. Level
        // members are in it, too, as they can be carried.
        for (const Reach_s& one : all)
            if (!fixed.contains(one.id)) reaches.emplace(one.id, &one);
        for (const Reach_s& one : all) {
            const double rise = riseOf(one);
            if (rise < PointTolerance || one.points.size() != 2 || fixed.contains(one.id)) continue;
            const std::optional<Member_s> member = MemberOf(one);
            // `flattest` asks for a rise of 1 in 100: a member of 10000 has to rise by 100.
            if (!member || IsSteep(one.id, member->axes.frame.x) || rise < flattest * member->length) continue;
            if (!isUpright && isBraceOfTower(*member)) continue;
            for (const Vector_c& p : one.points) meeting[{alike(p.x), alike(p.y), alike(p.z)}].push_back(sloping.size());
            sloping.push_back(*member);
        }
        joinPieces(meeting);
    }

    std::unordered_map<int, std::vector<double>> Turn() {
        // Done for all chords first, since findWays may borrow the way of an end from another
        // chord.
        for (Chord_s& chord : chords) noteLevels(chord);
        std::vector<Chord_s*> leading;
        for (Chord_s& chord : chords)
            if (findWays(chord)) leading.push_back(&chord);
        // A chord with lines at both ends comes before one with fewer, and among equals the lower
        // one first; findTrusses lets the first it meets of a truss lead.
        std::ranges::stable_sort(leading, {}, [](const Chord_s* chord) { return std::pair(-linesUnder(*chord), chord->low.z); });
        findTrusses(leading);
        // A chord of one piece that is alone keeps the ways it has: there is no splice and no
        // other chord to bring into line.
        for (const auto& [first, truss] : trusses)
            for (const Chord_s* const chord : truss)
                for (const Member_s& piece : chord->pieces)
                    if (truss.size() > 1 || first->pieces.size() > 1) turn(*first, *piece.reach);
        for (const auto& [first, truss] : trusses)
            for (const Reach_s* const one : carriedBy(*first, truss)) turn(*first, *one);
        return std::move(turning);
    }

    struct Ramp_s {
        const Chord_s* first;
        std::vector<const Reach_s*> carried;  // and its other chords
    };
    // Here the ways are those in plan: a ramp gets longer when one of its pieces goes farther at
    // one end than at the other. `Chord_s::ways` stays empty, so nothing on this path may call
    // WayAt.
    std::vector<Ramp_s> RampsThatGetLonger(const Trusses_c& known) {
        std::vector<Chord_s*> leading;
        for (Chord_s& chord : chords)
            if (!known.IsWeb(chord.pieces.front().reach->id) && std::ranges::any_of(chord.pieces, [this](const Member_s& piece) {
                    const BayShift_c::Ends_s& by = ways.at(piece.reach->id);
                    return std::abs(by.low - by.high) > PointTolerance;
                }))
                leading.push_back(&chord);
        std::ranges::stable_sort(leading, {}, [](const Chord_s* chord) { return chord->low.z; });
        findTrusses(leading);
        std::vector<Ramp_s> ramps;
        for (const auto& [first, truss] : trusses) {
            Ramp_s& ramp = ramps.emplace_back(first, carriedBy(*first, truss));
            for (const Chord_s* const chord : truss)
                for (const Member_s& piece : chord->pieces)
                    if (chord != first) ramp.carried.push_back(piece.reach);
        }
        return ramps;
    }

private:
    // Walks from chord to chord over their webs. `truss` grows while it is read, hence the index,
    // and `isKnown` is set at once so that no chord joins twice.
    void findTrusses(const std::vector<Chord_s*>& leading) {
        for (Chord_s* const first : leading) {
            if (first->isKnown) continue;
            std::vector<Chord_s*> truss{first};
            first->isKnown = true;
            for (size_t i = 0; i < truss.size(); ++i)
                for (Chord_s* const next : onWebsOf(*truss[i])) {
                    next->isKnown = true;
                    truss.push_back(next);
                }
            // Marked for all trusses before carriedBy runs, or one truss could carry the chord of
            // another.
            for (const Chord_s* const chord : truss)
                for (const Member_s& piece : chord->pieces) taken.insert(piece.reach->id);
            trusses.emplace_back(first, std::move(truss));
        }
    }

    // A sine of 0.35 is about 20 degrees. A member at least that steep counts as a brace if a
    // thicker raking leg stands at its lower end.
    bool isBraceOfTower(const Member_s& one) const {  // the webs of a truss are no thicker than its chords
        constexpr double flattest = 0.35;
        if (std::abs(one.axes.frame.x.z) < flattest) return false;
        const auto size = [](const Member_s& member) { return std::max(member.axes.height, member.axes.width); };
        const Vector_c& foot = std::ranges::min(one.reach->points, {}, &Vector_c::z);
        return std::ranges::any_of(RakingLegsAt(foot, reaches, one.reach->id), [&](const Member_s& leg) { return size(leg) > size(one); });
    }

    // Pieces belong together if they share an end and differ in direction by less than about 0.8
    // degrees (cosine 0.9999), whichever way each was drawn. Chains count, too, so three in a row
    // make one chord.
    void joinPieces(const std::map<std::array<double, 3>, std::vector<size_t>>& meeting) {
        std::vector<std::vector<size_t>> next(sloping.size());
        for (const auto& [place, there] : meeting)
            for (const size_t a : there)
                for (const size_t b : there)
                    if (a != b && std::abs(Dot(sloping[a].axes.frame.x, sloping[b].axes.frame.x)) > 0.9999) next[a].push_back(b);
        const std::vector<size_t> firsts =
            HangingTogether(sloping.size(), [&next](size_t piece, const auto& reach) { std::ranges::for_each(next[piece], reach); });
        std::map<size_t, std::vector<Member_s>> rows;
        for (size_t i = 0; i < sloping.size(); ++i) rows[firsts[i]].push_back(sloping[i]);
        for (auto& [first, row] : rows) {
            std::vector<Vector_c> ends;
            for (const Member_s& piece : row) {
                // This is the index of the chord that is added below, so it has to be taken before
                // the push_back.
                chordOf.emplace(piece.reach->id, chords.size());
                ends.insert(ends.end(), piece.reach->points.begin(), piece.reach->points.end());
            }
            const auto [low, high] = std::ranges::minmax(ends, {}, &Vector_c::z);
            chords.push_back({.pieces = std::move(row), .low = low, .high = high, .run = {high.x - low.x, high.y - low.y, 0}});
        }
    }

    // The levels at its ends. It stays straight at its splices, but for those at a level.
    void noteLevels(Chord_s& chord) const {
        constexpr double atLevel = 500;
        for (const Member_s& piece : chord.pieces) {
            const Reach_s& one = *piece.reach;
            const BayShift_c::Ends_s& by = ways.at(one.id);
            const auto addEnd = [&](const Vector_c& end, double at, double way) {
                // Exact comparison holds, as both ends of the chord were copied from these same
                // points.
                const bool isSplice = end != chord.low && end != chord.high;
                if (isSplice ? one.shift->IsOnLine(at, atLevel) : isEndOnLevel(one, at)) chord.ways.emplace(chord.ShareOf(end), way);
            };
            const auto [low, high] = std::ranges::minmax(one.points, {}, &Vector_c::z);
            addEnd(low, one.low, by.low);
            addEnd(high, one.high, by.high);
        }
    }

    static bool hasEnd(const Chord_s& chord, double share) {
        return std::ranges::any_of(chord.ways, [share](const auto& known) { return std::abs(known.first - share) < 1e-6; });
    }

    // Whether both ends lie on levels, of which one goes farther than the other. At one of them that may be the other chord of its truss.
    bool findWays(Chord_s& chord) {
        // With one end known, the other may come from a parallel chord on the same webs: its last
        // way for the high end, its first for the low one.
        if (hasEnd(chord, 0) != hasEnd(chord, 1)) {
            const double missing = hasEnd(chord, 0) ? 1 : 0;
            for (const Chord_s* const other : onWebsOf(chord)) {
                const double parallel = Dot(geometry::Normalised(other->high - other->low), geometry::Normalised(chord.high - chord.low));
                if (parallel < 0.9999 || !hasEnd(*other, missing)) continue;
                chord.ways.emplace(missing, missing ? other->ways.rbegin()->second : other->ways.begin()->second);
                break;
            }
        }
        if (!hasEnd(chord, 0) || !hasEnd(chord, 1)) return false;
        // Equal ways only shift a chord: 600 at both ends answers false, 0 and 600 answer true.
        const auto [least, most] = std::ranges::minmax(chord.ways | std::views::values);
        return most - least > PointTolerance;
    }

    static int linesUnder(const Chord_s& chord) {
        const BayShift_c& shift = *chord.pieces.front().reach->shift;
        return shift.LineNear(chord.low.z).has_value() + shift.LineNear(chord.high.z).has_value();
    }

    // The chords that at least two posts or diagonals join to it.
    std::vector<Chord_s*> onWebsOf(const Chord_s& chord) {
        std::map<size_t, std::unordered_set<int>> websTo;
        for (const Member_s& piece : chord.pieces) {
            // `square` is up, made square to the piece: for x = (0.6, 0, 0.8) it is (-0.8, 0,
            // 0.6). A web needs at least 0.3 along it, which leaves out what runs nearly along the
            // chord.
            const Vector_c &x = piece.axes.frame.x, square = geometry::Normalised(Vector_c{0, 0, 1} - x * x.z);
            geometry::Extrema_c box;
            box.Add(piece.axes.frame.start);
            box.Add(piece.axes.frame.end);
            box.Grow(std::max(piece.axes.height, piece.axes.width) / 2 + Joint);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                const auto known = reaches.find(id);
                if (known == reaches.end() || riseOf(*known->second) < PointTolerance) continue;
                const std::optional<Member_s> web = MemberOf(*known->second);
                if (!web || std::abs(Dot(web->axes.frame.x, square)) < 0.3) continue;
                // Either end may touch the piece; the chords at the opposite end are noted with
                // the id of the web, in a set so that one web counts once.
                for (const auto& [end, other] : {std::pair(web->axes.a, web->axes.b), std::pair(web->axes.b, web->axes.a)})
                    if (piece.DistanceTo(end) < Joint)
                        for (const Member_s& there : MembersAt(other, reaches, id))
                            if (const auto its = chordOf.find(there.reach->id); its != chordOf.end()) websTo[its->second].insert(id);
            }
        }
        std::vector<Chord_s*> found;
        for (const auto& [which, webs] : websTo) {
            Chord_s& other = chords[which];
            const double along = Dot(geometry::Normalised(other.high - other.low), geometry::Normalised(chord.high - chord.low));
            // A cosine of 0.95 lets chords differ by about 18 degrees. Upwards, one with lines at
            // both ends isn't taken along, as it has levels of its own to follow.
            if (webs.size() > 1 && !other.isKnown && along > 0.95 && !(isUpright && linesUnder(other) == 2)) found.push_back(&other);
        }
        return found;
    }

    // Writes two answers: a way for each point, in the order of the points, and in the caller's
    // `ways` those of the lowest and the highest point.
    void turn(const Chord_s& first, const Reach_s& one) {
        std::vector<double>& own = turning[one.id] = {};
        for (const Vector_c& p : one.points) own.push_back(first.WayAt(p));
        const auto [low, high] = std::ranges::minmax(one.points, {}, &Vector_c::z);
        ways[one.id] = {first.WayAt(low), first.WayAt(high)};
    }

    // Decks, purlins, railings and loads: what hangs together with the truss and reaches no lower. Beams on levels belong to these. What
    // else lies on a single beam keeps to its slope by itself.
    std::vector<const Reach_s*> carriedBy(const Chord_s& first, const std::vector<Chord_s*>& truss) {
        constexpr double beyondEnds = 1500, over = 1500;
        const bool isTruss = truss.size() > 1;
        double lowest = 0, highest = 0;
        Ids_t found;
        for (const Chord_s* const chord : truss) {
            for (const Vector_c& p : {chord->low, chord->high}) {
                lowest = std::min(lowest, first.HeightOver(p));
                highest = std::max(highest, first.HeightOver(p));
            }
            for (const Member_s& piece : chord->pieces) found.push_back(piece.reach->id);
        }
        std::vector<const Reach_s*> carried;
        // As a share of the run: 1500 on 6000 gives 0.25, so shares between -0.25 and 1.25 are
        // inside.
        const double beyond = beyondEnds / geometry::Length(first.run);
        const auto isInside = [&](const Vector_c& p) {
            const double share = first.ShareOf(p), height = first.HeightOver(p);
            return share > -beyond && share < 1 + beyond && height > lowest - Joint && height < highest + over;
        };
        // For a truss `found` grows as parts are added, so a purlin brings the deck that touches
        // it; for a single chord it holds just the pieces.
        for (size_t i = 0; i < found.size(); ++i) {
            geometry::Extrema_c box;
            constexpr int global = 3;
            if (!Model_i::Get()->GetExtrema(found[i], global, box)) continue;
            box.Grow(Joint);
            for (const int id : Model_i::Get()->ObjectsInBox(box)) {
                const auto known = taken.contains(id) ? reaches.end() : reaches.find(id);
                if (known == reaches.end()) continue;
                const Reach_s& one = *known->second;
                const bool isOnLevel = isUpright && riseOf(one) < PointTolerance && one.shift->LineNear(one.low);
                if (isOnLevel || (!isTruss && MemberOf(one)) || !std::ranges::all_of(one.points, isInside)) continue;
                taken.insert(id);
                carried.push_back(&one);
                if (isTruss) found.push_back(id);
            }
        }
        return carried;
    }

    Ways_t& ways;
    const bool isUpright;
    std::unordered_map<int, const Reach_s*> reaches;
    std::vector<Member_s> sloping;
    std::vector<Chord_s> chords;
    std::unordered_map<int, size_t> chordOf;                                // pieces
    std::vector<std::pair<const Chord_s*, std::vector<Chord_s*>>> trusses;  // by the chord that leads
    std::unordered_set<int> taken;                                          // by one of them
    std::unordered_map<int, std::vector<double>> turning;
};

}  // namespace

std::unordered_map<int, std::vector<double>> TurnChords(Ways_t& ways, const std::vector<Reach_s>& all,
                                                        const std::unordered_set<int>& fixed) {
    return TurningChords_c(ways, all, fixed, TurningChords_c::Upwards).Turn();
}

// `all` must outlive this object, which keeps pointers to what is carried. Of the ramp itself only
// the piece, the index of the point and its old place are noted for either end, as `chords` ends
// with the constructor.
OnRamps_c::OnRamps_c(Ways_t& ways, const std::vector<Reach_s>& all, const std::unordered_set<int>& stairs, const Trusses_c& known) {
    TurningChords_c chords(ways, all, stairs, TurningChords_c::InPlan);
    for (auto& [first, carried] : chords.RampsThatGetLonger(known)) {
        if (carried.empty()) continue;
        const auto endAt = [&, first = first](const Vector_c& p) {
            for (const Member_s& piece : first->pieces)
                for (const size_t which : {size_t(0), size_t(1)})
                    if (piece.reach->points[which] == p) return End_s{piece.reach->id, which, p};
            return End_s();
        };
        ramps.push_back({endAt(first->low), endAt(first->high), std::move(carried)});
    }
}

// Call it once the ramp has its new length. Each point gets back the height it had over the ramp:
// one 2500 along and 100 above a ramp that rises 1000 over 5000 was at 600. If the run is 6000 now
// and the point still 2500 along, the ramp is at 416.7 there and the point goes to 516.7.
void OnRamps_c::KeepHeights(const Drag_t& drag) const {
    constexpr double seen = 1;
    for (const auto& [low, high, carried] : ramps) {
        const Vector_c lowNow = PointsThatLie(low.piece)[low.which], highNow = PointsThatLie(high.piece)[high.which];
        const auto heightAt = [](const Vector_c& p, const Vector_c& from, const Vector_c& to) {
            const Vector_c run{to.x - from.x, to.y - from.y, 0};
            return std::lerp(from.z, to.z, Dot(p - from, run) / Dot(run, run));
        };
        for (const Reach_s* const one : carried) {
            const std::vector<Vector_c> now = PointsThatLie(one->id);
            if (now.size() != one->points.size()) continue;
            const auto placeOf = [&](const Vector_c& p) {
                // Tells which point `p` is by equality with the present ones; if there is none,
                // the remainder makes it the first.
                const Vector_c& was = one->points[size_t(std::ranges::find(now, p) - now.begin()) % now.size()];
                return Vector_c{p.x, p.y, was.z + heightAt(p, lowNow, highNow) - heightAt(was, low.then, high.then)};
            };
            // Differences up to 1 are left as they are, so nothing is dragged for rounding.
            if (std::ranges::any_of(now, [&](const Vector_c& p) { return std::abs(placeOf(p).z - p.z) > seen; })) drag(one->id, placeOf);
        }
    }
}

}  // namespace model::objects
