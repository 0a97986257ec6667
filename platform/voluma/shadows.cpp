#include "voluma/shadows.h"

#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/plane_areas.h"

namespace solids {

namespace {

double turnedArea(const std::vector<Vector_c>& loop) {  // above 0: counter-clockwise
    double sum = 0;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        sum += (a.x - loop[0].x) * (b.y - loop[0].y) - (b.x - loop[0].x) * (a.y - loop[0].y);
    }
    return sum / 2;
}

bool isInside(const Vector_c& p, const std::vector<Vector_c>& loop) {
    bool inside = false;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Vector_c &a = loop[i], &b = loop[(i + 1) % loop.size()];
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

// A point between the first two corners may lie on no edge of another loop, unlike a corner.
Vector_c someEdge(const std::vector<Vector_c>& loop) { return (loop[0] + loop[1]) / 2; }

std::vector<ShadowArea_t> separated(const Area_t& loops) {
    std::vector<ShadowArea_t> areas;
    for (const auto& loop : loops)
        if (turnedArea(loop) > 0) areas.push_back({loop});
    for (const auto& loop : loops) {
        if (turnedArea(loop) >= 0) continue;
        ShadowArea_t* around = nullptr;  // the smallest outline that holds it
        for (ShadowArea_t& area : areas)
            if (isInside(someEdge(loop), area[0]) && (!around || turnedArea(area[0]) < turnedArea((*around)[0]))) around = &area;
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
    if (faces.empty()) return {};
    const Vector_c middle = (box.min + box.max) / 2;  // exact also far from the origin
    for (Area_t& area : faces)
        for (auto& loop : area)
            for (Vector_c& p : loop) p -= middle;
    const PlaneAreas_c plane({0, 0, 1}, 0, geometry::Distance(box.min, box.max));
    Area_t shadow = plane.Union(faces);
    if (complement) {
        const Vector_c a = box.min - middle, b = box.max - middle;
        shadow = plane.Combine({{a, {b.x, a.y, 0}, b, {a.x, b.y, 0}}}, shadow, PlaneAreas_c::Subtract);
    }
    for (auto& loop : shadow)
        for (Vector_c& p : loop) p += middle, p.z = 0;
    return separated(shadow);
}

}  // namespace solids
