/*
 * Works out how members lie in space. From the end nodes and an orientation node or a rotation,
 * fem_member_system makes a coordinate system with x along the member and y along the height of
 * its section. Offsets, eccentricities, the beta angle and the test for combining members build on
 * it, and answer with zeros or false when they need it and it fails. fem_height_direction goes the
 * other way, from an angle to a direction.
 */
#include "exchange/fem/fem_geometry.h"

#include "corpa/objects/profile_data.h"
#include "geometry/geo_distance.h"
#include "geometry/vector_math.h"

using geometry::Cross, geometry::Distance, geometry::Dot, geometry::Length, geometry::Normalised;

namespace {

// For a member without an orientation node; y is the vertical axis of such models.
Vector_c defaultOrientation(const Vector_c& d, double rotation) {
    // `a` is the angle in plan and `b` the slope. asin covers only a quarter turn to either side,
    // so members running towards negative x get `a` mirrored below. Without rotation, a member
    // along (1, 0, 0) gives (0, 1, 0), one along (0, 1, 0) gives (-1, 0, 0).
    const double plan = std::hypot(d.x, d.z);
    double a = plan > 0.0001 ? std::asin(-d.z / plan) : 0;
    const double b = std::asin(d.y / Length(d));
    if (d.x < -0.0001) {
        a = std::numbers::pi - a;
        rotation += std::numbers::pi;
    }
    if (std::abs(d.x) < 0.0001 && std::abs(d.z * d.y) > 0.0001) rotation += std::copysign(std::numbers::pi / 2, d.z * d.y);
    const double sinA = std::sin(a), cosA = std::cos(a), sinB = std::sin(b), cosB = std::cos(b), sinR = std::sin(rotation),
                 cosR = std::cos(rotation);
    return {-sinB * cosA * cosR + sinA * sinR, cosB * cosR, sinA * sinB * cosR + cosA * sinR};
}

}  // namespace

const fem_node_t* fem_member_end_node(const fem_database_c& fem, const fem_member_t& member, int end) {
    return member.nodes[end] ? fem.nodes.Find(member.nodes[end]) : nullptr;
}

bool fem_member_system(const fem_database_c& fem, const fem_member_t& member, geoTransformation_t& system) {
    const fem_node_t *start = fem_member_end_node(fem, member, 0), *end = fem_member_end_node(fem, member, 1);
    if (!start || !end || Distance(start->p, end->p) < 0.0001) return false;
    const fem_node_t* const orientation = member.orientationNode ? fem.nodes.Find(member.orientationNode) : nullptr;
    if (member.orientationNode && !orientation) return false;
    const Vector_c x = Normalised(end->p - start->p);
    const Vector_c towards = orientation ? orientation->p - start->p : defaultOrientation(end->p - start->p, member.rotation);
    // Takes away the share that runs along the member: with the member along x and the node at
    // (500, 0, 200) from its start, (0, 0, 200) is left, so y points along global z.
    const Vector_c y = towards - x * Dot(towards, x);
    // A node on the member's own line gives no height.
    if (Length(y) < 1e-6 * std::max(Length(towards), 1.0)) return false;
    system = geometry::CoordinateSystem(start->p, x, Normalised(y));
    return true;
}

// Sections, materials and a shared node are not compared here. With `longest` 6000, two members of
// 3000 in one line still pass, as 0.1 is allowed on top.
bool fem_members_combinable(const fem_database_c& fem, const fem_member_t& first, const fem_member_t& next, double longest) {
    const fem_node_t* nodes[] = {fem_member_end_node(fem, first, 0), fem_member_end_node(fem, first, 1), fem_member_end_node(fem, next, 0),
                                 fem_member_end_node(fem, next, 1)};
    geoTransformation_t systems[2];
    if (std::ranges::count(nodes, nullptr) || !fem_member_system(fem, first, systems[0]) || !fem_member_system(fem, next, systems[1]))
        return false;
    const auto height = [](const geoTransformation_t& system) { return geometry::TransformDirection(system.toGlobal, {0, 1, 0}); };
    if (Dot(height(systems[0]), height(systems[1])) < 0.9999) return false;  // their sections are turned differently
    const Vector_c whole[] = {nodes[0]->p, nodes[3]->p};
    return Distance(whole[0], whole[1]) < longest + 0.1 && geo_distance_point_to_line(whole, nodes[1]->p) <= 0.1 &&
           Dot(nodes[1]->p - nodes[0]->p, nodes[3]->p - nodes[2]->p) > 0;
}

std::array<Vector_c, 2> fem_member_local_offsets(const fem_database_c& fem, const fem_member_t& member) {
    geoTransformation_t system;
    if (member.offsetKind == FEM_LOCAL_OFFSETS) return member.offsets;
    if (member.offsetKind == FEM_NO_OFFSETS || !fem_member_system(fem, member, system)) return {};
    return {geometry::TransformDirection(system.toLocal, member.offsets[0]),
            geometry::TransformDirection(system.toLocal, member.offsets[1])};
}

std::array<Vector_c, 2> fem_member_eccentricities(const fem_database_c& fem, const fem_member_t& member) {
    std::array<Vector_c, 2> offsets = fem_member_local_offsets(fem, member);
    geoTransformation_t system;
    if (!fem_member_system(fem, member, system)) return {};
    const fem_name_t* const section = fem.sections.Find(member.section);
    const model::ProfileSize_s size = section ? model::GetProfileSize(section->name) : model::ProfileSize_s();
    const auto half = [](int code, double extent) { return code == FEM_LEFT ? extent / 2 : code == FEM_RIGHT ? -extent / 2 : 0; };
    for (Vector_c& offset : offsets) {
        // The offsets are still local here, so the position codes can shift them by half the
        // section: a height of 300 with FEM_LEFT as plane adds 150 along y.
        offset += {0, half(member.plane, size.height), half(member.depth, size.width)};
        offset = geometry::TransformDirection(system.toGlobal, offset);
    }
    return offsets;
}

double fem_member_beta_angle(const fem_database_c& fem, const fem_member_t& member) {
    geoTransformation_t system;
    if (!fem_member_system(fem, member, system)) return 0;
    const auto across = [&](const Vector_c& v) {
        const Vector_c local = geometry::TransformDirection(system.toLocal, v);
        return Vector_c{0, local.y, local.z};
    };
    // Rounding can bring the cosine just above 1, where acos gives NaN.
    const auto angle = [](double cosine, double side) { return std::copysign(std::acos(std::clamp(cosine, -1.0, 1.0)), side); };
    const Vector_c up = across({0, 0, 1}), aside = across({1, 0, 0});
    // Here z is vertical. A member along x whose height points to -y sees global z at -z of its
    // own system, which gives +90 degrees, the angle from which fem_height_direction makes that
    // height.
    if (std::abs(up.y) > 0.001 || std::abs(up.z) > 0.001) return angle(Normalised(up).y, up.z > 0 ? -1 : 1);
    return angle(-Normalised(aside).y, aside.z < 0 ? -1 : 1);  // upright members
}

// The ends must differ, or there is no direction to normalise. With z as vertical axis, an angle
// of 0 turns the height as far upwards as the slope allows.
Vector_c fem_height_direction(const Vector_c& start, const Vector_c& end, double beta) {
    constexpr double upright = 0.1;  // in plan
    const Vector_c d = end - start;
    const bool isUpright = std::abs(d.x) < upright && std::abs(d.y) < upright;
    const Vector_c u = Normalised(isUpright ? Cross(d, {0, 1, 0}) : Cross(Cross(d, {0, 0, 1}), d));
    return u * std::cos(beta) + Cross(Normalised(d), u) * std::sin(beta);
}
