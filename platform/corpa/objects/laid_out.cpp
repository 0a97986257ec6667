/*
 * Corrects where the points of reinforcement go when their part, or one beside it, gets other
 * faces. The constructor picks the axes of the leg that holds the bars and the neighbours they
 * reach into. Take then replaces the shift of a point along the x axis alone: by that of the
 * nearest edge, else by that of a neighbour in which it lies, else by a line noted before. Where
 * none applies, or the part is of a kind left out, the given place comes back unchanged.
 */
#include "corpa/objects/laid_out.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "corpa/objects/bars.h"
#include "corpa/objects/bars_at_openings.h"

using geometry::Dot;

namespace model::objects {

namespace {

struct Faces_s {  // of a part in one direction, and how far they have gone
    double low, high, byLow, byHigh;

    Faces_s(const Shapes_t& before, const Shapes_t& now, const Shape_s& axes) {
        const geometry::Extrema_c was = BoxOf(before, axes), is = BoxOf(now, axes);
        low = was.min.x;
        high = was.max.x;
        byLow = is.min.x - low;
        byHigh = is.max.x - high;
    }
    // Faces gone by 200 and 300 give 200; -100 and 100, or one face that stays, give 0.
    double OfWhole() const {
        if (byLow * byHigh <= 0) return 0;  // it only gets wider
        return std::abs(byLow) < std::abs(byHigh) ? byLow : byHigh;
    }
};

}  // namespace

void MovedLines_c::Note(const BayShift_c& by, const Vector_c& direction) { all.push_back({direction, by}); }

std::optional<double> MovedLines_c::WayOf(const Vector_c& place, const Vector_c& direction, const Shapes_t& before,
                                          const Shapes_t& now) const {
    for (const Lines_s& lines : all) {
        const double along = Dot(lines.direction, direction);
        if (std::abs(along) < 0.9999) continue;
        const Faces_s faces(before, now, {{}, lines.direction, {}, {}, {}, {}});
        const double by = lines.by.Nearest(Dot(place, lines.direction));
        // A part that went as a whole takes no line, and a line must lie within what the faces
        // did: with faces gone by 0 and 600, a line gone by 300 fits and one gone by 700 doesn't.
        if (std::abs(faces.byLow - faces.byHigh) < 1 || by < std::min(faces.byLow, faces.byHigh) - 1 ||
            by > std::max(faces.byLow, faces.byHigh) + 1)
            continue;
        return along > 0 ? by : -by;
    }
    return {};
}

LaidOut_c::LaidOut_c(const db_rebar_s& bars, const Change_s& own, const std::vector<Change_s>& around, const MovedLines_c& lines,
                     bool areStarters)
    : bars(bars), own(own), lines(lines), areStarters(areStarters), last(LastOfRow(bars)) {
    const std::vector<Vector_c>& first = bars.polygons[0].points;
    const size_t leg = NearestLeg(own.before, (first.front() + first.back()) / 2);
    axes = own.before[leg];
    if (!axes.corners.empty()) {  // along the row
        const Vector_c row = last.empty() ? Vector_c() : geometry::Normalised(last[0] - first[0]);
        // The x axis must run along the row, so the two are swapped if y does. A slanting row, or
        // none, leaves before `isKnown` is set.
        if (std::abs(Dot(row, axes.y)) > 0.9999) std::swap(axes.x, axes.y);
        if (std::abs(Dot(row, axes.x)) < 0.9999) return;
    }
    if (std::abs(axes.x.z) > 0.5 || own.before.size() > 1 || IsTurned(own.before[leg], own.now[leg])) return;
    isKnown = true;
    // Pointers into `around` are kept, so it must outlive this object.
    for (const Change_s& one : around)
        if (std::ranges::any_of(first, [&](const Vector_c& p) { return !IsInside(own.before, p) && IsInside(one.before, p); }))
            reached.push_back(&one);
}

// Of what lies between two places along the part.
std::optional<LaidOut_c::Edge_s> LaidOut_c::edgeAt(const std::vector<Vector_c>& bar, double low, double high, double reach) const {
    std::optional<Edge_s> nearest;
    double least = reach;
    const auto add = [&](double edge, double by, bool isKept) {
        const double distance = ToNearest(edge, low, high);
        const bool isAsNear = nearest && distance > least - 1;
        // Edges within 1 of each other count as equally near, and of these the smaller shift wins.
        // A bar midway between faces gone by -50 and 50 gets 0.
        if (distance > least + 1 || (isAsNear && std::abs(by) > std::abs(nearest->by))) return;
        if (isAsNear && by * nearest->by < 0) {  // in the middle of a wall that gets thicker
            nearest->by = 0;
            return;
        }
        least = distance;
        nearest = {by, isKept};
    };
    geometry::Extrema_c box;
    for (const Vector_c& p : bar) box.Add(axes.ToLocal(p));
    const Faces_s its(own.before, own.now, axes);
    // The part's own faces are marked as kept, at which Take leaves the place it was given.
    add(its.low, its.byLow, true);
    add(its.high, its.byHigh, true);
    for (const Change_s* const other : reached) {
        const Faces_s faces(other->before, other->now, axes);
        add(faces.low, faces.byLow, areStarters);
        add(faces.high, faces.byHigh, areStarters);
        for (const Change_s& opening : other->openings) {
            const geometry::Extrema_c hole = BoxOf(opening.before, axes);
            const Faces_s edges(opening.before, opening.now, axes);
            // An opening that the bar doesn't overlap, seen along x, has no say.
            const bool isBeside = hole.min.y < box.max.y && hole.max.y > box.min.y && hole.min.z < box.max.z && hole.max.z > box.min.z;
            if (!isBeside) continue;
            add(edges.low, edges.byLow, false);
            add(edges.high, edges.byHigh, false);
        }
    }
    return nearest;
}

std::optional<double> LaidOut_c::wayBetween(double low, double high) const {
    constexpr double widest = 1000;  // of what a bar lies in the middle of
    const double middle = (low + high) / 2;
    for (const Change_s* const other : reached) {
        const Faces_s faces(other->before, other->now, axes);
        if (faces.high - faces.low < widest && middle > faces.low && middle < faces.high) return faces.OfWhole();
    }
    return lines.WayOf(axes.origin + axes.x * middle, axes.x, own.before, own.now);
}

Vector_c LaidOut_c::Take(size_t polygon, size_t point, const Vector_c& from, Vector_c to, const std::vector<Vector_c>& withOpening) const {
    const size_t shapes = size_t(ShapeCount(bars));
    // Past the shapes, point 0 is measured on the first bar and later points on the last one of
    // the row.
    const std::vector<Vector_c>& bar = polygon < shapes ? bars.polygons[polygon].points
                                       : point > 0      ? (last.empty() ? bars.polygons[shapes - 1].points : last)
                                                        : bars.polygons[0].points;
    const auto isAlong = [&](const Vector_c& way) { return std::abs(Dot(way, axes.x)) > 0.7; };
    if (!isKnown || std::ranges::any_of(withOpening, isAlong)) return to;
    const auto placeOf = [this](const Vector_c& p) { return axes.ToLocal(p).x; };
    const double at = placeOf(from), low = placeOf(std::ranges::min(bar, {}, placeOf)), high = placeOf(std::ranges::max(bar, {}, placeOf));
    // A tie with an edge near both ends takes each point by itself and so can widen; a short bent
    // bar is taken as one stretch from `low` to `high`, so that its points share one shift.
    const bool isTie = high - low > 1 && edgeAt(bar, low, low, LargestCover) && edgeAt(bar, high, high, LargestCover),  // round a wall
        isOnePiece = !isTie && (polygon >= shapes || (bar.size() > 2 && high - low < LongestLeg));  // bent bars keep their legs
    const auto [first, second] = isOnePiece ? std::pair(low, high) : std::pair(at, at);
    const Faces_s its(own.before, own.now, axes);
    if (second < its.low - 1 || first > its.high + 1) {                      // past its end, with which it goes
        const bool isLeftBehind = high < its.low - 1 || low > its.high + 1;  // by a wall that got shorter before its footing
        // Only a bar wholly outside the part looks for an edge here; one that merely sticks out
        // stays as given.
        if (const std::optional<Edge_s> edge = isLeftBehind ? edgeAt(bar, first, second, BesideEdge) : std::nullopt)
            to += axes.x * (edge->by - Dot(to - from, axes.x));
        return to;
    }
    const std::optional<Edge_s> edge = edgeAt(bar, first, second, BesideEdge);
    if (edge && edge->isKept) return to;
    const std::optional<double> way = edge ? edge->by : wayBetween(first, second);
    // The shift so far is taken off first: if `to` already went 120 along x and the edge went 200,
    // 80 is added.
    if (way) to += axes.x * (*way - Dot(to - from, axes.x));
    return to;
}

}  // namespace model::objects
