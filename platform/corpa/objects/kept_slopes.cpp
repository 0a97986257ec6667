/*
 * Gives roofs, ramps and trusses one shift for both ends where it can, by rewriting `ways`;
 * nothing in the model is moved here. Keep first sorts the sloping members into webs and seeds,
 * then spreads from each seed over what hangs together with it and settles the shift of that
 * group, and last lets sheets, loads and bent parts take the shift of a member they lie on. The
 * order counts: neighbours are found through the webs noted before, and followers need the
 * finished groups. What is learnt about a member is cached for the run.
 */
#include "corpa/objects/kept_slopes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/between_slopes.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/place.h"
#include "corpa/objects/profile_data.h"
#include "corpa/objects/storey_walls.h"
#include "corpa/objects/straight_member.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"

using geometry::Dot;

namespace model::objects {

namespace {

// Serves one run: it keeps references to the caller's containers and pointers into `all`, so these
// must outlive it and `all` must not change, and Keep moves its result out at the end.
class Slopes_c {
public:
    Slopes_c(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& up, const std::unordered_set<int>& fixed,
             const std::unordered_set<int>& hanging)
        : ways(ways), all(all), up(up), fixed(fixed), hanging(hanging) {
        for (const Reach_s& one : all) reaches.emplace(one.id, &one);
    }

    std::unordered_set<int> Keep() {
        Ids_t seeds;
        for (const Reach_s& one : all) {
            if (one.high - one.low < PointTolerance || !endsBetween(one) || fixed.contains(one.id)) continue;
            const Member_s* const member = memberOf(one.id);
            if (!member || member->IsAlong(up)) continue;
            if (isBrace(*member))
                noteWeb(*member);
            else if (!endsInMiddle(one))
                seeds.push_back(one.id);
        }
        // A level chord was passed over above for having no rise, and joins the seeds here. Being
        // listed twice does no harm, as `known` stops the second.
        for (const auto& [chord, webs] : websOf)
            for (const std::vector<Web_s>& side : {webs.above, webs.below})
                if (side.size() >= fewestWebs && endsBetween(*reaches.at(chord))) seeds.push_back(chord);
        for (const int seed : seeds)
            if (!known.contains(seed)) moveAlike(seed);
        // Followers don't enter `inOnePiece`, so a sheet takes its shift from a member and not
        // from another sheet, whatever the order of `all`.
        for (const Reach_s& one : all)
            if (!inOnePiece.contains(one.id) && !fixed.contains(one.id) && endsBetween(one) && !memberOf(one.id)) follow(one);
        return std::move(inOnePiece);
    }

private:
    static constexpr size_t fewestWebs = 3;  // of a truss, on one side of its chord
    struct Web_s {
        int id = 0, chord = 0;  // the other one
    };
    struct Webs_s {
        std::vector<Web_s> above, below;
    };

    bool endsBetween(const Reach_s& one) const { return one.shift->IsBetween(one.low) || one.shift->IsBetween(one.high); }
    bool endsInMiddle(const Reach_s& one) const {  // as braces do that begin on a level
        const BayShift_c& shift = *one.shift;
        return (shift.IsInMiddle(one.low) && !shift.IsBetween(one.high)) || (shift.IsInMiddle(one.high) && !shift.IsBetween(one.low));
    }

    // Failures are cached too. The pointer stays good while more members are added, since an
    // unordered_map doesn't move its elements.
    const Member_s* memberOf(int id) {
        const auto reach = reaches.find(id);
        if (reach == reaches.end()) return nullptr;
        const auto [found, isNew] = members.try_emplace(id);
        if (isNew) found->second = MemberOf(*reach->second);
        return found->second ? &*found->second : nullptr;
    }

    // `slope` is the tangent of the angle to the level: above 1.2, some 50 degrees, it is a brace,
    // below 0.15, some 9 degrees, it isn't. In between, a light section steeper than 0.3 or a
    // start at a column makes it one, unless purlins lie on it. The floor of 1e-9 keeps a member
    // along `up` from dividing by zero; it would count as a brace, so callers sort those out
    // first.
    bool isBrace(const Member_s& member) {  // not a rafter, purlin or ramp
        constexpr double level = 0.15, flat = 0.3, steep = 1.2;
        constexpr int sectionsOfBraces[] = {2, 5, 6, 7, 8};  // angles, flats, bars and tubes
        const double rise = std::abs(Dot(member.axes.frame.x, up)), slope = rise / std::sqrt(std::max(1 - rise * rise, 1e-9));
        if (slope > steep || slope < level) return slope > steep;
        const auto [known, isNew] = areBraces.try_emplace(member.reach->id);
        if (!isNew) return known->second;
        const int section = GetProfileSize(read<db_part_s>(member.reach->id)->profile).type;
        const bool isLight = slope > flat && std::ranges::count(sectionsOfBraces, section);
        return known->second = (isLight || beginsInWall(member, slope > flat)) && !carriesPurlins(member);
    }

    // At a column that stands beside it. A flat one only at its foot: a roof may fall towards a column.
    bool beginsInWall(const Member_s& member, bool isSteep) const {
        // The column has to reach above the middle of the member. With the foot at 3000, a flat
        // one also needs a column that starts above 2500; a column from 0 to 6000 lets only a
        // steep one pass.
        constexpr double atFoot = 500;
        const Vector_c& foot = std::ranges::min(member.reach->points, {}, &Vector_c::z);
        const double middle = (member.reach->low + member.reach->high) / 2;
        return std::ranges::any_of(MembersAt(foot, reaches, member.reach->id), [&](const Member_s& column) {
            return column.IsAlong(up) && column.reach->high > middle && (isSteep || column.reach->low > foot.z - atFoot);
        });
    }

    // Looks for level members that cross it at nearly right angles and touch it in the middle
    // eight tenths. On a length of 6000 that is from 600 to 5400, so beams at its eaves or ridge
    // don't make it a rafter.
    bool carriesPurlins(const Member_s& member) {
        const auto [known, isNew] = withPurlins.try_emplace(member.reach->id);
        if (!isNew) return known->second;
        const Vector_c &x = member.axes.frame.x, across = geometry::Normalised(geometry::Cross(x, up));
        geometry::Extrema_c box;
        for (const double share : {0.1, 0.9}) box.Add(member.axes.frame.start + x * (share * member.length));
        box.Grow(member.HalfDepth(geometry::Cross(x, across)) + Joint);
        return known->second = std::ranges::any_of(Model_i::Get()->ObjectsInBox(box), [&](int id) {
                   const Member_s* const other = id == member.reach->id ? nullptr : memberOf(id);
                   if (!other || std::abs(Dot(other->axes.frame.x, across)) < 0.99 || !other->Touches(member)) return false;
                   const double along = Dot(other->axes.frame.start - member.axes.frame.start, x);
                   return along > 0.1 * member.length && along < 0.9 * member.length;
               });
    }

    int chordAt(const Vector_c& end, int web) {
        geometry::Extrema_c box;
        box.Add(end);
        box.Grow(Joint);
        for (const int id : Model_i::Get()->ObjectsInBox(box)) {
            const Member_s* const chord = id == web || fixed.contains(id) ? nullptr : memberOf(id);
            if (chord && !chord->IsAlong(up) && !isBrace(*chord) && chord->DistanceTo(end) < Joint) return id;
        }
        return 0;
    }

    void noteWeb(const Member_s& web) {
        const bool isUpwards = Dot(web.axes.frame.x, up) > 0;
        const int id = web.reach->id, low = chordAt(isUpwards ? web.axes.a : web.axes.b, id),
                  high = chordAt(isUpwards ? web.axes.b : web.axes.a, id);
        // A web counts only between two different chords. Web 7 from chord 3 up to chord 4 is
        // entered as {7, 4} above 3 and as {7, 3} below 4, so both find it.
        if (!low || !high || low == high) return;
        websOf[low].above.push_back({id, high});
        websOf[high].below.push_back({id, low});
    }

    // How far the columns between which a level beam runs go on above it. None: it ends elsewhere.
    std::optional<double> columnsAbove(const Member_s& beam) {
        const auto [known, isNew] = aboveBeams.try_emplace(beam.reach->id);
        if (!isNew || !beam.IsAcross()) return known->second;
        double least = geometry::Extrema_c::big;
        for (const Vector_c& end : {beam.axes.a, beam.axes.b}) {
            // Columns that go on 200 at one end and 900 at the other give 200; an end without a
            // column leaves -1, and so no answer.
            double above = -1;
            for (const Member_s& column : MembersAt(end, reaches, beam.reach->id))
                if (column.IsAlong(up)) above = std::max(above, column.reach->high - beam.reach->low);
            least = std::min(least, above);
        }
        return known->second = least < 0 ? std::nullopt : std::optional(least);
    }

    // The eaves beam just under it, between the heads of the same columns, but no rail that ends beside it at a column that goes on.
    bool hangsTogether(const Member_s& member, const Member_s& other) {
        // Without columns at both ends, touching decides. Where the columns go on by more than
        // `under`, a beam in line with the member in plan is left out even if it touches. Where
        // they stop sooner, a sloping member also counts if it passes the column head: with heads
        // 300 above the beam, the point 300 over its end is tested.
        constexpr double under = 500;
        const std::optional<double> above = columnsAbove(other);
        if (!above) return member.Touches(other);
        const Vector_c &x = member.axes.frame.x, &along = other.axes.frame.x;
        const bool isInLine = std::abs(x.x * along.y - x.y * along.x) < 0.01 * std::hypot(x.x, x.y);
        if (*above > under || member.IsAcross()) return member.Touches(other) && !(isInLine && *above > under);
        return member.Touches(other) || std::ranges::any_of(std::array{other.axes.a, other.axes.b}, [&](const Vector_c& end) {
                   return member.DistanceTo(end + up * *above) < Joint;
               });
    }

    Ids_t neighboursOf(int id) {
        const Member_s member = *memberOf(id);
        geometry::Extrema_c box;
        for (const Vector_c& p : {member.axes.a, member.axes.b, member.axes.frame.start, member.axes.frame.end}) box.Add(p);
        box.Grow(std::max(member.axes.height, member.axes.width) / 2 + Joint);
        // Reaches down as far as hangsTogether may look for an eaves beam below a slope; a smaller
        // value could miss beams that it accepts.
        constexpr double eavesBeam = 500;
        if (!member.IsAcross()) box.min.z -= eavesBeam;
        Ids_t neighbours;
        for (const int there : Model_i::Get()->ObjectsInBox(box)) {
            const Member_s* const other = there == id || fixed.contains(there) ? nullptr : memberOf(there);
            if (!other || other->IsAlong(up) || isBrace(*other) || !hangsTogether(member, *other)) continue;
            const bool isAbutment = IsUprightWall(there, up) && other->reach->shift->IsBetween(BoxOf(there).max.z);  // as high as needed
            if (!isAbutment) neighbours.push_back(there);
        }
        // Braces were skipped in the search above, so webs come in just here, together with the
        // chord at their far end. It is enough that one of the two chords has the webs of a truss.
        if (const auto own = websOf.find(id); own != websOf.end())
            for (const std::vector<Web_s>& side : {own->second.above, own->second.below})
                for (const Web_s& web : side)
                    if (isOfTruss(id, web) || isOfTruss(web.chord, {web.id, id})) neighbours.insert(neighbours.end(), {web.id, web.chord});
        return neighbours;
    }

    // Two webs above and two below don't make four: one side alone has to hold `fewestWebs`, this
    // web among them.
    bool isOfTruss(int chord, const Web_s& web) const {
        const Webs_s& own = websOf.at(chord);
        return std::ranges::any_of(std::array{&own.above, &own.below}, [&](const std::vector<Web_s>* side) {
            return side->size() >= fewestWebs && std::ranges::count(*side, web.id, &Web_s::id);
        });
    }

    // All that hangs together with it.
    void moveAlike(int seed) {
        // The group grows while it is walked, hence the index. Ends on a level gather in `levels`
        // the shifts that the group should match; those of webs wait in `ofWebs`.
        Ids_t group{seed};
        std::vector<double> levels, ofWebs;  // that it reaches: how far they go
        double highest = -geometry::Extrema_c::big;
        known.insert(seed);
        for (size_t i = 0; i < group.size(); ++i) {
            const Reach_s& one = *reaches.at(group[i]);
            const BayShift_c::Ends_s& by = ways.at(one.id);
            // A level beam borne by slopes at its ends has no say; it goes where they go.
            const bool isBetweenSlopes = one.high - one.low < PointTolerance && SlopesAtEnds(*memberOf(one.id), reaches);
            std::vector<double>& its = isBrace(*memberOf(one.id)) ? ofWebs : levels;
            if (!isBetweenSlopes && !one.shift->IsBetween(one.low)) its.push_back(by.low);
            if (!isBetweenSlopes && !one.shift->IsBetween(one.high)) its.push_back(by.high);
            highest = std::max(highest, one.high);
            for (const int next : neighboursOf(one.id)) {
                const Reach_s& other = *reaches.at(next);
                const bool isLevel = other.high - other.low < PointTolerance;
                if (isLevel && SlopesAtEnds(*memberOf(next), reaches)) {
                    if (known.insert(next).second) group.push_back(next);
                    continue;
                }
                // These give the group their shift but don't join it, so the search stops at them.
                if (hanging.contains(next) || (isLevel && !endsBetween(other)))
                    levels.push_back(ways.at(next).low);
                else if (endsBetween(other) && !(isLevel && !websOf.contains(next) && other.shift->IsShared(other.low)) &&
                         known.insert(next).second)
                    group.push_back(next);
            }
        }
        const auto stays = [](double by) { return std::abs(by) < PointTolerance; };
        // With chords at 0 and 0 and a web that ends at a level gone up by 300, the web is left
        // out and the group stays. Otherwise the shifts of the webs count as well.
        const bool isHeldByChords = !levels.empty() && std::ranges::all_of(levels, stays);  // whatever level a diagonal ends near
        if (!isHeldByChords) levels.insert(levels.end(), ofWebs.begin(), ofWebs.end());
        const auto [least, most] = levels.empty() ? std::ranges::min_max_result{0.0, 0.0} : std::ranges::minmax(levels);
        // Without any level, the group goes as the seed's bay does at the highest point of all.
        const double way = levels.empty() ? reaches.at(seed)->shift->At(highest) : least;
        for (const int id : group) {
            const Reach_s& one = *reaches.at(id);
            // Shifts of 0 and 400 can't be met in one piece, so each end is placed by Evenly, and
            // these ids stay out of `inOnePiece`. Shifts of 300 and 300 give every member 300 at
            // both ends.
            if (most - least > PointTolerance) {  // it reaches from level to level
                ways[id] = {one.shift->Evenly(one.low), one.shift->Evenly(one.high)};
                continue;
            }
            ways[id] = {way, way};
            inOnePiece.insert(id);
        }
    }

    bool isWind(const Reach_s& one) const {  // on a wall
        const auto* const load = read<db_load_s>(one.id);
        return load && load->points.size() > 2 && std::abs(Dot(geometry::NormalOf(load->points), up)) < 0.5;
    }

    // Sheets, decks, loads and bent parts lie on others, or slope by themselves.
    void follow(const Reach_s& one) {
        const db_part_s* const part = read<db_part_s>(one.id);
        PlateFrame_s plate;
        const bool isFlat = part && isPlate(*part) && PlacePlate(*part, plate), isWall = isFlat && std::abs(Dot(plate.normal, up)) < 0.5;
        if (isWall || isWind(one)) return;
        // Only the distance square to the plate is measured; the box below limits the search
        // sideways. Both ends must lie near its thickness, so a rafter that just pierces it
        // doesn't lead it.
        const auto isOnPlate = [&](const Member_s& member) {
            const auto isAt = [&](const Vector_c& p) {
                const double out = Dot(p - plate.origin, plate.normal), reach = member.HalfDepth(plate.normal) + Joint;
                return out > plate.from - reach && out < plate.to + reach;
            };
            return isAt(member.axes.frame.start) && isAt(member.axes.frame.end);
        };
        const auto isAt = [&](const Member_s& member) {
            const auto isThere = [&](const Vector_c& p) { return member.DistanceTo(p) < Joint; };
            return read<db_load_s>(one.id) && one.points.size() == 2 ? std::ranges::all_of(one.points, isThere)
                                                                     : std::ranges::any_of(one.points, isThere);
        };
        PartAxes_s axes;
        const bool isCurved = part && part->radius != 0 && one.high - one.low < PointTolerance && PlacePart(*part, axes);
        const std::vector<Vector_c> arc = isCurved ? MiddleOfCurve(*part) : std::vector<Vector_c>();
        const double half = std::max(axes.height, axes.width) / 2;
        const auto endsAtArc = [&](const Member_s& member) {
            const auto isAtArc = [&](const Vector_c& end) {
                for (size_t i = 1; i < arc.size(); ++i)
                    if (geometry::DistanceToSegment(end, arc[i - 1], arc[i]) < half + Joint) return true;
                return false;
            };
            return isAtArc(member.axes.frame.start) || isAtArc(member.axes.frame.end);
        };
        geometry::Extrema_c box;
        for (const Vector_c& p : one.points) box.Add(p);
        for (const Vector_c& p : arc) box.Add(p);
        box.Grow(2 * Joint + half);
        for (const int id : inOnePiece.empty() ? Ids_t() : Model_i::Get()->ObjectsInBox(box)) {
            const Member_s* const member = inOnePiece.contains(id) ? memberOf(id) : nullptr;
            if (!member || !(isFlat ? isOnPlate(*member) : isAt(*member) || endsAtArc(*member))) continue;
            // Members in `inOnePiece` have the same shift at both ends, so copying it keeps the
            // follower's slope. The first member that fits decides.
            ways[one.id] = ways.at(id);
            return;
        }
        if (!isFlat || one.high - one.low < PointTolerance) return;
        const BayShift_c::Ends_s& by = ways.at(one.id);
        const BayShift_c& shift = *one.shift;
        // With the low end on a level that stays and the high one in between, both get 0. The low
        // end is asked first, then the high one, and with neither on a level the shift at the low
        // end's height counts.
        const double way = !shift.IsBetween(one.low) ? by.low : !shift.IsBetween(one.high) ? by.high : shift.At(one.low);
        ways[one.id] = {way, way};
    }

    Ways_t& ways;
    const std::vector<Reach_s>& all;
    const Vector_c up;
    const std::unordered_set<int>&fixed, &hanging;
    std::unordered_map<int, const Reach_s*> reaches;
    std::unordered_map<int, std::optional<Member_s>> members;
    std::unordered_map<int, Webs_s> websOf;  // chords
    std::unordered_map<int, bool> withPurlins, areBraces;
    std::unordered_map<int, std::optional<double>> aboveBeams;
    std::unordered_set<int> known, inOnePiece;
};

}  // namespace

std::unordered_set<int> KeepSlopes(Ways_t& ways, const std::vector<Reach_s>& all, const Vector_c& up, const std::unordered_set<int>& fixed,
                                   const std::unordered_set<int>& hanging) {
    return Slopes_c(ways, all, up, fixed, hanging).Keep();
}

}  // namespace model::objects
