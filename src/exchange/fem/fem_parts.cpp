/*
 * Turns the members of an analysis model into parts in the current plane. Pieces that fill a known
 * line are joined first, members that continue each other are combined if the macro asks for it,
 * and then one part is made of each member left. Joining has to come first, because combining
 * leaves alone those members that have been matched with a standing part. For a single part, the
 * system of the member gives the direction of its height, from which a rotation in quarter turns
 * follows; position codes and offsets are turned along with it. Members are changed in place: they
 * receive the id of their part, or 0.
 */
#include "exchange/fem/fem_parts.h"

#include <cmath>
#include <cstdio>
#include <numbers>

#include "components/commands/model_changes.h"
#include "components/commands/object_queries.h"
#include "corpa/store/store.h"
#include "exchange/api/next_file.h"
#include "exchange/api/outcome.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
#include "exchange/api/sections.h"
#include "exchange/fem/fem_geometry.h"
#include "exchange/fem/fem_pieces.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "voluma/frame.h"

using geometry::Cross, geometry::Distance, geometry::Dot;

namespace {

int uprightWay(const fem_database_c& fem, const fem_member_t& member) {  // 1 up, -1 down, 0 it isn't upright
    const fem_node_t *start = fem_member_end_node(fem, member, 0), *end = fem_member_end_node(fem, member, 1);
    if (!start || !end) return 0;
    const Vector_c way = geometry::DirectionToGlobal(end->p - start->p);
    // Upright means at most 1% aside: 30 over a height of 3000 still is, 40 is not. The direction
    // is made global first, since the current plane may be tilted.
    return std::hypot(way.x, way.y) > 0.01 * std::abs(way.z) ? 0 : way.z > 0 ? 1 : -1;
}

bool isSame(int a, int b, const fem_table_c<fem_name_t>& table) {
    // Different ids may carry the same name. An id that the table lacks equals nothing but itself.
    const fem_name_t *first = table.Find(a), *second = table.Find(b);
    return a == b || (first && second && first->name == second->name);
}

// Replaces the codes that parts lack by FEM_MIDDLE and moves the offset to make up for it: with a
// centre of gravity 20 above the middle, the middle has to lie 20 below the line, so y becomes 20
// less. For the shear centre there is a warning and no shift.
void centre(const std::string& profile, int& plane, int& depth, Vector_c& offset) {  // of gravity; parts know only the middle
    qzCentroid_s centroid;
    if ((plane == FEM_CENTROID || depth == FEM_CENTROID) && !qz_section_centroid(profile, centroid))
        std::printf("Warning: Center of gravity calculation failed for %s, using centroid !\n", profile.c_str());
    if (plane == FEM_SHEAR_CENTRE || depth == FEM_SHEAR_CENTRE)
        std::puts("Warning: Shear center positioning not supported, using MIDDLE !");
    if (plane == FEM_CENTROID) offset.y -= centroid.y;
    if (depth == FEM_CENTROID) offset.z -= centroid.z;
    // Relies on the codes for both centres being numbered from FEM_CENTROID upwards, above left,
    // right and middle.
    if (plane >= FEM_CENTROID) plane = FEM_MIDDLE;
    if (depth >= FEM_CENTROID) depth = FEM_MIDDLE;
}

// Of a part that is drawn in the current plane, until its height lies in that direction; -1: it is askew
int quarterTurns(const Vector_c& start, const Vector_c& end, const Vector_c& height) {
    // The frame that the part would get without any rotation; the height is measured against its y
    // and z.
    const solids::PartFrame_s drawn = solids::PlacePart(start, end, geometry::DirectionToGlobal({0, 0, 1}), {}, 0, 0);
    const double turns = std::atan2(Dot(height, drawn.z), Dot(height, drawn.y)) / (std::numbers::pi / 2);
    // A height along z is one turn, along -z it is -1, which becomes 3. More than a
    // hundred-thousandth of a turn off counts as askew.
    return std::abs(turns - std::round(turns)) < 1e-5 ? (int(std::lround(turns)) + 4) % 4 : -1;
}

db_place_s placeOf(const fem_database_c& fem, const fem_member_t& member, const std::string& profile, int rotation) {
    const auto [start, end] = fem_member_local_offsets(fem, member);
    int plane = member.plane, depth = member.depth;
    Vector_c whole;
    centre(profile, plane, depth, whole);
    // Equal offsets at both ends become one shift of the whole part. Otherwise the ends keep their
    // own y and z. Shifts along the axis go to the ends in either case.
    const bool isEven = std::abs(start.y - end.y) < 0.1 && std::abs(start.z - end.z) < 0.1;
    if (isEven) whole += {0, start.y, start.z};

    // Members count along the height and width of their section, parts in their plane and out of it.
    const double cosine = rotation == 0 ? 1 : rotation == 2 ? -1 : 0, sine = rotation == 1 ? 1 : rotation == 3 ? -1 : 0;
    // Whole numbers for sine and cosine keep the results exact, and adding 0.0 turns -0 into 0.
    // With rotation 1, (0, 10, 0) becomes (0, 0, 10).
    const auto turned = [&](const Vector_c& v) { return Vector_c{v.x, cosine * v.y - sine * v.z + 0.0, sine * v.y + cosine * v.z + 0.0}; };
    const auto side = [](int code) { return code == FEM_LEFT ? 1.0 : code == FEM_RIGHT ? -1.0 : 0.0; };
    const auto codeOf = [](double way) { return way > 0 ? FEM_LEFT : way < 0 ? FEM_RIGHT : FEM_MIDDLE; };
    // Codes are turned as directions: FEM_LEFT in the plane is y = 1, which rotation 1 brings to z
    // = 1, so the plane becomes FEM_MIDDLE and the depth FEM_LEFT.
    const Vector_c at = turned({0, side(plane), side(depth)}), by = turned(whole), first = turned(start), last = turned(end);
    db_place_s place;
    place.rotation = rotation;
    place.plane = codeOf(at.y);
    place.depth = codeOf(at.z);
    // On the right side an offset counts the other way: a shift of 30 along y is stored as -30
    // there.
    place.planeOffset = at.y < 0 ? -by.y : by.y;
    place.depthOffset = at.z < 0 ? -by.z : by.z;
    place.d1 = {first.x, isEven ? 0 : first.y, isEven ? 0 : first.z};
    place.d2 = {last.x, isEven ? 0 : last.y, isEven ? 0 : last.z};
    return place;
}

// Takes over the up direction and the place of the standing part, while the rest of the new part's
// record stays as it is. If either record can't be found, nothing changes.
void lieAs(int part, int standing) {  // on its line
    using model::store::Db;
    const auto* const record = Db().Get<db_part_s>(standing);
    const auto* const own = Db().Get<db_part_s>(part);
    if (!record || !own) return;
    db_part_s turned = *own;
    turned.up = record->up;
    turned.place = record->place;
    Db().Update(turned);
}

}  // namespace

int fem_create_parts(int macro, fem_database_c& fem, int& failed) {
    fem_join_pieces(fem, qzNextFile_c::KnownLines());
    if (qzIntParameter("combine_members", macro, 0)) fem_combine_members(macro, fem);
    return fem_create_each_part(macro, fem, failed);
}

int fem_create_each_part(int macro, fem_database_c& fem, int& failed) {
    failed = 0;
    std::string prefix = qzTextParameter("prefix_pos1", macro);
    if (prefix.empty()) prefix = "M";
    const std::string partSeries = prefix + "\\" + std::to_string(qzIntParameter("startno_pos1", macro, 1));
    const std::string assemblySeries = qz_get_numbering_text("prefix_pos2", "startno_pos2", macro);
    const std::string material = qzTextParameter("strong_material", macro);
    const qzPlan_c plan(macro);

    // Kept because `make` may set another system for a part, while the directions of members refer
    // to this one.
    const geoTransformation_t plane = geometry::Current();
    std::vector<int> withoutSection;  // that the file names
    // Gives 0 if no part came about, which the caller counts as failed.
    const auto make = [&](const fem_member_t& member) {
        geoTransformation_t system;
        if (!fem_member_system(fem, member, system)) return 0;  // without a node or a length
        const fem_name_t *ownMaterial = fem.materials.Find(member.material), *section = fem.sections.Find(member.section);
        // A member without a known section still becomes a part, so that its place isn't lost; it
        // is reported at the end and the import is marked by qzDummySections.
        const std::string profile = section ? section->name : "D9";  // its sizes are millimetres, or tell their units
        if (!section) withoutSection.push_back(member.number);
        qz_part_attributes_t attributes;
        attributes.partSeries = member.partSeries.empty() ? partSeries : member.partSeries;
        attributes.assemblySeries = member.assemblySeries.empty() ? assemblySeries : member.assemblySeries;
        attributes.name = member.name;
        attributes.material = ownMaterial ? ownMaterial->name : material;
        attributes.group = 1;

        // Both nodes can be looked up without a check, as fem_member_system has already turned
        // away members that lack one.
        const Vector_c start = geometry::ToGlobal(fem.nodes.Find(member.nodes[0])->p),
                       end = geometry::ToGlobal(fem.nodes.Find(member.nodes[1])->p);
        const auto toGlobal = [&](int axis) {
            const auto& r = system.toGlobal.r;
            return geometry::TransformDirection(plane.toGlobal, {r[0][axis], r[1][axis], r[2][axis]});
        };
        const Vector_c height = toGlobal(1);
        const int turns = quarterTurns(start, end, height);
        constexpr int top = 1;
        attributes.place = placeOf(fem, member, profile, turns < 0 ? top : turns);
        // An askew member gets a plane of its own: x along the member and y across the height, so
        // that z is the height and the rotation `top` fits. The system must stay set until qz_beam
        // has returned, since the ends are given in it.
        const geometry::SystemScope own(turns < 0 ? geometry::CoordinateSystem(start, toGlobal(0), Cross(height, toGlobal(0))) : plane);
        const int part = qz_beam(attributes, profile, geometry::ToLocal(start), geometry::ToLocal(end));
        // Without offsets or a cardinal point the file tells just the axis, so the position comes
        // from the part that stands there.
        if (part && member.isAxisAlone && member.standing) lieAs(part, member.standing);
        if (!part || !member.identity) return part;
        const auto& [partGuid, assemblyGuid, assemblyName] = *member.identity;
        if (!partGuid.empty()) ucmdSetObjectGuid(part, ("ID" + partGuid).c_str());
        if (!assemblyGuid.empty()) qz_set_attribute_string("EXT_ASSEMBLY_GUID", part, assemblyGuid);
        if (!assemblyName.empty()) qz_set_attribute_string("EXT_ASSEMBLY_NAME", part, assemblyName);
        return part;
    };
    const int made = qzMakeParts(fem.members, [&](fem_member_t& member) {
        // Skipped members give no part, but aren't counted as failed either.
        if (member.isSkipped) return 0;
        member.part = make(member);
        failed += !member.part;
        return member.part;
    });
    qzWarnOf("members whose profile the file doesn't tell, made of a thin bar", withoutSection);
    if (!withoutSection.empty()) qzFail(qzDummySections);
    return made;
}

int fem_combine_members(int macro, fem_database_c& fem) {
    std::puts("Combining members...");
    const double longest = qzDoubleParameter("combine_max_length", macro, 1e9);
    std::unordered_multimap<int, size_t> starts;  // node → place of the member
    std::vector<bool> isGone(fem.members.size());
    std::unordered_map<int, int> uprights;  // node → 1 a column below it, 2 above, 3 both: no beam goes on through that
    for (const fem_member_t& member : fem.members)
        if (const int way = uprightWay(fem, member)) {
            // The lower node has a column above it (2), the upper node one below it (1), whichever
            // way the member runs. A node between two columns ends up with 3.
            uprights[member.nodes[way < 0]] |= 2;
            uprights[member.nodes[way > 0]] |= 1;
        }
    // A hinge between the two keeps them apart, and so does a standing part that either was
    // matched with. Columns themselves may go on through a node with columns on both sides.
    const auto goesOn = [&](const fem_member_t& a, const fem_member_t& b) {
        const auto column = uprights.find(a.nodes[1]);
        return !a.isHinged[1] && !b.isHinged[0] && !a.standing && !b.standing &&
               (uprightWay(fem, a) || column == uprights.end() || column->second != 3);
    };
    // Stays valid during the merging: it holds start nodes, of which none changes, and places,
    // since members are removed at the end.
    for (size_t i = 0; i < fem.members.size(); ++i) starts.emplace(fem.members[i].nodes[0], i);
    const auto isAlike = [&](const fem_member_t& a, const fem_member_t& b) {
        return isSame(a.section, b.section, fem.sections) && isSame(a.material, b.material, fem.materials) &&
               a.offsetKind == b.offsetKind && Distance(a.offsets[0], b.offsets[0]) < 0.1 && Distance(a.offsets[1], b.offsets[1]) < 0.1 &&
               a.depth == b.depth && a.plane == b.plane && a.isSkipped == b.isSkipped;
    };
    int combined = 0;
    for (size_t i = 0; i < fem.members.size(); ++i) {
        fem_member_t& first = fem.members[i];
        // Grows the member until nothing continues it: 1→2 takes 2→3 and becomes 1→3, then takes
        // 3→4. As the end node has changed, the search starts anew after each merge.
        for (bool isLonger = !isGone[i]; isLonger;) {
            isLonger = false;
            for (auto [next, last] = starts.equal_range(first.nodes[1]); next != last; ++next) {
                const fem_member_t& other = fem.members[next->second];
                // The first test keeps a member that ends where it starts from swallowing itself.
                if (next->second == i || isGone[next->second] || !isAlike(first, other) || !goesOn(first, other) ||
                    !fem_members_combinable(fem, first, other, longest))
                    continue;
                std::printf("Combined members: %d and %d\n", first.id, other.id);
                first.nodes[1] = other.nodes[1];
                first.isHinged[1] = other.isHinged[1];
                isGone[next->second] = isLonger = true;
                ++combined;
                break;
            }
        }
    }
    fem.members.Remove(isGone);
    std::printf("Combining members done. %d members combined.\n", combined);
    return combined;
}
