/*
 * Finds the points near the pointer to which a view may snap, and keeps the best of them in order.
 * The provider delivers points and lines; for each kind that the mask allows, Search_c derives
 * candidates from them, gives each a distance weighted by kind and rank, and inserts it into one
 * sorted list that all passes share. Nearness is judged as seen, along z, while the points
 * themselves keep their depth. selt_get_snap_result then picks one from the finished list by
 * index.
 */
#include "view/snapping/snap_engine.h"

#include <span>
#include <tuple>

#include "geometry/geo_three_point_arc.h"

using namespace snapping;
using geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

// Lengths and coordinates that differ by no more than this count as equal, as do the ends of a
// line that is seen from its end.
constexpr double same = 0.01;
constexpr double vagueFactor = 10;    // any point of a line ranks behind an exact one at that distance
constexpr double hardlyApart = 0.15;  // of the tolerance: a pixel or two
constexpr double rankStep = 0.2;
constexpr double onPixel = 0.08;  // of the tolerance: the one to which the pointer points

// Hits of these kinds slide along with the pointer or don't mark a distinct point, so Candidate
// never sets isHit for them.
constexpr uint32_t anywhereOnLine = GR_HIT_NEAR | GR_HIT_LINE | GR_HIT_EXTENSION | GR_HIT_PERPENDICULAR;

using Points_t = std::vector<Vector_c>;

// As in all comparisons here, a negative result puts a first. 5.005 against 5 gives 0, because the
// difference is within same.
int largerFirst(double a, double b) { return a > b + same ? -1 : b > a + same ? 1 : 0; }
template <class T>
int smallerFirst(const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
}

bool isDegenerate(const seltLineItem_t& item) { return lengthOf(seen(item.ends)) <= same; }
// Always three points: a straight line repeats its second end, an arc has its arc point there.
// Whoever receives the candidate can tell them apart by that. chordOf gives the straight form for
// arcs as well.
Points_t outlineOf(const seltLineItem_t& item) { return {item.ends[0], item.ends[1], item.arcPoint.value_or(item.ends[1])}; }
Points_t chordOf(const seltLineItem_t& item) { return {item.ends[0], item.ends[1], item.ends[1]}; }

Points_t joined(Points_t first, const Points_t& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

// Only for items with an arc point, which is dereferenced without a test.
struct Arc_s : geometry::ThreePointArc_c {
    explicit Arc_s(const seltLineItem_t& item) : ThreePointArc_c(item.ends[0], *item.arcPoint, item.ends[1]) {}

    std::optional<Vector_c> Behind(const Vector_c& point) const {  // the point of its plane that is seen there
        return isStraight ? std::nullopt : piercing({point, point + Vector_c{0, 0, 1}}, centre, normal);
    }
};

// In a view zoomed far out the whole model lies below the pointer. Nobody means one of its million crossings.
constexpr size_t mostCrossing = 1000;

// found is at all times sorted, best first, without two entries in the same place, and no longer
// than snapIndex + 1. The rules are held by reference and must outlive the search.
class Search_c {
public:
    Search_c(const seltSnapQuery_t& query, const seltSnapRules_t& rules)
        : at(seen(query.point)), tolerance(query.tolerance), rules(rules) {}

    void SnapToPoints(const seltPointItems_t& items, uint32_t kind) {
        for (const seltPointItem_t& item : items)
            if (IsNear(item.point)) Keep(Candidate(item.source, kind, item.point, {}, item.rank, item.flags));
    }

    // The kinds are tried in the order of snapKinds. others serves only as the second partner of
    // intersections; no ends or middles are sought on it.
    void SnapToLines(const seltLineItems_t& items, uint32_t pass, const seltLineItems_t& others) {
        for (const snapKind_t& kind : snapKinds)
            if (rules.mask & kind.bit) Find(kind.bit, items, pass, others);
    }

    std::vector<seltCandidate_t> found;

private:
    void Find(HitType_e kind, const seltLineItems_t& items, uint32_t pass, const seltLineItems_t& others) {
        const auto onEach = [&](void (Search_c::*find)(const seltLineItem_t&, uint32_t)) {
            // A line seen from its end has no direction in the view, so feet and crossings can't
            // be computed for it. Its ends still can be offered.
            for (const seltLineItem_t& item : items)
                if (kind == GR_HIT_END || !isDegenerate(item)) (this->*find)(item, pass | kind);
        };
        switch (kind) {
            case GR_HIT_END: return onEach(&Search_c::Ends);
            case GR_HIT_MIDDLE: return onEach(&Search_c::Middle);
            case GR_HIT_INTERSECTION: return Intersections(items, others, pass | kind);
            case GR_HIT_PERPENDICULAR: return rules.previous ? onEach(&Search_c::Perpendicular) : void();
            // Gets the pass without the kind, because it produces two kinds: points on an
            // extension and crossings of extensions.
            case GR_HIT_EXTENSION: return Extensions(items, pass);
            case GR_HIT_NEAR: return onEach(&Search_c::Nearest);
            case GR_HIT_LINE: return onEach(&Search_c::OnLine);
            case GR_HIT_POINT:
            case GR_HIT_CENTER: return;  // no line has them: the provider tells where they are
            case GR_HIT_TYPE_NONE:
            case GR_HIT_FREE:
            case GR_HIT_GRID:
            case GR_HIT_GEOMETRY:
            case GR_HIT_REFERENCE:
            case GR_HIT_OBJECT:
            case GR_HIT_COMPONENT:
            case GR_HIT_CORRECTED:
            case GR_HIT_CLIPPED:
            case GR_HIT_BASE: return;  // no kinds of points
        }
    }

    bool IsNear(const Vector_c& point) const { return seenDistance(at, point) < tolerance; }
    bool IsNearSegment(const Line_t& line) const { return distanceToSegment(at, seen(line)) < tolerance; }
    bool IsNearLine(const Line_t& line) const { return lengthOf(line) > 1 && distanceToLine(at, seen(line)) < tolerance; }
    // The parameter is 0 at one end and 1 at the other. 0.3 is 0.2 away from the middle and lies
    // beside the line; 1.2 is 0.7 away and lies beyond it.
    bool IsBeside(const Line_t& line) const { return std::abs(parameterOf(at, seen(line)) - 0.5) < 0.5; }
    // The parameter is measured in the view but applied to the real line, which gives the foot its
    // depth.
    Vector_c SeenFoot(const Line_t& line) const { return pointAt(line, parameterOf(at, seen(line))); }

    seltCandidate_t Candidate(const seltSource_t& source, uint32_t kind, const Vector_c& point, const Points_t& additional, int rank = 0,
                              int flags = 0) const {
        seltCandidate_t snap;
        snap.objectId = source.id;
        snap.point = point;
        snap.HitType = source.hitClass | kind;
        snap.nAdditionalPoint = int(std::min(additional.size(), std::size(snap.additionalPoints)));
        std::copy_n(additional.begin(), snap.nAdditionalPoint, snap.additionalPoints);
        // With tolerance 10, rank 1 and a point 5 away, fromRank is min(2, 5) = 2: the distance
        // becomes 7 and the tolerance 12. A point anywhere on a line gets 50 + 2 and falls
        // outside. The tolerance grows by the same amount, so rank worsens the order without
        // pushing a point out, and right under the pointer it costs nothing.
        const double away = seenDistance(at, point), fromRank = rank * std::min(rankStep * tolerance, away);
        snap.distance = away * (kind & (GR_HIT_NEAR | GR_HIT_LINE) ? vagueFactor : 1) + fromRank;
        // The bonus may make the distance negative, which still sorts correctly. It has to come
        // before isHit is computed, as that uses the result.
        if (flags & SELT_AXIS) snap.distance -= hardlyApart * tolerance;
        snap.tolerance = tolerance + fromRank;
        snap.rank = rank;
        snap.isHit = rules.hitsGoFirst && !(kind & anywhereOnLine) && snap.distance < onPixel * tolerance;
        snap.isSecondChoice = flags & SELT_SECOND_CHOICE;
        return snap;
    }

    // snap is a copy, so its point can be moved to the second line for another test. A crossing is
    // covered as soon as it is covered on either line.
    bool IsCovered(glSnapPoint_t snap, const std::optional<Vector_c>& onOther) const {
        if (!rules.isCovered) return false;
        if (rules.isCovered(snap)) return true;
        if (onOther) snap.point = *onOther;
        return onOther && rules.isCovered(snap);
    }

    // By insertion: "nearly equal" is no order to sort by. onOther: where a crossing lies on the second line.
    void Keep(seltCandidate_t snap, const std::optional<Vector_c>& onOther = {}) {
        // Nobody asks beyond snapIndex, so for index 2 three entries suffice. When the list is
        // full, a candidate behind the last one leaves before rules.isCovered is called for it.
        const size_t most = size_t(std::max(rules.snapIndex, 0)) + 1;
        if (found.size() == most && selt_compare_snap_candidates(snap, found.back()) > 0) return;
        snap.isCovered = IsCovered(snap, onOther);
        // A covered crossing is dropped altogether; other covered points stay only if they are
        // near the pointer, and are then ranked lower.
        if (snap.isCovered && (snap.HitType & GR_HIT_INTERSECTION || !IsNear(snap.point))) return;
        // Twins agree in the view and in depth, so two points one behind the other both remain.
        // The worse twin must be erased before the insertion, or the place would be listed twice.
        const auto twin = std::ranges::find_if(found, [&](const auto& other) {
            return seenDistance(snap.point, other.point) <= same && std::abs(snap.point.z - other.point.z) <= same;
        });
        if (twin != found.end()) {
            if (selt_compare_snap_candidates(snap, *twin) >= 0) return;
            found.erase(twin);
        }
        found.insert(std::ranges::find_if(found, [&](const auto& other) { return selt_compare_snap_candidates(snap, other) < 0; }), snap);
        if (found.size() > most) found.pop_back();
    }

    void KeepIfAccepted(const seltCandidate_t& snap) {
        if (!rules.accepts || rules.accepts(snap.point)) Keep(snap);
    }

    // Normally the pointer must be near the line, and then both ends are offered however far they
    // are. SELT_ENDS_FROM_AFAR lifts that condition in the reference pass; SELT_ENDS_AT_HAND
    // demands that the end itself be near. The axis bonus is kept only for a line seen from its
    // end.
    void Ends(const seltLineItem_t& item, uint32_t kind) {
        const bool isFromAfar = kind & GR_HIT_REFERENCE && item.flags & SELT_ENDS_FROM_AFAR;
        if (item.flags & SELT_NO_ENDS || !(isFromAfar || IsNearSegment(item.ends))) return;
        const int flags = isDegenerate(item) ? item.flags : item.flags & ~SELT_AXIS;
        // Seen from its end, both are offered: the one in front first.
        for (size_t i = 0; i < item.ends.size(); ++i)
            if (const Vector_c& end = item.ends[i]; !(item.flags & SELT_ENDS_AT_HAND) || IsNear(end))
                KeepIfAccepted(Candidate(item.source, kind, end, outlineOf(item), item.endRanks[i], flags));
    }

    // The middle is that of the straight connection between the ends, for an arc too, and the
    // pointer must be near that connection.
    void Middle(const seltLineItem_t& item, uint32_t kind) {
        if (IsNearSegment(item.ends))
            KeepIfAccepted(Candidate(item.source, kind, pointAt(item.ends, 0.5), chordOf(item), item.rank, item.flags & ~SELT_AXIS));
    }

    // The lines of this pass come first in near, then the others. Each of the first is paired with
    // all that follow it, so no pair comes twice and the others aren't crossed among themselves:
    // with 2 own and 3 others there are 4 + 3 = 7 pairs. Arcs are collected without a test, since
    // CrossCircle checks nearness itself.
    void Intersections(const seltLineItems_t& items, const seltLineItems_t& others, uint32_t kind) {
        std::vector<const seltLineItem_t*> near;
        const auto collect = [&](const seltLineItems_t& list) {
            for (const seltLineItem_t& item : list)
                if (item.arcPoint || (!isDegenerate(item) && IsNearLine(item.ends))) near.push_back(&item);
        };
        collect(items);
        const size_t own = std::min(near.size(), mostCrossing);
        collect(others);
        if (near.size() > mostCrossing) near.resize(mostCrossing);
        for (size_t i = 0; i < own; ++i)
            for (const seltLineItem_t* other : std::span(near).subspan(i + 1)) {
                const seltLineItem_t &a = *near[i], &b = *other;
                if ((a.arcPoint && b.arcPoint) || (rules.mayIntersect && !rules.mayIntersect(a.source.id, b.source.id))) continue;
                // For two straight lines the point lies on a. The call with the lines swapped,
                // further down, gives the place on b, which Keep needs to test whether it is
                // covered.
                const auto point = a.arcPoint   ? CrossCircle(b.ends, Arc_s(a))
                                   : b.arcPoint ? CrossCircle(a.ends, Arc_s(b))
                                                : seenCrossing(a.ends, b.ends, 0.01);
                if (!point) continue;
                // Where a beam crosses its end plate nobody means more than its end beside it.
                const seltSource_t& source = a.source.hitClass & GR_HIT_COMPONENT ? a.source : b.source;
                const int areAxes = a.flags & b.flags & SELT_AXIS;
                seltCandidate_t snap =
                    Candidate(source, kind, *point, joined(outlineOf(a), outlineOf(b)), areAxes ? 0 : std::max(a.rank, b.rank), areAxes);
                // The lines cross only in the view and pass each other in depth by more than the
                // tolerance.
                const bool onlySeemsSo = !a.arcPoint && !b.arcPoint && distanceToLine(*point, b.ends) > tolerance;
                if (onlySeemsSo && rules.mask & GR_HIT_BASE) snap.distance *= vagueFactor;  // in a model, one passes far behind the other
                Keep(snap, a.arcPoint || b.arcPoint ? std::nullopt : seenCrossing(b.ends, a.ends, 0.01));
            }
    }

    // Projects the line along the view into the plane of the arc and cuts the circle there. With
    // radius 5 and a foot 3 from the centre, squared is 25 - 9 = 16, so the crossings lie 4 to
    // either side of the foot. Of these the one nearer to the pointer counts. A slightly negative
    // value is taken as touching and set to 0 before the root.
    std::optional<Vector_c> CrossCircle(const Line_t& line, const Arc_s& arc) const {
        const auto a = arc.Behind(line[0]), b = arc.Behind(line[1]);
        if (!a || !b) return {};
        const Vector_c foot = footOf(arc.centre, {*a, *b});
        const double squared = Dot(arc.axisX, arc.axisX) - Dot(foot - arc.centre, foot - arc.centre);
        if (squared < -1e-6) return {};
        const Vector_c half = Normalised(*b - *a) * std::sqrt(std::max(squared, 0.0));
        const Vector_c nearer = seenDistance(at, foot + half) < seenDistance(at, foot - half) ? foot + half : foot - half;
        return IsNear(nearer) ? std::optional(nearer) : std::nullopt;
    }

    // Find calls this only when there is a previous point. The foot is computed in space and
    // needn't be near the pointer; only the line must be. A foot on the previous point itself is
    // left out, as there would be no perpendicular to show.
    void Perpendicular(const seltLineItem_t& item, uint32_t kind) {
        const Vector_c &from = *rules.previous, foot = footOf(from, item.ends);
        if (IsNearLine(seen(item.ends)) && Distance(foot, from) > same)
            Keep(Candidate(item.source, kind, foot, joined(chordOf(item), {from, foot, foot}), item.rank));
    }

    void Extensions(const seltLineItems_t& items, uint32_t pass) {
        struct Extension_s {
            Line_t line;
            Vector_c foot;
        };
        constexpr size_t most = 3;
        std::vector<Extension_s> extensions;
        seltSource_t source;
        for (const seltLineItem_t& item : items) {
            const Line_t& line = item.ends;
            // Only beyond the ends is there an extension; beside the line itself Nearest does the
            // work.
            if (isDegenerate(item) || lengthOf(line) <= 10 || !IsNearLine(line) || std::abs(parameterOf(at, seen(line)) - 0.5) <= 0.5)
                continue;
            source = item.source;
            // Lines whose directions differ by less than 0.1 radians, nearly 6 degrees, share one
            // entry, which is stretched to cover both. A new direction is added only while there
            // are fewer than three, so a crowd of lines gives no crowd of crossings.
            const auto alike = std::ranges::find_if(extensions, [&](const Extension_s& other) {
                return Dot(Normalised(line[1] - line[0]), Normalised(other.line[1] - other.line[0])) > std::cos(0.1);
            });
            if (alike != extensions.end())
                alike->line = reaching(reaching(line, alike->line[0]), alike->line[1]);
            else if (extensions.size() < most)
                extensions.push_back({line, SeenFoot(line)});
        }
        Points_t all;
        for (auto& [line, foot] : extensions) {
            // Stretched up to the foot, so that the line shown reaches the point that is offered.
            line = reaching(line, foot);
            const Points_t shown{line[1], line[0], line[0]};
            KeepIfAccepted(Candidate(source, pass | GR_HIT_EXTENSION, foot, shown));
            all = joined(all, shown);
        }
        for (size_t i = 0; i < extensions.size(); ++i)
            for (const Extension_s& other : std::span(extensions).subspan(i + 1))
                if (const auto point = seenCrossing(extensions[i].line, other.line, INFINITY))
                    KeepIfAccepted(Candidate(source, pass | GR_HIT_INTERSECTION, *point, all));
    }

    // Lengthens a line to the point's parameter but never shortens it: 1.5 gives the range 0 to
    // 1.5, -0.5 gives -0.5 to 1, and 0.4 changes nothing.
    static Line_t reaching(const Line_t& line, const Vector_c& point) {
        const double t = parameterOf(point, line);
        return {pointAt(line, std::min(t, 0.0)), pointAt(line, std::max(t, 1.0))};
    }

    void Nearest(const seltLineItem_t& item, uint32_t kind) {
        if (!item.arcPoint) {
            if (IsNearLine(item.ends) && IsBeside(item.ends))
                Keep(Candidate(item.source, kind, SeenFoot(item.ends), chordOf(item), item.rank));
            return;
        }
        // For an arc the pointer is first carried into the plane of the arc and then projected
        // onto the curve; if either fails there is no candidate.
        const Arc_s arc(item);
        const auto behind = arc.Behind(at);
        if (Vector_c point; behind && arc.ProjectPoint(*behind, point) && IsNear(point))
            Keep(Candidate(item.source, kind, point, outlineOf(item), item.rank));
    }

    void OnLine(const seltLineItem_t& item, uint32_t kind) {
        if (!IsNearLine(item.ends) || !IsBeside(item.ends)) return;
        seltCandidate_t snap = Candidate(item.source, kind, SeenFoot(item.ends), {item.ends[0], item.ends[1]}, item.rank);
        // At parameter 0.3 the pointer is nearer to the first end, so the line is stored from
        // ends[1] to ends[0]. The bool serves as the index.
        const bool isTurned = parameterOf(at, seen(item.ends)) < 0.5;  // it ends where the pointer is nearer
        snap.line[0] = item.ends[isTurned];
        snap.line[1] = item.ends[!isTurned];
        snap.hasLine = true;
        Keep(snap);
    }

    const Vector_c at;
    const double tolerance;
    const seltSnapRules_t& rules;
};

}  // namespace

// Negative when a goes first. In the same place as seen, the greater z wins, then the lower rank.
// Elsewhere visibility decides first, then a direct hit, then the flaws, and at last the distance;
// x and y only settle ties, so that the order doesn't depend on the order of input.
int selt_compare_snap_positions(const seltCandidate_t& a, const seltCandidate_t& b) {
    if (seenDistance(a.point, b.point) <= same) {
        const int nearerToUser = largerFirst(a.point.z, b.point.z);
        return nearerToUser ? nearerToUser : smallerFirst(a.rank, b.rank);
    }
    // Tuples compare from left to right and false comes before true, so an earlier flaw outweighs
    // all later ones: an exact point of second choice still beats a point anywhere on a line.
    const auto flaws = [](const glSnapPoint_t& snap) {
        const uint32_t kind = snap.HitType;
        return std::tuple{(kind & (GR_HIT_NEAR | GR_HIT_EXTENSION)) != 0, snap.isSecondChoice, !(kind & GR_HIT_REFERENCE),
                          !(kind & GR_HIT_OBJECT), !(kind & GR_HIT_POINT)};
    };
    const auto isInSight = [](const glSnapPoint_t& snap) { return !snap.isCovered && snap.distance < snap.tolerance; };
    if (a.isCovered != b.isCovered && (isInSight(a) || isInSight(b))) return a.isCovered ? 1 : -1;
    if (a.isHit != b.isHit) return a.isHit ? -1 : 1;
    const bool areInside = a.distance < a.tolerance && b.distance < b.tolerance;
    // The first result that isn't 0 decides. Flaws count only when both are within their
    // tolerance. The distances are passed in reverse, so the smaller goes first: 3 against 5 calls
    // largerFirst(5, 3), which is -1.
    for (const int order : {areInside ? smallerFirst(flaws(a), flaws(b)) : 0, largerFirst(b.distance, a.distance),
                            largerFirst(a.point.x, b.point.x), largerFirst(a.point.y, b.point.y)})
        if (order) return order;
    return 0;
}

// Breaks ties by the bits of the hit. The source bits are inverted, so that having one ranks
// before lacking it.
int selt_compare_snap_candidates(const seltCandidate_t& a, const seltCandidate_t& b) {
    const auto rank = [](uint32_t hit) { return std::tuple{~hit & snapSources, hit & snapOwners, hit & snapsOnObjects}; };
    const int order = selt_compare_snap_positions(a, b);
    return order ? order : smallerFirst(rank(a.HitType), rank(b.HitType));
}

// The reference lines are fetched once and used twice: for their own candidates, and then as
// partners with which geometry and graphic lines may cross. So they must be read before those
// passes. A pass runs only if the mask holds all of its bits.
std::vector<glSnapPoint_t> selt_find_snap_candidates(const seltSnapQuery_t& query, const seltSnapRules_t& rules,
                                                     seltPickerObjectsProviderInterface_c& provider) {
    const auto allows = [&](uint32_t bits) { return (rules.mask & bits) == bits; };
    Search_c search(query, rules);
    const auto points = [&](uint32_t kind, auto get) {
        if (allows(kind)) search.SnapToPoints((provider.*get)(query), kind);
    };
    using Provider_t = seltPickerObjectsProviderInterface_c;
    points(GR_HIT_REFERENCE | GR_HIT_POINT, &Provider_t::GetReferencePoints);
    points(GR_HIT_REFERENCE | GR_HIT_CENTER, &Provider_t::GetCenterPoints);
    points(GR_HIT_REFERENCE | GR_HIT_MIDDLE, &Provider_t::GetMiddlePoints);
    const seltLineItems_t references = allows(GR_HIT_REFERENCE) ? provider.GetReferenceLines(query) : seltLineItems_t();
    search.SnapToLines(references, GR_HIT_REFERENCE, {});
    points(GR_HIT_GEOMETRY | GR_HIT_END, &Provider_t::GetEndPoints);
    if (allows(GR_HIT_GEOMETRY)) search.SnapToLines(provider.GetGeometryLines(query), GR_HIT_GEOMETRY, references);
    if (allows(GR_HIT_BASE)) search.SnapToLines(provider.GetGraphicLines(query), GR_HIT_GEOMETRY, references);
    return {search.found.begin(), search.found.end()};
}

// The index wraps around: with 3 candidates, 4 gives the second. A negative index counts as 0. The
// pointer refers into found and is valid only as long as that vector stays unchanged.
const glSnapPoint_t* selt_get_snap_result(const std::vector<glSnapPoint_t>& found, int snapIndex) {
    return found.empty() ? nullptr : &found[std::max(snapIndex, 0) % found.size()];
}
