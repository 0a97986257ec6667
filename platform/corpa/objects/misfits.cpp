#include "corpa/objects/misfits.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "corpa/model/model.h"
#include "corpa/objects/access.h"
#include "corpa/objects/bolts.h"
#include "corpa/objects/place.h"
#include "corpa/records/component.h"
#include "corpa/records/connectors.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/query_interface.h"

namespace model::objects {

namespace {

// With fine arcs. Faces of slanting parts that lie on each other may miss by a thousandth of a millimetre.
bool isMoreThanTouch(int a, int b) {
    constexpr double thinnest = 0.1;
    constexpr int fineArcs = -1;
    const auto solidOf = [](int id) { return solids::GetQueryInterface()->sol_create(id, fineArcs); };
    const solids::Solid_t common = solids::Common(solidOf(a), solidOf(b));
    if (!common) return false;
    const solids::Mass_s mass = solids::GetMass(common);
    return mass.area > 0 && 2 * mass.volume / mass.area > thinnest;
}

bool overlap(int a, int b) {
    constexpr int usualSolids = 0;
    constexpr bool exact = true;
    geometry::Extrema_c one, other;
    const bool areNear = Model_i::Get()->GetExtrema(a, 0, one) && Model_i::Get()->GetExtrema(b, 0, other) && one.Overlaps(other);
    const auto clash = [&](bool how) { return Model_i::Get()->TestCollision(a, b, how, usualSolids) >= COLLIDE; };
    if (!areNear || !clash(!exact)) return false;  // views have made those solids already
    return typeOf(a) == DB_SCREW ? clash(exact) : isMoreThanTouch(a, b);
}

// Steel all around the hole, as far as an edge has to be away.
bool isNearEdge(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack) {
    constexpr double least = 1;  // from the middle, in diameters of the hole
    constexpr double thinnest = 1;
    constexpr int ways = 8;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    const geoMatrix4x3_t group = BoltSystem(bolts).toGlobal;
    const Vector_c axis = geometry::TransformDirection(group, {0, 0, 1});
    for (int i = 0; i < ways; ++i) {
        const double angle = i * 2 * std::numbers::pi / ways, out = least * bolts.hole;
        const Vector_c p = at + geometry::TransformDirection(group, {out * std::cos(angle), out * std::sin(angle), 0});
        std::vector<Vector_c> faces;
        double inside = 0;
        solids::IntersectLine(solid, geometry::ToLocal(p + axis * stack.bottom), geometry::ToLocal(p + axis * stack.top), faces, &inside);
        if (inside < thinnest) return true;
    }
    return false;
}

bool areNearEdges(int group) {
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    if (bolts.slots || bolts.hole <= 0) return false;
    const std::vector<Vector_c> points = BoltPoints(bolts);
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i)
        for (const int part : bolts.parts)
            if (isNearEdge(bolts, part, points[i], stacks[i])) return true;
    return false;
}

}  // namespace

const char* MisfitOf(int component) {
    const auto* joint = read<db_joint_c_tag>(component);
    if (!joint) return nullptr;
    Ids_t parts = joint->secondaries, bolts;
    parts.push_back(joint->main);
    for (const int id : db().Children(component)) {
        if (typeOf(id) == DB_PART) parts.push_back(id);
        if (typeOf(id) == DB_SCREW) bolts.push_back(id);
    }
    std::erase_if(parts, [](int id) { return typeOf(id) != DB_PART || Model_i::Get()->IsConcrete(id); });
    for (size_t i = 0; i < parts.size(); ++i)
        if (std::any_of(parts.begin() + long(i) + 1, parts.end(), [&](int other) { return overlap(parts[i], other); }))
            return "parts_overlap";
    const auto hasNoRoom = [&](int group) { return std::ranges::any_of(parts, [&](int part) { return overlap(group, part); }); };
    if (std::ranges::any_of(bolts, hasNoRoom)) return "bolts_have_no_room";
    return std::ranges::any_of(bolts, areNearEdges) ? "bolts_near_edge" : nullptr;
}

}  // namespace model::objects
