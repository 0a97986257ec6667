/*
 * Creates beams, polybeams, points and construction lines, and changes stored parts and surface
 * treatments. A beam or polybeam starts as the caller's record, which becomes a db_part_s, has its
 * name translated and goes to models() for a new id. Changes are made on a copy read from the
 * model and written back in one call at the end, so a refusal on the way leaves the stored object
 * as it was. In both cases 0 means that it failed.
 */
#include "components/commands/part_creation.h"

#include "calvix/analysis.h"
#include "components/commands/library_access.h"
#include "components/commands/part_record.h"
#include "components/rpc/command.h"
#include "corpa/objects/part_forms.h"
#include "corpa/records/grid.h"
#include "fundora/log.h"
#include "geometry/geo_transformation.h"

using namespace component;

namespace {

// Bits that can be combined: 5 changes profile and position and leaves the names alone.
constexpr int changeProfile = 1, changeNames = 2, changePosition = 4;

// Gives 0 for a missing attribute, an empty one and an unknown group alike, but logs just the
// last, where a name was really given.
int ucmd_get_load_group_by_attribute(int owner, const std::string& attribute) {
    std::string name;
    if (!models().GetAttribute(owner, attribute, name) || name.empty()) return 0;
    const int group = models().FindLoadGroup(name);
    if (!group) logPrintf(1, "Error, load group %s not found.\n", name.c_str());
    return group;
}

void ucmdSetAnalysisLoadGroups(int part, int owner, ucmd_part_record_t& record) {
    bool hasGroup = false;
    // Reads load_group1 to load_group3. A slot without a group keeps what the record held.
    for (int i = 0; i < 3; ++i)
        if (const int group = ucmd_get_load_group_by_attribute(owner, "load_group" + std::to_string(i + 1))) {
            record.Set(record.loadGroups[i], group);
            hasGroup = true;
        }
    const int type = record.Get(record.analysisType);
    // With a group but type 0 the analysis is still called, and analysisType then keeps its
    // default.
    if (!hasGroup && !type) return;
    AnalysisProperties_s properties;
    if (type) properties.analysisType = type;
    analysis::Analysis_i::Get()->ModifyPartProperties(part, type, properties, {});
}

// The surface is a copy, so names already set are dropped with it if the position is refused. The
// profile flag has no effect here, and the rotation of the place is not taken over.
int modifySurface(db_surface_s surface, const qz_part_t& from, int flags) {
    if (flags & changeNames) {
        surface.name = from.Get(from.name);
        surface.material = from.Get(from.material);
        surface.surfacingName = from.Get(from.finish);
        surface.code = from.Get(from.partPrefix);
        surface.group = std::to_string(from.Get(from.group));
    }
    if (db_place_s place; flags & changePosition) {
        if (!ucmdTakePlace(from, place)) return 0;
        surface.plane = place.plane;
        surface.planeOffset = place.planeOffset;
        surface.depth = place.depth;
        surface.depthOffset = place.depthOffset;
    }
    return ucmdWrite(surface);
}

}  // namespace

int ucmd_create_beam(ucmd_part_record_t& record, const Vector_c& start, const Vector_c& end, const Vector_c& third, int useThird) {
    std::optional<db_part_s> part = ucmd_part_record_to_db(record);
    Vector_c ends[] = {start, end};
    // The points are checked before the current plane is changed below, and third is checked just
    // when it is used.
    if (!part || !ucmdAreValid(ends) || (useThird && !ucmdIsValid(third))) return 0;
    if (part->profile.starts_with("StdLib.")) {
        logPrintf(1, "Error: There is no library for profile %s\n", part->profile.c_str());
        return 0;
    }
    ucmd_translate_part_name(*part);
    // Has to precede CreateBeam, since the beam lies in the current plane. The call gets ends as
    // well, and the beam is built from what it leaves there.
    if (useThird) geo_set_transformation_by_three_points(start, end, third, 2, ends);
    const int id = models().CreateBeam(*part, ends[0], ends[1]);
    if (!id) return ucmdRefusePart(*part);
    // Needs the id of the finished beam. The group names come from the attributes of the current
    // component, and the groups found go into the caller's record.
    ucmdSetAnalysisLoadGroups(id, models().GetCurrentComponent(), record);
    return id;
}

int ucmd_create_polybeam(const ucmd_part_record_t& record, int count, std::span<const Vector_c> points) {
    std::optional<db_part_s> part = ucmd_part_record_to_db(record);
    // The count is held against the span before the points are copied by it.
    if (!part || count < 3 || !ucmdHolds(points, count)) return 0;
    ucmd_translate_part_name(*part);
    const int id = models().CreatePolybeam(*part, {points.begin(), points.begin() + count});
    return id ? id : ucmdRefusePart(*part);
}

int ucmd_modify_part_object(const qz_part_t& from, int flags) {
    if (!flags) return 0;
    // Surface treatments are tried first and take their own way; whatever does not read as one
    // must read as a part.
    if (const auto surface = ucmdRead<db_surface_s>(from.Get(from.id))) return modifySurface(*surface, from, flags);
    std::optional<db_part_s> part = ucmdRead<db_part_s>(from.Get(from.id));
    if (!part) return 0;
    if (flags & changeProfile) {
        part->profile = from.Get(from.profile);
        // The new profile has to suit the form that the part already has, which this command does
        // not change.
        if (!model::CheckProfile(part->profile, model::GetPartForm(*part))) return 0;
    }
    if (flags & changeNames) {
        part->name = from.Get(from.name);
        part->material = from.Get(from.material);
        part->finish = from.Get(from.finish);
        part->group = std::to_string(from.Get(from.group));
        part->partNumber = {from.Get(from.partPrefix), from.Get(from.partStart)};
        part->assemblyNumber = {from.Get(from.assemblyPrefix), from.Get(from.assemblyStart)};
    }
    if (flags & changePosition && !ucmdTakePlace(from, part->place)) return 0;
    return ucmdWrite(*part);
}

int ucmd_create_point(const Vector_c& at, int kind) { return ucmdIsValid(at) ? models().CreatePoint(at, kind) : 0; }

int ucmdCreateModelLine(const Vector_c& start, const Vector_c& end) {
    db_construction_s line;
    line.p = {start, end};
    line.extension = 0;
    return ucmdAreValid(line.p) ? models().CreateConstructionLine(line) : 0;
}

RPC_COMMAND(ucmd_create_beam);
RPC_COMMAND(ucmd_create_polybeam);
RPC_COMMAND(ucmd_modify_part_object);
RPC_COMMAND(ucmd_create_point);
RPC_COMMAND(ucmdCreateModelLine);
