/*
 * Moves, stretches or splits cutting plates so that they keep their place at the edges of pieces
 * that have changed. Cutter and pieces are seen along the cutter's axis, where a piece becomes an
 * outline whose corners carry their own movement. The region common to both tells which edges the
 * cut touches; these give the bounds from which one shift is solved, and lengthening where
 * opposite edges part. Pieces that ask for the same shift are pooled, and several shifts divide
 * the cutter along its depth. Pieces before and now are paired by index, and FollowEdges expects
 * cutters still at their old place.
 */
#include "corpa/objects/edge_cuts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/end_cuts.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/place.h"
#include "corpa/objects/rules.h"
#include "geometry/convex_hull.h"
#include "geometry/polygons.h"
#include "geometry/segments.h"

using geometry::Distance, geometry::Dot, geometry::Length;

namespace model::objects {

namespace {

// The coarse limit is for touching an edge, for doubt and for the least area of a region; the fine
// one tells whether places or movements are equal.
constexpr double same = 1, alike = 0.1;

using Points_t = std::vector<Vector_c>;  // in the plane of a cut, seen along its axis

struct Corner_s {
    Vector_c at, by;
};
using Outline_t = std::vector<Corner_s>;  // of a piece as it was, counter-clockwise

// The unit vector out points away from the piece, provided that the outline runs
// counter-clockwise.
struct Edge_s {
    Vector_c a, b, byA, byB, out;

    // Movement between the ends is taken as linear: from 0 at a to 10 at b, a share of 0.3 gives
    // 3.
    Vector_c By(double share) const { return byA + (byB - byA) * share; }
};

Points_t placesOf(const Outline_t& outline) {
    Points_t places;
    for (const Corner_s& corner : outline) places.push_back(corner.at);
    return places;
}

std::vector<Edge_s> edgesOf(const Outline_t& outline) {
    std::vector<Edge_s> edges;
    for (size_t i = 0; i < outline.size(); ++i) {
        const Corner_s &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const Vector_c along = geometry::Normalised(to.at - from.at);
        // Turned clockwise, the way of an edge points out: a bottom edge along (1, 0) has (0, -1).
        // Edges of 0.1 or less are dropped, so there may be fewer edges than corners.
        if (Distance(from.at, to.at) > alike) edges.push_back({from.at, to.at, from.by, to.by, {along.y, -along.x, 0}});
    }
    return edges;
}

// A plate may begin with another corner than before, or run the other way round: those that have stayed tell.
std::vector<size_t> sameCorners(const Points_t& before, const Points_t& now) {
    const size_t count = before.size();
    std::vector<size_t> best(count), next(count);
    std::optional<ptrdiff_t> most;
    for (const bool isReversed : {false, true})
        for (size_t first = 0; first < count; ++first) {
            // Index i of before is tried against next[i] of now; with four corners, reversed and
            // first 1, that is 1, 0, 3, 2. Adding count keeps the unsigned difference from going
            // below zero.
            for (size_t i = 0; i < count; ++i) next[i] = (isReversed ? first + count - i : first + i) % count;
            ptrdiff_t staying = 0;
            for (size_t i = 0; i < count; ++i) staying += Distance(before[i], now[next[i]]) < alike;
            // A tie keeps the earlier try, so when no corner has stayed the numbering is taken as
            // unchanged.
            if (!most || staying > *most) {
                most = staying;
                best = next;
            }
        }
    return best;
}

class View_c {  // along the axis of a cut
public:
    explicit View_c(const PlateFrame_s& frame) : View_c(frame.origin, frame.normal, frame.x) {}
    View_c(const Vector_c& origin, const Vector_c& axis, const Vector_c& x)
        : axis(axis), system(geometry::CoordinateSystem(origin, x, geometry::Cross(axis, x))) {}

    Vector_c Of(const Vector_c& p) const { return flat(geometry::TransformPoint(system.toLocal, p)); }
    // A way is turned but not shifted by the origin, unlike a place.
    Vector_c WayOf(const Vector_c& way) const { return flat(geometry::TransformDirection(system.toLocal, way)); }
    Vector_c ToGlobal(const Vector_c& way) const { return geometry::TransformDirection(system.toGlobal, way); }

    Outline_t OutlineOf(const Piece_s& before, const Piece_s& now) const {  // none: it is seen from the side
        // Corners are paired by index, so a piece with another number of them has no known
        // movement. A single normal marks a plate, more of them a bar.
        if (before.corners.size() != now.corners.size()) return {};
        Outline_t outline = before.normals.size() == 1 ? ofPlate(before, now) : ofBar(before, now);
        // The outward side of an edge depends on this order. A corner holds its own movement, so
        // reversing does not mix them up.
        if (geometry::AreaVector(placesOf(outline)).z < 0) std::ranges::reverse(outline);
        return outline;
    }

    const Vector_c axis;

private:
    static Vector_c flat(const Vector_c& p) { return {p.x, p.y, 0}; }

    Outline_t ofPlate(const Piece_s& before, const Piece_s& now) const {
        // A cosine: a plate whose normal leans more than about 45 degrees from the axis counts as
        // seen from the side.
        constexpr double steepest = 0.7;
        if (std::abs(Dot(before.normals[0], axis)) < steepest) return {};
        Points_t was, is;
        for (size_t i = 0; i + 1 < before.corners.size(); i += 2) {  // one on each face
            was.push_back(Of(before.corners[i]));
            is.push_back(Of(now.corners[i]));
        }
        const std::vector<size_t> which = sameCorners(was, is);
        Outline_t outline;
        // Measured to the matched corner; with the same index instead, mere renumbering would look
        // like movement.
        for (size_t i = 0; i < was.size(); ++i) outline.push_back({was[i], is[which[i]] - was[i]});
        return outline;
    }

    // One that has turned about its own axis leaves its cuts where they are.
    static bool isRolled(const Piece_s& before, const Piece_s& now) {
        // The first normal must keep its line while the second does not. Absolute values let a
        // flipped normal pass as unturned.
        const auto cosine = [&](size_t i) { return std::abs(Dot(before.normals[i], now.normals[i])); };
        return cosine(0) > 1 - 1e-9 && cosine(1) < 1 - 1e-9;
    }

    // Corners 0 to 3 are one end and 4 to 7 the other: corner 6 gives the mean of 4 and 7. That is
    // the middle as long as those two lie diagonally.
    static Vector_c middleOfEnd(const Piece_s& bar, size_t corner) {
        const size_t first = corner < 4 ? 0 : 4;
        return (bar.corners[first] + bar.corners[first + 3]) / 2;
    }

    Outline_t ofBar(const Piece_s& before, const Piece_s& now) const {
        Points_t places;
        for (size_t i = 0; i < before.corners.size(); ++i) {
            places.push_back(Of(before.corners[i]));
            // The depth is not needed here, so z carries the corner's index through the hull,
            // which drops and reorders points. It is flattened away again below.
            places.back().z = double(i);
        }
        Outline_t outline;
        for (const Vector_c& corner : geometry::HullInPlan(places)) {
            const size_t i = size_t(corner.z);
            // Corners of a rolled bar swing round its axis, so the shift of the middle of their
            // end is taken instead.
            const Vector_c by =
                isRolled(before, now) ? Of(middleOfEnd(now, i)) - Of(middleOfEnd(before, i)) : Of(now.corners[i]) - flat(corner);
            outline.push_back({flat(corner), by});
        }
        return outline;
    }

    const geoTransformation_t system;
};

// What a cut takes away, by the corners of that
Points_t regionOf(const Points_t& cut, const Outline_t& piece) {
    const Points_t whole = placesOf(piece);
    const auto isWithin = [](const Vector_c& p, const Points_t& outline) {
        // The border counts as inside, so a cut that ends right on an edge keeps its corners
        // there.
        for (size_t i = 0; i < outline.size(); ++i)
            if (geometry::DistanceToSegment(p, outline[i], outline[(i + 1) % outline.size()]) < alike) return true;
        return geometry::IsInPlan(p, outline);
    };
    // Gathers the cut's corners in the piece, the piece's corners in the cut, and the crossings of
    // their sides. The points are unordered and may repeat.
    Points_t region;
    std::ranges::copy_if(cut, std::back_inserter(region), [&](const Vector_c& p) { return isWithin(p, whole); });
    std::ranges::copy_if(whole, std::back_inserter(region), [&](const Vector_c& p) { return isWithin(p, cut); });
    for (size_t i = 0; i < cut.size(); ++i)
        for (size_t j = 0; j < whole.size(); ++j) {
            const Vector_c &a = cut[i], u = cut[(i + 1) % cut.size()] - a, &b = whole[j], v = whole[(j + 1) % whole.size()] - b;
            const double turn = u.x * v.y - u.y * v.x;
            if (std::abs(turn) < 1e-9) continue;
            const Vector_c way = b - a;
            // For a side from (0, 0) to (10, 0) and one from (4, -5) to (4, 5), turn is 100, s 0.4
            // and t 0.5, so they cross at (4, 0).
            const double s = (way.x * v.y - way.y * v.x) / turn, t = (way.x * u.y - way.y * u.x) / turn;
            if (s >= 0 && s <= 1 && t >= 0 && t <= 1) region.push_back(a + u * s);
        }
    // The hull merely measures: a cut that just grazes the piece leaves next to no area and counts
    // as not cutting.
    const Points_t hull = geometry::HullInPlan(region);
    return std::abs(geometry::AreaVector(hull).z) > same ? region : Points_t();
}

struct Touched_s {
    Edge_s edge;
    double goes = 0;       // out of the piece, where it is cut
    double before = same;  // so far from it the cut may end and still belongs to it
};

double distanceTo(const Edge_s& edge, const Points_t& region) {
    double least = std::numeric_limits<double>::max();
    for (const Vector_c& p : region) least = std::min(least, geometry::DistanceToSegment(p, edge.a, edge.b));
    return least;
}

// An edge may turn, so its movement is read at the mean place of the points near it: for shares
// 0.2 and 0.4, at 0.3. Reach is exclusive.
std::vector<Touched_s> touchedBy(const Points_t& region, const Outline_t& piece, double reach = same) {
    std::vector<Touched_s> touched;
    for (const Edge_s& edge : edgesOf(piece)) {
        double share = 0;
        int count = 0;
        for (const Vector_c& p : region)
            if (geometry::DistanceToSegment(p, edge.a, edge.b) < reach) {
                share += geometry::PlaceOnSegment(p, edge.a, edge.b);
                ++count;
            }
        if (count) touched.push_back({edge, Dot(edge.By(share / count), edge.out)});
    }
    return touched;
}

bool areOpposite(const Edge_s& one, const Edge_s& other) { return Dot(one.out, other.out) < -0.9; }

// What reaches no edge, but lies beside one and far from the opposite one, belongs to that.
std::vector<Touched_s> besideWhich(const Points_t& region, const Outline_t& piece, bool& isInDoubt) {
    constexpr double beside = 100;
    const std::vector<Edge_s> edges = edgesOf(piece);
    std::vector<Touched_s> owners = touchedBy(region, piece, beside);
    std::erase_if(owners, [&](const Touched_s& one) {
        const auto isNearToo = [&](const Edge_s& other) {
            // An edge 40 away loses the cut when the opposite one is 70 away, but keeps it at 90.
            return areOpposite(one.edge, other) && distanceTo(other, region) < 2 * distanceTo(one.edge, region);
        };
        // The ends of a turning edge go out by different amounts, so it gives no single distance
        // to keep.
        const bool turns = std::abs(Dot(one.edge.byA - one.edge.byB, one.edge.out)) > alike;
        const auto other = std::ranges::find_if(edges, isNearToo);
        if (!turns && other == edges.end()) return false;
        // Outward directions are opposed, so edges that move together cancel out: 20 and -20 give
        // 0. When turns is true, other may be the end, and the short circuit keeps it from being
        // read.
        isInDoubt |= turns || std::abs(one.goes + Dot(other->byA, other->out)) > same;
        return true;
    });
    return owners;
}

struct Kind_s {  // of a part
    bool isSteel = true;
    Vector_c bar = {};  // the way of a steel member
    Vector_c up = {};

    // Those in concrete are as high as they are, as a door is.
    bool HasLengthTo(const Edge_s& edge) const {
        // For steel the edge must face along the bar, within about 26 degrees, unless no bar is
        // given; in concrete, edges that face up or down are excluded.
        const double along = std::abs(Dot(edge.out, isSteel ? bar : up));
        return isSteel ? Length(bar) == 0 || along > 0.9 : along < 0.9;
    }
};

// What runs over nearly the whole length between two edges, as half a flange that is cut off but for its end, keeps its distance from both.
std::vector<Touched_s> nearlyTouchedBy(const Points_t& region, const Outline_t& piece, const Kind_s& kind, bool& isInDoubt) {
    constexpr double near = 500;  // as holes
    const std::vector<Edge_s> edges = edgesOf(piece);
    std::vector<Touched_s> found;
    // Without a limit on reach every edge comes back, with its movement at the mean place of the
    // region.
    for (const Touched_s& one : touchedBy(region, piece, std::numeric_limits<double>::max())) {
        const Vector_c& out = one.edge.out;
        const double gap = distanceTo(one.edge, region);
        // Edges nearer than this are found by touchedBy already and would be bound twice.
        if (gap < same || !kind.HasLengthTo(one.edge)) continue;
        const auto [least, most] = std::ranges::minmax(region, {}, [&out](const Vector_c& p) { return Dot(p, out); });
        const double length = Dot(most - least, out);
        const auto other = std::ranges::find_if(edges, [&](const Edge_s& edge) {
            const double beyond = distanceTo(edge, region);
            // Both gaps together must be under a third of the region's length: 100 and 100 pass
            // for a length of 1000, 150 and 200 do not. In concrete the cut must touch the
            // opposite edge.
            return areOpposite(one.edge, edge) && 3 * (gap + beyond) < length && (kind.isSteel || beyond < same);
        });
        if (other == edges.end()) continue;
        // Twice the gap lets lengthen catch the corners that stop short of the edge. From 500 on
        // the cut is not tied to it, and differing movement is reported as doubt.
        if (gap < near)
            found.push_back({one.edge, one.goes, 2 * gap});
        else
            isInDoubt |= std::abs(one.goes + Dot(other->byA, other->out)) > same;
    }
    return found;
}

struct Way_s {  // of a cut, for one piece
    Vector_c by;
    std::vector<Touched_s> longer = {};  // it goes on to these edges, or beyond
    bool isInDoubt = false;              // it lies between edges of which only some have moved
};

class Follower_c {
public:
    Follower_c(const Points_t& region, const Outline_t& piece, const Kind_s& kind) : region(region), piece(piece), kind(kind) {}

    Way_s WayOfHoles() const {  // in a plate of steel
        Way_s way;
        const std::vector<Touched_s> owners = besideWhich(region, piece, way.isInDoubt);
        std::vector<Bound_s> bounds;
        for (const Touched_s& one : owners) bounds.push_back({one.edge.out, one.goes, &one.edge});
        way.by = solved(bounds);
        return way;
    }

    Way_s Way() const {
        Way_s way;
        std::vector<Touched_s> touched = touchedBy(region, piece);
        std::ranges::copy(nearlyTouchedBy(region, piece, kind, way.isInDoubt), std::back_inserter(touched));
        // Bounds point into touched, so both kinds of edges must be in it before the first bound
        // is made.
        std::vector<Bound_s> bounds;
        for (const Touched_s& one : touched) {
            const auto opposite = std::ranges::find_if(touched, [&](const Touched_s& other) { return areOpposite(one.edge, other.edge); });
            const bool isPair = opposite != touched.end(), goAlike = isPair && std::abs(one.goes + opposite->goes) < alike;
            // Opposite edges that part cannot both be followed by a shift, so the cut is held
            // still in that direction and its ends are moved instead. With 50 and -50 the whole
            // cut shifts by 50; with 50 and 0 one end is lengthened.
            bounds.push_back({one.edge.out, isPair && !goAlike ? 0 : one.goes, &one.edge});
            const bool endsBefore = one.before > same;
            // A cut that reaches the edge still covers it when the edge draws back, so it grows
            // but does not shrink. One that ends before it follows both ways, to keep its gap.
            if (isPair && !goAlike && (endsBefore ? std::abs(one.goes) : one.goes) > alike) way.longer.push_back(one);
        }
        way.by = solved(bounds);
        return way;
    }

private:
    struct Bound_s {
        Vector_c out;
        double goes;
        const Edge_s* edge;
    };

    Vector_c solved(const std::vector<Bound_s>& bounds) const {
        if (bounds.empty()) {
            // No edge binds the cut, so its way is put together from two free directions, along
            // and across the first edge.
            const Vector_c along = edgesOf(piece)[0].b - edgesOf(piece)[0].a, x = geometry::Normalised(along), y{-x.y, x.x, 0};
            return x * freeWay(x) + y * freeWay(y);
        }
        const Bound_s& first = bounds[0];
        const Vector_c aside{-first.out.y, first.out.x, 0};
        const auto turn = [&](const Bound_s& other) { return std::abs(Dot(other.out, aside)); };
        // The bound most nearly square to the first gives the steadiest solution; further ones
        // have no say.
        const Bound_s& second = *std::ranges::max_element(bounds, {}, turn);
        constexpr double least = 0.3;
        // Finds the shift that meets both bounds. With out (1, 0) going 10 and out (0.6, 0.8)
        // going 14, aside gets (14 - 6) / 0.8 = 10, so the shift is (10, 10).
        if (turn(second) > least)
            return first.out * first.goes + aside * ((second.goes - Dot(second.out, first.out) * first.goes) / Dot(second.out, aside));
        const double ofEdge = Dot(first.edge->byA, aside);
        // Along the edge itself the cut goes with it if both its ends have slid alike; otherwise
        // the piece as a whole decides.
        const bool goesWhole = std::abs(Dot(first.edge->byB, aside) - ofEdge) < alike;
        return first.out * first.goes + aside * (goesWhole ? ofEdge : freeWay(aside));
    }

    // In a direction in which no edge holds it
    double freeWay(const Vector_c& along) const {
        const auto at = [&](const Vector_c& p) { return Dot(p, along); };
        const auto outermost = [&](double sign) {
            const Corner_s& end = *std::ranges::max_element(piece, {}, [&](const Corner_s& corner) { return sign * at(corner.at); });
            return std::pair(at(end.at), at(end.by));
        };
        const auto [high, highBy] = outermost(1);
        const auto [low, lowBy] = outermost(-1);
        // Both extremes have gone the same way, so the piece has shifted as a whole in this
        // direction.
        if (std::abs(highBy - lowBy) < alike) return highBy;
        constexpr double nearEnd = 500;  // as holes
        const auto [least, most] = std::ranges::minmax(region, {}, at);
        const double toLow = at(least) - low, toHigh = high - at(most);
        const bool isAlongBar = std::abs(Dot(along, kind.bar)) > 0.9;
        // Near an end of a bar the cut goes with that end: on a bar from 0 to 6000, one from 5600
        // to 5900 follows the high end, one around 3000 stays. Below 1000 the ends are too close
        // to tell apart.
        if (!isAlongBar || high - low < 2 * nearEnd || std::min(toLow, toHigh) > nearEnd) return 0;
        return toLow < toHigh ? lowBy : highBy;
    }

    // These are references, so region, outline and kind must be named objects that outlive the
    // follower.
    const Points_t& region;
    const Outline_t& piece;
    const Kind_s& kind;
};

// Its corners at that edge go on along the sides on which they lie.
void lengthen(Points_t& cut, const Touched_s& end) {
    const auto beyond = [&](const Vector_c& p) { return Dot(p - end.edge.a, end.edge.out); };
    // Neighbours are read from this copy, as cut changes during the loop and would bend the sides.
    const Points_t before = cut;
    const size_t count = before.size();
    for (size_t i = 0; i < count; ++i) {
        if (beyond(before[i]) < -end.before) continue;
        Vector_c way = end.edge.out;
        for (const size_t next : {(i + 1) % count, (i + count - 1) % count}) {
            constexpr double flattest = 0.1;
            const Vector_c side = geometry::Normalised(before[i] - before[next]);
            // A side that comes from within the piece sets the slope, unless it runs almost
            // parallel to the edge, where the step would become huge.
            if (beyond(before[next]) < -end.before && Dot(side, end.edge.out) > flattest) way = side;
        }
        // The division makes the advance across the edge exact: along (0.6, 0.8) towards (0, 1),
        // going 40 takes a step of 50, that is (30, 40).
        cut[i] += way * (end.goes / Dot(way, end.edge.out));
    }
}

// Starts inside out, so the first range added replaces both limits.
struct Range_s {
    double low = std::numeric_limits<double>::max(), high = std::numeric_limits<double>::lowest();

    void Add(const Range_s& other) {
        low = std::min(low, other.low);
        high = std::max(high, other.high);
    }
    bool Overlaps(const Range_s& other) const { return std::min(high, other.high) - std::max(low, other.low) > alike; }
};

Range_s rangeOf(const Piece_s& piece, const Vector_c& axis) {
    Range_s range;
    for (const Vector_c& corner : piece.corners) range.Add({Dot(corner, axis), Dot(corner, axis)});
    return range;
}

// Corners keep the order of the contour, since apply writes them back by index. The range is depth
// along the axis, measured from the global origin like that of the pieces.
struct Cutter_s {
    explicit Cutter_s(const PlateFrame_s& frame, const db_part_s& cut) : view(frame) {
        const double origin = Dot(frame.origin, frame.normal);
        range = {origin + frame.from, origin + frame.to};
        for (const db_corner_s& corner : cut.contour) corners.push_back(view.Of(corner.p));
    }

    Points_t RegionIn(const Piece_s& before, const Outline_t& outline) const {
        return outline.size() > 2 && range.Overlaps(rangeOf(before, view.axis)) ? regionOf(corners, outline) : Points_t();
    }

    View_c view;
    Range_s range;
    Points_t corners;
};

std::optional<Cutter_s> cutterOf(int id) {
    const auto* const cut = read<db_part_s>(id);
    PlateFrame_s frame;
    if (!cut || !isPlate(*cut) || !PlacePlate(*cut, frame)) return {};
    return Cutter_s(frame, *cut);
}

struct Share_s {  // of a cut: what goes the same way
    Way_s way;
    Range_s range;
};

std::vector<Share_s> sharesOf(const Cutter_s& cutter, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now, bool isSteel) {
    // With several pieces, or a plate, there is no bar direction, and freeWay then keeps a cut in
    // place where the ends differ.
    const bool isBar = isSteel && before.size() == 1 && before[0].normals.size() > 1;
    const Kind_s kind{isSteel, isBar ? cutter.view.WayOf(before[0].normals[0]) : Vector_c(), cutter.view.WayOf({0, 0, 1})};
    std::vector<Share_s> shares;
    for (size_t i = 0; i < before.size(); ++i) {
        const Outline_t outline = cutter.view.OutlineOf(before[i], now[i]);
        const Points_t region = cutter.RegionIn(before[i], outline);
        if (region.empty()) continue;
        const Follower_c follower(region, outline, kind);
        // A cut in a steel plate that touches no edge is placed like a hole, by the edge it lies
        // beside.
        const bool isAsHoles = isSteel && before[i].normals.size() == 1 && touchedBy(region, outline).empty();
        Way_s way = isAsHoles ? follower.WayOfHoles() : follower.Way();
        way.isInDoubt &= !isAsHoles;  // an opening may well stay
        const Range_s range = rangeOf(before[i], cutter.view.axis);
        // Pieces that agree on the shift share one part of the cutter, even if they lengthen it at
        // different edges.
        const auto same = std::ranges::find_if(shares, [&](const Share_s& one) { return Distance(one.way.by, way.by) < alike; });
        if (same == shares.end()) {
            shares.push_back({std::move(way), range});
            continue;
        }
        same->range.Add(range);
        std::ranges::move(way.longer, std::back_inserter(same->way.longer));
        same->way.isInDoubt |= way.isInDoubt;
    }
    // Both the overlap check and divide compare neighbours and need this order.
    std::ranges::sort(shares, {}, [](const Share_s& one) { return one.range.low; });
    return shares;
}

void apply(int id, const Cutter_s& cutter, const Way_s& way) {
    Points_t corners = cutter.corners;
    // Lengthening is worked out before the shift, while corners and edges are both at their old
    // places.
    for (const Touched_s& end : way.longer) lengthen(corners, end);
    ShiftCutter(id, cutter.view.ToGlobal(way.by));
    if (way.longer.empty()) return;
    // Read after ShiftCutter, as an earlier copy would write back the state before it. Just the
    // extra step of each corner is added, on top of the shift.
    db_part_s cut = *read<db_part_s>(id);
    for (size_t i = 0; i < corners.size(); ++i) cut.contour[i].p += cutter.view.ToGlobal(corners[i] - cutter.corners[i]);
    db().Update(cut);
}

int copyOf(int id) {
    db_part_s copy = *read<db_part_s>(id);
    const Vector_c start = pointAt(copy.start), end = pointAt(copy.end);
    // The ends are handed over as coordinates, so the copy does not refer to the original's
    // points.
    copy.start = copy.end = 0;
    const int made = InsertPart(copy, start, end);
    if (made) CopyPlanes(id, made);
    if (made) IsPieceOf(made, id);
    return made;
}

// Each leg has its own piece of the cut then.
void divide(int id, const Cutter_s& cutter, const std::vector<Share_s>& shares) {
    Ids_t pieces{id};
    while (pieces.size() < shares.size()) pieces.push_back(copyOf(id));
    // The copies exist by now; made later, they would take over a depth and contour already
    // changed.
    double from = cutter.range.low;
    for (size_t i = 0; i < shares.size(); ++i) {
        const bool isLast = i + 1 == shares.size();
        // Neighbours meet halfway between their shares: for a cutter from 0 to 300 and shares 10
        // to 20 and 280 to 290, at 150. The outer limits stay as they were.
        const double to = isLast ? cutter.range.high : (shares[i].range.high + shares[i + 1].range.low) / 2;
        // Passes how far each limit moves, not where it goes: here 0 and -150 for the first piece,
        // 150 and 0 for the second.
        Deepen(pieces[i], from - cutter.range.low, to - cutter.range.high);
        apply(pieces[i], cutter, shares[i].way);
        from = to;
    }
}

}  // namespace

// The ids must belong to existing parts. False means that some cutter was in doubt; it may have
// been moved all the same.
bool FollowEdges(const Ids_t& cutters, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now) {
    bool isDecided = true;
    if (before == now || before.size() != now.size()) return isDecided;
    for (const int id : cutters) {
        const std::optional<Cutter_s> cutter = cutterOf(id);
        const auto* const part = read<db_part_s>(read<db_part_s>(id)->part);
        const std::vector<Share_s> shares =
            cutter && part ? sharesOf(*cutter, before, now, !isConcretePart(*part)) : std::vector<Share_s>();
        // The lock is asked about last, so a cutter that has nothing to follow does not raise it.
        if (shares.empty() || productmodel::RefuseLocked(id)) continue;
        isDecided &= std::ranges::none_of(shares, [](const Share_s& one) { return one.way.isInDoubt; });
        // Shares that overlap in depth cannot be cut apart, so such a cutter is left as it is and
        // reported as undecided.
        const auto overlap = [](const Share_s& one, const Share_s& next) { return one.range.high > next.range.low; };
        if (shares.size() == 1)
            apply(id, *cutter, shares[0].way);
        else if (std::ranges::adjacent_find(shares, overlap) == shares.end())
            divide(id, *cutter, shares);
        else
            isDecided = false;
    }
    return isDecided;
}

// Needs at least one hole. Gives no movement if the plate cannot be matched, and nothing if the
// edges leave it in doubt.
std::optional<Vector_c> WayOfHoles(const std::vector<Vector_c>& holes, const Piece_s& before, const Piece_s& now) {
    const View_c view({}, before.normals[0], geometry::Normalised(before.corners[2] - before.corners[0]));
    const Outline_t outline = view.OutlineOf(before, now);
    if (outline.size() < 3) return Vector_c();
    Points_t places;
    for (const Vector_c& hole : holes) places.push_back(view.Of(hole));
    const Kind_s kind;
    const Way_s way = Follower_c(places, outline, kind).WayOfHoles();
    return way.isInDoubt ? std::nullopt : std::optional(view.ToGlobal(way.by));
}

Vector_c WayOfPlane(const db_cut_s& plane, const Piece_s& before, const Piece_s& now) {
    constexpr double far = 1e6;
    const Vector_c out = OutOf(plane), &axis = before.normals[0];
    // A plane that faces within 60 degrees of the first normal is left alone.
    if (std::abs(Dot(out, axis)) > 0.5) return {};
    const Vector_c away = geometry::Normalised(out - axis * Dot(out, axis));
    const View_c view(plane.p[0], axis, away);
    const Outline_t outline = view.OutlineOf(before, now);
    // The plane becomes a huge rectangle on its outer side, with x pointing out, so the same
    // region test serves as for cutters.
    const Points_t region = outline.size() > 2 ? regionOf({{0, -far, 0}, {far, -far, 0}, {far, far, 0}, {0, far, 0}}, outline) : Points_t();
    const Kind_s kind;
    return region.empty() ? Vector_c() : view.ToGlobal(Follower_c(region, outline, kind).Way().by);
}

// Gives indices into before, and none if the id cannot be read as a cutting plate; now must be at
// least as long.
std::vector<size_t> PiecesCutBy(int id, const std::vector<Piece_s>& before, const std::vector<Piece_s>& now) {
    std::vector<size_t> found;
    const std::optional<Cutter_s> cutter = cutterOf(id);
    for (size_t i = 0; cutter && i < before.size(); ++i)
        if (!cutter->RegionIn(before[i], cutter->view.OutlineOf(now[i], now[i])).empty()) found.push_back(i);
    return found;
}

Reached_s EndsReachedBy(int id, const std::vector<Piece_s>& pieces, const Vector_c& along) {
    const db_part_s& cut = *read<db_part_s>(id);
    Range_s own, whole;
    for (const Piece_s& piece : PiecesOf(cut, pointAt(cut.start), pointAt(cut.end))) own.Add(rangeOf(piece, along));
    for (const Piece_s& piece : pieces) whole.Add(rangeOf(piece, along));
    // Low end first, then high, with a tolerance of 1: for pieces from 0 to 6000, a cutter from
    // 5000 to 5999.5 gives false and true.
    return {own.low<whole.low + same, own.high> whole.high - same};
}

std::vector<Cut_e> WhatItCuts(int id, const std::vector<Piece_s>& pieces) {
    std::vector<Cut_e> found(pieces.size(), Cut_e::Nothing);
    const std::optional<Cutter_s> cutter = cutterOf(id);
    for (size_t i = 0; cutter && i < pieces.size(); ++i) {
        // The piece is paired with itself, since its shape is wanted and not a movement.
        const Outline_t outline = cutter->view.OutlineOf(pieces[i], pieces[i]);
        const Points_t region = cutter->RegionIn(pieces[i], outline);
        if (region.empty()) continue;
        const std::vector<Touched_s> touched = touchedBy(region, outline);
        const bool isThrough = std::ranges::any_of(touched, [&](const Touched_s& one) {
            return std::ranges::any_of(touched, [&](const Touched_s& other) { return areOpposite(one.edge, other.edge); });
        });
        // Touching two opposite edges outranks touching one; a piece outside the cut keeps Nothing
        // from the start.
        found[i] = touched.empty() ? Cut_e::Opening : isThrough ? Cut_e::Through : Cut_e::Notch;
    }
    return found;
}

}  // namespace model::objects
