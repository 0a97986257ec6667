/*
 * Finds the pour joints that cut cast-in-place parts and turns their outlines into edges for a
 * view. The outlines come from the parts drawn in that view, or from the joint's own faces when no
 * pour refers to it. Edges shared by neighbouring outlines cancel out, and the rest carry a
 * visibility flag that decides what counts towards the extent.
 */
#include "plana/making/pour_joints.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "corpa/model/model.h"
#include "corpa/objects/pour_pieces.h"
#include "corpa/records/part.h"
#include "corpa/records/pour.h"
#include "geometry/current_system.h"
#include "geometry/polygons.h"
#include "geometry/vector_math.h"
#include "plana/making/curve.h"
#include "plana/objects.h"
#include "plana/state.h"
#include "plana/view_map.h"

namespace drawings {

namespace {

bool isCastInPlace(int id) {
    constexpr int castInPlace = 1;
    const auto* const part = model().Get<db_part_s>(id);
    return part && part->castUnitType == castInPlace;
}

std::vector<std::vector<Vector_c>> outlinesOfJoint(int joint, const drView_s& view) {
    std::vector<std::vector<Vector_c>> outlines;
    const Ids_t pours = model().Referrers(joint, DB_POUR_OBJECT);
    if (const auto* const drawn = pours.empty() ? model().Get<db_pour_break_s>(joint) : nullptr)  // it parts nothing, or pours are off
        for (const auto& face : drawn->faces)
            for (const std::vector<int>& loop : face) {
                outlines.emplace_back();
                for (const int corner : loop) outlines.back().push_back(drawn->vertices[size_t(corner)]);
            }
    std::set<int> parts;
    // A set, because a part may belong to several pours; its outlines taken twice would upset the
    // pairing of edges in edgesOfJoint.
    for (const int pour : pours)
        for (const int part : model().Get<db_pour_s>(pour)->parts)
            if (all().GetDrawingObjectOf(part, view.world)) parts.insert(part);
    for (const int part : parts) std::ranges::move(model::objects::OutlinesOfJoint(joint, part), std::back_inserter(outlines));
    return outlines;
}

}  // namespace

// Joints come in the order they are first met, without duplicates. One that has no outline on a
// part is not listed for that part.
std::vector<int> jointsThrough(const std::vector<int>& parts) {
    std::vector<int> joints;
    for (const int part : parts) {
        if (!isCastInPlace(part)) continue;
        for (const int pour : model().Referrers(part, DB_POUR_OBJECT))
            for (const int joint : model().Get<db_pour_s>(pour)->breaks)
                if (!std::ranges::count(joints, joint) && !model::objects::OutlinesOfJoint(joint, part).empty()) joints.push_back(joint);
    }
    return joints;
}

// ToLocal works in the current system, so the caller must have set that of the view, as
// extentOfJoint does.
std::vector<JointEdge_s> edgesOfJoint(int joint, const drView_s& view) {
    std::vector<JointEdge_s> edges;
    for (std::vector<Vector_c>& outline : outlinesOfJoint(joint, view)) {
        for (Vector_c& p : outline) p = flatIn(view, geometry::ToLocal(p));
        const Vector_c normal = geometry::NormalOf(outline);
        for (size_t i = 0; i < outline.size(); ++i) {
            constexpr double towardsUs = 0.5, same = 0.1;
            const Vector_c &a = outline[i], &b = outline[(i + 1) % outline.size()], outward = geometry::Cross(b - a, normal);
            // A shared edge runs the opposite way in the neighbouring outline: (0,0)-(100,0) meets
            // (100,0)-(0,0), and neither stays.
            const auto goesOn = std::ranges::find_if(edges, [&](const JointEdge_s& edge) {
                return geometry::Distance(edge.a, b) < same && geometry::Distance(edge.b, a) < same;
            });
            if (goesOn != edges.end())
                edges.erase(goesOn);  // in the next part, or beyond the plane of another joint
            else
                edges.push_back({a, b, std::abs(normal.z) > towardsUs || outward.z > towardsUs * geometry::Length(outward)});
        }
    }
    return edges;
}

// Extends the box without clearing it, so the result is also true if it held something before.
bool extentOfJoint(int joint, const drView_s& view, geometry::Extrema_c& box) {
    const geometry::SystemScope inView(systemOf(view.system));
    for (const JointEdge_s& edge : edgesOfJoint(joint, view)) {
        if (!edge.isVisible) continue;
        box.Add(edge.a);
        box.Add(edge.b);
    }
    return !box.IsEmpty();
}

}  // namespace drawings
