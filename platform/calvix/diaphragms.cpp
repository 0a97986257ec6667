/*
 * Finds the nodes that each diaphragm slab holds together. For an area whose part is of the
 * diaphragm kind, each node of the frame is dropped onto the plane of the slab; it is held if it
 * lies near enough to plane and outline and at least one of its bars passes the filter of the
 * slab. What comes out are indexes into the nodes of the frame, so they hold only while that list
 * keeps its order.
 */
#include "calvix/diaphragms.h"

#include <algorithm>
#include <cmath>

#include "calvix/state.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

// Adds up a fan of triangles from the first corner, so that a concave outline still gets the right
// direction, which follows the order of the corners. A square of side 2 gives 4 + 4 along z,
// normalised to (0, 0, 1).
Vector_c normalOf(const std::vector<Vector_c>& corners) {
    Vector_c sum;
    for (size_t i = 1; i + 1 < corners.size(); ++i) sum += geometry::Cross(corners[i] - corners[0], corners[i + 1] - corners[0]);
    return geometry::Normalised(sum);
}

// Expects p in the plane of the corners. Within margin of an edge counts as on it, even outside;
// otherwise a ray along x is inside after an odd number of crossings.
bool liesOn(const std::vector<Vector_c>& corners, const Vector_c& normal, const Vector_c& p, double margin) {
    bool isWithin = false;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector_c &a = corners[i], &b = corners[(i + 1) % corners.size()], along = b - a;
        const double square = geometry::Dot(along, along);
        // An edge of no length is measured from its corner, which avoids a division by zero.
        const double place = square > 0 ? std::clamp(geometry::Dot(p - a, along) / square, 0.0, 1.0) : 0;
        if (geometry::Distance(a + along * place, p) < margin) return true;

        // A normal close to the x axis would give a cross product near zero, so the y axis serves
        // then.
        const Vector_c x = std::abs(normal.x) < 0.9 ? geometry::Normalised(geometry::Cross(normal, {1, 0, 0}))
                                                    : geometry::Normalised(geometry::Cross(normal, {0, 1, 0}));
        const Vector_c y = geometry::Cross(normal, x);
        const double ay = geometry::Dot(a - p, y), by = geometry::Dot(b - p, y);
        // The ends lie on different sides, so ay - by can't be zero: ay = 1 and by = -3 cross at
        // 0.25.
        if ((ay > 0) != (by > 0) && std::lerp(geometry::Dot(a - p, x), geometry::Dot(b - p, x), ay / (ay - by)) > 0) isWithin = !isWithin;
    }
    return isWithin;
}

}  // namespace

std::vector<HeldNodes_s> diaphragmsOf(const Frame_s& frame) {
    std::vector<HeldNodes_s> all;
    for (const Area_s& area : frame.areas) {
        const auto* const part = db().Get<db_analysis_part_s>(area.analysisPart);
        if (!part || part->analysisType != ANALYSIS_DIAPHRAGM || area.corners.size() < 3) continue;
        // Without a filter or a callback each bar counts; with both, a bar that has no part
        // doesn't.
        const auto isJoined = [&](int bar) {
            const int of = frame.bars[static_cast<size_t>(bar)].part;
            return part->diaphragmFilter.empty() || !state().callbacks.passesFilter ||
                   (of && state().callbacks.passesFilter(part->diaphragmFilter, of));
        };
        HeldNodes_s held{area.id, area.corners[0], normalOf(area.corners), {}};
        for (size_t i = 0; i < frame.nodes.size(); ++i) {
            const Node_s& node = frame.nodes[i];
            // The thickest bar at the node decides: thickness 200 and a bar reach of 150 give 550.
            double reach = area.thickness + 200;
            for (const int bar : node.bars) reach = std::max(reach, area.thickness + 200 + frame.bars[static_cast<size_t>(bar)].reach);
            const double above = geometry::Dot(node.at - held.origin, held.normal);
            if (std::abs(above) <= reach && std::ranges::any_of(node.bars, isJoined) &&
                liesOn(area.corners, held.normal, node.at - held.normal * above, reach))
                held.nodes.push_back(static_cast<int>(i));
        }
        // A single node has no other to be held to.
        if (held.nodes.size() > 1) all.push_back(std::move(held));
    }
    return all;
}

}  // namespace analysis
