#include "corpa/objects/misfits.h"

#include <algorithm>
#include <array>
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

// With fine arcs. Parts that lie on each other on a slope are placed to the sixteenth of an inch: up to 1/64 they stand in each other.
bool isMoreThanTouch(int a, int b) {
    constexpr double thinnest = 0.5;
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

constexpr int waysAround = 8;

// How thick the part is at as many places around a hole, within the stack and so far beyond it
std::array<double, waysAround> thicknessAround(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack, double out,
                                               double beyond = 0) {
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(part);
    const geoMatrix4x3_t group = BoltSystem(bolts).toGlobal;
    const Vector_c axis = geometry::TransformDirection(group, {0, 0, 1}), from = axis * (stack.bottom - beyond),
                   to = axis * (stack.top + beyond);
    std::array<double, waysAround> thickness{};
    for (int i = 0; i < waysAround; ++i) {
        const double angle = i * 2 * std::numbers::pi / waysAround;
        const Vector_c p = at + geometry::TransformDirection(group, {out * std::cos(angle), out * std::sin(angle), 0});
        std::vector<Vector_c> faces;
        solids::IntersectLine(solid, geometry::ToLocal(p + from), geometry::ToLocal(p + to), faces, &thickness[size_t(i)]);
    }
    return thickness;
}

// Steel all around the hole, as far as an edge has to be away.
bool isNearEdge(const db_bolt_s& bolts, int part, const Vector_c& at, const BoltStack_s& stack) {
    constexpr double least = 1;  // from the middle, in diameters of the hole
    constexpr double thinnest = 1;
    return std::ranges::min(thicknessAround(bolts, part, at, stack, least * bolts.hole)) < thinnest;
}

// On the sloping flange of a channel, heads and nuts get washers that are bevelled likewise. Near its web it is no such plane.
bool areOnSlope(int group, int part) {
    constexpr double washer = 0.95;  // its radius, in diameters of the hole
    constexpr double beyond = 5, uneven = 0.5, steepest = 0.2;
    const db_bolt_s& bolts = *read<db_bolt_s>(group);
    const std::vector<Vector_c> points = BoltPoints(bolts);
    const std::vector<BoltStack_s> stacks = StacksOf(group);
    const double out = washer * bolts.hole;
    for (size_t i = 0; i < std::min(points.size(), stacks.size()); ++i) {
        const auto around = thicknessAround(bolts, part, points[i], stacks[i], out, beyond);
        const auto [thinnest, thickest] = std::ranges::minmax(around);
        if (thickest - thinnest < uneven || thickest - thinnest > 2 * out * steepest) return false;
        for (size_t way = 0; way < waysAround / 2; ++way)
            if (std::abs(around[way] + around[way + waysAround / 2] - thinnest - thickest) > uneven) return false;
    }
    return !points.empty();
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
    const auto hasNoRoom = [&](int group) {
        return std::ranges::any_of(parts, [&](int part) { return overlap(group, part) && !areOnSlope(group, part); });
    };
    if (std::ranges::any_of(bolts, hasNoRoom)) return "bolts_have_no_room";
    return std::ranges::any_of(bolts, areNearEdges) ? "bolts_near_edge" : nullptr;
}

}  // namespace model::objects
