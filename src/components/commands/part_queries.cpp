/*
 * Reads parts, bolts, surface treatments, points and coordinate systems into the records of the
 * callers. Bolts and surface treatments are first dressed up as a db_part_s, so that putIdentity
 * and putProfile can fill the record from one type. ucmd_select_part writes the full record and
 * ucmd_xc_select_part just the identity. Points are reached through the ids that a part holds for
 * its ends. Commands that can fail answer 0 for it, while ucmd_oldsau tells it through its last
 * two outputs.
 */
#include "components/commands/part_queries.h"
#include "components/commands/call_trace.h"

#include "base/tools/tool_dstring.h"
#include "components/commands/library_access.h"
#include "components/commands/part_record.h"
#include "components/rpc/command.h"
#include "corpa/records/crud.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "indexa/profile_manager.h"

using namespace component;

namespace {

// Start and end have no counterpart in a surface and stay at their defaults, as does the rotation.
// The code of the surface stands in for the prefix of the part series.
std::optional<db_part_s> surfaceAsPart(int id) {
    const std::optional<db_surface_s> surface = ucmdRead<db_surface_s>(id);
    if (!surface) return std::nullopt;
    db_part_s part;
    part.id = id;
    part.type = DB_SURFACING;
    part.phase = surface->phase;
    part.name = surface->name;
    part.material = surface->material;
    part.finish = surface->surfacingName;
    part.group = surface->group;
    // A surface has a thickness but no profile, so a profile name is made up from it, and
    // putProfile can then look that name up as it does for a part.
    part.profile = "PL" + tools::ShortestNumber(surface->thickness);
    part.partNumber = {surface->code, 0};
    part.assemblyNumber.start = 0;
    part.place.plane = surface->plane;
    part.place.planeOffset = surface->planeOffset;
    part.place.depth = surface->depth;
    part.place.depthOffset = surface->depthOffset;
    return part;
}

// The bolt standard travels in the material field. Name and profile stay at their defaults, which
// is why putProfile stops early for this type.
std::optional<db_part_s> boltAsPart(int id) {
    const std::optional<db_bolt_s> bolt = ucmdRead<db_bolt_s>(id);
    if (!bolt) return std::nullopt;
    db_part_s part;
    part.id = id;
    part.type = DB_SCREW;
    part.phase = bolt->phase;
    part.material = bolt->standard;
    part.group = bolt->group;
    part.partNumber.start = part.assemblyNumber.start = 0;
    part.start = bolt->start;
    part.end = bolt->end;
    part.place = bolt->place;
    return part;
}

std::optional<db_part_s> partOrSurface(int id) {
    // The type decides which record is read. Bolts have no branch here: ucmd_select_part sorts
    // them out beforehand, and ucmd_xc_select_part does not offer them.
    if (models().dbGetObjectType(id) == DB_SURFACING) return surfaceAsPart(id);
    std::optional<db_part_s> part = ucmdRead<db_part_s>(id);
    if (part) part->type = DB_PART;  // cut parts too
    return part;
}

// Both select commands use it, so a field added here also appears in the short form.
void putIdentity(const db_part_s& part, qz_part_t& out) {
    out.Set(out.id, part.id);
    out.Set(out.type, part.type);
    out.Set(out.system, part.phase);
    out.Set(out.kind, part.kind);
    out.Set(out.partPrefix, part.partNumber.prefix);
    out.Set(out.partStart, part.partNumber.start);
    out.Set(out.name, part.name);
    out.Set(out.profile, part.profile);
    out.Set(out.material, part.material);
}

void putProfile(const db_part_s& part, qz_part_t& out) {
    const gdGeometryData_s geometry = gdGeometryDataProvider_c(part.type, part.kind).GetData(part.profile).geometry;
    // Written first as a fallback; for a bolt it is the only profile field that is filled.
    out.Set(out.profileType, geometry.type);
    if (part.type == DB_SCREW) return;
    // The type of the catalog replaces it if there is a catalog, it knows the profile and the type
    // is not 0.
    if (int type = 0; ucmdProfiles() && ucmdProfiles()->GetProfileType(part.profile, type) && type) out.Set(out.profileType, type);
    // The values are taken column by column from a table of five rows and two columns: i = 2 reads
    // values[2][0] and i = 7 reads values[2][1].
    for (size_t i = 0; i < 10; ++i) out.Set(out.profileValues[i], geometry.data.values[i % 5][i / 5]);
    for (size_t i = 0; i < 4; ++i) out.Set(out.profileWords[i], geometry.data.words[i]);
}

}  // namespace

int ucmd_select_part(int id, qz_part_t& out) {
    // Cleared before the read, so a failure leaves an empty record. ucmd_xc_select_part does not
    // clear, and fields outside the identity keep their old contents there.
    out = {};
    const std::optional<db_part_s> part = models().dbGetObjectType(id) == DB_SCREW ? boltAsPart(id) : partOrSurface(id);
    if (!part) return ucmdFailed("ucmd_select_part");
    putIdentity(*part, out);
    out.Set(out.assemblyPrefix, part->assemblyNumber.prefix);
    out.Set(out.assemblyStart, part->assemblyNumber.start);
    out.Set(out.finish, part->finish);
    // The model keeps the group as text, while the record wants a number.
    out.Set(out.group, tool_atoi(part->group.c_str()));
    out.Set(out.start, part->start);
    out.Set(out.end, part->end);
    ucmdPutPlace(part->place, out);
    putProfile(*part, out);
    return 1;
}

int ucmd_xc_select_part(int id, qz_part_t& out) {
    const std::optional<db_part_s> part = partOrSurface(id);
    // Hidden objects are refused here, though ucmd_select_part makes no such test.
    if (!part || ucmdIsHidden(id)) return ucmdFailed("xc_select_part");
    putIdentity(*part, out);
    return 1;
}

int ucmd_select_point(int id, Vector_c& out) {
    const std::optional<db_point_s> point = ucmdRead<db_point_s>(id);
    // On failure out is untouched, which ucmd_select_part_points counts on for neither end: it
    // goes by the answer.
    if (point) out = point->p;
    return point.has_value();
}

int ucmd_select_qzpoint(int id, qz_point_t& out) {
    const std::optional<db_point_s> point = ucmdRead<db_point_s>(id);
    if (!point) return 0;
    out.Set(out.id, id);
    out.Set(out.type, point->type);
    out.Set(out.kind, point->kind);
    out.Set(out.point, point->p);
    out.Set(out.phase, point->phase);
    out.Set(out.father, point->father);
    return 1;
}

int ucmd_select_part_points(int id, Vector_c& start, Vector_c& end) {
    // A part holds the ids of its end points, so the coordinates take two further reads. Should
    // just the second fail, start has been overwritten by then.
    if (const auto part = ucmdRead<db_part_s>(id); part && ucmd_select_point(part->start, start) && ucmd_select_point(part->end, end))
        return 1;
    // The size test guards the access to the second corner.
    if (const auto surface = ucmdRead<db_surface_s>(id); surface && surface->contour.size() > 1) {
        start = surface->contour[0].p;
        end = surface->contour[1].p;
        return 1;
    }
    return ucmdFailed("ucmd_select_part_points");
}

int ucmd_xc_select_coordsys(int id, qz_coordsys_t& out) {
    const auto print = [&] {
        std::printf("object_id: %d\n", id);
        for (size_t i = 0; i < 4; ++i) ucmdPrintPoint(("point " + std::to_string(i) + ": ").c_str(), out.Get(out.points[i]));
    };
    return ucmdTraced("xc_select_coordsys", print, [&] {
        // A local buffer, so that out is written after the model has answered and not before.
        Vector_c p[3];
        if (!models().GetCoordinateSystem(id, p)) return 0;
        for (size_t i = 0; i < 3; ++i) out.Set(out.points[i], p[i]);
        return 1;
    });
}

int ucmd_select_coordsys(int id, qz_coordsys_t& out) {
    if (!ucmd_xc_select_coordsys(id, out)) return 0;
    const Vector_c origin = out.Get(out.points[0]);
    // Keeps the direction and makes the distance 1: with the origin at x = 10, a point at x = 15
    // moves to x = 11. The origin itself stays.
    for (const size_t i : {1, 2}) out.Set(out.points[i], origin + (out.Get(out.points[i]) - origin).GetNormal());
    return 1;
}

void ucmd_oldsau(int id, std::span<char> name, std::span<char> material, std::span<char> profile, std::span<char> prefix, int& start,
                 int& end, double& dx1, double& dy1, double& dz1, double& dx2, double& dy2, double& dz2, std::span<char> plane,
                 double& planeOffset, std::span<char> rotation, double& rotationOffset, std::span<char> depth, double& depthOffset,
                 std::span<char> group, int& unused1, int& unused2, int& kind, int& found, int& failed) {
    const std::optional<db_part_s> read = ucmdRead<db_part_s>(id);
    // An unreadable id is answered from a default record, so that the outputs are filled either
    // way; found and failed tell the cases apart.
    const db_part_s part = read.value_or(db_part_s());
    PutText(name, part.name);
    PutText(material, part.material);
    PutText(profile, part.profile);
    PutText(prefix, part.partNumber.prefix);
    PutText(group, part.group);
    start = part.start;
    end = part.end;
    kind = part.kind;
    // Joins the two triples into six values in the order of the outputs on the left, so neither
    // order can be changed alone.
    std::tie(dx1, dy1, dz1, dx2, dy2, dz2) = std::tuple_cat(part.place.d1, part.place.d2);
    PutText(plane, "MI");
    PutText(rotation, "VO");
    PutText(depth, "MI");
    planeOffset = part.place.planeOffset;
    rotationOffset = part.place.rotationOffset;
    depthOffset = part.place.depthOffset;
    unused1 = unused2 = 0;
    found = read.has_value();
    failed = !found;
}

int ucmdGetPartFormTypeAndClass(int id, int& form, int& group) {
    const std::optional<db_part_s> part = ucmdRead<db_part_s>(id);
    form = part ? part->kind : 0;
    group = part ? tool_atoi(part->group.c_str()) : 0;
    return 1;
}

RPC_COMMAND(ucmd_select_part);
RPC_COMMAND(ucmd_xc_select_part);
RPC_COMMAND(ucmd_select_point);
RPC_COMMAND(ucmd_select_qzpoint);
RPC_COMMAND(ucmd_select_part_points);
RPC_COMMAND(ucmd_xc_select_coordsys);
RPC_COMMAND(ucmd_select_coordsys);
RPC_COMMAND(ucmd_oldsau);
RPC_COMMAND(ucmdGetPartFormTypeAndClass);
