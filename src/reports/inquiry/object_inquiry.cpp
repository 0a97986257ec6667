/*
 * Builds the report of one object, shows it in the inquiry dialog and highlights the objects that
 * go with it. The table of kinds pairs an object type with a built-in writer, a highlighter and a
 * rule for what follows a template. The entry function looks the type up there, and writeReport
 * tries the report template first and falls back on the writer. Units are set before any writer
 * runs, because the lines hold finished text.
 */
#include "reports/inquiry/object_inquiry.h"

#include <algorithm>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/master/applications.h"
#include "corpa/objects/co_rebar.h"
#include "corpa/records/component.h"
#include "corpa/records/schedule.h"
#include "corpa/store/store.h"
#include "fundora/conversion.h"
#include "fundora/log.h"
#include "reports/inquiry/attribute_section.h"
#include "reports/inquiry/history_section.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/part_report.h"
#include "reports/inquiry/template_inquiry.h"
#include "view/libio/highlight.h"

namespace {

// --- Reports that are put together from others

using Writer_t = void (*)(int id, io_inquire_lines_t&);

// The writer is a template argument, so each combination is a plain function whose address fits
// Writer_t and the constexpr table.
template <Writer_t write>
void withHistory(int id, io_inquire_lines_t& lines) {
    write(id, lines);
    io_inquire_add_history_of_object(id, lines);
}

// The writer gives the figures of its kind of load; the common report then adds father, type name,
// bounding box, load group and part filter.
template <Writer_t write>
void load(int id, io_inquire_lines_t& lines) {
    write(id, lines);
    io_inquire_select_load_targets(id);
    io_inquire_common_object(id, lines);
}

void plane(int id, io_inquire_lines_t& lines) {
    constexpr int ofGrid = 3;
    (models().GetSubType(id) == ofGrid ? io_inquire_grid_plane : io_inquire_common_object)(id, lines);
}

void reinforcement(int id, io_inquire_lines_t& lines) {
    // Meshes are recognised by a closed range of subtypes, so a mesh kind numbered outside it
    // would be reported as ordinary bars.
    const int kind = models().GetSubType(id);
    (kind >= REBAR_MESH_RECTANGLE && kind <= REBAR_MESH_BENT ? io_inquire_rebar_mesh : io_inquire_rebar)(id, lines);
}

// --- What is highlighted

void show(const Ids_t& ids) { io_highlight_object_list(ids, true); }
void showIn(int colour, int id) { io_highlight_objects(Ids_t{id}, true, colour); }
int fatherOf(int id) { return models().GetFatherOfType(models().dbGetObjectType(id), id); }

void itself(int id) { io_highlight_object(id, true); }
void withFather(int id) {
    itself(fatherOf(id));
    itself(id);
}
void withMainPart(int id) {
    showIn(IO_MAIN_PART, fatherOf(id));
    itself(id);
}
void withConnectors(int id) {
    show(models().GetBolts(id));
    show(models().GetWelds(id));
    itself(id);
}
void withFatherAndConnectors(int id) {
    itself(fatherOf(id));
    withConnectors(id);
}
void withMembers(int id) {
    show(models().GetChildren(id));
    itself(id);
}

void withTaskObjects(int id) {
    if (const auto* task = model::store::Db().Get<db_task_s>(id)) show(task->objects);
}

void withInputs(int id) {
    if (const auto* joint = model::store::Db().Get<db_joint_c_tag>(id)) {
        itself(joint->main);
        show(joint->secondaries);
        itself(id);
    }
}

void withJoinedParts(int id) {
    // Every part gets the plain highlight first, then the second and the first are shown again in
    // their own colours, so these calls must stay in this order. With parts 7, 9 and 12, 9 is
    // shown as secondary, 7 as main, and 12 only has the plain highlight.
    const Ids_t parts = models().GetConnection(id).parts;  // the main part first
    show(parts);
    if (parts.size() > 1) showIn(IO_SECONDARY_PART, parts[1]);
    if (!parts.empty()) showIn(IO_MAIN_PART, parts[0]);
    itself(id);
}

void bothEnds(int id) {
    // Both ends must be set: with either of them 0, nothing is highlighted, not even the end that
    // is there.
    if (const auto* distance = model::store::Db().Get<db_distance_s>(id); distance && distance->object && distance->plane) {
        showIn(IO_SECONDARY_PART, distance->object);
        showIn(IO_MAIN_PART, distance->plane);
    }
}

// --- The kinds

enum Sequel_e { Nothing, BuiltInToo, AttributesAfterTemplate, AttributesAlways };  // else a template is the whole report

// One row of the table. A row with nothing but a type relies on a report template, as writeReport
// skips a null writer or highlighter.
struct Kind_s {
    int type;
    Writer_t write = nullptr;
    void (*highlight)(int id) = nullptr;
    Sequel_e sequel = Nothing;
};

// The first row with a matching type wins, so a type belongs here once. Even a bare row matters:
// it keeps its type from being logged as unknown.
constexpr Kind_s kinds[] = {
    {DB_POINT, io_inquire_point, itself},
    {DB_PART, withHistory<io_inquire_part>, withConnectors, BuiltInToo},
    {DB_ANTIMATERIAL, withHistory<io_inquire_part>, withFatherAndConnectors},
    {DB_ADDMATERIAL, withHistory<io_inquire_part>, withFatherAndConnectors},
    {DB_WELD_CUT, withHistory<io_inquire_part>, withFatherAndConnectors},
    {DB_JOINT, io_inquire_joint, withInputs},
    {DB_MACRO, io_inquire_component, withMembers},
    {DB_RASTER, io_inquire_grid, itself},
    {DB_FITTING, io_inquire_fitting, withFather},
    {DB_CUT, io_inquire_fitting, withFather},
    {DB_SCREW, io_inquire_bolt, withJoinedParts},
    {DB_WELDING, io_inquire_weld, withJoinedParts},
    {DB_ASSEMBLY, nullptr, itself, AttributesAfterTemplate},
    {DB_LINE, io_inquire_construction_line, itself},
    {DB_CIRCLE, io_inquire_construction_circle, itself},
    {DB_PLANE, plane},
    {DB_REBAR, reinforcement, withMainPart, AttributesAfterTemplate},
    {DB_FOREIGN_OBJECT},  // its writer needs the piece
    {DB_POINT_LOAD, load<io_inquire_point_load>},
    {DB_LINE_LOAD, load<io_inquire_line_load>},
    {DB_AREA_LOAD, load<io_inquire_area_load>},
    {DB_UNIFORM_LOAD, load<io_inquire_uniform_load>},
    {DB_TEMPERATURE_LOAD, load<io_inquire_temperature_load>},
    {DB_DISTANCE, io_inquire_distance, bothEnds},
    {DB_SURFACING, withHistory<io_inquire_surfacing>, withFather},
    {DB_REBAR_SPLICE, io_inquire_rebar_splice, nullptr, AttributesAfterTemplate},
    {DB_ANALYSIS_PART, io_inquire_analysis_part, itself},
    {DB_ANALYSIS_NODE, io_inquire_analysis_node, itself},
    {DB_ANALYSIS_NODELINK, io_inquire_analysis_node_link, itself},
    {DB_CHAMFER, io_inquire_chamfer, withFather},
    {DB_TASK, io_inquire_task, withTaskObjects, AttributesAlways},
    {DB_POUR_BREAK, io_inquire_common_object, itself, AttributesAlways},
    {DB_POUR_OBJECT, io_inquire_common_object, itself, AttributesAlways},
    {DB_REFERENCE_MODEL},
    {DB_REFERENCE_MODEL_OBJECT},
    {DB_EXTERNAL_OBJECT},
};

int writeReport(const Kind_s& kind, int id, int sub, io_inquire_lines_t& lines) {  // the object that it tells of
    const bool hasTemplate = InquireWithReportTemplate(id, kind.type, lines);
    // Leaves early: the foreign object's writer chooses the id that is returned, and neither
    // attributes nor a highlight are added here.
    if (!hasTemplate && kind.type == DB_FOREIGN_OBJECT) return io_inquire_reference(id, sub, lines);
    // For DB_PART with a template, the template's lines come first, then those of io_inquire_part,
    // then the history.
    if (kind.write && (!hasTemplate || kind.sequel == BuiltInToo)) kind.write(id, lines);
    // A task gets its attributes with or without a template; a rebar gets them here only after a
    // template.
    if (kind.sequel == AttributesAlways || (hasTemplate && kind.sequel == AttributesAfterTemplate)) {
        io_inquire_add_empty_line(lines);
        io_inquire_add_user_attributes(id, lines, kind.sequel == AttributesAlways);
    }
    if (kind.highlight) kind.highlight(id);
    return id;
}

}  // namespace

int io_display_inquire_object_dialog(const db_object_s* object, int sub) {
    constexpr int metric = 1, imperial = 4;
    conversion::set_units(optOptions_c::Get().GetBool("QZ_IMPERIAL") ? imperial : metric);
    io_redraw_highlighted();
    // Units and the redraw have already taken effect when there is no object to report.
    if (!object || !object->id) return 1;

    const int id = object->id, type = object->type, number = models().GetSystemNumber(*object);
    qz_inquire_list_dialog_t shown{id, type, number, number};
    io_inquire_lines_t lines;
    // An unknown type is logged, and the dialog still opens, with no lines. For a known one, the
    // id given to the dialog is the one that writeReport returns, which may differ from the
    // object's own.
    if (const Kind_s* kind = std::ranges::find(kinds, type, &Kind_s::type); kind != std::end(kinds))
        shown.qz_inq_id = writeReport(*kind, id, sub, lines);
    else
        logPrintf(1, "Unknown object type %d (io_display_inquire_object_dialog)\n", type);
    io_show_inquire_dialog(IO_INQUIRE_OBJECT, lines, shown);
    jntmInquireObjectInfo(id, type);
    return 1;
}
