// Surface treatments, sketch items, and what objects without a report of their own tell.

#include <algorithm>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "corpa/objects/co_reference.h"
#include "corpa/records/load.h"
#include "corpa/records/part.h"
#include "corpa/records/reference.h"
#include "corpa/records/schedule.h"
#include "corpa/records/sketch.h"
#include "corpa/store/store.h"
#include "fundora/conversion.h"
#include "fundora/date.h"
#include "geometry/current_system.h"
#include "geometry/vector_math.h"
#include "plana/drawings.h"
#include "reports/content/objects/tpl_object.h"
#include "reports/inquiry/attribute_section.h"
#include "reports/inquiry/inquiry_dialog.h"
#include "reports/inquiry/kind_reports.h"
#include "reports/inquiry/number_format.h"
#include "reports/inquiry/part_report.h"
#include "reports/inquiry/template_inquiry.h"
#include "view/libio/highlight.h"

namespace {

std::string label(const char* key) { return diaGetLabelText(key); }
void addPoint(const char* key, const Vector_c& p, io_inquire_lines_t& lines) {
    io_inquire_add_coordinates_line(lines, label(key), true, p, IO_LABEL_WIDTH, false);
}

void addBox(int id, io_inquire_lines_t& lines) {
    constexpr int current = 2;
    geometry::Extrema_c box;
    // An object without extents adds nothing, not even the empty line that closes the block.
    if (!models().GetExtrema(id, current, box) || box.IsEmpty()) return;
    addPoint("albl_Bounding_box_min", box.min, lines);
    addPoint("albl_Bounding_box_max", box.max, lines);
    lines.emplace_back();
}

// The group is a record of its own, found by the id in the load; without it the line is left out.
// The closing empty line is added in either case.
void addLoadGroupAndFilter(const db_load_s& load, io_inquire_lines_t& lines) {
    if (const auto* group = model::store::Db().Get<db_loadgroup_s>(load.loadGroup))
        io_inquire_add_labelled_text(lines, "albl_Load_group_name", group->name);
    if (!load.filter.empty()) {
        io_inquire_add_labelled_text(lines, "albl_Part_filter", load.filter);
        // Only the parity of the mode counts: 0 and 2 read as include, 1 and 3 as exclude.
        io_inquire_add_labelled_text(lines, "albl_Part_filter_include_exclude",
                                     label(load.filterMode % 2 ? "albl_Exclude" : "albl_Include"));
    }
    lines.emplace_back();
}

const char* treatmentKey(int type) {
    constexpr const char* keys[] = {"albl_Concrete_finish", "albl_Special_mix", "albl_Tile_surface", "albl_Steel_finish"};
    // Treatments are numbered from 1, so 3 picks keys[2], the tile surface. A number outside 1 to
    // 4 falls back on the first key, which keeps the index inside the array.
    return keys[type >= 1 && type <= 4 ? type - 1 : 0];
}

void addSketchItem(int id, io_inquire_lines_t& lines) {
    constexpr int straight = 1;
    const auto* stored = model::store::Db().Get<db_sketch_item_s>(id);
    if (!stored) return;
    // Works on a copy, so the item's values don't depend on what the store does during the model
    // calls below.
    const db_sketch_item_s item = *stored;
    io_inquire_add_labelled_text(lines, "albl_Type_name", models().GetDescription(id));
    lines.emplace_back();
    io_inquire_add_labelled_text(lines, "albl_Father_id", std::to_string(item.sketch));
    const size_t related = std::min<size_t>(item.items.size(), 3);
    for (size_t i = 0; i < related; ++i)
        lines.push_back(io_inquire_pad_label(label("albl_RelatedObjectId") + std::to_string(i + 1)) + std::to_string(item.items[i]));
    if (related) lines.emplace_back();
    // The check of the size comes before the two points are read, so a straight item with fewer
    // points just has no ends in its report.
    if (item.kind == straight && item.points.size() >= 2) {
        addPoint("albl_Start_point", item.points[0], lines);
        addPoint("albl_End_point", item.points[1], lines);
        lines.emplace_back();
    }
    addBox(id, lines);
}

std::string surfaceColourText(int colour) {  // as the dialog has them
    constexpr const char* keys[] = {"albl_Default", "albl_Gray", "albl_Red",    "albl_Green",
                                    "albl_Blue",    "albl_Cyan", "albl_Yellow", "albl_Magenta"};
    // The colour is the index into the keys, so 2 reads as red. A number outside 0 to 7 is shown
    // as it is, 12 as "12". ssize is signed, which keeps the comparison right for negative colours
    // too.
    return colour >= 0 && colour < std::ssize(keys) ? label(keys[colour]) : std::to_string(colour);
}

}  // namespace

// Combines four sources: the stored record, mass properties of the model, lengths from the
// drawings, and volume and area from the template content. Without a stored record no lines are
// added.
void io_inquire_surfacing(int id, io_inquire_lines_t& lines) {
    const auto* stored = model::store::Db().Get<db_surface_s>(id);
    if (!stored) return;
    const db_surface_s surface = *stored;
    // Asks for a property by the name that report templates use. One without content counts as 0,
    // so its line stays in the report with a zero.
    const auto valueOf = [id](const char* name) { return tplTypedValueToDouble(tplAskContent("SURFACING", id, name).value_or(0.0)); };
    const auto add = [&](const char* key, const std::string& text) { io_inquire_add_labelled_text(lines, key, text); };
    const auto addValue = [&](const char* key, int quantity, double value) {
        io_inquire_add_quantity_line(lines, key, quantity, value, true);
    };

    lines.push_back(label("albl_Surface_treatment"));
    io_inquire_plan_status(id, lines);
    lines.emplace_back();
    // These are the first two points of the contour, not its first and last. A contour with fewer
    // than two points gives neither line.
    if (surface.contour.size() > 1) {
        addPoint("albl_Start_point", geometry::ToLocal(surface.contour[0].p), lines);
        addPoint("albl_End_point", geometry::ToLocal(surface.contour[1].p), lines);
    }
    solids::Mass_s mass;
    // The centre is the moment divided by the volume: a moment of 2000 along x and a volume of
    // 1000 give x = 2 before ToLocal. The limit keeps the division away from zero; below it the
    // line is left out.
    if (models().GetMassProperties(id, mass) && mass.volume > 0.1)
        addPoint("albl_Center_of_gravity", geometry::ToLocal(mass.moment / mass.volume), lines);
    lines.emplace_back();
    add("albl_Name", surface.name);
    add("albl_Type", label(treatmentKey(surface.treatment)));
    add("albl_Surfacing_name", surface.surfacingName);
    add("albl_Material", surface.material);
    addValue("albl_Thickness", IO_LENGTH, surface.thickness);
    add("albl_Color", surfaceColourText(surface.colour));
    addValue("albl_Top_level", IO_LENGTH, io_inquire_top_level(surface.part));
    addValue("albl_Net_length", IO_LENGTH, drawings::Drawings_i::Get()->GetNetLength(id));
    addValue("albl_Gross_length", IO_LENGTH, drawings::Drawings_i::Get()->GetGrossLength(id));
    addValue("albl_Volume", IO_VOLUME, valueOf("VOLUME"));
    addValue("albl_Area", IO_AREA, valueOf("AREA"));
    lines.emplace_back();
    io_inquire_add_user_attributes(id, lines, false);
}

void io_inquire_task(int id, io_inquire_lines_t& lines) {
    const auto* task = model::store::Db().Get<db_task_s>(id);
    if (!task) return;
    const bool isImperial = optOptions_c::Get().GetBool("QZ_IMPERIAL_DATE");
    // The work type is a separate record. When it isn't found, the line stays and its value is
    // empty.
    const auto* type = model::store::Db().Get<db_worktype_s>(task->workType);
    io_inquire_add_labelled_text(lines, "albl_Name", task->name);
    io_inquire_add_labelled_text(lines, "albl_Description", task->description);
    io_inquire_add_labelled_text(lines, "albl_Task_type", type ? type->name : "");
    io_inquire_add_labelled_text(lines, "albl_Contractor", task->contractor);
    io_inquire_add_labelled_text(lines, "albl_Completeness", std::to_string(task->completeness) + " %");
    // The first pair is spelled out to fix the element type, from which the braced ones are then
    // built. A date of 0 means none and leaves the value empty.
    for (const auto& [key, date] : {std::pair("albl_Planned_start_date", task->plannedStart),
                                    {"albl_Planned_end_date", task->plannedEnd},
                                    {"albl_Actual_start_date", task->actualStart},
                                    {"albl_Actual_end_date", task->actualEnd}})
        io_inquire_add_labelled_text(lines, key, date ? tools::Date_c(date).GetString(isImperial) : "");
    // Only the number of objects is told; the objects themselves are highlighted by
    // withTaskObjects.
    io_inquire_add_labelled_text(lines, "albl_Objects", std::to_string(task->objects.size()));
}

void io_inquire_common_object(int id, io_inquire_lines_t& lines) {
    const int type = models().dbGetObjectType(id);
    // Type 0 stands for an id without an object, and such an id adds no lines.
    if (!type) return;
    // An object that is given as its own father gets no father line.
    if (const int father = models().GetFather(id); father != id)
        io_inquire_add_labelled_text(lines, "albl_Father_id", std::to_string(father));
    io_inquire_add_labelled_text(lines, "albl_Type_name", models().GetDescription(id));
    lines.emplace_back();
    const auto* reference = model::store::Db().Get<db_reference_s>(id);
    // Dropping the pointer here skips both blocks below, so origin, scale and file name are told
    // for a reference model only.
    if (reference && reference->kind != REFERENCE_MODEL) reference = nullptr;  // a piece of one
    if (reference) addPoint("albl_Origin", reference->p, lines);
    addBox(id, lines);
    if (reference) {
        io_inquire_add_labelled_text(lines, "albl_Scale", io_inquire_plain_number(reference->scale));
        io_inquire_add_labelled_text(lines, "albl_File_name", reference->file);
    }
    // The copy is made before the group is looked up, so the load's values stay put during further
    // store calls. Objects that aren't loads end with the lines above.
    if (const auto* load = model::store::Db().Get<db_load_s>(id)) addLoadGroupAndFilter(db_load_s(*load), lines);
}

// Follows the same steps as io_display_inquire_object_dialog, but for ids of sketch items: units
// and redraw, template or built-in lines, highlight, dialog. An id of 0 stops after the redraw.
void io_inquire_sketch_item(int id) {
    constexpr int metric = 1, imperial = 4;
    conversion::set_units(optOptions_c::Get().GetBool("QZ_IMPERIAL") ? imperial : metric);
    io_redraw_highlighted();
    if (!id) return;
    io_inquire_lines_t lines;
    if (!InquireWithReportTemplate(id, DB_SKETCH_ITEM, lines)) addSketchItem(id, lines);
    io_highlight_object(id, true);
    // The two zeros stand where other objects have their system number.
    io_show_inquire_dialog(IO_INQUIRE_OBJECT, lines, {id, DB_SKETCH_ITEM, 0, 0});
}
