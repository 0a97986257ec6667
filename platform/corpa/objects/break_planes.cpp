/*
 * Turns a line drawn on concrete into the four corners of a joint, and tells whether such a line
 * parts lifts. Line_c first settles on which leg the line lies, then measures the concrete as
 * extents from the line's start. BreakThrough tries the plane along the view and falls back to the
 * smallest one along the axes of the parts or the leg; both results pass through onlyInConcrete.
 * Hulls come in global coordinates while planes are in the current system, so points are converted
 * in between.
 */
#include "corpa/objects/break_planes.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "corpa/objects/access.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/hull.h"
#include "corpa/objects/part_shapes.h"
#include "corpa/objects/place.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

using geometry::Cross, geometry::Dot, geometry::Normalised;

// It starts inverted, so the first point sets both ends. Without points Size() is negative and
// HasInside() false.
struct Extent_s {  // of concrete, from a point
    double low = std::numeric_limits<double>::max(), high = -low;

    double Size() const { return high - low; }
    bool HasInside(double at) const { return low < at - PointTolerance && high > at + PointTolerance; }
    bool Touches(double from, double to) const { return low < to + 1 && high > from - 1; }
};

using Points_t = std::vector<Vector_c>;

// `way` needs a length of 1, or the distances come out scaled.
Extent_s extentOf(const Points_t& points, const Vector_c& from, const Vector_c& way) {
    Extent_s found;
    for (const Vector_c& p : points) {
        const double at = Dot(p - from, way);
        found.low = std::min(found.low, at);
        found.high = std::max(found.high, at);
    }
    return found;
}

// A pour counts only with a single part. Otherwise, and for a part that is no polybeam, there are
// no legs and callers work with the concrete as a whole.
std::vector<Piece_s> legsOf(int concrete) {  // of a wall with corners
    const db_pour_s* const pour = read<db_pour_s>(concrete);
    const db_part_s* const part = read<db_part_s>(pour && pour->parts.size() == 1 ? pour->parts[0] : concrete);
    std::vector<Piece_s> legs = part && isPolybeam(*part) ? PiecesOf(*part, {}, {}) : std::vector<Piece_s>();
    for (Piece_s& leg : legs) {
        for (Vector_c& p : leg.corners) p = geometry::ToLocal(p);
        for (Vector_c& normal : leg.normals) normal = geometry::DirectionToLocal(normal);
    }
    return legs;
}

class Line_c {  // of a joint
public:
    Line_c(int concrete, const Vector_c& a, const Vector_c& b, const Vector_c& seen) : concrete(concrete), start(a), line(b - a) {
        double nearest = std::numeric_limits<double>::max();
        for (const Piece_s& leg : legsOf(concrete)) {
            whole.insert(whole.end(), leg.corners.begin(), leg.corners.end());
            // Of the legs for which a distance along the view is found, the nearest gives hull and
            // axes, so a joint on a front wall isn't measured by the wall behind it.
            const std::optional<double> distance = DistanceAlong(seen, (a + b) / 2, leg);
            if (!distance || *distance >= nearest) continue;
            nearest = *distance;
            hull = leg.corners;
            legAxes = leg.normals;
        }
        if (whole.empty())
            for (const Vector_c& p : HullOf(concrete)) whole.push_back(geometry::ToLocal(p));
        // If no leg was met, all of the concrete serves as the hull, and legAxes stays empty.
        if (hull.empty()) hull = whole;
    }

    std::vector<Vector_c> Plane(const Vector_c& depth) const {  // as far as the concrete reaches. Empty: it passes it by
        // What runs into the picture adds nothing to the joint. If hardly more is left, the line
        // is seen end on and spans no plane.
        const Vector_c way = line - depth * Dot(line, depth);
        if (hull.empty() || geometry::Length(way) < PointTolerance) return {};
        const Vector_c along = Normalised(way), normal = Cross(along, depth);
        if (!extent(normal).HasInside(0)) return {};
        constexpr double level = 0.9;  // the lifts of a wall go around its corners
        const bool isLift = std::abs(Dot(normal, geometry::DirectionToLocal({0, 0, 1}))) > level;
        const Points_t& reached = isLift ? whole : hull;
        const Extent_s deep = extentOf(reached, start, depth);
        Extent_s wide = extentOf(reached, start, along);
        if (!isLift) wide = keepEnds(wide, along, depth);
        const auto corner = [&](double at, double in) { return start + along * at + depth * in; };
        // The order matters: onlyInConcrete takes the direction of the line from corners 0 and 1,
        // and the depth from 0 and 3.
        return {corner(wide.low, deep.low), corner(wide.high, deep.low), corner(wide.high, deep.high), corner(wide.low, deep.high)};
    }
    // It would leave thin upright layers, side by side.
    bool SplitsUprightConcrete(const Vector_c& depth, const Vector_c& up) const {
        const Vector_c along = Normalised(line), normal = Cross(along, depth);
        constexpr double level = 0.1;
        if (std::abs(Dot(along, up)) > level || std::abs(Dot(normal, up)) > level) return false;
        const double thickness = extent(normal).Size();
        // Take a wall 200 thick, 5000 long and 3000 high, seen from above. A line along it gives a
        // thickness of 200, less than 5001 and 1500: layers. A line across it gives 5000 against
        // 201: no layers.
        return thickness < extent(along).Size() + 1 && thickness < extent(up).Size() / 2;
    }
    // The least joint that goes through the concrete on which the line lies, along one of these axes. It parts no layers.
    std::vector<Vector_c> StraightThrough(std::vector<Vector_c> axes) const {
        axes.insert(axes.end(), legAxes.begin(), legAxes.end());
        std::vector<Vector_c> best;
        double least = std::numeric_limits<double>::max();
        const Vector_c along = Normalised(line);
        for (const Vector_c& axis : axes) {
            constexpr double square = 0.1;
            if (std::abs(Dot(axis, along)) > square) continue;
            const Vector_c depth = Normalised(axis - along * Dot(axis, along));
            const Extent_s wide = extent(along), deep = extent(depth);
            const double thickness = extent(Cross(along, depth)).Size(), area = wide.Size() * deep.Size();
            const bool isOnConcrete = wide.Touches(0, geometry::Length(line)) && deep.Touches(0, 0),
                       isLayer = thickness < std::min(wide.Size(), deep.Size()) / 2;
            // On a column of 400 by 400, 3000 high, a level line can go in level, with an area of
            // 400 x 400 = 160000, or upright, with 400 x 3000 = 1200000. The level joint wins.
            if (!isOnConcrete || isLayer || area >= least) continue;
            const std::vector<Vector_c> plane = Plane(depth);
            if (plane.empty()) continue;
            // `least` falls only once there is a plane, so a small area whose plane misses the
            // concrete can't shut out a larger one.
            best = plane;
            least = area;
        }
        return best;
    }

private:
    Extent_s extent(const Vector_c& way) const { return extentOf(hull, start, way); }

    // A joint parts the concrete that its line crosses, and no other leg beside it. It ends where its line meets an edge or another joint.
    // An end in the concrete only shows the way: to the next of these, or beyond an opening where it would part nothing else.
    Extent_s keepEnds(const Extent_s& wide, const Vector_c& along, const Vector_c& depth) const {
        const double length = Dot(line, along);
        // The line reaches across all of the hull, give or take 1, so the solid needn't be cut.
        if (wide.low > -1 && wide.high < length + 1) return wide;
        const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(concrete);
        constexpr double near = 30;
        Extent_s crossed;
        bool isStartInside = false, isEndInside = false;
        for (const solids::SectionPolygon_s& piece : SectionBetween(solid, start, along, depth)) {
            const Extent_s own = extentOf(piece.loops[0].points, start, along);
            const double common = std::min(own.high, length) - std::max(own.low, 0.);
            // The line has to share a fifth of the shortest of piece, line and 500: for a piece of
            // 1000 and a line of 2000 that is 100.
            if (common < std::min({own.Size(), length, 500.}) / 5) continue;  // the edges of a floor with a fall stand askew
            crossed = {std::min(crossed.low, own.low), std::max(crossed.high, own.high)};
            isStartInside |= own.low < -near && own.high > near;
            isEndInside |= own.low < length - near && own.high > length + near;
        }
        const Extent_s joints = jointsBeside(length, along);
        // An end is settled if no piece runs on past it by more than 30, or if another joint
        // passes there.
        const bool endsAtStart = !isStartInside || joints.low > -1, endsAtEnd = !isEndInside || joints.high < length + 1;
        const Extent_s drawn{std::max(crossed.low, 0.), std::min(crossed.high, length)};
        // If no piece counted, `crossed` is still inverted and the line is kept as drawn.
        if (endsAtStart && endsAtEnd) return drawn.Size() > 0 ? drawn : Extent_s{0, length};
        // With both ends loose, the joint runs on to the next joints or the ends of the pieces: a
        // line from 0 to 1000 on a piece from -2000 to 3000, with a joint at -1500, gives -1500 to
        // 3000.
        const Extent_s kept =
            endsAtStart || endsAtEnd ? drawn : Extent_s{std::max(crossed.low, joints.low), std::min(crossed.high, joints.high)};
        if (IsPartedBy(solid, faceOf(kept, along, depth))) return kept;
        // That much doesn't part the solid, so loose ends go on to the limits of the hull while
        // settled ones stay.
        return {endsAtStart ? drawn.low : wide.low, endsAtEnd ? drawn.high : wide.high};
    }
    Points_t faceOf(const Extent_s& wide, const Vector_c& along, const Vector_c& depth) const {  // global
        const Extent_s deep = extent(depth);
        Points_t corners;
        for (const auto& [at, in] : {std::pair(wide.low, deep.low), {wide.high, deep.low}, {wide.high, deep.high}, {wide.low, deep.high}})
            corners.push_back(geometry::ToGlobal(start + along * at + depth * in));
        return corners;
    }
    Extent_s jointsBeside(double length, const Vector_c& along) const {  // the next before the line, and beyond it
        Extent_s next{-std::numeric_limits<double>::max(), std::numeric_limits<double>::max()};
        for (const int id : db().Ids(DB_POUR_BREAK)) {
            const db_pour_break_s& joint = *read<db_pour_break_s>(id);
            const BreakPlane_s plane = PlaneOf(joint);
            const Vector_c from = geometry::ToGlobal(start), way = geometry::DirectionToGlobal(along);
            // Where the line meets the plane of the joint. If they are parallel this is no usable
            // number, so the slope is tested before `at` is used.
            const double slope = Dot(way, plane.normal), at = Dot(plane.on - from, plane.normal) / slope;
            if (std::abs(slope) < 1e-6 || !ReachesTo(joint, concrete, from + way * at)) continue;
            // A joint up to 1 inside an end still counts as beside it; one that crosses the line
            // further in is passed over.
            if (at < 1) next.low = std::max(next.low, at);
            if (at > length - 1) next.high = std::min(next.high, at);
        }
        return next;
    }

    int concrete;
    Vector_c start, line;
    Points_t hull, whole, legAxes;  // of the leg on which the line lies; of all the concrete; of that leg
};

// Cuts may take some of a part, as the foot of a wall that stands in a sloping floor: there is nothing to divide.
Points_t onlyInConcrete(const Points_t& plane, int concrete) {
    const solids::Solid_t solid = plane.empty() || !legsOf(concrete).empty() ? nullptr : solids::GetQueryInterface()->sol_create(concrete);
    if (!solid) return plane;
    const Vector_c &from = plane[0], along = Normalised(plane[1] - from), depth = Normalised(plane[3] - from);
    Points_t met = WhereCut(solid, {geometry::ToGlobal(from), geometry::DirectionToGlobal(Cross(along, depth))});
    for (Vector_c& p : met) p = geometry::ToLocal(p);
    if (met.empty()) return plane;
    const Extent_s deep = extentOf(met, from, depth), own = extentOf(plane, from, along);
    Extent_s wide = extentOf(met, from, along);
    // The cut isn't limited to the joint, so its width is held to that of the plane. The depth
    // comes from the cut alone.
    wide = {std::max(wide.low, own.low), std::min(wide.high, own.high)};
    const auto corner = [&](double at, double in) { return from + along * at + depth * in; };
    return {corner(wide.low, deep.low), corner(wide.high, deep.low), corner(wide.high, deep.high), corner(wide.low, deep.high)};
}

}  // namespace

std::vector<Vector_c> BreakThrough(int concrete, const Vector_c& a, const Vector_c& b, const Vector_c& seen) {
    if (geometry::Distance(a, b) < PointTolerance) return {};
    const Line_c line(concrete, a, b, seen);
    if (!line.SplitsUprightConcrete(seen, geometry::DirectionToLocal({0, 0, 1})))
        if (const std::vector<Vector_c> plane = line.Plane(seen); !plane.empty()) return onlyInConcrete(plane, concrete);
    std::vector<Vector_c> axes;
    const db_pour_s* const pour = read<db_pour_s>(concrete);
    // The parts of a pour may be turned differently, so the axes of each are candidates; a part
    // without a frame adds none.
    for (const int part : pour ? pour->parts : Ids_t{concrete}) {
        geoTransformation_t system;
        if (!FrameOf(part, system)) continue;
        for (const Vector_c& axis : {Vector_c{1, 0, 0}, Vector_c{0, 1, 0}, Vector_c{0, 0, 1}})
            axes.push_back(geometry::DirectionToLocal(geometry::TransformDirection(system.toGlobal, axis)));
    }
    return onlyInConcrete(line.StraightThrough(axes), concrete);
}

bool PartsLifts(int concrete, const Vector_c& a, const Vector_c& b, const Vector_c& look) {
    constexpr double level = 0.01, steep = 0.9;
    const Vector_c from = geometry::ToGlobal(a), along = Normalised(geometry::ToGlobal(b) - from);
    const auto isSteep = [](const Vector_c& way) { return std::abs(way.z) > steep; };
    if (geometry::Distance(a, b) < PointTolerance || std::abs(along.z) > level || isSteep(geometry::DirectionToGlobal(look))) return false;
    const Vector_c middle = (from + geometry::ToGlobal(b)) / 2;
    const auto hasLiftsThere = [&](int id) {
        const db_part_s* const part = read<db_part_s>(id);
        const Shapes_t legs = part && !isPlate(*part) ? ShapeOf(*part, pointAt(part->start), pointAt(part->end)) : Shapes_t();
        if (legs.empty()) return false;
        const Shape_s& leg = legs[NearestLeg(legs, middle)];
        const Vector_c size = leg.high - leg.low;
        // The upright side has to be more than twice the other: a leg 3000 high and 200 thick is a
        // wall, a beam of 400 by 300 isn't.
        const bool isWall = isSteep(leg.y) ? size.y > 2 * size.z : isSteep(leg.z) && size.z > 2 * size.y;
        constexpr double lengthwise = 0.7;  // a joint across it is upright
        return isSteep(leg.x) || (legs.size() > 1 && isWall && std::abs(Dot(leg.x, along)) > lengthwise);
    };
    const db_pour_s* const pour = read<db_pour_s>(concrete);
    // The line has to lie strictly between the lowest and highest corners, and one part without
    // lifts there is enough to refuse.
    return extentOf(HullOf(concrete), from, {0, 0, 1}).HasInside(0) &&
           std::ranges::all_of(pour ? pour->parts : Ids_t{concrete}, hasLiftsThere);
}

}  // namespace model::objects
