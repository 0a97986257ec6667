#include "corpa/objects/pour_pieces.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "corpa/objects/access.h"
#include "corpa/objects/cut_depths.h"
#include "corpa/objects/place.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "voluma/pieces.h"
#include "voluma/query_interface.h"

namespace model::objects {

using geometry::Cross, geometry::Dot, geometry::Normalised;
using solids::Solid_t;

namespace {

struct Area_s {  // in the plane of a joint
    double low[2] = {1e300, 1e300}, high[2] = {-1e300, -1e300};

    void Add(const Area_s& other) {
        for (int i = 0; i < 2; ++i) {
            low[i] = std::min(low[i], other.low[i]);
            high[i] = std::max(high[i], other.high[i]);
        }
    }
    bool IsEmpty() const { return low[0] > high[0]; }
    bool Overlaps(const Area_s& other, double by) const {
        const auto common = [&](int i) { return std::min(high[i], other.high[i]) - std::max(low[i], other.low[i]); };
        return common(0) > by && common(1) > by;
    }
};

class Joint_c {
public:
    explicit Joint_c(const db_pour_break_s& joint) : plane(PlaneOf(joint)) {
        if (joint.vertices.size() > 1) x = Normalised(joint.vertices[1] - joint.vertices[0]);
        y = Cross(plane.normal, x);
        face = AreaOf(joint.vertices);
    }

    template <class Points_t>
    Area_s AreaOf(const Points_t& points) const {
        Area_s area;
        for (const Vector_c& p : points) {
            const double u = Dot(p - plane.on, x), v = Dot(p - plane.on, y);
            area.Add({{u, v}, {u, v}});
        }
        return area;
    }

    Area_s SectionOf(const std::vector<Vector_c>& hull) const {
        std::vector<Vector_c> points;
        for (const Vector_c& p : hull)
            for (const Vector_c& q : hull) {
                const double above = Dot(p - plane.on, plane.normal), below = Dot(q - plane.on, plane.normal);
                if (above > 1 && below < -1) points.push_back(p + (q - p) * (above / (above - below)));
            }
        return AreaOf(points);
    }

    solids::Cut_s Cut(int joint, bool takesFront) const {
        solids::Cut_s cut;
        cut.source = joint;
        cut.p[0] = plane.on;
        cut.p[1] = plane.on + (takesFront ? x : y) * 1000;
        cut.p[2] = plane.on + (takesFront ? y : x) * 1000;
        return cut;
    }

    bool LiesInPlaneOf(const Joint_c& other) const {
        return std::abs(Dot(plane.normal, other.plane.normal)) > 1 - 1e-6 && std::abs(Dot(other.plane.on - plane.on, plane.normal)) < 1;
    }
    bool Reaches(const std::vector<Vector_c>& corners) const { return face.Overlaps(AreaOf(corners), 1); }

    BreakPlane_s plane;
    Area_s face;

private:
    Vector_c x, y;
};

bool hasInside(const Solid_t& solid, const Vector_c& p) {
    const geometry::SystemScope global{geoTransformation_t()};
    const Vector_c reach{0.03, 0.04, 0.05};  // along no face
    std::vector<Vector_c> met;
    double inside = 0;
    solids::IntersectLine(solid, p - reach, p + reach, met, &inside);
    return inside > 0.07;
}

Vector_c placeOn(const solids::Face_s& face) {  // beside its longest edge
    const solids::Solid_c& solid = *face.solid;
    const std::vector<int>& corners = solid.loops[size_t(face.firstLoop)].vertices;
    Vector_c place;
    double longest = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = solid.vertices[size_t(corners[i])], &b = solid.vertices[size_t(corners[(i + 1) % corners.size()])];
        const double length = geometry::Distance(a, b);
        if (length <= longest) continue;
        longest = length;
        place = (a + b) / 2 + Normalised(Cross(face.normal, b - a));
    }
    return place;
}

std::vector<Vector_c> cornersOf(const solids::Face_s& face) {
    std::vector<Vector_c> corners;
    for (const int corner : face.solid->loops[size_t(face.firstLoop)].vertices) corners.push_back(face.solid->vertices[size_t(corner)]);
    return corners;
}

class Cells_c {  // between the planes of all joints
public:
    Cells_c(const Solid_t& whole, const Ids_t& joints) : joints(joints), cells{whole} {
        for (const int id : joints) {
            planes.emplace_back(*read<db_pour_break_s>(id));
            std::vector<Solid_t> smaller;
            for (const Solid_t& cell : cells)
                for (const bool takesFront : {false, true}) {
                    solids::Body_s body;
                    body.shapes = {cell};
                    body.cuts = {planes.back().Cut(id, takesFront)};
                    const Solid_t half = solids::Build(body);
                    isSound &= !half || !(half->flags & solids::SolidCutLeftOut);
                    for (const Solid_t& piece : solids::PiecesOf(half)) smaller.push_back(piece);
                }
            cells = std::move(smaller);
        }
        pours.resize(cells.size());
        std::iota(pours.begin(), pours.end(), 0);
    }

    std::vector<CastPiece_s> Join() {
        if (!isSound) return {};
        struct Bound_s {
            size_t a, b;
            int joint;
        };
        std::vector<Bound_s> bounds;
        for (size_t cell = 0; cell < cells.size(); ++cell)
            for (const solids::Face_s& face : cells[cell]->faces)
                for (size_t i = 0; i < joints.size(); ++i) {
                    if (face.name != "c" + std::to_string(joints[i])) continue;
                    const size_t beyond = cellAt(placeOn(face) + face.normal);
                    if (beyond == cells.size()) continue;
                    const auto joint = std::ranges::find_if(
                        planes, [&](const Joint_c& one) { return one.LiesInPlaneOf(planes[i]) && one.Reaches(cornersOf(face)); });
                    if (joint != planes.end())
                        bounds.push_back({cell, beyond, joints[size_t(joint - planes.begin())]});
                    else
                        std::ranges::replace(pours, size_t(pours[beyond]), size_t(pours[cell]));
                }
        std::vector<CastPiece_s> pieces;
        for (size_t first = 0; first < cells.size(); ++first) {
            const size_t pour = pours[first];
            if (std::ranges::find(pours, pour) - pours.begin() != std::ptrdiff_t(first)) continue;
            CastPiece_s& piece = pieces.emplace_back();
            for (size_t cell = first; cell < cells.size(); ++cell)
                if (pours[cell] == pour) add(piece, cells[cell]);
            for (const Bound_s& bound : bounds)
                if (pours[bound.a] == pour) addOnce(piece.joints, bound.joint);
        }
        return pieces;
    }

private:
    size_t cellAt(const Vector_c& p) const {
        return size_t(std::ranges::find_if(cells, [&](const Solid_t& cell) { return hasInside(cell, p); }) - cells.begin());
    }

    static void add(CastPiece_s& piece, const Solid_t& cell) {
        for (Solid_t& solid : piece.solids)
            if (const Solid_t both = solids::Unite(solid, cell)) {
                solid = both;
                return;
            }
        piece.solids.push_back(cell);
    }

    const Ids_t& joints;
    std::vector<Joint_c> planes;
    std::vector<Solid_t> cells;
    std::vector<size_t> pours;  // by cell
    bool isSound = true;
};

}  // namespace

bool AreInOnePlane(const db_pour_break_s& one, const db_pour_break_s& other) { return Joint_c(one).LiesInPlaneOf(Joint_c(other)); }

bool MeetsMoreThanItParts(const db_pour_break_s& one, const Ids_t& parts) {
    const Joint_c joint(one);
    std::vector<Area_s> apart;  // sections that don't hang together with the face
    for (const int id : parts) {
        const db_part_s* const part = read<db_part_s>(id);
        const std::vector<Piece_s> legs = part && isPolybeam(*part) ? PiecesOf(*part, {}, {}) : std::vector<Piece_s>();
        for (const Piece_s& leg : legs) apart.push_back(joint.SectionOf(leg.corners));
        if (legs.empty()) apart.push_back(joint.SectionOf(HullOf(id)));
    }
    std::erase_if(apart, [](const Area_s& area) { return area.IsEmpty(); });
    std::vector<Area_s> parted{joint.face};
    for (size_t i = 0; i < parted.size(); ++i)
        std::erase_if(apart, [&](const Area_s& area) {
            if (!area.Overlaps(parted[i], i ? -1 : 1)) return false;
            parted.push_back(Area_s(area));
            return true;
        });
    return parted.size() > 1 && !apart.empty();
}

std::vector<CastPiece_s> PartByJoints(const Solid_t& whole, const Ids_t& joints) { return Cells_c(whole, joints).Join(); }

Solid_t ConcreteOf(const Ids_t& parts, int accuracy, std::vector<Solid_t>& beside) {
    constexpr unsigned cast = solids::ModeUsual & ~solids::ModeBoltHoles;
    Solid_t whole;
    for (const int part : parts) {
        const solids::SolidMode mode(cast);
        const Solid_t solid = solids::GetQueryInterface()->sol_create(part, accuracy);
        if (const Solid_t both = whole && solid ? solids::Unite(whole, solid) : solid)
            whole = both;
        else if (solid)
            beside.push_back(solid);
    }
    return whole;
}

std::vector<Vector_c> WhereCut(const Solid_t& solid, const BreakPlane_s& plane) {
    std::vector<Vector_c> met;
    for (const solids::Edge_s& edge : solid ? solid->edges : std::vector<solids::Edge_s>()) {
        const Vector_c &a = solid->vertices[size_t(edge.a)], &b = solid->vertices[size_t(edge.b)];
        const double before = Dot(a - plane.on, plane.normal), behind = Dot(b - plane.on, plane.normal);
        if ((before > 0) != (behind > 0)) met.push_back(a + (b - a) * (before / (before - behind)));
    }
    return met;
}

std::vector<std::vector<Vector_c>> OutlinesOfJoint(int joint, int part) {
    const db_pour_break_s* const record = read<db_pour_break_s>(joint);
    const Solid_t solid = record ? solids::GetQueryInterface()->sol_create(part) : nullptr;
    if (!solid) return {};
    bool isBetween = false, isInWholePlane = false;
    for (const int id : db().Referrers(part, DB_POUR_OBJECT)) {
        const db_pour_s& pour = *read<db_pour_s>(id);
        const bool isBound = has(pour.breaks, joint);
        isBetween |= isBound;
        isInWholePlane |= isBound && !IsPartedByFaces(pour);
    }
    if (!isBetween) return {};
    const Joint_c between(*record);
    solids::Body_s half;
    half.shapes = {solid};
    half.cuts = {between.Cut(joint, false)};
    const Solid_t left = solids::Build(half);
    std::vector<std::vector<Vector_c>> outlines;
    for (const solids::Face_s& face : left ? left->faces : std::vector<solids::Face_s>()) {
        if (face.name != "c" + std::to_string(joint)) continue;
        std::vector<Vector_c> outline = cornersOf(face);
        if (isInWholePlane || between.Reaches(outline)) outlines.push_back(std::move(outline));
    }
    return outlines;
}

bool IsPartedByFaces(const db_pour_s& pour) { return !pour.sides.empty() && pour.sides[0] == 0; }

bool HasInside(const CastPiece_s& piece, const Vector_c& p) {
    return std::ranges::any_of(piece.solids, [&](const Solid_t& solid) { return hasInside(solid, p); });
}

Vector_c PlaceInside(const CastPiece_s& piece) {
    const geometry::SystemScope global{geoTransformation_t()};
    const solids::Face_s& face = piece.solids[0]->faces[0];
    const Vector_c on = placeOn(face);
    std::vector<Vector_c> met;
    constexpr double far = 1e6;
    solids::IntersectLine(piece.solids[0], on - face.normal * 0.1, on - face.normal * far, met);
    return met.empty() ? on : (on + met[0]) / 2;
}

}  // namespace model::objects
