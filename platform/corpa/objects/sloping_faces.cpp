/*
 * Keeps bar ends on concrete faces that the box of a part doesn't have. Line cuts, chamfers and
 * slanting edges of openings become planes; the last two come in pairs, as they lay before a
 * change and as they lie after it. KeepOnSlopes takes such pairs, looks for the point on the
 * former face and gives it the same distance from the present one. Legs are found in the former
 * shapes and used by index in the present ones, so both lists must match.
 */
#include "corpa/objects/sloping_faces.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "corpa/objects/access.h"
#include "corpa/objects/bars_at_openings.h"
#include "corpa/objects/fitting.h"
#include "corpa/objects/movement.h"
#include "geometry/current_system.h"
#include "geometry/matrix_math.h"
#include "voluma/query_interface.h"

using geometry::Cross, geometry::Dot, geometry::Normalised;

namespace model::objects {

namespace {

constexpr double onFace = 1;

// An axis counts when it lies within about 45 degrees of the normal (share over 0.7). If such a
// box face is nearer to the point than the slope, the point goes with the box and not with the
// slope.
bool isBesideBox(const Change_s& part, const Vector_c& at, const Vector_c& normal, double nearer) {  // a face of it lies nearer
    const InLeg_s place(part.before, at);
    return std::ranges::any_of(Axes, [&](Axis_t axis) {
        const double share = std::abs(Dot(place.leg.DirectionToGlobal(Unit(axis)), normal));
        return share > 0.7 && ToNearest(place.at.*axis, place.box.min.*axis, place.box.max.*axis) < nearer;
    });
}

bool isAt(const SlopingFace_s& face, const Change_s& part, const Vector_c& p) {
    const double beside = std::abs(face.Beside(p)), along = Dot(p - face.on, face.way);
    if (beside > LargestCover || !IsInside(part.before, p)) return false;
    // A face without a length, as from a line cut, skips this check.
    if (face.length > 0 && (along < -onFace || along > face.length + onFace)) return false;
    // Closer than `onFace` the slope wins, even when a box face is nearer still.
    return beside < onFace || !isBesideBox(part, p, face.normal, beside);
}

}  // namespace

std::map<int, SlopingFace_s> LineCutsOf(int part) {
    std::map<int, SlopingFace_s> cuts;
    for (const int id : PlanesOf(part)) {
        const std::array<Vector_c, 3>& p = read<db_cut_s>(id)->p;
        cuts.emplace(id, SlopingFace_s{p[0], Normalised(Cross(p[1] - p[0], p[2] - p[0]))});
    }
    return cuts;
}

std::vector<SlopeChange_s> ChamferChange(const db_chamfer_s& before, int chamfer, const Change_s& part) {
    constexpr int rounding = 2;
    const db_chamfer_s& now = *read<db_chamfer_s>(chamfer);
    if (now.kind == rounding || geometry::Distance(now.start, now.end) < PointTolerance) return {};
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::SolidMode whole(solids::ModeBody | solids::ModeEdgeChamfers);
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(now.part);
    if (!solid) return {};
    const auto face = std::ranges::find(solid->faces, "c" + std::to_string(chamfer), &solids::Face_s::name);
    if (face == solid->faces.end()) return {};

    const Vector_c along = Normalised(now.end - now.start);
    SlopingFace_s is{now.start, face->normal, Cross(along, face->normal)};
    double low = 0, high = 0;
    bool isFirst = true;
    for (const int vertex : solid->loops[size_t(face->firstLoop)].vertices) {
        const Vector_c& p = solid->vertices[size_t(vertex)];
        const double at = Dot(p - is.on, is.way);
        low = isFirst ? at : std::min(low, at);
        high = isFirst ? at : std::max(high, at);
        isFirst = false;
    }
    is.length = high - low;
    // The edge itself is cut away, so `now.start` lies beside the face: the last term brings the
    // origin into its plane, the first to its lower end. With corners from -10 to 290 along the
    // way, it goes back by 10 and the length is 300.
    is.on += is.way * low + is.normal * Dot(solid->vertices[size_t(solid->loops[size_t(face->firstLoop)].vertices[0])] - is.on, is.normal);

    const size_t leg = NearestLeg(part.before, (before.start + before.end) / 2);
    // The second axis must not run along the chamfer, hence y where that follows z. The former
    // face is the present one carried back by these frames, so it has the same length.
    const auto frameOf = [](const db_chamfer_s& one, const Shape_s& shape) {
        const Vector_c way = Normalised(one.end - one.start);
        return geometry::CoordinateSystem(one.start, way, std::abs(Dot(way, shape.z)) < 0.7 ? shape.z : shape.y);
    };
    const geoMatrix4x3_t back = FromTo(frameOf(now, part.now[leg]), frameOf(before, part.before[leg]));
    const SlopingFace_s was{geometry::TransformPoint(back, is.on), geometry::TransformDirection(back, is.normal),
                            geometry::TransformDirection(back, is.way), is.length};
    return {{was, is}};
}

std::vector<SlopeChange_s> SlantingEdges(const Change_s& opening, const Shape_s& part) {
    if (opening.before.size() != 1 || !AreAlike(opening.before, opening.now)) return {};
    const auto faceOf = [](const Shape_s& hole, size_t i) {
        const Edge_s edge = EdgeOf(hole.corners, i);
        return SlopingFace_s{hole.origin + hole.DirectionToGlobal(edge.from), hole.DirectionToGlobal(edge.Aside()),
                             hole.DirectionToGlobal(edge.along), edge.length};
    };
    std::vector<SlopeChange_s> slanting;
    for (size_t i = 0; i < opening.before[0].corners.size(); ++i) {
        const SlopingFace_s before = faceOf(opening.before[0], i), now = faceOf(opening.now[0], i);
        const auto isAlong = [&before](const Vector_c& axis) { return std::abs(Dot(axis, before.normal)) > 0.9999; };
        const bool isSquare = isAlong(part.x) || isAlong(part.y) || isAlong(part.z);
        if (!isSquare && std::min(before.length, now.length) > onFace) slanting.push_back({before, now});
    }
    return slanting;
}

Vector_c KeepOnSlopes(const std::vector<SlopeChange_s>& slopes, const Change_s& part, const Vector_c& at, Vector_c to,
                      const Vector_c& leg) {
    for (const SlopeChange_s& slope : slopes) {
        if (!isAt(slope.before, part, at)) continue;
        const double off = slope.now.Beside(to) - slope.before.Beside(at);
        const Shape_s& now = part.now[NearestLeg(part.before, at)];
        Vector_c way = leg;
        constexpr double flat = 0.2;
        // A null leg gives 0 and so takes an axis too. A bar almost parallel to the face would be
        // thrown far: at 0.1, 5 mm off become 50 mm along it. Of three axes at right angles the
        // squarest has at least 0.57, which keeps the shift below twice `off`.
        if (std::abs(Dot(way, slope.now.normal)) < flat)
            way = std::ranges::max({now.x, now.y, now.z}, {}, [&](const Vector_c& axis) { return std::abs(Dot(axis, slope.now.normal)); });
        to = to - way * (off / Dot(way, slope.now.normal));
    }
    return to;
}

}  // namespace model::objects
