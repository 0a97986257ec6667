/*
 * Writes solids as tagged text: the faces of each object and, where an extrusion is known, its
 * section, a box and the edges. Selected objects, or those of the whole model, are first resolved
 * through components and assemblies to the ids that have a solid; these are then written in
 * ascending order until all are done or the user cancels. Each object's own system is current
 * while it is written, since section and box are held in that system and converted on output.
 * Faces and edges go out as the solid holds them.
 */
#include "view/drawers/solid_dump.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <optional>
#include <set>

#include "base/messages/message_dialogs.h"
#include "base/messages/message_status.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/records/connectors.h"
#include "corpa/records/part.h"
#include "corpa/records/types.h"
#include "fundora/cancel.h"
#include "fundora/file.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "view/drawers/dr_records.h"
#include "view/drawers/object_colours.h"
#include "view/selection/object_kinds.h"
#include "view/selection/selection_table.h"
#include "voluma/query_interface.h"

namespace {

using geometry::Extrema_c;

// --- Which objects

bool hasDumpedSolid(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_PART || type == DB_SCREW || type == DB_SURFACING;
}

bool isComponent(int id) {
    const int type = models().dbGetObjectType(id);
    return type == DB_JOINT || type == DB_MACRO;
}

// The answer may hold repeated ids and objects without a solid; glObjectsWithSolids filters both
// out.
Ids_t objectsBehind(int id) {
    switch (sel_get_object_select_type(id)) {
        case SEL_JOINT:
        case SEL_MACRO:
        case SEL_JOINT_INSIDE:
        case SEL_MACRO_INSIDE: {  // a component: what it connects, and what it has made
            // Connected parts go straight into the answer, while inside is a stack of components
            // still to be opened. A macro made by a joint goes onto that stack, and what the macro
            // has made ends up in ids.
            Ids_t ids = models().GetConnection(id).parts, inside{id};
            while (!inside.empty()) {  // also by components in it
                const Ids_t made = models().GetChildren(inside.back());
                inside.pop_back();
                for (const int one : made) (isComponent(one) ? inside : ids).push_back(one);
            }
            return ids;
        }
        case SEL_ASSEMBLY: return models().GetAssemblyService()->GetAssemblyObjects(id);
        default: return {id};
    }
}

// --- What is told of an object beside its solid

struct Extrusion_s {  // in the object's own system, along its x axis
    std::vector<Vector_c> section;
    std::array<Vector_c, 4> rectangle;
    double length = 0;
};

struct Description_s {
    int code = 0;
    std::optional<Extrusion_s> extrusion;  // nothing without a known profile
};

int codeOf(const db_object_s& record) {  // the number of its colour, from 1 without gaps
    const int colour = drGetPartRecordColour(record);
    // Colour 58 becomes 8 and 60 becomes 10; those below 58 stay as they are.
    return colour >= 58 ? colour - 50 : colour;
}

// The corners go round the rectangle in the plane x = 0, so that neighbours in the list share a
// side.
std::array<Vector_c, 4> across(double y1, double y2, double z1, double z2) {
    return {{{0, y1, z1}, {0, y1, z2}, {0, y2, z2}, {0, y2, z1}}};
}

Description_s describe(const db_part_s& part) {
    const gdGeometryResult_s profile = gdGeometryDataProvider_c(part.type, part.kind).GetData(part.profile);
    // Without a profile only the code is known, and writeObject then leaves out section, box and
    // edges.
    if (profile.error) return {codeOf(part), {}};
    Extrusion_s extrusion;
    if (const int type = profile.geometry.type; type != 0 && type != 51 && type != 52)
        for (const Vector_c& point : models().GetProfileOutline(part.profile).outer) extrusion.section.push_back({0, point.x, point.y});
    // Only an axis of exactly two points gives a length. Otherwise it stays 0, and the sweeps in
    // the file are zero vectors.
    if (const std::vector<Vector_c> axis = models().GetAxisPoints(part.id); axis.size() == 2)
        extrusion.length = geometry::Distance(axis[0], axis[1]);

    Extrema_c contour;
    for (const db_corner_s& corner : part.contour) contour.Add(corner.p);
    if (contour.IsEmpty()) {
        const auto& size = profile.geometry.data.values;
        // The larger of each pair counts, halved because the rectangle is centred on the origin:
        // 200 and 180 give -100 to 100.
        const double a = std::max(size[0][0], size[0][1]) / 2, b = std::max(size[1][0], size[1][1]) / 2;
        extrusion.rectangle = across(-a, a, -b, b);
    } else {
        const Vector_c size = contour.max - contour.min;
        extrusion.rectangle = {{{0, 0, 0}, {size.x, 0, 0}, {size.x, size.y, 0}, {0, size.y, 0}}};
    }
    return {codeOf(part), extrusion};
}

Description_s describe(const db_bolt_s& bolts) {
    Extrusion_s extrusion;
    extrusion.length = models().GetLength(bolts.id);
    Extrema_c places;
    for (const Vector_c& place : bolts.positions) places.Add(place);
    // Bolts without positions get the origin instead, so that there is something to grow.
    if (places.IsEmpty()) places.Add(Vector_c());
    places.Grow(extrusion.length / 2);
    extrusion.rectangle = across(places.min.y, places.max.y, places.min.x, places.max.x);
    // All bolts share this code; the colour of their record is not asked for.
    return {999, extrusion};
}

// The first record type that can be read decides. Nothing means that writeObject leaves the object
// out of the file.
std::optional<Description_s> describe(int id) {
    if (const auto part = drReadRecord<db_part_s>(id)) return describe(*part);
    if (const auto bolts = drReadRecord<db_bolt_s>(id)) return describe(*bolts);
    if (const auto surface = drReadRecord<db_surface_s>(id)) return Description_s{codeOf(*surface), {}};
    return {};
}

// --- The file

void put(ToolFile_c* file, const Vector_c& p) { tool_fprintf(file, "%.3f %.3f %.3f\n", p.x, p.y, p.z); }
Vector_c mirrored(const Vector_c& p) { return {p.x, -p.y, p.z}; }
// The detour through float drops the digits beyond single precision before printing. Only the box
// is written this way.
Vector_c single(const Vector_c& p) { return {static_cast<float>(p.x), static_cast<float>(p.y), static_cast<float>(p.z)}; }

void writeFaces(ToolFile_c* file, const solids::Solid_c& solid) {
    for (const solids::Face_s& face : solid.faces) {
        tool_fprintf(file, "BF\n%d\n", face.type);
        put(file, face.normal);
        // The loops of all faces lie in one list, and a face owns a run of it: firstLoop 4 and
        // loopCount 2 mean loops 4 and 5.
        for (const solids::Loop_s& loop : std::span(solid.loops).subspan(face.firstLoop, face.loopCount)) {
            tool_fwrite("BL\n", file);
            for (const int vertex : loop.vertices) put(file, solid.vertices[vertex]);
            tool_fwrite("EL\n", file);
        }
        tool_fwrite("EF\n", file);
    }
}

void writeSection(ToolFile_c* file, const Extrusion_s& extrusion) {
    if (extrusion.section.empty()) return;
    tool_fprintf(file, "CP\n%d \n", static_cast<int>(extrusion.section.size()));
    // The sign of y changes after the conversion to global. The sweep below is mirrored in the
    // same way, so that it still fits the section.
    for (const Vector_c& point : extrusion.section) put(file, mirrored(geometry::ToGlobal(point)));
    tool_fwrite("SV\n", file);
    put(file, mirrored(geometry::DirectionToGlobal({extrusion.length, 0, 0})));
}

void writeBox(ToolFile_c* file, const Extrusion_s& extrusion) {
    tool_fwrite("BB\nCP\n4\n", file);
    for (const Vector_c& corner : extrusion.rectangle) put(file, single(geometry::ToGlobal(corner)));
    tool_fwrite("SV\n", file);
    put(file, single(geometry::DirectionToGlobal({extrusion.length, 0, 0})));
    tool_fwrite("EB\n", file);
}

void writeEdges(ToolFile_c* file, const solids::Solid_c& solid) {
    tool_fwrite("BOL\n", file);
    for (const solids::Edge_s& edge : solid.edges) {
        tool_fprintf(file, "L %d\n", edge.type);
        for (const int vertex : {edge.a, edge.b}) put(file, solid.vertices[vertex]);
        tool_fwrite("LN\n", file);
        // Both numbers are used as indices without a check, so each edge must have a face on
        // either side.
        for (const int face : {edge.left, edge.right}) put(file, solid.faces[face].normal);
    }
    tool_fwrite("EOL\n", file);
}

void writeObject(ToolFile_c* file, int id) {
    // MakeCurrent changes the system for the conversions below; this scope puts the caller's back
    // on each way out.
    const geometry::SystemScope restored(geometry::Current());
    models().MakeCurrent(id);
    const std::optional<Description_s> description = describe(id);
    if (!description) return;
    const solids::Solid_t solid = solids::GetQueryInterface()->sol_create(id);
    // Checked before the first tag is written, so that a skipped object leaves no half record. A
    // single infinite or NaN coordinate makes the distance not finite.
    if (!solid || !std::isfinite(geometry::Distance(solid->box.min, solid->box.max))) {
        const std::string name = models().GetIdentificationText(id);
        std::printf(solid ? "GL: Illegal solid extrema for object %s.\n" : "GL: Unable to create solid for object %s.\n", name.c_str());
        return;
    }
    tool_fprintf(file, "BO\n%d %d\nBS\n", id, description->code);
    writeFaces(file, *solid);
    if (description->extrusion) writeSection(file, *description->extrusion);
    tool_fwrite("ES\n", file);
    if (description->extrusion) {
        writeBox(file, *description->extrusion);
        writeEdges(file, *solid);
    }
    tool_fwrite("EO\n", file);
}

}  // namespace

// A set, because one object can be reached by itself and again through its assembly, yet must be
// written once.
std::set<int> glObjectsWithSolids(bool wholeModel) {
    std::set<int> ids;
    for (const int object : wholeModel ? productmodel::Structural().ObjectIds() : selt_get_selected_ids())
        for (const int id : objectsBehind(object))
            if (hasDumpedSolid(id)) ids.insert(id);
    return ids;
}

bool glWriteSolidDump(const std::string& path, bool isCompressed, const std::set<int>& ids) {
    const geometry::SystemScope global{geoTransformation_t()};
    ToolFile_c* file = gr_fopen(path, "wb", isCompressed);
    if (!file) return false;
    const solids::SolidMode whole(solids::ModeUsual);
    size_t done = 0;
    for (const int id : ids) {
        // Leaving here keeps done below ids.size(), which is how the code after the loop
        // recognises a cancelled dump.
        if (cncl_cancel_pressed()) break;
        writeObject(file, id);
        // The message changes only with the whole percentage: of 300 objects the third raises it
        // from 0 to 1, the fourth does not. Objects that writeObject skips count as done, too.
        if (const size_t percent = ++done * 100 / ids.size(); percent != (done - 1) * 100 / ids.size())
            msgShowPercentCompleted(static_cast<int>(percent));
        cncl_set_progress_pos(1, static_cast<int>(done * 100 / ids.size()));
    }
    const bool isWhole = gr_fclose(&file);
    // Without any ids the loop and its divisions never run, 0 < 0 is false, and a file without
    // objects is kept.
    if (done < ids.size()) {
        gr_fdrop(path);
        return false;
    }
    return gr_fmove(path) && isWhole;
}

int glExportSolidDump(const char* parameter) {
    // A null parameter means the selected objects.
    const std::set<int> ids = glObjectsWithSolids(parameter && std::strstr(parameter, "_all"));
    const bool isCompressed = !optOptions_c::Get().GetBool("QZ_DO_NOT_COMPRESS_SOLID_DUMP");
    const char* name = isCompressed ? "model.zsol" : "model.sol";

    msgShowByMode("message", "exporting_solid_dump", msgPrompt);
    const bool isWritten = glWriteSolidDump(name, isCompressed, ids);
    msgResetInfo();
    msgClearStatusPart(2);
    // A cancelled dump also comes back as not written, so this dialog appears then as well.
    if (!isWritten) msgShowMessage1Dialog("error", "solid_dump_not_written", name, msgError);
    return 0;
}
