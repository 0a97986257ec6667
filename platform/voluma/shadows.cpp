/*
 * Projects faces that look up the local z axis onto the XY plane and works out areas there with
 * PlaneAreas_c. GetShadow unites them into what the solids cover; GetVisibleFaces takes the upward
 * faces of one solid and subtracts from them what lies in front. Both shift the points to the
 * middle of the picture before the plane operations and back afterwards, then let separated() sort
 * the loops into outlines with their holes.
 */
#include "voluma/shadows.h"

#include <algorithm>
#include <iterator>

#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "voluma/plane_areas.h"

namespace solids {

namespace {

double turnedArea(const std::vector<Vector_c>& loop) {  // above 0: counter-clockwise
    return geometry::AreaVector(loop).z;
}

// A point between the first two corners may lie on no edge of another loop, unlike a corner.
Vector_c someEdge(const std::vector<Vector_c>& loop) { return (loop[0] + loop[1]) / 2; }

std::vector<ShadowArea_t> separated(const Area_t& loops) {
    std::vector<ShadowArea_t> areas;
    for (const auto& loop : loops)
        if (turnedArea(loop) > 0) areas.push_back({loop});
    for (const auto& loop : loops) {
        if (turnedArea(loop) >= 0) continue;
        // Say an outline of 10 x 10 has a hole with a 4 x 4 outline inside. A 2 x 2 hole in the
        // inner one lies in both; area 16 beats 100, so it goes to the inner one. The outlines
        // must all be in the list by now, as the pointer would not survive its growth.
        ShadowArea_t* around = nullptr;  // the smallest outline that holds it
        for (ShadowArea_t& area : areas)
            if (geometry::IsInPlan(someEdge(loop), area[0]) && (!around || turnedArea(area[0]) < turnedArea((*around)[0]))) around = &area;
        if (around) around->push_back(loop);
    }
    return areas;
}

}  // namespace

std::vector<ShadowArea_t> GetShadow(std::span<const Solid_t> all, bool complement) {
    std::vector<Area_t> faces;
    geometry::Extrema_c box;
    for (const Solid_t& solid : all) {
        if (!solid) continue;
        for (const Face_s& face : solid->faces) {
            // In a closed solid the faces turned up cover the same ground as the whole, so those
            // turned down or standing upright add nothing.
            if (geometry::DirectionToLocal(face.normal).z < 1e-6) continue;
            Area_t& area = faces.emplace_back();
            for (int i = 0; i < face.loopCount; ++i) {
                area.emplace_back();
                for (const int vertex : solid->loops[size_t(face.firstLoop + i)].vertices) {
                    const Vector_c p = geometry::ToLocal(solid->vertices[vertex]);
                    area.back().push_back({p.x, p.y, 0});
                    box.Add(area.back().back());
                }
            }
        }
    }
    // Without a face there is no rectangle either, so the complement is empty too.
    if (faces.empty()) return {};
    const Vector_c middle = (box.min + box.max) / 2;  // exact also far from the origin
    for (Area_t& area : faces)
        for (auto& loop : area)
            for (Vector_c& p : loop) p -= middle;
    const PlaneAreas_c plane({0, 0, 1}, 0, geometry::Distance(box.min, box.max));
    Area_t shadow = plane.Union(faces);
    if (complement) {
        // The corners run counter-clockwise: for a box from (0, 0) to (10, 4) they are (-5, -2),
        // (5, -2), (5, 2), (-5, 2).
        const Vector_c a = box.min - middle, b = box.max - middle;
        shadow = plane.Combine({{a, {b.x, a.y, 0}, b, {a.x, b.y, 0}}}, shadow, PlaneAreas_c::Subtract);
    }
    for (auto& loop : shadow)
        for (Vector_c& p : loop) {
            p += middle;
            p.z = 0;
        }
    return separated(shadow);
}

namespace {

struct Seen_s {  // a face that looks at the viewer
    const Solid_c* solid;
    Area_t area;  // at height 0
    geometry::Extrema_c box;
    Vector_c normal;
    double distance;
    // Solves normal * p = distance for z; p.z is ignored. addFaces lets in no normal.z below its
    // positive limit, so the division holds. Normal (0.6, 0, 0.8) with distance 8 gives 6.25 at x
    // = 5.
    double HeightAt(const Vector_c& p) const { return (distance - normal.x * p.x - normal.y * p.y) / normal.z; }
};

void addFaces(const Solid_c& solid, double steepest, std::vector<Seen_s>& faces) {
    for (const Face_s& face : solid.faces) {
        const Vector_c normal = geometry::DirectionToLocal(face.normal);
        if (normal.z < steepest) continue;
        Seen_s& seen = faces.emplace_back(Seen_s{&solid, {}, {}, normal, 0});
        for (int i = 0; i < face.loopCount; ++i) {
            auto& loop = seen.area.emplace_back();
            for (const int vertex : solid.loops[size_t(face.firstLoop + i)].vertices) {
                const Vector_c p = geometry::ToLocal(solid.vertices[size_t(vertex)]);
                seen.box.Add(p);
                // Taken anew from local points, since face.distance belongs to global ones. The
                // points of a flat face agree on it, so the last may stand.
                seen.distance = geometry::Dot(normal, p);
                loop.push_back({p.x, p.y, 0});
            }
        }
    }
}

bool meet(const geometry::Extrema_c& a, const geometry::Extrema_c& b) {  // in the picture
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

}  // namespace

std::vector<ShadowArea_t> GetVisibleFaces(std::span<const Solid_t> all, const Solid_c& solid, double top) {
    // Covering faces get a lower limit than seen ones, as a steep face can still hide something.
    constexpr double flat = 0.09, edgewise = 1e-3, inFront = 0.05;
    std::vector<Seen_s> own, others;
    addFaces(solid, flat, own);
    if (own.empty()) return {};
    geometry::Extrema_c box;
    for (const Seen_s& face : own) {
        box.Add(face.box.min);
        box.Add(face.box.max);
    }
    for (const Solid_t& other : all) {
        if (!other) continue;
        geometry::Extrema_c room;
        // The bits of i choose the corner: 5 is max x, min y, max z. A turned box needs all eight.
        for (int i = 0; i < 8; ++i) {
            const geometry::Extrema_c& b = other->box;
            room.Add(geometry::ToLocal({i & 1 ? b.max.x : b.min.x, i & 2 ? b.max.y : b.min.y, i & 4 ? b.max.z : b.min.z}));
        }
        if (meet(room, box) && room.max.z > box.min.z) addFaces(*other, edgewise, others);
    }

    const Vector_c middle{(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0};  // exact also far from the origin
    const auto moved = [](Area_t area, const Vector_c& by) {
        for (auto& loop : area)
            for (Vector_c& p : loop) p = {p.x + by.x, p.y + by.y, 0};
        return area;
    };
    geometry::Extrema_c reach = box;
    for (const Seen_s& face : others) {
        reach.Add(face.box.min);
        reach.Add(face.box.max);
    }
    // The origin is the middle of the solid's own box, which may lie near the rim of reach, so
    // points can be almost a whole diagonal away, not half.
    const PlaneAreas_c plane({0, 0, 1}, 0, 2 * geometry::Distance(reach.min, reach.max));
    std::vector<ShadowArea_t> visible;
    for (const Seen_s& face : own) {
        // Judged by the lowest point: at top = 3000 a face from 2999.97 up is dropped, a sloping
        // one from 2990 up stays.
        if (face.box.min.z > top - inFront) continue;
        Area_t rest = moved(face.area, -middle);
        for (const Seen_s& other : others) {
            if (rest.empty()) break;
            if (!meet(face.box, other.box) || other.box.max.z < face.box.min.z + inFront) continue;
            const Area_t cover = moved(other.area, -middle), common = plane.Combine(rest, cover, PlaneAreas_c::Common);
            // Both faces are flat, so the height between them is greatest at a corner of the
            // common area and testing corners is enough. A face meets itself in others when its
            // solid is in all, but never rises inFront above itself.
            const bool isCovered = std::ranges::any_of(common, [&](const auto& loop) {
                return std::ranges::any_of(
                    loop, [&](const Vector_c& p) { return other.HeightAt(p + middle) > face.HeightAt(p + middle) + inFront; });
            });
            if (isCovered) rest = plane.Combine(rest, cover, PlaneAreas_c::Subtract);
        }
        // Each face is separated on its own, so neighbours in one plane stay separate areas.
        std::ranges::move(separated(moved(rest, middle)), std::back_inserter(visible));
    }
    return visible;
}

}  // namespace solids
